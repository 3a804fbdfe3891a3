// What the game remembers from one start to the next.

#include <gtest/gtest.h>

#include "app/MathUtil.h"
#include "app/NotificationType.h"
#include "config/GameConfig.h"
#include "config/ModelManager.h"
#include "features/start/DeviceVitalsManager.h"
#include "features/start/LoadingFlowManager.h"
#include "features/start/NetStatusMonitor.h"
#include "features/start/PlaySessionManager.h"
#include "features/start/TimeManager.h"
#include "features/start/VersionChangeNotifier.h"
#include "runtime/core/Json.h"
#include "support/LocalServer.h"

namespace match {
namespace {

using rt::Value;

// Keeps everything in memory, at once. One serves one run; what it has kept is handed to the next.
struct Memory : gs::Persistence {
  // `kept` is a reference to the fixture's map, which is how the entries outlive this object and
  // reach the next run.
  explicit Memory(std::map<std::string, Value>& kept) : kept(kept) {}

  // Hands the source its kept value before returning, so a source has to be ready for `recover`
  // when it registers. Without a key the source's own name is used, and where nothing is kept
  // under it `recover` isn't called, as on a first start.
  rt::Ref<gs::PersistenceHandle> registerSource(gs::Persistable& source, std::string_view key) override {
    const std::string name(key.empty() ? source.persistableName() : key);
    sources[name] = &source;
    if (const auto found = kept.find(name); found != kept.end()) source.recover(name, 0, found->second);
    return {};
  }
  using gs::Persistence::persist;
  void persist() override {
    for (const auto& [name, source] : sources) persist(name);
  }
  void persist(std::string_view key) override {
    // A clone, so that later changes in the source don't reach what was kept. A key nobody has
    // registered makes `at` throw.
    kept[std::string(key)] = sources.at(std::string(key))->persist(key).clone();
  }
  void commit() override {}
  bool saveNow() override { return true; }
  bool isSupported() const override { return true; }

  std::map<std::string, Value>& kept;
  // The sources aren't owned. The tests create the Memory before the object that registers with
  // it, so that it is destroyed after that object.
  std::map<std::string, gs::Persistable*> sources;
};

struct Start : testing::Test {
  // Appends the data of both events as JSON. The tests clear `heard` before each start, so an
  // empty string means that nothing was announced.
  Start() {
    for (const auto event :
         {NotificationType::APP_VERSION_CHANGED, NotificationType::CONSECUTIVE_DAY_SESSION}) {
      bus->on(event, *bus, [this](rt::Event& event) { heard += rt::writeJson(event.data()); });
    }
  }
  rt::Ref<rt::EventDispatcher> bus = rt::make<rt::EventDispatcher>();
  std::map<std::string, Value> kept;
  std::string heard;
};

TEST_F(Start, AnUpdateIsNoticedOnce) {
  struct Case {
    const char* version;
    bool isInstalled, isChanged;
    const char* heard;
  };
  const std::string before = GameConfig::VERSION;
  // The rows build on each other through `kept`. The first finds nothing and counts as an
  // installation, the second finds its own version, the third finds 1.0 and announces the change
  // to 1.1, and the fourth finds 1.1 and is silent.
  for (const Case& each : {Case{"1.0", true, false, ""}, Case{"1.0", false, false, ""},
                           Case{"1.1", false, true, R"({"currentVersion":"1.1","previousVersion":"1.0"})"},
                           Case{"1.1", false, false, ""}}) {
    GameConfig::VERSION = each.version;
    heard.clear();
    const auto persistence = rt::make<Memory>(kept);
    const auto notifier = rt::make<VersionChangeNotifier>(*bus, persistence.get());
    EXPECT_EQ(notifier->isInstalled(), each.isInstalled);
    EXPECT_EQ(notifier->versionChanged(), each.isChanged);
    EXPECT_EQ(heard, each.heard);
  }
  // With nothing to remember by, each start looks like the first one.
  EXPECT_TRUE(rt::make<VersionChangeNotifier>(*bus, nullptr)->isInstalled());
  GameConfig::VERSION = before;
}

TEST_F(Start, DaysInARowAreCounted) {
  struct Case {
    const char* what;
    double hoursLater;
    int zone;  // minutes
    int inARow, newDays;
  };
  rt::Clock clock;
  clock.hold(1774720800000);  // the evening before summer time begins
  clock.setZoneOffset(0);
  // Each row moves the clock on from the one before. The row starts at 0 and counts the days after
  // the first; a day left out or a clock put back sets it to 0 again. When the offset goes from 60
  // to 120 minutes, two local midnights lie only 23 hours apart, and dividing that by 24 would
  // lose a day.
  for (const Case& each : {Case{"the first start", 0, 60, 0, 0}, Case{"a day of 23 hours", 24, 120, 1, 1},
                           Case{"the next day", 24, 120, 2, 1}, Case{"the same day", 1, 120, 2, 0},
                           Case{"a day left out", 48, 120, 0, 1}, Case{"again", 24, 120, 1, 1},
                           Case{"a clock put back", -24, 120, 0, 1}}) {
    SCOPED_TRACE(each.what);
    heard.clear();
    clock.shiftDeviceTime(each.hoursLater * 3600);
    clock.setZoneOffset(each.zone);
    const auto persistence = rt::make<Memory>(kept);
    // New for each start, so the session is counted as 1 and the days are those of this start
    // alone.
    GameQuestions questions;
    const auto manager = rt::make<PlaySessionManager>(*bus, clock, questions, persistence.get());
    manager->init();
    EXPECT_EQ(manager->play_consecutive_days(), each.inARow);
    EXPECT_EQ(manager->play_days(), each.newDays);
    // Announced only when a new day continues the row: not on the same day, and not when the row
    // begins anew.
    EXPECT_EQ(heard.empty(), each.inARow == 0 || each.newDays == 0);
    EXPECT_EQ(questions.playDays(), each.newDays);
    EXPECT_EQ(questions.playSessions(), 1);
  }
}

TEST_F(Start, TheButtonGoesAndTipsSuitThePlayer) {
  int level = 4;
  bool isConnected = false;
  const LoadingFlowManager::Player player{[&] { return level; }, [&] { return isConnected; }};
  std::string goesOn;
  for (int start = 0; start < 5; ++start) {
    const auto persistence = rt::make<Memory>(kept);
    // The manager is gone at the end of the statement, so the number of starts can only come
    // through `kept`. The first three answer no, the fourth and fifth yes.
    goesOn += rt::make<LoadingFlowManager>(player, persistence.get())->maxMenuCapReached() ? 'y' : 'n';
  }
  EXPECT_EQ(goesOn, "nnnyy");
  const auto manager = rt::make<LoadingFlowManager>(player, nullptr);
  ObjectDefDictionary& config = *ModelManager::instance().getModel(ModelManager::LOADING_FLOW_CONFIG);
  config.setObjects(rt::parseJson(R"({"tips": [
    {"text": "late", "requirement": "minLevel", "requirementAmount": 5},
    {"text": "friends", "requirement": "socialConnected"},
    {"text": "odd", "requirement": "from the future"},
    {"text": "early", "requirement": "maxLevel", "requirementAmount": 4}]})"));
  // At level 4 and not connected only "early" fits, as its maximum of 4 includes level 4 itself.
  // An unknown requirement is never met. Asking twenty times would show a second candidate if
  // there were one.
  for (int i = 0; i < 20; ++i) EXPECT_EQ(manager->getFlowTip()["text"].text(), "early");
  // The manager asks for the level through the lambda, so the change counts at once. Level 5 meets
  // the minimum of 5 and is past the maximum of 4.
  level = 5;
  EXPECT_EQ(manager->getFlowTip()["text"].text(), "late");
  isConnected = true;
  // Being connected is enough by itself, since this manager has no persistence and so no starts to
  // count.
  EXPECT_TRUE(manager->maxMenuCapReached());
  config.clear();
  EXPECT_TRUE(manager->getFlowTip().isAbsent());
}

TEST_F(Start, QualityFollowsTheFrames) {
  rt::Clock clock;
  rt::Device device("/");
  device.set("memoryUsed", 3 << 20);
  const auto frames = rt::make<rt::EventDispatcher>();
  const auto create = [&](int game, int map) {
    GameConfig::initForKey(game);
    GameConfig::initGraphicSettingForMap(map);
    return rt::make<DeviceVitalsManager>(*frames, device, clock, nullptr);
  };
  struct Case {
    int setting;
    double fps;
    int game, map;
  };
  // The game and the map have different limits. From 2, at 30 frames the game stays while the map
  // goes up, and at 24.9 the game goes down while the map stays. Neither leaves the range from 1
  // to 3, and a setting of 10 isn't touched however slow the frames are.
  for (const Case& each : {Case{2, 50, 3, 3}, Case{2, 30, 2, 3}, Case{2, 24.9, 1, 2}, Case{2, 9, 1, 1},
                           Case{1, 5, 1, 1}, Case{3, 60, 3, 3}, Case{10, 5, 10, 10}}) {
    const auto manager = create(each.setting, each.setting);
    manager->adjustGraphicSettings(each.fps);
    manager->adjustGraphicSettings(each.fps, GameConfig::GRAPHIC_SETTING_MAP);
    EXPECT_EQ(GameConfig::CURRENT_GRAPHICAL_SETTING, each.game) << each.setting << " at " << each.fps;
    EXPECT_EQ(GameConfig::CURRENT_GRAPHICAL_SETTING_MAP, each.map) << each.setting << " at " << each.fps;
  }
  // What the last run had found out is where the next one goes on, though the device would begin elsewhere.
  kept["com.vessoria.match.controller.DeviceVitalsManager"] =
      rt::parseJson(R"({"currGraphicSettings": 2, "currGraphicSettingsMap": 3})");
  // The device would begin at 1, but the kept 2 counts and 50 frames raise it to 3. Only the
  // game's setting is adjusted, so the map keeps its 3.
  GameConfig::initForKey(1);
  const auto persistence = rt::make<Memory>(kept);
  const auto manager = rt::make<DeviceVitalsManager>(*frames, device, clock, persistence.get());
  manager->adjustGraphicSettings(50);
  EXPECT_EQ(rt::writeJson(kept.begin()->second), R"({"currGraphicSettings":3,"currGraphicSettingsMap":3})");

  // Ending without having begun gives fixed values, 30 frames and no memory.
  EXPECT_EQ(manager->endFPSTracking().average, 30);
  EXPECT_EQ(manager->endMemoryTracking().average, 0);
  manager->beginFPSTracking();
  manager->beginMemoryTracking();
  // Twelve frames take 0.75 seconds and twelve take 1.5, so the average is 24 / 2.25, about 10.67.
  // The mean of the two rates, 16 and 8, would be 12. The minimum is the slower rate, 8.
  for (int i = 0; i < 24; ++i) frames->dispatchEventWith("enterFrame", false, i < 12 ? 0.0625 : 0.125);
  const DeviceVitalsManager::Frames rate = manager->endFPSTracking();
  EXPECT_NEAR(rate.average, 24 / 2.25, 0.01);
  EXPECT_NEAR(rate.minimum, 8, 0.01);
  EXPECT_EQ(manager->endMemoryTracking().average, 3);
  // Nobody plays, so the game itself waits before every third frame.
  bool rests = false;
  manager->hasRested = [&] { return rests; };
  manager->beginFPSTracking();
  // Ten of the frames rest for 0.2 seconds and are left out; the other twenty take 0.02 each,
  // which makes 50. Counting all 30 over 2.4 seconds would give 12.5.
  for (int i = 0; i < 30; ++i) {
    rests = i % 3 == 0;
    frames->dispatchEventWith("enterFrame", false, rests ? 0.2 : 0.02);
  }
  EXPECT_NEAR(manager->endFPSTracking().average, 50, 0.01);
  GameConfig::initPerformanceVariables("", "");
}

TEST_F(Start, TheNetworkIsAskedAgainWhenItChanges) {
  const auto server =
      std::make_unique<rt::LocalServer>([](const std::string&) { return rt::LocalServer::answer(404, ""); });
  rt::Http http;
  const auto network = rt::make<rt::Network>(http);
  rt::Clock clock;
  clock.hold();
  rt::Timers timers(clock);
  const auto monitor = rt::make<NetStatusMonitor>(*network, timers, server->url("/"));
  std::string reports;
  monitor->on(NotificationType::NETWORK_STATUS_CHANGED, *monitor,
              [&](rt::Event& event) { reports += event.data().boolean() ? "on " : "off "; });
  // Clears the old reports and then drives the connection by hand, as its answer is only delivered
  // in `http.update`. After 2000 rounds it returns an empty string, which fails the caller's
  // check.
  const auto awaitReport = [&] {
    reports.clear();
    for (int i = 0; i < 2000 && reports.empty(); ++i) {
      http.update();
      std::this_thread::sleep_for(std::chrono::milliseconds(1));
    }
    return reports;
  };
  monitor->start();
  network->dispatchEventWith(rt::Network::CHANGED);
  EXPECT_EQ(awaitReport(), "on ") << "whatever the status";
  // The new question is left open, because nothing updates `http` here. The network's own verdict
  // then reports "off" without waiting for the answer. `reports` still begins with the "on" of the
  // last wait.
  network->dispatchEventWith(rt::Network::CHANGED);
  EXPECT_TRUE(network->isProbing());
  network->dispatchEventWith(rt::Network::STATUS, false, false);
  EXPECT_EQ(reports, "on off ") << "too slow";
  // The clock is held, so only this step lets the monitor's timer run out. It asks again without
  // the network having changed.
  clock.advance(20);
  timers.update();
  EXPECT_EQ(awaitReport(), "on ") << "by itself";
  monitor->stop();
}

TEST_F(Start, TheGamesClockIsTheServers) {
  struct Server : gs::ServerTime {
    bool initialized() const override { return true; }
  };
  rt::Clock clock;
  clock.hold(5000000);
  const auto server = rt::make<Server>();
  bool travels = false;
  const auto persistence = rt::make<Memory>(kept);
  const auto create = [&](gs::ServerTime* time) {
    return rt::make<TimeManager>(
        TimeManager::Services{*bus, clock, time, persistence.get(), [&] { return travels; }});
  };
  const std::string name = "com.vessoria.match.controller.TimeManager";
  auto manager = create(server.get());
  EXPECT_EQ(manager->time(), 5000000) << "until the server tells";
  // The server's time is taken over and kept at once. From here on the seconds passed are added to
  // it, so moving the device's clock by a day changes nothing.
  server->dispatchEventWith(gs::ServerTime::UPDATE, false, 9000000);
  EXPECT_EQ(kept[name]["currentTime"].number(), 9000000);
  clock.shiftDeviceTime(86400);
  // After 299 seconds the time has moved on but the kept one hasn't. The 300th second writes it,
  // at 9000000 + 300000.
  for (int i = 0; i < 299; ++i) bus->dispatchEventWith(NotificationType::SECOND_PASSED);
  EXPECT_EQ(manager->time(), 9299000);
  EXPECT_EQ(kept[name]["currentTime"].number(), 9000000);
  bus->dispatchEventWith(NotificationType::SECOND_PASSED);
  EXPECT_EQ(kept[name]["currentTime"].number(), 9300000);
  // While travelling the device's clock counts, with the day it was moved by. Afterwards the
  // server's time is back.
  travels = true;
  EXPECT_EQ(manager->time(), 5000000 + 86400000);
  travels = false;
  manager->dispose();
  // The same Memory serves the second manager, which takes over the first one's place in
  // `sources`. It goes on from the kept 9300000, before the server has told it anything.
  manager = create(server.get());
  EXPECT_EQ(manager->time(), 9300000);
  manager->dispose();
  EXPECT_EQ(create(nullptr)->time(), 5000000 + 86400000) << "there is no server";
}

}  // namespace
}  // namespace match
