/*
 * Chooses which popup of the season comes next, from the season's state and the flags that say
 * what was already seen. The map's popup flow, the store's notification and direct calls meet in
 * showSeasonPassMainPopup, which picks between the intro and the main screen. The flags live in
 * the season and are set through remember() before the popup opens, so that asking again doesn't
 * bring the same one twice. The tutorial steps are stored by this class itself. The end of the
 * file creates the season's manager and this one, in that order, and joins the reminders.
 */
#include "features/season/SeasonPassVisualManager.h"

#include <algorithm>

#include "app/NotificationType.h"
#include "assets/Sounds.h"
#include "config/ModelManager.h"
#include "config/TimeFormat.h"
#include "controller/GameController.h"
#include "features/Singleton.h"
#include "features/ads/StarsAdPopup.h"
#include "features/events/LiveFeatures.h"
#include "features/map/BadgeLayoutGroup.h"
#include "features/map/popups/PopupFlowManagerV2.h"
#include "features/reminders/LocalNotificationsManager.h"
#include "features/screens/UIManager.h"
#include "features/season/SeasonPassActivateLayout.h"
#include "features/season/SeasonPassBadge.h"
#include "features/season/SeasonPassEndLayout.h"
#include "features/season/SeasonPassIntroLayout.h"
#include "features/season/SeasonPassMainScreen.h"
#include "features/season/SeasonPassSummaryElement.h"
#include "features/season/SeasonPassTracking.h"
#include "features/store/popups/RequestPurchasePopup.h"

namespace match {

std::span<const Field<SeasonPassVisualManager>> SeasonPassVisualManager::fields() {
  static constexpr Field<SeasonPassVisualManager> all[] = {
      field<&SeasonPassVisualManager::_tutorialSteps>("_tutorialSteps")};
  return all;
}

SeasonPassVisualManager::SeasonPassVisualManager(const FeatureServices& services, SeasonPassManager& season)
    : _services(services), _season(season) {}

SeasonPassVisualManager* SeasonPassVisualManager::current() {
  return Singleton::instance().features().find<SeasonPassVisualManager>();
}

void SeasonPassVisualManager::init() {
  _season.init(ModelManager::instance().data(ModelManager::SEASON_PASS_CONFIG));
  rt::EventDispatcher& bus = _services.bus;
  // A new milestone makes the main screen due again, because showSeasonPassMainPopup holds it back
  // while this flag is set.
  bus.on(NotificationType::SEASON_PASS_NEW_LEVEL, *this,
         [this](rt::Event&) { remember(&SeasonState::alreadyShown, false); });
  // With a booster among the prizes it sounds already.
  bus.on(NotificationType::SEASON_PASS_CLAIMED_DONE, *this,
         [this](rt::Event&) { _sounds->play(Sounds::SOUND_BOOSTER_RECEIVE); });
  bus.on(NotificationType::SEASON_PASS_ACTIVATE, *this,
         [this](rt::Event&) { _sounds->play(Sounds::SOUND_LEVEL_WIN); });
  _services.questions.offerStarForAd.answer(
      *this, [this](const GameQuestions::Then& next) { return offerStar(next); });
  bus.on<&SeasonPassVisualManager::onPassFromStore>(NotificationType::SEASON_PASS_SHOW_MAIN_POPUP, *this);
}

// The season's screen leads on to a level. Over another one, or the tower, it would end that, so it comes
// with the next map.
void SeasonPassVisualManager::onPassFromStore() {
  const bool isOnMap = Singleton::instance().uiManager()->activeScreenID() == ScreenID::MAP_TEST_SCREEN;
  const auto popups = UiKit::instance().popups->popups();
  // A popup that is closing, the purchase request itself and whatever is no BaseGamePopup don't
  // count as being in the way.
  const bool isAlone = std::none_of(popups.begin(), popups.end(), [](const auto& each) {
    const auto* popup = dynamic_cast<BaseGamePopup*>(each.get());
    return popup && !popup->isClosing() && !dynamic_cast<const RequestPurchasePopup*>(popup);
  });
  // With the flag cleared, popupFlowShow can open the screen later.
  if (!isOnMap || !isAlone) return remember(&SeasonState::alreadyShown, false);
  showSeasonPassMainPopup();
}

// After a won level.
bool SeasonPassVisualManager::offerStar(const GameQuestions::Then& next) const {
  const int stars = Singleton::instance().gameController()->board().getStars();
  // The stars of the level decide first whether an ad may be offered. False tells the asker that
  // no popup was offered.
  return _season.canShowADPopup(stars) && StarsAdPopup::offer("SeasonPassStarsAdPopup", stars, next);
}

// The next season begins with a map of its own, where nobody looks at the last one any more.
void SeasonPassVisualManager::updateManager() {
  const PopupFlowManagerV2* flow = Singleton::instance().popupFlowManager();
  if (flow && flow->screenState() == PopupFlowManagerV2::LOADING_MAP)
    _season.init(ModelManager::instance().data(ModelManager::SEASON_PASS_CONFIG));
  // Runs with every update, while the config is read again only as a map loads.
  _season.payPastSeasons();
}

// ---- What comes by itself

// The last hours for those who haven't bought the pass. Rewards come first.
bool SeasonPassVisualManager::isLastCall() const {
  const SeasonState& state = _season.state();
  // Whole hours, rounded down. With a limit of 24, a remaining 24.5 hours gives 24 and is too
  // early, and 23.9 gives 23 and is in time.
  const double hours = std::floor(_season.seasonRemainingTime() / TimeFormat::HOUR_IN_SECOND);
  return state.isIntroAlreadyShown && _season.isPassForSale() && !state.shownActivatePopUpOnTimeLeft &&
         !_season.isNewLevel() && hours < _season.config()["hoursLeftToShowActivatePopUp"].number();
}

bool SeasonPassVisualManager::popupFlowShow(const rt::Value&) {
  if (!_season.enabled()) return false;
  if (_season.canShowSeasonPass()) {
    if (!isLastCall()) return showSeasonPassMainPopup();
    // Remembered first, so that isLastCall() is false from now on and the next call goes to the
    // main screen.
    remember(&SeasonState::shownActivatePopUpOnTimeLeft);
    showActivatePopup();
    return true;
  }
  const SeasonState& state = _season.state();
  // Who has never seen it has lost nothing.
  if (!_season.isGreaterThanMinLevel() || !state.isIntroAlreadyShown || _season.seasonRemainingTime() > 0)
    return false;
  const bool isWon = state.areFreeRewardsCompleted || state.areLevelBonusCompleted;
  // The fail popup is for those who completed neither row. For the others the outro comes first,
  // and the completed popup in a later call, once outroShown is set.
  if (!isWon) return showFailPopup();
  if (!state.outroShown) return showSeasonPassMainPopup(true);
  if (state.completedShown) return false;
  showCompletedPopup();
  return true;
}

bool SeasonPassVisualManager::showSeasonPassMainPopup(bool isOutro) {
  // An outro may come when the season can no longer be shown, but not when it is disabled.
  if (!_season.enabled() || (!_season.canShowSeasonPass() && !isOutro)) return false;
  if (_mainScreen && _mainScreen->isOpen()) return false;
  const SeasonState& state = _season.state();
  // The intro takes the place of the main screen in this call. alreadyShown is cleared along with
  // it, so the main screen is still due afterwards.
  if (!state.isIntroAlreadyShown) {
    remember(&SeasonState::isIntroAlreadyShown);
    remember(&SeasonState::isFromIntro);
    remember(&SeasonState::alreadyShown, false);
    SeasonPassTracking::track(_season, SeasonPassTracking::NEW_SEASON_STARTED);
    rt::make<SeasonPassIntroLayout>()->displayPopUp();
    return true;
  }
  const bool isOutroDue = isOutro && !state.outroShown;
  // Once seen, the screen comes back only for a reward that waits or an outro that is due.
  if (state.alreadyShown && !_season.pendingReward() && !isOutroDue) return false;
  const auto screen = rt::make<SeasonPassMainScreen>();
  // Kept weakly: enough to see above whether the screen is still open, without keeping it alive.
  _mainScreen = screen.get();
  remember(&SeasonState::alreadyShown);
  screen->displayPopUp();
  return true;
}

void SeasonPassVisualManager::showCompletedPopup() {
  if (_season.state().completedShown) return;
  // Set before the event is finished and the popup made, so that a further call returns at once.
  remember(&SeasonState::completedShown);
  _season.finishEvent();
  rt::make<SeasonPassEndLayout>(SeasonPassEndLayout::COMPLETED)->displayPopUp();
}

bool SeasonPassVisualManager::showFailPopup() {
  // Says false both before the season has finished and after the popup was shown, so the popup
  // flow knows that nothing came up.
  if (!_season.isTheSeasonFinished() || _season.state().failedShown) return false;
  remember(&SeasonState::failedShown);
  _season.finishEvent();
  rt::make<SeasonPassEndLayout>(SeasonPassEndLayout::FAIL)->displayPopUp();
  return true;
}

void SeasonPassVisualManager::showActivatePopup() {
  if (_season.isPassForSale()) rt::make<SeasonPassActivateLayout>()->displayPopUp();
}

// ---- Its badge

void SeasonPassVisualManager::addBadge(BadgeLayoutGroup& column) {
  if (_season.enabled() && _season.canShowSeasonPass())
    column.addBadge(rt::make<SeasonPassBadge>(), BadgeLayoutGroup::SEASON_PASS_BADGE);
}

rt::Ref<BaseUiElement> SeasonPassVisualManager::summary() {
  // Null stands for no entry on the summary. The conditions are the same as for the badge.
  if (!_season.enabled() || !_season.canShowSeasonPass()) return nullptr;
  return rt::make<SeasonPassSummaryElement>();
}

void SeasonPassVisualManager::hideBadge() const {
  EventBadge::remove(BadgeLayoutGroup::SEASON_PASS_BADGE);
}

// ---- What the first visits explain

void SeasonPassVisualManager::recover(std::string_view key, uint32_t storedVersion, const rt::Value& blob) {
  AbstractPersistableObject::recover(key, storedVersion, blob);
  // Older releases have kept an object by step, and beside it that all is done.
  for (const auto& [step, kept] : blob["_tutorialSteps"].members())
    if (kept["shown"]) _tutorialSteps.push_back(step);
  // The last step may be in the list already. That changes nothing, since wasShown only searches.
  if (blob["_tutorialCompleted"]) _tutorialSteps.emplace_back(STEP_142);
}

bool SeasonPassVisualManager::wasShown(Step step) const {
  return std::find(_tutorialSteps.begin(), _tutorialSteps.end(), step) != _tutorialSteps.end();
}

SeasonPassVisualManager::Step SeasonPassVisualManager::verifyTutorial(Step step) {
  if (tutorialCompleted()) return {};
  // A player who has seen step141 but not step142 and asks for step141 again gets step142. After
  // that tutorialCompleted() is true and each call returns an empty step.
  if (step == STEP_141 && wasShown(step)) step = STEP_142;
  if (wasShown(step)) return {};
  // Stored before the step is returned, so that it counts as shown even if the player leaves in
  // the middle of it.
  _tutorialSteps.emplace_back(step);
  store();
  return step;
}

namespace live {

void season(Singleton& game) {
  const FeatureServices services(game);
  // The season's manager has to exist first, since the visual one keeps a reference to it. So does
  // the reminder callback below, which is why the manager must outlive both.
  auto& season = game.features().add(rt::make<SeasonPassManager>(SeasonPassManager::Services{
      services.bus, services.clock, services.questions, services.user, services.ledger, services.rewards}));
  services.keep(season);
  services.keep(game.features().add(rt::make<SeasonPassVisualManager>(services, season)));
  game.localNotificationsManager()->join("season_pass", [&season](const LocalNotificationDef& reminder) {
    const double delay = season.getReminderDelay(reminder.schedule_time);
    // A negative delay means there is no time to remind at, and is passed on as an empty Delay.
    return delay >= 0 ? LocalNotificationsManager::Delay(delay) : LocalNotificationsManager::Delay();
  });
}

}  // namespace live

}  // namespace match
