#pragma once

#include <string>

namespace sounds {

// Hertz of "F#4" or "Bb2"; the A above the middle C is A4. Gives 0 for anything else.
float pitch(const std::string& name);

}  // namespace sounds
