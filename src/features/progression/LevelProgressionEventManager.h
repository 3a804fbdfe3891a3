#pragma once

#include "features/events/BaseEventManager.h"
#include "features/progression/LevelProgressionEventInstance.h"
#include "model/LevelGuest.h"

namespace match {

// Chests on the road, at the levels where the player will have won enough new ones. Says how far they are,
// counts for them, and shows what was in one. What players see of it is in LevelProgressionViews.cpp.
//
// Levels count from the announcement on, which comes once in each run of the game.
class LevelProgressionEventManager final : public BaseEventManager, public LevelGuest {
 public:
  static constexpr std::string_view KEY = "com.vessoria.match.controller.LevelProgressionEventManager";
  // By "levelProgressionEvent" of gameConfig.
  static inline bool EVENT_ENABLED = false;

  LevelProgressionEventManager(const FeatureServices& services, GeneralEventManager& events);
  // None without a game.
  static LevelProgressionEventManager* current();

  void init() override;
  void updateManager() override;
  LevelProgressionEventInstance* currentEventInstance() const;
  bool currentEventPassable() const override;
  int topTier() const;
  // What lies in a chest on the road; false when there is none any more.
  bool showRewardPopup(int tier);

  void attemptStarts(const LevelDef& level) override;
  void levelWon(const LevelDef& level, int collected, int unlockedBefore) override;

  bool showPopup(std::function<void()> closed) override;
  void addBadge(BadgeLayoutGroup& column) override;
  void onMapShown(MapScreen& map) override;
  std::optional<EventRow> getSocialPanelEventRowData() override;
  bool hasReward() override;
  rt::Ref<BaseUiElement> summary() override;
  int64_t getScheduleTime(std::string_view type) override {
    return BaseEventManager::getScheduleTime(type, "level_progression_event");
  }

  void cheatStartEvent(const rt::Value& customEventData = {}) override;

 private:
  // For the road.
  rt::Value race() const;
  bool showChest(std::function<void()> closed);
};

}  // namespace match
