#pragma once

#include <string>

#include "common/Lines.h"
#include "runtime/core/Value.h"

namespace levels {

// One word that reads as JSON, or else stands for itself; and the other way round.
rt::Value readValue(workshop::Line& line, const char* what);
std::string wordOf(const rt::Value& value);

// The rest of a line: its words as they stand, or a text in double quotes; and the other way round.
std::string readPhrase(workshop::Line& line);
std::string phraseOf(const std::string& text);

}  // namespace levels
