// Draws the game's pictures: art SOURCES OUTPUT. content/art/README.md tells how pictures are written.

#include <cstdio>
#include <exception>
#include <optional>
#include <set>

#include "art/drawing/ContactSheet.h"
#include "art/drawing/Recipe.h"
#include "art/drawing/Studio.h"
#include "common/Bench.h"
#include "common/png/Png.h"
#include "runtime/core/Parallel.h"

namespace {

namespace fs = std::filesystem;

// Pictures in this folder become files of their own instead of parts of an atlas: backgrounds, loading
// screens.
constexpr const char* looseFolder = "loose";

// A file's name tells the game its scale: "-s2" a pixel a unit, "-x2" four, none two.
double pixelsPerUnit(const std::string& name) {
  // The first dash counts: "game-x2" gives 2 * 2 = 4 and "game-s2" gives 2 / 2 = 1.
  const std::size_t dash = name.find('-');
  // Without a dash, dash + 1 wraps round to 0 and passes the first test, so the second one is
  // needed.
  const char kind = dash + 1 < name.size() && dash != std::string::npos ? name[dash + 1] : '\0';
  const double number = kind == 's' || kind == 'x' ? std::atof(name.c_str() + dash + 2) : 0;
  // Also the way out for other letters after the dash and for a number that can't be read.
  if (number <= 0) return 2;
  return kind == 's' ? 2 / number : 2 * number;
}

// All pictures of a scene: those of the recipes, and each source that no recipe uses, under its own name.
std::vector<art::Order> orders(const fs::path& folder, art::Library& library, workshop::Outcome& outcome) {
  std::vector<art::Order> all;
  std::set<fs::path> used;
  // The try stands inside the loop: a recipe with a fault is reported and adds no orders, and the
  // others are still read.
  for (const fs::path& recipe : workshop::filesBelow(folder, ".recipe")) try {
      for (art::Order& order : art::readRecipe(recipe, library)) {
        used.insert(order.source);
        all.push_back(std::move(order));
      }
    } catch (const std::exception& error) {
      outcome.fault(error.what());
    }
  for (const fs::path& source : workshop::filesBelow(folder, ".svg"))
    if (!used.count(source) && source.parent_path().filename() != "parts")
      all.push_back({source.stem().string(), source, {}, source, 1});

  // Points into `all`, which must not change from here on.
  std::map<std::string, const art::Order*> names;
  std::vector<art::Order> result;
  for (const art::Order& order : all) {
    // The first to claim a name keeps it. Recipes were added before plain sources, so a recipe
    // wins over a source of the same name.
    const auto [first, isNew] = names.emplace(order.name, &order);
    if (isNew) {
      result.push_back(order);
    } else {
      outcome.fault(order.file.string() + ":" + std::to_string(order.line) + ": '" + order.name +
                    "' is made in " + first->second->file.string() + " too");
    }
  }
  // Folder by folder: what is drawn together then lies together.
  std::stable_sort(result.begin(), result.end(), [](const art::Order& a, const art::Order& b) {
    return a.file.parent_path() < b.file.parent_path();
  });
  return result;
}

// A picture may be right, and only the values wrong that a recipe gives it.
std::string orderedAt(const art::Order& order) {
  // A source drawn under its own name was ordered by itself, so there is no recipe to point to.
  if (order.file == order.source) return {};
  return " (" + order.file.filename().string() + ":" + std::to_string(order.line) + ")";
}

// Makes everything for one scene: it collects the orders, draws them side by side, and writes an
// atlas or loose files and then the contact sheets. Each scene has its own folder of kept
// pictures, so tidying one leaves the others alone. A picture that fails is reported and left out
// while the rest go on.
class SceneMaker {
 public:
  SceneMaker(fs::path folder, art::Library& library, const workshop::Bench& bench)
      : _folder(std::move(folder)),
        _library(library),
        _output(bench.output()),
        _studio(library, bench.cache() / name()) {}

  std::string name() const { return _folder.filename().string(); }

  void make(workshop::Outcome& outcome) {
    const std::vector<art::Order> wanted = orders(_folder, _library, outcome);
    // One slot an order, made beforehand: each thread writes only its own, so no lock is needed,
    // and a slot that stays empty marks a picture that failed.
    std::vector<std::optional<art::Picture>> pictures(wanted.size());
    rt::parallel(wanted.size(), [&](std::size_t index) {
      const art::Order& order = wanted[index];
      try {
        // Loose pictures carry the scale in their own names; those of an atlas share the one in
        // the folder's name.
        const double scale = pixelsPerUnit(name() == looseFolder ? order.name : name());
        pictures[index] = _studio.draw(order.source, order.values, scale);
        // The studio's pictures come without a name, whether drawn or kept.
        pictures[index]->name = order.name;
      } catch (const workshop::Fault& fault) {
        // A fault is passed on with only the recipe's place added, while other errors get the
        // source's path in front.
        outcome.fault(fault.what() + orderedAt(order));
      } catch (const std::exception& error) {
        outcome.fault(order.source.string() + ":1: " + error.what() + " (" + order.name + ")");
      }
    });
    // Not before all pictures are asked for, or files still needed would be removed.
    _studio.tidy();

    // These lists point into `pictures`, which stays as it is until the end of this method.
    std::map<fs::path, std::vector<const art::Picture*>> folders;
    std::vector<const art::Picture*> all;
    for (std::size_t index = 0; index < wanted.size(); ++index)
      if (pictures[index]) {
        all.push_back(&*pictures[index]);
        folders[wanted[index].file.parent_path()].push_back(all.back());
      }
    if (name() == looseFolder) {
      writeFiles(all, outcome);
    } else {
      art::writeAtlas(name(), all, _output / "spritesheets", outcome);
    }
    writeSheets(folders, outcome);
  }

 private:
  void writeFiles(const std::vector<const art::Picture*>& pictures, workshop::Outcome& outcome) const {
    rt::parallel(pictures.size(), [&](std::size_t index) {
      const art::Picture& picture = *pictures[index];
      const int width = picture.frameWidth, height = picture.frameHeight;
      const fs::path file = _output / "spritesheets" / picture.name;
      // An opaque picture fills its frame, so its pixels can be written as they are.
      if (picture.isOpaque()) {
        outcome.write(file.string() + ".jpg", art::toJpeg(width, height, picture.pixels.data()));
        return;
      }
      // Starts out clear, and the kept rows are laid in at their place: in a frame 10 wide, a box
      // at x 2, y 3 begins at index 32.
      std::vector<std::uint32_t> whole(std::size_t(width) * height);
      for (int y = 0; y < picture.kept.height; ++y)
        std::copy_n(&picture.pixels[std::size_t(y) * picture.kept.width], picture.kept.width,
                    &whole[std::size_t(picture.kept.y + y) * width + picture.kept.x]);
      outcome.write(file.string() + ".png", workshop::toPng(width, height, whole.data()));
    });
  }

  // One a scene, or one a folder where the scene is made up of several: hundreds on one sheet can't be
  // judged.
  void writeSheets(const std::map<fs::path, std::vector<const art::Picture*>>& folders,
                   workshop::Outcome& outcome) const {
    for (const auto& [folder, pictures] : folders) {
      std::string file = name();
      // Pictures straight in the scene's folder give the step ".", and the sheet is just
      // "game.png"; those in "a/b" below it go to "game_a_b.png".
      for (const fs::path& step : folder.lexically_relative(_folder))
        if (step != ".") file += '_' + step.string();
      outcome.write(_output / "sheets" / (file + ".png"), art::contactSheet(pictures, _library.tables()));
    }
  }

  // Must stay declared before _studio: members are set up in this order, and the studio's folder
  // is worked out with name(), which reads this one.
  fs::path _folder;
  art::Library& _library;
  fs::path _output;
  art::Studio _studio;
};

int build(const fs::path& sources, const fs::path& output) {
  if (!fs::is_directory(sources)) throw std::runtime_error(sources.string() + ": no such folder");
  const fs::path shared = sources / "shared";
  art::Library library(shared);
  workshop::Bench bench("art", output);
  const std::vector<fs::path> common = workshop::filesBelow(shared);
  // A set, because directory_iterator promises no order and the scenes should be added in the same
  // one each time.
  std::set<fs::path> folders;
  for (const auto& entry : fs::directory_iterator(sources))
    if (entry.is_directory() && entry.path() != shared && entry.path().filename().string().front() != '.')
      folders.insert(entry.path());
  for (const fs::path& folder : folders) {
    // The job keeps its scene alive beyond this round of the loop. It is shared because a
    // SceneMaker can't be copied: its studio holds a mutex.
    const auto scene = std::make_shared<SceneMaker>(folder, library, bench);
    std::vector<fs::path> inputs = workshop::filesBelow(folder);
    // Asked before the shared files join the list, as those would make an empty scene look filled.
    if (inputs.empty()) continue;
    inputs.insert(inputs.end(), common.begin(), common.end());
    bench.add({scene->name(), inputs, "", [scene](workshop::Outcome& outcome) { scene->make(outcome); }});
  }
  // The scenes hold a reference to `library`, so they have to run before this function returns.
  return bench.run();
}

}  // namespace

// Returns 2 for a wrong call, 1 when an error stops the build, and otherwise what the bench
// returns.
int main(int count, char** words) {
  if (count != 3) {
    std::fprintf(stderr, "art SOURCES OUTPUT\n");
    return 2;
  }
  try {
    return build(words[1], words[2]);
  } catch (const std::exception& error) {
    std::fprintf(stderr, "%s\n", error.what());
    return 1;
  }
}
