#pragma once

#include <string>
#include <string_view>

#include "gs/ops/StateManager.h"
#include "gs/persist/Persistence.h"
#include "gs/system/Environment.h"

namespace gs {

// How the player and the device are known to those who count revenue. What a device doesn't say is absent.
class PlatformHelper : public rt::Object {
 public:
  virtual std::string_view getPlatformName() const = 0;
  virtual rt::Value getAllUserId() const = 0;
  virtual rt::Value getUserId() const = 0;
  virtual std::string getQueryString() const = 0;
  virtual rt::Value getAllAtributes() const = 0;
  // Where the player came from.
  virtual rt::Value getSource() const = 0;
  // The first one that this device has had.
  virtual rt::Value getRealUserId() = 0;
  virtual bool canRecordTransaction() const { return true; }
  virtual rt::Value getAdvertisingId() const { return {}; }
};

// A browser by what it says of itself; both are "" for one that nobody knows.
struct Browser {
  explicit Browser(std::string_view userAgent);
  std::string name, version;
};

struct PlatformHelperFactory {
  static rt::Ref<PlatformHelper> getPlatformHelper(rt::Ref<DeviceOnlyPersistence> persistence,
                                                   rt::Ref<Environment> environment,
                                                   rt::Ref<StateManager> state);
};

}  // namespace gs
