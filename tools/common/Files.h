#pragma once

#include <cstdint>
#include <filesystem>
#include <set>
#include <stdexcept>
#include <string>
#include <string_view>
#include <vector>

namespace workshop {

namespace fs = std::filesystem;

// Something wrong in a source, said the way compilers say it, "file:line: message", so that editors jump
// there.
class Fault : public std::runtime_error {
 public:
  Fault(const fs::path& file, int line, const std::string& message);
};

// The line, counted from 1, that holds the byte at `offset`.
int lineAt(std::string_view text, std::size_t offset);

std::string readFile(const fs::path& file);

// Writes by way of a neighbour file, so that a reader never meets half a file; makes missing folders.
void writeFile(const fs::path& file, std::string_view bytes);

// All files below a folder in a fixed order, hidden ones left out. `extension` (".svg") picks a kind.
std::vector<fs::path> filesBelow(const fs::path& folder, std::string_view extension = {});

// The pictures that the game finds below build/content, in small letters.
std::set<std::string> builtPictures(const fs::path& built);

// A running hash of whatever decides a result. Parts are told apart: "ab" + "c" differs from "a" + "bc".
class Digest {
 public:
  Digest& add(std::string_view bytes);
  Digest& add(std::uint64_t number);
  std::string hex() const;

 private:
  void mix(const void* bytes, std::size_t size);

  std::uint64_t _low = 0xcbf29ce484222325u;
  std::uint64_t _high = 0x84222325cbf29ce4u;
};

}  // namespace workshop
