#pragma once

#include "features/events/BaseEventManager.h"
#include "features/pinata/PinataPartyInstance.h"
#include "model/LevelGuest.h"

namespace match {

// A pinata that breaks when enough boosters were used. Each use brings its popup once more; the last one
// offers the prize. What players see of it is in PinataPartyViews.cpp.
class PinataPartyEventManager final : public BaseEventManager, public LevelGuest {
 public:
  static constexpr std::string_view KEY = "com.vessoria.match.controller.PinataPartyEventManager";

  PinataPartyEventManager(const FeatureServices& services, GeneralEventManager& events);
  // None without a game.
  static PinataPartyEventManager* current();

  void updateManager() override;
  PinataPartyInstance* currentEventInstance() const;
  // The last level, seen from the furthest one, that offers one of the boosters that count; the furthest one
  // where none does.
  std::string levelWithBooster() const;
  // Gives the prize; what came of it.
  std::vector<RewardDef> claim(PinataPartyInstance& instance);

  void boosterUsed(std::string_view id) override;

  bool showPopup(std::function<void()> closed) override;
  bool popupFlowShow(const rt::Value& row) override;
  void addBadge(BadgeLayoutGroup& column) override;
};

}  // namespace match
