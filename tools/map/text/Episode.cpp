/*
 * Turns the text that describes an episode into its map files. readEpisode feeds the lines one by
 * one to a Reader, which fills an Episode; makeRoom then drops strewn things that stand in the way
 * and sorts the rest by depth. From the result placesOf writes the XML layout with road dots,
 * stops, planes and guests, and treeOf the JSON tree of the things beside the road. The drawn
 * pictures are matched to the episode's things by index, so those for treeOf must be in the order
 * that makeRoom leaves. Units are those of the land, with y growing downwards from its upper edge.
 */
#include "map/text/Episode.h"

#include <algorithm>
#include <cmath>
#include <set>

#include "common/Lines.h"
#include "runtime/core/Json.h"
#include "runtime/core/Numbers.h"

namespace map {
namespace {

using workshop::Line;

std::optional<rt::Point> pointIn(const std::string& word) {
  double x = 0, y = 0;
  char rest = 0;
  // The last %c finds out whether anything follows: "320,400" fills two fields, "320,400x" three
  // and "320" only one, so the last two are refused.
  if (std::sscanf(word.c_str(), "%lf,%lf%c", &x, &y, &rest) != 2) return {};
  return rt::Point{x, y};
}

// Counts on line.fail not returning, since there is no point to give back after it.
rt::Point pointOf(Line& line) {
  const std::string word = line.word("a place");
  if (const std::optional<rt::Point> point = pointIn(word)) return *point;
  line.fail("\"" + word + "\" is no place such as 320,400");
}

Values valuesOf(Line& line) {
  Values values;
  while (!line.done()) {
    const std::string word = line.word("a value");
    const size_t equals = word.find('=');
    // A word without an equals sign passes, because npos + 1 wraps round to 0; it is kept with the
    // value "1". Refused are "=red" and "colour=". Of two values with the same name the later one
    // stays.
    if (equals == 0 || equals + 1 >= word.size())
      line.fail("\"" + word + "\" is no value such as colour=red");
    values[word.substr(0, equals)] = equals == std::string::npos ? "1" : word.substr(equals + 1);
  }
  return values;
}

// Takes the value out of the map, so that what is left afterwards are the names nobody asked for.
// stops refuses such a rest, while a Thing keeps it in its values.
double taken(Values& values, const std::string& name, double otherwise, const Line& line) {
  const auto value = values.extract(name);
  if (value.empty()) return otherwise;
  const std::optional<double> number = rt::wholeNumber(value.mapped());
  if (!number) line.fail(name + "=" + value.mapped() + " is no number");
  return *number;
}

Thing thingOf(const std::string& source, rt::Point at, Line& line, int number) {
  Thing thing{source, valuesOf(line), at};
  thing.line = number;
  thing.size = taken(thing.values, "size", 1, line);
  // Being there is enough for flip; its value isn't looked at.
  thing.isFlipped = !thing.values.extract("flip").empty();
  if (const auto motion = thing.values.extract("motion"); !motion.empty()) thing.motion = motion.mapped();
  return thing;
}

// 0 to 1, the same for the same number.
double chance(unsigned number) {
  number = (number ^ 61) ^ (number >> 16);
  number *= 9;
  number ^= number >> 4;
  number *= 0x27d4eb2d;
  number ^= number >> 15;
  return number / 4294967296.0;
}

// Reads one line at a time into the episode it refers to, which must outlive it. The first word
// chooses the kind of line. The road has to come before stops, along and scatter, as these measure
// by it, and the episode's number and height have to be set before the first line.
class Reader {
 public:
  explicit Reader(Episode& episode) : _episode(episode) {}

  void read(Line line, int number) {
    _number = number;
    const std::string word = line.word("a word");
    if (word == "ground") {
      _episode.ground = line.word("a picture");
      _episode.groundValues = valuesOf(line);
    } else if (word == "road") {
      road(line);
    } else if (word == "stops") {
      stops(line);
    } else if (word == "along") {
      along(line);
    } else if (word == "scatter") {
      scatter(line);
    } else if (word == "clear") {
      const rt::Point middle = pointOf(line);
      _episode.clearings.push_back({middle, line.number("how far around")});
    } else if (word == "plane") {
      const std::string source = line.word("a picture");
      const rt::Point at = pointOf(line);
      _episode.planes.push_back(thingOf(source, at, line, _number));
    } else if (word == "guest") {
      const std::string kind = line.word("its kind");
      const int level = int(line.number("its level"));
      const rt::Point at = pointOf(line);
      _episode.guests.push_back({kind, level, at, valuesOf(line)});
    } else {
      // Any other first word is itself the picture of a thing placed by hand.
      const rt::Point at = pointOf(line);
      _episode.beside.push_back(thingOf(word, at, line, _number));
    }
  }

 private:
  const Road& roadOf(const Line& line) const {
    if (!_episode.road) line.fail("the road comes first");
    return *_episode.road;
  }

  void road(Line& line) {
    std::vector<rt::Point> points;
    while (!line.done()) points.push_back(pointOf(line));
    // That of an event ends where the feast is.
    const bool isWhole = points.size() > 1 && points.front().y == _episode.height;
    // The first point must lie exactly at the episode's height, and the last at y 0 unless it is a
    // side map. So the road of a land 758 high starts at y 758.
    if (!isWhole || (points.back().y != 0 && !_episode.isSideMap()))
      line.fail("the road leads from y " + rt::numberText(_episode.height) + " up to y 0");
    _episode.road.emplace(points);
  }

  // Spreads the stops evenly, with half a gap free at both ends. On a road of 1000, five stops lie
  // at 100, 300, 500, 700 and 900; with from=200 the end stays and they lie at 200, 375, 550, 725
  // and 900. The stops are added to those already there.
  void stops(Line& line) {
    const int count = int(line.number("how many"));
    if (count < 1) line.fail("there is a stop at least");
    const Road& road = roadOf(line);
    Values values = valuesOf(line);
    _episode.stopSize = taken(values, "size", _episode.stopSize, line);
    const double gap = road.length() / count;
    const double from = taken(values, "from", gap / 2, line), to = road.length() - gap / 2;
    if (!values.empty()) line.fail("stops know no \"" + values.begin()->first + "\"");
    // With a single stop the divisor would be 0, hence the 1; that stop then lies at from.
    for (int i = 0; i < count; ++i) _episode.stops.push_back(from + (to - from) * i / std::max(count - 1, 1));
  }

  // On both sides by turns, but never so that it hangs over the road behind it.
  void along(Line& line) {
    const std::string source = line.word("a picture");
    const double every = line.number("how far apart"), aside = line.number("how far from the road");
    // The step also drives the loop below, which would never end with 0.
    if (every < 5) line.fail("that is too close together");
    const Road& road = roadOf(line);
    Thing thing = thingOf(source, {}, line, _number);
    thing.isStrewn = true;
    double way = taken(thing.values, "from", every / 2, line);
    const double to = taken(thing.values, "to", road.length(), line);
    // A bend can bring the road back near a thing, so the distance is measured to the whole road,
    // once from the foot and once from a point above it. Both limits are a little under aside,
    // since the thing stands only about that far off. The point above rises with the size: 75 at
    // size 1, 150 at size 2.
    const auto isFree = [&](rt::Point foot) {
      constexpr double tall = 75;
      return foot.x > 20 && foot.x < Episode::width - 20 && road.distance(foot) > 0.9 * aside &&
             road.distance({foot.x, foot.y - tall * thing.size}) > 0.8 * aside;
    };
    for (int side = 1; way < to; way += every) {
      // The side whose turn it is gets tried first, then the other. After a thing is placed, the
      // next try starts opposite to it; if neither side is free, this step stays empty and the
      // turn doesn't change.
      for (const int each : {side, -side}) {
        thing.at = road.beside(way, each * aside);
        if (!isFree(thing.at)) continue;
        // The side decides how a thing is turned, whatever the line says of flip.
        thing.isFlipped = each < 0;
        _episode.beside.push_back(thing);
        side = -each;
        break;
      }
    }
  }

  // Where the road leaves room, always in the same places.
  void scatter(Line& line) {
    const std::string source = line.word("a picture");
    const int count = int(line.number("how many"));
    const double aside = line.number("how far from the road");
    const Road& road = roadOf(line);
    Thing thing = thingOf(source, {}, line, _number);
    thing.isStrewn = true;
    const double size = thing.size;
    unsigned seed = unsigned(_number * 7919 + _episode.number * 104729);
    int made = 0;
    // Places too close to the road are thrown away and tried again, up to 100 tries for each thing
    // wanted, so that a crowded land ends in a message and not in an endless loop.
    for (int tries = 0; made < count && tries < 100 * count; ++tries) {
      // The braces fix the order of the two draws, which an ordinary function call would leave
      // open.
      thing.at = {Episode::width * chance(++seed), _episode.height * chance(++seed)};
      if (road.distance(thing.at) < aside) continue;
      // Sizes vary between 0.8 and 1.2 of the given one. They start from the saved size, as
      // thing.size still holds that of the thing before.
      thing.size = size * (0.8 + 0.4 * chance(++seed));
      thing.isFlipped = chance(++seed) < 0.5;
      _episode.beside.push_back(thing);
      ++made;
    }
    if (made < count) line.fail("there is no room for so many " + rt::numberText(aside) + " from the road");
  }

  Episode& _episode;
  int _number = 0;
};

std::string escaped(std::string text) {
  // The inserted text holds no quote, so the search may go on at the same place.
  for (size_t at = 0; (at = text.find('"', at)) != std::string::npos;) text.replace(at, 1, "&quot;");
  return text;
}

// The entries of the map as the game reads them, places being shares of the land.
class Entries {
 public:
  explicit Entries(const Episode& episode) : _height(episode.height), _middle(episode.isSideMap() ? 0.5 : 0) {
    _text = "<layout width=\"640\" height=\"" + rt::numberText(_height) + "\">\n";
  }

  void add(const std::string& name, rt::Point at, double width, double height, const std::string& data = {}) {
    // Five digits are kept: x 100 of 640 becomes 0.15625, and on a side map -0.34375.
    const auto share = [](double part) { return std::round(100000 * part) / 100000; };
    put(name, share(at.x / Episode::width - _middle), share(at.y / _height), width, height, data);
  }
  // With its place as it stands.
  void put(const std::string& name, double x, double y, double width, double height,
           const std::string& data) {
    const auto attribute = [&](const char* key, const std::string& value) {
      _text += std::string(" ") + key + "=\"" + escaped(value) + '"';
    };
    _text += "  <entry";
    attribute("name", name);
    attribute("x", rt::numberText(x));
    attribute("y", rt::numberText(y));
    attribute("width", rt::numberText(width));
    attribute("height", rt::numberText(height));
    if (!data.empty()) attribute("data", data);
    _text += "/>\n";
  }

  std::string text() const { return _text + "</layout>\n"; }

 private:
  const double _height;
  // The game puts the middle of an event's map into that of the stage, and counts from there.
  const double _middle;
  std::string _text;
};

// A group without children gets no children entry at all, as with the one that only carries the
// name of a motion.
rt::Value group(const std::string& name, rt::Value children, rt::Value params = rt::Value::object()) {
  params.set("name", name);
  rt::Value made = rt::Value::object({{"cls", "rt.Container"}, {"params", params}});
  if (children.size()) made.set("children", children);
  return made;
}

}  // namespace

// The first row whose last episode isn't passed counts, so the rows must stay in rising order.
// Episode 22 gets 1136, 23 gets 568, 27 gets 758 and 160 gets 378; a negative number, as side maps
// have, gets 758.
double heightOf(int episode) {
  if (episode < 0) return 758;
  constexpr struct {
    int last;
    double height;
  } rows[] = {{22, 1136}, {26, 568}, {159, 758}, {900, 378}};
  for (const auto& [last, height] : rows)
    if (episode <= last) return height;
  return 758;
}

Episode readEpisode(const workshop::fs::path& file) {
  Episode episode;
  episode.file = file;
  const std::string name = file.stem().string();
  const size_t dash = name.find('_'), digit = name.find_first_of("0123456789");
  episode.number = dash == std::string::npos ? 0 : int(rt::leadingNumber(name.substr(dash + 1)).value_or(0));
  // A name without an underscore but with a digit after its first letter, such as event01, is a
  // style of its own and gets the number -1. A name such as "12" or "episode_x" ends up with 0 and
  // is refused.
  if (dash == std::string::npos && digit != std::string::npos && digit > 0) {
    episode.style = name;
    episode.number = -1;
  } else if (episode.number < 1) {
    throw workshop::Fault(file, 1, "the file's name says no episode, as episode_12.txt does");
  }
  // This has to be known before any line is read, since road checks against it and scatter spreads
  // over it.
  episode.height = heightOf(episode.number);
  Reader reader(episode);
  const std::string text = workshop::readFile(file);
  int number = 0;
  for (size_t at = 0; at < text.size();) {
    const size_t end = std::min(text.find('\n', at), text.size());
    // Lines that are done from the start are counted too, so that messages give the number seen in
    // the file.
    if (Line line(file, ++number, text.substr(at, end - at)); !line.done()) reader.read(line, number);
    at = end + 1;
  }
  if (episode.ground.empty()) throw workshop::Fault(file, 1, "there is no ground");
  // As stops can't be read without a road, this also makes sure that placesOf finds one.
  if (episode.stops.empty()) throw workshop::Fault(file, 1, "there are no stops");
  return episode;
}

// Things placed by hand stay or raise a fault, while strewn ones give way silently. So fewer may
// be left than scatter counted.
void makeRoom(Episode& episode, const std::function<rt::Point(const Thing&)>& sizeOf) {
  const auto boxOf = [&](const Thing& thing) {
    // Corners are mostly empty.
    const rt::Point size = sizeOf(thing) * (0.8 * thing.size);
    // A thing stands on the middle of its lower edge, so the box lies above its foot.
    return rt::Rect{thing.at.x - size.x / 2, thing.at.y - size.y, size.x, size.y};
  };
  std::vector<Thing> kept;
  const auto isFree = [&](const Thing& thing) {
    // It may rise in front of others, but not out of them.
    rt::Rect box = boxOf(thing);
    // The box keeps its height but moves down: with a height of 100 and the foot at 500 it reaches
    // from 460 to 560 instead of 400 to 500. The upper part may thus cover what stands behind,
    // while something close in front is a hindrance.
    box.y = thing.at.y - 0.4 * box.height;
    return std::none_of(kept.begin(), kept.end(),
                        [&](const Thing& other) { return !boxOf(other).clippedTo(box).isEmpty(); }) &&
           std::none_of(episode.clearings.begin(), episode.clearings.end(),
                        [&](const auto& each) { return (thing.at - each.middle).length() < each.radius; });
  };
  // The next land would cover it.
  const auto reachesOver = [&](const Thing& thing) { return thing.at.y < sizeOf(thing).y * thing.size; };
  // Those placed by hand go in first wherever they stand in the file, so that strewn things are
  // measured against all of them.
  for (const Thing& thing : episode.beside) {
    if (thing.isStrewn) continue;
    if (reachesOver(thing))
      throw workshop::Fault(episode.file, thing.line,
                            thing.source + " reaches into the next episode; it needs " +
                                rt::numberText(std::ceil(sizeOf(thing).y * thing.size)) +
                                " units above its foot");
    kept.push_back(thing);
  }
  for (const Thing& thing : episode.beside)
    if (thing.isStrewn && !reachesOver(thing) && isFree(thing)) kept.push_back(thing);
  // Things with a lower foot come later in the tree and so in front. Those at the same height keep
  // their order.
  std::stable_sort(kept.begin(), kept.end(), [](const Thing& a, const Thing& b) { return a.at.y < b.at.y; });
  episode.beside = std::move(kept);
}

// Expects a road and, for each plane of the episode, its drawn picture at the same index. Without
// planes the list may be empty.
std::string placesOf(const Episode& episode, const std::vector<Drawn>& planes) {
  // "event01" lies at the place "map_event".
  const std::string place = episode.name().substr(
      0, episode.isSideMap() ? episode.style.find_first_of("0123456789") : std::string::npos);
  const std::string things =
      episode.isSideMap() ? episode.layout() + "Anim" : "EPISODE_" + episode.name() + "_Anim";
  Entries entries(episode);
  // An event's picture has the name of its style.
  entries.add("map_" + place, {Episode::width / 2, episode.height / 2}, Episode::width, episode.height,
              episode.isSideMap() ? "place" : "");
  entries.put("mapAnimLayer", 0, 0, 1, 1, "{\"layoutName\":\"" + things + "\"}");
  const Road& road = *episode.road;
  // What leads to a stop is numbered by the stop before it.
  constexpr double step = 26;
  double from = 0;
  for (size_t stop = 0; stop < episode.stops.size(); ++stop) {
    const double way = episode.stops[stop] - from;
    // Dots lie at most a little over one step apart: a way of 130 gets 130 / 26 - 1 = 4 dots at
    // 26, 52, 78 and 104. A way shorter than two steps gets none.
    const int dots = std::max(int(way / step) - 1, 0);
    for (int dot = 0; dot < dots; ++dot)
      entries.add("level_dot_" + std::to_string(stop) + '_' + std::to_string(dot),
                  road.at(from + way * (dot + 1) / (dots + 1)), 8, 8, "place");
    from = episode.stops[stop];
  }
  for (size_t stop = 0; stop < episode.stops.size(); ++stop)
    entries.add("level_button_instance_" + std::to_string(stop), road.at(episode.stops[stop]),
                episode.stopSize, episode.stopSize * 172 / 170, "place");
  for (size_t i = 0; i < episode.planes.size(); ++i) {
    const Thing& plane = episode.planes[i];
    const double width = planes[i].width * plane.size, height = planes[i].height * plane.size;
    // The game puts their upper left corner there.
    const rt::Point corner{plane.at.x - width / 2, plane.at.y - height / 2};
    entries.add(planes[i].texture + (plane.isFlipped ? "_flip" : ""), corner, width, height);
  }
  for (const Guest& guest : episode.guests) {
    rt::Value data = rt::Value::object({{"level", guest.level}});
    for (const auto& [name, text] : guest.values) {
      const std::optional<double> value = rt::wholeNumber(text);
      // Values that read as numbers are written as JSON numbers, the others as text.
      data.set(name, value ? rt::Value(*value) : rt::Value(text));
    }
    // Guests keep their place in units of the land, unlike the other things, which are written as
    // shares.
    entries.put("sceneObject_" + guest.kind, guest.at.x, guest.at.y, 1, 1, rt::writeJson(data));
  }
  return entries.text();
}

// Pairs each picture with the thing at the same index in beside, so the pictures must be made
// after makeRoom has thinned and sorted the things.
std::string treeOf(const Episode& episode, const std::vector<Drawn>& pictures) {
  rt::Value all = rt::Value::list();
  for (size_t i = 0; i < pictures.size(); ++i) {
    const Thing& thing = episode.beside[i];
    const Drawn& picture = pictures[i];
    // The pivot is the middle of the lower edge, so the place is that of the foot, and scaling or
    // mirroring leaves the foot where it is.
    rt::Value params = rt::Value::object({{"x", thing.at.x},
                                          {"y", thing.at.y},
                                          {"pivotX", picture.width / 2},
                                          {"pivotY", picture.height},
                                          {"touchable", false}});
    if (thing.size != 1 || thing.isFlipped) {
      params.set("scaleX", thing.isFlipped ? -thing.size : thing.size);
      params.set("scaleY", thing.size);
    }
    rt::Value image = rt::Value::object({{"cls", "rt.Image"}});
    image.set("constructorParams",
              rt::Value::list({rt::Value::object({{"cls", "Texture"}, {"textureName", picture.texture}})}));
    image.set("params", params);
    if (thing.motion.empty()) {
      all.push(image);
      continue;
    }
    // What moves does so round its foot.
    rt::Value place = rt::Value::object({{"x", thing.at.x}, {"y", thing.at.y}});
    // The outer group now carries the place, so the image inside goes to 0, or the place would
    // count twice. The image already has these params, so this counts on both sharing the same
    // contents.
    params.set("x", 0);
    params.set("y", 0);
    rt::Value moving = image;
    // Each round wraps the one before, so glow lies innermost and rot outermost.
    for (const char* part : {"glow", "sY", "rot"}) moving = group(part, rt::Value::list({moving}));
    const rt::Value motion = group("animName_" + thing.motion, rt::Value::list());
    all.push(
        group("animObject", rt::Value::list({moving, group("params", rt::Value::list({motion}))}), place));
  }
  const rt::Value root = group("root", rt::Value::list({group("_base", all)}));
  return rt::writeJson(rt::Value::object({{"version", "1.0"}, {"layout", root}})) + "\n";
}

}  // namespace map
