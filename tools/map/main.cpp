// Turns the episodes of content/map into their part of the map: pictures, places, and a sheet for us to
// judge.

#include <cmath>
#include <cstdio>

#include "art/drawing/Canvas.h"
#include "art/drawing/Studio.h"
#include "map/repeat/LongMap.h"
#include "map/text/Episode.h"
#include "runtime/core/Numbers.h"

namespace {

namespace fs = workshop::fs;
using map::Drawn;
using map::Episode;
using map::Thing;

// Pixels a unit: soft ground has one, whatever has an edge two. The land of an event is seen twice as large.
struct Fineness {
  // An ordinary episode gets 1 and 2, an event 2 and 4. ground must stay declared before fine,
  // which is worked out from it.
  explicit Fineness(const Episode& episode) : ground(episode.isSideMap() ? 2 : 1), fine(2 * ground) {}
  const double ground, fine;
};

// What all makers share. They hold references to it and to the episodes in it, so it must outlive
// them, and sideMaps must not grow once the first maker exists.
struct Sources {
  const fs::path folder;
  art::Library library;
  std::map<int, Episode> episodes;
  std::vector<Episode> sideMaps;

  // A missing picture is reported with the file and line of the episode that asks for it.
  fs::path find(const Episode& episode, int line, const std::string& kind, const std::string& name) const {
    const fs::path file = folder / kind / (name + ".svg");
    if (!fs::exists(file)) throw workshop::Fault(episode.file, line, "there is no " + file.string());
    return file;
  }

  rt::Point sizeOf(const Episode& episode, const Thing& thing) {
    const auto& picture = library.open(find(episode, thing.line, "things", thing.source));
    rt::Point size;
    // The first two numbers are the corner and are skipped: "0 0 40 60" gives 40 by 60.
    std::sscanf(picture.document.document_element().attribute("viewBox").value(), "%*f %*f %lf %lf", &size.x,
                &size.y);
    return size;
  }
};

// Things that throw light on the ground. roadOf() draws a pool of light where each of them stands.
bool shines(const Thing& thing) {
  for (const char* lit : {"lantern", "tent", "booth", "carousel", "tower"})
    if (thing.source == lit) return true;
  return false;
}

// Names the atlases, the sheet, the cache folder and the job of an episode, so no two episodes may
// share it. Episode 7 gives "map_scene_007".
std::string sceneOf(const Episode& episode) {
  if (episode.isSideMap()) return "map_scene_" + episode.style;
  char name[32];
  std::snprintf(name, sizeof name, "map_scene_%03d", episode.number);
  return name;
}

// Makes all output for one episode. The calls of draw() fill _pictures, from which both the atlas
// and the sheet take their pictures, so they have to come before these.
class EpisodeMaker : Fineness {
 public:
  EpisodeMaker(Sources& sources, const Episode& episode, const workshop::Bench& bench)
      : Fineness(episode),
        _sources(sources),
        _episode(episode),
        _output(bench.output()),
        _studio(sources.library, bench.cache() / sceneOf(episode)) {}

  void make(workshop::Outcome& outcome) {
    art::Picture land = joined();
    // The road goes on after the lands are joined, so that the haze at the edges doesn't blur it.
    lay(roadOf(), land);
    const std::string name = _episode.name(), scene = sceneOf(_episode);
    land.name = "map_" + name;
    art::writeAtlas(scene + (_episode.isSideMap() ? "-co-0" : "-s2-co-0"), {&land}, _output / "spritesheets",
                    outcome);

    if (_episode.number == 1) {
      const art::Picture before = mirrored(land);
      art::writeAtlas("map_scene_border-s2-pre", {&before}, _output / "spritesheets", outcome);
    }

    const std::vector<Drawn> beside = draw(_episode.beside, "map" + name + '_', fine);
    // Close to the eye things are blurred.
    const std::vector<Drawn> planes = draw(_episode.planes, "parallaxObject_" + name + '_', ground);
    std::vector<const art::Picture*> pictures;
    for (const auto& [key, picture] : _pictures) pictures.push_back(&picture);
    // An episode without things gets no atlas for them.
    if (!pictures.empty())
      art::writeAtlas(scene + (_episode.isSideMap() ? "-x2-0" : "-0"), pictures, _output / "spritesheets",
                      outcome);
    _studio.tidy();

    const std::string layout = _episode.layout();
    outcome.write(_output / "layouts" / (layout + ".xml"), map::placesOf(_episode, planes));
    outcome.write(_output / "layouts" / (layout + "Anim.json"), map::treeOf(_episode, beside));
    outcome.write(_output / "sheets" / (sceneOf(_episode) + ".png"), sheet(land, beside, planes));
  }

 private:
  // The map of an event stands alone.
  const Episode* neighbour(int side) const {
    const auto found = _sources.episodes.find(_episode.number + side);
    return _episode.isSideMap() || found == _sources.episodes.end() ? nullptr : &found->second;
  }

  // Draws the ground of a neighbour as well. Only ordinary episodes have neighbours, so both come
  // out equally fine.
  art::Picture groundOf(const Episode& episode) {
    map::Values values = episode.groundValues;
    values["height"] = rt::numberText(episode.height);
    return _studio.draw(_sources.find(episode, 1, "grounds", episode.ground), values, ground);
  }

  art::Picture roadOf() {
    map::Values values = _episode.groundValues;
    values["road"] = _episode.road->path();
    values["height"] = rt::numberText(_episode.height);
    // Dots of no length: with round ends they are pools of light. Those of the neighbours reach over.
    for (const int side : {-1, 0, 1}) {
      const Episode* each = side == 0 ? &_episode : neighbour(side);
      if (!each) continue;
      // Moves the neighbours into this episode's coordinates, where y grows downwards. With a
      // height of 1000, a lantern at 30 in the episode below lands at 1030; one at 880 in an
      // episode above that is 900 high lands at -20. Their light still reaches over the edge.
      const double shift = side < 0 ? _episode.height : side == 0 ? 0 : -each->height;
      for (const Thing& thing : each->beside)
        if (shines(thing))
          values["lights"] +=
              'M' + rt::numberText(thing.at.x) + ',' + rt::numberText(thing.at.y + shift) + "h.1";
    }
    return _studio.draw(_sources.find(_episode, 1, "parts", "road"), values, ground);
  }

  // What shows below the first episode when the map is pulled too far.
  static art::Picture mirrored(const art::Picture& land) {
    art::Picture before = land;
    before.name = "map_pre";
    before.frameHeight = before.kept.height = 420;
    before.pixels.clear();
    for (int row = 0; row < before.frameHeight; ++row) {
      const auto from = land.pixels.end() - std::ptrdiff_t(row + 1) * land.frameWidth;
      before.pixels.insert(before.pixels.end(), from, from + land.frameWidth);
    }
    return before;
  }

  // The upper picture holds only the pixels of its kept part, which sits at kept.x and kept.y in
  // the frame; the lower one must hold its whole frame. The alpha of the lower one stays as it is,
  // which is right only because the land has no holes.
  static void lay(const art::Picture& upper, art::Picture& lower) {
    for (int y = 0; y < upper.kept.height; ++y)
      for (int x = 0; x < upper.kept.width; ++x) {
        const auto* from =
            reinterpret_cast<const std::uint8_t*>(&upper.pixels[std::size_t(y) * upper.kept.width + x]);
        auto* to = reinterpret_cast<std::uint8_t*>(
            &lower.pixels[std::size_t(y + upper.kept.y) * lower.frameWidth + x + upper.kept.x]);
        for (int i = 0; i < 3; ++i)
          to[i] = std::uint8_t((from[i] * from[3] + to[i] * (255 - from[3]) + 127) / 255);
      }
  }

  // Rows of red, green and blue, blurred across or down.
  static std::vector<float> softened(const std::vector<float>& from, int rows, int columns, bool isAcross) {
    // The weights fall evenly from the middle to both sides, from 27/729 to 1/729, and add up to
    // 1, so the blur keeps the brightness.
    constexpr int radius = 26;
    const int count = isAcross ? columns : rows, step = isAcross ? 3 : 3 * columns;
    std::vector<float> soft(from.size());
    for (int i = 0; i < static_cast<int>(from.size()); ++i) {
      // at is the place along the line that is blurred, start the first value of the same colour
      // on that line. With 10 columns and blurring across, value 37 has at 2 and start 31, the
      // green of the second row.
      const int at = i / step % count, start = i - at * step;
      for (int by = -radius; by <= radius; ++by) {
        // Beyond the ends the line is mirrored: -1 reads 0, and count reads count - 1. It is
        // mirrored just once, so a line must not be shorter than the radius.
        const int next = at + by, inside = next < 0 ? -next - 1 : next < count ? next : 2 * count - next - 1;
        const auto weight = static_cast<float>(radius + 1 - std::abs(by)) / ((radius + 1) * (radius + 1));
        soft[i] += weight * from[start + inside * step];
      }
    }
    return soft;
  }

  // Where two lands meet lies a haze in the colours of both, the same on either side. Towards it each of them
  // loses its detail.
  art::Picture joined() {
    art::Picture land = groundOf(_episode);
    // Blending here and in lay() changes colours only, so a hole would stay a hole.
    if (!land.isOpaque()) throw workshop::Fault(_episode.file, 1, "the ground has holes");
    const int width = land.frameWidth, height = land.frameHeight;
    constexpr int reach = 110;
    // Both strips lie in the same picture. They must not overlap, so the land needs at least twice
    // the reach in height; otherwise the second haze would start from pixels that the first had
    // changed, and the neighbour would work out a different one.
    for (const int side : {-1, 1}) {
      const Episode* next = neighbour(side);
      if (!next) continue;
      const art::Picture other = groundOf(*next);
      // Depth counts away from the seam on both sides: with a height of 1000 and the neighbour
      // below, depth 3 is row 996 here and row 3 there. Both lands need the same width, as their
      // pixels are paired by column.
      const auto own = [&](int depth) { return (side > 0 ? depth : height - 1 - depth) * width; };
      const auto its = [&](int depth) { return (side > 0 ? other.frameHeight - 1 - depth : depth) * width; };
      std::vector<float> haze;
      // The mean of the two is the same whichever land is the own one, so both episodes get the
      // same haze. The shifts take the lowest three bytes, which are the first three in memory on
      // a little-endian machine, as the blending below expects.
      for (int depth = 0; depth < reach; ++depth)
        for (int x = 0; x < width; ++x)
          for (int shift = 0; shift < 24; shift += 8)
            haze.push_back(float((land.pixels[own(depth) + x] >> shift & 255) +
                                 (other.pixels[its(depth) + x] >> shift & 255)) /
                           2);
      haze = softened(softened(haze, reach, width, true), reach, width, false);
      for (int depth = 0; depth < reach; ++depth) {
        // 1 at the seam, one half at depth 55 and close to 0 at the far end. At the seam both
        // lands thus show the haze alone, and further in it fades without an edge.
        const double share = 0.5 * (1 + std::cos(3.14159265 * depth / reach));
        auto* pixels = reinterpret_cast<std::uint8_t*>(&land.pixels[own(depth)]);
        for (int i = 0; i < 3 * width; ++i) {
          // The haze has three values a pixel, the picture four bytes, so the alpha is stepped
          // over: value 7 belongs to byte 9, the green of pixel 2.
          std::uint8_t& colour = pixels[i / 3 * 4 + i % 3];
          colour = std::uint8_t(std::lround(colour + (haze[depth * 3 * width + i] - colour) * share));
        }
      }
    }
    return land;
  }

  // Things that look alike share a picture.
  std::vector<Drawn> draw(const std::vector<Thing>& things, const std::string& prefix, double scale) {
    // Keeps the order of the things, one entry for each, because the sheet pairs the two by index.
    // Sizes are given in units, not pixels.
    std::vector<Drawn> drawn;
    for (const Thing& thing : things) {
      // The key is the source with its values. Size and flipping are not part of it, since they
      // only change how the picture is placed. The prefix keeps pictures of different fineness
      // apart.
      const auto [at, isNew] = _pictures.try_emplace({prefix + thing.source, thing.values});
      art::Picture& picture = at->second;
      if (isNew) {
        picture =
            _studio.draw(_sources.find(_episode, thing.line, "things", thing.source), thing.values, scale);
        // The first picture of a source has the plain name; others with different values get a
        // number, such as "tree2" for the second.
        const int same = ++_names[prefix + thing.source];
        picture.name = prefix + thing.source + (same > 1 ? std::to_string(same) : "");
      }
      drawn.push_back({picture.name, picture.frameWidth / scale, picture.frameHeight / scale});
    }
    return drawn;
  }

  // Paints the map as a whole: the land, the things beside the road, the stops and at last the
  // planes, which are nearest to the eye. Things stand on their point with a foot of 1 and are
  // centred on it with 0.5.
  std::string sheet(const art::Picture& land, const std::vector<Drawn>& beside,
                    const std::vector<Drawn>& planes) {
    art::Canvas canvas(land.frameWidth, land.frameHeight);
    canvas.paint(land);
    const auto put = [&](const std::vector<Thing>& things, const std::vector<Drawn>& drawn, double foot) {
      for (std::size_t i = 0; i < things.size(); ++i) {
        const Thing& thing = things[i];
        const art::Picture* picture = nullptr;
        for (const auto& [key, each] : _pictures)
          if (each.name == drawn[i].texture) picture = &each;
        // Brings each picture from its own fineness to that of the land. One 80 pixels wide at a
        // fineness of 2 measures 40 units, so on land with 1 pixel a unit it is scaled by 0.5.
        canvas.paint(*picture, {.x = thing.at.x * ground,
                                .y = thing.at.y * ground,
                                .pivotX = picture->frameWidth / 2.0,
                                .pivotY = picture->frameHeight * foot,
                                .scaleX = (thing.isFlipped ? -1 : 1) * thing.size * drawn[i].width * ground /
                                          picture->frameWidth,
                                .scaleY = thing.size * drawn[i].height * ground / picture->frameHeight});
      }
    };
    put(_episode.beside, beside, 1);
    const fs::path button = _sources.folder.parent_path() / "art/map_elements/buttons/face.svg";
    // Without the picture of the button the sheet simply has no stops.
    for (std::size_t i = 0; i < _episode.stops.size() && fs::exists(button); ++i) {
      // Shows each state once the road has more than seven stops: six played, the seventh
      // available, the rest locked.
      const char* state = i < 6 ? "played" : i == 6 ? "available" : "locked";
      const art::Picture face =
          _studio.draw(button, {{"state", state}, {"kind", "drop"}, {"hard", "0"}}, fine);
      const rt::Point at = _episode.road->at(_episode.stops[i]);
      const double scale = 0.9 * _episode.stopSize * ground / 170;
      // Both scales divide by the width, so the face keeps its proportions.
      canvas.paint(face, {.x = at.x * ground,
                          .y = at.y * ground,
                          .pivotX = face.frameWidth / 2.0,
                          .pivotY = face.frameHeight / 2.0,
                          .scaleX = scale * 158 / face.frameWidth,
                          .scaleY = scale * 158 / face.frameWidth});
    }
    put(_episode.planes, planes, 0.5);
    return canvas.png();
  }

  Sources& _sources;
  const Episode& _episode;
  const fs::path _output;
  art::Studio _studio;
  // Pointers to these pictures go into the atlas. A map keeps its entries in place when others are
  // added.
  std::map<std::pair<std::string, map::Values>, art::Picture> _pictures;
  // How many different pictures each plain name has had so far.
  std::map<std::string, int> _names;
};

// Reads every episode before it makes anything, since each needs its neighbours for the haze and
// the lights. Any fault in the texts ends the run with 1 before the bench is set up.
int build(const fs::path& folder, const fs::path& output) {
  const fs::path shared = folder.parent_path() / "art/shared";
  Sources sources{folder, art::Library(shared), {}};
  int faults = 0;
  // Each file has its own try, so that one run reports the faults of all of them.
  for (const fs::path& file : workshop::filesBelow(folder, ".txt")) try {
      Episode episode = map::readEpisode(file);
      // Needs the sizes of the pictures, so a missing one already shows up here as a fault.
      map::makeRoom(episode, [&](const Thing& thing) { return sources.sizeOf(episode, thing); });
      if (episode.isSideMap())
        sources.sideMaps.push_back(std::move(episode));
      else
        sources.episodes.emplace(episode.number, std::move(episode));
    } catch (const workshop::Fault& fault) {
      std::fprintf(stderr, "%s\n", fault.what());
      ++faults;
    }
  if (faults > 0) return 1;

  workshop::Bench bench("map", output);
  // Every job names all of these files as its inputs, because an episode also depends on its
  // neighbours and on shared pictures.
  std::vector<fs::path> inputs = workshop::filesBelow(folder);
  for (const fs::path& below : {shared, folder.parent_path() / "art/map_elements"})
    if (fs::exists(below))
      for (const fs::path& file : workshop::filesBelow(below)) inputs.push_back(file);
  const auto add = [&](const Episode& episode) {
    // The job holds the maker, which therefore lives until bench.run() has called it.
    const auto maker = std::make_shared<EpisodeMaker>(sources, episode, bench);
    bench.add({sceneOf(episode), inputs, "", [maker](workshop::Outcome& outcome) { maker->make(outcome); }});
  };
  for (const auto& [number, episode] : sources.episodes) add(episode);
  for (const Episode& episode : sources.sideMaps) add(episode);
  return bench.run();
}

}  // namespace

// Returns 2 for a wrong call and 1 for an error. Exceptions from anywhere below end up here as one
// line on stderr.
int main(int count, char** words) try {
  if (count == 3) return build(words[1], words[2]);
  if (count == 5 && std::string_view(words[1]) == "--repeat") {
    map::makeLongMap(words[3], words[4], std::atoi(words[2]));
    return 0;
  }
  std::fprintf(stderr,
               "usage: map content/map build/content\n"
               "       map --repeat 100 build/content FOLDER   (a long map, to measure with)\n");
  return 2;
} catch (const std::exception& error) {
  std::fprintf(stderr, "%s\n", error.what());
  return 1;
}
