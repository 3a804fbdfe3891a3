#pragma once

#include <string_view>

#include "features/GameQuestions.h"
#include "runtime/core/Clock.h"

namespace match {

// The player's record: what they did, level by level and coin by coin. It stands in the services' state under
// "gsUser", where only named operations change it, so that device and server count alike:
//
//   "stats", "ftue", "gifts"   totals and times
//   "consumables"              by name: what was bought, earned, spent and seen
//   "levels"                   by level index, one less than the number; "levels-p0" what was spent there
//   "events"                   the same lists for events, as "levels-" and the event's number
//
// Without services nothing is counted and everything is 0.
class GSUser : public rt::Object {
 public:
  GSUser(const rt::Clock& clock, GameQuestions& questions) : _clock(clock), _questions(questions) {}

  // Runs an operation on the player's state. What goes wrong in it is told in the log and costs the caller
  // nothing: false then, and without services.
  static bool syncOp(std::string_view name, const rt::Value& parameters = nullptr);
  // Absent without services.
  static rt::Value state();
  // What the server is told of this player beside the state, as text; "" when there is none.
  static void setIdentifier(std::string_view name, const std::string& value);
  static std::string getIdentifier(std::string_view name);
  // What the server calls this player; "" before it has said so.
  static std::string clientId();

  // ---- What happens. Levels are told by their index.
  void appStart() const { sendTime("AppStart"); }
  void socialConnect() const { sendTime("SocialConnect"); }
  void ftueComplete() const { sendTime("FtueComplete"); }
  void signupComplete() const { sendTime("SignupComplete"); }
  void trackGameComplete() const { sendTime("TrackGameComplete"); }
  // Gives all levels below that one a record.
  void createLevelsDefaultData(int unlockedLevelId) const;
  void startLevel(int levelNum, int event = 0) const;
  void winLevel(int levelNum, int event, int score, int stars, int movesLeft = -1) const;
  void loseLevel(int levelNum, int event, int score) const;
  void quitLevel(int levelNum, int event, bool moved = true) const;
  void sentGifts(int amount) const { sendGift("sent", amount); }
  void receiveGifts(int amount) const { sendGift("received", amount); }
  void purchaseConsumable(std::string_view type, int amount = 1, int levelNum = -1) const {
    syncOp("Consumables", consumable("purchase", type, amount, levelNum));
  }
  void earnConsumable(std::string_view type, int amount = 1, int levelNum = -1) const {
    syncOp("Consumables", consumable("earn", type, amount, levelNum));
  }
  void spendConsumable(std::string_view type, int amount = 1, int levelNum = -1, bool async = false) const;
  void viewConsumable(std::string_view type, int levelNum = -1) const {
    syncOp("Consumables", consumable("view", type, 1, levelNum));
  }
  // From now on coins have a record.
  void setCoinsValuable() const;

  // ---- Totals
  double getInstalledAt() const { return moment("stats", "installedAt"); }
  double getSociallyConnectedAt() const { return moment("stats", "sociallyConnectedAt"); }
  int getAppStarts() const { return total("stats", "appStarts"); }
  double getLastStartAt() const { return moment("stats", "lastStartAt"); }
  double getLastLevelUnlockedAt() const { return moment("stats", "lastLevelUnlockedAt"); }
  int getTotalWins() const { return total("stats", "wins"); }
  int getTotalLosses() const { return total("stats", "losses"); }
  int getTotalAttempts() const { return total("stats", "attempts"); }
  int getTotalQuits() const { return total("stats", "quits"); }
  double getFtueCompletedAt() const { return moment("ftue", "completedAt"); }
  // The player knows the game: from level 6 on, and for developers earlier.
  bool getFtueCompleted() const;
  int getGiftsSent() const { return total("gifts", "sent"); }
  int getGiftsReceived() const { return total("gifts", "received"); }
  double getLastGiftSentAt() const { return moment("gifts", "lastSentAt"); }
  double getLastGiftReceivedAt() const { return moment("gifts", "lastReceivedAt"); }

  // ---- Levels: by index, or with an event's number by the place in that event, from 1.
  // A copy; an empty record, or null, when there is none.
  rt::Value getLevelData(int level, int event = 0, int eventGame = 0) const;
  rt::Value getSpecificLevelData(int level, int event = 0, int eventGame = 0) const;
  bool hasAttempedLevel(int level, int event = 0, int eventGame = 0) const {
    return getAttemptsForLevel(level, event, eventGame) > 0;
  }
  bool hasBeatLevel(int level, int event = 0, int eventGame = 0) const {
    return getWinsForLevel(level, event, eventGame) > 0;
  }
  // 0 until the level is won.
  int getScoreForLevel(int level, int event = 0, int eventGame = 0) const;
  int getSpecificScoreForLevel(int level, int event = 0, int eventGame = 0) const {
    return getScoreForLevel(level, event, eventGame);
  }
#define LEVEL_QUERY(name, key)                                  \
  int name(int level, int event = 0, int eventGame = 0) const { \
    return ofLevel(level, event, eventGame, key);               \
  }
  LEVEL_QUERY(getStarsForLevel, "stars")
  LEVEL_QUERY(getWinsForLevel, "wins")
  LEVEL_QUERY(getLossesForLevel, "losses")
  LEVEL_QUERY(getAttemptsForLevel, "attempts")
  LEVEL_QUERY(getQuitsForLevel, "quits")
  LEVEL_QUERY(getAttemptsToWinForLevel, "attemptsToWin")
  LEVEL_QUERY(getFirstAttemptAt, "firstAttemptAt")
  LEVEL_QUERY(getLastAttemptAt, "lastAttemptAt")
  LEVEL_QUERY(getLastLossAt, "lastLossAt")
  LEVEL_QUERY(getFirstWinAt, "firstWinAt")
#undef LEVEL_QUERY
  bool getFirstTryWinLevel(int level, int event = 0, int eventGame = 0) const;
  bool getScoreRemovalOnLevel(int level, int event = 0, int eventGame = 0) const;
  // How many levels have a record: the next one gets its own with the first win. On a side map, its own
  // count.
  int currentLevel() const;
  int levelsCompleted() const;

  // ---- Coins, boosters and passes, by name
  rt::Value getConsumable(std::string_view id) const;
  int getPurchaseAmount(std::string_view id) const {
    return ofConsumable(id, "purchaseAmount");
  }
  int getPurchaseCount(std::string_view id) const {
    return ofConsumable(id, "purchaseCount");
  }
  double getLastPurchasedAt(std::string_view id) const {
    return record()["consumables"][id]["lastPurchaseAt"].number();
  }
  int getSpendAmount(std::string_view id) const {
    return ofConsumable(id, "spendAmount");
  }
  int getSpendCount(std::string_view id) const {
    return ofConsumable(id, "spendCount");
  }
  int getLastSpendAt(std::string_view id) const {
    return ofConsumable(id, "lastSpendAt");
  }

 private:
  static rt::Value record() {
    return state()["gsUser"];
  }
  static int total(std::string_view group, std::string_view key) {
    return record()[group][key].integer();
  }
  // In seconds since 1970.
  static double moment(std::string_view group, std::string_view key) {
    return record()[group][key].number();
  }
  static int ofConsumable(std::string_view id, std::string_view key) {
    return record()["consumables"][id][key].integer();
  }
  static rt::Value levelRecord(int level, int event, int eventGame);
  static int ofLevel(int level, int event, int eventGame, std::string_view key) {
    return levelRecord(level, event, eventGame)[key].integer();
  }

  int64_t ts() const;
  int sideEvent() const {
    return _questions.epicFiestaMapEvent();
  }
  void sendTime(std::string_view operation) const;
  void sendGift(std::string_view type, int amount) const;
  void endLevel(std::string_view condition, int levelNum, int event, int score, int stars,
                int movesLeft) const;
  rt::Value consumable(std::string_view transaction, std::string_view type, int amount, int levelNum) const;

  const rt::Clock& _clock;
  GameQuestions& _questions;
};

}  // namespace match
