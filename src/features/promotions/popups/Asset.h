#pragma once

#include "runtime/stage/Container.h"

namespace match::promotions {

// A part of a popup.
class Asset : public rt::Container {
 public:
  static constexpr std::string_view COMPLETE = "complete";

  // It has something to show before the popup acts on a click.
  virtual bool hasOutro() const { return false; }
  // Ends in a "complete".
  virtual void triggerOutro() {}
};

}  // namespace match::promotions
