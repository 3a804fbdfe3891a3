#include <gtest/gtest.h>

#include "levels/text/LevelText.h"
#include "runtime/core/Json.h"

namespace {

const std::string legend =
    "cell _ empty\ncell s2 sugar data 2\ncell u butter data 1\ncell g glass data 1\n"
    "cell m milk\ncell S steel\n";
const std::string head = "level 1_2 Two words\nmoves 20\nscores 1 2 3\ncolours red blue 2 green\n";

std::vector<rt::Value> read(const std::string& text) {
  levels::Reader reader;
  reader.read(workshop::linesOf("legend.txt", legend));
  return reader.read(workshop::linesOf("a.txt", text));
}

TEST(LevelText, ABoardLiesAsItIsDrawn) {
  const rt::Value level = read(head +
                               "goal break sugar all\ngoal break red 9\nboard\n"
                               "  _ s2+g .\n"
                               "  . .    -\n"
                               "board\n"
                               "  . . .\n"
                               "  u . .\n")[0];
  const rt::Value& layers = level["layers"];
  EXPECT_EQ(layers["2"]["0_1"]["type"].text(), "empty");
  EXPECT_EQ(layers["2"]["1_1"]["data"].number(), 2);
  EXPECT_EQ(layers["6"]["1_1"]["type"].text(), "glass");
  EXPECT_EQ(layers["1"]["0_0"]["type"].text(), "butter");
  EXPECT_EQ(layers["2"]["0_0"]["type"].text(), "match_object") << "there is a piece on the butter";
  EXPECT_FALSE(layers["2"].has("2_0"));
  EXPECT_EQ(level["goals"][0]["value"].number(), 2) << "every hit counts";
  EXPECT_EQ(
      level["goals"][0]["objective_percentage"].number() + level["goals"][1]["objective_percentage"].number(),
      100);
}

TEST(LevelText, ALevelSurvivesTheWayThereAndBack) {
  const std::string text =
      head +
      "boosters row_breaker\ngoal break blue 12\ngoal break_all butter\ngoal collect cherry 2 layer all\n"
      "colours red blue green yellow after sugar 3\nspawn sugar 10 data 2\nspawn cage 5 from A\ncolours red "
      "blue from A\n"
      "most sugar 4\nfirst rainbow\nfirst match_object color red\nrule drop_down collectible_on_board 2\n"
      "box rainbow 30\nnotes easy\nnotes really\ncell q sugar data 7\nboard\n"
      "  _ s2+g u . -\n"
      "  . q    . u .\n";
  const rt::Value level = read(text)[0];
  levels::Reader reader;
  reader.read(workshop::linesOf("legend.txt", legend));
  const std::string written = levels::writeLevel(level, reader.legend());
  EXPECT_EQ(read(written)[0], level) << written;
  EXPECT_EQ(level["forced_spawn_queue"][1]["type"].text(), "rainbow") << "the queue is taken from its end";
}

TEST(LevelText, BoostersAreOfferedFromOneLevelOn) {
  const levels::Offers offers(workshop::linesOf(
      "boosters.table", "boosters row_breaker 1_7\nboosters swap_anywhere 2_1\npregame rainbow 1_15\n"));
  const struct {
    int id;
    const char *own, *boosters, *pregame;
  } cases[] = {{6, "", "[]", "[]"},
               {7, "", R"(["row_breaker"])", "[]"},
               {16, "", R"(["row_breaker","swap_anywhere"])", R"(["rainbow"])"},
               {16, "whip_breaker", R"(["whip_breaker"])", R"(["rainbow"])"}};
  for (const auto& c : cases) {
    rt::Value level = rt::Value::object({{"numericId", c.id}});
    if (*c.own) level.set("boosters", rt::Value::list({c.own}));
    offers.addTo(level);
    EXPECT_EQ(rt::writeJson(level["boosters"]), c.boosters) << c.id;
    EXPECT_EQ(rt::writeJson(level["pregame_boosters"]), c.pregame) << c.id;
  }
}

TEST(LevelText, LevelsAreNumberedThroughAllEpisodes) {
  const struct {
    int episode, game, id;
  } cases[] = {{1, 1, 1}, {2, 1, 16}, {13, 1, 181}, {27, 1, 541}, {160, 1, 3201}, {267, 10, 4280}};
  for (const auto& c : cases)
    EXPECT_EQ(levels::numericId(c.episode, c.game), c.id) << c.episode << "_" << c.game;
}

TEST(LevelText, AFaultNamesFileAndLine) {
  const struct {
    std::string text;
    const char* complaint;
  } cases[] = {
      {head + "goal break sugr all\nboard\n  . .\n  . .\n", "a.txt:5: there is no \"sugr\" on boards"},
      {head + "goal break sugar 2\nboard\n  . .\n  . . .\n",
       "a.txt:8: this row has 3 cells, the first has 2"},
      {head + "goal break sugar 2\nboard\n  . z\n", "a.txt:7: the legend has no \"z\""},
      {head + "goal break sugar all\nboard\n  . .\n", "a.txt:1: the board has no sugar for its goal"},
      {head + "goal break steel all\nboard\n  S .\n", "a.txt:1: \"steel\" can't be a goal"},
      {head + "goal break milk 3\nboard\n  m m\n", "a.txt:1: there is less milk"},
      {head + "goal break sugar 2\nboard\n  s2 .\nboard\n  s2 .\n",
       "a.txt:9: in column 1 \"sugar\" lies where"},
      {"level 1_2\nmoves 20\nscores 3 2 1\ncolours red blue\ngoal break red 2\nboard\n  .\n",
       "a.txt:1: this level needs three rising scores"},
      {head + "moves 1000000\ngoal break red 2\nboard\n  .\n", "a.txt:1: nobody plays"},
      {head + "goal break red 2\nmovs 3\n", "a.txt:6: a level has no \"movs\""},
      // These would play themselves for ever.
      {head + "colours red 2 blue 0 after moves 3\n", "a.txt:5: pieces of one colour"},
      {head + "spawn match_exploder 60\nspawn match_exploder 40 data 1\ngoal break red 2\nboard\n  .\n",
       "a.txt:1: where nothing but exploders"},
      {head + "spawn match_exploder 100 from A\ngoal break red 2\nboard\n  .\n",
       "a.txt:1: where nothing but exploders"},
      {head + "boosters row_breaker spoon\n", "a.txt:5: there is no booster \"spoon\" for use in a level"},
      {head + "pregame row_breaker\n", "a.txt:5: there is no booster \"row_breaker\" for before a level"},
  };
  for (const auto& c : cases) {
    try {
      read(c.text);
      ADD_FAILURE() << "accepted: " << c.text;
    } catch (const workshop::Fault& fault) {
      EXPECT_EQ(std::string(fault.what()).substr(0, std::string(c.complaint).size()), c.complaint);
    }
  }
}

}  // namespace
