#pragma once

#include "fonts/baker/Sheet.h"

namespace fonts {

// Where each letter of a line goes, as the game sets it: left edges in pixels, and the line's length at the
// end.
std::vector<int> setLine(const Sheet& sheet, const std::u32string& text);

// A picture of the text in every sheet, one below the other, for whoever designs the lettering.
std::string samplePicture(const std::vector<Sheet>& sheets, const std::u32string& text);

}  // namespace fonts
