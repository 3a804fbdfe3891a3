#pragma once

#include <functional>
#include <optional>
#include <string>
#include <string_view>

#include "app/AbstractPersistableObject.h"
#include "features/GameQuestions.h"
#include "features/events/LiveFeature.h"
#include "features/rewards/RewardsManager.h"
#include "features/tower/DoorChosenState.h"
#include "runtime/core/EventDispatcher.h"

namespace match {

// The tower with a choice of doors on every floor. A key opens it. Behind a door lies a reward, which joins
// the pool and leads one floor up, or a snake, which ends the climb: unless the player holds the medal, or
// pays to play on. Whoever leaves in time, or reaches the top, gets the pool.
//
// These are the rules, and all of the state: screens can be built from it at any moment. What players see of
// it is in MysteryTowerViews.cpp. The bus tells of keys that come and go, and that somebody plays on.
class MysteryTowerManager final : public AbstractPersistableObject<MysteryTowerManager>, public LiveFeature {
 public:
  static constexpr std::string_view KEY = "com.vessoria.match.mysteryTower.MysteryTowerVisualManager";
  // For whoever pays and tells.
  static constexpr const char* EVENT_TYPE = "Mystery_Tower";
  // How a climb ends.
  static constexpr const char *LOST = "lost", *RETIRED = "retired", *TOWER_COMPLETED = "tower_completed";
  static constexpr const char *STEP_11 = "step11", *STEP_12 = "step12", *STEP_21 = "step21",
                              *STEP_22 = "step22", *STEP_31 = "step31", *STEP_32 = "step32",
                              *STEP_41 = "step41", *STEP_42 = "step42", *STEP_21Lite = "step21Lite";
  static constexpr const char* TUTORIAL_STEPS[] = {STEP_11, STEP_12, STEP_21, STEP_22,    STEP_31,
                                                   STEP_32, STEP_41, STEP_42, STEP_21Lite};

  struct Services {
    rt::EventDispatcher& bus;
    GameQuestions& questions;
    User& user;
    GrantLedger& ledger;
    RewardsManager& rewards;
    DoorPickState::Random random;
    // A record that needs nothing more.
    std::function<void(std::string_view event, const rt::Value& record)> push;
  };
  explicit MysteryTowerManager(Services services) : _services(std::move(services)) {}
  // None without a game.
  static MysteryTowerManager* current();

  // Reads the config. A tower that is switched off keeps no keys, and nobody can win or buy any.
  void init() override;
  // It exists, and the player has come far enough.
  bool enabled() const;

  // ## What the config says
  bool isLiteVersion() const { return _config["isLiteVersion"].boolean(); }
  int doorAmount() const { return _config["doorAmount"].integer(); }
  int maxFloorAmount() const { return _config["maxFloors"].integer(); }
  int keysInDiscount() const { return _config["keysInDiscount"].integer(); }
  const rt::Value& keyAmountOption() const { return _config["keyAmountPurchaseOption"]; }
  const std::string& costumeReward() const { return _config["costume"].text(); }
  const rt::Value& finalFloorReward() const { return _config["finalFloorReward"]; }
  // Absent for a floor that isn't golden; it may have a "reward".
  const rt::Value& goldenFloor(int floor) const { return _config["goldenFloors"][std::to_string(floor)]; }
  bool isImmunityFloor(int floor) const {
    return static_cast<bool>(_config["immunityFloors"][std::to_string(floor)]);
  }

  // ## Keys
  int currentKeys() const { return _currentKeys; }
  void earnKeys(int amount);
  // Who has never been there gets a key, once in each run.
  void verifyFirstTime();

  // ## A climb. A snake ends it for good if the game is closed before the player has paid.
  bool gameStarted() const;
  // Spends a key; false without one, or while a climb goes on.
  bool startGame();
  int currentFloor() const { return _currentFloor; }
  bool isTopFloor() const { return _currentFloor >= maxFloorAmount(); }
  bool isGoldenFloor() const { return !goldenFloor(_currentFloor).isAbsent(); }
  bool hasImmunity() const { return _hasImmunity; }
  // By reward name: how many, or the whole reward where it has a "rewardType".
  const rt::Value& userRewardPool() const { return _pool; }
  static void addToPool(rt::Value& pool, const rt::Value& reward);
  // What the player got for coming to this floor; absent on most of them.
  const rt::Value& floorReward() const;
  // As many as there are rewards for them.
  int doorsHere() const { return static_cast<int>(_doors.size()); }
  bool canOpen(int door) const;
  bool isBoarded(int door) const;
  // From the second floor on, and from the first one where a snake has cost a door: it may have been the
  // last.
  bool canLeave() const { return !isTopFloor() && (_currentFloor > 1 || _boarded.size() > 0); }
  // The door behind which a snake waits for the player to decide; -1 for none.
  int snakeDoor() const { return _snakeDoor; }

  enum class Found : uint8_t { NOTHING, REWARD, BEATEN_SNAKE, SNAKE };
  struct Opened {
    Found found = Found::NOTHING;
    rt::Value reward;
  };
  // What was found is in the pool, and the player one floor higher. Nothing is found where no door can be
  // opened.
  Opened openDoor(int door);
  double getKeepPlayingPrice() const;
  // The first snake of all lets the player go on for nothing.
  void playOnForFree();

  // Pays the pool, once; what the player got.
  RewardsManager::Rewards claimRewards();
  // How whoever leaves now has done.
  const char* resultOfLeaving() const;
  void quitGame(std::string_view result);

  // ## Who comes for the first time is shown around
  bool isStepDone(std::string_view step) const { return _tutorialSteps[step].boolean(); }
  void setStepDone(std::string_view step);
  bool tutorialCompleted() const { return _tutorialCompleted; }

  // ## For developers
  void cheatSnake() { _chosen->forceSnake(); }
  void cheatFloor(int floor);

  bool popupFlowShow(const rt::Value& row) override;
  void addBadge(BadgeLayoutGroup& column) override;
  // From the map.
  void enter();

  std::string_view persistableName() const override {
    return "com.vessoria.match.controller.mysteryTower.MysteryTowerPersistence";
  }
  rt::Value persist(std::string_view key) override;
  void recover(std::string_view key, uint32_t storedVersion, const rt::Value& blob) override;
  static std::span<const Field<MysteryTowerManager>> fields();

 private:
  void joinLedger();
  void answerQuestions();
  Occasion occasion() const { return {EVENT_TYPE, _climb}; }
  bool canBeGiven(const rt::Value& reward) const;
  void fillDoors();
  void advanceFloor();
  void playOn();
  void track(std::string_view event, rt::Value more = {}) const;

  Services _services;
  rt::Value _config;
  rt::Value::List _rewardPool;  // of the config: what somebody keeps
  std::optional<DoorChosenState> _chosen;

  int _currentKeys = 0;
  int _climb = 1;  // the climbs are numbered; older releases didn't do so
  int _currentFloor = 1;
  int _keepPlayingTier = 0;
  bool _gameStarted = false, _hasImmunity = false, _tutorialCompleted = false;
  rt::Value _pool = rt::Value::object();
  rt::Value _tutorialSteps = rt::Value::object();
  // Of the floor: the rewards, and the doors that are boarded up.
  rt::Value _doors = rt::Value::list(), _boarded = rt::Value::list();
  int _snakeDoor = -1;
  // In this run.
  bool _isFirstTimeVerified = false, _wasEntered = false;
};

}  // namespace match
