/*
 * Runs the configuration code on small JSON files in a test folder and on the shipped content. A
 * master names the files, a loader reads them, JSONParser lays server deltas and trials over them
 * and fills ModelManager's models, and InitGameConfig brings numbers from there into GameConfig's
 * static fields. Models, settings, language and RemoteConfig are shared by the whole process, so
 * the fixture empties the models around its tests, and several tests put statics back by hand. The
 * later tests check time formats, devices, page parameters and colour drawing, mostly with tables
 * of cases.
 */
#include <gtest/gtest.h>

#include <cstdlib>
#include <fstream>
#include <memory>

#include "config/ConfigDefs.h"
#include "config/ConfigUpdateManager.h"
#include "config/DeltaHandler.h"
#include "config/ExperimentManager.h"
#include "config/GameConfig.h"
#include "config/GameSetting.h"
#include "config/InitGameConfig.h"
#include "config/JSONLoader.h"
#include "config/JSONParser.h"
#include "config/LoadConfigCommand.h"
#include "config/LocalizationUtil.h"
#include "config/MatchColors.h"
#include "config/ModelManager.h"
#include "config/NotchConfig.h"
#include "config/RemoteConfig.h"
#include "config/TextManager.h"
#include "config/TimeFormat.h"
#include "model/level/LevelDictionary.h"
#include "model/level/LevelLoader.h"
#include "runtime/core/Json.h"
#include "runtime/system/Compression.h"
#include "runtime/system/System.h"
#include "support/Complaints.h"
#include "support/LocalServer.h"
#include "support/TestFolder.h"

namespace match {
namespace {

using rt::parseJson;
using rt::Value;

std::string shippedContent() {
  return rt::Folder::findContent("", "VELLORAN_CONTENT");
}

// Nothing is stored, and there is no net.
struct FakeDownloader : IDownloader {
  // Calls back before it returns, so a whole load runs to its end inside execute(). Config::load
  // and the tests that look at results right after execute() depend on that.
  void load(std::string_view, bool, rt::Object&, Done done) override { done(nullptr); }
  void download(std::string_view, std::string_view, std::string_view, rt::Object&, Done done) override {
    done(nullptr);
  }
};

// Every test begins with empty models and the settings of a fresh start.
class Config : public testing::Test {
 protected:
  // Clearing at both ends keeps a test apart from what ran before it in the same process and
  // leaves nothing in the models for what runs after.
  Config() { clear(); }
  ~Config() override { clear(); }

  // Also called between the rounds of a test that loads twice. It assigns none of GameConfig's
  // static numbers, so a test that depends on one of those has to set or remember it itself.
  static void clear() {
    for (ModelManager::Name name :
         {ModelManager::GAME_CONFIG, ModelManager::STORE_CONFIG, ModelManager::STRING_DICTIONARY,
          ModelManager::LANGUAGE_DICTIONARY, ModelManager::EPISODE_UNLOCK_CONFIG,
          ModelManager::EXPERIMENT_MANAGER_CONFIG, ModelManager::PIGGY_BANK_CONFIG}) {
      ModelManager::instance().getModel(name)->clear();
    }
    // Comes after the loop, so that the experiment manager works from a model that is already
    // empty and not from the trials of the test before.
    ExperimentManager::instance().populateDeltaConfigs();
    RemoteConfig::current = {};
  }

  // An existing file is replaced, which lets a test write another master under the same name. The
  // stream is a temporary and closes at the end of its statement, so the text is on disk before
  // anything loads it.
  void write(const std::string& file, const std::string& text) {
    std::filesystem::create_directories((folder / "data/configs").c_str());
    std::ofstream(folder / ("data/configs/" + file)) << text;
  }
  // Loads what `write` has put there; true when the load came to its end.
  bool load() {
    // The folder and the bootstrap config live just as long as this call. That is enough because
    // the fake downloader answers at once and the command has nothing left to do when execute()
    // returns.
    const rt::Folder content(folder.path());
    const BootstrapConfig embedded(content);
    auto command = rt::make<LoadConfigCommand>(downloader, embedded);
    bool isComplete = false;
    // Has to be registered before execute(), since the event comes while that call is still
    // running. If it doesn't come by then, the result is false.
    command->on(ICommand::COMPLETE, *command, [&](rt::Event&) { isComplete = true; });
    command->execute();
    return isComplete;
  }
  // Looks into the model and not into GameConfig, so it shows what parsing has stored, whether or
  // not InitGameConfig has copied it.
  static const Value& game(std::string_view key) {
    return ModelManager::instance().data(ModelManager::GAME_CONFIG)[key];
  }

  rt::TestFolder folder;
  rt::Ref<FakeDownloader> downloader = rt::make<FakeDownloader>();
  // Read like a string: it is compared with "" when nothing may go wrong, and searched for file or
  // key names when something should.
  rt::Complaints complaints;
};

TEST_F(Config, EverythingThatShipsLoadsQuicklyAndWithoutComplaint) {
  const rt::Clock clock;
  const double start = clock.seconds();
  const rt::Folder content(shippedContent());
  // An assertion and not an expectation: without the built configs the rest of the test would fail
  // in many places for this one reason.
  ASSERT_TRUE(content.exists("data/configs/MasterConfig.json")) << "./workshop builds the configs";
  const BootstrapConfig embedded(content);
  auto command = rt::make<LoadConfigCommand>(downloader, embedded);
  command->execute();
  rt::Device device("/");
  InitGameConfig(clock, device).execute();
  // The device says pt-PT and the texts come from pt_br, which is why "Jogar" is expected below.
  // The language has to be settled before loadLocals() fetches its texts.
  GameConfig::init("pt-PT");
  LocalizationUtil::loadLocals();
  // The getter is shared by the whole process. The test that sets it also disposes of it, here
  // together with the levels, at its end.
  ConfigsGetter::initConfigGetter(std::make_unique<JSONLoader>(content));
  // MAX_EPISODES is read after InitGameConfig has run, so the loop goes as far as the shipped
  // configs open the game.
  for (int episode = 1; episode <= GameConfig::MAX_EPISODES; ++episode)
    LevelLoader::loadDefaultByEpisode(episode);
  // Meant to take less than 150 ms; the machine may be busy.
  EXPECT_LT(clock.seconds() - start, 2);
  std::printf("configs, texts and episodes: %.1f ms\n", (clock.seconds() - start) * 1000);

  EXPECT_EQ(complaints, "");
  // Compares the copied setting with the model it came from, so the test holds for whatever number
  // is shipped.
  EXPECT_EQ(GameConfig::MAX_LIFE, game("maxLives").integer());
  EXPECT_EQ(TextManager().getText("play"), "Jogar");
  EXPECT_EQ(
      ModelManager::instance().getModel(ModelManager::EPISODE_DICTIONARY)->def<EpisodeDef>("1")->background,
      "0");
  // Level keys are "episode_level": for episode 7 the loop looks for "7_1". An episode that is
  // open but has no first level stops the test.
  for (int episode = 1; episode <= GameConfig::MAX_EPISODES; ++episode) {
    ASSERT_TRUE(LevelDictionary::find(std::to_string(episode) + "_1")) << "an open episode without levels";
  }
  const double before = clock.seconds();
  LevelLoader::loadLevel(1, 1);
  // Some 2 ms, and on a busy machine now and then much more.
  EXPECT_LT(clock.seconds() - before, 0.2);
  std::printf("a level: %.2f ms\n", (clock.seconds() - before) * 1000);
  EXPECT_GT(LevelDictionary::find("1_1")->width, 0);
  ConfigsGetter::disposeConfigGetter();
  LevelLoader::reset();
}

// The master mixes a file that breaks off, data of the wrong shape, a file that isn't there, a
// model nobody knows and an unknown source with a usable gameConfig. The load has to reach its end
// all the same, and the complaints have to name the culprits.
TEST_F(Config, WhateverIsWrongIsNamedAndTheRestLoads) {
  write("MasterConfig.json", R"({"data": {
    "gameConfig": {"name": "gameConfig", "src": "embed"},
    "piggyBankConfig": {"name": "piggyBankConfig", "src": "embed"},
    "storeConfig": {"name": "storeConfig", "src": "embed"},
    "episodeUnlockConfig": {"name": "nowhere", "src": "embed"},
    "fromTheFuture": {"name": "future", "src": "embed"},
    "adsOOLConfig": {"name": "x", "src": "carrier pigeon"}}})");
  // The text stops in the middle of "true" on its third line, hence the ":3:" that the complaint
  // must carry after the file name.
  write("piggyBankConfig.json", "{\n  \"data\": {\n    \"newLevels\": tru");
  write("storeConfig.json", R"({"data": [1, 2]})");
  // Three kinds of number in one file: a list is refused and leaves the setting as it was, the
  // text "60" is read as 60, and 2.9 loses its fraction and becomes 2.
  write(
      "gameConfig.json",
      R"({"data": {"maxLives": [7], "lifeReplenishTime": "60", "sodaGoal": 2.9, "fromTheFuture": {"a": 1}}})");
  write("future.json", R"({"data": {}})");

  // Remembered before the load because the fixture doesn't reset this static: an earlier test may
  // have left another number in it.
  const int lives = GameConfig::MAX_LIFE;
  EXPECT_TRUE(load());
  EXPECT_NE(complaints.find("piggyBankConfig.json:3:"), std::string::npos) << complaints;
  EXPECT_NE(complaints.find("storeConfig.json"), std::string::npos) << complaints;
  EXPECT_NE(complaints.find("nowhere.json"), std::string::npos) << complaints;

  rt::Clock clock;
  rt::Device device("/");
  InitGameConfig(clock, device).execute();
  EXPECT_EQ(GameConfig::MAX_LIFE, lives);
  EXPECT_NE(complaints.find("maxLives"), std::string::npos) << complaints;
  EXPECT_EQ(GameConfig::LIFE_REPLENISH_TIME, 60);
  EXPECT_EQ(GameConfig::SODA_GOAL, 2);
}

TEST_F(Config, TheStartNeverWaitsForAMasterThatCannotBeRead) {
  // An empty entry means that no file is written, by the check on its first character. Then come a
  // master that breaks off, one that is a list, and one that can be read but names no files.
  // COMPLETE must come in each round, or the game would wait for good.
  for (const char* master : {"", "{\"data\"", "[]", "{\"data\": {}}"}) {
    if (*master) write("MasterConfig.json", master);
    EXPECT_TRUE(load()) << master;
  }
}

// The levels and the master are kept on the device, where the next start reads them.
TEST_F(Config, NewerFilesAreFetchedAndChecked) {
  // The numbers tell where a value came from: 9 is the server's good answer, 4 the copy kept on
  // the device, and 99 an answer that doesn't fit the checksum.
  const std::string fresh = R"({"data": {"maxLives": 9}})", old = R"({"data": {"maxLives": 4}})";
  for (bool isGood : {true, false}) {
    // Without this the 9 of the first round would still be in the model when the second one
    // starts.
    clear();
    const rt::LocalServer server([&](const std::string&) {
      return rt::LocalServer::answer(200, isGood ? fresh : R"({"data": {"maxLives": 99}})");
    });
    rt::System system("test", {folder.path(), folder / "kept"});
    system.data.write("LevelsConfig.json", old);
    std::string digest = rt::md5(fresh);
    // Checksums have to match whatever the case of their letters. If the first character is a
    // digit, toupper leaves it as it is.
    digest[0] = static_cast<char>(std::toupper(digest[0]));
    // The key says which model is filled and "name" which file it is read from. So the text of
    // LevelsConfig.json ends up in gameConfig, where game() finds it.
    const std::string master =
        R"({"data": {"gameConfig": {"name": "LevelsConfig", "src": "storage", "checksum": ")" + digest +
        R"("}}})";
    system.data.write("MasterConfig.json", master);
    const BootstrapConfig embedded(system.content);
    auto loader = rt::make<BootstrapConfigLoader>(
        rt::make<FileDownloader>(system.content, system.data, system.http), embedded);
    int ends = 0;
    // The loader just hands over texts under the names of their models; parsing is up to the
    // listener. The cast holds because DATA_LOADED is sent with this event type.
    loader->on(BoostrapConfigEvent::DATA_LOADED, *loader, [](rt::Event& event) {
      const auto& loaded = static_cast<BoostrapConfigEvent&>(event);
      JSONParser::parse(loaded.name, loaded.text);
    });
    loader->on(BoostrapConfigEvent::COMPLETE, *loader, [&](rt::Event&) { ++ends; });
    // The checksum passed is that of the master just written to the device, so the kept master is
    // up to date. The server couldn't supply one: it answers any request with a game config.
    loader->load("MasterConfig", server.url("/"), rt::md5(master));
    // The answer comes over a real connection and is taken in by update(), so the test has to keep
    // calling it. It gives up after 5000 rounds of at least a millisecond, and `ends` is then
    // still 0.
    for (int i = 0; i < 5000 && ends == 0; ++i) {
      std::this_thread::sleep_for(std::chrono::milliseconds(1));
      system.update();
    }
    EXPECT_EQ(game("maxLives").integer(), isGood ? 9 : 4);
    EXPECT_EQ(ends, 1);
    // A good answer replaces the kept file. A bad one must neither reach the model nor overwrite
    // the copy, which the next start would read.
    EXPECT_EQ(system.data.read("LevelsConfig.json"), isGood ? fresh : old);
  }
}

TEST_F(Config, ServerAndTrialsChangeConfigsInTheirOrder) {
  // Sets are applied in the order of their names as text: "set10" comes before "set2", so `a` ends
  // at 2, whereas the order of the document or of the numbers would give 10. A set may be a list
  // or an object of changes, and entries without a path or null are passed over.
  RemoteConfig::current = parseJson(R"({
    "deltaConfigs": {"gameConfig": {"set2": [["data.a", 2]], "set10": {"x": ["data.a", 10]}, "SET1": [["data.b", 1], [""], null]},
                     "piggyBankConfig": {"data": {"newLevels": true}},
                     "storeConfig": [["data.objects[0]", {"name": "new"}]]},
    "overrideConfigs": {"storeConfig": {"mode": "add", "data": {"objects": [{"name": "new"}, {"name": "more"}]}}},
    "experiments": {"any": {"keys": ["chosen"]}}})");
  // Parsed before gameConfig, because trials are applied while that file is parsed. "late" is
  // enabled by itself, "chosen" by the server's keys, and "off" by neither. Lower priorities go
  // first: "chosen" with "1" writes "early", then "late" with 5.9 overwrites it. A change without
  // a value, here `data.d`, removes the key.
  JSONParser::parse("experimentsConfig", R"({"data": {"enabled": true, "experiments": {
    "late": {"enabled": true, "priority": 5.9, "modifications": [{"config": "gameConfig", "delta": [["data.c", "late"]]}]},
    "chosen": {"priority": "1", "modifications": [{"config": "gameConfig", "delta": [["data.c", "early"], ["data.d"]]}]},
    "off": {"modifications": [{"config": "gameConfig", "delta": [["data.c", "off"]]}]}}}})");
  JSONParser::parse("gameConfig", R"({"data": {"a": 0, "b": 0, "c": "", "d": 4, "e": 5}})");
  EXPECT_EQ(ModelManager::instance().data("gameConfig"),
            parseJson(R"({"a": 2, "b": 1, "c": "late", "e": 5})"));

  JSONParser::parse("piggyBankConfig", R"({"data": {"newLevels": false, "minUnlockedLevel": 3}})");
  EXPECT_EQ(ModelManager::instance().data("piggyBankConfig"),
            parseJson(R"({"newLevels": true, "minUnlockedLevel": 3})"));
  // The delta comes first and turns "old" into "new"; the override then adds what isn't there yet,
  // so just "more" joins. The other way round, "new" would stand in the list twice.
  JSONParser::parse("storeConfig", R"({"data": {"objects": [{"name": "old"}]}})");
  EXPECT_EQ(ModelManager::instance().data("storeConfig"),
            parseJson(R"([{"name": "new"}, {"name": "more"}])"));

  // With the services off, neither the server's deltas nor the trials are applied, though both are
  // still set. The switch matters while parsing, so it is turned back on before the results are
  // checked.
  GameConfig::ENABLE_GS = false;
  JSONParser::parse("piggyBankConfig", R"({"data": {"newLevels": false}})");
  JSONParser::parse("gameConfig", R"({"data": {"c": "ours"}})");
  GameConfig::ENABLE_GS = true;
  // The default is true, so a missing key would fail here as well as a wrong one.
  EXPECT_FALSE(ModelManager::instance().data("piggyBankConfig")["newLevels"].boolean(true));
  EXPECT_EQ(game("c").text(), "ours") << "trials belong to the services too";
}

TEST_F(Config, AChangeOfTheServersLoadsAllAnew) {
  write("MasterConfig.json", R"({"data": {
    "stringDictionary": {"name": "TextConfig_Key", "src": "embed"},
    "gameConfig": {"name": "gameConfig", "src": "embed"}}})");
  write("gameConfig.json", R"({"data": {"sodaGoal": 4}})");
  // The key file and the language files belong together by position: the first key, "play", gets
  // the first text of whichever language is loaded.
  write("TextConfig_Key.json", R"({"texts": ["play"]})");
  write("TextConfig_de_de.json", R"({"texts": ["Spielen"]})");
  write("TextConfig_fr_fr.json", R"({"texts": ["Jouer"]})");
  const rt::Folder content(folder.path());
  const BootstrapConfig embedded(content);
  const auto first = rt::make<LoadConfigCommand>(downloader, embedded);
  first->execute();
  LocalizationUtil::deviceLanguage = "de-DE";
  LocalizationUtil::mapLanguageAndLocale();
  LocalizationUtil::loadLocals();
  EXPECT_EQ(TextManager().getText("play"), "Spielen");

  const auto services = rt::make<rt::EventDispatcher>();
  const rt::Clock clock;
  const rt::Device device("/");
  const auto updates = rt::make<ConfigUpdateManager>(downloader, embedded, clock, device);
  updates->init(*services);
  // The file says 4, and the delta makes it 6 and then 7. The event alone has to bring the number
  // into GameConfig, as InitGameConfig isn't called here. The second round shows that the manager
  // goes on listening after a reload.
  for (int goal : {6, 7}) {
    RemoteConfig::current = parseJson("{\"deltaConfigs\": {\"gameConfig\": [[\"data.sodaGoal\", " +
                                      std::to_string(goal) + "]]}}");
    services->dispatchEventWith("gsConfigChange");
    EXPECT_EQ(GameConfig::SODA_GOAL, goal);
  }
  // Unlike above, loadLocals() isn't called. After the reload, a change of language must be enough
  // to get at its texts.
  LocalizationUtil::deviceLanguage = "fr-FR";
  LocalizationUtil::mapLanguageAndLocale();
  EXPECT_EQ(TextManager().getText("play"), "Jouer") << "a language still comes after that";
}

TEST_F(Config, PagesAreLaidOverFilesThatAreReadByName) {
  struct Case {
    const char *page, *file, *result;
  };
  const auto services = rt::make<rt::EventDispatcher>();
  const auto handler = rt::make<DeltaHandler>();
  EXPECT_EQ(handler->applyDeltas(parseJson("{\"a\": 1}"), "any"), parseJson("{\"a\": 1}"));
  handler->setServices(*services);
  // In turn: "__tuning" replaces a list whole, so the 7 goes too. A null keeps the file's entry,
  // and objects are merged. A zero on either side also keeps the file's entry, while places beyond
  // its end are filled from the page. "__del" cuts a list off at its place, so the 4 behind it is
  // lost. An empty list empties the file's. As a member, "__del" removes the key, even one that
  // isn't there, and an object may replace a number.
  for (const Case& each : {
           Case{R"({"a": {"__tuning": [1, 2]}})", R"({"a": [5, 6, 7]})", R"({"a": [1, 2]})"},
           Case{R"({"a": [null, {"a": 1}]})", R"({"a": [{"a": 0}, {"a": 5}]})",
                R"({"a": [{"a": 0}, {"a": 1}]})"},
           Case{R"({"a": [0, 9, 9, 9, null]})", R"({"a": [1, 0, 3]})", R"({"a": [1, 0, 9, 9, null]})"},
           Case{R"({"a": [1, 2, "__del", 4]})", R"({"a": [5, 6, 7, 8, 9]})", R"({"a": [1, 2]})"},
           Case{R"({"a": []})", R"({"a": [1]})", R"({"a": []})"},
           Case{R"({"a": "__del", "b": "__del", "c": {"d": 1}})", R"({"a": 1, "c": 2})",
                R"({"c": {"d": 1}})"},
       }) {
    // The page is stored under the name that applyDeltas is given, and must be in place before the
    // event, which tells the handler to take it up.
    RemoteConfig::current = Value::object({{"any", parseJson(each.page)}});
    services->dispatchEventWith("gsConfigChange");
    EXPECT_EQ(handler->applyDeltas(parseJson(each.file), "any"), parseJson(each.result)) << each.page;
  }
  std::string heard;
  handler->on(DeltaHandler::AB_TEST_IN_CONFIG, *handler,
              [&](rt::Event& event) { heard += rt::writeJson(event.data()); });
  const Value tested = parseJson(R"({"ab": {"test": "group"}, "c": 3})");
  // The last page would turn `c` into an object, but it was already laid over "any" in the loop,
  // so the file comes back as it went in. The third argument of the next call forces another pass,
  // and just that one reports the test. Both get a copy, so that `tested` stays fit for
  // comparison.
  EXPECT_EQ(handler->applyDeltas(tested.clone(), "any"), tested) << "nothing has changed since";
  handler->applyDeltas(tested.clone(), "any", true);
  EXPECT_EQ(heard, R"({"testId":"test","groupId":"group"})");
}

TEST_F(Config, SettingsFollowTheirRules) {
  struct Case {
    ConfigSetting::Rule rule;
    int values[3];
  };
  static int setting;  // the table keeps it
  int changes = 0;
  // Starting from 5, the file says 7, 3 and 0 in turn. LOWER ignores the 7 and follows down to 3
  // and 0; RAISE takes the 7 and stays there; UNLESS_ZERO stops at 3.
  for (const Case& each :
       {Case{ConfigSetting::Rule::COPY, {7, 3, 0}}, Case{ConfigSetting::Rule::UNLESS_ZERO, {7, 3, 3}},
        Case{ConfigSetting::Rule::LOWER, {5, 3, 0}}, Case{ConfigSetting::Rule::RAISE, {7, 7, 7}}}) {
    setting = 5;
    const int loaded[] = {7, 3, 0};
    for (int i = 0; i < 3; ++i) {
      JSONParser::parse("gameConfig", "{\"data\": {\"test\": " + std::to_string(loaded[i]) + "}}");
      ConfigSetting{ModelManager::GAME_CONFIG, "test", &setting, each.rule, [&] { ++changes; }}.apply();
      EXPECT_EQ(setting, each.values[i]) << static_cast<int>(each.rule) << ' ' << i;
    }
  }
  // The callback runs when the number really changes, not at each apply(). COPY changes three
  // times, UNLESS_ZERO and LOWER twice, RAISE once.
  EXPECT_EQ(changes, 3 + 2 + 2 + 1);
  // One that joins late isn't late.
  setting = 5;
  JSONParser::parse("gameConfig", R"({"data": {"late": 8}})");
  // The config was parsed before this setting joined the table, so add() has to apply it at once;
  // otherwise it would stay at 5 until something else did.
  ConfigSetting::add({ModelManager::GAME_CONFIG, "late", &setting});
  EXPECT_EQ(setting, 8);
  // A later file adds to the game's config.
  JSONParser::parse("gameConfig", R"({"data": {"other": 1}})");
  // The 0 is from the last round of the loop and has outlived two files that don't mention it. The
  // default of -1 tells it from a missing key.
  EXPECT_EQ(game("test").integer(-1), 0);
}

// Whoever listens hears of no number that doesn't last.
TEST_F(Config, EpisodesOpenByConfigOrByDate) {
  std::string heard;
  ConfigSetting::whenChanged("maxEpisodes", [&] { heard += std::to_string(GameConfig::MAX_EPISODES) + ' '; });
  GameConfig::MAX_EPISODES = 121;
  const rt::Clock clock;
  const rt::Device device("/");
  // The date lies a hundred steps of 1209600 seconds after the first term, and 100 is the number
  // of episodes that it has to open below.
  const std::string date = std::to_string(1362009600 + 100 * 1209600);
  for (const std::string& game :
       {std::string("{}"),
        "{\"autoWorldUnlock\": true, \"autoWorldUnlockCheatSecondsTimestamp\": " + date + "}"}) {
    for (const char* episodes : {"100", "130"}) {
      JSONParser::parse("episodeUnlockConfig", rt::join("{\"data\": {\"maxEpisodes\": ", episodes, "}}"));
      JSONParser::parse("gameConfig", "{\"data\": " + game + "}");
      InitGameConfig(clock, device).execute();
    }
  }
  // By config, 100 doesn't lower the 121 and 130 raises it. By date, both rounds end at 100, so
  // that is heard once, and the 130 in the last file isn't heard at all.
  EXPECT_EQ(heard, "130 100 ");
  EXPECT_EQ(GameConfig::MAX_EPISODES_PACKAGED, 100);
  // An empty function takes the place of the listener, which holds a reference to `heard` and
  // mustn't outlive this test.
  ConfigSetting::whenChanged("maxEpisodes", {});

  // A server may say anything.
  const rt::Folder content(shippedContent());
  ConfigsGetter::initConfigGetter(std::make_unique<JSONLoader>(content));
  const int shipped = ConfigsGetter::getConfig("episodeUnlockConfig")["data"]["maxEpisodes"].integer();
  ASSERT_GT(shipped, 1);
  // Later files add to the model, so the autoWorldUnlock of the loop would still be true if it
  // weren't overwritten here.
  JSONParser::parse("gameConfig", R"({"data": {"autoWorldUnlock": false}})");
  // What a server says is held between 1 and the shipped number: one episode too many comes back
  // to `shipped`, and -1 becomes 1.
  for (const auto& [said, taken] : {std::pair(2000000000, shipped), {shipped + 1, shipped}, {-1, 1}}) {
    // A config doesn't lower this setting, as the 121 above shows, so without the reset the number
    // of one round would hide the result of the next.
    GameConfig::MAX_EPISODES = 1;
    JSONParser::parse("episodeUnlockConfig", rt::join(R"({"data": {"maxEpisodesPackaged": )", said,
                                                      R"(, "maxEpisodes": )", said, "}}"));
    InitGameConfig(clock, device).execute();
    EXPECT_EQ(GameConfig::MAX_EPISODES, taken) << said;
    EXPECT_EQ(GameConfig::MAX_EPISODES_PACKAGED, taken) << said;
  }
  ConfigsGetter::disposeConfigGetter();
  GameConfig::MAX_EPISODES = GameConfig::MAX_EPISODES_PACKAGED = 1;
}

TEST_F(Config, LanguagesFollowTheDevice) {
  // Region and language needn't match the device: es-US gets the Mexican texts and pt-PT the
  // Brazilian ones. A script between language and region is tolerated, "fr" alone gets its usual
  // region, and languages without texts fall back to en_us.
  for (auto [device, locale] :
       {std::pair{"es-US", "es_mx"}, std::pair{"es-ES", "es_es"}, std::pair{"pt-PT", "pt_br"},
        std::pair{"zh-Hans-CN", "zh_cn"}, std::pair{"nl-NL", "en_us"}, std::pair{"fr", "fr_fr"},
        std::pair{"", "en_us"}}) {
    LocalizationUtil::deviceLanguage = device;
    EXPECT_EQ(LocalizationUtil::mapLanguageAndLocale(), locale) << device;
  }
  // The last digit decides, except from 11 to 14: 21 goes like 1, and 22 and 104 like 2, but 11
  // and 112 take the form of 5.
  for (auto [amount, form] : {std::pair{1, "1"}, std::pair{21, "1"}, std::pair{22, "2"}, std::pair{5, "5"},
                              std::pair{11, "5"}, std::pair{112, "5"}, std::pair{104, "2"}}) {
    EXPECT_EQ(LocalizationUtil::RussianPlurals(amount, "1", "2", "5"), form) << amount;
  }
}

TEST_F(Config, TextsSayWhatIsMissing) {
  JSONParser::parse(
      "stringDictionary",
      R"({"texts": ["price", "virtual_currency_name", "price_web", "empty", "days", "hhs", "mins"]})");
  // Matched with the keys by position, so "price" is "%vc or %vc" and "coins" is put in for both
  // marks.
  JSONParser::parse("stringDictionary_en_us",
                    R"({"texts": ["%vc or %vc", "coins", "free", "", "d", "h", "min"]})");
  EXPECT_EQ(TextManager().getText("price"), "coins or coins");
  // On the web a key with "_web" at its end goes first: "price" is then read from "price_web". The
  // flag is static and is set back below.
  TextManager::isWeb = true;
  EXPECT_EQ(TextManager().getText("price"), "free");
  TextManager::isWeb = false;
  EXPECT_EQ(TextManager().getText("empty"), "*empty*");
  EXPECT_EQ(TimeFormat::formatTimeDaysShort(86400), "1 d 0 h");
  // 7199 seconds are one second short of two hours. The hours are cut off, not rounded.
  EXPECT_EQ(TimeFormat::formatTimeShowOnly(7199, TimeFormat::HOURS), "1 h");
}

TEST(TimeFormat, ReadsLikeAClock) {
  struct Case {
    double duration;
    TimeFormat::Level level;
    bool sum, always;
    const char* text;
  };
  // With `sum`, larger units go into the first one shown: 3725 seconds are 62 minutes and 5
  // seconds. Without `always`, the seconds are dropped at ten hours but not yet at one. Negative
  // times read as zero.
  for (const Case& each : {Case{3725, TimeFormat::HOURS, false, false, "1:02:05"},
                           Case{36005, TimeFormat::HOURS, false, false, "10:00"},
                           Case{36005, TimeFormat::HOURS, false, true, "10:00:05"},
                           Case{125, TimeFormat::MINUTES, false, true, "2:05"},
                           Case{3725, TimeFormat::MINUTES, true, true, "62:05"},
                           Case{65, TimeFormat::SECONDS, true, false, ":65"},
                           Case{-3, TimeFormat::HOURS, false, false, "0:00:00"}}) {
    EXPECT_EQ(TimeFormat::formatTime(each.duration, each.level, each.sum, each.always), each.text);
  }
  // 90061 is 86400 + 3600 + 60 + 1, one of each unit, so a unit that is swapped or carried wrongly
  // shows up.
  EXPECT_EQ(TimeFormat::formatTimeDays(90061), "01:01:01:01");
}

TEST(GameConfigTest, KnowsItsDevice) {
  struct Size {
    double width, height, stageWidth, stageHeight;
  };
  // The shorter side becomes 640 and the longer follows: 1920 * 640 / 1080 gives 1138. Where the
  // longer side would fall below 960, as 2048 would with 853, it is set to 960 and the shorter
  // follows, here 720.
  for (const Size& each :
       {Size{1080, 1920, 640, 1138}, Size{1536, 2048, 720, 960}, Size{1920, 1080, 1138, 640},
        Size{1125, 2436, 640, 1386}, Size{640, 960, 640, 960}, Size{2048, 1536, 960, 720}}) {
    EXPECT_EQ(GameConfig::getLogicalStageSize(each.width, each.height),
              (rt::Point{each.stageWidth, each.stageHeight}));
  }
  struct Phone {
    const char *maker, *system;
    int game, map;
    bool ratings;
  };
  for (const Phone& each :
       {Phone{"Google Android", "Android 14", 1, 1, false},
        Phone{"Apple iOS", "iPhone OS 10.2 iPhone9,1", 3, 3, false},
        Phone{"Apple iOS", "iPhone OS 12.4 iPad3,1", 2, 1, true},
        Phone{"Apple iOS", "iPhone OS 9.3.5 iPhone4,1", 1, 1, false}, Phone{"Linux", "", 3, 3, false}}) {
    // Set back before each phone, or the true of the iPad could be taken for the result of the
    // phone after it.
    GameConfig::INGAME_RATING_SYSTEM = false;
    GameConfig::initPerformanceVariables(each.maker, each.system);
    EXPECT_EQ(GameConfig::CURRENT_GRAPHICAL_SETTING, each.game) << each.system;
    EXPECT_EQ(GameConfig::CURRENT_GRAPHICAL_SETTING_MAP, each.map) << each.system;
    EXPECT_EQ(GameConfig::INGAME_RATING_SYSTEM, each.ratings) << each.system;
  }
}

TEST(GameConfigTest, ReadsWhoItIs) {
  const rt::Folder content(shippedContent());
  GameConfig::loadConfigWithDescriptor(content.read("data/configs/application.xml").value_or(""),
                                       "Google Android");
  EXPECT_EQ(GameConfig::BUNDLE_ID, "com.velloran.game");
  EXPECT_EQ(GameConfig::VENDOR, VendorFlag::GOOGLE);
  EXPECT_NE(GameConfig::VERSION, "");
  GameConfig::loadConfigWithDescriptor(
      "<key>friendsAppID</key><string>17</string>"
      "<key>friendsPageURL</key><string>https://fair/</string>",
      "Linux");
  // Reads both ids and empties them in one go, as they are static and later tests shouldn't meet
  // them.
  EXPECT_EQ(std::exchange(GameConfig::FB_LIVE_APP_ID, "") + std::exchange(GameConfig::FB_APP_URL, ""),
            "17https://fair/");
  // The same descriptor for two makers: its vendor entry counts for the first but not on Linux. Of
  // the two "gp" parts in the id, the inner one goes and the last stays.
  for (const auto& [maker, vendor] : {std::pair("Apple iOS", VendorFlag::AMAZON), {"Linux", ""}}) {
    GameConfig::loadConfigWithDescriptor("<id>a.b.gp.c.gp</id><key>vendor</key> <string>Amazon</string>",
                                         maker);
    EXPECT_EQ(GameConfig::BUNDLE_ID, "a.b.c.gp");
    EXPECT_EQ(GameConfig::VENDOR, vendor) << maker;
  }
}

// The page goes to an address with that name in it.
TEST(GameConfigTest, TakesNothingButANameFromThePage) {
  // Puts a known name in place, so that a refused parameter can be recognised by "ours"; the
  // former one is put back at the end.
  const std::string before = std::exchange(GameConfig::FB_LIVE_APP_NS, "ours");
  // Letters, digits, hyphen and underscore pass. A value with colons, brackets, slashes or dots is
  // dropped whole, not trimmed, and the game's own name stays.
  for (const auto& [given, taken] : {std::pair("their-fair_2", "their-fair_2"),
                                     {"javascript:alert(1)//", "ours"},
                                     {"../other", "ours"},
                                     {"", "ours"}}) {
    GameConfig::initPageParameters(rt::Value::object({{"fb_app_ns", given}}));
    // FB_APP_NS is worked out here, so the page's parameters must be given before. For the same
    // reason init() runs once more after the clean-up.
    GameConfig::init("en-US");
    EXPECT_EQ(GameConfig::FB_APP_NS, taken);
  }
  GameConfig::FB_LIVE_APP_NS = before;
  GameConfig::initPageParameters(rt::Value::object());
  GameConfig::init("en-US");
}

TEST(MatchColors, AreDrawnByWeight) {
  // A fixed seed, so that a failure can be repeated.
  RandomUtil random(3);
  ColorWeights weights;
  weights.set(MatchColor::RED, 1);
  weights.set(MatchColor::BLUE, 1);
  for (int i = 0; i < 50; ++i) {
    // Two colours may be drawn, so the first two places get different ones and the third stays
    // ANY.
    const std::vector<MatchColor> pair =
        selectMultiColor(multiColor("any-any-any"), weights, 2, MatchColor::RED, random);
    ASSERT_NE(pair[0], pair[1]);
    ASSERT_EQ(pair[2], MatchColor::ANY);
  }
  // "random" becomes the colour passed in, red. "any" has to differ from it, and blue is the one
  // other colour with a weight.
  EXPECT_EQ(toText(selectMultiColor(multiColor("random-any"), weights, 2, MatchColor::RED, random)),
            "red-blue");
  // Weights of zero or less can't be drawn, so nothing is left and the answer is NONE.
  weights.set(MatchColor::RED, -3);
  weights.set(MatchColor::BLUE, 0);
  EXPECT_EQ(selectColor(weights, random), MatchColor::NONE);
  EXPECT_EQ(colorToName(0), MatchColor::BLACK);
}

}  // namespace
}  // namespace match
