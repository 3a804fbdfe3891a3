/*
 * Indexes each file under its name up to the last dot, so that a lookup needs no further listing.
 */
#include "assets/EmbeddedFiles.h"

namespace match {

EmbeddedFiles::EmbeddedFiles(const rt::Folder& content, std::initializer_list<std::string_view> folders)
    : content(content) {
  // Of two files with the same name, the later folder's wins.
  for (const std::string_view folder : folders) {
    for (const std::string& file : content.list(folder))
      _files[file.substr(0, file.rfind('.'))] = std::string(folder) + file;
  }
}

std::string EmbeddedFiles::fileOf(std::string_view name) const {
  const auto found = _files.find(name);
  return found == _files.end() ? "" : found->second;
}

}  // namespace match
