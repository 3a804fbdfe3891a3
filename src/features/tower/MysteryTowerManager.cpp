/*
 * Runs a climb through a tower of doors and keeps what has to survive a restart. startGame()
 * spends a key and fills the doors. openDoor() then adds a reward to the pool and moves one floor
 * up, uses up the medal, or leaves a snake waiting. From a snake the climb goes on through
 * playOn() or ends in quitGame(). init() has to run before a climb, since it makes _chosen and
 * joins the ledger, which calls back here for keys and paid continuations. startGame() and
 * quitGame() store before they tell the bus, so listeners meet the finished state.
 */
#include "features/tower/MysteryTowerManager.h"

#include <algorithm>

#include "app/NotificationType.h"
#include "config/ModelManager.h"
#include "features/profile/User.h"
#include "features/rewards/GrantLedger.h"
#include "features/store/StoreManager.h"
#include "features/tracking/TrackingManager.h"

namespace match {
namespace {

constexpr int MAX_KEYS = 100;
// Who wins so many things of a kind of their own has done all that there is to do.
constexpr int COSTUME_PARTS = 3;

}  // namespace

std::span<const Field<MysteryTowerManager>> MysteryTowerManager::fields() {
  using M = MysteryTowerManager;
  // The strings are the names in the save, so renaming one loses what players have under it.
  // _snakeDoor is left out: after a restart it is -1 while _gameStarted was stored as false, so a
  // snake nobody paid for has ended the climb.
  static constexpr Field<M> all[] = {field<&M::_currentFloor>("currentFloor"),
                                     field<&M::_currentKeys>("currentKeys"),
                                     field<&M::_pool>("currentRewardPool"),
                                     field<&M::_gameStarted>("gameStarted"),
                                     field<&M::_hasImmunity>("hasImmunity"),
                                     field<&M::_keepPlayingTier>("keepPlayingCurrentTier"),
                                     field<&M::_tutorialSteps>("tutorialSteps"),
                                     field<&M::_tutorialCompleted>("tutorialCompleted"),
                                     field<&M::_climb>("climb"),
                                     field<&M::_boarded>("boardedDoors")};
  return all;
}

// ---- What is kept

rt::Value MysteryTowerManager::persist(std::string_view) {
  // Only the writer cares about this name: recover() takes "doorsData" from whichever state has
  // it.
  const char* state = isGoldenFloor() ? "goldenPickDoor" : "pickDoor";
  return rt::Value::object(
      {{"managerData", recordObject(*this)},
       {"currentStateData", rt::Value::object({{state, rt::Value::object({{"doorsData", _doors}})}})}});
}

void MysteryTowerManager::recover(std::string_view, uint32_t, const rt::Value& blob) {
  fillRecord(*this, blob["managerData"]);
  for (const auto& [state, data] : blob["currentStateData"].members())
    if (data["doorsData"].isList()) _doors = data["doorsData"];
  // Older releases may have kept those of another floor.
  if (!blob["managerData"].has("climb")) _doors = rt::Value::list();
  // Both are written to by name later, so anything but an object gives way to an empty one.
  for (rt::Value* kept : {&_pool, &_tutorialSteps})
    if (!kept->isObject()) *kept = rt::Value::object();
}

// ---- The beginning

void MysteryTowerManager::init() {
  _config = ModelManager::instance().data(ModelManager::MYSTERY_TOWER_CONFIG);
  // A tower that is switched off stops here, without _chosen and without a place in the ledger.
  if (!_config["enabled"].boolean()) return;
  _tutorialCompleted = _tutorialCompleted || _config["tutorialCompleted"].boolean();
  _chosen.emplace(_config, _services.random);
  joinLedger();
  answerQuestions();
  // Emptied first, so that another init() doesn't list the same rewards twice.
  _rewardPool.clear();
  for (const rt::Value& entry : _config["rewardPool"].items())
    if (canBeGiven(entry)) _rewardPool.push_back(entry);
  // Doors from the save stay as they were; new ones are drawn only where there are none. This
  // needs _rewardPool to be complete.
  if (gameStarted() && _doors.size() == 0) fillDoors();
  // Older releases have saved it later than the floor, and a new config may have made the tower lower.
  if (gameStarted() && isTopFloor() && finalFloorReward().has("rewardType"))
    addToPool(_pool, finalFloorReward());
}

// A reward counts as payable if the rewards manager makes at least one thing of it. One with a
// "rewardType" is handed over whole, any other by its "amount".
bool MysteryTowerManager::canBeGiven(const rt::Value& reward) const {
  const rt::Value worth = reward.has("rewardType") ? reward : reward["amount"];
  const std::string& name = reward["rewardName"].text();
  return !_services.rewards.generateRewardsArray(rt::Value::object({{name, worth}})).empty();
}

void MysteryTowerManager::joinLedger() {
  GrantLedger& ledger = _services.ledger;
  ledger.join(StoreManager::MYSTERY_TOWER_KEY,
              {[this](std::string_view, double amount) { return _currentKeys + amount; },
               [this](std::string_view, const rt::Value& keys) {
                 // The ledger brings the new total, not the difference: with 2 keys, 3 more arrive
                 // here as 5. Setting the same total again changes nothing.
                 _currentKeys = keys.integer();
                 store();
               },
               [this](std::string_view, double amount, std::string_view) {
                 _services.bus.dispatchEventWith(NotificationType::MYSTERY_TOWER_KEY_ACQUIRED, false, amount);
               }});
  // Only who stands before a snake can buy it off.
  ledger.join(StoreManager::MYSTERY_TOWER_KEEP_PLAYING,
              {[this](std::string_view, double) { return _snakeDoor >= 0 ? rt::Value(_climb) : rt::Value(); },
               [this](std::string_view, const rt::Value&) {
                 const int last = static_cast<int>(_config["keepPlayingTiers"].size()) - 1;
                 // Each purchase moves one tier up and stays at the last: with three tiers 0, 1,
                 // 2, 2. The inner max keeps the upper bound at 0 for an empty list, as std::clamp
                 // needs bounds in order.
                 _keepPlayingTier = std::clamp(_keepPlayingTier + 1, 0, std::max(0, last));
                 _chosen->onKeepPlayingPurchased();
                 playOn();
               },
               [this](std::string_view, double, std::string_view) {
                 _services.bus.dispatchEventWith(NotificationType::MYSTERY_TOWER_KEEP_PLAYING_USED);
               }});
}

void MysteryTowerManager::answerQuestions() {
  GameQuestions& questions = _services.questions;
  // Keys may be won before the tower is open. Nothing of it has a price until then.
  questions.mysteryTowerKeys.answer(*this, [this] { return _currentKeys; });
  questions.mysteryTowerPrices.answer(
      *this, [this] { return enabled() ? _config["keepPlayingTiers"] : rt::Value(); });
}

bool MysteryTowerManager::enabled() const {
  return _config["enabled"].boolean() &&
         _services.user.unlockedLevelIdPure() >= _config["minLevel"].integer();
}

// ---- Keys

void MysteryTowerManager::earnKeys(int amount) {
  // The count isn't touched here: it changes in the function that joinLedger() gave for this key,
  // which also stores it.
  _services.ledger.exchange(rt::Value::object({{std::string(StoreManager::MYSTERY_TOWER_KEY), amount}}),
                            "earn");
}

void MysteryTowerManager::verifyFirstTime() {
  // The exchange comes first, so the check is used up for this run even if one of the other
  // conditions stops it.
  if (std::exchange(_isFirstTimeVerified, true) || isStepDone(STEP_11) || _currentKeys > 0) return;
  earnKeys(1);
  // No lesson will tell that somebody has been there.
  if (!_tutorialCompleted) return;
  // Set directly, since setStepDone() would work out _tutorialCompleted anew and clear it while
  // other steps are open.
  _tutorialSteps.set(STEP_11, true);
  store();
}

// ---- A climb

// The last run may have ended in the middle of a payout, which the ledger has finished since.
bool MysteryTowerManager::gameStarted() const {
  // The occasion carries the number of the climb, so an earlier payout doesn't count against a
  // later climb.
  return _gameStarted && !_services.rewards.isClaimed(occasion());
}

bool MysteryTowerManager::startGame() {
  if (gameStarted() || _currentKeys < 1) return false;
  // A snake still waiting means that the last climb is lost. It has to be closed before the floor
  // is reset, because the tracked record takes its room from _currentFloor.
  if (_snakeDoor >= 0) quitGame(LOST);
  // The limit is applied when a key is spent: 3 keys become 2, and 150 would become 100.
  _currentKeys = std::clamp(_currentKeys - 1, 0, MAX_KEYS);
  // Without a new number gameStarted() would stay false after a climb that was paid out.
  ++_climb;
  _currentFloor = 1;
  _keepPlayingTier = 0;
  _gameStarted = true;
  _hasImmunity = false;
  _pool = rt::Value::object();
  // Comes after the floor is set, which decides whether doors are golden or absent.
  fillDoors();
  store();
  _services.bus.dispatchEventWith(NotificationType::MYSTERY_TOWER_CONSUME_KEY);
  track(TrackingManager::TASK_START);
  return true;
}

void MysteryTowerManager::fillDoors() {
  _boarded = rt::Value::list();
  // The top floor has no doors, so canOpen() refuses every number there.
  _doors = isTopFloor() ? rt::Value::list()
                        : DoorPickState::fill(_rewardPool, doorAmount(), isGoldenFloor(), _services.random);
}

bool MysteryTowerManager::isBoarded(int door) const {
  const rt::Value::List& boarded = _boarded.items();
  return std::find(boarded.begin(), boarded.end(), rt::Value(door)) != boarded.end();
}

bool MysteryTowerManager::canOpen(int door) const {
  const bool isThere = door >= 0 && door < doorsHere();
  return isThere && _snakeDoor < 0 && !isBoarded(door) && gameStarted();
}

void MysteryTowerManager::addToPool(rt::Value& pool, const rt::Value& reward) {
  const std::string& name = reward["rewardName"].text();
  if (name.empty()) return;
  // A whole reward replaces the one of its name, so init() can add the final one again without
  // doubling it. Others are summed: 3 in the pool and 2 more make 5.
  pool.set(name, reward.has("rewardType") ? reward
                                          : rt::Value(pool[name].number() + reward["rewardAmount"].number()));
}

MysteryTowerManager::Opened MysteryTowerManager::openDoor(int door) {
  if (!canOpen(door)) return {};
  // The golden floors of the lite version have no snakes, not even a forced one.
  const bool isBad = _chosen->isBadDoor({_currentFloor, _hasImmunity, _services.user.isPayer()}) &&
                     !(isLiteVersion() && isGoldenFloor());
  Opened opened;
  if (!isBad) {
    // The reward is taken before advanceFloor(), which puts the doors of the next floor into
    // _doors.
    opened = {Found::REWARD, _doors[door]};
    addToPool(_pool, opened.reward);
    // Reached only for a snake, so the medal is spent just when it is needed. Floor and pool stay,
    // and the player has to pick another door.
    advanceFloor();
  } else if (std::exchange(_hasImmunity, false)) {
    opened.found = Found::BEATEN_SNAKE;
    _boarded.push(door);
    track(TrackingManager::GAME_BONUS);
  } else {
    opened.found = Found::SNAKE;
    // The pool is kept while the snake waits, so that playOn() can simply resume. canOpen()
    // refuses all doors until then.
    _snakeDoor = door;
    _gameStarted = false;
  }
  store();
  return opened;
}

const rt::Value& MysteryTowerManager::floorReward() const {
  // The top floor comes first: its reward wins even if the config also lists it as golden or as an
  // immunity floor.
  if (isTopFloor()) return finalFloorReward();
  // One present is enough.
  static const rt::Value NONE;
  return isImmunityFloor(_currentFloor) ? NONE : goldenFloor(_currentFloor)["reward"];
}

void MysteryTowerManager::advanceFloor() {
  // The floor goes up first, as everything below asks about the new one. Coming from 4, the medal,
  // reward and doors are those of 5.
  ++_currentFloor;
  _hasImmunity = _hasImmunity || isImmunityFloor(_currentFloor);
  _chosen->onFloorChange();
  addToPool(_pool, floorReward());
  fillDoors();
  track(TrackingManager::TASK_UPDATE);
}

double MysteryTowerManager::getKeepPlayingPrice() const {
  return _config["keepPlayingTiers"][_keepPlayingTier].number();
}

void MysteryTowerManager::playOn() {
  // Boards up the snake's door and clears the mark in one go. The player stays on the same floor
  // with the pool as it was.
  _boarded.push(std::exchange(_snakeDoor, -1));
  _gameStarted = true;
  store();
}

void MysteryTowerManager::playOnForFree() {
  if (_snakeDoor < 0) return;
  // The tier stays, so the first paid continuation still costs the first price. No ledger is
  // involved, hence the event is sent from here.
  playOn();
  _services.bus.dispatchEventWith(NotificationType::MYSTERY_TOWER_KEEP_PLAYING_USED);
}

// ---- Its end

RewardsManager::Rewards MysteryTowerManager::claimRewards() {
  if (!gameStarted()) return {};
  // Claimed before the flag falls: if the run ends in between, gameStarted() sees the claim and
  // the pool isn't paid twice. The pool stays filled until quitGame().
  const RewardsManager::Rewards won =
      _services.rewards.claimRewards(occasion(), _services.rewards.generateRewardsArray(_pool), EVENT_TYPE);
  _gameStarted = false;
  store();
  return won;
}

const char* MysteryTowerManager::resultOfLeaving() const {
  const auto& pool = _pool.members();
  // Counts the whole rewards: three in the pool complete the tower, two mean retired. Ask before
  // quitGame(), which empties the pool.
  const auto parts = std::count_if(pool.begin(), pool.end(),
                                   [](const auto& reward) { return reward.second.has("rewardType"); });
  return parts >= COSTUME_PARTS ? TOWER_COMPLETED : RETIRED;
}

void MysteryTowerManager::quitGame(std::string_view result) {
  _hasImmunity = _gameStarted = false;
  _keepPlayingTier = 0;
  _snakeDoor = -1;
  _pool = rt::Value::object();
  _chosen->onQuitGame();
  store();
  // _currentFloor isn't reset above, so the record still names the floor where the climb ended.
  track(TrackingManager::TASK_END, rt::Value::object({{"result_type", result}}));
  _services.bus.dispatchEventWith(NotificationType::MYSTERY_TOWER_QUIT_GAME, false, result);
}

void MysteryTowerManager::track(std::string_view event, rt::Value more) const {
  const User& user = _services.user;
  rt::Value record = more.isObject() ? std::move(more) : rt::Value::object();
  record.set("event_id", EVENT_TYPE);
  record.set("level_cd", user.unlockedLevelIdPure());
  if (event != TrackingManager::TASK_START) record.set("room_id", _currentFloor);
  // Only the spent medal goes on from here, with the fields added below.
  if (event != TrackingManager::GAME_BONUS) return _services.questions.trackEvent(event, record);
  record.set("item_id", "EverLast_Medal");
  record.set("item_qty", 1);
  record.set("hc_bal", user.lollipops());
  record.set("source", "mystery_tower");
  _services.push(event, record);
}

// ---- The first time

void MysteryTowerManager::setStepDone(std::string_view step) {
  _tutorialSteps.set(step, true);
  // Worked out from the full list, so the step for the lite version has to be done too.
  _tutorialCompleted = std::all_of(std::begin(TUTORIAL_STEPS), std::end(TUTORIAL_STEPS),
                                   [this](const char* each) { return isStepDone(each); });
  store();
}

void MysteryTowerManager::cheatFloor(int floor) {
  // Only the floor and its doors change; unlike advanceFloor(), this gives neither reward nor
  // medal.
  _currentFloor = std::clamp(floor, 1, maxFloorAmount());
  fillDoors();
  store();
}

}  // namespace match
