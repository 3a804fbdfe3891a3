#pragma once

#include <string>
#include <vector>

#include "runtime/core/Object.h"

namespace match {

class GameObject;

// What the player sees of a tutorial, for those who only decide what comes next. Steps speak to it by
// commands; here stands what can't be said that way.
class TutorialView : public rt::Object {
 public:
  // Everything goes: the overlay, then what was told.
  virtual void reset() = 0;
  // The overlay leaves both pieces to the player.
  virtual bool canSwipeObjects(const GameObject& first, const GameObject& second) const = 0;
  // The cells, as "3_0", between which swipes pass; empty when the overlay doesn't limit them.
  virtual std::vector<std::string> openCells() const = 0;
  // Why the player can't do what the step asks for: what it points at isn't there, or something covers it.
  // Empty when all is well, and while nothing blocks touches.
  virtual std::string obstacle() const = 0;
  // Something that came later, such as a message, lies over all of it and wants an answer first.
  virtual bool isInterrupted() const = 0;
  // The step asks for nothing and lets no touch through: something is only to be seen to its end.
  virtual bool holdsTouches() const = 0;
};

}  // namespace match
