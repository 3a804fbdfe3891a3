// Plays the recipes of content/sounds and writes each as one clip.

#include <cstdio>
#include <cstring>

#include "common/Bench.h"
#include "runtime/core/Parallel.h"
#include "sounds/synth/Meter.h"
#include "sounds/synth/Render.h"
#include "sounds/synth/SoundFile.h"

namespace fs = workshop::fs;

namespace {

// One row a clip, for whoever tunes the recipes.
void printMeasures(const sounds::Book& book, const std::string& part) {
  std::vector<std::pair<std::string, const sounds::Recipe*>> recipes;
  for (const auto& [name, recipe] : book.recipes()) {
    if (name.find(part) != std::string::npos) recipes.emplace_back(name, &recipe);
  }
  std::vector<sounds::Measure> measures(recipes.size());
  rt::parallel(recipes.size(), [&](std::size_t i) {
    measures[i] = sounds::measure(sounds::render(book.compose(*recipes[i].second)));
  });
  std::printf("%-40s %7s %6s %7s %6s %7s %6s %5s %5s\n", "", "seconds", "peak", "loudest", "whole", "centre",
              "sharp", "deep", "seam");
  for (std::size_t i = 0; i < recipes.size(); ++i) {
    const sounds::Measure& m = measures[i];
    std::printf("%-40s %7.2f %6.1f %7.1f %6.1f %7.0f %6.3f %5.2f %5.1f\n", recipes[i].first.c_str(),
                m.seconds, m.peak, m.loudest, m.whole, m.centre, m.sharp, m.deep, m.seam);
  }
}

}  // namespace

int main(int count, char** arguments) try {
  const bool measuring = count >= 4 && std::strcmp(arguments[3], "--measure") == 0;
  if (count != 3 && !measuring) {
    std::fprintf(stderr, "usage: sounds content/sounds build/content [--measure [PART OF A NAME]]\n");
    return 2;
  }
  sounds::Book book;
  for (const fs::path& file : workshop::filesBelow(arguments[1], ".txt"))
    book.add(file, workshop::readFile(file));
  if (measuring) {
    printMeasures(book, count > 4 ? arguments[4] : "");
    return 0;
  }

  workshop::Bench bench("sounds", arguments[2]);
  for (const auto& [name, recipe] : book.recipes()) {
    bench.add({name, {}, book.sourceOf(recipe), [&](workshop::Outcome& outcome) {
                 const sounds::Clip clip = book.compose(recipe);
                 const sounds::Stereo sound = sounds::render(clip);
                 const std::string fault = sounds::faultOf(clip, sound);
                 if (!fault.empty()) recipe.head.fail("the sound " + fault);
                 const fs::path file = bench.output() / "sounds" / (name + ".ogg");
                 outcome.write(file, sounds::toOgg(sound, clip.music ? 0.15 : 0.25));
               }});
  }
  return bench.run();
} catch (const std::exception& error) {
  std::fprintf(stderr, "%s\n", error.what());
  return 1;
}
