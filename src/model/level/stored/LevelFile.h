#pragma once

#include <filesystem>
#include <vector>

#include "runtime/core/Value.h"

namespace match {

// The levels of a file that the editor has written, each of them whole and its runs of cells written out: a
// list, a single one, or a short list beside a folder of its own name that holds the rest. Throws a
// std::runtime_error that names the file and what is wrong with it, also when there is no level in it.
std::vector<rt::Value> readLevelFile(const std::filesystem::path& file);

}  // namespace match
