/*
 * Listens on the bus for the ways a level can end and leads the player through what follows. A win
 * goes through a chain of claims to the popup with the stars. A loss waits for the board, offers
 * more moves and, if none are taken, sends FAIL_GAME, which comes back to onLevelFail() here.
 * Leaving goes through a question and a warning to the same event. The questions share one
 * convention: true means that something is shown and will carry on by its callback, false means
 * that the caller must carry on itself.
 */
#include "features/level/LevelEnd.h"

#include "app/NotificationType.h"
#include "config/GameConfig.h"
#include "config/TextManager.h"
#include "features/Singleton.h"
#include "features/ads/AdFeatureManager.h"
#include "features/events/LiveFeatures.h"
#include "features/level/AiRun.h"
#include "features/level/GameMainScreen.h"
#include "features/level/QuitWarning.h"
#include "features/level/panel/InGameGUIElement.h"
#include "features/level/popups/LevelCompletedPopup.h"
#include "features/level/popups/PreFailSlider.h"
#include "features/level/popups/QuitPopup.h"
#include "features/profile/GSUser.h"
#include "features/social/SocialManager.h"
#include "features/tracking/TrackingManager.h"
#include "gs/GS.h"
#include "model/MatchManager.h"
#include "view/AnimationManager.h"

namespace match {
namespace {

// Until the board has come to rest before the player's eyes.
constexpr double BEFORE_STARS = 0.5, BEFORE_FAIL = 1.5, BULL = 1.5;

}  // namespace

// The waits of this class run on the plain tweens, so neither a pause nor the killAll() of the
// pausable ones in askForLevel() touches them.
LevelEnd::LevelEnd(GameMainScreen& screen, Singleton& singleton)
    : _screen(screen),
      _singleton(singleton),
      _bus(singleton.bus()),
      _tweens(singleton.engine().plain),
      _questions(singleton.questions()) {}

void LevelEnd::onCreated() {
  const TextManager texts;
  _confirmQuitPopup = rt::make<DynamicPopUp>(DynamicPopUp::Message{
      .title = texts.getText("quit_game_confirm_title"),
      .body = texts.getText("quit_game_confirm_body"),
      .buttons = {{texts.getText("quit_game_button"), LabelButton::RED, [this] { onYes(); }},
                  {texts.getText("keep_playing")}},
      .textureName = "mainimagerect_quit_game"});
  _levelFailedPopup = rt::make<LevelFailedPopup>();

  _bus.on<&LevelEnd::onLevelComplete>(NotificationType::COMPLETE_GAME, *this);
  _bus.on<&LevelEnd::onFriendPassComplete>(NotificationType::COMPLETE_FRIEND_PASS, *this);
  _bus.on<&LevelEnd::onBeforeLevelFail>(NotificationType::BEFORE_FAIL_GAME, *this);
  _bus.on<&LevelEnd::onLevelFail>(NotificationType::FAIL_GAME, *this);
  _bus.on<&LevelEnd::onConfirmQuit>(NotificationType::CONFIRM_QUIT, *this);
  _bus.on<&LevelEnd::onReplayLevel>(NotificationType::REPLAY_GAME, *this);
  _bus.on<&LevelEnd::onNextLevel>(NotificationType::NEXT_GAME, *this);
}

// The lost level's popup may be what has led here, and closes by itself.
void LevelEnd::onDispose() {
  // Its red button calls into this object, so the popup must not outlive it.
  _confirmQuitPopup->dispose();
  rt::Object::onDispose();
}

// A run that has been disposed of no longer counts. Where this is true, the handlers for a win and
// a loss return before they show anything.
bool LevelEnd::isComputersAffair(bool isWon) const {
  return _screen.aiRun() && !_screen.aiRun()->isDisposed() && _screen.aiRun()->takesOver(isWon);
}

// ---- Won

void LevelEnd::onFriendPassComplete() {
  // The flag is set before the computer is asked, so a second event for the same win ends here in
  // either case.
  if (std::exchange(_isCelebrated, true) || isComputersAffair(true)) return;
  celebrate(0);
}

// One thing after the other. Whoever shows something goes on with the next when the player has seen it.
void LevelEnd::celebrate(size_t step) {
  // The weak reference lets a claim be closed after this object is gone: the chain then just
  // stops.
  const auto next = [self = rt::Weak<LevelEnd>(this), step] {
    if (self) self->celebrate(step + 1);
  };
  // Steps 0 to 2 may each show something, and step 3 shows the stars and ends the chain. The first
  // try in hard mode is used up at step 1 even if no wager is shown. _isChestShown is written anew
  // on each pass, which is why begin() need not reset it.
  const bool isShown = step == 0 ? _questions.offerStarForAd(next)
                       : step == 1
                           ? std::exchange(_screen.hardModeFirstTry, false) && _questions.claimHardWager(next)
                       : step == 2 ? (_isChestShown = _questions.fillPiggyBank(next))
                                   : (showLevelCompletePopup(), true);
  // With nothing to claim, steps 0 to 3 run within one call. A question that returns false must
  // not call next as well, or the rest would run twice.
  if (!isShown) next();
}

void LevelEnd::showLevelCompletePopup() {
  // Its pictures may have to come first.
  constexpr double PICTURES = 0.3;
  // The dark is asked for 0.8 seconds, 0.3 longer than the wait for the popup below.
  BaseGamePopup::holdDark(BEFORE_STARS + PICTURES);
  _tweens.after(BEFORE_STARS, *this, [this] {
    const auto popup = rt::make<LevelCompletedPopup>();
    popup->hasOffer = !_isChestShown;
    popup->displayPopUp([popup = popup.get()] { popup->animate(); });
  });
}

// ---- Lost

void LevelEnd::onBeforeLevelFail(rt::Event& event) {
  if (isComputersAffair(false)) return;
  trackLoss(event.data());
  double wait = BEFORE_FAIL;
  // The cast gives null for another kind of score element, and then there is no bull. With it the
  // wait grows from 1.5 to 3 seconds.
  auto* stars = dynamic_cast<InGameGUIElement*>(_screen.scoreElement());
  if (stars && stars->hasStarToLose()) {
    stars->playBullAnimation();
    wait += BULL;
  }
  // showAds is read now and kept as a bool, because the timer fires after the event has passed.
  _tweens.after(wait, *this,
                [this, hasVideo = event.data()["showAds"].boolean()] { offerMoreMoves(hasVideo); });
}

// Where videos may bring more moves, the analysts hear step by step how it came to an offer or to none.
void LevelEnd::trackLoss(const rt::Value& loss) const {
  const AdFeatureManager* ads = _singleton.adFeatureManager();
  if (!ads) return;
  const bool areAdsOn = GameConfig::ENABLE_GS && ads->adsActive();
  // Either is enough to go on: ads that are on, or a config whose "active" is 1.
  if (!areAdsOn && ads->getOOMAdConfig()["active"].integer() != 1) return;
  const bool isConnected = _questions.isSocialConnected();
  // A connected player without an id is sent as an empty text, one who is not connected as the
  // number 0.
  const rt::Value userId =
      isConnected ? rt::Value(gs::GS::api().socialNetworkId().value_or("")) : rt::Value(0);
  const std::pair<const char*, rt::Value> steps[] = {
      {"levelFail", rt::Value::object()},
      {"levelCanShowAds", rt::Value::object({{"levelQualifies", loss["levelQualifies"]}})},
      {"levelShouldShowAds", rt::Value::object({{"shouldShowAd", loss["shouldShowAd"]},
                                                {"chance", loss["chance"]},
                                                {"isPayer", loss["isPayer"]}})},
      {"levelShowedAd", rt::Value::object({{"showAds", loss["showAds"]},
                                           {"reason", loss["reason"]},
                                           {"remaining", loss["remainingObjectives"]},
                                           {"total", loss["totalObjectives"]},
                                           {"clientID", GSUser::clientId()},
                                           {"userID", userId}})}};
  // All four steps are sent in this order for each loss, also when no video was offered. Their own
  // fields tell where it stopped.
  for (auto [lossEvent, record] : steps) {
    record.set(TrackingManager::POPUP_CD, "PrefailSlider");
    record.set("lossEvent", lossEvent);
    _questions.trackEvent(TrackingManager::APP_POPUP_SHOWED, record);
  }
}

// False once somebody has gone on.
bool LevelEnd::isOutOfMoves() const {
  // Timers and popups lie between the steps of a loss, so offerMoreMoves(), the end of the
  // friends' offer and lose() each ask this afresh.
  return _screen.board().rules().gameState() == GameState::GAME_OVER;
}

void LevelEnd::offerMoreMoves(bool hasVideo) {
  // The player may have left it meanwhile.
  if (!isOutOfMoves() || _levelFailedPopup->isOpen()) return;
  if (!offerFriends(hasVideo)) sellMoves(hasVideo);
}

// At one level of the road moves are a gift to those who join their friends. All others are offered them as
// always.
bool LevelEnd::offerFriends(bool hasVideo) {
  const SocialManager* friends = SocialManager::current();
  if (!friends || !friends->canLoginRewardsByOom() || _screen.board().rules().numFails() != 1) return false;
  // This first offer can be left without a warning, since sellMoves() follows it and brings the
  // warning.
  const auto offer = rt::make<PreFailSlider>([](const GameQuestions::Then& leave) { leave(); });
  offer->showFbConnect = true;
  offer->displayPopUp([self = rt::Weak<LevelEnd>(this), hasVideo] {
    if (self && self->isOutOfMoves()) self->sellMoves(hasVideo);
  });
  return true;
}

// However the offer ends, the level goes on or is lost.
void LevelEnd::sellMoves(bool hasVideo) {
  const rt::Weak<LevelEnd> self(this);
  const auto offer = rt::make<PreFailSlider>(
      [self](const GameQuestions::Then& leave) { self ? self->askOnceMore(true, leave) : leave(); });
  // With nothing for sale no popup opens, so nothing would call lose() later.
  if (!offer->isForSale()) return lose();
  offer->showAds = hasVideo;
  // This runs after a purchase too. lose() then finds that the game is no longer over and does
  // nothing.
  offer->displayPopUp([self] {
    if (self) self->lose();
  });
}

void LevelEnd::lose() {
  if (!isOutOfMoves()) return;
  // There the next offers would wait for ever.
  if (_singleton.sessionFlags().soakingAllLevels) return _bus.dispatchEventWith(NotificationType::FAIL_GAME);
  const auto end = [this] {
    // If the last offer is shown, the event is not sent from here.
    if (!_questions.offerDesperateBuy()) _bus.dispatchEventWith(NotificationType::FAIL_GAME);
  };
  if (!_singleton.features().showLoss(end)) end();
}

void LevelEnd::onLevelFail(rt::Event& event) {
  // A later win of this level must not claim the wager for a first try.
  _screen.hardModeFirstTry = false;
  // leaveLevel() may stop at an offer, and the FAIL_GAME that follows need not say "quitButton".
  // The flag still marks it as left, and is cleared here for the next loss.
  const bool wasLeft = std::exchange(_isLeaving, false) || event.data()["type"].text() == "quitButton";
  if (!_questions.showEventFailure(wasLeft)) _levelFailedPopup->displayPopUp();
}

// ---- Left

// While the bonus runs there is nothing to leave.
bool LevelEnd::isWon() const {
  return _screen.board().rules().gameState() == GameState::GAME_COMPLETE;
}

void LevelEnd::onConfirmQuit() {
  const auto onYes = [this] { this->onYes(); };
  // The special questions come first. Then a player who has moved is told what is at stake, if
  // score removal is on, and all others get the plain popup.
  if (isWon() || _questions.askToQuit(onYes)) return;
  if (GameConfig::SCORE_REMOVAL_ENABLED && _screen.board().rules().moved() && !LevelDef::inGrulok()) {
    rt::make<QuitPopup>(QuitPopup::FIRST_QUESTION, QuitWarning::atStake(_singleton), onYes)->displayPopUp();
    return;
  }
  _confirmQuitPopup->displayPopUp();
}

void LevelEnd::onYes() {
  // Asked again, because the level may have been won while the question stood open.
  if (!isWon()) askOnceMore(false, [this] { leaveLevel(); });
}

// What leaving would cost, a single time in a level.
void LevelEnd::askOnceMore(bool isOutOfMoves, const GameQuestions::Then& leave) {
  if (!QuitWarning::show(_singleton, isOutOfMoves, leave)) leave();
}

void LevelEnd::leaveLevel() {
  const auto end = [this] {
    // Set before the offer, because the return below leaves the event to come from elsewhere.
    _isLeaving = true;
    if (_screen.board().rules().moved() && _questions.offerDesperateBuy()) return;
    _bus.dispatchEventWith(NotificationType::FAIL_GAME, false, rt::Value::object({{"type", "quitButton"}}));
    _questions.consumeMedal();
  };
  if (!_singleton.features().showLoss(end)) end();
}

// ---- On to a level

void LevelEnd::onReplayLevel() {
  askForLevel(_questions.showLifePerk());
}

// The old level's tweens and animations are cleared before the request goes out, so they can't run
// on into the new one. A wait of 0 sends it within this call, any other by a timer made after the
// clearing.
void LevelEnd::askForLevel(double wait) {
  LevelPanel::reset();
  _singleton.engine().pausable.killAll();
  _singleton.viewServices()->animationManager->reset();
  if (wait == 0) return _bus.dispatchEventWith(NotificationType::REQUEST_START_GAME);
  _tweens.after(wait, *this, [this] { _bus.dispatchEventWith(NotificationType::REQUEST_START_GAME); });
}

}  // namespace match
