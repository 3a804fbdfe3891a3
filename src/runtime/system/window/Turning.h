#pragma once

namespace rt {

// Whether the screen turns with the device. A screen that may not stays upright. Computers don't care.
void allowTurning(bool allowed);
bool isTurningAllowed();

}  // namespace rt
