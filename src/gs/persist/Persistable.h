#pragma once

#include <cstdint>
#include <string_view>

#include "runtime/core/Value.h"

namespace gs {

// Something that wants to be kept from one run of the game to the next. It registers once with a
// `Persistence`, whole and with its defaults set, for it gets its stored state inside that call; from then on
// it asks to be persisted whenever it has changed.
class Persistable {
 public:
  virtual ~Persistable() = default;

  // Where it is kept when it registers without a key: a literal such as
  // "com.orvo.gs.state.DefaultStateManager". It names files on players' devices, so it never follows a
  // renaming.
  virtual std::string_view persistableName() const { return {}; }
  // Of the layout that `persist` writes now.
  virtual uint32_t persistableVersion() const = 0;
  // Hands back a copy of what was kept, with the version that it was written under. Not called when nothing
  // was kept or it can't be read: the defaults stay.
  virtual void recover(std::string_view key, uint32_t storedVersion, const rt::Value& blob) = 0;
  // What to keep, an object of plain data. It is copied, so it may be the very thing that is in use.
  virtual rt::Value persist(std::string_view key) = 0;
};

}  // namespace gs
