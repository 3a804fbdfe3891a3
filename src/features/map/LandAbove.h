#pragma once

#include "ui/BaseUiElement.h"

namespace match {

// What stands above the last land of the map in place of the post, as wide as a land. The companion stands
// there too, and the next level begins there.
class LandAbove : public BaseUiElement {
 public:
  // By which the map finds the one that there is.
  static constexpr std::string_view CLASS_NAME = "EndOfContentLand";

  virtual double landHeight() const = 0;
  // Where it stands, in the land's own units.
  virtual rt::Point companionPlace() const = 0;
  virtual rt::Point nextLevelOnStage() const = 0;
  // The next level offers itself when nobody else has anything to say.
  virtual bool offersLevel() const = 0;
};

}  // namespace match
