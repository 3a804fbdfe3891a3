#pragma once

#include "features/boss/GrulokTrackingManager.h"
#include "features/boss/GrulokV2EventInstance.h"
#include "features/boss/GrulokV2GSSync.h"
#include "features/boss/GrulokV2StateMachine.h"
#include "features/boss/GrulokV2View.h"
#include "features/events/BaseEventManager.h"
#include "features/events/IAdWatchable.h"
#include "model/LevelGuest.h"

namespace match {

// The bandit boss's visits, without a picture: who wants to know how things stand asks him, who lets
// something happen tells him, and he keeps it all. First a group drives him out with its stars, then the
// player meets him in a duel on his own map:
//
//   GrulokV2Context* boss = GrulokV2Context::current();
//   if (boss && boss->enabled() && !boss->stateMachine().isInDuel())
//     show(boss->stateMachine().phaseOne.stars());
//
// What players see of him is in GrulokV2Views.cpp. What has changed he says on the bus:
//   GRULOK_TIMER_UPDATE_BADGE, GRULOK_TIMER_UPDATE_POPUP   a second has passed
//   GRULOK_V2_PVP_UPDATE_BUTTON   the group's stars
//   GRULOK_V2_SWAP_BADGE_PHASE    the duel begins
//   GRULOK_V2_TRY_AGAIN           it was bought anew
//   GRULOK_V2_HIDE_BADGE          the visit is over
class GrulokV2Context final : public BaseEventManager, public LevelGuest, public IAdWatchable {
 public:
  static constexpr std::string_view KEY = "com.vessoria.match.grulok.GrulokV2View";
  // Which of a visit's prizes it is. Those of the first half go by their percentage; AT_ONCE stands for 0.
  static constexpr int DUEL = 0, ARRIVAL = -1, AT_ONCE = -2;

  GrulokV2Context(const FeatureServices& services, GeneralEventManager& events, PVPDataManager& client,
                  std::function<bool()> isOnline);
  // None without a game.
  static GrulokV2Context* current();

  // ## How things stand
  // He is here. When he isn't, nothing below means anything.
  bool enabled() const;
  GrulokV2StateMachine& stateMachine() { return _machine; }
  const GrulokV2StateMachine& stateMachine() const { return _machine; }
  GrulokV2View& view() { return *_view; }
  // In seconds, of the half that runs; negative once it's over.
  int getTimeLeft() const override;
  bool inGrulokMap() const { return _inGrulokMap; }
  // "eventStartReward", {"rewardName", "rewardAmount"}; "phase1" and "phase2", each by name, the first with a
  // "percentage".
  const rt::Value& rewards() const;

  // ## What players do
  // They take the gift of his arrival, and from then on their stars count.
  std::vector<RewardDef> claimArrival();
  // What the group has reached; the duel follows. Nothing happens before the half is over.
  std::vector<RewardDef> claimPhaseOne();
  // The prize of a won duel, with which the visit ends.
  std::vector<RewardDef> claimPhaseTwo();
  // To his map and back. A lost duel is bought anew in the store, as "grulok_keep_playing".
  void enterMap();
  void leaveMap();

  // ## The duel's levels, which are known by the time of his arrival and their place
  int eventStartServerTime() const;
  int levelsLength() const;
  std::string getCurrentLevelId() const;
  std::string getLastLevelId() const;

  // ## A star for a video
  bool canShowADPopup(int stars) override;
  bool canWatchAd() override;
  std::string trackingID() const override;
  rt::Value valuesForDebug() const override;

  // He comes now, for as long as the first entry of his config says, with a group of his own where the server
  // lets anybody begin one.
  void cheatStartEvent(const rt::Value& customEventData = {}) override;

  // ## For his parts
  using BaseEventManager::now;
  const FeatureServices& services() const { return _services; }
  GrulokV2GSSync& sync() { return *_sync; }
  GrulokV2EventInstance* currentEventInstance() const;
  const std::string& eventIdGS() const { return _eventIdGS; }
  double phaseOneTimeLimit() const { return _phaseOneTimeLimit; }
  double eventExpireServerTime() const;
  const rt::Value& amountOfStarsByRankPhase1() const;
  const rt::Value& adPopup() const;
  void track(std::string_view step) const;
  std::vector<RewardDef> pay(const std::vector<std::pair<int, rt::Value>>& prizes) const;
  void updateGroup(int othersStars);
  // Asks for the player's place as soon as there is one.
  void checkPVPEventFinished();
  void rankUpdated(const std::string& eventId);
  // Before the clock ends or begins anything: it may be ahead.
  void putAside();

  // ## Of levels
  void attemptStarts(const LevelDef& level) override;
  void bonusStarts(const LevelDef& level, int score, int stars, int movesLeft) override;
  void reportWin(const LevelDef& level, int score, int stars, int movesLeft) override;
  void reportLoss(const LevelDef& level) override;
  void reportQuit(const LevelDef& level, bool moved) override;
  void levelWon(const LevelDef& level, int collected, int unlockedBefore) override;

  void init() override;
  void updateManager() override;
  bool popupFlowShow(const rt::Value& row) override;
  void addBadge(BadgeLayoutGroup& column) override;
  void onMapShown(MapScreen& map) override;
  rt::Value persist(std::string_view key) override;
  void recover(std::string_view key, uint32_t version, const rt::Value& blob) override;

 protected:
  void onCreated() override;
  void assignCurrentEventInstance(EventInstance& instance) override;
  void removeCurrentEventInstance() override;

 private:
  void answerQuestions();
  void joinLedger();
  void offerStars();
  void startEvent();
  void expireEvent();
  void withdraw();
  void bringBack(const EventInstance& visit);
  rt::Value ownData() const;
  void takeOwnData(const rt::Value& blob);
  void tick();
  bool isInDuel() const { return enabled() && _machine.isInDuel(); }
  bool isOwn(const LevelDef& level) const {
    return level.event != 0 && level.event == eventStartServerTime();
  }
  void setInMap(bool isIn);
  rt::Value eventMap() const;
  bool showFailure();

  PVPDataManager& _client;
  GrulokV2StateMachine _machine;
  const rt::Ref<GrulokV2GSSync> _sync;
  const rt::Ref<GrulokV2View> _view;
  rt::Ref<GrulokTrackingManager> _tracking;
  rt::Timers::Id _clock{};
  // The server hasn't withdrawn him.
  bool _isThere = false;
  bool _inGrulokMap = false;
  // ## Saved: which visit it is. Its place may still come when it's over.
  int _lastEventId = -1;
  std::string _eventIdGS;
  double _phaseOneTimeLimit = 0;
  bool _gsRankUpdated = false;
  // How things stood before the clock changed them, and by which time: {"since", "kept"}.
  rt::Value _aside = rt::Value::list();
};

}  // namespace match
