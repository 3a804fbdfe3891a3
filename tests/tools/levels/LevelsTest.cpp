/*
 * Checks the way of levels from text into the values that the game has, and back again. A
 * levels::Reader takes the legend first, because the signs on the boards get their meaning from
 * it, and then the levels. writeLevel makes text of a level, while levels::Source brings a changed
 * level into a folder that people edit, touching as few lines as it can. Offers adds the boosters
 * that a level doesn't name itself. Mistakes come back as exceptions with the file and line, or
 * the level, in front.
 */
#include <gtest/gtest.h>

#include "levels/text/Source.h"
#include "model/level/stored/PackedLayers.h"
#include "runtime/core/Json.h"
#include "support/TestFolder.h"

namespace {

// The signs that the tests may use without a cell line of their own. The full stop for a piece and
// the dash for no cell need no entry.
const std::string legend =
    "cell _ empty\ncell s2 sugar data 2\ncell u butter data 1\ncell g glass data 1\n"
    "cell m milk\ncell S steel\n";
const std::string head = "level 1_2 Two words\nmoves 20\nscores 1 2 3\ncolours red blue 2 green\n";

// Both texts go through the same reader, or the signs would be unknown. The legend has a file name
// of its own, so that lines in a.txt count from 1.
std::vector<rt::Value> read(const std::string& text) {
  levels::Reader reader;
  reader.read(workshop::linesOf("legend.txt", legend));
  return reader.read(workshop::linesOf("a.txt", text));
}

TEST(LevelText, ABoardLiesAsItIsDrawn) {
  const rt::Value level = read("cell u2 butter data 2\n" + head +
                               "goal break sugar all\ngoal break red 9\ngoal break_all butter all\nboard\n"
                               "  _ s2+g .\n"
                               "  . .    -\n"
                               "board\n"
                               "  . . .\n"
                               "  u2 u .\n")[0];
  // Layers are found by number and cells by column_row, with rows counted from the bottom. The
  // sign at the top left of two rows is therefore 0_1, and the one below it 0_0. s2+g puts two
  // things into one cell, sugar on layer 2 and glass on layer 6.
  const rt::Value& layers = level["layers"];
  EXPECT_EQ(layers["2"]["0_1"]["type"].text(), "empty");
  EXPECT_EQ(layers["2"]["1_1"]["data"].number(), 2);
  EXPECT_EQ(layers["6"]["1_1"]["type"].text(), "glass");
  EXPECT_EQ(layers["1"]["0_0"]["type"].text(), "butter");
  EXPECT_EQ(layers["2"]["0_0"]["type"].text(), "match_object") << "there is a piece on the butter";
  // The dash on the first board leaves no cell at all, not even an empty one.
  EXPECT_FALSE(layers["2"].has("2_0"));
  // The only sugar has data 2, so all of it takes 2 hits. The butter adds up to 3 in the same way,
  // 2 from u2 and 1 from u.
  EXPECT_EQ(level["goals"][0]["value"].number(), 2) << "every hit counts";
  EXPECT_EQ(level["goals"][2]["value"].number(), 3) << "and every layer";
  // The goals name no shares here, so the reader has to hand them out, and they must add up to
  // 100.
  double shares = 0;
  for (const rt::Value& goal : level["goals"].items()) shares += goal["objective_percentage"].number();
  EXPECT_NEAR(shares, 100, 1e-9);
}

// Reads a level with nearly all kinds of lines, writes it and reads it again. Both are compared in
// their plain form.
TEST(LevelText, ALevelSurvivesTheWayThereAndBack) {
  const std::string text =
      "level 1_2 \"Two #words\"\nmoves 20\nscores 1 2 3\ncolours red 0.6 blue 2 green\n"
      "boosters row_breaker\npregame none\ngoal break blue 12 objective_percentage 70\ngoal break_all butter "
      "all "
      "objective_percentage 30\ngoal collect cherry 2 layer all\n"
      "colours red blue green yellow after sugar 3\nspawn sugar 12.345 data 2\nspawn cage 5 from A\ncolours "
      "red blue "
      "from A\nfirst rainbow from \"B 1\"\nspawner C\nmost sugar 4\nfirst rainbow\nfirst match_object color "
      "red\nrule drop_down collectible_on_board 2 name \"2\" list [\"a b\"]\n"
      "box rainbow 0.3\nnotes easy\nnotes \"really  easy\"\nnotes \"two\\nlines\"\ncell q sugar data "
      "7\nboard\n"
      "  _ s2+g u    . -\n"
      "  . q    -+u2 u .\n";
  const rt::Value level = read("cell u2 butter data \"2\"\n" + text)[0];
  // This reader knows the legend but not u2, which stood outside the level. The written text thus
  // has to bring along each sign that the legend lacks, or reading it again would fail.
  levels::Reader reader;
  reader.read(workshop::linesOf("legend.txt", legend));
  const std::string written = levels::writeLevel(levels::plainLevel(level), reader.legend());
  const rt::Value again = read(written)[0];
  EXPECT_EQ(levels::plainLevel(again), levels::plainLevel(level)) << written;
  EXPECT_EQ(level["title"].text(), "Two #words");
  // 12.345 in the text is a percentage, while the value is a share of 1.
  EXPECT_EQ(level["spawn_table"][0]["percent"].number(), 0.12345);
  // The rainbow is written first and so stands last, at place 1 of two. The first line with from
  // "B 1" isn't part of this queue.
  EXPECT_EQ(level["forced_spawn_queue"][1]["type"].text(), "rainbow") << "the queue is taken from its end";
  EXPECT_FALSE(level["layers"]["2"].has("2_0")) << "butter without a piece";
}

// A folder of levels as somebody keeps it.
struct Folder {
  // One file with the two levels 1_1 and 1_3, which leaves a gap for 1_2. The row_breaker is
  // offered from 1_2 on, so the first level has no boosters.
  Folder() {
    write("legend.txt", legend);
    write("boosters.table", "boosters row_breaker 1_2\n");
    write("first.txt", TEXT);
  }
  void write(const std::string& name, const std::string& text) const {
    workshop::writeFile(folder / name, text);
  }
  std::string text(const std::string& name = "first.txt") const { return workshop::readFile(folder / name); }
  // As the game has them.
  rt::Value level(size_t place) const {
    levels::Reader reader;
    reader.read(workshop::linesOf("legend.txt", legend));
    // Reads the file as it is now, so changes to the level that is returned don't reach the folder
    // until a Source saves them.
    rt::Value level = reader.read(workshop::linesOf("first.txt", text()))[place];
    levels::Offers(workshop::linesOf("boosters.table", text("boosters.table"))).addTo(level);
    return level;
  }

  // Has what is easily lost when a program writes: remarks behind lines, uneven blanks, a sign
  // that holds for one level only, and a remark that belongs to the level below it.
  static constexpr const char* TEXT =
      "# All about sugar.\n"
      "\n"
      "level 1_1 Sweet\n"
      "moves 20   # was 22\n"
      "scores 1 2 3\n"
      "goal break sugar all\n"
      "goal break red 9  # plenty\n"
      "colours red blue\n"
      "cell q sugar data 3\n"
      "\n"
      "board\n"
      "  .  s2 q   # the heap\n"
      "  .  .  .\n"
      "board\n"
      "  g  .  .\n"
      "  .  .  .\n"
      "\n"
      "# The next one is harder.\n"
      "level 1_3 Sour\n"
      "moves 5\n"
      "scores 1 2 3\n"
      "goal break red 9\n"
      "colours red blue\n"
      "board\n"
      "  . .\n";
  rt::TestFolder folder;
};

// Puts one thing on a layer, which is made if it isn't there, and replaces what was in the cell.
// layers and cells refer to the level's own contents, so setting something in them changes the
// level.
void setCell(rt::Value& level, const char* layer, const char* cell, const char* json) {
  rt::Value layers = level["layers"];
  if (!layers.has(layer)) layers.set(layer, rt::Value::object());
  rt::Value cells = layers[layer];
  cells.set(cell, rt::parseJson(json));
}

// Each case changes the first level as the game has it, takes it into the folder and compares the
// whole file with TEXT after the edits. Whatever isn't named in an edit has to stay to the last
// blank.
TEST(LevelSource, KeepsWhatPeopleWroteWhereverItStillHolds) {
  const struct {
    const char* name;
    void (*change)(rt::Value& level);
    // What stands where in place of what; the first one is empty for a text that stays whole.
    std::vector<std::pair<std::string, std::string>> edits;
  } cases[] = {
      {"nothing but its date", [](rt::Value& level) { level.set("version", "202612312359"); }, {}},
      {"an export's own ways",
       [](rt::Value& level) {
         // The same level said differently: a piece of any colour is a plain piece, the number
         // follows from episode and game, and a colour with share 0 is as good as left out.
         // Nothing may be written for that.
         setCell(level, "2", "0_0", R"({"type":"match_object","color":"any","data":null})");
         level.set("numericId", 1);
         level.set("color_table",
                   rt::parseJson(R"([{"id":"7","green":1,"red":1},{"id":"0","red":1,"blue":1,"green":0}])"));
       },
       {}},
      {"moves and a date",
       [](rt::Value& level) {
         // A new version goes into the text here because the moves have changed too. Alone, as in
         // the first case, it isn't worth an edit. The remark stays behind the new number, two
         // blanks away.
         level.set("limit", 18);
         level.set("version", "202612312359");
       },
       {{"moves 20   # was 22\n", "moves 18  # was 22\n"},
        {"colours red blue\n", "colours red blue\nversion 202612312359\n"}}},
      {"one goal goes",
       [](rt::Value& level) { level.set("goals", rt::Value::list({level["goals"][0]})); },
       {{"goal break red 9  # plenty\n", ""}}},
      {"more sugar, all of it to be broken",
       [](rt::Value& level) {
         // Sugar with data 3 already has the sign q. The goal rises from 2 + 3 = 5 to 8, which is
         // again all of the sugar, so its line stays as it is.
         setCell(level, "2", "0_0", R"({"type":"sugar","data":3})");
         rt::Value goal = level["goals"][0];
         goal.set("value", 8);
       },
       {{"  .  .  .\nboard", "  q  .  .\nboard"}}},
      {"less sugar than all of it",
       [](rt::Value& level) {
         // 4 is less than the 5 on the board, so the word all no longer holds and gives way to the
         // number.
         rt::Value goal = level["goals"][0];
         goal.set("value", 4);
       },
       {{"sugar all", "sugar 4"}}},
      {"a sign less and a new one",
       [](rt::Value& level) {
         // This was the only q, so its line goes, and sugar with data 5 gets a sign made up for
         // it. The glass is drawn on the second board, where glass was already.
         setCell(level, "2", "2_1", R"({"type":"sugar","data":5})");
         setCell(level, "6", "1_0", R"({"type":"glass","data":1})");
       },
       {{"cell q sugar data 3\n", "cell s1 sugar data 5\n"},
        {"s2 q   #", "s2 s1  #"},
        {"  .  .  .\n\n", "  .  g  .\n\n"}}},
      {"no boosters, and a smaller board",
       [](rt::Value& level) {
         // An empty list is what 1_1 is offered anyway, so no boosters line appears. One sugar
         // with data 5 is as much as 2 + 3 was, so the goal still says all. The second board goes
         // with its glass, and the remark about the heap stays with its row.
         level.set("boosters", rt::Value::list());
         level.set("width", 1);
         level.set("layers",
                   rt::parseJson(R"({"2":{"0_0":{"type":"match_object"},"0_1":{"type":"sugar","data":5}}})"));
       },
       {{"colours red blue\ncell q sugar data 3\n", "colours red blue\ncell s1 sugar data 5\n"},
        {"  .  s2 q   # the heap\n  .  .  .\nboard\n  g  .  .\n  .  .  .\n", "  s1  # the heap\n  .\n"}}},
  };
  for (const auto& c : cases) {
    const Folder folder;
    rt::Value level = folder.level(0);
    c.change(level);
    levels::Source source(folder.folder.path());
    EXPECT_EQ(source.take(level),
              c.edits.empty() ? levels::Source::Change::NONE : levels::Source::Change::CHANGED)
        << c.name;
    // take only remembers the change; the file may differ after save and not before.
    EXPECT_EQ(folder.text(), Folder::TEXT) << "written too early";
    source.save();
    std::string expected = Folder::TEXT;
    // An edit replaces the first place where its text is found, after the edits before it. That is
    // why some of them include the neighbouring line.
    for (const auto& [before, after] : c.edits) {
      ASSERT_NE(expected.find(before), std::string::npos) << c.name << ": " << before;
      expected.replace(expected.find(before), before.size(), after);
    }
    EXPECT_EQ(folder.text(), expected) << c.name;
  }
}

// 1_2 belongs between the two levels, and in front of the remark that goes with 1_3. 2_2 starts an
// episode without a file, so it gets episode_2.txt. One save writes both.
TEST(LevelSource, NewLevelsFindTheirPlace) {
  const Folder folder;
  levels::Source source(folder.folder.path());
  rt::Value level = folder.level(1);
  level.set("game", 2);
  EXPECT_EQ(source.take(level), levels::Source::Change::ADDED);
  level.set("episode", 2);
  EXPECT_EQ(source.take(level), levels::Source::Change::ADDED);
  source.save();
  const std::string text = folder.text();
  EXPECT_LT(text.find("level 1_2 Sour"), text.find("# The next one is harder.\nlevel 1_3 Sour"));
  EXPECT_EQ(folder.text("episode_2.txt").find("level 2_2 Sour\n"), 0u);
}

// take throws before anything has changed, so the save that follows must leave the file as it was.
// The level's number stands in front of the complaint, as these levels come without a line in a
// file.
TEST(LevelSource, SaysWhyItCannotTakeALevel) {
  const struct {
    void (*change)(rt::Value& level);
    const char* complaint;
  } cases[] = {
      {[](rt::Value& level) { level.set("episode", 0); }, "level 0_1: there is no such number"},
      {[](rt::Value& level) { level.set("event", 1790000000); }, "level 1_1: it belongs to an event"},
      {[](rt::Value& level) { level.set("limit", 0); }, "level 1_1: this level has no moves"},
      {[](rt::Value& level) { setCell(level, "2", "0_0", R"({"type":"unheard of"})"); },
       "level 1_1: there is no \"unheard\" on boards"},
      {[](rt::Value& level) { setCell(level, "1", "0_0", R"({"type":"sugar"})"); },
       "level 1_1: there are no words for its layers"},
      {[](rt::Value& level) { level.set("data", rt::parseJson(R"([{"amount":1}])")); },
       "level 1_1: there are no words for its data"},
  };
  for (const auto& c : cases) {
    const Folder folder;
    rt::Value level = folder.level(0);
    c.change(level);
    levels::Source source(folder.folder.path());
    try {
      source.take(level);
      ADD_FAILURE() << "taken: " << c.complaint;
    } catch (const std::runtime_error& error) {
      EXPECT_EQ(std::string(error.what()).substr(0, std::string(c.complaint).size()), c.complaint);
    }
    source.save();
    EXPECT_EQ(folder.text(), Folder::TEXT);
  }
}

TEST(LevelText, BoostersAreOfferedFromOneLevelOn) {
  // An offer holds from its level on, with the episode compared before the game: 2_1 comes after
  // 1_7, although 1 is less than 7.
  const levels::Offers offers(workshop::linesOf(
      "boosters.table", "boosters row_breaker 1_7\nboosters swap_anywhere 2_1\npregame rainbow 1_15\n"));
  const struct {
    int episode, game;
    const char *own, *boosters, *pregame;
  } cases[] = {{1, 6, "", "[]", "[]"},
               {1, 7, "", R"(["row_breaker"])", "[]"},
               {2, 1, "", R"(["row_breaker","swap_anywhere"])", R"(["rainbow"])"},
               {2, 1, "[]", "[]", R"(["rainbow"])"},
               {2, 1, R"(["whip_breaker"])", R"(["whip_breaker"])", R"(["rainbow"])"}};
  for (const auto& c : cases) {
    rt::Value level = rt::Value::object({{"episode", c.episode}, {"game", c.game}});
    // An empty string here means that the level says nothing and gets the offers. A list of its
    // own, even an empty one, stays as it is and leaves the pregame boosters alone.
    if (*c.own) level.set("boosters", rt::parseJson(c.own));
    offers.addTo(level);
    EXPECT_EQ(rt::writeJson(level["boosters"]), c.boosters) << c.game;
    EXPECT_EQ(rt::writeJson(level["pregame_boosters"]), c.pregame) << c.game;
  }
}

// Episodes differ in length, so a single factor won't do. 2_1 is 16, after 15 levels; the 133
// episodes from 27 up to 160 have 2660 levels, 20 each on average; from 160_1 on, 107 episodes of
// 10 and 9 more levels lead to 3201 + 1079 = 4280.
TEST(LevelText, LevelsAreNumberedThroughAllEpisodes) {
  const struct {
    int episode, game, id;
  } cases[] = {{1, 1, 1}, {2, 1, 16}, {13, 1, 181}, {27, 1, 541}, {160, 1, 3201}, {267, 10, 4280}};
  for (const auto& c : cases)
    EXPECT_EQ(levels::numericId(c.episode, c.game), c.id) << c.episode << "_" << c.game;
}

// No apple lies on the board, which is a fault by itself. Any one of these lines lets fruit come
// in during play, and then the goal of 2 can be reached.
TEST(LevelText, FruitMayFallInByItself) {
  for (const char* more :
       {"spawn drop_down_collectible 5 data apple\n", "first drop_down_collectible data apple\n",
        "rule drop_down collectible_on_board 2\n"})
    EXPECT_NO_THROW(read(head + more + "goal collect apple 2\nboard\n  .\n")) << more;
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
      {head + "goal break orange 22\nboard\n  .\n", "a.txt:1: no orange falls in"},
      {head + "goal collect apple 2\nboard\n  .\n", "a.txt:1: there is less fruit"},
      {head + "goal break red 0\nboard\n  .\n", "a.txt:1: a goal of 0"},
      {head + "goal break sugar 2\nboard\n  s2 .\nboard\n  s2 .\n",
       "a.txt:9: in column 1 \"sugar\" lies where"},
      {"level 1_2\nmoves 20\nscores 3 2 1\ncolours red blue\ngoal break red 2\nboard\n  .\n",
       "a.txt:1: this level needs three rising scores"},
      {head + "moves 1000000\ngoal break red 2\nboard\n  .\n", "a.txt:1: nobody plays"},
      {head + "goal break red 2\nmovs 3\n", "a.txt:6: a level has no \"movs\""},
      // These would play themselves for ever.
      {head + "colours red 2 blue 0 after moves 3\ngoal break red 2\nboard\n  .\n",
       "a.txt:1: pieces of one colour"},
      {head + "spawn match_exploder 60\nspawn match_exploder 40 data 1\ngoal break red 2\nboard\n  .\n",
       "a.txt:1: where nothing but exploders"},
      {head + "spawn match_exploder 100 from A\ngoal break red 2\nboard\n  .\n",
       "a.txt:1: where nothing but exploders"},
      {head + "boosters row_breaker spoon\n", "a.txt:5: there is no booster \"spoon\" for use in a level"},
      {head +
           "boosters row_breaker column_breaker color_breaker whip_breaker swap_anywhere bonus_detonator\n",
       "a.txt:5: \"bonus_detonator\" finds no place"},
      {head + "pregame row_breaker\n", "a.txt:5: there is no booster \"row_breaker\" for before a level"},
  };
  for (const auto& c : cases) {
    try {
      read(c.text);
      ADD_FAILURE() << "accepted: " << c.text;
    } catch (const workshop::Fault& fault) {
      // Compares the beginning only, so a message may say more than the table does.
      EXPECT_EQ(std::string(fault.what()).substr(0, std::string(c.complaint).size()), c.complaint);
    }
  }
}

}  // namespace
