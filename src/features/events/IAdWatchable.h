#pragma once

#include <string>

#include "runtime/core/Value.h"

namespace match {

// A feature that gives one more star for a video after a won level. "starFromAd" on the bus says that the
// video was seen; the feature counts both then.
class IAdWatchable {
 public:
  virtual ~IAdWatchable() = default;
  // After a win with so many stars.
  virtual bool canShowADPopup(int stars) = 0;
  // So many videos count at most.
  virtual bool canWatchAd() = 0;
  virtual std::string trackingID() const = 0;
  // "maxAds", and "currentAds" or "N/A".
  virtual rt::Value valuesForDebug() const = 0;
};

}  // namespace match
