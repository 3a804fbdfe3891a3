#pragma once

#include <algorithm>
#include <map>
#include <string>
#include <string_view>
#include <vector>

#include "app/AbstractPersistableObject.h"
#include "config/ConfigDefs.h"
#include "config/SessionFlagsVO.h"
#include "features/profile/GSUser.h"
#include "features/profile/ProfileRecords.h"
#include "runtime/core/EventDispatcher.h"

namespace match {

class GrantLedger;

// The player's profile: how far they are, on the map and on the side maps of events, their coins, their age
// and consent, what they have been shown. It stands in two places:
//
// - in an entry of its own, which stays on this device: coins, the chosen level, age, messages;
// - as "user" in the services' state, which the server gets too: the five records and the leaderboards.
//   Operations copy it there (see ProfileOps); what changes between two of them waits for the next.
//
// The progress is in both, and the further one holds at the start.
//
// Four numbers look alike. `currentLevelId` is the chosen level, `unlockedLevelId` the furthest open one
// where the player is, `unlockedLevelIdPure` that of the main map, and `GSUser::currentLevel` counts records.
class User : public AbstractPersistableObject<User> {
 public:
  static constexpr std::string_view KEY = "com.vessoria.match.config.User";
  static constexpr int ADULT_THRESHOLD = 16;

  // What the profile leans on; all of it lives longer.
  struct Services {
    rt::EventDispatcher& bus;
    const rt::Clock& clock;
    GameQuestions& questions;
    GSUser& record;
    SessionFlagsVO& flags;
  };

  explicit User(const Services& services);
  // The one that there is; operations on the state are made by name and find it here.
  static User* current() { return _current.get(); }
  const Services& services() const { return _services; }

  UserGameDataVO user_game_data;
  UserStatsVO user_stats;
  UserTrackingVO tracking;
  UserPVPVO user_pvp;
  UserCollaborativeVO user_collaborative;
  rt::Value user_game_scores = rt::Value::object();
  rt::Value user_leaderboards = rt::Value::object();

  // ---- Keeping it
  static std::span<const Field<User>> fields();
  rt::Value persist(std::string_view key) override;
  void recover(std::string_view key, uint32_t storedVersion, const rt::Value& blob) override;
  // The form that the services' state holds; the chosen level of `syncedForm` stays here.
  rt::Value toJSONObject() const;
  void fromJSONObject(const rt::Value& data);
  rt::Value syncedForm() const;
  // The same at the start of the game, when the device may be ahead of the state.
  void fromJSONObjectAtStart(const rt::Value& data);
  // Everything is loaded and play is about to begin.
  void init();
  void syncStats() const;
  void syncUser() const;

  // ---- Levels: which exist, which are open, which is chosen. On a side map these speak of that map; the
  // "pure" ones always of the main map.
  int currentEpisode() const;
  int currentGame() const;
  int currentEpisodePure() const { return _currentEpisode; }
  int currentGamePure() const { return _currentGame; }
  void setCurrentEpisode(int episode);
  void setCurrentGame(int game);
  void setCurrentGamePure(int game);
  int currentLevelIndex() const;
  // "3_12". A chosen level that isn't open any more gives way to the furthest open one.
  std::string currentLevel();
  std::string currentLevelPure();
  // Ignored for levels that don't exist or aren't open.
  void setCurrentLevel(std::string_view level);
  void setCurrentLevelPure(std::string_view level);
  int currentLevelId() const { return user_game_data.current_level_id; }
  void setCurrentLevelId(int id) { user_game_data.current_level_id = id; }
  int unlockedEpisode();
  int unlockedGame();
  int unlockedEpisodePure() const;
  int unlockedGamePure() const;
  void setUnlockedEpisode(int episode);
  void setUnlockedGame(int game);
  void setUnlockedEpisodePure(int episode);
  void setUnlockedGamePure(int game);
  std::string unlockedLevel();
  std::string unlockedLevelPure() const;
  void setUnlockedLevel(std::string_view level);
  int unlockedLevelId();
  int unlockedLevelIdPure() const;
  int getLevel() { return unlockedLevelId(); }

  bool hasLevel(int episode, int level, bool event = false) const;
  bool isLevelUnlocked(int episode, int game) const;
  int getEpisodeLevelCount(int episode, bool event) const;
  // Chooses the next level; false when there is none.
  bool nextLevel();
  // The same on the way out of a won level. The server may have put the player elsewhere meanwhile: then it
  // is the furthest open one.
  void goOnAfterWin();
  // After a win: opens the level behind the furthest open one, if that is what was won.
  bool unlockNextLevel();
  // The same with all that follows: the state has it, the server hears of it, the game too.
  void unlockAfterWin();
  // Nobody celebrates it: the player finds the next level open.
  void openUnseen();
  // A won level of which not everybody has heard yet, with its result so far; absent when there is none. It
  // belongs to WholeGame.
  const rt::Value& openWin() const { return _openWin; }
  void setOpenWin(rt::Value win);
  // Somebody who had won everything goes on when there is more.
  void endOfContentNextLevel();
  bool isCurrentLevelLastLevel() const;
  bool hasWonLastLevel() const;
  bool isPlayerAtEOC() const;
  // Back to the main map.
  void restoreLevelSet();
  void unlockAllLevels();
  int unlockTestEpisodes(int episodes = -1);

  int getLevelScore(int episode, int game, int event = 0) const;
  int getBestLevelScore(int episode, int game, int event = 0) const {
    return getLevelScore(episode, game, event);
  }
  int getLevelStars(int episode, int game, int event = 0) const;
  int getLevelFails(int episode, int game, int event = 0) const;
  int getCurrentNumericId() const { return getNumericIdFrom(currentEpisode(), currentGame()); }
  // -1 for a level that isn't in memory.
  int getNumericIdFrom(int episode, int game) const;
  // "nonExist" behind the last episode, "" for 0 and below.
  std::string getLevelId(int numericId) const;
  void countTotalLevel();
  int totalLevelCount();
  rt::Ref<EpisodeDef> getEpisodeDef(int episode) const;
  rt::Value getGoal(int levelId) const;
  bool isHardLevel(int levelId) const;
  bool lastLevelPlayedHardLevel() const { return isHardLevel(currentLevelId()); }

  // ---- The next episode may wait for three friends' help
  bool episodeLock() const { return _episodeLock; }
  void setEpisodeLock(bool locked) { _episodeLock = locked; }
  const rt::Value& episodeLockHelpers() const { return _episodeLockHelpers; }
  void addUnlockEpisodeHelper(const rt::Value& message);
  void clearUnlockEpisodeHelpers() { _episodeLockHelpers = rt::Value::list(); }

  // ---- Progress on side maps, by event
  rt::Value eventProgress(int event);
  void initEventObj(int event) { eventProgress(event); }
  void clearEventObj();

  // ---- Coins
  int lollipops() const { return _lollipops; }
  void setLollipops(int coins);
  // `type` says how it is counted: "purchase", "earn", or "spend" with a negative amount.
  void addCurrency(std::string_view type, int amount = 0);
  void removeCurrency(int amount = 0);
  // "coins" can be granted.
  void joinLedger(GrantLedger& ledger);

  // ---- Boosters, which the inventory keeps
  rt::Value boosters() const { return _services.questions.boosters(); }
  rt::Value pregame_boosters() const { return _services.questions.pregameBoosters(); }
  void boostAdded(const rt::Value& parameters);
  // An unlimited one isn't used up, unless it had a price.
  void adjustBooster(std::string_view type, std::string_view name, int adjust, int cost = 0);
  void setTutorialBooster(std::string_view type, std::string_view name, int amount);
  void addSeenStorableBooster(std::string_view type);
  const std::vector<std::string>& seenStorableBoosters() const { return _seenStorableBoosters; }

  // ---- Wins in a row
  int currentStreak() const { return _currentStreak; }
  void setCurrentStreak(int streak) { _currentStreak = streak; }
  void incrementStreak(bool showSuccess = true);
  void resetStreak(bool withEvent = false);

  // ---- Age and consent. Who hasn't told an age counts as a child.
  int user_age() const { return _userAge; }
  void setUserAge(int age);
  int get_user_age_filtered() const { return isAdult() ? _userAge : 0; }
  bool hasEnteredAge() const { return _userAge > 0; }
  bool isChild() const { return _userAge < ADULT_THRESHOLD; }
  bool isAdult() const { return !isChild(); }
  bool getCCPAAccepted() const { return _ccpaAccepted; }
  void setCCPAAccepted(bool sellData) { keep(_ccpaAccepted, sellData); }
  bool seenPrivacyPolicy() const { return _seenPrivacyPolicy; }
  void setSeenPrivacyPolicy(bool seen) { keep(_seenPrivacyPolicy, seen); }

  // ---- Payers
  bool isPayer() const;
  // Has just paid real money.
  void becomePayer() const;
  // Has bought coins within thirty days.
  bool isActivePayer() const;

  // ---- The social account
  bool hasFacebookConnected() const {
    return _hasFacebookConnected || user_stats.hasFacebookAccountConnected;
  }
  bool hasFacebookLiked() const { return _hasFacebookLiked || user_stats.hasFacebookLiked; }
  bool hasFacebookDismissed() const { return _hasFacebookDismissed || user_stats.hasFacebookDismissed; }
  bool hasClaimedComeBackRewards() const {
    return _hasClaimedComeBackRewards || user_stats.hasClaimedComeBackRewards;
  }
  void setHasFacebookConnected(bool is) {
    setSocial(_hasFacebookConnected, user_stats.hasFacebookAccountConnected, is);
  }
  void setHasFacebookLiked(bool is) { setSocial(_hasFacebookLiked, user_stats.hasFacebookLiked, is); }
  void setHasFacebookDismissed(bool is) {
    setSocial(_hasFacebookDismissed, user_stats.hasFacebookDismissed, is);
  }
  void setHasClaimedComeBackRewards(bool is) {
    setSocial(_hasClaimedComeBackRewards, user_stats.hasClaimedComeBackRewards, is);
  }
  bool hasReconnectReward() const { return _hasReconnectReward; }
  void setHasReconnectReward(bool has) { keep(_hasReconnectReward, has); }
  bool isConnectedToApple() const { return false; }

  // ---- Messages that only this device knows, by their ids
  void addMessage(const UserMessageVO& message);
  void removeMessage(const std::string& id);
  const std::map<std::string, UserMessageVO>& getMessages() const { return _user_messages; }

  // ---- What was shown
  void addEpicFiestaTutorialLevel(int level) { addOnce(_epicFiestaTutorials, level); }
  void clearEpicFiestaTutorialLevels();
  const std::vector<int>& epicFiestaTutorials() const { return _epicFiestaTutorials; }
  void addLeaderboardsTutorial(const std::string& tutorial) { addOnce(_leaderboardsTutorials, tutorial); }
  const std::vector<std::string>& leaderboardsTutorials() const { return _leaderboardsTutorials; }
  void addHardLevelPlayed(int levelId) { addOnce(_hardLevelsPlayed, levelId); }
  bool checkHardLevelPlayed(int levelId) const;
  void incrementNotificationVolume(std::string_view id);
  int getNotificationVolume(std::string_view id) const { return user_stats.notifs_volume[id].integer(); }
  bool ftue_completed() const { return _services.record.getFtueCompleted(); }
  bool signup_completed() const { return tracking.signup; }
  bool showDevTool() const;

  // ---- Versions of the game that were started; none of these is kept by itself
  std::string lastBuild, firstBuild;
  int buildsAsUnderage = 0;  // at whose start an age under the threshold was told
  int buildsPlayed = 0;
  bool sanitizedAmazonPurchases = false;

  // ---- For this run: the level that the last win opened, and the one in play with its best score before
  std::string levelUpLevel;
  std::string previousBestScoreLevel;
  int previousBestScore = 0;

 protected:
  void onCreated() override;

 private:
  enum class Map : uint8_t { MAIN, FIESTA, GRULOK };
  Map map() const;

  void keep(bool& flag, bool value) {
    flag = value;
    store();
  }
  void setSocial(bool& own, int& shared, bool value);
  template <class T>
  void addOnce(std::vector<T>& list, const T& value) {
    if (std::find(list.begin(), list.end(), value) != list.end()) return;
    list.push_back(value);
    store();
  }
  void announceCoins();
  void grantFirstCoins(std::string_view item, bool isFirstLaunch);
  void reportStreak(int before, bool showSuccess) const;
  void checkOldPurchases() const;
  void selectUnlocked();
  bool openNext();
  void reportUnlock();

  Services _services;
  static inline rt::Weak<User> _current;

  int _currentEpisode = 1;
  int _currentGame = 1;
  int _lollipops = -1;  // the first coins were never granted
  int _currentStreak = 0;
  int _userAge = 0;
  bool _ccpaAccepted = true;
  bool _seenPrivacyPolicy = false;
  bool _hasFacebookConnected = false;
  bool _hasFacebookLiked = false;
  bool _hasFacebookDismissed = false;
  bool _hasClaimedComeBackRewards = false;
  bool _hasReconnectReward = false;
  std::vector<int> _hardLevelsPlayed;
  std::vector<int> _epicFiestaTutorials;
  std::vector<std::string> _leaderboardsTutorials;
  std::vector<std::string> _seenStorableBoosters;
  std::map<std::string, UserMessageVO> _user_messages;
  rt::Value _openWin = nullptr;
  bool _episodeLock = false;
  rt::Value _episodeLockHelpers = rt::Value::list();
  bool _allLevelUnlocked = false;
  int _totalLevelCount = 0;
};

}  // namespace match
