#pragma once

#include <filesystem>
#include <map>
#include <string>

namespace match {

// Copies what the next start would find if the game ended at this moment. While the files of a save are on
// their way to their places, a copy would be a mixture of two saves.
inline void batteryDies(const std::string& data, const std::string& copy) {
  namespace fs = std::filesystem;
  using State = std::map<fs::path, fs::file_time_type>;
  std::error_code error;
  bool isSaving = false;
  const auto state = [&] {
    State files;
    isSaving = false;
    for (const fs::directory_entry& file : fs::recursive_directory_iterator(data, error)) {
      isSaving |= file.path().extension() == ".tmp";
      files[file.path()] = file.last_write_time(error);
    }
    return files;
  };
  State before;
  do {
    do before = state();
    while (isSaving);
    fs::remove_all(copy);
    fs::copy(data, copy, fs::copy_options::recursive, error);
  } while (error || state() != before);
}

}  // namespace match
