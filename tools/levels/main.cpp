// Turns the levels of content/levels into the files that the game reads, and takes back what the level editor
// has made.

#include <cstdio>

#include "common/Bench.h"
#include "levels/text/Source.h"
#include "model/level/stored/LevelFile.h"
#include "model/level/stored/PackedLayers.h"
#include "runtime/core/Json.h"

namespace fs = workshop::fs;

namespace {

// A folder below the output, to which addFile joins the path of each file.
constexpr const char* configs = "data/configs/LevelsConfig";

// What the map shows of a level before it is opened.
rt::Value shortForm(const rt::Value& level) {
  // The map gets only the first goal, as a list of one, and the object's type only where the goal
  // is "break_all".
  rt::Value goal = rt::Value::object({{"type", level["goals"][0]["type"]}});
  if (goal["type"].text() == "break_all") goal.set("object_type", level["goals"][0]["object_type"]);
  rt::Value form = rt::Value::object();
  for (const char* key : {"episode", "game", "numericId", "title", "scores", "pregame_boosters"}) {
    form.set(key, level[key]);
  }
  form.set("goals", rt::Value::list({goal}));
  return form;
}

// All the rest, and the numbers that say which level it is.
rt::Value fullForm(const rt::Value& level) {
  rt::Value form = rt::Value::object();
  for (const auto& [key, value] : level.members()) {
    // Only lists and objects count as empty; a 0, a false or an empty text is still written.
    const bool empty = (value.isList() || value.isObject()) && value.size() == 0;
    if (!empty && key != "title" && key != "scores" && key != "pregame_boosters") form.set(key, value);
  }
  // Set after the loop, so that the packed layers replace the plain ones that it has copied.
  form.set("layers", match::compressPieces(level["layers"], level["height"].integer()));
  return form;
}

// digits is the least width: ("LevelsConfigLev", 4, 7) gives "LevelsConfigLev0007", and a longer
// number isn't cut. The whole name must fit into 63 letters.
std::string numbered(const char* name, int digits, int number) {
  char text[64];
  std::snprintf(text, sizeof text, "%s%0*d", name, digits, number);
  return text;
}

void addFile(workshop::Bench& bench, const fs::path& file, const rt::Value& data) {
  const std::string text = rt::writeJson(rt::Value::object({{"data", data}}), 1) + "\n";
  // No input files are named; the finished text tells the bench what the job depends on. The job
  // has its own copies of file and text but only refers to bench, which must live until run is
  // done.
  bench.add({file.stem().string(), {}, text, [&bench, file, text](workshop::Outcome& outcome) {
               outcome.write(bench.output() / configs / file, text);
             }});
}

// All of them, or none when one can't be taken.
int take(const fs::path& file, const fs::path& folder) {
  levels::Source source(folder);
  std::string report;
  int faults = 0;
  for (const rt::Value& level : match::readLevelFile(file)) {
    try {
      const levels::Source::Change change = source.take(level);
      if (change == levels::Source::Change::NONE) continue;
      report += "level " + levels::nameOf(level) +
                (change == levels::Source::Change::ADDED ? " is new\n" : " has changed\n");
    } catch (const std::runtime_error& error) {
      std::fprintf(stderr, "%s: %s\n", file.c_str(), error.what());
      // Counted and not thrown on, so that one run names every level that can't be taken.
      ++faults;
    }
  }
  if (faults > 0) return 1;
  source.save();
  std::fputs(report.empty() ? "no level has changed\n" : report.c_str(), stdout);
  return 0;
}

int build(const fs::path& folder, const fs::path& output) {
  const fs::path common = folder / "legend.txt", boosters = folder / "boosters.table";
  levels::Reader reader;
  reader.read(workshop::linesOf(common, workshop::readFile(common)));

  const levels::Offers offers(workshop::linesOf(boosters, workshop::readFile(boosters)));

  // Sorted by numericId, so the lists of the episodes below come out in that order too, whatever
  // file a level stands in.
  std::map<int, rt::Value> all;
  int faults = 0;
  for (const fs::path& file : workshop::filesBelow(folder, ".txt")) {
    if (file == common) continue;
    try {
      // Each file starts from a copy of the reader that has read only legend.txt, so what one file
      // adds to it doesn't reach the next.
      levels::Reader own = reader;
      for (rt::Value level : own.read(workshop::linesOf(file, workshop::readFile(file)))) {
        offers.addTo(level);
        // Twelve zeros stand for a version that is still to be made. The stamp is taken after
        // addTo, so it is made from the level with its offers.
        if (level["version"] == "000000000000") level.set("version", levels::stampOf(level));
        // emplace keeps the level that came first and answers false for the second one. The fault
        // is caught below and counted, and the rest of this file is left out.
        if (!all.emplace(level["numericId"].integer(), level).second) {
          throw workshop::Fault(file, 1, "level " + levels::nameOf(level) + " stands in two places");
        }
      }
    } catch (const workshop::Fault& fault) {
      std::fprintf(stderr, "%s\n", fault.what());
      ++faults;
    }
  }
  // Checked before the bench is made, so a single faulty file keeps all levels from being built.
  if (faults > 0) return 1;

  workshop::Bench bench("levels", output);
  std::map<int, rt::Value> episodes;
  for (const auto& [id, level] : all) {
    addFile(bench, "LevelsConfig/" + numbered("LevelsConfigLev", 4, id) + ".json", fullForm(level));
    // The first level of an episode makes its entry in the map, and push fills it from there on.
    episodes[level["episode"].integer()].push(shortForm(level));
  }
  for (const auto& [episode, list] : episodes) {
    addFile(bench, "EpisodeConfig/" + numbered("LevelsConfigEp", 3, episode) + ".json",
            rt::Value::object({{"level", list}}));
  }
  return bench.run();
}

}  // namespace

// The exit code is 2 for a wrong call and 1 for an exception; otherwise it is what take or build
// returns.
int main(int count, char** arguments) try {
  if (count == 4 && std::string(arguments[1]) == "--take") return take(arguments[2], arguments[3]);
  if (count == 3) return build(arguments[1], arguments[2]);
  std::fputs(R"(usage: levels content/levels build/content
       levels --take EXPORT.json content/levels
)",
             stderr);
  return 2;
} catch (const std::exception& error) {
  std::fprintf(stderr, "%s\n", error.what());
  return 1;
}
