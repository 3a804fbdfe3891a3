#pragma once

#include <cstdint>

namespace match {

// What a piece can show while the turn waits.
enum class AnimationType : uint8_t {
  NONE,
  POSITION,
  SHRINK,
  ALPHA,
  BREAK_MODIFIER,
  BOUNCE,
  CHANGE_COLOR,
  FADE_IN_SPAWN,
  FLYER_SPAWN,
  HIGHLIGHT_WIGGLE,
  HOLD_BOARD,
  KEY_FLY,
  MOVE_TO,
  POWERUP,
  ROTATE,
  SNAKE_EGG_SPAWN,
  SPAWN,
  SPIN_DISAPPEAR,
  TELEPORT,
  TELEPORT_IN,
  WIGGLE,
  // These have no routine of their own: the request brings its play.
  DEFAULT,
  SHINE,
  POST_BOOST,
  POPSICLE
};

}  // namespace match
