#pragma once

#include <set>
#include <string>

#include "common/Files.h"
#include "runtime/core/Value.h"

namespace configs {

// What a config may name. An empty set knows everything.
struct Names {
  using Set = std::set<std::string>;
  // All that the code has in quotes, and so every key that it can ask for.
  Set code;
  Set prizes, badges, products;
  Set pictures;  // in small letters

  // `built` has the pictures.
  static Names read(const workshop::fs::path& code, const workshop::fs::path& configs,
                    const workshop::fs::path& built);
};

// Throws a workshop::Fault for the first name that nobody knows: the game would pass over it without a word.
// `text` is the config as people write it.
void checkNames(const workshop::fs::path& file, const std::string& text, const Names& names);

}  // namespace configs
