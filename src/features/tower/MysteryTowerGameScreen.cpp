/*
 * Plays the climb through the tower on one screen. The tower manager holds the real state and
 * changes it as soon as a door is opened; the screen catches up through timed animations, each
 * starting the next from a callback. A picked door leads to a prize flight, the climb and the
 * landing, or to a snake and its choice. _transitionOn bars the doors meanwhile, and free() or
 * onKeepPlayingUsed() lifts it, so a branch after which play goes on must reach one of them.
 */
#include "features/tower/MysteryTowerGameScreen.h"

#include <algorithm>

#include "app/MathUtil.h"
#include "app/NotificationType.h"
#include "app/StringUtil.h"
#include "config/GameConfig.h"
#include "config/TextManager.h"
#include "features/Singleton.h"
#include "features/profile/User.h"
#include "features/tower/MysteryTowerDevHUD.h"
#include "features/tower/MysteryTowerPopups.h"
#include "features/tower/MysteryTowerPurchaseAssistant.h"
#include "features/tower/MysteryTowerSounds.h"
#include "ui/layout/LayoutUse.h"
#include "ui/popup/ClearSheet.h"
#include "ui/widgets/BaseRewardElement.h"
#include "view/ViewServices.h"

namespace match {
namespace {

using Tower = MysteryTowerManager;

// What the screen is drawn for; a longer one shows more of the tower.
constexpr double TOWER_WIDTH = 640, TOWER_HEIGHT = 960;
// In seconds. CLIMB times both the stairs and the scrolling outside, so the two views come to rest
// together.
constexpr double FLIGHT = 1.2, CLIMB = 2, STEP = 0.16;
constexpr double SMALL_MEDAL = 0.3;
// Of the medal's light, so long after it has begun to glow.
constexpr double BRIGHTEST = 1.1;
// A prize among the others.
constexpr double TILE = 0.78;
// Of the tower seen from outside, and between two prizes.
constexpr double FLOOR = 44, ROW = 117;
// So many floors above Solenne can be seen.
constexpr int AHEAD = 6;

AnimationToolkit& toolkit() {
  return *Singleton::instance().viewServices()->toolkit;
}

rt::Point middleOf(const BaseRewardElement& tile) {
  return {tile._rewardBg->x(), tile._rewardBg->y()};
}

// Starts a tile that showPool() has placed a fifth too large and lets it settle. The pivot moves
// from the corner to the middle, so the position must move along at the tile's scale: a middle at
// 50 shifts it by 0.78 * 50 = 39, and the tile stays where it was.
void welcome(BaseRewardElement& tile) {
  const rt::Point middle = middleOf(tile);
  tile.setPivot(middle.x, middle.y);
  tile.setPosition(tile.x() + TILE * middle.x, tile.y() + TILE * middle.y);
  tile.setScale(1.2 * TILE);
  UiKit::tweens().tween(tile, 0.4).to("scale", TILE).ease(rt::Ease::backOut);
}

// Out of the ground below it.
void rise(rt::DisplayObject& snake) {
  // Both are the tween's targets, so they are read before the snake is flattened. With a pivot at
  // mid-height, sinking by half the height keeps the lower edge still while it grows.
  const double size = snake.scaleY(), place = snake.y();
  snake.setY(place + snake.height() / 2);
  snake.setScaleY(0);
  UiKit::tweens().tween(snake, 0.4).to("y", place).to("scaleY", size).ease(rt::Ease::backOut);
}

}  // namespace

const rt::Class& MysteryTowerGameScreen::type() {
  using Me = MysteryTowerGameScreen;
  static const rt::Class& type =
      rt::Class::define<Me>("com.vessoria.match.ui.screen.MysteryTowerGameScreen", MysteryTowerPopup::type())
          .fields<&Me::_towerScrollContainer, &Me::_rewardPoolContainer, &Me::_poolPart, &Me::_room,
                  &Me::_doorsContainer, &Me::_loadingFloor, &Me::_solenneAnimation, &Me::_solenneSprite,
                  &Me::_lastFloor, &Me::_pomoCostumeReward, &Me::_bottomButtons, &Me::_keepPlayingPrice,
                  &Me::_exitHelp, &Me::_FTUE, &Me::_sky, &Me::_defaultBg, &Me::_goldenBg, &Me::_immunityMedal,
                  &Me::_medalGlow, &Me::_bonusDetonatorRaysPS, &Me::_whiteExplosion, &Me::_solenneSuccess,
                  &Me::_solenneSmiling, &Me::_livingSnake1, &Me::_livingSnake2, &Me::_deadSnake1,
                  &Me::_deadSnake2, &Me::_snakeRewardsTrapped1, &Me::_snakeRewardsTrapped2,
                  &Me::_handBottomButtons, &Me::_blueBgFTUE, &Me::_helpButton, &Me::_greenButton,
                  &Me::_redButton, &Me::_autoplayButton, &Me::_autoplayPlay, &Me::_autoplayPause,
                  &Me::_keepPlayingAmount, &Me::_keepPlayingFreeText, &Me::_floorTitle>();
  return type;
}
RT_CLASS(MysteryTowerGameScreen)
USES_LAYOUT(MysteryTowerGameScreen, "MysteryTowerGameScreen", "step0", "step1", "poolIsEmpty")

MysteryTowerGameScreen::MysteryTowerGameScreen() {
  // Read before the steps below are marked, so they have no part in it. It also decides in
  // showChoice() whether a snake can be passed for free.
  _showAutoplay = _tower.tutorialCompleted();
  if (!_tower.isLiteVersion()) return;
  for (const char* step : {Tower::STEP_31, Tower::STEP_32}) _tower.setStepDone(step);
}

// ---- How things stand

double MysteryTowerGameScreen::baseScale() const {
  // The smaller ratio wins, so the whole 640 by 960 layout fits. A stage of 640 by 1136 gives 1
  // and leaves 176 of height to spare; 1024 by 768 gives 0.8 and twice the width needed.
  return std::min(LayoutUtils::stageWidth() / TOWER_WIDTH, LayoutUtils::stageHeight() / TOWER_HEIGHT);
}

void MysteryTowerGameScreen::centerPopUp() {
  setScale(baseScale());
  // Half the stage's height in layout units, not half of 960: the layout's upper edge meets the
  // stage's, and the spare height lies below for fitToStage() to share out.
  setPivot(TOWER_WIDTH / 2, LayoutUtils::stageHeight() / baseScale() / 2);
  setPosition(LayoutUtils::stageWidth() / 2, LayoutUtils::stageHeight() / 2);
}

// Adds the spare room to the values the layout came with, so it runs once after each buildEvent();
// a second run would add it again. The spare height can't be negative, as baseScale() takes the
// smaller ratio.
void MysteryTowerGameScreen::fitToStage() {
  const double more = LayoutUtils::stageHeight() / baseScale() - TOWER_HEIGHT;
  const double wider = LayoutUtils::stageWidth() / baseScale() / TOWER_WIDTH;
  // The pool grows by one row of prizes at most, and half of what is left moves it down. With 176
  // to spare it gets 117 and moves by 29.5; with 100 it takes them all and stays in place.
  const double moreRows = std::min(more, ROW);
  _room->setY(_room->y() + more);
  _towerScrollContainer->setHeight(_towerScrollContainer->height() + more);
  _poolPart->setY(_poolPart->y() + (more - moreRows) / 2);
  _sky->setScaleX(_sky->scaleX() * wider);
  _sky->setScaleY(_sky->scaleY() * (TOWER_HEIGHT + more) / TOWER_HEIGHT);
  _sky->setY((TOWER_HEIGHT + more) / 2);
  for (rt::DisplayObject* box :
       {_poolPart->find("poolPanel"), static_cast<rt::DisplayObject*>(_rewardPoolContainer.get())})
    box->setHeight(box->height() + moreRows);
  for (const auto& snake : {_snakeRewardsTrapped1, _snakeRewardsTrapped2}) snake->setY(snake->y() + moreRows);
  _poolPart->find("poolIsEmpty")->setY(moreRows / 2);
  for (rt::DisplayObject* picture : _layoutSprite->findAll("wide")) picture->setScaleX(wider);
  for (const auto& picture : {_defaultBg, _goldenBg}) picture->setScaleX(wider);
  _FTUE->setY(_FTUE->y() + more / 2);
  _blueBgFTUE->setScale(2 * std::max(wider, (TOWER_HEIGHT + more) / TOWER_HEIGHT));
}

void MysteryTowerGameScreen::init(bool refresh) {
  buildEvent("MysteryTowerGameScreen", {});
  showSky();
  fitToStage();
  // The page that stood there comes again.
  const std::vector<std::string> unread = _tutorial ? _tutorial->unread() : std::vector<std::string>();
  // Unread pages count even if the tutorial is complete, so a rebuild in the middle of one doesn't
  // lose it. They had to be fetched first, since the next line replaces the old tutorial.
  const bool isTaught = !_tower.tutorialCompleted() || !unread.empty();
  _tutorial = isTaught ? rt::make<MysteryTowerTutorial>(_tower, *_FTUE, unread) : nullptr;
  if (!_tutorial) _FTUE->setVisible(false);
  dressPomo(*_pomoCostumeReward);
  listenToButtons();
  buildFloors();
  showPool(_tower.userRewardPool());
  _bottomButtons->setVisible(false);
  setAutoplay(false);
  showFloor();
  if (refresh) {
    // A rebuilt screen jumps to Solenne's floor and leaves the music alone; on the first opening
    // the scrolling waits for onDisplayPopUpTweenComplete().
    scrollToFloor(0);
  } else {
    _sounds.startMusic();
  }
  MysteryTowerPopup::init(refresh);
  if (User::current()->showDevTool()) {
    const auto tools = rt::make<MysteryTowerDevHUD>(_tower);
    tools->setPosition(TOWER_WIDTH / 2 - 60, 110);
    _layoutSprite->addChild(tools);
  }
  // Takes up the climb where the tower stands: at the top, before a snake that still waits for an
  // answer, or before doors to pick. The snake's door has to be restored, because
  // onKeepPlayingUsed() uses it as an index into _doors.
  if (_tower.isTopFloor()) return playLastScene();
  if (_tower.snakeDoor() >= 0) {
    _badDoorNumberOfDoorPicked = _tower.snakeDoor();
    return onSnake(false);
  }
  _transitionOn = true;
  if (!_tutorial) return free();
  using Steps = std::vector<std::string>;
  _tutorial->show(unread.empty() ? Steps{Tower::STEP_11, Tower::STEP_12} : unread, [this] { free(); });
}

void MysteryTowerGameScreen::onDisplayPopUpTweenComplete(const Callback& actionCallback) {
  MysteryTowerPopup::onDisplayPopUpTweenComplete(actionCallback);
  scrollToFloor(CLIMB);
}

void MysteryTowerGameScreen::listenToButtons() {
  _helpButton->on("triggered", *this, [this](rt::Event&) {
    setAutoplay(false);
    MysteryTowerPopups::showHelp();
  });
  _autoplayButton->on("triggered", *this, [this](rt::Event&) {
    setAutoplay(!_autoplayEnabled);
    verifyAutoplayActive();
  });
  _greenButton->on("triggered", *this, [this](rt::Event&) { onKeepPlayingPressed(); });
  _redButton->on("triggered", *this, [](rt::Event&) { MysteryTowerPopups::showLastChance(); });
  // Stays connected, unlike the one below, because a climb can meet more than one snake.
  _notificationDispatcher.on<&MysteryTowerGameScreen::onKeepPlayingPurchased>(
      NotificationType::MYSTERY_TOWER_KEEP_PLAYING_USED, *this);
  _notificationDispatcher.once(NotificationType::MYSTERY_TOWER_QUIT_GAME, *this,
                               [this](rt::Event&) { closePopUp(); });
}

void MysteryTowerGameScreen::buildFloors() {
  _floors.clear();
  _towerScrollContainer->setHorizontalPolicy(rt::ScrollPolicy::off);
  // Solenne's floor and the six above it must fit the visible height, 7 * 44 = 308. A lower
  // container shrinks the floors, a higher one shows more of them.
  const double size = std::min(1.0, _towerScrollContainer->height() / (FLOOR * (AHEAD + 1)));
  for (int floor = _tower.maxFloorAmount(); floor > 0; --floor) {
    _floors.push_back(rt::make<MysteryTowerFloorElement>(_tower, floor));
    _floors.back()->setScale(size);
    _floors.back()->setY(size * FLOOR * static_cast<double>(_floors.size() - 1));
    _towerScrollContainer->addChild(_floors.back());
  }
}

void MysteryTowerGameScreen::scrollToFloor(double seconds) {
  // The list runs from the top down, so this is the index of the floor six above Solenne, which
  // goes to the upper edge. Of 20 floors, with her on 3, it is 20 - 9 = 11, the entry of floor 9.
  // From floor 15 on it is negative, and the view stays as it is.
  const int floor = static_cast<int>(_floors.size()) - (_tower.currentFloor() + AHEAD);
  if (floor >= 0) _towerScrollContainer->scrollTo(0, _floors[floor]->y(), seconds);
}

void MysteryTowerGameScreen::buildDoors() {
  _doorsContainer->removeChildren(0, -1, true);
  _doors.clear();
  const int count = _tower.doorsHere();
  for (int door = 0; door < count; ++door) {
    const auto element = rt::make<MysteryTowerDoorElement>(door, [this](int picked) { onDoorPick(picked); });
    // Each door stands in the middle of its equal share of the width: three of them at about 107,
    // 320 and 533.
    element->setX(TOWER_WIDTH * (door + 0.5) / count - element->width() / 2);
    if (_tower.isBoarded(door)) element->onShowPlank();
    if (_tower.snakeDoor() == door) element->toggleOpenState(true);
    _doorsContainer->addChild(element);
    _doors.push_back(element);
  }
}

void MysteryTowerGameScreen::showPool(const rt::Value& pool) {
  _rewardPoolContainer->removeChildren(0, -1, true);
  _rewardPoolContainer->setHorizontalPolicy(rt::ScrollPolicy::off);
  int place = 0;
  for (const auto& [name, worth] : inOrder(pool)) {
    const auto tile = tileOf(name, worth);
    // flyToPool() finds the tile by this name when its prize lands.
    tile->setName(name);
    tile->setScale(TILE);
    // Three to a row: place 4 is column 1 of row 1, at 117, 117. placeInPool() has to reckon the
    // same way, or prizes would land beside their tiles.
    tile->setPosition(ROW * (place % 3), ROW * (place / 3));
    _rewardPoolContainer->addChild(tile);
    ++place;
  }
  _poolPart->find("poolIsEmpty")->setVisible(place == 0);
}

void MysteryTowerGameScreen::showFloor() {
  const bool isTop = _tower.isTopFloor();
  _floorTitle->setText(
      StringUtil::replace(TextManager().getText("misterytower_floor"), {_tower.currentFloor()}));
  _loadingFloor->setVisible(false);
  _lastFloor->setVisible(isTop);
  // The medal's floor keeps the plain background even if it counts as golden.
  const bool isGolden = _tower.isGoldenFloor() && !_tower.isImmunityFloor(_tower.currentFloor());
  _goldenBg->setVisible(isGolden);
  _defaultBg->setVisible(!isGolden);
  _doorsContainer->setVisible(!isTop);
  _solenneSprite->setVisible(!isTop);
  if (!isTop) buildDoors();
  for (const auto& snake : {_snakeRewardsTrapped1, _snakeRewardsTrapped2}) snake->setVisible(false);
  showSolenne(Mood::CALM);
  showMedal();
  showExit(_tower.canLeave());
}

// Calm and scared share one sprite and swap its texture; glad has a sprite of its own.
void MysteryTowerGameScreen::showSolenne(Mood mood) {
  _solenneSuccess->setVisible(mood == Mood::GLAD);
  _solenneSmiling->setVisible(mood != Mood::GLAD);
  dynamic_cast<rt::Image&>(*_solenneSmiling)
      .setTexture(
          _assetManager.getTexture(mood == Mood::SCARED ? "tower_solenne_scared" : "tower_solenne_smiling"));
}

// Solenne wears it.
void MysteryTowerGameScreen::showMedal() {
  // Undoes what glowAndExplode() leaves behind, a medal with alpha and scale 0 among it, and puts
  // the medal back on Solenne at its small size.
  for (const auto& light : {_medalGlow, _bonusDetonatorRaysPS, _whiteExplosion}) light->setAlpha(0);
  _immunityMedal->setVisible(_tower.hasImmunity() && !_tower.isTopFloor());
  _immunityMedal->setAlpha(1);
  _immunityMedal->setScale(SMALL_MEDAL);
  _immunityMedal->setPosition(_solenneSprite->x(), _solenneSprite->y() + 40);
}

void MysteryTowerGameScreen::showExit(bool isShown) {
  _exitButton->setVisible(isShown);
  _exitHelp->setVisible(isShown);
}

// Stays off whatever is asked if the tutorial wasn't complete when the screen was made. Even
// switching off makes the button visible below the top, so a caller that wants it hidden must hide
// it afterwards. No door is picked here; that takes verifyAutoplayActive().
void MysteryTowerGameScreen::setAutoplay(bool isOn) {
  _autoplayEnabled = isOn && _showAutoplay;
  _autoplayButton->setVisible(_showAutoplay && !_tower.isTopFloor());
  _autoplayPlay->setVisible(!_autoplayEnabled);
  _autoplayPause->setVisible(_autoplayEnabled);
}

void MysteryTowerGameScreen::later(double seconds, Call call) {
  UiKit::tweens().after(seconds, *_layoutSprite, std::move(call));
}

// ---- What happens

void MysteryTowerGameScreen::free() {
  // Here a transition ends and play goes on. Autoplay, if on, plans its next pick, which is how it
  // carries on from floor to floor.
  _transitionOn = false;
  verifyAutoplayActive();
}

void MysteryTowerGameScreen::onDoorPick(int door) {
  // Drops touches and late autoplay picks that arrive during an animation.
  if (_transitionOn || isClosing() || !_tower.canOpen(door)) return;
  _transitionOn = true;
  // Asked before openDoor(), since a prize already moves the tower on and the answer would then be
  // for the next floor.
  const bool isGolden = _tower.isGoldenFloor();
  const Tower::Opened opened = _tower.openDoor(door);
  const bool isBad = opened.found != Tower::Found::REWARD;
  MysteryTowerSounds::play(Sounds::SFX_DOOR_OPEN);
  _doors[door]->toggleOpenState(isBad);
  if (!isBad) return onReward(door, opened.reward, isGolden);
  _badDoorNumberOfDoorPicked = door;
  showSolenne(Mood::SCARED);
  showExit(false);
  later(FLIGHT, [this, opened] { onSnake(opened.found == Tower::Found::BEATEN_SNAKE); });
}

void MysteryTowerGameScreen::onReward(int door, const rt::Value& reward, bool isGolden) {
  MysteryTowerSounds::play(isGolden ? Sounds::SFX_GOLDEN_REWARD : Sounds::SFX_DOOR_REWARD);
  MysteryTowerSounds::playHappy();
  showSolenne(Mood::GLAD);
  // What the next floor gives comes when Solenne is there.
  rt::Value pool = _tower.userRewardPool().clone();
  // The tower's pool already holds the next floor's gift, so it is taken out of this copy until
  // giveFloorReward() flies it in. With 150 in the pool and a gift of 50 the player sees 100; if
  // nothing is left, an empty value takes the amount's place.
  if (const rt::Value& next = _tower.floorReward(); !next.isAbsent()) {
    const std::string& name = next["rewardName"].text();
    const double left = pool[name].number() - next["rewardAmount"].number();
    pool.set(name, left > 0 ? rt::Value(left) : rt::Value());
  }
  hop();
  flyToPool(reward, pool, _doors[door]->rewardPlace(), 1, [this] {
    MysteryTowerSounds::play(Sounds::SFX_REWARD_BOUNTY);
    climb();
  });
}

void MysteryTowerGameScreen::flyToPool(const rt::Value& reward, const rt::Value& pool, rt::Point start,
                                       double scale, Call then) {
  // A reward with a type goes to its tile whole, a plain one just as an amount.
  const bool isPlain = !reward.has("rewardType");
  const std::string& name = reward["rewardName"].text();
  const auto tile = tileOf(name, isPlain ? reward["rewardAmount"] : reward);
  const rt::Point middle = middleOf(*tile);
  tile->setPivot(middle.x, middle.y);
  const rt::Point from = _layoutSprite->globalToLocal(start), end = placeInPool(name, pool, middle);
  tile->setPosition(from.x, from.y);
  tile->setScale(0);
  toolkit().addStars(*_layoutSprite, from, 1.3 * scale);
  _layoutSprite->addChild(tile);
  UiKit::tweens().tween(*tile, 0.3).to("scale", scale).ease(rt::Ease::backOut);
  // Follows the tween above on the same scale: full size is reached after 0.3 s, and from 0.6 s to
  // 1.2 s the tile shrinks to 0.78, so it arrives as large as those in the pool.
  UiKit::tweens().tween(*tile, FLIGHT / 2).delay(FLIGHT / 2).to("scale", TILE).ease(rt::Ease::quadIn);
  UiKit::tweens()
      .tween(*tile, FLIGHT)
      .to("x", end.x)
      .to("y", end.y)
      .ease(rt::Ease::expoIn)
      .then([this, tile = tile.get(), name, pool, end, then = std::move(then)] {
        // The tile takes this call with it.
        const Call next = then;
        // The pool shows the prize only now: it is rebuilt, and its own tile takes over where the
        // flying one is removed.
        showPool(pool);
        if (auto* kept = _rewardPoolContainer->child<BaseRewardElement>(name)) welcome(*kept);
        toolkit().addStars(*_layoutSprite, end, TILE);
        tile->removeFromParent(true);
        next();
      });
}

// What lies below the edge is flown to, too, but not beyond.
rt::Point MysteryTowerGameScreen::placeInPool(const std::string& name, const rt::Value& pool,
                                              rt::Point middle) const {
  const std::vector<rt::Value::Member> all = inOrder(pool);
  const auto found =
      std::find_if(all.begin(), all.end(), [&](const auto& each) { return each.first == name; });
  // A name the pool lacks gets the place after the last. For place 4 and a middle at 50, both x
  // and y are 117 + 39 = 156, less in y what has been scrolled away.
  const int place = static_cast<int>(found - all.begin());
  const double x = ROW * (place % 3) + TILE * middle.x;
  const double y = ROW * (place / 3) + TILE * middle.y - _rewardPoolContainer->scrollY();
  return _layoutSprite->globalToLocal(
      _rewardPoolContainer->localToGlobal({x, std::clamp(y, 0.0, _rewardPoolContainer->height())}));
}

// With the medal, if she wears it.
void MysteryTowerGameScreen::hop() {
  constexpr double HEIGHT = 26, RISES = 0.14;
  for (rt::DisplayObject* each :
       {static_cast<rt::DisplayObject*>(_solenneSprite.get()), _immunityMedal.get()})
    UiKit::tweens().tween(*each, RISES).by("y", -HEIGHT).repeat(3).yoyo();
}

// Each door's resting height is read before it is lifted. They start 0.06 s apart, so the third
// waits 0.12 s and has landed after 0.48 s.
void MysteryTowerGameScreen::dropDoors() {
  constexpr double HEIGHT = 34, FALLS = 0.36, NEXT = 0.06;
  double delay = 0;
  for (const auto& door : _doors) {
    const double place = door->y();
    door->setY(place - HEIGHT);
    door->setAlpha(0);
    UiKit::tweens().tween(*door, FALLS / 3).delay(delay).to("alpha", 1);
    UiKit::tweens().tween(*door, FALLS).delay(delay).to("y", place).ease(rt::Ease::bounceOut);
    delay += NEXT;
  }
}

// The tower has been on the new floor since openDoor(), so the outside view follows at once while
// the stairs are shown inside. run() has no end of its own: land() calls showFloor(), which hides
// _loadingFloor, and the next step then stops.
void MysteryTowerGameScreen::climb() {
  showSolenne(Mood::CALM);
  _doorsContainer->setVisible(false);
  _solenneSprite->setVisible(false);
  _immunityMedal->setVisible(false);
  _autoplayButton->setVisible(false);
  _loadingFloor->setVisible(true);
  MysteryTowerSounds::play(Sounds::SFX_RUNNING_UP_STAIRS);
  for (const auto& floor : _floors) floor->onFloorChange();
  scrollToFloor(CLIMB);
  run(0);
  later(CLIMB, [this] { land(); });
}

void MysteryTowerGameScreen::run(int step) {
  if (!_loadingFloor->isVisible()) return;
  for (const int each : {0, 1}) _solenneAnimation->find(rt::join("step", each))->setVisible(step % 2 == each);
  // Step 5 gives 5 * 0.16 / 2 = 0.4 of the way, hence x 271 and y 238; odd steps are 16 higher,
  // which makes her bob.
  const double progress = step * STEP / CLIMB;
  _solenneAnimation->setPosition(TOWER_WIDTH * (0.12 + 0.76 * progress),
                                 330 - 190 * progress - (step % 2) * 16);
  later(STEP, [this, step] { run(step + 1); });
}

void MysteryTowerGameScreen::land() {
  const bool hadImmunity = _tower.hasImmunity();
  showFloor();
  // climb() hid the button but left autoplay itself as it was, so just the button has to return.
  _autoplayButton->setVisible(_showAutoplay && !_tower.isTopFloor());
  MysteryTowerSounds::play(Sounds::SFX_LANDING_ON_ROOM);
  if (_tower.isTopFloor()) return playLastScene();
  dropDoors();
  if (hadImmunity && _tower.isImmunityFloor(_tower.currentFloor())) {
    // showFloor() has put the medal on Solenne already; for the find it is moved to the middle at
    // full size, and grabMedal() brings it back to her.
    _immunityMedal->setPosition(TOWER_WIDTH / 2, 200);
    _immunityMedal->setScale(1);
    Sounds::playVO(Sounds::SOLENNE_2);
    if (!_tutorial) return grabMedal();
    return _tutorial->show({Tower::STEP_31}, [this] { grabMedal(); });
  }
  if (_tower.isGoldenFloor()) {
    MysteryTowerSounds::play(Sounds::SFX_GOLDEN_VAULT);
    MysteryTowerSounds::play(Sounds::STINGER_GOLDEN_VAULT);
    if (_tower.floorReward().isAbsent()) return free();
    if (!_tutorial) return giveFloorReward();
    const char* first = _tower.isLiteVersion() ? Tower::STEP_21Lite : Tower::STEP_21;
    return _tutorial->show({first, Tower::STEP_22}, [this] {
      // One of the two pages was shown, but both are marked, so the other isn't left open.
      for (const char* step : {Tower::STEP_21, Tower::STEP_21Lite}) _tower.setStepDone(step);
      giveFloorReward();
    });
  }
  free();
}

void MysteryTowerGameScreen::giveFloorReward() {
  const rt::Point start = _room->localToGlobal({TOWER_WIDTH / 2, 200});
  // The full pool this time, with the gift that onReward() held back.
  flyToPool(_tower.floorReward(), _tower.userRewardPool().clone(), start, 1.8, [this] {
    Sounds::playVO(Sounds::SOLENNE_2);
    free();
  });
}

// The first time Solenne speaks of it meanwhile.
void MysteryTowerGameScreen::grabMedal() {
  MysteryTowerSounds::play(Sounds::SFX_EVERLASTMEDAL_FOUND);
  MysteryTowerSounds::play(Sounds::STINGER_EVERLASTMEDAL_FOUND);
  UiKit::tweens()
      .tween(*_immunityMedal, 0.7)
      .delay(FLIGHT)
      .to("x", _solenneSprite->x())
      .to("y", _solenneSprite->y() + 40)
      .to("scale", SMALL_MEDAL)
      .ease(rt::Ease::slowMotion)
      .then([this] { endOne(); });
  // Two things must end before play goes on, in either order: the medal's flight, 1.2 s of waiting
  // and 0.7 s of moving, and the page. Without a tutorial the second ends right here, and the
  // flight alone decides.
  _goingOn = 2;
  if (!_tutorial) return endOne();
  _tutorial->show({Tower::STEP_32}, [this] { endOne(); });
}

void MysteryTowerGameScreen::endOne() {
  if (--_goingOn == 0) free();
}

// ---- The snake

void MysteryTowerGameScreen::onSnake(bool isBeaten) {
  _transitionOn = true;
  setAutoplay(false);
  // Must come after setAutoplay(), which may have made the button visible again.
  _autoplayButton->setVisible(false);
  showExit(false);
  showSolenne(Mood::SCARED);
  for (const auto& snake : {_snakeRewardsTrapped1, _snakeRewardsTrapped2}) {
    snake->setVisible(true);
    rise(*snake);
  }
  MysteryTowerSounds::play(Sounds::SFX_SNAKE_APPEARS);
  if (!isBeaten) {
    MysteryTowerSounds::play(Sounds::STINGER_SNAKE_APPEAR);
    Sounds::playVO(Sounds::VO_VLR_SOLENNE_SCARED_BY_SNAKE_REACT_10, 0.3, false);
    if (!_tutorial) return showChoice();
    return _tutorial->show({Tower::STEP_41}, [this] { showChoice(); });
  }
  // The door answers with a point on the stage, while the medal moves in the room's coordinates.
  const rt::Point snake = _room->globalToLocal(_doors[_badDoorNumberOfDoorPicked]->snakePlace());
  _immunityMedal->setVisible(true);
  UiKit::tweens()
      .tween(*_immunityMedal, 0.7)
      .to("x", snake.x)
      .to("y", snake.y)
      .to("scale", 1)
      .ease(rt::Ease::quintIn)
      .then([this] {
        glowAndExplode([this] { onKeepPlayingUsed(); });
        // The beaten snake replaces the living one when the white flash is at its brightest and
        // covers the change.
        later(BRIGHTEST, [this] {
          _doors[_badDoorNumberOfDoorPicked]->beatSnake();
          showSolenne(Mood::GLAD);
        });
      });
}

void MysteryTowerGameScreen::showChoice() {
  // Free only if the tutorial wasn't complete when the screen was made and STEP_42 isn't done.
  // onKeepPlayingPressed() has to test the same, or an offer shown as free would go to the shop.
  const bool isFree = !_showAutoplay && !_tower.isStepDone(Tower::STEP_42);
  _bottomButtons->setVisible(true);
  _handBottomButtons->setVisible(isFree);
  _keepPlayingFreeText->setVisible(isFree);
  _keepPlayingPrice->setVisible(!isFree);
  _redButton->setVisible(!isFree);
  _keepPlayingAmount->setText(std::to_string(_shop.obtainKeepPlayingValue()));
  ClearSheet::cover(*_bottomButtons->parent(), _bottomButtons->bounds());
}

void MysteryTowerGameScreen::onKeepPlayingPressed() {
  if (_showAutoplay || _tower.isStepDone(Tower::STEP_42)) return _shop.buyKeepPlaying();
  // Both steps are marked before play goes on, so the next snake has its price.
  _tower.setStepDone(Tower::STEP_41);
  _tower.setStepDone(Tower::STEP_42);
  _tower.playOnForFree();
}

void MysteryTowerGameScreen::onKeepPlayingPurchased() {
  _sounds.stopMusic();
  _sounds.startMusic();
  onKeepPlayingUsed();
}

// The medal's way past a snake and the answer to the choice meet here. _badDoorNumberOfDoorPicked
// must be set by then. The lock is lifted without free(), because autoplay is switched off and the
// next pick is the player's; setAutoplay() also brings back the button that onSnake() hid.
void MysteryTowerGameScreen::onKeepPlayingUsed() {
  _doors[_badDoorNumberOfDoorPicked]->nailUp();
  showSolenne(Mood::CALM);
  for (const Sounds::Key key : {Sounds::SFX_SNAKE_FLEES, Sounds::SFX_DOOR_CLOSE, Sounds::SFX_SNAKE_BOARDS})
    MysteryTowerSounds::play(key);
  _bottomButtons->setVisible(false);
  for (const auto& snake : {_snakeRewardsTrapped1, _snakeRewardsTrapped2}) snake->setVisible(false);
  showMedal();
  showExit(true);
  setAutoplay(false);
  _transitionOn = false;
}

void MysteryTowerGameScreen::verifyAutoplayActive() {
  if (!_autoplayEnabled) return;
  std::vector<int> doors;
  for (int door = 0; door < static_cast<int>(_doors.size()); ++door)
    if (door != _badDoorNumberOfDoorPicked && _tower.canOpen(door)) doors.push_back(door);
  if (doors.empty()) return;
  // onDoorPick() checks again after the wait, so this pick comes to nothing if the player has
  // opened a door meanwhile.
  later(0.3, [this, door = MathUtil::randomSelect(doors)] { onDoorPick(door); });
}

// Takes 1.9 s. The rays and the glow come up from 0.2 s and 0.3 s and fade from 1.1 s and 1.2 s;
// the flash peaks at 1.1 s, as BRIGHTEST says, and is gone at 1.7 s. The medal shrinks away last,
// and its end calls then, so a change of these times must keep it the last.
void MysteryTowerGameScreen::glowAndExplode(Call then) {
  MysteryTowerSounds::play(Sounds::SFX_EVERLASTMEDAL_USED);
  for (const auto& light : {_bonusDetonatorRaysPS, _medalGlow, _whiteExplosion})
    light->setPosition(_immunityMedal->x(), _immunityMedal->y());
  const auto shine = [](rt::DisplayObject& light, double delay, double scale) {
    light.setScale(0.2);
    UiKit::tweens().tween(light, 0.5).delay(delay).to("alpha", 1).to("scale", scale);
    UiKit::tweens().tween(light, 0.4).delay(delay + 0.9).to("alpha", 0).to("scale", 0);
  };
  shine(*_bonusDetonatorRaysPS, 0.2, 1.6);
  shine(*_medalGlow, 0.3, 2.4);
  UiKit::tweens().tween(*_bonusDetonatorRaysPS, 1.9).to("rotation", 6);
  _whiteExplosion->setScale(7);
  UiKit::tweens().tween(*_whiteExplosion, 0.6).delay(0.5).to("alpha", 0.9);
  UiKit::tweens().tween(*_whiteExplosion, 0.5).delay(1.2).to("alpha", 0);
  UiKit::tweens().tween(*_immunityMedal, 1).to("scale", 1.2);
  UiKit::tweens().tween(*_immunityMedal, 0.5).delay(1.4).to("alpha", 0).to("scale", 0).then(std::move(then));
}

// ---- The top, and the end

void MysteryTowerGameScreen::playLastScene() {
  // Not lifted again in this scene, which runs by itself to the success popup.
  _transitionOn = true;
  setAutoplay(false);
  const auto showSnakes = [this](bool isAlive) {
    for (const auto& snake : {_livingSnake1, _livingSnake2}) snake->setVisible(isAlive);
    for (const auto& snake : {_deadSnake1, _deadSnake2}) snake->setVisible(!isAlive);
  };
  showSnakes(true);
  MysteryTowerSounds::play(Sounds::STINGER_GOLDEN_VAULT);
  MysteryTowerSounds::play(Sounds::SFX_SNAKE_APPEARS);
  // showMedal() hides the medal at the top, so it has to be shown again here.
  _immunityMedal->setVisible(true);
  _immunityMedal->setPosition(TOWER_WIDTH / 2, 150);
  // The medal grows for 2 s first, so this falls 1.5 s into the glow, while the flash is fading.
  later(CLIMB + 1.5, [showSnakes] { showSnakes(false); });
  UiKit::tweens().tween(*_immunityMedal, CLIMB).to("scale", 1).ease(rt::Ease::slowMotion).then([this] {
    glowAndExplode([this] {
      Sounds::playVO(Sounds::SOLENNE_2);
      if (GameConfig::GENERAL_EFFECT_ENABLED)
        throwConfetti(globalToLocal(_pomoCostumeReward->localToGlobal({0, 0})), true);
      UiKit::tweens()
          .tween(*_pomoCostumeReward, 3.5)
          .to("scale", 1.2)
          .ease(rt::Ease::slowMotion)
          .then([this] { MysteryTowerPopups::showSuccess(); });
    });
  });
}

void MysteryTowerGameScreen::onExit() {
  // Refused at the top, where the last scene runs, and while a snake waits, where the red button
  // is the way out. The popup below only asks; this screen closes on MYSTERY_TOWER_QUIT_GAME.
  if (!_exitButton->isVisible() || _tower.isTopFloor() || _tower.snakeDoor() >= 0) return;
  setAutoplay(false);
  MysteryTowerPopups::showAreYouSure();
}

}  // namespace match
