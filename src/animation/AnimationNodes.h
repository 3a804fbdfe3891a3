#pragma once

#include <functional>
#include <optional>
#include <string>

#include "runtime/core/Geometry.h"
#include "runtime/stage/Container.h"

namespace match {

// The parts of a picture that are to move, by the role that they play in it. Whoever starts a motion names
// those that it has.
struct AnimationNodes {
  using Part = rt::Ref<rt::DisplayObject>;
  using Group = rt::Ref<rt::Container>;

  Part base;        // the whole
  Part t, tX, tY;   // what is moved
  Part s, sX, sY;   // what is stretched
  Part rot;         // what is turned
  Part twitch;      // a head, an ear
  Part fade, glow;  // what fades, what glows
  Part hide;        // open eyes: gone for a blink
  Part cloth, top, bottom, wings, cupcake, icing;
  Group cycle;                // its "glow" and "sY" move one after the other
  Group random;               // its "fade" and "tY" move each in its own time
  Group sparkles;             // its "sparkle" twinkle
  Group frames, framesMatch;  // pictures that show one at a time

  // A stream of particles, and what it is made of.
  struct Flow {
    std::string emitter, texture;
    double scale = 1;
    std::optional<rt::Point> variance;
  };
  Group particleFlow;
  Flow flow;

  // When it is over.
  std::function<void()> callback;
  bool loop = false;
  // It was shown before, and is well under way.
  bool restarted = false;
  // Of several that begin one after the other, this one is so many steps late.
  int offset = 0;
};

}  // namespace match
