#pragma once

#include <array>
#include <map>
#include <string>
#include <vector>

#include "common/Lines.h"

namespace particles {

// A value, and how far a single particle may stray from it either way.
struct Varied {
  float value = 0;
  float vary = 0;
};

using Colour = std::array<float, 4>;  // red, green, blue, alpha from 0 to 1

// One emitter as the sources describe it. Lengths are units of the stage, y grows downward, angles are
// degrees clockwise from the right, times are seconds.
struct Emitter {
  std::string name;
  std::string texture;  // what it is usually shown with
  float play =
      0;  // how long the game usually lets it emit, 0 for as long as it is shown; only previews use it
  float rate =
      0;  // particles a second that the game asks for in place of count / life; only for previews too
  int count = 50;  // alive at a time at most
  Varied life{1, 0};
  Varied startSize{20, 0}, endSize{0, 0};
  Varied startSpin, endSpin;
  Varied speed, angle{0, 180};
  Varied pull, swirl;  // away from the middle, and around it
  float areaX = 0, areaY = 0;
  float gravityX = 0, gravityY = 0;
  Colour startColour{1, 1, 1, 1}, endColour{1, 1, 1, 0};
  Colour startVary{}, endVary{};
  bool glows = false;  // adds its light to what lies below

  // Circles the middle instead of flying off.
  bool orbits = false;
  Varied startRadius;
  float endRadius = 0;
  Varied turn;

  // The element that the game reads; its name is in lower case.
  std::string xml() const;
};

std::vector<Emitter> read(const std::vector<workshop::fs::path>& files);

}  // namespace particles
