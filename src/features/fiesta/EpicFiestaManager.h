#pragma once

#include "features/events/BaseEventManager.h"
#include "features/fiesta/EpicFiestaEventInstance.h"
#include "model/LevelGuest.h"

namespace match {

class EventDoors;

// The fiesta: announces it, brings the player through the doors to its map and back, goes on with each won
// level, and hands out the prize. What players see of it is in EpicFiestaViews.cpp.
//
// Everybody who treats the fiesta's levels apart from those of the main map asks it whether the player is
// there. Nobody stays there through a restart, and a level that the game's end has cut off counts as lost.
class EpicFiestaManager final : public BaseEventManager, public LevelGuest {
 public:
  static constexpr std::string_view KEY = "com.vessoria.match.controller.EpicFiestaManager";
  // By "epicFiestaEvent" of gameConfig.
  static inline bool EVENT_ENABLED = false;

  EpicFiestaManager(const FeatureServices& services, GeneralEventManager& events);
  // None without a game.
  static EpicFiestaManager* current();

  void init() override;
  void updateManager() override;
  EpicFiestaEventInstance* currentEventInstance() const;

  bool inEpicFiestaMap() const { return _inEpicFiestaMap; }
  // The time of its start, in seconds since 1970, which numbers its levels; 0 without one.
  int currentEpisode() const;
  int currentLevel() const;
  std::string getCurrentLevelId() const;
  // The player's way there and back, through the doors. Nothing happens while they are on that way.
  void eventOnClicked() override;
  void leave();
  // From which level the last loss has led back; 0 once the companion has walked there.
  int fallenFrom() const { return _fallenFrom; }
  void endFall() { _fallenFrom = 0; }
  // `forced` when nobody is to see it.
  void resetEventProgress(bool forced = false) override;
  void makeLevels();
  // A map stands: the doors open over it.
  void openDoors();

  void cheatStartEvent(const rt::Value& customEventData = {}) override;
  // Of the one that runs; nothing without one.
  void setCurrentLevel(int level);

  // ## Of a level on its map
  void attemptStarts(const LevelDef& level) override;
  void bonusStarts(const LevelDef& level, int score, int stars, int movesLeft) override;
  void reportWin(const LevelDef& level, int score, int stars, int movesLeft) override;

  bool showPopup(std::function<void()> closed) override;
  void addBadge(BadgeLayoutGroup& column) override;
  void onMapShown(MapScreen& map) override;
  std::optional<EventRow> getSocialPanelEventRowData() override;
  std::optional<LastChance> lastChance(bool moved) override;
  rt::Ref<BaseUiElement> summary() override;
  int64_t getScheduleTime(std::string_view type) override;

  rt::Value persist(std::string_view key) override;
  void recover(std::string_view key, uint32_t version, const rt::Value& blob) override;

 protected:
  void assignCurrentEventInstance(EventInstance& instance) override;
  void onDispose() override;

 private:
  void answerQuestions();
  bool isRunning() const;
  bool isOwn(const LevelDef& level) const { return level.event != 0 && level.event == currentEpisode(); }
  void addLevelCount();
  void setInLevel(bool isIn);
  void onExpire();
  rt::Value eventMap() const;
  std::string levelBackground() const;

  // ## What players see
  void enter();
  void closeDoors();
  void changeMaps();
  void goHome();
  void finishClaim(int start);
  void tellFailure() const;
  void exitLevel();
  bool askToQuit(const GameQuestions::Then& leave);
  bool showFailure(bool wasLeft);

  bool _inEpicFiestaMap = false, _wasInEpicFiesta = false, _isOnTheWay = false;
  int _fallenFrom = 0;
  rt::Ref<EventDoors> _doors;
  // ## Saved: one of its levels is in play; and what each has brought, {"stars", "score"}.
  bool _inLevel = false;
  rt::Value _levelsData = rt::Value::list();
};

}  // namespace match
