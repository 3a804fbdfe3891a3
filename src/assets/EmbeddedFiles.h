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
  EmbeddedFiles(const rt::Folder& content, std::initializer_list<std::string_view> folders);

  // "" when there is none.
  std::string fileOf(std::string_view name) const;

  const rt::Folder& content;

 private:
  std::map<std::string, std::string, std::less<>> _files;
};

}  // namespace match
