#include "map/text/Episode.h"

#include <gtest/gtest.h>

#include "runtime/core/Json.h"
#include "runtime/core/Xml.h"
#include "support/TestFolder.h"

namespace map {
namespace {

struct EpisodeTest : testing::Test {
  Episode episode(const std::string& text, const std::string& name = "episode_2.txt") {
    workshop::writeFile(folder / name, text);
    return readEpisode(folder / name);
  }
  // A land without turns.
  std::string straight(const std::string& more) { return "ground g\nroad 320,1136 320,0\n" + more; }

  rt::TestFolder folder;
};

// The walk to a stop goes over the dots of the stop before it, all along the road.
TEST_F(EpisodeTest, StopsAndDotsFollowTheRoad) {
  const Episode made = episode(straight("stops 4\nplane leaves 20,300 flip\nguest goat 3 10,-20 scale1=2"));
  const rt::XmlElement places = *rt::parseXml(placesOf(made, {{"parallaxObject_2_leaves", 40, 60}}));
  EXPECT_EQ(places.children[0].attribute("name"), "map_2");
  double last = 1;
  int dots = 0, buttons = 0;
  for (const rt::XmlElement& entry : places.children) {
    const std::string name(entry.attribute("name"));
    if (name.starts_with("level_dot_")) {
      EXPECT_LT(entry.number("y"), last) << name;
      last = entry.number("y");
      // 142 units from the edge to the first stop, 284 from one to the next.
      EXPECT_EQ(name[10] - '0', last > 0.875 ? 0 : last > 0.625 ? 1 : last > 0.375 ? 2 : 3) << name;
      ++dots;
    } else if (name.starts_with("level_button_instance_")) {
      EXPECT_NEAR(entry.number("y"), 0.875 - 0.25 * buttons, 0.001);
      ++buttons;
    } else if (name == "parallaxObject_2_leaves_flip") {
      EXPECT_DOUBLE_EQ(entry.number("x"), 0) << "its corner";
    } else if (name == "sceneObject_goat") {
      EXPECT_EQ(entry.attribute("data"), R"({"level":3,"scale1":2})");
    }
  }
  EXPECT_EQ(buttons, 4);
  EXPECT_GT(dots, 30);
}

TEST_F(EpisodeTest, WhatIsStrewnGivesWay) {
  Episode made =
      episode(straight("stops 2\ntent 420,600\nalong lantern 50 70\nclear 250,300 200\nscatter bush 30 100"));
  const auto sizeOf = [](const Thing& thing) {
    return thing.source == "tent" ? rt::Point{200, 200} : rt::Point{40, 100};
  };
  makeRoom(made, sizeOf);
  EXPECT_GT(made.beside.size(), 10u);
  double last = 0;
  for (const Thing& thing : made.beside) {
    EXPECT_GE(thing.at.y, last) << "what is lower stands in front";
    last = thing.at.y;
    if (thing.source == "tent") continue;
    EXPECT_GE((thing.at - rt::Point{250, 300}).length(), 200) << thing.source;
    EXPECT_FALSE(std::abs(thing.at.x - 420) < 80 && thing.at.y < 600 && thing.at.y > 440) << thing.source;
    EXPECT_GE(std::abs(thing.at.x - 320), 60);
  }
}

TEST_F(EpisodeTest, FaultsNameTheLine) {
  const struct {
    const char *name, *text, *fault;
  } cases[] = {
      {"episode_2.txt", "ground g\nroad 320,1130 320,0", ":2: the road leads from y 1136 up to y 0"},
      {"episode_24.txt", "road 320,1136 320,0", ":1: the road leads from y 568 up to y 0"},
      {"episode_2.txt", "ground g\nstops 15", ":2: the road comes first"},
      {"episode_2.txt", "tent here", ":1: \"here\" is no place such as 320,400"},
      {"episode_2.txt", "tent 5,600 size=big", ":1: size=big is no number"},
      {"episode_2.txt", "road 320,1136 320,0\nscatter bush 5 900",
       ":2: there is no room for so many 900 from"},
      {"episode_2.txt", "ground g", ":1: there are no stops"},
      {"pond.txt", "", ":1: the file's name says no episode"},
  };
  for (const auto& [name, text, fault] : cases) {
    try {
      episode(text, name);
      ADD_FAILURE() << text;
    } catch (const workshop::Fault& told) {
      EXPECT_NE(std::string(told.what()).find(name + std::string(fault)), std::string::npos) << told.what();
    }
  }
  Episode tall = episode(straight("stops 2\n\ntree 100,90"));
  EXPECT_THROW(makeRoom(tall, [](const Thing&) { return rt::Point{100, 100}; }), workshop::Fault);
}

// The game puts the middle of an event's map into that of the stage, and looks for its land by another name.
TEST_F(EpisodeTest, TheMapOfAnEventStandsAlone) {
  const Episode made = episode("ground g\nroad 320,758 480,379 320,200\nstops 3", "event01.txt");
  const rt::XmlElement places = *rt::parseXml(placesOf(made, {}));
  EXPECT_EQ(made.layout(), "Episode_event01Layout");
  EXPECT_EQ(places.children[0].attribute("name"), "map_event");
  EXPECT_EQ(places.children[0].number("x"), 0);
  for (const rt::XmlElement& entry : places.children) {
    if (entry.attribute("name") == "level_button_instance_1") {
      EXPECT_NEAR(entry.number("x"), 0.25, 0.05);
    }
  }
}

}  // namespace
}  // namespace map
