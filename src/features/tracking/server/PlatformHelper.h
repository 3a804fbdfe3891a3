#pragma once

#include <functional>
#include <string>
#include <string_view>

#include "runtime/system/System.h"

namespace match {

// How the analysts know the player and the device: what was known of both when tracking began.
class PlatformHelper : public rt::Object {
 public:
  virtual std::string_view getPlatformName() const = 0;
  // Everything that the player is known by.
  virtual rt::Value getAllUserId() const = 0;
  virtual std::string getUserId() const = 0;
  // "&key=value" of each fact.
  virtual std::string getQueryString() const = 0;
  virtual rt::Value getAllAtributes() const = 0;
  // A payment, where the store doesn't report it itself.
  virtual void recordTransaction(const std::string& /*productId*/, const rt::Value& /*payment*/) {}
  // Where the player came from.
  virtual std::string getSource() const = 0;
  // The first id that this device has had.
  virtual std::string getRealUserId() = 0;
};

struct PlatformHelperFactory {
  using Recorder = std::function<void(const std::string& productId, const rt::Value& payment)>;
  // `values` are TrackingConfig's `initData`; an error names what is missing there.
  static rt::Ref<PlatformHelper> getPlatformHelper(const rt::Value& values, rt::System& system,
                                                   Recorder recorder);
};

}  // namespace match
