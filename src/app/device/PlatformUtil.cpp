/*
 * Answers which platform the game runs on, what its version is, and how the screen is shaped and
 * inset. The platform comes from the runtime's device, while versions come from the phone's own
 * record, read anew on each call.
 */
#include "app/device/PlatformUtil.h"

#include <algorithm>

#include "config/BuildConfig.h"
#include "config/GameConfig.h"
#include "config/NotchConfig.h"
#include "runtime/system/Device.h"

namespace match {
namespace {

bool isMadeBy(std::string_view maker) {
  // Without a runtime system each platform test is false, and platform() returns an empty name.
  const rt::System* system = NativePlatform::current.system;
  return system && system->device.maker().find(maker) != std::string::npos;
}

}  // namespace

bool PlatformUtil::isAndroid() {
  return isMadeBy("Android");
}

bool PlatformUtil::isAmazon() {
  return isAndroid() && GameConfig::VENDOR == VendorFlag::AMAZON;
}

bool PlatformUtil::isiOS() {
  return isMadeBy("iOS");
}

bool PlatformUtil::isiOS8() {
  const std::string version = OrvoMobile::deviceInfo()["systemVersion"].text();
  // Compares the whole part before the first dot: "8.4" matches, "18.0" doesn't.
  return isiOS() && version.substr(0, version.find('.')) == "8";
}

std::string_view PlatformUtil::platform() {
  if (isAndroid()) return isAmazon() ? AMAZON : ANDROID;
  return isiOS() ? IOS : "";
}

void PlatformUtil::updateAreaInsets() {
  // Must come before the notch adjustment, which overwrites only the top.
  safeAreaInset = OrvoMobile::safeAreaInset().value_or(SafeAreaInset());
  IOsNotchAdjustment();
}

void PlatformUtil::IOsNotchAdjustment() {
  if (!isiOS()) return;
  const std::string model = OrvoMobile::deviceInfo()["deviceModel"].text();
  const double adjustment = model.empty() ? -1 : getNotchAdjustment(model, OrvoMobile::stageSize().y);
  // A negative value means no adjustment; 0 does replace the top.
  if (adjustment >= 0) safeAreaInset.top = rt::toInt(adjustment);
}

std::string DeviceInfo::osVersion() {
  return OrvoMobile::deviceInfo()["osVersion"].text();
}

std::string DeviceInfo::androidDominateVersion() {
  std::string version = osVersion();
  // Removes the seven letters, so "android9.1" becomes "9.1" and then "9".
  if (const size_t at = version.find("android"); at != std::string::npos) version.erase(at, 7);
  return version.substr(0, version.find('.'));
}

double DeviceInfo::screenRatio() {
  const rt::Point size = OrvoMobile::stageSize();
  const double shorter = std::min(size.x, size.y);
  // Never below 1 in either orientation: 1920 by 1080 gives about 1.78. Without a stage it's 1.
  return shorter > 0 ? std::max(size.x, size.y) / shorter : 1;
}

}  // namespace match
