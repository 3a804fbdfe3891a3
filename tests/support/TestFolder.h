#pragma once

#include <unistd.h>

#include <filesystem>
#include <string>

namespace rt {

// A folder of its own for one test, gone with it.
class TestFolder {
 public:
  TestFolder() {
    std::string pattern = (std::filesystem::temp_directory_path() / "game-test-XXXXXX").string();
    if (mkdtemp(pattern.data())) _path = pattern;
  }
  ~TestFolder() {
    std::error_code error;
    if (!_path.empty()) std::filesystem::remove_all(_path, error);
  }
  const std::string& path() const { return _path; }
  std::string operator/(const std::string& name) const { return _path + '/' + name; }

 private:
  std::string _path;
};

}  // namespace rt
