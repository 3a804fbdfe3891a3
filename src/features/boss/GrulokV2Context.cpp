#include "features/boss/GrulokV2Context.h"

#include <algorithm>

#include "app/NotificationType.h"
#include "config/GameConfig.h"
#include "config/ModelManager.h"
#include "features/Singleton.h"
#include "features/competitions/PVPDataManager.h"
#include "features/events/GeneralEventManager.h"
#include "features/events/LiveFeatures.h"
#include "features/profile/User.h"
#include "features/rewards/GrantLedger.h"
#include "features/rewards/RewardsManager.h"
#include "features/store/StoreManager.h"
#include "gs/GS.h"
#include "gs/pvp/PVPEventManager.h"
#include "model/level/LevelDictionary.h"

namespace match {
namespace {

constexpr std::string_view EVENT_KEY = "grulok_event";
constexpr size_t MOST_ASIDE = 10;

}  // namespace

GrulokV2Context::GrulokV2Context(const FeatureServices& services, GeneralEventManager& events,
                                 PVPDataManager& client, std::function<bool()> isOnline)
    : BaseEventManager(services, events,
                       {.key = "com.vessoria.match.grulok.GrulokV2Persistence",
                        .eventName = GrulokV2EventInstance::TYPE,
                        .eventConfig = ModelManager::GRULOK_V2_CONFIG,
                        .eventKey = EVENT_KEY,
                        .shownKey = {},
                        .idKey = {}}),
      _client(client),
      _machine(*this),
      _sync(rt::make<GrulokV2GSSync>(*this, client, std::move(isOnline))),
      _view(rt::make<GrulokV2View>(*this)) {
  events.join<GrulokV2EventInstance>(services);
}

GrulokV2Context* GrulokV2Context::current() {
  return Singleton::instance().features().find<GrulokV2Context>();
}

void GrulokV2Context::onCreated() {
  BaseEventManager::onCreated();
  _tracking = rt::make<GrulokTrackingManager>(_services.bus, *this);
  answerQuestions();
  joinLedger();
  using Type = NotificationType;
  rt::EventDispatcher& bus = _services.bus;
  bus.on(Type::GRULOK_V2_IN_MAP, *this, [this](rt::Event& event) { setInMap(event.data().boolean()); });
  bus.on(Type::SHOW_MAIN_MAP, *this, [this](rt::Event&) { setInMap(false); });
  bus.on(Type::GRULOK_V2_WIN_LEVEL, *this, [this](rt::Event&) { _view->onWinLevel(); });
  bus.on(Type::STAR_FROM_AD, *this, [this](rt::Event&) {
    if (enabled() && !_machine.isInDuel()) _machine.phaseOne.addStarFromAd();
  });
}

void GrulokV2Context::answerQuestions() {
  GameQuestions& questions = _services.questions;
  LevelDef::inGrulokMap = [self = rt::Weak<GrulokV2Context>(this)] { return self && self->inGrulokMap(); };
  questions.grulokEvent.answer(*this, [this] { return eventStartServerTime(); });
  questions.grulokLevel.answer(*this, [this] { return std::max(1, _machine.phaseTwo.currentLevel()); });
  questions.grulokLevelCount.answer(*this, [this] { return levelsLength(); });
  questions.addGrulokLevel.answer(
      *this, [this] { _machine.phaseTwo.addCurrentLevel(_machine.phaseTwo.currentLevel()); });
  questions.leaveGrulokMap.answer(*this, [this] { setInMap(false); });
  questions.grulokLives.answer(*this, [this] { return isInDuel() ? _machine.phaseTwo.grulokLives() : 0; });
  questions.grulokPetLives.answer(*this, [this] { return isInDuel() ? _machine.phaseTwo.pomoLives() : 0; });
  questions.isGrulokLevelPlayed.answer(
      *this, [this] { return _machine.phaseTwo.isLevelWon(_services.user.currentGame()); });
  questions.grulokTrackingId.answer(*this, [this] { return trackingID(); });
  questions.areGrulokStarsAnimating.answer(*this, [this] { return _view->animatingStars; });
  questions.sideMapLevel.answer(*this, [this]() -> rt::Value {
    if (!_inGrulokMap) return {};
    return LevelDictionary::find(getCurrentLevelId(), ModelManager::GRULOK_LEVEL_DICTIONARY);
  });
  questions.eventMap.answer(*this, [this](std::string_view event) {
    return event == GrulokV2EventInstance::TYPE ? eventMap() : rt::Value();
  });
  questions.offerLastChance.answer(*this, [this](const GameQuestions::Then& leave) {
    if (!_inGrulokMap || !isInDuel() || !_view->giveUp) return false;
    _view->giveUp(leave);
    return true;
  });
  questions.showEventFailure.answer(*this, [this](bool) { return showFailure(); });
}

// A lost duel, anew.
void GrulokV2Context::joinLedger() {
  _services.ledger.join(
      StoreManager::GRULOK_KEEP_PLAYING,
      {[this](std::string_view, double) {
         const bool isLost = isInDuel() && _machine.phaseTwo.canTryAgain();
         return isLost ? rt::Value(_machine.phaseTwo.numberOfTries() + 1) : rt::Value();
       },
       [this](std::string_view, const rt::Value& tries) { _machine.phaseTwo.tryAgain(tries.integer()); },
       [this](std::string_view, double, std::string_view) {
         _view->onTryAgain();
         _services.bus.dispatchEventWith(NotificationType::GRULOK_V2_TRY_AGAIN);
       }});
}

// ---- Which visit it is

// The server may switch him on later.
void GrulokV2Context::init() {
  _client.join(PVPDataManager::GRULOK, *_sync);
  offerStars();
  BaseEventManager::init();
}

void GrulokV2Context::updateManager() {
  if (GameConfig::GRULOK_V2_EVENT_ENABLED) return BaseEventManager::updateManager();
  setInMap(false);
  removeCurrentEventInstance();
}

void GrulokV2Context::assignCurrentEventInstance(EventInstance& instance) {
  bringBack(instance);
  // One that was begun for a try comes on top of the planned one.
  const bool isOld = static_cast<GrulokV2EventInstance&>(instance).eventId < _lastEventId;
  if (_currentEventInstance.get() == &instance || isOld) return;
  BaseEventManager::assignCurrentEventInstance(instance);
  const GrulokV2EventInstance& visit = *currentEventInstance();
  std::vector<int> levels;
  for (const rt::Value& level : visit.levels.items()) levels.push_back(level.integer());
  LevelDictionary::setEventEpisode(ModelManager::GRULOK_LEVEL_DICTIONARY, levels, eventStartServerTime());
  instance.on<&GrulokV2Context::expireEvent>(EventInstance::EVENT_TYPE_EXPIRE, *this);
  _eventIdGS = visit.eventIdGS;
  _phaseOneTimeLimit = visit.phaseOneTimeLimit;
  if (visit.eventId > _lastEventId)
    startEvent();
  else if (_sync->gsEnabled())
    _sync->refresh();
  _machine.init();
  _isThere = true;
  _services.timers.cancel(std::exchange(_clock, {}));
  _clock = _services.timers.every(1, *this, [this] { tick(); });
}

void GrulokV2Context::startEvent() {
  if (_lastEventId >= 0) putAside();
  _lastEventId = currentEventInstance()->eventId;
  _gsRankUpdated = false;
  _machine.resetProgress();
  _view->onStartEvent();
  store();
  _client.getPVPEvents();
}

void GrulokV2Context::removeCurrentEventInstance() {
  _services.timers.cancel(std::exchange(_clock, {}));
  BaseEventManager::removeCurrentEventInstance();
}

// What was won and not claimed by now is lost.
void GrulokV2Context::expireEvent() {
  putAside();
  _machine.finish();
  _sync->stop();
  _services.bus.dispatchEventWith(NotificationType::GRULOK_V2_HIDE_BADGE);
}

// By the server.
void GrulokV2Context::withdraw() {
  _sync->stop();
  _services.bus.dispatchEventWith(NotificationType::GRULOK_V2_HIDE_BADGE);
}

void GrulokV2Context::tick() {
  // A map that was built meanwhile has let go of him, or the server has struck him off its list.
  const bool isGone =
      !_currentEventInstance || _currentEventInstance->instanceState == EventInstance::STATE_DEAD;
  if (isGone) _services.timers.cancel(std::exchange(_clock, {}));
  // One that is only switched off may be switched on again before there is another map, and goes on then.
  const bool isThere = !isGone && GameConfig::GRULOK_V2_EVENT_ENABLED;
  if (std::exchange(_isThere, isThere) != isThere) isThere ? void(_sync->refresh()) : withdraw();
  if (!isThere) return;
  bringBack(*_currentEventInstance);
  if (enabled() && !_machine.isInDuel()) _machine.phaseOne.checkTime();
  _services.bus.dispatchEventWith(NotificationType::GRULOK_TIMER_UPDATE_BADGE);
  _services.bus.dispatchEventWith(NotificationType::GRULOK_TIMER_UPDATE_POPUP);
}

// ---- A clock that was ahead. What it has ended goes on from where it was, as soon as the clock is right.

void GrulokV2Context::putAside() {
  _aside.push(rt::Value::object({{"since", now()}, {"kept", ownData().clone()}}));
  if (_aside.size() > MOST_ASIDE) _aside.removeAt(0);
}

// Whoever is on his map, or has won the duel, keeps that.
void GrulokV2Context::bringBack(const EventInstance& visit) {
  if (_inGrulokMap || visit.eventStartServerTime > now()) return;
  const auto& all = _aside.items();
  const auto first = std::find_if(
      all.begin(), all.end(), [now = now()](const rt::Value& each) { return each["since"].number() > now; });
  if (first == all.end()) return;
  const rt::Value kept = (*first)["kept"];
  while (_aside.size() > 0 && _aside[_aside.size() - 1]["since"].number() > now())
    _aside.removeAt(_aside.size() - 1);
  if (!_machine.isInDuel() || !_machine.phaseTwo.isWon()) {
    takeOwnData(kept);
    _view->onBroughtBack();
    if (!_machine.isInDuel()) _sync->refresh();
    _services.bus.dispatchEventWith(NotificationType::GRULOK_V2_SWAP_BADGE_PHASE);
  }
  store();
}

// ---- How things stand

bool GrulokV2Context::enabled() const {
  return GameConfig::GRULOK_V2_EVENT_ENABLED && _currentEventInstance &&
         _currentEventInstance->eventExpireServerTime > now() &&
         _currentEventInstance->instanceState == EventInstance::STATE_RUNNING;
}

GrulokV2EventInstance* GrulokV2Context::currentEventInstance() const {
  return static_cast<GrulokV2EventInstance*>(_currentEventInstance.get());
}

int GrulokV2Context::getTimeLeft() const {
  return rt::toInt(_machine.currentState().getTimeLeft());
}

int GrulokV2Context::eventStartServerTime() const {
  return _currentEventInstance ? rt::toInt(_currentEventInstance->eventStartServerTime) : 0;
}

double GrulokV2Context::eventExpireServerTime() const {
  return _currentEventInstance ? _currentEventInstance->eventExpireServerTime : 0;
}

const rt::Value& GrulokV2Context::rewards() const {
  static const rt::Value none;
  return _currentEventInstance ? _currentEventInstance->rewards : none;
}

const rt::Value& GrulokV2Context::amountOfStarsByRankPhase1() const {
  static const rt::Value none;
  return _currentEventInstance ? currentEventInstance()->amountOfStarsByRankPhase1 : none;
}

const rt::Value& GrulokV2Context::adPopup() const {
  static const rt::Value none;
  return _currentEventInstance ? currentEventInstance()->adPopup : none;
}

void GrulokV2Context::track(std::string_view step) const {
  _services.bus.dispatchEventWith(NotificationType::GRULOK_V2_TRACK_EVENT, false, step);
}

// ---- The group

void GrulokV2Context::updateGroup(int othersStars) {
  if (!enabled()) return;
  _machine.phaseOne.updateGroup(othersStars);
  _services.bus.dispatchEventWith(NotificationType::GRULOK_V2_PVP_UPDATE_BUTTON);
}

void GrulokV2Context::checkPVPEventFinished() {
  if (!_gsRankUpdated && _sync->gsEnabled() && _phaseOneTimeLimit < now()) _sync->requestFinalPosition();
}

void GrulokV2Context::rankUpdated(const std::string& eventId) {
  if (eventId != _eventIdGS) return;
  _gsRankUpdated = true;
  store();
}

// ---- Prizes

std::vector<RewardDef> GrulokV2Context::pay(const std::vector<std::pair<int, rt::Value>>& prizes) const {
  RewardsManager& rewards = _services.rewards;
  const std::string type(GrulokV2EventInstance::TYPE);
  // With the boss's phase in place of the player's level, which only coins come with.
  const auto recordOf = [&](const RewardDef& reward) {
    if (reward.type == "coins") return rewards.recordWithLevel(reward, type, EVENT_KEY);
    rt::Value record = rewards.recordOf(reward, EVENT_KEY);
    if (record.isObject()) record.set("event_id", trackingID());
    return record;
  };
  std::vector<RewardsManager::Gift> gifts;
  for (const auto& [prize, promised] : prizes)
    gifts.push_back({Occasion{type, eventStartServerTime(), prize}.id(),
                     rewards.generateRewardsArray(promised), recordOf, std::string(EVENT_KEY)});
  std::vector<RewardDef> all;
  for (const auto& given : rewards.grantAll(gifts)) all.insert(all.end(), given.begin(), given.end());
  return all;
}

// Once, also when the group's time has run out while the player was being greeted.
std::vector<RewardDef> GrulokV2Context::claimArrival() {
  if (!enabled() || _machine.isInDuel()) return {};
  const rt::Value& gift = rewards()["eventStartReward"];
  const rt::Value promised = rt::Value::object({{gift["rewardName"].text(), gift["rewardAmount"]}});
  std::vector<RewardDef> given = pay({{ARRIVAL, promised}});
  _machine.phaseOne.startState();
  return given;
}

std::vector<RewardDef> GrulokV2Context::claimPhaseOne() {
  if (!enabled() || _machine.isInDuel()) return {};
  _machine.phaseOne.checkTime();
  if (!_machine.phaseOne.isOver()) return {};
  std::vector<RewardDef> given = _machine.phaseOne.onClaimReward();
  _machine.transitionToNextPhase();
  _sync->stop();
  _services.bus.dispatchEventWith(NotificationType::GRULOK_V2_SWAP_BADGE_PHASE);
  return given;
}

std::vector<RewardDef> GrulokV2Context::claimPhaseTwo() {
  if (!isInDuel() || !_machine.phaseTwo.isWon()) return {};
  std::vector<RewardDef> given = _machine.phaseTwo.onClaimReward();
  _generalEventManager.completeEvent(*_currentEventInstance);
  _services.bus.dispatchEventWith(NotificationType::GRULOK_V2_HIDE_BADGE);
  return given;
}

// ---- His map

void GrulokV2Context::enterMap() {
  if (!isInDuel() || !_machine.phaseTwo.is(GrulokV2AbstractState::IN_PROGRESS)) return;
  setInMap(true);
  _services.bus.dispatchEventWith(NotificationType::SHOW_GRULOK_MAP);
}

void GrulokV2Context::leaveMap() {
  setInMap(false);
  _services.bus.dispatchEventWith(NotificationType::SHOW_MAIN_MAP);
}

// Each map has its own chosen level.
void GrulokV2Context::setInMap(bool isIn) {
  if (std::exchange(_inGrulokMap, isIn) == isIn) return;
  LevelDef::CHK_EVENT = isIn ? eventStartServerTime() : 0;
  isIn ? _services.user.setCurrentLevel(getCurrentLevelId()) : _services.user.restoreLevelSet();
}

int GrulokV2Context::levelsLength() const {
  return _currentEventInstance ? static_cast<int>(currentEventInstance()->levels.size()) : 0;
}

std::string GrulokV2Context::getCurrentLevelId() const {
  return LevelDef::id(eventStartServerTime(), std::min(_machine.phaseTwo.currentLevel(), levelsLength()));
}

std::string GrulokV2Context::getLastLevelId() const {
  return LevelDef::id(eventStartServerTime(), std::max(1, _machine.phaseTwo.currentLevel() - 1));
}

rt::Value GrulokV2Context::eventMap() const {
  if (!_currentEventInstance) return {};
  const std::string& style = currentEventInstance()->eventStyle;
  return rt::Value::object({{"scene", "map_scene_" + style},
                            {"layout", "Episode_" + style + "Layout"},
                            {"background", "map_" + style},
                            {"levels", _machine.phaseTwo.levelStats()}});
}

// ---- Levels

void GrulokV2Context::attemptStarts(const LevelDef& level) {
  if (isOwn(level)) return _machine.phaseTwo.levelStarts();
  if (enabled() && !_machine.isInDuel()) _machine.phaseOne.levelStarts(level);
}

// From here on it's won, whatever becomes of the game.
void GrulokV2Context::bonusStarts(const LevelDef& level, int, int, int) {
  if (isOwn(level)) _machine.phaseTwo.setInLevel(false);
}

void GrulokV2Context::reportWin(const LevelDef& level, int score, int stars, int) {
  if (isOwn(level) && isInDuel()) _machine.phaseTwo.updateState(level, stars, score);
}

void GrulokV2Context::reportLoss(const LevelDef& level) {
  if (isOwn(level)) _machine.phaseTwo.failLevel();
}

void GrulokV2Context::reportQuit(const LevelDef& level, bool) {
  reportLoss(level);
}

void GrulokV2Context::levelWon(const LevelDef& level, int, int) {
  if (enabled() && !_machine.isInDuel())
    _machine.phaseOne.updateState(level, _services.user.openWin()["stars"].integer());
}

// While the companion has lives, the level can be tried again.
bool GrulokV2Context::showFailure() {
  if (!_inGrulokMap || _services.questions.grulokPetLives() > 0) return false;
  leaveMap();
  return true;
}

// ---- A star for a video

bool GrulokV2Context::canShowADPopup(int stars) {
  return enabled() && !_machine.isInDuel() && _machine.phaseOne.canShowAdPopup(stars);
}

bool GrulokV2Context::canWatchAd() {
  return !_machine.isInDuel() && _machine.phaseOne.canWatchAd();
}

std::string GrulokV2Context::trackingID() const {
  return rt::join("grulok_phase", _machine.currentState().phase, '_', _lastEventId);
}

rt::Value GrulokV2Context::valuesForDebug() const {
  return rt::Value::object(
      {{"maxAds", adPopup()["capPerEvent"]},
       {"currentAds", _machine.isInDuel() ? rt::Value("N/A") : rt::Value(_machine.phaseOne.adsWatched())}});
}

// ---- For developers

void GrulokV2Context::cheatStartEvent(const rt::Value& customEventData) {
  const rt::Value& list = ModelManager::instance().data(ModelManager::GRULOK_V2_CONFIG)["eventList"];
  if (!GameConfig::GRULOK_V2_EVENT_ENABLED || list.size() == 0) return;
  const double start = list[0]["eventStartServerTime"].number(),
               forGroup = list[0]["phaseOneTimeLimit"].number() - start,
               forAll = list[0]["eventExpireServerTime"].number() - start;
  const auto begin = [self = rt::Weak<GrulokV2Context>(this), customEventData, forGroup,
                      forAll](const rt::Value& answer) {
    if (!self) return;
    if (gs::GS::isInitialized()) gs::GS::api().service<gs::PVPEventManager>()->forgetEvents();
    const double now = self->now();
    rt::Value entry = rt::Value::object({{"eventId", self->_lastEventId + 1},
                                         {"eventIdGS", answer["r"]["id"].text()},
                                         {"phaseOneTimeLimit", now + forGroup},
                                         {"eventExpireServerTime", now + forAll}});
    for (const auto& [key, value] : customEventData.members()) entry.set(key, value);
    self->BaseEventManager::cheatStartEvent(entry);
    self->updateManager();
  };
  if (!gs::GS::isInitialized()) return begin({});
  gs::GS::api().asyncOp("pvp.begin", rt::Value::object({{"name", "boss"}, {"minutes", forGroup / 60}}),
                        begin);
}

// ---- What is kept

rt::Value GrulokV2Context::persist(std::string_view key) {
  rt::Value kept = BaseEventManager::persist(key);
  for (const auto& [name, part] : ownData().members()) kept.set(name, part);
  kept.set("_aside", _aside);
  return kept;
}

rt::Value GrulokV2Context::ownData() const {
  return rt::Value::object({{"contextData", rt::Value::object({{"lastEventId", _lastEventId},
                                                               {"gsRewardReceived", _gsRankUpdated},
                                                               {"eventIdGS", _eventIdGS},
                                                               {"phaseOneTimeLimit", _phaseOneTimeLimit}})},
                            {"stateMachineData", _machine.getMachineData()},
                            {"statesData", _machine.getAllStatesData()},
                            {"viewData", _view->getData()}});
}

void GrulokV2Context::recover(std::string_view key, uint32_t version, const rt::Value& blob) {
  BaseEventManager::recover(key, version, blob);
  takeOwnData(blob);
  if (blob["_aside"].isList()) _aside = blob["_aside"].clone();
}

void GrulokV2Context::takeOwnData(const rt::Value& blob) {
  const rt::Value& context = blob["contextData"];
  _lastEventId = context["lastEventId"].integer(-1);
  _gsRankUpdated = context["gsRewardReceived"].boolean();
  _eventIdGS = context["eventIdGS"].text();
  _phaseOneTimeLimit = context["phaseOneTimeLimit"].number();
  _machine.recover(blob["stateMachineData"], blob["statesData"]);
  _view->recover(blob["viewData"]);
}

}  // namespace match
