#include "features/level/panel/ScoreMeter.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "assets/Sounds.h"
#include "ui/layout/LayoutUse.h"
#include "ui/layout/LayoutUtils.h"

namespace match {
namespace {

constexpr double BURST_SCALE = 0.5, BURST_TIME = 0.5, SPARK_TIME = 0.25;

// Stars that are still to be won look like wood.
constexpr uint32_t WOODEN = 0xCC96B4, GOLDEN = 0xFFFFFF;

// Who presents which kind of game, and what they say to each star.
struct Cheers {
  std::string_view gameType;
  Sounds::Key voices[3];
};
constexpr Cheers CHEERS[] = {
    {"decorating", {Sounds::RAVELL_1, Sounds::RAVELL_2, Sounds::RAVELL_3}},
    {"waffle", {Sounds::SOLENNE_1, Sounds::SOLENNE_2, Sounds::SOLENNE_3}},
    {"ingredient", {Sounds::DRAVO_1, Sounds::DRAVO_2, Sounds::DRAVO_3}},
    {"popsicle", {Sounds::POMO_GAME_1, Sounds::POMO_GAME_2, Sounds::POMO_GAME_3}},
};

}  // namespace

const rt::Class& ScoreMeter::type() {
  static const rt::Class& type =
      rt::Class::define<ScoreMeter>("match.ScoreMeter", BaseUiElement::type())
          .constructor<double, double, double, double, rt::Value, int, std::string>();
  return type;
}
RT_CLASS(ScoreMeter)
USES_LAYOUT(ScoreMeter, "GameMainScreenLayout", "ScoreMeter", "meter_element_bg", "meter_element_fill")

ScoreMeter::ScoreMeter(double /*start*/, double end, double rotationStart, double rotationEnd,
                       const rt::Value& scores, int score, std::string gameType)
    : _end(end),
      _rotationStart(rotationStart),
      _rotationEnd(rotationEnd),
      _lastScore(score),
      _gameType(std::move(gameType)) {
  for (const rt::Value& each : scores.items()) _scores.push_back(rt::toInt(rt::toNumber(each)));
  _scores.resize(STARS, _scores.empty() ? 0 : _scores.back());
  setTouchable(false);
  useLayout("GameMainScreenLayout", "ScoreMeter");
  init(score);
}

void ScoreMeter::init(int score) {
  LayoutUtils::initAsset("meter_element_bg", _layout.get(), *this);
  _mask = rt::make<rt::Image>(_assetManager.getTexture("meter_element_mask"));
  _meter = rt::make<rt::Container>();
  _meter->addChild(rt::make<rt::Image>(_assetManager.getTexture("meter_element_fill")));
  _meter->setMask(_mask);
  LayoutUtils::initAssetWith("meter_element_fill", _layout.get(), *this, _meter);
  // It turns about the middle of its lower edge, and stays where it is.
  _mask->setPivot(_mask->ownWidth() / 2, _mask->ownHeight());
  _mask->setPosition(_mask->pivotX(), _mask->pivotY());
  for (int i = 0; i < STARS; ++i) {
    const std::string name = "meter_element_star_" + std::to_string(i);
    rt::Ref<rt::Image>& star = _stars[static_cast<size_t>(i)];
    star = rt::make<rt::Image>(_assetManager.getTexture(name));
    star->setName(name);
    addChild(star);
    positionStar(i);
  }
  reset(score);
}

double ScoreMeter::radians(double value) const {
  return _end > 0 ? _rotationStart + std::clamp(value, 0.0, _end) * std::numbers::pi / _end : _rotationStart;
}

rt::Point ScoreMeter::positionOnArc(double value) const {
  const double angle = radians(value);
  return {_meter->x() - _meter->pivotX() + (std::cos(angle) + 1) / 2 * _meter->width(),
          _meter->y() - _meter->pivotY() + (std::sin(angle) + 1) * _meter->height()};
}

// Upright at the top of the arch, leaning outwards at its sides.
void ScoreMeter::positionStar(int index) {
  rt::Image& star = *_stars[static_cast<size_t>(index)];
  const int score = _scores[static_cast<size_t>(index)];
  const rt::Point place = positionOnArc(score);
  star.setPivot(star.ownWidth() / 2, 0.3 * star.ownHeight());
  star.setPosition(place.x, place.y);
  star.setRotation(std::numbers::pi / 2 + radians(score));
}

void ScoreMeter::reset(int value) {
  _lastScore = value;
  _mask->setRotation(radians(value));
  for (size_t i = 0; i < STARS; ++i) {
    _explodedStars[i] = _explodedStars[i] || value >= _scores[i];
    _stars[i]->setColor(_explodedStars[i] ? GOLDEN : WOODEN);
  }
}

void ScoreMeter::update(int value) {
  if (value == _lastScore) return;
  const bool wasFull = _lastScore >= _end;
  _lastScore = value;
  if (value > 0 && !wasFull)
    UiKit::tweens().tween(*_mask, 1).to("rotation", value < _end ? radians(value) : _rotationEnd);
  for (int i = 0; i < STARS; ++i) {
    const auto index = static_cast<size_t>(i);
    if (!_explodedStars[index] && value >= _scores[index]) explode(i);
  }
}

void ScoreMeter::explode(int index) {
  _explodedStars[static_cast<size_t>(index)] = true;
  rt::Engine& engine = UiKit::instance().engine;
  rt::Image& star = *_stars[static_cast<size_t>(index)];
  star.setColor(GOLDEN);
  engine.plain.tween(star, BURST_TIME).to("scale", 1 + BURST_SCALE);
  engine.plain.tween(star, BURST_TIME).delay(BURST_TIME).to("scale", 1);

  const auto sparks = rt::make<rt::ParticleSystem>(_assetManager.getPex("particle1PS"),
                                                   _assetManager.getTexture("texture1PS"));
  sparks->setPosition(star.x(), star.y());
  addChild(sparks);
  engine.frames.add(*sparks);
  sparks->on<&ScoreMeter::onSparksComplete>("complete", *this);
  sparks->start(SPARK_TIME);

  for (const Cheers& cheers : CHEERS) {
    if (cheers.gameType == _gameType) Sounds::playVO(cheers.voices[index]);
  }
}

void ScoreMeter::onSparksComplete(rt::Event& event) {
  if (auto* sparks = dynamic_cast<rt::ParticleSystem*>(event.target())) sparks->removeFromParent(true);
}

}  // namespace match
