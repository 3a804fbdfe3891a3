#pragma once

#include <functional>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "animation/AnimationToolkit.h"
#include "features/map/LevelButton.h"
#include "ui/BaseUiElement.h"

namespace match {

// The companion on the map. It stands beside the player's level, sways and blinks, and is carried on by the
// map when a level was won; where it arrives, the next level opens. It wears the player's costume, and a hat
// for wins in a row.
class Pomo : public BaseUiElement {
 public:
  static constexpr double POMO_SCALE_FACTOR = 0.8;

  // Whose map it is for: "" the main one, else the event's, by MapElement's names.
  explicit Pomo(std::string eventPomo = {});
  static const rt::Class& type();
  const rt::Class& classInfo() const override { return type(); }

  // The figure who puts gifts on the board: "sombrero" comes in the hat for wins in a row, "chef" in its
  // costume alone.
  static rt::Ref<rt::DisplayObject> onBoard(std::string_view who);

  // Sways where it stands.
  void animate();
  // It hops along for so long, while somebody carries it over the map, and the road glitters where it lands.
  void hop(double seconds);
  // Every motion ends, a walk too, and it stands again where it began to sway.
  void stop();
  // What follows the next walk: a level to unlock, and a call once that is done.
  void registerMoveOnComplete(LevelButton* levelButton, std::function<void()> then = {});
  // The walk is over.
  void moveOnComplete();
  void sombreroUpEffect(double red, double green, double blue, double alpha, double xpos, double ypos = -20);

  bool isAnimating() const { return _isAnimating; }
  bool isSombreroAnimating() const { return _isSombreroAnimating; }
  // It is being carried.
  bool isMoving = false;

 protected:
  void onCreated() override;
  void onDispose() override;

 private:
  void showStreakHat(int tier);
  void costumeUpdate();
  void onSombreroUp();
  void leap();
  void glitter();
  void addEffect(const rt::Ref<rt::DisplayObject>& effect);

  const std::string _eventPomo;
  std::optional<rt::Point> _startPosition;
  rt::Weak<LevelButton> _levelButton;
  std::function<void()> _then;
  bool _isAnimating = false, _isSombreroAnimating = false;
  const rt::Ref<AnimationToolkit> _toolkit;
  std::vector<rt::Weak<rt::DisplayObject>> _effects;

  rt::Ref<rt::DisplayObject> _pomoSombrero1, _pomoSombrero2, _pomoSombrero3, _pomoSombreroFiesta,
      _pomoMustache, _pomoMouth, _pomoMouthSad, _pomoGlow, _pomoEyes, _pomoEyelid_0, _pomoEyelid_1;
  rt::Ref<rt::Container> _eyeGrp;
};

}  // namespace match
