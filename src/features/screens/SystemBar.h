#pragma once

#include "app/device/PlatformUtil.h"

namespace match {

// How high the system's own bar covers the foot of the screen, on those long phones that don't say so.
inline double systemBarHeight() {
  const bool isCovered =
      DeviceInfo::androidDominateVersion() == "8" && DeviceInfo::screenRatio() > DeviceInfo::WIDE_RATIO;
  return isCovered ? 60 : 0;
}

}  // namespace match
