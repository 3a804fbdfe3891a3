#include "features/forgotten/EOCLeaderboardEventManager.h"

#include <algorithm>

#include "app/MathUtil.h"
#include "app/NotificationType.h"
#include "config/GameConfig.h"
#include "config/TimeFormat.h"
#include "features/profile/User.h"
#include "features/rewards/RewardsManager.h"
#include "model/types/BoosterType.h"

namespace match {
namespace {

using Type = NotificationType;

constexpr std::string_view RANDOM = "random", COSTUME = "costume";
// Who comes near the last level is on the board by the time that they have won it.
constexpr int EPISODES_BEFORE = 2;
// A server may say anything, and the player's state keeps each of them.
constexpr size_t MOST_DRAWN = 50;
// In seconds.
constexpr double BEFORE_NEXT_TRY = 60;

bool isForgottenLevels(const rt::Value& board) {
  return board["clientExpr"].text().find(EOCLeaderboardEventManager::EVENT_NAME) != std::string::npos &&
         board["endTime"].isNumber();
}

void add(rt::Value contents, std::string_view type, double amount) {
  contents.set(type, contents[type].number() + amount);
}

// As the RewardsManager reads it.
rt::Value contentsOf(const EOCLeaderboardEventManager::Prize& prize) {
  rt::Value contents = rt::Value::object();
  for (const rt::Value& reward : prize.rewards.items()) {
    const std::string& type = reward["type"].text();
    if (reward[COSTUME])
      contents.set(COSTUME, reward[COSTUME]);
    else if (!type.empty() && (type != RANDOM || prize.drawn.size() == 0))
      add(contents, type, reward["amount"].number());
  }
  // The player has seen which ones. Where the draw left one open, it's drawn now.
  for (const rt::Value& booster : prize.drawn.items())
    add(contents, booster.has("type") ? booster["type"].text() : std::string(RANDOM), 1);
  return contents;
}

}  // namespace

EOCLeaderboardEventManager::EOCLeaderboardEventManager(const FeatureServices& services,
                                                       GSLeaderBoardController& boards,
                                                       std::function<bool()> isOnline)
    : _services(services), _boards(boards), _isOnline(std::move(isOnline)) {}

void EOCLeaderboardEventManager::onCreated() {
  rt::Object::onCreated();
  rt::EventDispatcher& bus = _services.bus;
  bus.on(Type::ON_LEADERBOARD_GET_LEADERBOARD_FAILDED, *this, [this](rt::Event&) { _isTold = true; });
  bus.on(Type::ON_LEADERBOARD_GET_LEADERBOARD, *this, [this](rt::Event&) {
    _isTold = true;
    renewBoards();
    currentEventInstance();
    askForPrizes();
  });
  bus.on(Type::ON_LEADERBOARD_REWARD, *this, [this](rt::Event& event) { onReward(event.data()); });
}

double EOCLeaderboardEventManager::now() const {
  return static_cast<double>(TimeFormat::timestamp(_services.clock)) * TimeFormat::MILLI_IN_SECOND;
}

// ---- The board that runs

// Offline, those that the player was on before.
rt::Value EOCLeaderboardEventManager::table() const {
  if (_boards.getLeaderBoards().size() > 0) return _boards.getLeaderBoards();
  rt::Value known = rt::Value::object();
  for (const auto& [id, record] : _services.user.user_leaderboards.members())
    if (record["config"].size() > 0) known.set(id, record["config"]);
  return known;
}

rt::Value EOCLeaderboardEventManager::runningBoard() const {
  for (const auto& [id, board] : table().members())
    if (isForgottenLevels(board) && board["endTime"].number() > now()) return board;
  return {};
}

// The server may change dates and prizes of those that the player is on.
void EOCLeaderboardEventManager::renewBoards() {
  bool isNews = false;
  for (const auto& [id, record] : _services.user.user_leaderboards.members()) {
    const rt::Value board = _boards.getLeaderBoardById(id);
    if (!isForgottenLevels(board) || board == record["config"]) continue;
    rt::Value(record).set("config", board.clone());
    isNews = true;
    if (!_currentEventInstance || _currentEventInstance->id() != id) continue;
    _currentEventInstance->update(board);
    watch();
  }
  if (isNews) _services.user.syncUser();
}

bool EOCLeaderboardEventManager::isNear() const {
  return _services.user.unlockedEpisodePure() >= GameConfig::MAX_EPISODES - EPISODES_BEFORE;
}

EOCLeaderboardInstance* EOCLeaderboardEventManager::currentEventInstance() {
  // The account that a player logs in to may not have seen this board.
  const bool isRunning = _currentEventInstance && _currentEventInstance->timeLeft() > 0 &&
                         _services.user.user_leaderboards.has(_currentEventInstance->id());
  if (isRunning || !GameConfig::NEW_EOC || !isNear()) return _currentEventInstance.get();
  const rt::Value board = runningBoard();
  if (!board) return _currentEventInstance.get();

  rt::Value& records = _services.user.user_leaderboards;
  const std::string& id = board["id"].text();
  if (!records.has(id)) {
    for (const auto& [old, record] : rt::Value(records).clone().members())
      if (record["config"]["expireTime"].number() < now()) records.remove(old);
    records.set(id, rt::Value::object({{"score", 0},
                                       {"lastUpdated", -1},
                                       {"config", board.clone()},
                                       {"rewardsClaimed", false},
                                       {"randomRewards", rt::Value::list()},
                                       {"stages", rt::Value::list()},
                                       {"id", id}}));
    _services.user.syncUser();
  }
  if (_currentEventInstance) _currentEventInstance->dispose();
  _currentEventInstance = rt::make<EOCLeaderboardInstance>(
      EOCLeaderboardInstance::Services{_services.bus, _services.clock, _services.user, _boards, _isOnline},
      board);
  watch();
  return _currentEventInstance.get();
}

bool EOCLeaderboardEventManager::isRunning() {
  const EOCLeaderboardInstance* board = currentEventInstance();
  return board && board->timeLeft() > 0;
}

bool EOCLeaderboardEventManager::isWaiting() const {
  if (!GameConfig::NEW_EOC || !_isOnline() || _boards.userId().empty()) return false;
  const auto& records = _services.user.user_leaderboards.members();
  return !_isTold || std::any_of(records.begin(), records.end(), [&](const auto& record) {
    const auto asked = _nextTry.find(record.first);
    return asked != _nextTry.end() && now() < asked->second && isOwed(record.second);
  });
}

// The next board follows at once, but the server's clock may say so a little later.
void EOCLeaderboardEventManager::watch(double seconds) {
  _services.timers.cancel(_watch);
  _watch = _services.timers.after(seconds, *_currentEventInstance, [this, seconds] {
    if (_currentEventInstance->timeLeft() > 0) return watch();
    watch(std::max(2 * seconds, BEFORE_NEXT_TRY));
    updateManager();
  });
}

// The next one may have begun while the game was open, or the network has come only now.
void EOCLeaderboardEventManager::updateManager() {
  if (!GameConfig::NEW_EOC) return;
  const bool isAsked = !isRunning() || _boards.getLeaderBoards().size() == 0;
  if (isNear() && isAsked && _isOnline()) _boards.fetchLeaderBoards();
  askForPrizes();
}

// ---- Those that have ended

bool EOCLeaderboardEventManager::isOwed(const rt::Value& record) const {
  const rt::Value& board = record["config"];
  const std::string& id = record["id"].text();
  return isForgottenLevels(board) && record["score"].integer() > 0 && !record["rewardsClaimed"].boolean() &&
         board["rewardTime"].number() <= now() && now() < board["expireTime"].number() &&
         !_services.rewards.isClaimed({EVENT_NAME, id}) &&
         std::none_of(_waiting.begin(), _waiting.end(),
                      [&](const Prize& prize) { return prize.board == id; });
}

void EOCLeaderboardEventManager::askForPrizes() {
  // By them the score is counted that goes to the server.
  if (!_isOnline() || _boards.getLeaderBoards().size() == 0) return;
  for (const auto& [id, record] : _services.user.user_leaderboards.members()) {
    if (!isOwed(record) || now() < _nextTry[id]) continue;
    _nextTry[id] = now() + BEFORE_NEXT_TRY * TimeFormat::MILLI_IN_SECOND;
    // Once the server gives the places, what was won offline comes too late.
    _boards.updateLeaderBoard(id, [&boards = _boards, id = id] { boards.getReward(id); });
  }
}

void EOCLeaderboardEventManager::onReward(const rt::Value& answer) {
  const std::string& id = answer["leaderboardId"].text();
  rt::Value record = _services.user.user_leaderboards[id];
  if (!isOwed(record)) return;
  const rt::Value &rank = answer["reward"]["rank"], &rewards = answer["reward"]["rewards"];
  // It's asked again.
  if (rank.number(-1) < 0 || !rewards.isList()) return rt::logWarning("no result of ", id, ": ", rank);
  Prize prize{id, rank.integer(), rewards, rt::Value::list()};
  if (rewards.size() == 0) {
    record.set("rewardsClaimed", true);
    _services.user.syncUser();
  } else {
    const rt::Value& weights = _boards.getLeaderBoardById(id)["rewardsWeight"];
    prize.drawn = expandRandomRewards(rewards, weights, record);
    _waiting.push_back(std::move(prize));
  }
  _services.bus.dispatchEventWith(PRIZE_KNOWN);
}

// Kept with the board, so that coming back doesn't bring others.
rt::Value EOCLeaderboardEventManager::expandRandomRewards(const rt::Value& rewards, const rt::Value& weights,
                                                          rt::Value record) const {
  if (record["randomRewards"].size() > 0) return record["randomRewards"];
  rt::Value drawn = rt::Value::list();
  for (const rt::Value& reward : rewards.items()) {
    if (reward["type"].text() != RANDOM) continue;
    for (int i = 0; i < reward["amount"].integer() && drawn.size() < MOST_DRAWN; ++i) {
      double place = MathUtil::randomBetween(0, 100);
      rt::Value booster = rt::Value::object();
      for (const rt::Value& each : weights.items()) {
        place -= each["weight"].number();
        if (place >= 0) continue;
        const std::string& type = each["type"].text();
        booster = rt::Value::object({{"subtype", BoosterType::boosterKind(type)},
                                     {"type", type},
                                     {"amount", 1},
                                     {"asset", BoosterType::getStoreItemTextureName(type)}});
        break;
      }
      drawn.push(booster);
    }
  }
  if (drawn.size() == 0) return drawn;
  record.set("randomRewards", drawn);
  _services.user.syncUser();
  return drawn;
}

std::vector<RewardDef> EOCLeaderboardEventManager::claim(const Prize& prize) {
  const std::string id = prize.board;
  const auto promised = _services.rewards.generateRewardsArray(contentsOf(prize));
  const auto won = _services.rewards.claimRewards({EVENT_NAME, id}, promised, EVENT_KEY);
  std::erase_if(_waiting, [&](const Prize& each) { return each.board == id; });
  // What the disk wouldn't take is owed until the next start.
  if (!promised.empty() && !_services.rewards.isClaimed({EVENT_NAME, id})) return won;
  rt::Value(_services.user.user_leaderboards[id]).set("rewardsClaimed", true);
  _services.user.syncUser();
  _services.user.syncStats();
  _services.bus.dispatchEventWith(Type::UPDATE_SOCIAL_PANEL);
  return won;
}

}  // namespace match
