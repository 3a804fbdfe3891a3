/*
 * Scales a configured fraction by the stage height; the list of general devices is asked first, so
 * a device in it never gets its specific value.
 */
#include "config/NotchConfig.h"

#include <algorithm>

#include "config/ModelManager.h"

namespace match {

double getNotchAdjustment(std::string_view device, double stageHeight) {
  const rt::Value& config = ModelManager::instance().data(ModelManager::NOTCH_CONFIG);
  const rt::Value::List& general = config["notchAdjustDevices"].items();
  if (std::find(general.begin(), general.end(), rt::Value(device)) != general.end()) {
    return config["generalNotch"].number() * stageHeight;
  }
  // Tested for absence rather than for zero: a listed 0 gives 0, not -1.
  const rt::Value& own = config["deviceSpecificNotch"][device];
  return own.isAbsent() ? -1 : own.number() * stageHeight;
}

}  // namespace match
