#pragma once

#include <array>
#include <string>
#include <vector>

#include "runtime/effects/ParticleSystem.h"
#include "runtime/stage/Image.h"
#include "ui/BaseUiElement.h"

namespace match {

// An arch that fills from left to right as the score grows, with a star at each of the level's star scores.
// A star that is reached bursts, once, and the level's friend cheers.
class ScoreMeter : public BaseUiElement {
 public:
  // It is full at `end`. The rotations are those of the fill when it is empty and full. The kind of game says
  // who cheers.
  ScoreMeter(double start, double end, double rotationStart, double rotationEnd, const rt::Value& scores,
             int score, std::string gameType = {});
  static const rt::Class& type();
  const rt::Class& classInfo() const override { return type(); }

  // Moves the fill, and lets the stars burst that the value has reached.
  void update(int value);
  // The same at once and in silence.
  void reset(int value);

 private:
  static constexpr int STARS = 3;

  void init(int score);
  double radians(double value) const;
  rt::Point positionOnArc(double value) const;
  void positionStar(int star);
  void explode(int star);
  void onSparksComplete(rt::Event& event);

  double _end, _rotationStart, _rotationEnd;
  std::vector<int> _scores;
  int _lastScore;
  std::string _gameType;
  rt::Ref<rt::Container> _meter;
  rt::Ref<rt::Image> _mask;
  std::array<rt::Ref<rt::Image>, STARS> _stars;
  std::array<bool, STARS> _explodedStars{};
};

}  // namespace match
