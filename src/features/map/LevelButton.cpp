#include "features/map/LevelButton.h"

#include "animation/AnimationToolkit.h"
#include "animation/MotionSteps.h"
#include "app/NotificationType.h"
#include "app/display/DisplayUtils.h"
#include "app/display/TweenEffects.h"
#include "assets/Layouts.h"
#include "assets/Sounds.h"
#include "config/GameConfig.h"
#include "config/TimeFormat.h"
#include "features/Singleton.h"
#include "features/map/FirstTryWinButtonLayout.h"
#include "features/map/MapElement.h"
#include "features/profile/User.h"
#include "model/Board.h"
#include "runtime/motion/Timeline.h"
#include "ui/layout/LayoutUse.h"
#include "ui/layout/LayoutUtils.h"

namespace match {
namespace {

constexpr std::string_view FACE = "level_button_background", STAR = "level_button_star",
                           NUMBER = "level_button_level_holder", RING = "circleLBPS",
                           FONT = "Digits_Size42_ColorWhite_StrokeBrown_FixedWidth_Map";
constexpr double FONT_SIZE = 64;
constexpr Sounds::Key STAR_SOUNDS[] = {Sounds::SOUND_MAP_STAR1, Sounds::SOUND_MAP_STAR2,
                                       Sounds::SOUND_MAP_STAR3};

const GameQuestions& questions() {
  return Singleton::instance().questions();
}

// The sign on the face tells what has to be done in the level.
std::string_view signOf(const LevelDef& level) {
  constexpr std::pair<std::string_view, std::string_view> signs[] = {
      {"waffle", "churro"}, {"ingredient", "drop"}, {"popsicle", "corn"}};
  const std::string goal = Board::getRealGameType(&level);
  for (const auto& [kind, sign] : signs) {
    if (goal == kind) return sign;
  }
  return "fulfill";
}

void showTimeLeft(rt::Container& chest, int seconds) {
  if (auto* time = chest.find<rt::TextField>("chestTime"))
    time->setText(TimeFormat::formatTime(seconds, TimeFormat::HOURS, false, true));
}

}  // namespace

const rt::Class& LevelButton::type() {
  static const rt::Class& type = rt::Class::define<LevelButton>("match.LevelButton", BaseUiElement::type());
  return type;
}
RT_CLASS(LevelButton)
USES_LAYOUT(LevelButton, "LevelButtonLayout", FACE, NUMBER, "level_button_star_0", "level_button_star_1",
            "level_button_star_2")

LevelButton::LevelButton(State state, rt::Ref<LevelDef> level, int score, bool forceStars, bool hardLevel,
                         bool deleteStars, int stars)
    : _state(state),
      _level(std::move(level)),
      _score(score),
      _starCount(stars),
      _forceStars(forceStars),
      _isHard(hardLevel),
      _deleteStars(deleteStars) {}

LevelButton::~LevelButton() = default;

void LevelButton::onCreated() {
  BaseUiElement::onCreated();
  useLayout("LevelButtonLayout");
  buildStars();
  buildCompanion();
  setState(_state, _score);
  buildHardGlow();
}

// ---- What it looks like

void LevelButton::buildStars() {
  for (size_t i = 0; i < _stars.size(); ++i) {
    _stars[i] = rt::make<rt::Image>(_assetManager.getTexture(STAR));
    _stars[i]->setTouchable(false);
    LayoutUtils::initAssetWith(rt::join(STAR, "_", i), _layout.get(), *this, _stars[i]);
  }
}

void LevelButton::setState(State state, int score) {
  _state = state;
  _score = score;
  buildFace();
  if (_state != LOCKED && !_number) buildNumber();
  if (_number) _number->setVisible(_state != LOCKED);
  _companion->setVisible(_state == AVAILABLE);
  showStars();
  if (_state == FIRST_TRY_WON && !_firstTryWin) addFirstTryWin();
}

void LevelButton::buildFace() {
  // The companion's place lies below it.
  const int index = _face ? childIndex(*_face) : 1;
  if (_face) _face->removeFromParent(true);
  const State look = _state == FIRST_TRY_WON ? PLAYED : _state;
  const std::string_view hard = _isHard && GameConfig::HARD_STYLE_ENABLED ? "hard_" : "";
  _face = rt::make<VSButton>(_assetManager.getTexture(rt::join(FACE, "_", look, "_", hard, signOf(*_level))));
  _face->on<&LevelButton::onTriggered>("triggered", *this);
  _face->setScaleWhenDown(1);
  _face->setAlphaWhenDisabled(1);
  _face->setEnabled(_state != LOCKED && _state != UNPLAYABLE);
  LayoutUtils::initAssetWith(FACE, _layout.get(), *this, _face, index);
}

// It takes no touches itself, and hides most of the face.
void LevelButton::buildCompanion() {
  constexpr double COMPANION_WIDTH = 212, COMPANION_HEIGHT = 264;
  const auto figure = rt::make<rt::Quad>(COMPANION_WIDTH, COMPANION_HEIGHT);
  figure->setAlpha(0);
  _companion = rt::make<VSButton>();
  _companion->addChild(figure);
  _companion->setPosition((WIDTH - COMPANION_WIDTH) / 2, HEIGHT / 2.0 - COMPANION_HEIGHT);
  _companion->on<&LevelButton::onTriggered>("triggered", *this);
  addChildAt(_companion, 0);
}

void LevelButton::buildNumber() {
  const SubObject* place = _layout->getChildByName(NUMBER);
  _number = rt::make<rt::TextField>(place->width, place->height, std::to_string(_level->numericId),
                                    std::string(FONT), FONT_SIZE, 0xFFFFFFu);
  _number->setAutoScale(true);
  _number->setTouchable(false);
  LayoutUtils::initAssetWithRaw(place, _layout.get(), *this, _number, _chest ? childIndex(*_chest) : -1);
}

void LevelButton::showStars() {
  const bool hasStars = (_state == PLAYED || _state == UNPLAYABLE) && !_deleteStars;
  const int won = GameConfig::SCORE_REMOVAL_ENABLED ? _starCount : _level->scoreThreshold(_score);
  // Two stars are as many as were won; only the worst result can be made up for.
  const bool isForced = _forceStars && (GameConfig::SCORE_REMOVAL_ENABLED || won < 2);
  for (int i = 0; i < 3; ++i) _stars[i]->setVisible(hasStars && (i == 0 || i < won || isForced));
}

void LevelButton::buildHardGlow() {
  if (!_isHard || !GameConfig::HARD_STYLE_ENABLED) return;
  _hardGlow = rt::make<rt::MovieClip>(_assetManager.getTextures("level_button_red_pulse"), 6);
  _hardGlow->setTouchable(false);
  DisplayUtils::movePivotToCenter(*_hardGlow);
  _hardGlow->setScale(_face->scaleX());
  _hardGlow->setPosition(_face->x(), _face->y() + 0.025 * _face->height());
  addChildAt(_hardGlow, 0);
  UiKit::instance().engine.frames.add(*_hardGlow);
}

// ---- Won at the first try

void LevelButton::addFirstTryWin() {
  const bool isNew = questions().pendingSwordLevel() == _level->numericId;
  const int stars = GameConfig::SCORE_REMOVAL_ENABLED ? _starCount : _level->scoreThreshold(_score);
  _firstTryWin = rt::make<FirstTryWinButtonLayout>(
      true, isNew ? FirstTryWinButtonLayout::JUST_WON : FirstTryWinButtonLayout::WON, stars);
  addChild(_firstTryWin);
  setChildIndex(*_number, childCount() - 1);
  // Its own face lies on that of the button.
  const rt::Rect face = _firstTryWin->button().bounds(_firstTryWin.get());
  _firstTryWin->setPivot(face.centre().x, face.centre().y);
  _firstTryWin->setScale(_face->width() / face.width);
  _firstTryWin->setPosition(_face->x(), _face->y());
  rt::EventDispatcher& bus = UiKit::instance().bus;
  if (isNew) return bus.on<&LevelButton::startSword>(NotificationType::FTW_SWORD_ANIMATION_START, *this);
  bus.on<&LevelButton::startFirstTryWin>(NotificationType::MAP_READY_TWO, *this);
  bus.on<&LevelButton::startFirstTryWin>(NotificationType::MAP_RELOAD, *this);
}

void LevelButton::startFirstTryWin() {
  rt::EventDispatcher& bus = UiKit::instance().bus;
  bus.off<&LevelButton::startFirstTryWin>(NotificationType::MAP_READY_TWO, *this);
  bus.off<&LevelButton::startFirstTryWin>(NotificationType::MAP_RELOAD, *this);
  _firstTryWin->setState();
  _firstTryWin->startAnimation();
}

void LevelButton::startSword() {
  UiKit::instance().bus.off<&LevelButton::startSword>(NotificationType::FTW_SWORD_ANIMATION_START, *this);
  questions().takeSword();
  _firstTryWin->setState();
  // When it has come down. The stars appear with it, and would sound the same.
  constexpr double STRIKES = 0.5;
  Sounds::playSound(Sounds::SOUND_MAP_STAR3, STRIKES);
  _firstTryWin->startAnimation(
      [] {
        questions().swordShown();
        UiKit::instance().bus.dispatchEventWith(NotificationType::CLOSE_POPUP);
      },
      2.5);
}

// ---- Taps

bool LevelButton::takesTaps() const {
  return enabled && parentElem && parentElem->mapButtonTriggers();
}

void LevelButton::onTriggered() {
  if (!takesTaps()) return;
  User& user = *Singleton::instance().user();
  user.setCurrentLevel(level());
  rt::EventDispatcher& bus = UiKit::instance().bus;
  if (LevelDef::inGrulok())
    bus.dispatchEventWith(NotificationType::GRULOK_V2_PLAY_LEVEL, false, user.currentGame());
  bus.dispatchEventWith(NotificationType::LEVEL_BUTTON_CLICK);
  bus.dispatchEventWith(NotificationType::REQUEST_START_GAME);
  bus.dispatchEventWith(NotificationType::DISABLE_BUTTONS);
}

void LevelButton::onChestTriggered() {
  if (parentElem && parentElem->mapButtonTriggers()) questions().showChestReward(_chestTier);
}

// ---- The chest of an event

void LevelButton::addChest(int tier, int tierToUse, bool killOnPulse) {
  removeChest();
  _chestTier = tier;
  _isChestFinal = killOnPulse;
  _chest = UiKit::instance().create(Layouts::POMOS_CHARGE_CHEST_LAYOUT_NAME);
  _chest->setName(std::string(CHEST_NAME));
  _chest->setScale(2);
  addChild(_chest);
  showTimeLeft(*_chest, questions().levelProgressionTime());
  _chestTimer = UiKit::tweens().every(1, *this, [this] { countDown(); });

  auto* button = _chest->child<rt::Container>("containerButton");
  if (!button) return;
  button->on<&LevelButton::onChestTriggered>("triggered", *this);
  constexpr int kinds = 3;
  const int kind = tierToUse < 0 ? tier % kinds : tierToUse;
  for (int i = 0; i < kinds; ++i) {
    if (rt::DisplayObject* picture = button->child(rt::join("mapChest", i))) picture->setVisible(i == kind);
  }
  if (rt::DisplayObject* glow = button->child("chestPulseGlow")) {
    const double period = AnimationToolkit::chance().unit() < 0.5 ? 2.5 : 3.5;
    glow->setAlpha(0.75);
    UiKit::tweens().tween(*glow, period / 2).to("alpha", 1).ease(rt::Ease::quadInOut).repeat(-1).yoyo();
    const rt::Ref<rt::Timeline> breath = UiKit::tweens().timeline(*glow);
    MotionSteps(*breath, *glow).oscillate("scale", 0.05, period);
    breath->repeat(-1).play();
  }
  auto* costumePlace = button->child<rt::Container>("costumeContainerMobile");
  if (!costumePlace || !questions().hasCostumeInChest(tier)) return;
  const rt::Ref<rt::Container> badge = UiKit::instance().create(Layouts::MESSAGE_COSTUME_LAYOUT);
  badge->setPivotY(badge->height());
  costumePlace->addChild(badge);
}

void LevelButton::countDown() {
  const int seconds = questions().levelProgressionTime();
  if (seconds <= 0) return removeChest();
  showTimeLeft(*_chest, seconds);
}

void LevelButton::removeChest() {
  _chestTimer.kill();
  if (_chest) std::exchange(_chest, nullptr)->removeFromParent(true);
}

// ---- Motions

// It removes itself.
rt::ParticleSystem& LevelButton::burst(std::string_view emitter, std::string_view texture, int index) {
  const auto burst =
      rt::make<rt::ParticleSystem>(_assetManager.getPex(emitter), _assetManager.getTexture(texture));
  burst->setTouchable(false);
  burst->on("complete", *burst, [&burst = *burst](rt::Event&) { burst.removeFromParent(true); });
  addChildAt(burst, index);
  UiKit::instance().engine.frames.add(*burst);
  return *burst;
}

void LevelButton::animateStars(double delay) {
  constexpr double DROP = 60, SECONDS = 0.5, APART = 0.3;
  for (int i = 0; i < 3; ++i) {
    rt::Image& star = *_stars[i];
    if (!star.isVisible()) continue;
    const double size = star.scaleX(), place = star.y();
    star.setAlpha(0);
    star.setScale(0);
    star.setY(place + DROP);
    UiKit::tweens()
        .tween(star, SECONDS)
        .to("scale", size)
        .to("alpha", 1)
        .to("y", place)
        .delay(delay + APART * i)
        .ease(rt::Ease::backInOut)
        .owner(*this)
        .then([this, i] { popStar(i); });
  }
}

void LevelButton::popStar(int index) {
  Sounds::playSound(STAR_SOUNDS[index]);
  const rt::Point place{_stars[index]->x(), _stars[index]->y()};
  rt::ParticleSystem& sparks = burst("starsPopupPS", "starPopupLBPS", childCount());
  rt::ParticleSettings& settings = sparks.settings();
  settings.emissionRate = 400;
  settings.startColor = settings.endColor = {1, 1, 0, 1};
  settings.startColorVariance = settings.endColorVariance = {0.3, 0.3, 0, 0};
  sparks.start(0.04, place);
  addRing(place);
}

void LevelButton::addRing(rt::Point place) {
  const auto ring = rt::make<rt::Image>(_assetManager.getTexture(RING));
  ring->setTouchable(false);
  DisplayUtils::movePivotToCenter(*ring);
  ring->setPosition(place.x, place.y);
  ring->setScale(0);
  ring->setAlpha(0.8);
  addChild(ring);
  UiKit::tweens().tween(*ring, 0.6).to("scale", 4.8);
  UiKit::tweens().tween(*ring, 0.2).delay(0.3).to("alpha", 0);
  UiKit::tweens().after(0.6, *ring, [&ring = *ring] { ring.removeFromParent(true); });
}

void LevelButton::animateUnlock(std::function<void()> callback) {
  if (callback) _whenUnlocked = std::move(callback);
  TweenEffects::bounce(UiKit::tweens(), *this, {.time = 0.8, .strength = 0.4, .scaleFactor = scaleX()});
  Sounds::playSound(Sounds::SOUND_MAP_LEVEL_UNLOCKED);
  UiKit::tweens().after(0.5, *this, [this] {
    constexpr double SHINE = 1;
    rt::ParticleSystem& shine = burst("logoShine", "logoshineLB", 0);
    shine.setScale(3.7);
    shine.setPosition(_face->x(), _face->y());
    shine.settings().maxParticles = 500;
    shine.settings().emissionRate = 20;
    shine.settings().lifespan = {0.7, 0.1};
    shine.start(SHINE);
    // The last sparks fade while the player goes on already.
    UiKit::tweens().after(SHINE, *this, [this] { unlocked(); });
    pulseButtonStart();
  });
}

void LevelButton::unlocked() {
  if (_isChestFinal) removeChest();
  if (const auto then = std::exchange(_whenUnlocked, {})) then();
}

void LevelButton::pulseButtonStart() {
  if (_ring) return;
  _ring = rt::make<rt::Image>(_assetManager.getTexture(RING));
  _ring->setTouchable(false);
  _ring->setVisible(false);
  DisplayUtils::movePivotToCenter(*_ring);
  _ring->setPosition(_face->x(), _face->y());
  _ring->setScale(2);
  addChild(_ring);

  constexpr double REST = 1.5, GROWTH = 0.6, FADE_AT = 0.4, FADE = 0.3;
  const rt::Ref<rt::Timeline> pulse = UiKit::tweens().timeline(*_ring);
  pulse->callAt(REST, [&ring = *_ring] { ring.setVisible(true); });
  pulse->tweenAt(REST, *_ring, GROWTH).to("scale", 4);
  pulse->tweenAt(REST + FADE_AT, *_ring, FADE).to("alpha", 0);
  pulse->callAt(REST + FADE_AT + FADE, [&ring = *_ring] { ring.setVisible(false); });
  pulse->repeat(-1).play();
}

void LevelButton::onDispose() {
  removeChest();
  BaseUiElement::onDispose();
}

}  // namespace match
