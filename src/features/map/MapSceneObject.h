#pragma once

#include <string>

#include "assets/Layout.h"

namespace match {

// Something that lives beside the road, as the layout of an episode has it: what it is, and how far from the
// button of which level it stands. Lengths and scales are those of a map 640 wide.
struct MapSceneObject {
  std::string asset;
  double x = 0, y = 0;
  int level = 0;
  bool flipped = false;
  double rotation = 0;
  double scale1 = 0, scale2 = 0;
  std::string textureName;
  int xVar = 0, yVar = 0, max = 0;
  double size = 0;
  std::string layoutName, layer, animName;
  // Of a figure with a skeleton; it stands still for so many seconds first.
  std::string skeleton, armature;
  double delay = 0;

  // From an entry such as "sceneObject_candle", whose data say the rest.
  static MapSceneObject read(const SubObject& entry);
  // From one that begins with "dragonBone", which has other keys.
  static MapSceneObject readFigure(const SubObject& entry);
};

}  // namespace match
