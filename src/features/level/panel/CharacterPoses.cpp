#include "features/level/panel/CharacterPoses.h"

#include <algorithm>
#include <array>
#include <numbers>

#include "animation/AnimationToolkit.h"
#include "config/GameConfig.h"

namespace match {
namespace {

constexpr double DEGREE = std::numbers::pi / 180;
constexpr int FRAMES_PER_PHASE = 3;  // eyes open, half closed, closed
// From here on the arm with the spoon is up.
constexpr int ARM_PHASE = 3;

struct Blink {
  int frame;
  double seconds;
};
constexpr Blink BLINKS[] = {{1, 0.08}, {2, 0.08}, {1, 0.08}, {0, 7}};

// Added to the usual scale.
struct Squash {
  double seconds, x, y;
};
constexpr Squash SQUASHES[] = {{0.2, -0.3, 0.5}, {0.1, 0.3, 0}, {0.1, -0.15, 0.25}, {0.1, 0, 0}};
constexpr size_t POSE_STEP = 2;

// One half of the swaying, in degrees and units; the other half is its mirror.
struct Sway {
  double head, body, hair, y;
};
constexpr Sway MAN{2, -1, 0, 5}, SOLENNE{2, -1, 2, -3}, PET{-2, 0, 0, 0};
constexpr double ARM_TILT = -1;

}  // namespace

struct CharacterPoses::Character {
  std::string_view id;
  double scale, excitedScale;
  rt::Point pivot;     // shares of the head
  double down, right;  // shares of the height
  Sway sway;
  bool jumpsWhole;
  bool hasPhases;
  std::array<double, MAX_PHASE + 1> shifts;  // by phase, shares of the body's width
};

const CharacterPoses::Character CharacterPoses::CHARACTERS[] = {
    {"ani_ravell", 1.2, 1.2, {0.46, 0.58}, 1 / 7.0, 0, MAN, false, true, {}},
    {"ani_dravo", 1.2, 1.2, {0.46, 0.58}, 1 / 7.0, 0, MAN, false, true, {0, 0, 0.07, 0.07, 0.07}},
    {"ani_solenne", 1.1, 1.2, {0.54, 0.56}, 1 / 10.0, 0, SOLENNE, true, true, {0, 0.1, 0.03, 0.03, 0.03}},
    {"ani_pomo", 1, 1, {0.45, 0.5}, 1 / 9.0, 1 / 20.0, PET, true, true, {}},
    {"ani_fiesta", 1.2, 1.2, {0.46, 0.58}, 1 / 7.0, 0, MAN, false, false, {}},
};

CharacterPoses::CharacterPoses(std::string_view character, int& characterPhase, const Place& place)
    : _characterPhase(characterPhase) {
  for (const Character& each : CHARACTERS) {
    if (each.id == character) _character = &each;
  }
  if (_character && GameConfig::SHOW_CHARACTER) initCharacterPoses(place);
}

rt::Ref<rt::MovieClip> CharacterPoses::makePart(std::string_view suffix) const {
  auto frames = UiKit::instance().assets.getTextures(std::string(_character->id) + std::string(suffix));
  if (frames.empty()) return nullptr;
  auto part = rt::make<rt::MovieClip>(std::move(frames), 4);
  part->setTouchable(false);
  return part;
}

void CharacterPoses::initCharacterPoses(const Place& place) {
  _head = makePart("_head");
  if (!_head) return;
  _characterPhase = std::max(_characterPhase, 0);
  place(Slot::HEAD, _head);
  const rt::Point pivot{_character->pivot.x * _head->width(), _character->pivot.y * _head->height()};

  _pixelMask = rt::make<rt::Container>();
  _pixelMask->setTouchable(false);
  _pixelMask->setMask(rt::make<rt::Image>(UiKit::instance().assets.getTexture("character_mask")));
  _body = makePart("_body");
  if (_body) _pixelMask->addChild(_body);
  place(Slot::BODY, _pixelMask);
  _hair = makePart("_hair");
  if (_hair) _pixelMask->addChildAt(_hair, 0);
  _arm = makePart("_arm");
  if (_arm) place(Slot::ARM, _arm);

  for (rt::MovieClip* part : {_head.get(), _body.get(), _hair.get(), _arm.get()}) fitPart(part, pivot);
  showPose();
  if (GameConfig::CHARACTER_BLINK_ENABLED && _character->hasPhases) blink(0);
  sway(1);
}

// The new pivot doesn't move it, the scale does.
void CharacterPoses::fitPart(rt::Image* part, rt::Point pivot) {
  if (!part) return;
  part->setPosition(part->x() + pivot.x - part->pivotX(), part->y() + pivot.y - part->pivotY());
  part->setPivot(pivot.x, pivot.y);
  const double height = part->ownHeight() * _character->scale;
  part->setPosition(part->x() + height * _character->right, part->y() + height * _character->down);
}

double CharacterPoses::recipeScale() const {
  return _characterPhase >= ARM_PHASE ? _character->excitedScale : _character->scale;
}

void CharacterPoses::advanceCharacterPose() {
  if (!_character->hasPhases) return;
  _characterPhase = std::min(_characterPhase + 1, MAX_PHASE);
  showPose();
}

void CharacterPoses::showPose() {
  _head->setCurrentFrame(_characterPhase * FRAMES_PER_PHASE);
  for (rt::MovieClip* part : {_body.get(), _hair.get()}) {
    if (part) part->setCurrentFrame(_characterPhase);
  }
  if (_arm) _arm->setVisible(_characterPhase >= ARM_PHASE);
  const double shift =
      _character->shifts[static_cast<size_t>(_characterPhase)] * _head->ownWidth() * recipeScale();
  for (rt::MovieClip* part : {_head.get(), _body.get(), _hair.get(), _arm.get()}) {
    if (!part) continue;
    part->setScale(recipeScale());
    part->setX(part->x() + shift - _shift);
  }
  _shift = shift;
}

void CharacterPoses::blink(size_t step) {
  const auto [frame, seconds] = BLINKS[step];
  _head->setCurrentFrame(_characterPhase * FRAMES_PER_PHASE + frame);
  _engine.plain.after(seconds, *this, [this, next = (step + 1) % std::size(BLINKS)] { blink(next); });
}

void CharacterPoses::sway(int direction) {
  if (!GameConfig::CHARACTER_ANIMATION_ENABLED) return;
  const auto chance = [] { return 2 * AnimationToolkit::chance().unit(); };
  const double seconds = 2 * chance() + 1;
  const auto move = [&](rt::Image* part, double degrees, double y) {
    if (part) _engine.plain.tween(*part, seconds).to("rotation", degrees * DEGREE).by("y", y).owner(*this);
  };
  const Sway& half = _character->sway;
  if (half.body != 0) move(_body.get(), direction * half.body, direction * half.y);
  move(_hair.get(), direction * half.hair, 0);
  move(_arm.get(), ARM_TILT, direction * half.y);
  move(_head.get(), direction * half.head, 0);
  _nextSway = _engine.plain.after(seconds + chance(), *this, [this, direction] { sway(-direction); });
}

void CharacterPoses::jumpAnimation() {
  if (disabled()) return;
  spinWheel();
  if (_isTweening) {
    ++_tweenQueue;
    return;
  }
  _isTweening = true;
  squash(*_head, 0);
  if (!_character->jumpsWhole) return;
  for (rt::MovieClip* part : {_hair.get(), _body.get(), _arm.get()}) {
    if (part) squash(*part, 0);
  }
}

void CharacterPoses::squash(rt::Image& part, size_t step) {
  const bool leads = &part == _head.get();
  if (step == std::size(SQUASHES)) {
    if (!leads) return;
    _isTweening = false;
    if (_tweenQueue == 0) return;
    --_tweenQueue;
    return jumpAnimation();
  }
  if (leads && step == POSE_STEP) advanceCharacterPose();
  const auto [seconds, x, y] = SQUASHES[step];
  _engine.plain.tween(part, seconds)
      .to("scaleX", recipeScale() + x)
      .to("scaleY", recipeScale() + y)
      .ease(rt::Ease::linear)
      .owner(*this)
      .then([this, &part, step] { squash(part, step + 1); });
}

// Rays that turn behind the figure.
void CharacterPoses::spinWheel() {
  if (!_pinWheel) {
    _pinWheel = rt::make<rt::Image>(UiKit::instance().assets.getTexture("pinWheel"));
    _pinWheel->setPivot(_pinWheel->ownWidth() / 2, _pinWheel->ownHeight() / 2);
    const rt::Image& window = *_pixelMask->mask();
    _pinWheel->setPosition(window.ownWidth() / 2, window.ownHeight() / 2);
    _pinWheel->setScale(2);
    _pixelMask->addChildAt(_pinWheel, 0);
  }
  _pinWheel->setAlpha(0);
  _pinWheel->setRotation(0);
  _engine.plain.tween(*_pinWheel, 0.5).to("alpha", 1);
  _engine.plain.tween(*_pinWheel, 3).to("rotation", 3);
  _engine.plain.tween(*_pinWheel, 0.5).delay(1).to("alpha", 0);
}

}  // namespace match
