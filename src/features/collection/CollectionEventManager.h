#pragma once

#include "features/collection/CollectionEventInstance.h"
#include "features/events/BaseEventManager.h"
#include "model/LevelGuest.h"

namespace match {

// Pieces of one colour, picked up in won levels: announces a collection, counts for it, lets what a level has
// brought fly to its badge, and hands out the prize. What players see of it is in CollectionEventViews.cpp.
//
// Pieces count from the announcement on, which comes once in each run of the game.
class CollectionEventManager final : public BaseEventManager, public LevelGuest {
 public:
  static constexpr std::string_view KEY = "com.vessoria.match.controller.CollectionEventManager";

  CollectionEventManager(const FeatureServices& services, GeneralEventManager& events);
  // None without a game.
  static CollectionEventManager* current();
  // Whatever the piece's pictures are called.
  static std::string getTextureName(const std::string& base);

  void updateManager() override;
  CollectionEventInstance* currentEventInstance() const;
  // Something else has found pieces, such as a costume.
  void addItemCount(int amount);
  void checkCurrentLevelProgress();
  bool currentEventComplete() const;
  // What the last level has brought was seen.
  void endFlight();
  // The level in play has something to collect.
  bool isCollectionLevel() const;

  void levelWon(const LevelDef& level, int collected, int unlockedBefore) override;

  bool showPopup(std::function<void()> closed) override;
  void addBadge(BadgeLayoutGroup& column) override;
  void onMapShown(MapScreen& map) override;
  std::optional<EventRow> getSocialPanelEventRowData() override;
  std::vector<LosableItem> atStake() override;
  std::optional<LastChance> lastChance(bool moved) override;
  bool hasReward() override;
  rt::Ref<BaseUiElement> summary() override;

 private:
  bool counts() const;
  bool isCollected(const GameObject& piece) const;
  bool askToQuit(const GameQuestions::Then& leave) const;
  void claim(CollectionEventInstance& instance);
};

}  // namespace match
