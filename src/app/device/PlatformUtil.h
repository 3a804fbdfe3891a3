#pragma once

#include <string>
#include <string_view>

#include "app/device/OrvoMobile.h"

namespace match {

// Which platform the game runs on, and how much of the screen's edges is not to be used.
struct PlatformUtil {
  static constexpr std::string_view ANDROID = "android", IOS = "ios", AMAZON = "amazon", WEB = "facebook",
                                    DESKTOP = "desktop";

  static bool isAndroid();
  // An Android device whose game came from that store.
  static bool isAmazon();
  static bool isiOS();
  static bool isiOS8();
  // "" for what is no phone.
  static std::string_view platform();
  static bool isPhone() { return !platform().empty(); }
  static bool isHighResolution(double width, double height) { return height >= 2 * width; }

  static inline SafeAreaInset safeAreaInset;
  // Asks the device; what the config "notchConfig" says of it holds over that.
  static void updateAreaInsets();

 private:
  static void IOsNotchAdjustment();
};

// What the device says of itself.
struct DeviceInfo {
  // Longer screens than this need another layout.
  static constexpr double WIDE_RATIO = 1.9;

  // "android8.1.0"; "" when it isn't known.
  static std::string osVersion();
  // "8" of that.
  static std::string androidDominateVersion();
  // The stage's longer side through the shorter one.
  static double screenRatio();
};

// How far what stands at the top has to move down for a notch.
struct NotchUtil {
  static bool isNotchedDevice() { return OrvoMobile::safeAreaInset().has_value(); }
  static double Y_OFFSET() { return 0.8 * OrvoMobile::safeAreaInset().value_or(SafeAreaInset()).top; }
};

}  // namespace match
