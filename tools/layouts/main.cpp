// Turns the layouts of content/layouts into the documents that the game reads.

#include <cstdio>

#include "common/Bench.h"
#include "layouts/text/Document.h"

int main(int count, char** arguments) try {
  if (count != 3) {
    std::fprintf(stderr, "usage: layouts content/layouts build/content\n");
    return 2;
  }
  namespace fs = workshop::fs;
  const fs::path source = arguments[1];
  const std::vector<fs::path> parts = workshop::filesBelow(source / "parts", ".txt");
  workshop::Bench bench("layouts", arguments[2]);
  for (const fs::path& file : workshop::filesBelow(source, ".txt")) {
    if (file.parent_path() == source / "parts") continue;
    std::vector<fs::path> inputs = parts;
    inputs.push_back(file);
    bench.add({file.stem().string(), inputs, "", [file, parts, &bench](workshop::Outcome& outcome) {
                 const layouts::Document document = layouts::build(file, parts);
                 outcome.write(bench.output() / "layouts" / document.fileName, document.text);
               }});
  }
  return bench.run();
} catch (const std::exception& error) {
  std::fprintf(stderr, "%s\n", error.what());
  return 1;
}
