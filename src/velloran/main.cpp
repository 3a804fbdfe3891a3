// Starts the game, or plays it from a file.

#include <algorithm>
#include <cstdio>
#include <filesystem>
#include <fstream>
#include <map>
#include <sstream>
#include <string>
#include <vector>

#include "app/NotificationType.h"
#include "app/device/TestPhone.h"
#include "config/DevelopersBuild.h"
#include "config/JSONParser.h"
#include "config/ModelManager.h"
#include "controller/GameController.h"
#include "dev/CompanionHost.h"
#include "dev/Console.h"
#include "dev/DescribedPopups.h"
#include "dev/GameCommandController.h"
#include "dev/PieceSheets.h"
#include "dev/RandomPlay.h"
#include "features/ads/TestAdService.h"
#include "features/profile/User.h"
#include "features/reminders/LocalNotificationsManager.h"
#include "features/social/FriendsFile.h"
#include "features/start/Application.h"
#include "features/store/TestPurchaseService.h"
#include "features/web/TestPage.h"
#include "model/level/LevelDictionary.h"
#include "model/level/LevelLoader.h"
#include "runtime/core/Log.h"
#include "runtime/core/Numbers.h"
#include "runtime/engine/Driver.h"
#include "runtime/gallery/Gallery.h"
#include "runtime/system/Launch.h"
#include "runtime/system/window/Notice.h"
#include "ui/gallery/KitGallery.h"

namespace {

constexpr const char* USAGE = R"(usage: velloran [options]

  --drive FILE    plays the steps of FILE off screen, as fast as it can; see Driver.h
  --random N      N seconds of random touches, off screen and as fast as it can; tells what came of them
  --level 1_5     begins with that level at once, and opens the way to it
  --unasked       asks neither for the player's age nor whether they agree to anything
  --console       has a line for the developers' commands
  --dev           has the developers' buttons on the map and in levels
  --companion     can be found, read and changed by tools/companion on this machine, in developers' builds
  --set C.K=V     lays a value over a config for this run, such as gameConfig.exceptionConsoleEnabled=true,
                  gameConfig.liveCheatingEnabled=true or pidControllerConfig.enabled=true
  --events        prints what the analysts are told; it lies in events.log, beside what the player achieves
  --gallery       shows every drawing feature on one page
  --kit           shows every part of the interface on one page
  --pieces DIR    writes pictures of boards with every kind of piece in all its stages
  --size 640x960  in pixels
  --purchases X   how purchases for real money end, of which none is taken: paid, refused, cancelled, late,
                  refused_late, twice, after_restart or never
  --videos X      how rewarded videos end, for which a dark panel stands: seen, cancelled, failed or never;
                  none for a device without ads
  --server URL    where all servers are, http://127.0.0.1:7080 for the one that ./serve starts
  --friends FILE  has a network of friends to log in to, such as tools/server/world/friends.json
  --me NAME       which of them plays, by first name or id
  --login X       how logins there end: success, fail, cancel, lost, or ask each time
  --device FILE   plays a phone, as a JSON record describes it; see TestPhone.h and tests/drive/phone.json
  --device web    plays a browser: the page knows who plays (--friends), the server keeps the game (--server)
  --day N         off screen, begins so many days after New Year 2026
  --seed N        the same seed and moves give the same game
  --content DIR   where the game's own files lie
  --data DIR      where it keeps what the player achieves
  LANGUAGE=ja_JP before the game's name chooses the language, as on any desktop
  NAME=VALUE …    plays all levels without a player, in developers' builds; see IntegrationTestManager.h
)";

struct Options {
  std::string drive, content, data, level, pieces, server, device;
  std::string friends, me, login = "success";
  std::map<std::string, rt::Value> configs;
  int width = 640, height = 960;
  int seed = 0;
  int random = 0;
  int day = 0;
  match::TestPurchaseService::Outcome purchases = match::TestPurchaseService::Outcome::PAID;
  bool console = false, companion = false, events = false, unasked = false, gallery = false, kit = false;
  match::TestAdService::Outcome videos = match::TestAdService::Outcome::SEEN;
};

// "gameConfig.devTool=true"
bool readSetting(const std::string& text, Options& options) {
  const size_t dot = text.find('.'), equals = text.find('=', dot);
  if (dot == 0 || equals == text.npos || equals == dot + 1) return false;
  const std::string config = text.substr(0, dot);
  if (!match::ModelManager::instance().getModel(config)) return false;
  options.configs[config].set(text.substr(dot + 1, equals - dot - 1),
                              rt::readLoosely(text.substr(equals + 1)));
  return true;
}

// Options that stand alone, and those with a word or a number behind them.
constexpr std::pair<std::string_view, bool Options::*> SWITCHES[] = {
    {"--unasked", &Options::unasked}, {"--events", &Options::events},   {"--companion", &Options::companion},
    {"--console", &Options::console}, {"--gallery", &Options::gallery}, {"--kit", &Options::kit}};
constexpr std::pair<std::string_view, std::string Options::*> WORDS[] = {
    {"--drive", &Options::drive}, {"--content", &Options::content}, {"--pieces", &Options::pieces},
    {"--data", &Options::data},   {"--server", &Options::server},   {"--friends", &Options::friends},
    {"--me", &Options::me},       {"--login", &Options::login},     {"--device", &Options::device}};
constexpr std::pair<std::string_view, int Options::*> NUMBERS[] = {
    {"--seed", &Options::seed}, {"--day", &Options::day}, {"--random", &Options::random}};

template <class Rows>
auto* memberOf(const Rows& rows, std::string_view name, Options& options) {
  const auto row = std::ranges::find(rows, name, [](const auto& each) { return each.first; });
  return row == std::end(rows) ? nullptr : &(options.*row->second);
}

bool readValue(std::string_view name, const std::string& value, Options& options) {
  if (std::string* word = memberOf(WORDS, name, options)) return *word = value, true;
  if (int* number = memberOf(NUMBERS, name, options)) return *number = std::atoi(value.c_str()), true;
  if (name == "--set") return readSetting(value, options);
  if (name == "--purchases") return match::TestPurchaseService::read(value, options.purchases);
  if (name == "--videos") return match::TestAdService::read(value, options.videos);
  if (name == "--size") return std::sscanf(value.c_str(), "%dx%d", &options.width, &options.height) == 2;
  if (name != "--level") return false;
  int episode = 0, game = 0;
  options.level = value;
  return std::sscanf(value.c_str(), "%d_%d", &episode, &game) == 2;
}

bool read(const std::vector<std::string>& arguments, Options& options) {
  for (size_t i = 0; i < arguments.size(); ++i) {
    const std::string& word = arguments[i];
    // The app hears of them by itself.
    if (!word.starts_with('-') && word.find('=') != word.npos) continue;
    if (bool* isOn = memberOf(SWITCHES, word, options))
      *isOn = true;
    else if (word == "--dev")
      readSetting("gameConfig.devTool=true", options);
    else if (++i == arguments.size() || !readValue(word, arguments[i], options))
      return false;
  }
  return options.width > 0 && options.height > 0;
}

int drive(rt::Engine& engine, rt::EventDispatcher& bus, const std::string& file) {
  std::ifstream script(file);
  script.peek();  // a folder opens too, but can't be read
  std::stringstream text;
  text << script.rdbuf();
  std::string error = script ? "" : "can't read " + file;
  rt::Driver driver(engine, bus);
  const bool isPlayed = script && driver.run(text.str(), file, error);
  const int code = engine.end();
  if (isPlayed) return code;
  std::fprintf(stderr, "%s\n", error.c_str());
  return 1;
}

int playAtRandom(rt::Engine& engine, match::Singleton& singleton, const Options& options) {
  const auto player = rt::make<match::RandomPlay>(engine, singleton, options.seed);
  const bool isPlayed = player->play(options.random);
  std::puts(player->report().c_str());
  const int code = engine.end();
  return isPlayed ? code : 1;
}

int run(rt::Engine& engine, rt::EventDispatcher& bus, const Options& options) {
  return options.drive.empty() ? engine.run() : drive(engine, bus, options.drive);
}

// For those who draw and build, without the game around it.
int showPage(rt::Engine& engine, const match::BuildConfig& build, const Options& options) {
  match::Singleton singleton(engine, build);
  if (options.gallery) {
    engine.stage->addChild(rt::gallery(engine.frames));
  } else {
    singleton.load(match::KitGallery::SCENES, *engine.stage, [&engine] {
      const auto kit = rt::make<match::KitGallery>();
      kit->addOpener("carousel", &match::DescribedPopups::showCarousel);
      engine.stage->addChild(kit);
    });
  }
  const int code = run(engine, singleton.bus(), options);
  engine.stage->removeChildren(0, -1, true);
  return code;
}

int writePieces(rt::Engine& engine, const match::BuildConfig& build, const std::string& folder) {
  std::filesystem::create_directories(folder);
  match::Singleton singleton(engine, build);
  bool isReady = false;
  singleton.load(match::PieceSheets::SCENES, *engine.stage, [&isReady] { isReady = true; });
  while (!isReady && engine.frame(1 / 60.0)) {
  }
  if (!isReady) return engine.end();
  const auto sheets = rt::make<match::PieceSheets>(singleton);
  sheets->write(folder);
  sheets->dispose();
  return engine.end();
}

bool readFriends(const Options& options) {
  try {
    if (!options.friends.empty()) match::FriendsFile::open(options.friends, options.me, options.login);
    return true;
  } catch (const std::exception& error) {
    std::fprintf(stderr, "velloran: %s\n", error.what());
    return false;
  }
}

bool isThere(const std::string& level) {
  match::LevelLoader::loadDefaultByEpisode(std::atoi(level.c_str()));
  return static_cast<bool>(match::LevelDictionary::find(level));
}

// Desktops know the icon of an installed game from their menu, but not all of them.
void showIcon(rt::Engine& engine) {
  const auto show = [&window = *engine.window](const rt::FileOutcome& file) {
    if (file.isDone()) window.setIcon(rt::Bitmap::decode(file.bytes).halved().halved());
  };
  engine.system.content.readLater("spritesheets/launcher.png", *engine.window, show);
}

// With those that need more of the game than its board.
rt::Ref<match::GameCommandController> makeCommands(match::Singleton& singleton,
                                                   const match::BuildConfig& build) {
  const auto commands =
      rt::make<match::GameCommandController>(singleton.engine(), singleton.gameController()->board(), build);
  commands->unlockLevel = [&singleton](int episode, int game) {
    const std::string level = match::LevelDef::id(episode, game);
    singleton.user()->setUnlockedLevel(level);
    singleton.user()->setCurrentLevel(level);
    singleton.bus().dispatchEventWith(match::NotificationType::REQUEST_START_GAME);
  };
  commands->leave = [&singleton](bool away) {
    match::LocalNotificationsManager& reminders = *singleton.localNotificationsManager();
    away ? reminders.onAppDeactivate() : reminders.onAppActivate();
  };
  return commands;
}

int play(const std::vector<std::string>& arguments, const Options& options) {
  for (const auto& [config, members] : options.configs) match::JSONParser::setOverride(config, members);
  rt::Engine::Settings settings;
  settings.places = {options.content, options.data};
  settings.window.width = options.width;
  settings.window.height = options.height;
  // Square, as the largest boards are.
  if (!options.pieces.empty()) settings.window.width = settings.window.height = 1360;
  settings.isSimulated = !options.drive.empty() || options.random > 0 || !options.pieces.empty();
  rt::Engine engine(settings);
  constexpr int64_t DAY = 86400000;
  if (settings.isSimulated) engine.clock.hold(engine.clock.epochMilliseconds() + options.day * DAY);
  if (!engine.system.launch.begin(arguments)) {
    if (!settings.isSimulated) return 0;
    throw std::runtime_error("another game saves into " + engine.system.data.path() + "; see --data");
  }

  if (!settings.isSimulated) showIcon(engine);

  const bool isWeb = options.device == "web", isPhone = !isWeb && !options.device.empty();
  match::BuildConfig build = options.console ? match::BuildConfig::createCompanyTestBuildConfig()
                             : isWeb         ? match::BuildConfig::createReleaseWebBuildConfig()
                                             : match::BuildConfig::createReleaseBuildConfig();
  build.MOBILE_BUILD = !isWeb;
  build.SERVER = options.server;
  match::DevelopersBuild::COMPANION_ENABLE = options.companion;
  if (isWeb && options.server.empty()) {
    std::fputs("velloran: a browser keeps nothing itself; see --server\n", stderr);
    return 2;
  }
  if (isWeb && !match::TestPage::open(engine.system, engine.timers)) return 2;
  if (isPhone && !match::TestPhone::install(engine.system, engine.clock, options.device)) return 2;
  build.SHOW_EVENTS = options.events;
  // A small child can't answer.
  if (options.unasked || options.random > 0) build.CONSENT_ENABLED = false;
  if (options.gallery || options.kit) return showPage(engine, build, options);
  if (!options.pieces.empty()) return writePieces(engine, build, options.pieces);

  const bool isChosen = options.seed || settings.isSimulated;
  const int seed = isChosen ? options.seed : static_cast<int>(engine.clock.epochMilliseconds() % 1000000);
  const auto app =
      rt::make<match::Application>(engine, match::Application::Options{build, options.level, seed});
  if (!options.level.empty() && !isThere(options.level)) {
    std::fprintf(stderr, "velloran: there is no level %s\n", options.level.c_str());
    return 2;
  }
  match::Singleton& singleton = app->singleton();
  singleton.purchaseService().outcome = options.purchases;
  // Its store counts.
  if (isPhone) singleton.purchaseService().vendorName = "test";
  const auto console = build.CONSOLE_ENABLE ? rt::make<match::Console>() : rt::Ref<match::Console>();
  if (console) engine.stage->front().addChild(console);
  singleton.adService().outcome = options.videos;
  rt::Ref<match::CompanionHost> companion;
  singleton.bus().once(match::NotificationType::GS_INITED, *app, [&](rt::Event&) {
    if (options.companion) companion = rt::make<match::CompanionHost>(singleton);
  });
  rt::Ref<match::GameCommandController> commands;
  singleton.bus().once(match::NotificationType::APP_INIT_PLAY, *app, [&](rt::Event&) {
    commands = makeCommands(singleton, build);
    if (console) commands->answer = [&](const std::string& text) { console->setOutput(text); };
  });
  if (options.random > 0) return playAtRandom(engine, singleton, options);
  return run(engine, singleton.bus(), options);
}

}  // namespace

int main(int count, char** words) {
  const std::vector<std::string> arguments(words + 1, words + count);
  Options options;
  const bool wantsHelp = arguments.size() == 1 && arguments[0] == "--help";
  if (wantsHelp || !read(arguments, options)) {
    std::fputs(USAGE, wantsHelp ? stdout : stderr);
    return wantsHelp ? 0 : 2;
  }
  if (!readFriends(options)) return 2;
  if (!options.drive.empty() || options.random > 0 || !options.pieces.empty())
    setenv("SDL_VIDEODRIVER", "offscreen", 0);
  try {
    return play(arguments, options);
  } catch (const rt::NoDisplay& error) {
    std::fprintf(stderr, "velloran: %s; --drive FILE plays the game off screen, see --help\n", error.what());
    return 1;
  } catch (const std::exception& error) {
    std::fprintf(stderr, "velloran: %s\n", error.what());
    // Who has tapped an icon doesn't see that line.
    rt::showNotice("Velloran",
                   std::string("Velloran can't start. Please install it again.\n\n") + error.what());
    return 1;
  }
}
