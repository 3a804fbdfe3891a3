#pragma once

#include "runtime/stage/Image.h"

namespace match {

// Struts to and fro where it was put, as soon as it is on the stage.
class Chicken : public rt::Image {
 public:
  Chicken();

  // From where it stands now; nothing when it struts already.
  void animate();
  // Back where it began, and upright.
  void stop();

 private:
  void sway(double angle);
  void pace(int direction);

  bool _isAnimating = false;
  rt::Point _start;
};

}  // namespace match
