#pragma once

#include "ui/BaseUiElement.h"

namespace match {

// What a popup around a level is about; the panel of friends lies below it. The popup makes a new one for
// each showing.
class INextToHighScore : public BaseUiElement {
 public:
  // `refresh` when the stage has got another size: everything is as it was.
  virtual void init(bool refresh = false) = 0;
};

}  // namespace match
