#pragma once

#include <string_view>

namespace match {

// How far down a device's notch reaches, in pixels of the stage, as the config "notchConfig" has it; -1 for a
// device that it doesn't name.
double getNotchAdjustment(std::string_view device, double stageHeight);

}  // namespace match
