#include "gs/system/PlatformUtils.h"

#include <set>

#include "gs/core/APIError.h"
#include "gs/core/Logger.h"
#include "gs/system/Runtime.h"
#include "runtime/core/Text.h"
#include "runtime/system/Device.h"

namespace gs {
namespace {

constexpr std::string_view MOBILE_WRAPPER = "com.orvo.mobile.OrvoMobile";

}  // namespace

GSCapabilities PlatformUtils::capabilities() {
  if (gsCapabilities) return *gsCapabilities;
  if (!Runtime::current) return {"", "desktop", "en"};
  const rt::Device& device = Runtime::current->system.device;
  const std::vector<std::string> languages = device.languages();
  return {device.maker(), "desktop", languages.empty() ? "en" : languages.front()};
}

PlatformUtils::Name PlatformUtils::getPlatform() {
  const GSCapabilities machine = capabilities();
  const std::string maker = rt::lowerCase(machine.manufacturer);
  if (maker.find("android") != std::string::npos) return PLATFORM_ANDROID;
  if (maker.find("ios") != std::string::npos) return PLATFORM_IOS;
  return rt::lowerCase(machine.playerType) == "desktop" ? PLATFORM_DESKTOP : PLATFORM_WEB;
}

std::string PlatformUtils::getLocale() {
  return capabilities().language;
}

bool PlatformUtils::hasDeviceInfo() {
  return ANEHandler(MOBILE_WRAPPER).isAvailable();
}

rt::Value PlatformUtils::getDeviceInfo() {
  const ANEHandler mobile(MOBILE_WRAPPER);
  if (!mobile.isAvailable()) throw APIError("OrvoMobile is not available");
  return mobile.call("deviceInfo");
}

ANEHandler::ANEHandler(std::string_view name) : _class(rt::Class::find(name)) {
  static std::set<std::string, std::less<>> missing;
  if (!_class && missing.emplace(name).second) {
    getLogger("com.orvo.gs.ANEHandler").warn("Unable to grab ANE class %s using reflection", name);
  }
}

rt::Value ANEHandler::call(std::string_view name, const rt::Value::List& arguments) const {
  return _class ? _class->run(name, arguments) : rt::Value();
}

}  // namespace gs
