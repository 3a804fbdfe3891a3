// Plays the recipes of content/sounds and writes each as one clip.

#include <cstdio>
#include <cstring>
#include <sstream>

#include "common/Bench.h"
#include "runtime/core/Parallel.h"
#include "sounds/synth/Meter.h"
#include "sounds/synth/Render.h"
#include "sounds/synth/SoundFile.h"

namespace fs = workshop::fs;

namespace {

// One row a clip, for whoever tunes the recipes.
void printMeasures(const sounds::Book& book, const std::string& part) {
  // The pointers lead into the book's map, which does not change while this runs. An empty part is
  // found in every name and so selects all recipes.
  std::vector<std::pair<std::string, const sounds::Recipe*>> recipes;
  for (const auto& [name, recipe] : book.recipes()) {
    if (name.find(part) != std::string::npos) recipes.emplace_back(name, &recipe);
  }
  // The list has its full size before the work is shared out, so each job writes only its own
  // element and needs no lock. Printing waits until all are measured, which keeps the rows in the
  // order of names.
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

// Rows of the game's table whose clip has no recipe: nobody would hear them, or be told. How many there are.
int tellSilentRows(const sounds::Book& book, const fs::path& table) {
  if (!fs::exists(table)) return 0;
  int silent = 0, line = 0;
  std::istringstream rows(workshop::readFile(table));
  for (std::string row; std::getline(rows, row);) {
    ++line;
    // The clip is the last quoted text that closes right before a bracket. In X(Hit, "hit") the
    // closing quote is at 11, the search back from 10 finds the opening one at 7, and the three
    // letters from 8 are the clip.
    const size_t end = row.rfind("\")");
    if (row.starts_with("#") || row.starts_with("//") || end == std::string::npos) continue;
    const size_t start = row.rfind('"', end - 1) + 1;
    const std::string clip = row.substr(start, end - start);
    if (book.recipes().contains(clip)) continue;
    std::fprintf(stderr, "%s\n", workshop::Fault(table, line, "there is no recipe \"" + clip + '"').what());
    ++silent;
  }
  return silent;
}

}  // namespace

int main(int count, char** arguments) try {
  const bool measuring = count >= 4 && std::strcmp(arguments[3], "--measure") == 0;
  if (count != 3 && !measuring) {
    std::fprintf(stderr, "usage: sounds content/sounds build/content [--measure [PART OF A NAME]]\n");
    return 2;
  }
  sounds::Book book;
  // Every file is read before any recipe is composed, because a recipe may name an instrument from
  // a later file.
  for (const fs::path& file : workshop::filesBelow(arguments[1], ".txt"))
    book.add(file, workshop::readFile(file));
  if (measuring) {
    printMeasures(book, count > 4 ? arguments[4] : "");
    return 0;
  }

  workshop::Bench bench("sounds", arguments[2]);
  for (const auto& [name, recipe] : book.recipes()) {
    // References are enough here: name and recipe lie in the book's map, and book and bench both
    // outlive the loop.
    bench.add({name, {}, book.sourceOf(recipe), [&](workshop::Outcome& outcome) {
                 const sounds::Clip clip = book.compose(recipe);
                 const sounds::Stereo sound = sounds::render(clip);
                 const std::string fault = sounds::faultOf(clip, sound);
                 // This throws before the write, so a sound with a fault leaves no new clip, and
                 // the message points to the recipe's first line.
                 if (!fault.empty()) recipe.head.fail("the sound " + fault);
                 const fs::path file = bench.output() / "sounds" / (name + ".ogg");
                 outcome.write(file, sounds::toOgg(sound, clip.music ? 0.15 : 0.25));
               }});
  }
  const fs::path table = (fs::path(arguments[1]) / "../../src/assets/Sounds.def").lexically_normal();
  const int silent = tellSilentRows(book, table);
  // The run stands on the left so that silent rows cannot keep it from happening; they only make
  // the exit code 1.
  return bench.run() != 0 || silent > 0;
} catch (const std::exception& error) {
  std::fprintf(stderr, "%s\n", error.what());
  return 1;
}
