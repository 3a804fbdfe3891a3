#pragma once

#include <initializer_list>
#include <map>
#include <string>
#include <string_view>

#include "runtime/system/Files.h"

namespace match {

// Files of the app that are found by their exact name without the extension, wherever they lie. The folders
// are listed once.
class EmbeddedFiles {
 public:
  EmbeddedFiles(const rt::Folder& content, std::initializer_list<std::string_view> folders)
      : content(content) {
    for (const std::string_view folder : folders) {
      for (const std::string& file : content.list(folder))
        _files[file.substr(0, file.rfind('.'))] = std::string(folder) + file;
    }
  }

  // "" when there is none.
  std::string fileOf(std::string_view name) const {
    const auto found = _files.find(name);
    return found == _files.end() ? "" : found->second;
  }

  const rt::Folder& content;

 private:
  std::map<std::string, std::string, std::less<>> _files;
};

}  // namespace match
