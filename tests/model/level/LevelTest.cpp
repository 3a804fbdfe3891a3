#include <gtest/gtest.h>

#include <filesystem>
#include <fstream>
#include <memory>

#include "config/GameConfig.h"
#include "config/JSONLoader.h"
#include "config/JSONParser.h"
#include "config/ModelManager.h"
#include "config/RemoteConfig.h"
#include "model/level/LevelDictionary.h"
#include "model/level/LevelLoader.h"
#include "model/level/LevelRequirementDef.h"
#include "model/level/TextureName.h"
#include "model/level/UserUtil.h"
#include "model/level/stored/PackedLayers.h"
#include "runtime/core/Json.h"
#include "support/Complaints.h"
#include "support/TestFolder.h"

namespace match {
namespace {

using rt::parseJson;
using rt::Value;

TEST(PackedLayers, RunsGoUpTheColumnsAndOnFromTheNext) {
  struct Case {
    int height;
    const char *cells, *packed;
  };
  for (const Case& each : {
           Case{4, R"({"0_0":{"t":"p"},"0_1":{"t":"p"},"0_2":{"t":"p"},"0_3":{"t":"q"},"1_0":{"t":"q"}})",
                R"({"0_0":{"t":"p","repeat":3},"0_3":{"t":"q","repeat":2}})"},
           // The column goes on above: no run.
           Case{5, R"({"0_3":{"t":"q"},"1_0":{"t":"q"}})", R"({"0_3":{"t":"q"},"1_0":{"t":"q"}})"},
           Case{3, R"({"0_2":{"t":"q"},"2_0":{"t":"q"}})", R"({"0_2":{"t":"q"},"2_0":{"t":"q"}})"},
           Case{9, R"({"0_1":{"t":"q"},"0_3":{"t":"q"}})", R"({"0_1":{"t":"q"},"0_3":{"t":"q"}})"},
           Case{9, R"({"0_1":{"d":{"a":1}},"0_2":{"d":{"a":2}}})",
                R"({"0_1":{"d":{"a":1}},"0_2":{"d":{"a":2}}})"},
       }) {
    const Value cells = Value::object({{"2", parseJson(each.cells)}});
    const Value packed = Value::object({{"2", parseJson(each.packed)}});
    EXPECT_EQ(compressPieces(cells, each.height), packed)
        << rt::writeJson(compressPieces(cells, each.height));
    EXPECT_EQ(expandPieces(packed, each.height), cells);
    EXPECT_EQ(expandPieces(packed, each.height), cells) << "reading changed the file";
  }
  // Broken files must not make cells beyond the board's ten columns.
  const Value wild =
      expandPieces(parseJson(R"({"2":{"9_8":{"t":1,"repeat":1000000000},"x":{"t":2},"0_0":null}})"), 9);
  EXPECT_EQ(wild["2"].size(), 12u) << rt::writeJson(wild);
}

TEST(ColorTable, TakesOldRowsAndNew) {
  const ColorTable table(
      parseJson(R"([{"Event":"moves","Number":"10","red":2,"blue":0,"green":1}, {"Number":0,"blue":1},
                                       {"id":3,"red":"0","white":5}, null, {}, {"Number":4,"Event":"obstacle","Type":"glass","red":1}])"));
  EXPECT_EQ(
      table.exportColorTable(),
      parseJson(R"([{"id":"1","red":2,"green":1}, {"id":"0","blue":1}, {"id":"3"}, {"id":"2","red":1}])"));
  ASSERT_EQ(table.conditions.size(), 2u);
  EXPECT_EQ(table.conditions[0].threshold, 10);
  EXPECT_EQ(table.getObstaclesForTracking(), std::vector{GameObjectType::GLASS});
  const ColorTable again(table.exportColorTable(), table.exportConditions());
  EXPECT_EQ(again.exportConditions(), table.exportConditions());
}

TEST(ColorTable, TheConditionReachedLastIsInForce) {
  const ColorTable table(
      parseJson(R"([{"id":0,"red":1},{"id":1,"red":1},{"id":2,"red":1}])"),
      parseJson(R"([{"type":"moves","table_id":1,"amount":5},{"type":"moves","table_id":"2","amount":"8"},
                                       {"type":"objectives","table_id":7,"percentage":150},
                                       {"type":"obstacle","table_id":2,"amount":1,"object_type":"n/a"},
                                       {"type":"new kind","table_id":2}])"));
  for (auto [moves, goals, row] :
       {std::tuple{3, 0, "0"}, std::tuple{5, 0, "1"}, std::tuple{7, 0, "1"}, std::tuple{9, 0, "2"},
        // A row that isn't there.
        std::tuple{9, 100, "0"}}) {
    const ColorTable::Row* selected = table.select({moves, goals, nullptr});
    ASSERT_TRUE(selected);
    EXPECT_EQ(selected->id, row) << moves << ' ' << goals;
  }
  EXPECT_FALSE(ColorTable().select({}));
}

TEST(LevelDef, KeepsEverythingThroughItsFile) {
  const char* file = R"({
    "episode": 3, "game": 7, "numericId": 37, "version": "202612240000", "title": "Mill", "width": 2, "height": 2, "replacedLevel": null,
    "limit": 20, "scores": [1, 2, 3], "goals": [{"type": "break", "object_type": "glass", "value": 2}], "boosters": [], "pregame_boosters": ["rainbow"],
    "data": [{"type": "drop_down"}], "spawn_table": [{"type": "sugar", "percent": 3}], "forced_spawn_queue": [], "max_spawn_number": {},
    "spawners": {"A": {"name": "A", "spawn_table": [{"type": "milk", "goal": 50}]}}, "cookie_box_table": [], "cookie_box_expired_table": [],
    "color_table": [{"id": "0", "red": 2}], "color_table_conditions": [{"type": "moves", "table_id": "1", "amount": 4, "newer": true}],
    "layers": {"2": {"0_0": {"type": "match_object", "color": "red", "repeat": 4}}, "6": {"1_1": {"type": "glass", "data": "invincible"}}}})";
  const rt::Ref<LevelDef> level = LevelDictionary::read(parseJson(file));
  EXPECT_EQ(level->id(), "3_7");
  EXPECT_EQ(level->objects().size(), 4u);
  EXPECT_EQ(level->glassStrength("1_1"), -1);
  EXPECT_EQ(level->glassStrength("0_1"), 0);
  EXPECT_TRUE(level->hasColorDefined("1_0"));
  // What the spawner marks while it plays isn't part of the level.
  Value row = level->spawn_table[0];
  row.set("goal", 0);
  const Value written = level->toJSONObject();
  EXPECT_EQ(written, parseJson(file)) << rt::writeJson(written, 1);
  EXPECT_TRUE(row.has("goal"));

  const Value split = level->toJSONObject(LevelFile::SPLIT);
  for (const char* key : {"title", "scores", "pregame_boosters", "boosters", "max_spawn_number"})
    EXPECT_FALSE(split.has(key)) << key;
  EXPECT_EQ(level->toLimitedJSON(),
            parseJson(R"({"episode": 3, "game": 7, "numericId": 37, "title": "Mill", "scores": [1, 2, 3],
                                                  "pregame_boosters": ["rainbow"], "goals": [{"type": "break"}]})"));

  const rt::Ref<LevelDef> copy = level->clone();
  copy->layers["2"]["0_0"].clone();
  Value cells = copy->layers["2"];
  cells.remove("0_0");
  copy->colorTable.table[0].weights.set(MatchColor::RED, 9);
  EXPECT_EQ(level->objects().size(), 4u);
  EXPECT_EQ(level->colorTable.table[0].weights[MatchColor::RED], 2);
  EXPECT_EQ(copy->numericId, 0);
}

TEST(LevelDictionary, NamesAndLeavesOutWhatCannotBePlayed) {
  const struct {
    const char *fields, *complaint;
    bool isPlayed;
  } cases[] = {
      {R"("width":9,"height":9,"limit":20)", "", true},
      {R"("width":1000000000,"height":9)", "LevelsConfigLev0007: level 1_7 can't have 1000000000 by 9",
       false},
      {R"("width":9,"height":-9)", "LevelsConfigLev0007:", false},
      {R"("width":9,"height":9,"limit":1000000)", "LevelsConfigLev0007:", false},
      {R"("width":9,"height":9,"spawn_table":[{"percent":1}])", "LevelsConfigLev0007:", true},
      {R"("width":9,"height":9,"spawners":{"A":{"spawn_table":[{"percent":1}]}})",
       "LevelsConfigLev0007:", true},
  };
  for (const auto& each : cases) {
    rt::Complaints complaints;
    const rt::Ref<LevelDef> level = LevelDictionary::read(
        parseJson(std::string(R"({"episode":1,"game":7,"numericId":7,)") + each.fields + "}"));
    EXPECT_EQ(static_cast<bool>(level), each.isPlayed) << each.fields;
    EXPECT_NE(complaints.find(each.complaint), std::string::npos) << each.fields << complaints;
    if (!level) continue;
    EXPECT_EQ(level->spawn_table.size(), 0u);
    EXPECT_EQ(level->spawners["A"]["spawn_table"].size(), 0u);
  }
}

TEST(LevelDef, AnswersAboutScoresAndColors) {
  LevelDef level;
  EXPECT_EQ(level.scoreThreshold(1000), 0);
  level.scores = {100, 200, 300};
  for (auto [score, stars] : {std::pair{99, 0}, std::pair{100, 1}, std::pair{299, 2}, std::pair{300, 3}}) {
    EXPECT_EQ(level.scoreThreshold(score), stars);
  }
  ColorWeights red;
  red.set(MatchColor::RED, 5);
  const ColorWeights widened = LevelDef::addColorsToTable(red, 0);
  EXPECT_EQ(widened.colors(), LevelDef::MIN_CASCADE_COLORS);
  EXPECT_EQ(widened[MatchColor::RED], 1);
  EXPECT_EQ(widened[MatchColor::YELLOW] + widened[MatchColor::PURPLE], 0);
  EXPECT_EQ(LevelDef::addColorsToTable(ColorWeights::all(), 9).colors(), 6);

  level.colorTable.importColorTable(
      parseJson(R"([{"id":2,"red":10,"blue":30,"green":20,"yellow":40,"purple":5}])"));
  level.setTopColors();
  ASSERT_EQ(level.topColors().size(), 1u);
  EXPECT_EQ(level.topColors()[0].id, "2");
  EXPECT_EQ(level.topColors()[0].weights.total(), 90);

  JSONParser::parse("hardLevelsConfig", R"({"data": {"hard": [12, "40"]}})");
  for (auto [number, old, replaced, hard] :
       {std::tuple{12, 0, Value(), true}, std::tuple{13, 0, Value(), false},
        std::tuple{13, 0, Value("40"), true}, std::tuple{12, 99, Value(), false}}) {
    LevelDef each;
    each.numericId = number;
    each.oldNumericId = old;
    each.replacedLevel = replaced;
    EXPECT_EQ(each.hard(), hard) << number;
  }
}

TEST(LevelRequirementDef, CountsUpToItsValue) {
  LevelRequirementDef goal;
  goal.fromJSONObject(parseJson(R"({"type":"break","object_type":"glass","value":5,"data":{"x":1}})"));
  EXPECT_TRUE(goal.isItemizedGoal() && goal.isCraftingGoal());
  for (auto [current, near, complete] :
       {std::tuple{3, false, false}, std::tuple{4, true, false}, std::tuple{6, true, true}}) {
    goal.current = current;
    EXPECT_EQ(goal.nearComplete(), near);
    EXPECT_EQ(goal.isComplete(), complete);
  }
  goal.setLimit(25);
  EXPECT_EQ(goal.type, LevelRequirementDef::Type::NONE);
  EXPECT_EQ(goal.objective_percentage, -1);
  EXPECT_FALSE(goal.isComplete());
}

TEST(TextureName, FollowsWhatThePieceIsNow) {
  using Kind = GameObjectType;
  for (const auto& [name, expected] : {
           std::pair{TextureName{Kind::MATCH_OBJECT, MatchColor::RED}, "red"},
           std::pair{TextureName{Kind::MATCH_OBJECT, MatchColor::RANDOM}, "yellow"},
           std::pair{TextureName{Kind::ROCK_CANDY, MatchColor::RANDOM}, "generic_rock_candy"},
           std::pair{TextureName{Kind::ROCK_CANDY, MatchColor::GREEN}, "green_rock_candy"},
           std::pair{TextureName{Kind::CHOCOLATE, MatchColor::ANY, 4}, "chocolate_4"},
           std::pair{TextureName{Kind::CALAVERAS, MatchColor::YELLOW, 2, 2}, "calaveras_yellow_2"},
           std::pair{TextureName{Kind::DROP_DOWN_COLLECTIBLE}, "drop_down_collectible_0"},
           // Names come from files; this one looks like a place to fill.
           std::pair{TextureName{Kind::PEBBLE, MatchColor::ANY, 1, 1, "{id}"}, "pebble_{id}"},
           std::pair{TextureName{Kind::UNKNOWN}, ""},
       }) {
    EXPECT_EQ(name.get(), expected);
  }
  for (const auto& [stored, expected] : {
           std::pair{R"({"type": "break", "object_type": "bomb_breaker", "color": "red"})",
                     "generic_bomb_breaker_goal"},
           std::pair{R"({"type": "break", "object_type": "row_breaker", "color": "red"})", "red_break"},
           std::pair{R"({"type": "break", "object_type": "candy_butterfly", "color": "any"})",
                     "candy_butterfly_generic"},
           std::pair{R"({"type": "break_all", "object_type": "chocolate"})", "chocolate_6"},
           std::pair{R"({"type": "break", "object_type": "peso", "statusData": 2})", "peso_2"},
           std::pair{R"({"type": "collect", "id": "pear"})", "drop_down_collectible_pear"},
           std::pair{R"({"type": "score", "color": "blue"})", "blue"},
           std::pair{R"({"type": "break", "object_type": "from the future"})", "yellow"},
       }) {
    LevelRequirementDef goal;
    goal.fromJSONObject(parseJson(stored));
    EXPECT_EQ(goal.getTargetTextureName(), expected) << stored;
  }
}

TEST(UserUtil, NamesOfALevelMeanTheSame) {
  for (int id = 1; id <= 5000; ++id) {
    const int episode = UserUtil::levelIDtoEp(id), game = UserUtil::levelIDtoGame(id);
    ASSERT_EQ(UserUtil::indexFromEpisodeGame(episode, game), id - 1);
    ASSERT_EQ(UserUtil::levelStrToLevelIndex(UserUtil::levelNumericToEp(id)), id - 1);
    ASSERT_LE(game, UserUtil::getMaxLevelForEpisode(episode));
  }
  for (auto [id, name] :
       {std::pair{180, "12_15"}, std::pair{181, "13_1"}, std::pair{540, "26_15"}, std::pair{3200, "159_20"},
        std::pair{3211, "161_1"}, std::pair{0, "1_1"}, std::pair{-3, "1_1"}}) {
    EXPECT_EQ(UserUtil::levelNumericToEp(id), name);
  }
  // The step to a shorter episode with the same game lands inside it.
  for (auto [episode, game, index] :
       {std::tuple{23, 30, 494}, std::tuple{23, 20, 499}, std::tuple{160, 20, 3209},
        std::tuple{161, 20, 3229}, std::tuple{13, 15, 194}}) {
    EXPECT_EQ(UserUtil::indexFromEpisodeGame(episode, game), index) << episode;
  }
  EXPECT_EQ(UserUtil::getCalculatedNumericId(160, 20), 3220);
  EXPECT_EQ(UserUtil::getEpisodeInfo(0).minLevelNumericId, -14);
}

// Levels in files of their own, and what is loaded of them.
class Loader : public testing::Test {
 protected:
  void TearDown() override {
    LevelLoader::reset();
    ModelManager::instance().clearConfig(ModelManager::LEVEL_DICTIONARY);
    ModelManager::instance().clearConfig(ModelManager::EVENT_DICTIONARY);
    ModelManager::instance().clearConfig(ModelManager::CONFIG_CONVERTER_CONFIG);
    ConfigsGetter::disposeConfigGetter();
  }
  void writeEpisode(int episode, int levels) {
    Value list = Value::list();
    for (int game = 1; game <= levels; ++game) {
      const int id = UserUtil::getCalculatedNumericId(episode, game);
      const Value place = Value::object({{"episode", episode}, {"game", game}, {"numericId", id}});
      Value brief = place.clone();
      brief.set("title", "title " + std::to_string(id));
      brief.set("scores", Value::list({id, id + 1, id + 2}));
      list.push(brief);
      Value full = place.clone();
      full.set("width", 3);
      full.set("height", 3);
      full.set("limit", Value::list({Value::object({{"value", 100 + id}})}));
      full.set("layers", parseJson(R"({"2":{"0_0":{"type":"match_object","repeat":9}}})"));
      write("LevelsConfig/" + LevelLoader::getLevelDataName(id), full);
    }
    write("EpisodeConfig/" + LevelLoader::getEpisodeDataName(episode), Value::object({{"level", list}}));
  }
  void open() {
    const rt::Folder content(folder.path());
    files = std::make_unique<rt::Folder>(folder.path());
    ConfigsGetter::initConfigGetter(std::make_unique<JSONLoader>(*files));
  }
  void write(const std::string& name, const Value& data) {
    const std::filesystem::path file = folder / ("data/configs/LevelsConfig/" + name + ".json");
    std::filesystem::create_directories(file.parent_path());
    std::ofstream(file) << rt::writeJson(Value::object({{"data", data}}));
  }

  rt::TestFolder folder;
  std::unique_ptr<rt::Folder> files;
};

TEST_F(Loader, BringsShortLevelsFirstAndFullOnesWhenNeeded) {
  writeEpisode(1, 3);
  open();
  LevelLoader::loadDefaultByEpisode(1);
  EXPECT_EQ(LevelDictionary::find("1_2")->title, "title 2");
  EXPECT_EQ(LevelDictionary::find("1_2")->width, 0);
  for (int round = 0; round < 2; ++round) {
    LevelLoader::loadLevel(1, 2);
    const rt::Ref<LevelDef> level = LevelDictionary::find("1_2");
    EXPECT_EQ(level->objects().size(), 9u);
    EXPECT_EQ(level->limit, 102);
    EXPECT_EQ(level->title, "title 2") << "the episode's file has the title";
    LevelLoader::removeEpisode(1);
    EXPECT_FALSE(LevelDictionary::find("1_2"));
    LevelLoader::loadDefaultByEpisode(1);
  }
  LevelLoader::loadDefaultByEpisode(2);
  LevelLoader::loadLevel(2, 1);
  EXPECT_FALSE(LevelDictionary::find("2_1"));
  GameConfig::MAX_EPISODES_PACKAGED = 1;
  LevelLoader::reset();
  LevelLoader::removeEpisode(1);
  LevelLoader::loadDefault(false);
  EXPECT_FALSE(LevelDictionary::find("1_1"));
  LevelLoader::loadDefault(false, true);
  EXPECT_TRUE(LevelDictionary::find("1_3"));
  LevelLoader::loadDefaultByEpisode(270);
  EXPECT_EQ(LevelDictionary::find("270_10")->numericId, 4310);
}

TEST_F(Loader, WhatTheServerSpoilsIsPlayedAsItShips) {
  writeEpisode(1, 3);
  open();
  RemoteConfig::current = parseJson(R"({"deltaConfigs": {
    "levelsConfigEp001": [["data.level[0].width", -1], ["data.level[1].title", "new"], ["data.level[2].game", 9]],
    "levelsConfigLev0001": [["data.limit", -5]], "levelsConfigLev0002": [["data.limit", 8]],
    "levelsConfigLev0003": [["data", null]]}})");
  LevelLoader::loadDefaultByEpisode(1);
  std::string levels;
  for (int game = 1; game <= 3; ++game) {
    LevelLoader::loadLevel(1, game);
    const rt::Ref<LevelDef> level = LevelDictionary::find(LevelDef::id(1, game));
    ASSERT_TRUE(level) << game;
    levels += rt::join(level->title, ' ', level->limit, '|');
  }
  RemoteConfig::current = {};
  EXPECT_EQ(levels, "title 1 101|new 8|title 3 103|");
}

TEST_F(Loader, ReplacedLevelsAreOfOnePiece) {
  writeEpisode(1, 15);
  writeEpisode(2, 15);
  // Across episodes both ways, one that is itself replaced, one inside the episode, and one that doesn't
  // exist.
  JSONParser::parse("configConverterConfig",
                    R"({"data": {"dictionary": {"12": 20, "20": 3, "5": 6, "7": 999}}})");
  open();
  LevelLoader::loadDefaultByEpisode(1);
  for (auto [id, source] : {std::pair{12, 20}, std::pair{20, 3}, std::pair{5, 6}, std::pair{6, 6}}) {
    LevelLoader::loadLevel(UserUtil::levelIDtoEp(id), UserUtil::levelIDtoGame(id));
    const rt::Ref<LevelDef> level = LevelDictionary::findByNumericId(id);
    ASSERT_TRUE(level) << id;
    EXPECT_EQ(level->numericId, id);
    EXPECT_EQ(level->title, "title " + std::to_string(source));
    EXPECT_EQ(level->scores[0], source);
    EXPECT_EQ(level->limit, 100 + source);
    EXPECT_EQ(level->replacedLevel.integer(), id == source ? 0 : source);
  }
  EXPECT_EQ(LevelDictionary::find("1_7")->title, "title 7");
}

TEST_F(Loader, EventsReplayLevelsOfTheMap) {
  writeEpisode(1, 15);
  open();
  LevelDictionary::setEventEpisode(ModelManager::EVENT_DICTIONARY, {3, 4000, 9}, 1750000000);
  const rt::Ref<LevelDef> level = LevelDictionary::find("1750000000_3", ModelManager::EVENT_DICTIONARY);
  ASSERT_TRUE(level);
  EXPECT_EQ(level->limit, 109);
  EXPECT_EQ(level->oldNumericId, 9);
  EXPECT_EQ(UserUtil::indexFromEpisodeGame(1750000000, 3, 1750000000), 8);
  EXPECT_EQ(UserUtil::indexFromEpisodeGame(1750000000, 2, 1750000000), -1);
  EXPECT_EQ(LevelDictionary::find("1_9")->numericId, 9);
}

}  // namespace
}  // namespace match
