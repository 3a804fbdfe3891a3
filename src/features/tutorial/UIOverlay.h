#pragma once

#include <vector>

#include "runtime/stage/Container.h"

namespace match {

// A hole in the darkness, in points of the stage.
struct OverlayHole {
  enum class Shape : uint8_t {
    rectangle,
    circle,
    picture  // that of what lies below it
  };
  Shape shape = Shape::rectangle;
  rt::Rect place;
  // The player is to touch it. Through a picture touches pass in any case.
  bool isClickable = true;
  // What is to be seen through it. Only a picture can't do without.
  rt::Weak<rt::DisplayObject> target = {};

  // Also in the corners of a circle.
  bool lets(rt::Point point) const {
    return (isClickable || shape == Shape::picture) && place.contains(point);
  }
};

// Darkens a part of the stage and keeps every touch from what lies below, but for its holes. Where the player
// is to touch something, its hole shines.
//
// Only what surrounds the holes is a picture of its own, drawn when they change; all the rest is plain
// colour.
class UIOverlay : public rt::Container {
 public:
  // An alpha of 0 only holds touches.
  UIOverlay(const rt::Rect& area, double alpha, std::vector<OverlayHole> holes = {});

  const std::vector<OverlayHole>& holes() const { return _holes; }
  // Draws anew only what has changed.
  void update(const rt::Rect& area, std::vector<OverlayHole> holes);

  using DisplayObject::bounds;
  rt::Rect bounds(const rt::DisplayObject* space) const override;
  rt::DisplayObject* hitTest(rt::Point point, bool forTouch = true) override;
  void draw(rt::Painter& painter) override;

 private:
  // Holes that lie close together, and the piece of darkness around them.
  struct Window {
    rt::Rect box;
    std::vector<OverlayHole> holes;
  };

  void cut();
  void paint(const Window& window);
  void fillAround(const std::vector<Window>& windows);

  rt::Rect _area;
  const double _alpha;
  std::vector<OverlayHole> _holes;
  const rt::Ref<rt::Container> _shine;
  std::vector<rt::Vertex> _plain;  // four corners for each piece without a hole
};

}  // namespace match
