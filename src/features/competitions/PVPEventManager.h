#pragma once

#include <map>
#include <optional>
#include <set>

#include "app/AbstractPersistableObject.h"
#include "features/competitions/PVPEventInstance.h"
#include "features/events/FeatureServices.h"
#include "features/events/LiveFeature.h"
#include "features/rewards/RewardsManager.h"
#include "model/LevelGuest.h"

namespace match {

class BaseGamePopup;
class BaseMapBadgeButton;

// Something that a competition has brought, which is the player's by now and waits to be seen.
struct PVPNotice {
  enum class Kind : uint8_t { ON_THE_WAY, FINAL, RANK_UP } kind;
  RewardsManager::Rewards rewards;
  int position = 0;  // from 0
  int rank = 0;      // that the player has risen to
};

// Who runs one kind of competition. The player qualifies on their own and is then measured with a group; at
// the end the place brings a prize, and moves them up or down by one of ten ranks.
//
// The server may be away, late, or say things twice. What it has said is kept, so that levels count without
// it and after a restart. An ended competition is asked about at every visit of the map until an answer makes
// sense, which moves the rank and promises the prize, all of it once. The ledger pays, once too, and only
// then does the server hear that it can forget.
class PVPEventManager : public AbstractPersistableObject<PVPEventManager>,
                        public PVPEventOwner,
                        public LiveFeature,
                        public LevelGuest {
 public:
  // The names of one kind: under which its things are kept, its type, its switch in "pvpConfig", what its
  // prizes and its progress are called by the analysts, and who hears of a new group.
  struct Names {
    std::string_view key, type, enabled, prizes, task, groupUpdated;
  };
  static constexpr std::string_view KEY = "com.vessoria.match.controller.PVPEventManager";
  static constexpr int MAX_RANK = PVPEventInstance::MAX_RANK;

  PVPEventManager(const FeatureServices& services, PVPDataManager& data, const Names& names);

  bool enabled() const { return _enabled; }
  void setEnabled(bool enabled);
  bool skipPhaseOne() const { return _player.skipPhaseOne; }
  void setSkipPhaseOne(bool skip) { _player.skipPhaseOne = skip; }

  // The one that runs now; none without one.
  PVPEventInstance* currentEventInstance() const;
  bool currentEventActive() const { return currentEventInstance() != nullptr; }
  const std::string& currentEventId() const { return _currentId; }
  int currentEventTimeLeft() const;

  // Chooses the one that runs now, and asks how others have ended.
  void updateEventManager();
  // Time is up: how has it ended?
  void expireNotice() { askForResults(); }
  // Pays the next thing that the player has won and tells what it was; absent when there is none.
  std::optional<PVPNotice> takeNotice();

  // What there is to win on the way.
  static RewardsManager::Rewards promisedOnTheWay(const PVPEventInstance& instance);
  // Offers the player's next level.
  static void playNext();

  // From 1 to 10. The list keeps all that there were.
  int getCurrentRank() const;
  void setCurrentRank(int rank);

  // What the map's popup flow asks for, in this order: prizes, what has begun, and how everybody stands. At
  // most one is shown; false for none.
  enum class Topic : uint8_t { PRIZES, NEWS, RANKINGS };
  bool show(Topic topic);
  // What a tap on the badge opens.
  rt::Ref<BaseGamePopup> makePopup();

  void init() override;
  void updateManager() override;
  void addBadge(BadgeLayoutGroup& column) override;
  void levelWon(const LevelDef& level, int collected, int unlockedBefore) override;

  void onEvents(const rt::Value& events) override;
  bool wantsGroup(const std::string& eventId) const override;
  void onGroup(const std::string& eventId, const rt::Value& group) override;
  void onIntermediateRewards(const std::string& eventId, const rt::Value& rewards) override;
  void onFinalReward(const std::string& eventId, const rt::Value& reward) override;

  std::string_view persistableName() const override { return _names.key; }
  void recover(std::string_view key, uint32_t storedVersion, const rt::Value& blob) override;
  rt::Value persist(std::string_view key) override;

 protected:
  virtual rt::Ref<PVPEventInstance> makeInstance(const std::string& id, const rt::Value& definition) = 0;
  // Popups: what this is about, and how the group stands. `isOver` is the last look, without a clock.
  virtual rt::Ref<BaseGamePopup> makeIntro() = 0;
  virtual rt::Ref<BaseGamePopup> makeRanking(PVPEventInstance& instance, bool isOver) = 0;
  virtual rt::Ref<BaseMapBadgeButton> makeBadge() = 0;
  virtual std::string_view badgeType() const = 0;
  // Whether players see the list once more when all is over.
  virtual bool showsFinalRanking() const { return false; }

  // What the analysts are told of the player's progress.
  virtual int trackedScore(const PVPEventInstance& model) const = 0;
  // So much more in the running one: for the profile, the server and the analysts.
  void score(int amount);

  const FeatureServices _services;
  PVPDataManager& _data;
  PVPPlayer _player;

 private:
  using Models = std::map<std::string, rt::Ref<PVPEventInstance>>;
  // What this run of the game has shown of a competition.
  struct Shown {
    bool phaseOne = false, phaseTwo = false, leaderboard = false;
  };

  PVPEventInstance* find(const std::string& eventId) const;
  bool isListed(const std::string& eventId) const { return !_listed || _listed->contains(eventId); }
  void acknowledge(const std::string& eventId);
  void askForResults();
  bool isAnswered(const std::string& eventId) const;
  void settle(PVPEventInstance& model, int position);
  std::string_view moveRank(const PVPEventInstance& model, int position);
  void trackResult(const PVPEventInstance& model, std::string_view result, int newRank);

  void readOlder();
  std::optional<PVPNotice> takeIntermediate();
  std::optional<PVPNotice> takeFinal();
  std::optional<PVPNotice> takeRankUp();
  // False while it can't be paid; `won` grows by what is new.
  bool pay(const std::string& eventId, int tier, const rt::Value& promised,
           RewardsManager::Rewards& won) const;

  static rt::Value sumByType(const rt::Value& rewards);
  void joinMap();
  void refreshMap();
  bool showNotice();
  bool showFinalRanking();
  bool showNews();
  bool showRanking();

  const Names _names;
  bool _enabled = false;
  std::string _currentId;
  Models _models;
  // Those that the server has now; absent until it has answered. The last run may have known others.
  std::optional<std::set<std::string>> _listed;
  // Whose groups have come in this run; what the last one knew is no news.
  std::set<std::string> _fresh;
  // Whose results were asked for since the last visit of the map.
  std::set<std::string> _asked;
  std::map<std::string, Shown> _shown;
  std::set<std::string> _finalRankings;
  // What the server was told again since it had missed it.
  std::map<std::string, int> _repeatedScores;
  int _lastTrackedScore = 0;

  // ## Kept, by competition
  rt::Value _eventsIntermediateRewards = rt::Value::object();  // lists
  rt::Value _eventsFinalReward = rt::Value::object();          // "position" and "bonus"
  rt::Value _eventsRankChanged = rt::Value::object();          // the new rank
  std::vector<std::string> _expiredEvents;                     // answered
  std::set<std::string> _acknowledged;                         // that may not have got through
  std::string _lastEventId;                                    // introduced when the player had qualified
  rt::Value _known;                                            // what the last run knew, until `init`
};

}  // namespace match
