#pragma once

#include <map>
#include <string>
#include <string_view>
#include <vector>

#include "common/Files.h"

namespace configs {

// The game's texts as people write them, one block a text; content/texts/README.md shows the form.
class TextBook {
 public:
  // Adds a file's texts. Throws a workshop::Fault for the first thing that is wrong.
  void read(const workshop::fs::path& file, std::string_view text);

  bool has(const std::string& key) const { return _places.contains(key); }
  const std::vector<std::string>& keys() const { return _keys; }
  // The texts of one language, in the order of the keys.
  std::vector<std::string> texts(std::string_view locale) const;
  // Throws a workshop::Fault for a text that code asks for by its whole name, and that isn't here. Others are
  // put together as the game runs.
  void checkCode(const workshop::fs::path& file, std::string_view code) const;

 private:
  using Block = std::map<std::string, std::string, std::less<>>;

  void finish(const workshop::fs::path& file, int line) const;

  std::vector<std::string> _keys;
  std::vector<Block> _blocks;
  std::map<std::string, size_t> _places;
};

}  // namespace configs
