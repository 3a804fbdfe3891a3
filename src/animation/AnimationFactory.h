#pragma once

#include <string>
#include <vector>

#include "animation/AnimationToolkit.h"

namespace match {

// Ready-made motions. A screen or a board sprite hands over the parts of its picture that are to move; it
// gets the name under which the toolkit keeps the timelines, and ends them by that name. What lacks a part
// that it needs is left undone, and its name is empty.
class AnimationFactory : public rt::Object {
 public:
  explicit AnimationFactory(AnimationToolkit& toolkit);

 private:
  AnimationToolkit& _toolkit;
};

}  // namespace match
