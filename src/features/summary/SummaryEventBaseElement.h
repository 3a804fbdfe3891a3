#pragma once

#include "ui/BaseUiElement.h"

namespace match {

// What a win has moved for one feature, as a small picture below the popup that tells of the win. It begins
// with what was before.
class SummaryEventBaseElement : public BaseUiElement {
 public:
  static const rt::Class& type();
  const rt::Class& classInfo() const override { return type(); }

  // It has come on show, perhaps not for the first time.
  void startAnimation();
  // Of those that are on show by turns, so many seconds.
  virtual double showTime() const { return 2; }
  // Whether it's worth a summary alone, or only comes along with others.
  virtual bool isNews() const { return true; }

 protected:
  // Once.
  virtual void animate() {}

 private:
  bool _animated = false;
};

}  // namespace match
