#pragma once

#include <string>

#include "runtime/controls/ScrollContainer.h"
#include "runtime/motion/Tweens.h"
#include "runtime/stage/Image.h"

namespace match {

// What several views of competitions show.
struct PVPFigures {
  // The face at an address comes when it's there; until then, and for who has none, the picture stays.
  static void showFace(rt::Image& image, const std::string& address);
  // The chest of a place; none is seen for one without.
  static void showChest(rt::Image& image, int treasureFrame);
  // Runs on the spot, from "name_0" to "name_1" and back, until it's stopped.
  static rt::Tween run(rt::Image& image, const std::string& name);
  // All ten ranks in a row, with that one lit and in sight.
  static void fillRanks(rt::ScrollContainer& strip, int rank);
};

}  // namespace match
