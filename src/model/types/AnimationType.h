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

// How long each is seen where the rule doesn't say, in seconds.
constexpr double usualSeconds(AnimationType type) {
  switch (type) {
    case AnimationType::NONE:
    case AnimationType::POSITION:
      return 0;
    case AnimationType::ALPHA:
    case AnimationType::BREAK_MODIFIER:
      return 0.1;
    case AnimationType::SHRINK:
      return 0.2;
    case AnimationType::POWERUP:
      return 0.25;
    case AnimationType::TELEPORT_IN:
    case AnimationType::HOLD_BOARD:
      return 0.5;
    case AnimationType::FADE_IN_SPAWN:
    case AnimationType::FLYER_SPAWN:
    case AnimationType::MOVE_TO:
    case AnimationType::SPAWN:
      return 0.7;
    case AnimationType::CHANGE_COLOR:
    case AnimationType::KEY_FLY:
    case AnimationType::TELEPORT:
      return 1;
    case AnimationType::SNAKE_EGG_SPAWN:
      return 1.4;
    default:
      return 0.4;
  }
}

}  // namespace match
