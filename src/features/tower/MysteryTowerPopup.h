#pragma once

#include <vector>

#include "features/events/views/EventPopup.h"
#include "features/tower/MysteryTowerManager.h"
#include "runtime/controls/ScrollContainer.h"

namespace match {

class BaseRewardElement;
class MysteryTowerPurchaseAssistant;
class MysteryTowerSounds;

// A popup or screen of the tower.
class MysteryTowerPopup : public EventPopup {
 public:
  static const rt::Class& type();
  const rt::Class& classInfo() const override { return type(); }

 protected:
  MysteryTowerPopup();
  // Nothing else is seen beside it but the night.
  void displayAsScreen();
  // With its stars, once the pictures are there.
  void showSky() const;

  // An entry of the pool: its name, and how many or the whole reward.
  static rt::Ref<BaseRewardElement> tileOf(std::string_view name, const rt::Value& worth);
  // In the order in which players see them: what there is only one of leads, and of that what was found last.
  static std::vector<rt::Value::Member> inOrder(const rt::Value& pool);
  static void fillPool(rt::ScrollContainer& row, const rt::Value& pool);
  // Pomo wears what there is to win at the top; as he is while there are no costumes.
  void dressPomo(rt::Container& place) const;

  MysteryTowerManager& _tower;
  MysteryTowerPurchaseAssistant& _shop;
  MysteryTowerSounds& _sounds;
};

}  // namespace match
