#pragma once

#include <filesystem>
#include <map>
#include <memory>
#include <mutex>
#include <pugixml.hpp>
#include <string>

#include "Expression.h"

namespace art {

// The sources of all pictures: the tables and the shared folder, and every SVG file read once.
class Library {
 public:
  explicit Library(std::filesystem::path shared);

  struct File {
    std::filesystem::path path;
    std::string text;
    pugi::xml_document document;
  };

  // Throws a fault that names the line when the file isn't well formed.
  const File& open(const std::filesystem::path& path);

  // A part by its name: beside the picture that asks, in a folder "parts" there or further up, then the
  // shared ones. Empty when there is none.
  std::filesystem::path find(const std::string& part, const std::filesystem::path& asker) const;

  const Tables& tables() const { return _tables; }

  // Gradients, filters and clips that every picture may refer to.
  const std::filesystem::path& paints() const { return _paints; }

 private:
  std::filesystem::path _shared, _paints;
  Tables _tables;
  std::mutex _mutex;
  std::map<std::filesystem::path, std::unique_ptr<File>> _files;
};

// Turns a source picture into plain SVG. On top of SVG, sources know
//   {colour.light}                          an expression in any attribute or text
//   <part name="gloss" r="4"/>              another file put in here, with values of its own; what the
//   element
//                                           holds appears at that file's <slot/>
//   <let r="4"/>, <default r="4"/>          a name for a value, the second only when it has none yet
//   <repeat i="1..5"> or "red blue"         its content once for each
//   if="hits > 2"                           on any element: only then
// Names of gradients and the like are private to their file, so parts never disturb each other.
std::string draw(Library& library, const std::filesystem::path& source,
                 const std::map<std::string, std::string>& values);

}  // namespace art
