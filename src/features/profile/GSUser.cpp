/*
 * Changes to the player's record leave here as named operations with an object of parameters, run
 * at once by syncOp() or, for spending on request, handed to the client's asyncOp(). Reads walk
 * the state by key, and what is missing comes out as 0, false, an empty text or an empty record.
 * Level queries meet in levelRecord(), which chooses between the ordinary list and that of an
 * event. Most parameters also carry the side map's event and level, so that the operation can tell
 * where the player was.
 */
#include "features/profile/GSUser.h"

#include "config/GameConfig.h"
#include "config/ModelManager.h"
#include "config/TimeFormat.h"
#include "gs/GS.h"
#include "model/level/LevelDef.h"
#include "runtime/core/Failure.h"
#include "runtime/core/Json.h"

namespace match {
namespace {

// Stands before each use of the client in this file except in clientId(), which needs the client
// initialized but not the switch in the configuration.
bool hasServices() {
  return GameConfig::ENABLE_GS && gs::GS::isInitialized();
}

// Whoever has begun this level has seen what the first ones teach.
constexpr int FIRST_LEVEL_FOR_OLD_HANDS = 5;

}  // namespace

bool GSUser::syncOp(std::string_view name, const rt::Value& parameters) {
  if (!hasServices()) return false;
  bool isDone = false;
  rt::Failure::guard("an operation on the player's state", [&] {
    gs::GS::api().syncOp(name, parameters);
    // Reached only when the operation has returned, so an exception caught by guard() leaves the
    // result false.
    isDone = true;
  });
  return isDone;
}

rt::Value GSUser::state() {
  return hasServices() ? gs::GS::api().state() : rt::Value();
}

void GSUser::setIdentifier(std::string_view name, const std::string& value) {
  if (!hasServices()) return;
  rt::Failure::guard("an identifier", [&] { gs::GS::api().setIdentifier(name, value); });
}

std::string GSUser::clientId() {
  return gs::GS::isInitialized() ? gs::GS::api().clientId().value_or("") : "";
}

std::string GSUser::getIdentifier(std::string_view name) {
  return hasServices() ? gs::GS::api().getIdentifier(name).text() : "";
}

int64_t GSUser::ts() const {
  return TimeFormat::timestamp(_clock);
}

void GSUser::sendTime(std::string_view operation) const {
  syncOp(operation, rt::Value::object({{"ts", ts()}}));
}

void GSUser::sendGift(std::string_view type, int amount) const {
  syncOp("Gift", rt::Value::object({{"type", type}, {"amount", amount}, {"ts", ts()}}));
}

void GSUser::createLevelsDefaultData(int unlockedLevelId) const {
  syncOp("CheatUnlockLevel", rt::Value::object({{"unlockedLevelId", unlockedLevelId},
                                                {"event", sideEvent()},
                                                {"eventLev", _questions.epicFiestaLevel()}}));
}

void GSUser::startLevel(int levelNum, int event) const {
  syncOp("StartLevel", rt::Value::object({{"levelNum", levelNum},
                                          {"event", event > 0 ? event : sideEvent()},
                                          {"eventLev", _questions.epicFiestaLevel()},
                                          {"ts", ts()}}));
}

void GSUser::endLevel(std::string_view condition, int levelNum, int event, int score, int stars,
                      int movesLeft) const {
  syncOp("EndLevel", rt::Value::object({{"condition", condition},
                                        {"levelNum", levelNum},
                                        {"event", event > 0 ? event : sideEvent()},
                                        {"eventLev", _questions.epicFiestaLevel()},
                                        {"score", score},
                                        {"stars", stars},
                                        {"ts", ts()},
                                        {"movesLeft", movesLeft}}));
}

void GSUser::winLevel(int levelNum, int event, int score, int stars, int movesLeft) const {
  // With score removal on and someone there to answer, the stars passed in give way to stars
  // worked out from the number of attempts. The attempts are read before endLevel() reports the
  // win, so they are those the record holds up to then.
  if (GameConfig::SCORE_REMOVAL_ENABLED && _questions.starsForAttempts.isAnswered()) {
    stars =
        _questions.starsForAttempts(getAttemptsForLevel(levelNum, sideEvent(), _questions.epicFiestaLevel()));
  }
  endLevel("win", levelNum, event, score, stars, movesLeft);
}

void GSUser::loseLevel(int levelNum, int event, int score) const {
  endLevel("loss", levelNum, event, score, 0, -1);
}

void GSUser::quitLevel(int levelNum, int event, bool moved) const {
  // Leaving without a move sends no EndLevel at all. The -1 is what winLevel() also sends when its
  // caller gives no moves left.
  if (moved) endLevel("quit", levelNum, event, 0, 0, -1);
}

rt::Value GSUser::consumable(std::string_view transaction, std::string_view type, int amount,
                             int levelNum) const {
  return rt::Value::object({{"transactionType", transaction},
                            {"event", sideEvent()},
                            {"eventLev", _questions.epicFiestaLevel()},
                            {"consumableType", type},
                            {"amount", amount},
                            {"levelNum", levelNum},
                            {"mode", "p0"},
                            {"ts", ts()}});
}

void GSUser::spendConsumable(std::string_view type, int amount, int levelNum, bool async) const {
  // Built before the ways part, so both carry the same fields and the time of this call.
  const rt::Value parameters = consumable("spend", type, amount, levelNum);
  if (!async) {
    // syncOp() looks for services itself; the other way goes straight to the client and has to ask
    // first.
    syncOp("Consumables", parameters);
  } else if (hasServices()) {
    gs::GS::api().asyncOp("Consumables", parameters);
  }
}

// Names the coins without a transactionType or an amount, unlike the parameters that consumable()
// builds for a purchase or a spending.
void GSUser::setCoinsValuable() const {
  syncOp("Consumables", rt::Value::object({{"consumableType", "coins"},
                                           {"event", sideEvent()},
                                           {"eventLev", _questions.epicFiestaLevel()}}));
}

// The stored flag decides first, then an attempt at index 5, which is level 6, or being on the
// Epic Fiesta map. Only with the devTool setting does the unlocked level count as well: an
// unlocked_level_id of 5 is not enough, 6 is.
bool GSUser::getFtueCompleted() const {
  if (record()["ftue"]["completed"]) return true;
  if (hasAttempedLevel(FIRST_LEVEL_FOR_OLD_HANDS) || _questions.inEpicFiestaMap()) return true;
  if (!ModelManager::instance().data(ModelManager::GAME_CONFIG)["devTool"]) return false;
  const int unlocked = state()["user"]["user_game_data"]["unlocked_level_id"].integer();
  return unlocked > FIRST_LEVEL_FOR_OLD_HANDS || LevelDef::inGrulok();
}

// Level 12 with event 0 is read from "levels" at 12; event 3 with eventGame 1 is read from
// "levels-3" at 0, and the level argument plays no part. An event with the default eventGame of 0
// gives place -1 and so an absent value, as a negative level does. The record is returned without
// cloning, so a getter that hands it out must clone it first.
rt::Value GSUser::levelRecord(int level, int event, int eventGame) {
  const rt::Value record = GSUser::record();
  const rt::Value list = event > 0 ? record["events"]["levels-" + std::to_string(event)] : record["levels"];
  const int place = event > 0 ? eventGame - 1 : level;
  return place >= 0 ? list[place] : rt::Value();
}

rt::Value GSUser::getLevelData(int level, int event, int eventGame) const {
  const rt::Value found = levelRecord(level, event, eventGame);
  return found.isObject() ? found.clone() : rt::Value::object();
}

rt::Value GSUser::getSpecificLevelData(int level, int event, int eventGame) const {
  const rt::Value found = levelRecord(level, event, eventGame);
  return found.isObject() ? found.clone() : rt::Value(nullptr);
}

int GSUser::getScoreForLevel(int level, int event, int eventGame) const {
  const rt::Value found = levelRecord(level, event, eventGame);
  // The score is looked at only when there are wins, whatever else the record holds.
  return found["wins"] ? found["score"].integer() : 0;
}

bool GSUser::getFirstTryWinLevel(int level, int event, int eventGame) const {
  return bool(levelRecord(level, event, eventGame)["firstTryWin"]);
}

bool GSUser::getScoreRemovalOnLevel(int level, int event, int eventGame) const {
  return bool(levelRecord(level, event, eventGame)["scoreRemovalOn"]);
}

int GSUser::currentLevel() const {
  if (const int event = sideEvent(); event > 0) {
    // Event progress belongs to the user's own data, not to "gsUser", and is keyed by the event's
    // number as text.
    const rt::Value progress = state()["user"]["user_game_data"]["event_progress"];
    return progress[std::to_string(event)]["unlocked_game"].integer();
  }
  return static_cast<int>(record()["levels"].size());
}

// On the ordinary map the last record is not counted as completed: 7 records give 6. Without
// records the maximum keeps the result at 0 instead of -1. A side map's count is taken as it is.
int GSUser::levelsCompleted() const {
  return sideEvent() > 0 ? currentLevel() : std::max(0, currentLevel() - 1);
}

// Null means that there are no services, an empty record that this name has no entry yet. A found
// entry is cloned, so changes to it do not reach the state.
rt::Value GSUser::getConsumable(std::string_view id) const {
  if (!hasServices()) return nullptr;
  const rt::Value found = record()["consumables"][id];
  return found.isObject() ? found.clone() : rt::Value::object();
}

}  // namespace match
