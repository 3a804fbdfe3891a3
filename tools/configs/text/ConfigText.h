#pragma once

#include <string>

#include "common/Files.h"
#include "runtime/core/Value.h"

namespace configs {

// Puts blanks in the place of comments, so that what is wrong behind them keeps its line and column.
std::string withoutComments(std::string text);

// A config as people write it: JSON with // comments. Throws a workshop::Fault that says where it is wrong.
rt::Value readConfig(const workshop::fs::path& file);
rt::Value readConfig(const workshop::fs::path& file, const std::string& text);

}  // namespace configs
