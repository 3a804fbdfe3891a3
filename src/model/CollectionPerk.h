#pragma once

#include <string_view>

#include "config/MatchColors.h"

namespace match {

// A costume's gift for colours collected: the rules charge it with every plain piece that breaks while the
// level is still far from won.
class CollectionPerk {
 public:
  virtual ~CollectionPerk() = default;
  // What the app hears when the perk begins to collect.
  virtual std::string_view updateEvent() const = 0;
  virtual int charges() const = 0;
  virtual bool isActive() const = 0;
  virtual void setActive(bool active) = 0;
  virtual void addColorToTable(MatchColor color) = 0;
  // Specials that a full table brings.
  virtual int jumps() const = 0;
};

}  // namespace match
