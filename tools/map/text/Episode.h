#pragma once

#include <functional>
#include <map>
#include <optional>
#include <string>
#include <vector>

#include "common/Files.h"
#include "map/text/Road.h"

namespace map {

using Values = std::map<std::string, std::string>;

// A picture that stands, hangs or passes somewhere: what is drawn, and where.
struct Thing {
  std::string source;
  Values values;
  rt::Point at;
  double size = 1;
  bool isFlipped = false;
  // How it moves, by the name of one of the game's motions.
  std::string motion;
  // Nobody chose its place: it gives way to all others.
  bool isStrewn = false;
  int line = 0;
};

// Something with a life of its own that only the game knows.
struct Guest {
  std::string kind;
  int level = 1;
  rt::Point at;
  Values values;
};

// One stretch of the map as content/map/README.md describes it.
struct Episode {
  static constexpr double width = 640;

  // What the game calls it: "12", or "event01" for the map of an event.
  std::string name() const { return isSideMap() ? style : std::to_string(number); }
  std::string layout() const { return (isSideMap() ? "Episode_" : "Episode") + name() + "Layout"; }
  bool isSideMap() const { return !style.empty(); }

  workshop::fs::path file;
  int number = 0;
  std::string style;
  double height = 0;
  std::string ground;
  Values groundValues;
  std::optional<Road> road;
  // How far one has walked when one stands there.
  std::vector<double> stops;
  double stopSize = 96;
  // The farthest first.
  std::vector<Thing> beside;
  std::vector<Thing> planes;
  std::vector<Guest> guests;
  // Where nothing is strewn: water, mostly.
  struct Clearing {
    rt::Point middle;
    double radius;
  };
  std::vector<Clearing> clearings;
};

// Lands further up are shorter; the game counts on it.
double heightOf(int episode);

// The number comes from the file's name, "episode_12.txt", or the style of an event's map, "event01.txt".
// Throws a workshop::Fault with file and line.
Episode readEpisode(const workshop::fs::path& file);

// Takes away what is strewn over other things; `sizeOf` tells how large something is drawn.
void makeRoom(Episode& episode, const std::function<rt::Point(const Thing&)>& sizeOf);

// A drawn picture: what the game calls it, and its size in units.
struct Drawn {
  std::string texture;
  double width = 0, height = 0;
};

// Where its stops, dots and planes lie; `planes` are their pictures.
std::string placesOf(const Episode& episode, const std::vector<Drawn>& planes);

// All that stands beside the road, as one tree.
std::string treeOf(const Episode& episode, const std::vector<Drawn>& beside);

}  // namespace map
