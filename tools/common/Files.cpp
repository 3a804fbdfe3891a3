/*
 * Reads, writes and lists files for the content tools and condenses bytes into a digest. Failures
 * come as exceptions, so callers need no result checks. Bench builds on two promises kept here: a
 * written file appears under its name in one step, and the same parts in the same order give the
 * same digest.
 */
#include "common/Files.h"

#include <unistd.h>

#include <algorithm>
#include <atomic>
#include <cstdio>
#include <cstring>
#include <fstream>
#include <sstream>

#include "runtime/core/Text.h"

namespace workshop {

Fault::Fault(const fs::path& file, int line, const std::string& message)
    : std::runtime_error(file.string() + ":" + std::to_string(line) + ": " + message) {}

int lineAt(std::string_view text, std::size_t offset) {
  return 1 + static_cast<int>(std::count(text.begin(), text.begin() + std::min(offset, text.size()), '\n'));
}

std::string readFile(const fs::path& file) {
  std::ifstream in(file, std::ios::binary);
  std::ostringstream bytes;
  // Copying an empty file sets the failure bit although nothing is wrong; the peek for the end of
  // the file lets that case pass.
  if (!in || !(bytes << in.rdbuf() || in.peek() == EOF)) throw Fault(file, 1, "can't be read");
  return std::move(bytes).str();
}

void writeFile(const fs::path& file, std::string_view bytes) {
  if (file.has_parent_path()) fs::create_directories(file.parent_path());
  static std::atomic<int> count = 0;  // two threads may write the same file at once
  // Process id and counter keep the name apart from other writers. It lies in the same folder, so
  // the rename stays within one file system and replaces the old file at once.
  const fs::path fresh =
      file.string() + "." + std::to_string(getpid()) + "-" + std::to_string(++count) + ".new";
  std::ofstream out(fresh, std::ios::binary);
  out.write(bytes.data(), static_cast<std::streamsize>(bytes.size()));
  out.close();
  // Checked after closing, since buffered bytes may meet a full disk only then.
  if (!out) {
    std::error_code ignored;
    fs::remove(fresh, ignored);
    throw std::runtime_error(file.string() + ": can't be written");
  }
  fs::rename(fresh, file);
}

std::vector<fs::path> filesBelow(const fs::path& folder, std::string_view extension) {
  std::vector<fs::path> files;
  if (!fs::is_directory(folder)) return files;
  for (auto at = fs::recursive_directory_iterator(folder); at != fs::recursive_directory_iterator(); ++at) {
    const fs::path& path = at->path();
    if (path.filename().string().front() == '.') {
      // Keeps the walk out of hidden folders, such as the .cache of a Bench.
      if (at->is_directory()) at.disable_recursion_pending();
      continue;
    }
    if (at->is_regular_file() && (extension.empty() || path.extension() == extension)) files.push_back(path);
  }
  // The file system promises no order, and callers shall get the same one on every run.
  std::sort(files.begin(), files.end());
  return files;
}

std::set<std::string> builtPictures(const fs::path& built) {
  std::set<std::string> pictures;
  for (const fs::path& file : filesBelow(built / "spritesheets")) {
    // A sheet counts under its own name as well as through the pictures listed in it.
    pictures.insert(rt::lowerCase(file.stem().string()));
    if (file.extension() != ".xml") continue;
    const std::string sheet = readFile(file);
    constexpr std::string_view mark = "<SubTexture name=\"";
    for (size_t at = sheet.find(mark); at != std::string::npos; at = sheet.find(mark, at)) {
      // Moves past the mark, which yields the start of the name and keeps the next search from
      // finding the same place again.
      at += mark.size();
      pictures.insert(rt::lowerCase(sheet.substr(at, sheet.find('"', at) - at)));
    }
  }
  return pictures;
}

void Digest::mix(const void* bytes, std::size_t size) {
  // Eight bytes a step: sounds and pages are read whole on every run, so this has to be quick.
  const auto* at = static_cast<const unsigned char*>(bytes);
  for (; size >= 8; size -= 8, at += 8) {
    std::uint64_t word;
    // Copied because the bytes may lie at an address that doesn't suit a 64-bit read. Of 20 bytes,
    // two steps take 16 and the loop below takes the last 4.
    std::memcpy(&word, at, 8);
    _low = (_low ^ word) * 0x9e3779b97f4a7c15u;
    _low ^= _low >> 29;
    _high = (_high + word) * 0xd6e8feb86659fd93u;
    _high ^= _high >> 32;
  }
  for (; size > 0; --size, ++at) {
    _low = (_low ^ *at) * 0x100000001b3u;
    _high = (_high + *at) * 0xd6e8feb86659fd93u;
    _high ^= _high >> 32;
  }
}

Digest& Digest::add(std::uint64_t number) {
  mix(&number, sizeof number);
  return *this;
}

Digest& Digest::add(std::string_view bytes) {
  // The length goes in first; that is what tells "ab" + "c" from "a" + "bc".
  add(static_cast<std::uint64_t>(bytes.size()));
  mix(bytes.data(), bytes.size());
  return *this;
}

std::string Digest::hex() const {
  // Two numbers of 16 digits, leading zeros kept, and the closing zero byte.
  char text[33];
  std::snprintf(text, sizeof text, "%016llx%016llx", static_cast<unsigned long long>(_low),
                static_cast<unsigned long long>(_high));
  return text;
}

}  // namespace workshop
