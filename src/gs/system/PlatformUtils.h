#pragma once

#include <optional>
#include <string>
#include <string_view>

#include "runtime/core/Class.h"

namespace gs {

// What the library goes by when it tells platforms apart. Tests pretend to be another.
struct GSCapabilities {
  std::string manufacturer;
  std::string playerType;
  std::string language;
};

class PlatformUtils {
 public:
  using Name = std::string_view;
  static constexpr Name PLATFORM_IOS = "ios";
  static constexpr Name PLATFORM_ANDROID = "android";
  static constexpr Name PLATFORM_DESKTOP = "desktop";
  static constexpr Name PLATFORM_WEB = "web";

  PlatformUtils() = delete;
  static Name getPlatform();
  // All but the web, so the desktop too.
  static bool isMobile() { return getPlatform() != PLATFORM_WEB; }
  static std::string getLocale();
  // The mobile wrapper is there.
  static bool hasDeviceInfo();
  // What it says of the device; an APIError without one.
  static rt::Value getDeviceInfo();

  static inline std::optional<GSCapabilities> gsCapabilities;

 private:
  static GSCapabilities capabilities();
};

// Reaches a wrapper of a native extension by its class name, so that the library also runs where there is
// none.
class ANEHandler {
 public:
  explicit ANEHandler(std::string_view name);

  bool isAvailable() const { return _class != nullptr; }
  // A static operation of the wrapper; absent when there is none.
  rt::Value call(std::string_view name, const rt::Value::List& arguments = {}) const;
  bool callExists(std::string_view name) const { return _class && _class->hasOperation(name); }

 private:
  const rt::Class* _class;
};

}  // namespace gs
