/*
 * Runs the season's main screen: the object being restored, the meter of the current milestone,
 * the list of rewards, and the speeches that explain them. init builds it all from the
 * SeasonPassManager, then celebrates a new level, greets a newcomer or scrolls to the current row.
 * Claims, a bought pass and the season's end come back as events on the bus, and their handlers
 * draw the affected parts again. After a change of stage size init runs with refresh set;
 * _speechNow and _rowAhead carry over what was going on. The timed effects run as tweens, during
 * which setEnabled keeps the main buttons off.
 */
#include "features/season/SeasonPassMainScreen.h"

#include <algorithm>

#include "app/NotificationType.h"
#include "app/StringUtil.h"
#include "app/device/PlatformUtil.h"
#include "assets/Sounds.h"
#include "config/TextManager.h"
#include "config/TimeFormat.h"
#include "features/Singleton.h"
#include "features/forgotten/EndOfContentManager.h"
#include "features/profile/User.h"
#include "features/season/SeasonPassArt.h"
#include "features/season/SeasonPassHelpLayout.h"
#include "features/season/SeasonPassStackedRewardsLayout.h"
#include "features/season/SeasonPassTracking.h"
#include "ui/layout/LayoutUse.h"
#include "ui/popup/ClearSheet.h"
#include "ui/widgets/Countdown.h"
#include "view/ViewServices.h"

namespace match {
namespace {

// What the layout was drawn for, and how high a page must be that its list has room for three rows.
constexpr double SEASON_WIDTH = 640, SEASON_HEIGHT = 960, LEAST_HEIGHT = 1172;

// In seconds, from the opening on.
constexpr double LIGHT_COMES = 2, LIGHT_RUNS = 3, LOOK_CHANGES_AT = 2, LOOK_CHANGES_IN = 4;
constexpr double BAR_FILLS_AT = 4, BAR_FILLS_IN = 2, CELEBRATED = 7;
// After a purchase.
constexpr double UNLOCK_COMES = 0.5, UNLOCKS = 4, UNLOCK_GOES = 1.5;
// Up the whole list.
constexpr double TO_START = 4;

// Fits the width of 640 and a height of 1172, not the 960 of the layout. So a page is at least
// 1172 layout pixels high, and what exceeds 960 can go to the list.
double pageScale() {
  return std::min(LayoutUtils::stageWidth() / SEASON_WIDTH, LayoutUtils::stageHeight() / LEAST_HEIGHT);
}

// In pixels of the layout, between the upper edge and the page.
double notchHeight() {
  return NotchUtil::Y_OFFSET() / (LayoutUtils::contentScaleFactor() * pageScale());
}

}  // namespace

const rt::Class& SeasonPassMainScreen::type() {
  using Me = SeasonPassMainScreen;
  static const rt::Class& type =
      rt::Class::define<Me>("com.vessoria.match.ui.popup.SeasonPassMainScreen", SeasonFullPopup::type())
          .fields<&Me::_light, &Me::_panel, &Me::_above, &Me::_below, &Me::_objectContainer,
                  &Me::_meterContainer, &Me::_payerTitle, &Me::_foot, &Me::_footCounter, &Me::_animation,
                  &Me::_speech, &Me::_timerText, &Me::_amountToReach, &Me::_meterCurrentLevel,
                  &Me::_speechText, &Me::_scrollContainer, &Me::_activateButton, &Me::_helpBtn, &Me::_exitBtn,
                  &Me::_playBtn, &Me::_claimBtn, &Me::_belisandeTexts>();
  return type;
}
RT_CLASS(SeasonPassMainScreen)
USES_LAYOUT(SeasonPassMainScreen, "SeasonPassMainScreen", "placeholder", "fill", "reached")

void SeasonPassMainScreen::init(bool refresh) {
  // Read before buildSeason sets the layout up anew, while the list still knows its place.
  const double place = refresh ? placeOfList() : 0;
  buildSeason("SeasonPassMainScreen");
  // The flag must be read before the next line clears it. A refresh doesn't celebrate, so a
  // rebuilt screen shows the new state at once.
  _isCelebrating = !refresh && _season.isNewLevel();
  _season.clearNewLevel();
  arrange();
  addMilestones();
  const auto hideTime = [this] { _timerText->parent()->setVisible(false); };
  Countdown::show(
      *_timerText, [&season = _season] { return season.seasonRemainingTime(); }, hideTime,
      TimeFormat::formatTimeDaysShort);
  if (_season.seasonRemainingTime() <= 0) hideTime();
  for (const auto& [button, press] : {std::pair(_exitBtn, &SeasonPassMainScreen::onExit),
                                      {_helpBtn, &SeasonPassMainScreen::onHelp},
                                      {_activateButton, &SeasonPassMainScreen::onActivate},
                                      {_playBtn, &SeasonPassMainScreen::onPlay},
                                      {_claimBtn, &SeasonPassMainScreen::onClaim},
                                      {_belisandeTexts, &SeasonPassMainScreen::onSpeech}})
    button->on("triggered", *this, [this, press](rt::Event&) { (this->*press)(); });
  _belisandeTexts->setScaleWhenDown(1);
  _animation->setVisible(false);
  _light->setVisible(false);
  showActivated();
  showButtons();
  SeasonPassArt::setSeasonObjectFillBar(*_objectContainer, _isCelebrating);
  setTopFillBar(_isCelebrating);
  EventPopup::init(refresh);

  if (refresh) {
    // The jump below replaces a scroll that the rebuild has interrupted, so no row is ahead any
    // more. The speech is laid out again because its dark areas depend on the stage's size.
    _rowAhead = -1;
    _scrollContainer->scrollTo(0, place);
    return say(_speechNow);
  }
  say({});
  if (_isCelebrating) celebrateNewLevel();
  if (_season.state().isFromIntro && !_manager.tutorialCompleted()) {
    scrollToEnd();
    _manager.sounds().play(Sounds::TUTORIAL_INTRO_BONJOUR);
    say({"season_intro", "", [this] { explain(SeasonPassVisualManager::STEP_11); }});
  } else {
    scrollToCurrent();
    // Put off until init has returned, since it may close this very popup.
    UiKit::tweens().after(0, *this, [this] { verifySeasonComplete(); });
  }
  _season.remember(&SeasonState::isFromIntro, false);
}

// The evening reaches up behind a notch and to both edges; the list takes what the stage has more than the
// layout.
void SeasonPassMainScreen::arrange() {
  const double pixels = LayoutUtils::contentScaleFactor() * pageScale();
  const double notch = notchHeight();
  const double bar = PlatformUtil::safeAreaInset.bottom / pixels;
  const double width = LayoutUtils::stageWidth() / pageScale();
  // On a stage of 640 x 1400 without a notch the scale is 1 and below is 440. Panel and list grow
  // by that less the bar at the lower edge, and the foot moves down by the same amount, so that
  // they stay together.
  const double below = LayoutUtils::stageHeight() / pageScale() - notch - SEASON_HEIGHT;
  spread(width, notch, below);
  for (const rt::Ref<rt::DisplayObject>& across : {rt::Ref<rt::DisplayObject>(_footCounter), _above, _below})
    across->setWidth(std::max(SEASON_WIDTH, width));
  // It grows downwards and to the right. In a wide window it stays as wide as on a tablet.
  constexpr double MOST_BESIDE = 240;
  // A stage of 1172 x 1172 has the scale 1 and is 532 wider than the layout, but the panel grows
  // by 240 only and moves 120 to the left, which keeps it centred.
  const double beside = std::clamp(width - SEASON_WIDTH, 0.0, MOST_BESIDE);
  _panel->setWidth(_panel->width() + beside);
  _panel->setX(_panel->x() - beside / 2);
  _panel->setHeight(_panel->height() + below - bar);
  _scrollContainer->setHeight(_scrollContainer->height() + below - bar);
  _foot->setY(_foot->y() + below - bar);
  _animation->setY(_animation->y() + below / 2);
}

void SeasonPassMainScreen::centerPopUp() {
  setPivot(0, 0);
  setPosition((LayoutUtils::stageWidth() - SEASON_WIDTH * pageScale()) / 2, notchHeight() * pageScale());
  setScale(pageScale());
}

void SeasonPassMainScreen::initListeners() {
  EventPopup::initListeners();
  rt::EventDispatcher& bus = _notificationDispatcher;
  bus.on<&SeasonPassMainScreen::onClaimed>(NotificationType::SEASON_PASS_CLAIMED_DONE, *this);
  bus.on<&SeasonPassMainScreen::onPassActivated>(NotificationType::SEASON_PASS_ACTIVATE, *this);
  bus.on<&SeasonPassMainScreen::onExpired>(NotificationType::SEASON_PASS_MANAGER_EXPIRED_TIME, *this);
}

// ---- The list

void SeasonPassMainScreen::addMilestones() {
  // There is a row for each reward of the pass, since readConfig ensures one per milestone. A free
  // reward joins the row that needs the same number of stars; other rows get a null pointer in its
  // place.
  _rows.clear();
  const SeasonPassManager::Rewards& free = _season.freeSeasonRewards();
  bool isFreeRowOver = false, isBonusTold = false;
  for (const SeasonReward& payer : _season.payerSeasonRewards()) {
    const auto found = std::find_if(free.begin(), free.end(), [&](const SeasonReward& reward) {
      return reward.requiredStars == payer.requiredStars;
    });
    // True for a single row, the one right after the last free reward. Until that reward has been
    // passed, the left side is false and the exchange doesn't run; the first time it runs it
    // returns false, and from then on true. That is why isFreeRowOver is updated at the end of the
    // loop, after its own row was made.
    const bool isFirstBonus = isFreeRowOver && !std::exchange(isBonusTold, isFreeRowOver);
    _rows.push_back(
        rt::make<SeasonPassMilestoneLayout>(found == free.end() ? nullptr : &*found, payer, isFirstBonus));
    _scrollContainer->addChild(_rows.back());
    isFreeRowOver = isFreeRowOver || (found != free.end() && &*found == &free.back());
  }
  _scrollContainer->setHorizontalPolicy(rt::ScrollPolicy::off);
  _scrollContainer->setPageHeight(SeasonPassMilestoneLayout::HEIGHT);
  updateRows();
}

// The milestone that is being filled; -1 when there is none any more.
int SeasonPassMainScreen::currentRow() const {
  // The manager moves the level on as soon as a milestone is reached, unless there is nowhere to
  // go: at the last milestone, or at the end of the free row without the pass. Only there are the
  // stars enough for the current level.
  const int level = _season.currentLevel();
  const bool isOver = _season.state().amountStars >= _season.seasonMilestones()[level];
  return isOver ? -1 : level;
}

void SeasonPassMainScreen::updateRows() {
  for (int i = 0; i < static_cast<int>(_rows.size()); ++i) {
    _rows[i]->update();
    _rows[i]->setLineVisible(i == currentRow());
  }
}

// A new milestone comes into sight together with the one that was reached, unless that is the last.
void SeasonPassMainScreen::scrollToCurrent() {
  const int level = _season.currentLevel();
  const bool isLast = _season.state().areFreeRewardsCompleted && _season.isLastRewardFreeClaimable();
  // At level 7 the list goes to row 6 in 7 / 5 + 1 = 2 seconds, whole numbers only; during a
  // celebration to row 5. At levels 0 and 1 it stays at the top.
  if (level >= 2) scrollToRow(level - (_isCelebrating && !isLast ? 2 : 1), level / 5 + 1);
}

// Past all that there is to win.
void SeasonPassMainScreen::scrollToEnd() {
  const int count = static_cast<int>(_rows.size());
  if (count >= 2) scrollToRow(count - 1, count / 5 + 1);
}

void SeasonPassMainScreen::scrollToRow(int row, double seconds) {
  // While the list moves, the player can't scroll it. _rowAhead keeps the goal, so that
  // placeOfList can give a rebuilt screen the place where the list would have arrived instead of
  // one halfway.
  _rowAhead = row;
  _scrollContainer->setVerticalPolicy(rt::ScrollPolicy::off);
  _scrollContainer->scrollToPage(0, row, seconds);
  UiKit::tweens().after(seconds, *_scrollContainer, [this] {
    _rowAhead = -1;
    _scrollContainer->setVerticalPolicy(rt::ScrollPolicy::automatic);
  });
}

double SeasonPassMainScreen::placeOfList() const {
  return _rowAhead < 0 ? _scrollContainer->scrollY() : _rowAhead * SeasonPassMilestoneLayout::HEIGHT;
}

// ---- What can be pressed

void SeasonPassMainScreen::showActivated() {
  // Three states: the button while the pass can be bought, the title with its check once it was,
  // and the plain title when there is neither a pass nor an offer.
  const bool isForSale = _season.isPassForSale();
  _activateButton->setVisible(isForSale);
  _payerTitle->setVisible(!isForSale);
  const bool isBought = _season.hasBoughtSeasonPass();
  _payerTitle->child("plain")->setVisible(!isBought);
  for (const char* part : {"bought", "check"}) _payerTitle->child(part)->setVisible(isBought);
}

void SeasonPassMainScreen::showButtons() {
  const bool isWaiting = _season.pendingReward();
  _exitBtn->setVisible(!isWaiting);
  _playBtn->setVisible(!isWaiting);
  _claimBtn->setVisible(isWaiting);
  setEnabled(!_isCelebrating);
}

void SeasonPassMainScreen::setEnabled(bool enabled) {
  // Without the pass a completed free row leaves nothing to play for here, so "Play" stays off
  // even when the rest is enabled. The exit isn't touched.
  const bool hasMore = _season.hasBoughtSeasonPass() || !_season.state().areFreeRewardsCompleted;
  _playBtn->setEnabled(enabled && hasMore);
  _claimBtn->setEnabled(enabled);
  _activateButton->setEnabled(enabled);
}

void SeasonPassMainScreen::onExit() {
  trackClick("exit");
  closePopUp();
}

void SeasonPassMainScreen::onClosed() {
  const bool isHome = Sounds::musicManager().isPlaying(Sounds::MUSIC_TITLE_MUSIC);
  // The music goes back to the map unless the title music is playing or the completed popup
  // follows, which brings its own.
  if (!isHome && !_leadsToFanfare) _manager.sounds().giveMusicBack();
  EventPopup::onClosed();
}

void SeasonPassMainScreen::onPlay() {
  closePopUp([] {
    User& user = *Singleton::instance().user();
    user.setCurrentLevel(EndOfContentManager::newestLevel(user));
    UiKit::instance().bus.dispatchEventWith(NotificationType::REQUEST_START_GAME);
  });
}

void SeasonPassMainScreen::onHelp() {
  rt::make<SeasonPassHelpLayout>()->displayPopUp();
}

void SeasonPassMainScreen::onActivate() {
  // Who taps what she speaks of has understood, and mustn't find her saying it again.
  if (!_speechNow.key.empty()) say({});
  _manager.showActivatePopup();
}

void SeasonPassMainScreen::onClaim() {
  // This sends SEASON_PASS_CLAIMED_DONE, which onClaimed answers by updating rows and buttons, so
  // "Claim" gives way to "Play" in the same place.
  _season.claimRewards();
  // "Play" comes to lie under the finger.
  ClearSheet::cover(*_playBtn->parent(), _playBtn->bounds());
  SeasonPassTracking::track(_season, SeasonPassTracking::CLAIMED_FROM_MAIN_SCREEN);
  if (verifySeasonComplete()) return;
  if (_season.currentLevel() > 1) explain(SeasonPassVisualManager::STEP_141);
  // The offer comes by itself when the pass is all that is left, but not on top of a speech that
  // explain has just begun.
  const bool isOnlyPassLeft = !_season.hasBoughtSeasonPass() && _season.state().areFreeRewardsCompleted;
  if (isOnlyPassLeft && _speechNow.key.empty()) onActivate();
}

void SeasonPassMainScreen::onClaimed() {
  updateRows();
  showButtons();
  scrollToCurrent();
}

// ---- A new milestone

// From the one that was just reached: a number, and its stars out of those that it takes.
void SeasonPassMainScreen::setTopFillBar(bool isNewLevel) {
  // A new level is first shown as the old one being filled. With milestones at 10, 25 and 45, and
  // 27 stars at level 2, the meter says level 1 and 15/15, and the bar fills after four seconds.
  // Then topBarLevelUp calls this again with false: level 2, 27 - 25 = 2 stars, 2/20. At a last
  // reward that is still to be claimed there is no such step back.
  const bool isBefore =
      isNewLevel && !_season.isLastRewardFreeClaimable() && !_season.isLastRewardPayerClaimable();
  const int level = std::max(0, _season.currentLevel() - (isBefore ? 1 : 0));
  const int wide = _season.starsOf(level);
  const int stars = isBefore ? wide : std::clamp(_season.amountStarsCurrentMilestone(), 0, wide);
  _meterCurrentLevel->setText(std::to_string(level));
  _amountToReach->setText(rt::join(stars, '/', wide));
  auto& place = *_meterContainer->child<rt::Container>("fill");
  place.removeChildren(0, -1, true);
  const rt::Ref<LoaderMeter> meter = addMeter(place, "season", 0);
  // The bar was made empty and stays so. This can't skip a level-up: before one, stars equals
  // wide, which is above 0 because the milestones rise strictly.
  if (stars == 0) return;
  UiKit::tweens()
      .tween(*meter, BAR_FILLS_IN)
      .to("progress", double(stars) / wide)
      .delay(isBefore ? BAR_FILLS_AT : 0)
      .ease(rt::Ease::quadInOut)
      .then([this, isBefore] {
        if (isBefore) topBarLevelUp();
      });
}

void SeasonPassMainScreen::celebrateNewLevel() {
  // What it was fades into what it is now.
  const rt::Ref<rt::Container> now = SeasonPassArt::setSeasonObjectFillBar(*_objectContainer);
  now->setAlpha(0);
  UiKit::tweens().tween(*now, LOOK_CHANGES_IN).to("alpha", 1).delay(LOOK_CHANGES_AT);
  animateNewLevelLight();

  const int current = currentRow();
  // The row before the current one was reached. When currentRow gives -1, the level itself stands
  // on the milestone that was reached.
  const int reached = current > 0 ? current - 1 : _season.currentLevel();
  _rows[reached]->update(true);
  _rows[reached]->animatedLine(true);
  _rows[reached]->animatedMilestoneEnabled();
  if (current > 0) _rows[current]->animatedLine(false);
  // The bar is full after 4 + 2 = 6 seconds, so the buttons come back one second after the number
  // has changed.
  UiKit::tweens().after(CELEBRATED, *this, [this, reached] {
    _isCelebrating = false;
    _rows[reached]->update();
    setEnabled(true);
  });
}

void SeasonPassMainScreen::animateNewLevelLight() {
  const bool isDone = _season.state().areFreeRewardsCompleted;
  _manager.sounds().play(isDone ? Sounds::SFX_EVERLASTMEDAL_USED : Sounds::SFX_GOLDEN_VAULT);
  const rt::Rect object = _objectContainer->child("placeholder")->bounds(_layoutSprite.get());
  const double wide = object.width;
  _light->setVisible(true);
  _light->setAlpha(0);
  // Runs from the edge of what was restored before to the edge of what is restored now, measured
  // in the layout's coordinates, and fades on the way.
  _light->setX(object.x + SeasonPassArt::restoredPart(_season, true) * wide);
  UiKit::tweens().tween(*_light, LIGHT_COMES).to("alpha", 1);
  UiKit::tweens()
      .tween(*_light, LIGHT_RUNS)
      .to("x", object.x + SeasonPassArt::restoredPart(_season, false) * wide)
      .to("alpha", 0)
      .delay(LIGHT_COMES)
      .atEnd("visible", 0);
}

void SeasonPassMainScreen::topBarLevelUp() {
  // With false the bar fills to the stars of the new level and doesn't lead back here.
  setTopFillBar(false);
  shineNewLevel();
  for (const Sounds::Key key :
       {Sounds::STINGER_EVERLASTMEDAL_FOUND, Sounds::MATCHBONUS_DOUBLE_RAINBOW, Sounds::SOUND_KEY})
    _manager.sounds().play(key);
  if (_season.pendingReward()) explain(SeasonPassVisualManager::STEP_13);
}

// The number that has just changed jumps, and stars fly from it.
void SeasonPassMainScreen::shineNewLevel() {
  constexpr double GROWS = 1.5, GROWS_IN = 0.14, SHRINKS_IN = 0.5;
  rt::DisplayObject& medal = *_meterContainer->child("reached");
  for (rt::DisplayObject* each : {&medal, static_cast<rt::DisplayObject*>(_meterCurrentLevel.get())}) {
    const double size = each->scaleX();
    UiKit::tweens().tween(*each, GROWS_IN).to("scale", GROWS * size);
    UiKit::tweens().tween(*each, SHRINKS_IN).delay(GROWS_IN).to("scale", size).ease(rt::Ease::backOut);
  }
  Singleton::instance().viewServices()->toolkit->addStars(*_meterContainer, {medal.x(), medal.y()});
}

// ---- The pass was bought

void SeasonPassMainScreen::onPassActivated() {
  showButtons();
  // Must follow showButtons, which enables them when nothing is being celebrated. They stay off
  // until unlock has ended and calls it again.
  setEnabled(false);
  setTopFillBar(false);
  awaitUnlock();
}

// The thanks for the purchase lie above it at first.
void SeasonPassMainScreen::awaitUnlock() {
  UiKit::tweens().after(UNLOCK_COMES, *this, [this] {
    // Asks again every half second until this screen is the one on top, so the unlocking isn't
    // played behind another popup.
    if (VSPopUpManager::getCurrentPopUp() == this)
      unlock();
    else
      awaitUnlock();
  });
}

void SeasonPassMainScreen::unlock() {
  _manager.sounds().play(Sounds::SFX_GOLDEN_VAULT);
  _animation->setVisible(true);
  _animation->setAlpha(0);
  UiKit::tweens().tween(*_animation, 0.5).to("alpha", 1);
  UiKit::tweens()
      .tween(*_animation, UNLOCK_GOES)
      .to("alpha", 0)
      .to("scale", 0)
      .delay(UNLOCKS)
      .ease(rt::Ease::quadInOut);
  // It comes also when the stage has got another size meanwhile.
  UiKit::tweens().after(UNLOCKS + UNLOCK_GOES, *this, [this] {
    if (isClosing() || !isOpen()) return;
    _animation->setVisible(false);
    showActivated();
    updateRows();
    showButtons();
    if (_season.getAmountPayerRewardsToClaim() > 1)
      rt::make<SeasonPassStackedRewardsLayout>()->displayPopUp();
  });
}

// ---- The end

void SeasonPassMainScreen::onExpired() {
  // Set before the check, which therefore ends the visit in either case: with the farewell for a
  // completed season, otherwise by closing.
  _season.remember(&SeasonState::seasonExpired);
  verifySeasonComplete();
}

// True when there is nothing more to do here.
bool SeasonPassMainScreen::verifySeasonComplete() {
  const bool isWon = _season.verifyTimeEndedAndSeasonComplete();
  if (!isWon && !_season.state().seasonExpired) return false;
  SeasonPassTracking::track(_season, SeasonPassTracking::SEASON_END);
  if (isWon)
    sayFarewell();
  else
    closePopUp();
  return true;
}

void SeasonPassMainScreen::sayFarewell() {
  say({"season_outro_1", "", [this] {
         say({"season_outro_2", "", [this] {
                _season.remember(&SeasonState::outroShown);
                // onClosed reads this, so it must be set before closePopUp. outroShown is kept
                // only after the second tap; whoever leaves earlier hasn't seen the end.
                _leadsToFanfare = !_season.state().completedShown;
                _manager.hideBadge();
                closePopUp([&manager = _manager] { manager.showCompletedPopup(); });
              }});
       }});
}

// ---- Belisande

void SeasonPassMainScreen::say(Speech speech) {
  _speechNow = std::move(speech);
  _belisandeTexts->setVisible(!_speechNow.key.empty());
  if (!_belisandeTexts->isVisible()) return;
  // The level that opens the season brings no stars.
  _speechText->setText(
      StringUtil::replace(TextManager().getText(_speechNow.key), {_season.seasonLevelMin() + 1}));
  // The dark lies above and below of what she speaks of. The page may still be on its way.
  const double whole = LayoutUtils::stageHeight() / pageScale(), top = -notchHeight();
  const rt::DisplayObject* spokenOf =
      _speechNow.bright.empty() ? nullptr : _layoutSprite->find(_speechNow.bright);
  // With nothing to point at, the bright part is a line at the lower edge, and the upper dark
  // covers the page. On a page of 1172 without a notch, something bright at 900 with a height of
  // 100 gets a dark of 900 above, centred at 450, and one of 172 below, centred at 1086. It lies
  // in the lower half, so the speech goes to 586 - 200 = 386.
  const rt::Rect bright = spokenOf ? spokenOf->bounds(_layoutSprite.get()) : rt::Rect{0, top + whole, 0, 0};
  const double middle = whole / 2 + top;
  _above->setHeight(bright.y - top);
  _above->setY((bright.y + top) / 2);
  const double end = bright.y + bright.height;
  _below->setHeight(std::max(0.0, top + whole - end));
  _below->setY((top + whole + end) / 2);
  const bool isBrightAbove = bright.centre().y < middle;
  _speech->setY(!spokenOf ? middle : isBrightAbove ? middle + 160 : middle - 200);
}

void SeasonPassMainScreen::onSpeech() {
  // The old speech is taken out and hidden before its follow-up runs, because that may begin a new
  // one, which would otherwise be wiped.
  const Then then = std::exchange(_speechNow, {}).then;
  say({});
  if (then) then();
}

void SeasonPassMainScreen::explain(Step wanted) {
  // Until the tutorial is completed, the first explanation takes the list back to its start, once
  // per screen.
  if (!_manager.tutorialCompleted() && !std::exchange(_wasAtStart, true)) scrollToRow(0, TO_START);
  // The manager decides which step is due. An empty one means that there is nothing to explain
  // now.
  const Step step = _manager.verifyTutorial(wanted);
  if (step.empty()) return;
  _manager.sounds().play(Sounds::TUTORIAL_INTRO_VOICE);
  _manager.sounds().play(Sounds::SOUND_POPUP_OPEN);
  if (step == SeasonPassVisualManager::STEP_142) scrollToEnd();
  const std::string_view bright = step == SeasonPassVisualManager::STEP_11   ? "_meterContainer"
                                  : step == SeasonPassVisualManager::STEP_13 ? "_foot"
                                                                             : "_activateButton";
  say({"season_" + std::string(step), bright, [this, step] {
         // STEP_141 asks for STEP_142 right after the tap. That one has scrolled to the end of the
         // list, so its tap leads back to the start and opens the offer of the pass. After other
         // steps the tap just ends the speech.
         if (step == SeasonPassVisualManager::STEP_141) explain(SeasonPassVisualManager::STEP_142);
         if (step != SeasonPassVisualManager::STEP_142) return;
         scrollToRow(0, TO_START);
         onActivate();
       }});
}

}  // namespace match
