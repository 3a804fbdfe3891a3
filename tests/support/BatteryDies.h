#pragma once

#include <algorithm>
#include <filesystem>
#include <string>

namespace match {

// Copies what the next start would find if the game ended at this moment. While the files of a save are on
// their way to their places, a copy would be a mixture of two saves.
inline void batteryDies(const std::string& data, const std::string& copy) {
  namespace fs = std::filesystem;
  std::error_code error;
  const auto isSaving = [&] {
    const fs::recursive_directory_iterator files(data, error);
    return std::any_of(begin(files), end(files),
                       [](const fs::directory_entry& file) { return file.path().extension() == ".tmp"; });
  };
  do {
    while (isSaving()) continue;
    fs::remove_all(copy);
    fs::copy(data, copy, fs::copy_options::recursive, error);
  } while (error);
}

}  // namespace match
