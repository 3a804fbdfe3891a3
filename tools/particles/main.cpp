// Gathers the emitters of content/particles in the one file that the game reads.

#include <cstdio>
#include <cstring>

#include "common/Bench.h"
#include "particles/Preview.h"

namespace fs = workshop::fs;

// Either draws a preview sheet or hands the bench one job that writes the XML; both read the same
// sorted-out list of .txt files. A wrong call ends with 2, an exception with its message and 1.
int main(int count, char** arguments) try {
  const bool previewing = count >= 4 && std::strcmp(arguments[3], "--preview") == 0;
  if (count != 3 && !previewing) {
    std::fprintf(stderr, "usage: particles content/particles build/content [--preview [PART OF A NAME]]\n");
    return 2;
  }
  const std::vector<fs::path> files = workshop::filesBelow(arguments[1], ".txt");
  if (previewing) {
    std::vector<particles::Emitter> emitters = particles::read(files);
    // Filters after reading, so that an emitter can still copy one that is not shown. Upper and
    // lower case count here.
    if (count > 4)
      std::erase_if(emitters, [&](const auto& e) { return e.name.find(arguments[4]) == std::string::npos; });
    const fs::path picture = fs::path(arguments[2]) / "sheets" / "particles.png";
    workshop::writeFile(picture, particles::previewPicture(emitters, arguments[2]));
    std::printf("see %s, from the top down:\n", picture.c_str());
    for (const particles::Emitter& emitter : emitters) std::printf("  %s\n", emitter.name.c_str());
    return 0;
  }
  workshop::Bench bench("particles", arguments[2]);
  // The sources are read when the bench calls this, not before. The job refers to `bench` itself,
  // which lives until run() is through.
  bench.add({"megapex", files, "", [&](workshop::Outcome& outcome) {
               std::string text = "<?xml version=\"1.0\" encoding=\"UTF-8\"?>\n<top>\n";
               for (const particles::Emitter& emitter : particles::read(files)) text += emitter.xml();
               outcome.write(bench.output() / "particles" / "megapex.xml", text + "</top>\n");
             }});
  return bench.run();
} catch (const std::exception& error) {
  std::fprintf(stderr, "%s\n", error.what());
  return 1;
}
