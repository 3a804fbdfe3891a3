// The operations that count what the player does; see GSUser for what they keep and where.

#include "app/NotificationType.h"
#include "config/GameConfig.h"
#include "features/forgotten/EndOfContentManager.h"
#include "features/profile/Operation.h"
#include "features/profile/User.h"
#include "model/level/LevelDef.h"
#include "model/level/UserUtil.h"

namespace match {
namespace {

// Callers write into what this returns, so the child is read back from the parent after being put
// there, not handed over from `fresh`, which has been moved away by then. A child that exists
// already is left as it is and `fresh` is dropped.
rt::Value childOf(rt::Value parent, std::string_view key, rt::Value fresh) {
  if (parent[key].isNone()) parent.set(key, std::move(fresh));
  return parent[key];
}

// Places count from 0, so level 1 stands at place 0. A negative place has to throw before the
// cast, since as a size_t it would turn into a huge index. An empty place gets a record of its
// own, so merely asking for a level creates it.
rt::Value recordAt(rt::Value list, int place) {
  if (place < 0) throw std::out_of_range("there is no level of the index " + std::to_string(place));
  const auto index = static_cast<size_t>(place);
  if (list[index].isNone()) list.set(index, rt::Value::object());
  return list[index];
}

void incr(rt::Value record, std::string_view key, double amount = 1) {
  record.set(key, record[key].number() + amount);
}

// An event goes before a mode. With event 7 the list is "levels-7" under "events"; without an
// event, a mode "x" gives "levels-x" directly in the record, and no mode gives "levels". The list
// is created at the first use.
rt::Value levelsOf(const StateChange& change) {
  const rt::Value& record = change.state["gsUser"];
  if (const int event = change.parameters["event"].integer(); event > 0) {
    return childOf(childOf(record, "events", rt::Value::object()), "levels-" + std::to_string(event),
                   rt::Value::list());
  }
  const std::string mode = change.parameters["mode"].text();
  return childOf(record, mode.empty() ? "levels" : "levels-" + mode, rt::Value::list());
}

// Listeners hear of it only once the change is committed. The user is looked up at that moment and
// not captured, because there may be none by then.
void send(const StateChange& change, std::string_view event, const rt::Value& data = {}) {
  change.services.afterCommit([event, data] {
    if (const User* user = User::current()) user->services().bus.dispatchEventWith(event, false, data);
  });
}

void appStart(const StateChange& change) {
  rt::Value stats = change.state["gsUser"]["stats"];
  const rt::Value& now = change.parameters["ts"];
  incr(stats, "appStarts");
  stats.set("lastStartAt", now);
  // Written once and then left alone, while the count and the last start change at each start.
  if (stats["installedAt"].isNone()) stats.set("installedAt", now);
}

void socialConnect(const StateChange& change) {
  rt::Value stats = change.state["gsUser"]["stats"];
  if (stats["sociallyConnectedAt"].isNone()) stats.set("sociallyConnectedAt", change.parameters["ts"]);
}

void ftueComplete(const StateChange& change) {
  rt::Value ftue = change.state["gsUser"]["ftue"];
  ftue.set("completed", true);
  ftue.set("completedAt", change.parameters["ts"]);
  // The flag lies outside the state, so it waits for the commit instead of being set along with
  // the record.
  change.services.afterCommit([] {
    if (const User* user = User::current()) user->services().flags.tutorialCompleted = true;
  });
}

void signupComplete(const StateChange& change) {
  send(change, NotificationType::INSTALL_SIGNUP);
}

// Changes nothing in the state, but the operation has to exist so that its name can be registered
// below.
void trackGameComplete(const StateChange&) {}

void cheatUnlockLevel(const StateChange& change) {
  const rt::Value levels = levelsOf(change);
  // Asking for each place creates the missing records: an unlockedLevelId of 3 makes sure of
  // places 0, 1 and 2. Records that exist keep their results.
  for (int place = 0; place < change.parameters["unlockedLevelId"].integer(); ++place)
    recordAt(levels, place);
}

void startLevel(const StateChange& change) {
  const rt::Value& now = change.parameters["ts"];
  incr(change.state["gsUser"]["stats"], "attempts");
  rt::Value level = recordAt(levelsOf(change), change.parameters["levelNum"].integer());
  level.set("lastAttemptAt", now);
  // The first start sets both counters to 1 and returns, or else the steps below would count the
  // same start again.
  if (level["attempts"].isNone()) {
    level.set("firstAttemptAt", now);
    level.set("attempts", 1);
    level.set("attemptsToWin", 1);
    return;
  }
  // Where stars count in place of scores, a level begins anew once; then starts count until it is won, and
  // again after a loss.
  if (GameConfig::SCORE_REMOVAL_ENABLED && level["scoreRemovalOn"].isAbsent()) {
    // Clearing the wins makes the next win count as a first one, with its stars and events.
    // `attemptsToWin` isn't reset: a level that took 4 attempts goes on to 5 below.
    level.set("attempts", 1);
    level.set("wins", nullptr);
    level.set("stars", 0);
  } else if (!GameConfig::SCORE_REMOVAL_ENABLED || !level["scoreRemovalOn"]) {
    // A level whose `scoreRemovalOn` is true has been won, and its further starts don't count. A
    // loss sets it to false and counting resumes.
    incr(level, "attempts");
  }
  // Stops at the first win: a level won at its third start keeps a 3 here, however often it is
  // played later.
  if (level["wins"].isNone()) incr(level, "attemptsToWin");
}

// Runs for each end of a level, losses included, and must come before the win is counted: where
// stars count, they are written only while `wins` is empty. That case also needs a current user.
// Where scores count, the stars belong to the best score, and an equal score replaces nothing.
void keepScore(const StateChange& change, rt::Value level) {
  const rt::Value& score = change.parameters["score"];
  const rt::Value& stars = change.parameters["stars"];
  const bool isBetter = level["score"].isNone() || score.number() > level["score"].number();
  if (isBetter) level.set("score", score);
  if (!GameConfig::SCORE_REMOVAL_ENABLED) {
    if (isBetter) level.set("stars", stars);
  } else if (level["wins"].isNone() && !User::current()->services().questions.inEpicFiestaMap()) {
    level.set("stars", stars);
  }
}

// Forgotten levels were won before, and are told of like new ones.
void sendForgotten(const StateChange& change, int place, const rt::Value& result) {
  if (change.parameters["event"].integer() > 0) return;
  // Places count from 0 and numeric levels from 1, so place 41 is level 42. Whether the level is
  // played as a forgotten one is asked after the commit, not now.
  change.services.afterCommit([level = UserUtil::levelNumericToEp(place + 1), result] {
    const User* user = User::current();
    if (user && EndOfContentManager::isPlayed(level))
      user->services().bus.dispatchEventWith(NotificationType::GRULOK_V2_WIN_LEVEL, false, result);
  });
}

void winLevel(const StateChange& change, const rt::Value& levels, int place, rt::Value level) {
  const GameQuestions& questions = User::current()->services().questions;
  const rt::Value& now = change.parameters["ts"];
  const bool starsCount = GameConfig::SCORE_REMOVAL_ENABLED;
  rt::Value stats = change.state["gsUser"]["stats"];
  incr(stats, "wins");
  stats.set("lastLevelUnlockedAt", now);
  // Has to be read before `wins` is set below, as everything that happens only once hangs on it.
  const bool isFirst = level["wins"].isNone();
  // These are the kept values, not necessarily those of this round: after a 900 on a level with a
  // best score of 1200, SCORE says 1200.
  const rt::Value result = rt::Value::object({{"STARS", level["stars"]}, {"SCORE", level["score"]}});
  if (isFirst) {
    level.set("wins", 1);
    level.set("firstWinAt", now);
    // The next level opens by getting a record: winning place 4 creates place 5.
    recordAt(levels, place + 1);
    if (level["attempts"].integer() == 1) level.set("firstTryWin", true);
    if (starsCount) {
      level.set("scoreRemovalOn", true);
      // The stars are copied now, while `questions` is captured by reference and has to outlive
      // the commit.
      change.services.afterCommit(
          [&questions, stars = level["stars"].integer()] { questions.addStars(stars); });
    }
    // By the level, not by where the player is: a win may be settled at the next start.
    if (change.parameters["event"].integer() == 0)
      send(change, NotificationType::SEASON_PASS_ADD_STARS, level["stars"]);
  }
  // A first win must leave here, since its `wins` is 1 already and the last line would make it 2.
  if (isFirst || LevelDef::inGrulok()) return send(change, NotificationType::GRULOK_V2_WIN_LEVEL, result);
  sendForgotten(change, place, result);
  if (questions.isFirstTryWinLevel(place + 1)) {
    level.set("firstTryWin", true);
    if (starsCount) level.set("scoreRemovalOn", true);
  }
  incr(level, "wins");
}

void endLevel(const StateChange& change) {
  const rt::Value levels = levelsOf(change);
  const int place = change.parameters["levelNum"].integer();
  rt::Value level = recordAt(levels, place);
  // Comes before the condition is looked at, so an unknown condition still keeps score and stars,
  // though it counts neither as a win nor as a loss.
  keepScore(change, level);
  const std::string condition = change.parameters["condition"].text();
  if (condition == "win") return winLevel(change, levels, place, level);
  const bool isQuit = condition == "quit";
  if (!isQuit && condition != "loss") return;
  level.set("lastLossAt", change.parameters["ts"]);
  // The level and the overall stats get the same counts. Quitting is a kind of loss: one quit adds
  // 1 to "quits" and 1 to "losses".
  for (const rt::Value& counted : {level, change.state["gsUser"]["stats"]}) {
    if (isQuit) incr(counted, "quits");
    incr(counted, "losses");
  }
  // Set to false and not removed, because `startLevel` takes an absent value as the sign to begin
  // the level anew.
  if (GameConfig::SCORE_REMOVAL_ENABLED) level.set("scoreRemovalOn", false);
}

void gift(const StateChange& change) {
  rt::Value gifts = change.state["gsUser"]["gifts"];
  const std::string type = change.parameters["type"].text();
  // The type itself serves as the counter's key, so any other word must stop here or it would
  // create a counter of its own.
  if (type != "sent" && type != "received") return;
  incr(gifts, type, change.parameters["amount"].number());
  gifts.set(type == "sent" ? "lastSentAt" : "lastReceivedAt", change.parameters["ts"]);
}

void consumables(const StateChange& change) {
  // Each row names the keys that one kind of transaction writes. A view has no amount apart from
  // its count, so its amount column holds "viewCount" and the count stays empty.
  static constexpr struct {
    std::string_view name, time, amount, count;
    bool isPerLevel;
  } transactions[] = {{"earn", "lastEarnAt", "earnAmount", "earnCount", false},
                      {"purchase", "lastPurchaseAt", "purchaseAmount", "purchaseCount", true},
                      {"spend", "lastSpendAt", "spendAmount", "spendCount", true},
                      {"view", "lastViewedAt", "viewCount", "", true}};
  const rt::Value& parameters = change.parameters;
  const rt::Value levels = levelsOf(change);
  const std::string type = parameters["consumableType"].text();
  rt::Value total = childOf(change.state["gsUser"]["consumables"], type, rt::Value::object());
  const std::string name = parameters["transactionType"].text();
  // `eventLev` counts from 1 and `levelNum` from 0: an `eventLev` of 5 and a `levelNum` of 4 both
  // mean place 4.
  const int place = parameters["event"].integer() > 0 ? parameters["eventLev"].integer() - 1
                                                      : parameters["levelNum"].integer();
  for (const auto& each : transactions) {
    if (each.name != name) continue;
    const double amount = name == "view" ? 1 : parameters["amount"].number();
    total.set(each.time, parameters["ts"]);
    incr(total, each.amount, amount);
    if (!each.count.empty()) incr(total, each.count);
    // A transaction outside a level has a negative place. It is in the total by now and must not
    // reach `recordAt`, which would throw.
    if (!each.isPerLevel || place < 0) continue;
    // The level keeps amounts only, without times or counts. Spending 3 at `eventLev` 5 of event 7
    // adds 3 to "spendAmount" at place 4 of "levels-7".
    const rt::Value spent = childOf(recordAt(levels, place), "consumables", rt::Value::object());
    incr(childOf(spent, type, rt::Value::object()), each.amount, amount);
  }
}

// Filling this array at startup is what makes the operations known; nobody reads the values. The
// strings are the names they are found by, so they must stay the same even when a function is
// renamed.
[[maybe_unused]] const bool ARE_RECORD_OPS_KNOWN[] = {
    Operation<appStart>::known("com.vessoria.match.gs.sync.AppStartOp"),
    Operation<socialConnect>::known("com.vessoria.match.gs.sync.SocialConnectOp"),
    Operation<ftueComplete>::known("com.vessoria.match.gs.sync.FtueCompleteOp"),
    Operation<signupComplete>::known("com.vessoria.match.gs.sync.SignupCompleteOp"),
    Operation<trackGameComplete>::known("com.vessoria.match.gs.sync.TrackGameCompleteOp"),
    Operation<cheatUnlockLevel>::known("com.vessoria.match.gs.sync.CheatUnlockLevelOp"),
    Operation<startLevel>::known("com.vessoria.match.gs.sync.StartLevelOp"),
    Operation<endLevel>::known("com.vessoria.match.gs.sync.EndLevelOp"),
    Operation<gift>::known("com.vessoria.match.gs.sync.GiftOp"),
    Operation<consumables>::known("com.vessoria.match.gs.sync.ConsumablesOp")};

}  // namespace
}  // namespace match
