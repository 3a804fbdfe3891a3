/*
 * Fills a target folder with links to a content folder and then replaces single links by written
 * files, so that the map goes on after its last painted episode. The constructor has to run first,
 * since it makes the directories and links and counts the painted lands. Episodes beyond that
 * count get a renumbered copy of a painted land, and those after the first get levels made from
 * the levels of the first. Sources are read from the content folder, so no step depends on what
 * another has written.
 */
#include "map/repeat/LongMap.h"

#include <algorithm>
#include <cstdio>
#include <map>

#include "map/text/Episode.h"
#include "model/level/UserUtil.h"
#include "runtime/core/Json.h"
#include "runtime/core/Numbers.h"
#include "runtime/core/Xml.h"
#include "runtime/system/Compression.h"

namespace map {
namespace {

namespace fs = workshop::fs;

std::string numbered(const char* pattern, int number) {
  char text[64];
  std::snprintf(text, sizeof text, pattern, number);
  return text;
}

// The search goes on behind the inserted text, so a fresh text that contains the old one is not
// replaced again. The old text must not be empty, as that would be found without end.
std::string replaced(std::string text, const std::string& old, const std::string& fresh) {
  for (size_t at = 0; (at = text.find(old, at)) != std::string::npos; at += fresh.size())
    text.replace(at, old.size(), fresh);
  return text;
}

class LongMap {
 public:
  // The content path is made absolute because a relative link target would be resolved from the
  // directory of the link.
  LongMap(const fs::path& content, const fs::path& folder)
      : _content(fs::absolute(content)), _folder(folder) {
    for (const fs::path& file : workshop::filesBelow(_content)) {
      const fs::path path = file.lexically_relative(_content), link = _folder / path;
      if (*path.begin() == "sheets") continue;
      fs::create_directories(link.parent_path());
      // A link left from an earlier run would make create_symlink fail.
      fs::remove(link);
      fs::create_symlink(file, link);
    }
    while (fs::exists(_content / layout(_painted + 1))) ++_painted;
    // Lands are counted from 1 up to the first gap: with layouts 1, 2 and 4, _painted is 2.
    if (_painted == 0) throw std::runtime_error(_content.string() + " holds no episode");
  }

  void repeatLand(int episode) {
    // The painted lands come round by turns: with 10 of them, episode 23 takes (23 - 1) % 10 + 1 =
    // 3. A painted episode gets its own number and keeps its links.
    const int from = (episode - 1) % _painted + 1;
    if (from == episode) return;
    const std::string old = std::to_string(from), fresh = std::to_string(episode);
    const auto renamed = [&](std::string text) {
      text = replaced(std::move(text), scene(from), scene(episode));
      // The signs on both sides keep a number whole: when 1 becomes 11, "map_12" stays as it is.
      for (const auto& [before, after] : {std::pair("\"map_", "\""),
                                          {"\"map", "_"},
                                          {"parallaxObject_", "_"},
                                          {"parallaxobject_", "_"},
                                          {"EPISODE_", "_"}})
        text = replaced(std::move(text), before + old + after, before + fresh + after);
      return text;
    };
    write(layout(episode), fittedPlaces(renamed(workshop::readFile(_content / layout(from))), episode));
    write(anim(episode), fittedThings(renamed(workshop::readFile(_content / anim(from))), episode));
    for (const fs::path& file : workshop::filesBelow(_content / "spritesheets")) {
      const std::string name = file.filename().string();
      if (!name.starts_with(scene(from) + '-')) continue;
      const fs::path target = fs::path("spritesheets") / replaced(name, scene(from), scene(episode));
      if (file.extension() != ".xml") {
        fs::create_symlink(file, _folder / target);
        continue;
      }
      const auto rows = [](double first, double height) {
        return "y=\"" + rt::numberText(first) + "\" width=\"640\" height=\"" + rt::numberText(height) + '"';
      };
      // The picture itself is only linked, so a shorter land shows a smaller part of it. For a
      // height of 758 the row moves from y 2 to 2 + 378 = 380, and its lower edge stays at 1138.
      write(target, replaced(renamed(workshop::readFile(file)), rows(2, whole),
                             rows(2 + cutOf(episode), heightOf(episode))));
    }
  }

  void repeatLevels(int episode) {
    const auto level = [](int id) {
      return configs / "LevelsConfig" / numbered("LevelsConfigLev%04d.json", id);
    };
    const auto list = [](int id) {
      return configs / "EpisodeConfig" / numbered("LevelsConfigEp%03d.json", id);
    };
    const rt::Value first = rt::parseJson(workshop::readFile(_content / list(1)));
    rt::Value forms = rt::Value::list();
    const int count = match::UserUtil::getMaxLevelForEpisode(episode);
    const int known = int(first["data"]["level"].size());
    for (int game = 1; game <= count; ++game) {
      // With 15 known levels, game 16 takes source 0 again.
      const int source = (game - 1) % known, id = match::UserUtil::getCalculatedNumericId(episode, game);
      const auto moved = [&](rt::Value form) {
        form.set("episode", episode);
        form.set("game", game);
        form.set("numericId", id);
        return form;
      };
      // Going through text gives each level a form of its own, so that setting its fields can't
      // change the entry in first, which may be needed again for a later game.
      forms.push(moved(rt::parseJson(rt::writeJson(first["data"]["level"][size_t(source)]))));
      rt::Value whole = rt::parseJson(workshop::readFile(_content / level(source + 1)));
      whole.set("data", moved(whole["data"]));
      write(level(id), rt::writeJson(whole));
    }
    write(list(episode), rt::writeJson(rt::Value::object({{"data", rt::Value::object({{"level", forms}})}})));
  }

  // The master config knows each file by its sum.
  void open(int episodes) {
    const fs::path config = "data/configs/episodeUnlockConfig.json",
                   master = "data/configs/MasterConfig.json";
    const std::string before = workshop::readFile(_content / config);
    const std::string after = rt::writeJson(rt::Value::object(
        {{"data", rt::Value::object({{"maxEpisodes", episodes}, {"maxEpisodesPackaged", episodes}})}}));
    write(config, after);
    // The sum is taken of the very text written above; any change to that text has to happen
    // before this.
    write(master, replaced(workshop::readFile(_content / master), rt::md5(before), rt::md5(after)));
  }

 private:
  // The height that painted lands are taken to have. What a shorter episode lacks is cut off at
  // the top, so places move up by cutOf.
  static constexpr double whole = 1136;
  static double cutOf(int episode) { return whole - heightOf(episode); }

  // As many stops as the episode has levels, on what is left of the road.
  static std::string fittedPlaces(const std::string& text, int episode) {
    const int levels = match::UserUtil::getMaxLevelForEpisode(episode);
    const double height = heightOf(episode), cut = cutOf(episode);
    // A land of full height with enough buttons needs no new road.
    if (cut == 0 && text.find("button_instance_" + std::to_string(levels - 1)) != std::string::npos)
      return text;
    Episode land;
    land.number = episode;
    land.height = height;
    std::map<int, rt::Point> stops;
    const rt::XmlElement places = *rt::parseXml(text);
    for (const rt::XmlElement& entry : places.children) {
      int stop = 0;
      // Places are shares of the painted land: y 0.5 becomes 568, and 190 after a cut of 378.
      const rt::Point at{640 * entry.number("x"), whole * entry.number("y") - cut};
      if (std::sscanf(entry.attribute("name").c_str(), "level_button_instance_%d", &stop) == 1 && at.y > 40)
        stops[stop] = at;
    }
    // The old stops, sorted by their number, become the bends of the new road, which is led
    // straight down to the lower edge and straight up to y 0.
    std::vector<rt::Point> way{{stops.begin()->second.x, height}};
    for (const auto& [stop, at] : stops) way.push_back(at);
    way.push_back({way.back().x, 0});
    land.road.emplace(way);
    const double gap = land.road->length() / levels;
    // Half a gap is left at both ends: a road of 1500 with 15 levels has a gap of 100 and stops at
    // 50, 150 and so on up to 1450.
    for (int i = 0; i < levels; ++i) land.stops.push_back((i + 0.5) * gap);
    // Buttons shrink once stops get close: a gap of 50 gives 55 instead of 92.
    land.stopSize = std::min(92.0, 1.1 * gap);
    return placesOf(land, {});
  }

  static std::string fittedThings(const std::string& text, int episode) {
    constexpr double tall = 130;
    const double cut = cutOf(episode);
    if (cut == 0) return text;
    const rt::Value tree = rt::parseJson(text);
    rt::Value base = tree["layout"]["children"][0], kept = rt::Value::list();
    for (rt::Value thing : base["children"].items()) {
      const double y = thing["params"]["y"].number() - cut;
      rt::Value params = thing["params"];
      params.set("y", y);
      // What would stand too near the new upper edge is dropped: with a cut of 378, y 500 becomes
      // 122 and goes, y 600 becomes 222 and stays.
      if (y > tall) kept.push(thing);
    }
    // The result is written from tree, so this counts on base and params sharing their contents
    // with it.
    base.set("children", kept);
    return rt::writeJson(tree);
  }

  static inline const fs::path configs = "data/configs/LevelsConfig";

  static std::string scene(int episode) { return numbered("map_scene_%03d", episode); }
  static std::string layout(int episode) { return numbered("layouts/Episode%dLayout.xml", episode); }
  static std::string anim(int episode) { return numbered("layouts/Episode%dLayoutAnim.json", episode); }

  void write(const fs::path& file, const std::string& text) {
    // The link has to go first, or writing could go through it into the content folder.
    fs::remove(_folder / file);
    workshop::writeFile(_folder / file, text);
  }

  const fs::path _content, _folder;
  int _painted = 0;
};

}  // namespace

void makeLongMap(const fs::path& content, const fs::path& folder, int episodes) {
  LongMap land(content, folder);
  for (int episode = 1; episode <= episodes; ++episode) {
    land.repeatLand(episode);
    if (episode > 1) land.repeatLevels(episode);
  }
  land.open(episodes);
}

}  // namespace map
