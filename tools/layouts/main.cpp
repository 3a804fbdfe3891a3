// Turns the layouts of content/layouts into the documents that the game reads.

#include <cstdio>

#include "common/Bench.h"
#include "configs/text/TextBook.h"
#include "layouts/text/Document.h"

namespace {

namespace fs = workshop::fs;

// Whatever stands in quotes and begins with "_": so the game's classes write the names of their fields.
std::set<std::string> readFields(const fs::path& code) {
  std::set<std::string> fields;
  if (!fs::exists(code)) return fields;
  for (const fs::path& file : workshop::filesBelow(code, ".cpp")) {
    const std::string text = workshop::readFile(file);
    // &Me::_glow, or "_glow" where code finds it itself.
    for (const std::string_view mark : {"::_", "\"_"}) {
      for (size_t at = text.find(mark); at != std::string::npos; at = text.find(mark, at + 1)) {
        const size_t name = at + mark.size() - 1;
        fields.insert(text.substr(name, text.find_first_of("\",>;) ", name) - name));
      }
    }
  }
  return fields;
}

// Keys of texts as they are written, pictures as they were built, and fields as the code has them.
layouts::Names readNames(const fs::path& content, const fs::path& built) {
  layouts::Names names;
  names.fields = readFields(content.parent_path() / "src");
  configs::TextBook texts;
  for (const fs::path& file : workshop::filesBelow(content / "texts", ".txt")) try {
      texts.read(file, workshop::readFile(file));
    } catch (const workshop::Fault&) {
      // The configs' bench tells of it.
      return names;
    }
  names.texts.insert(texts.keys().begin(), texts.keys().end());
  names.pictures = workshop::builtPictures(built);
  return names;
}

std::string digestOf(const layouts::Names& names) {
  workshop::Digest digest;
  for (const auto* each : {&names.texts, &names.pictures, &names.fields})
    for (const std::string& name : *each) digest.add(name);
  return digest.hex();
}

}  // namespace

int main(int count, char** arguments) try {
  if (count != 3) {
    std::fprintf(stderr, "usage: layouts content/layouts build/content\n");
    return 2;
  }
  const fs::path source = arguments[1];
  const std::vector<fs::path> parts = workshop::filesBelow(source / "parts", ".txt");
  const layouts::Names names = readNames(source.parent_path(), arguments[2]);
  const std::string known = digestOf(names);
  workshop::Bench bench("layouts", arguments[2]);
  for (const fs::path& file : workshop::filesBelow(source, ".txt")) {
    if (file.parent_path() == source / "parts") continue;
    std::vector<fs::path> inputs = parts;
    inputs.push_back(file);
    bench.add(
        {file.stem().string(), inputs, known, [file, parts, &bench, &names](workshop::Outcome& outcome) {
           const layouts::Document document = layouts::build(file, parts, names);
           outcome.write(bench.output() / "layouts" / document.fileName, document.text);
         }});
  }
  return bench.run();
} catch (const std::exception& error) {
  std::fprintf(stderr, "%s\n", error.what());
  return 1;
}
