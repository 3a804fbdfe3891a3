// What the analysts are told arrives once and in order, however the way there is.

#include <gtest/gtest.h>

#include <algorithm>
#include <sstream>

#include "features/tracking/server/AnalyticsManager.h"
#include "runtime/core/Json.h"
#include "runtime/core/Log.h"
#include "runtime/system/Http.h"
#include "runtime/system/KeyValueFile.h"
#include "server/door/HttpDoor.h"
#include "support/TestFolder.h"

namespace match {
namespace {

struct Figures : testing::Test {
  Figures() {
    clock.hold();
    open();
  }
  void open() {
    door = std::make_unique<server::HttpDoor>(*server);
    door->open(port);
    port = door->port();
  }
  void pass(double seconds) {
    clock.advance(seconds);
    for (int i = 0; i < 50; ++i) {
      system->http.wait(0.02);
      timers.update();
      system->update();
    }
  }
  rt::Ref<AnalyticsManager> begin() {
    system = std::make_unique<rt::System>("test", rt::System::Places{folder.path(), folder.path()});
    const auto client = rt::make<AnalyticsManager>(*system, timers, rt::join("http://127.0.0.1:", port));
    client->init(
        "app", "1.0",
        rt::Value::object(
            {{"facebookId", 7}, {"platformName", "desk"}, {"browserName", "-"}, {"browserVersion", "-"}}));
    return client;
  }
  // One start of the game. '|' is where the server stops.
  void play(const char* events) {
    const auto client = begin();
    client->startSession();
    pass(1);
    for (const char* event = events; *event; ++event) {
      if (*event == '|')
        door = nullptr;
      else
        client->trackEvent(std::string(1, *event), {});
      if (*event == '|' || *event == 'C') pass(0.5);
    }
    client->endSession();
    client->flush();
    pass(100);
  }
  std::string told() {
    std::string all;
    server->finish();
    const rt::AppFolder files(world.path());
    for (const std::string& session : files.list("figures/7")) {
      std::istringstream lines(files.read("figures/7/" + session).value_or(""));
      for (std::string line; std::getline(lines, line);) {
        const std::string event = rt::parseJson(line)["event"].text();
        all += event == "SESSION_START" ? "("
               : event == "SESSION_END" ? ")"
               : event == "USER_DATA"   ? ""
                                        : event;
      }
    }
    return all;
  }

  rt::TestFolder folder, world;
  rt::Clock clock;
  rt::Timers timers{clock};
  rt::Ref<gs::GameServer> server = rt::make<gs::GameServer>(clock, 1, world.path());
  std::unique_ptr<server::HttpDoor> door;
  std::unique_ptr<rt::System> system;
  int port = 0;
};

TEST_F(Figures, ArriveOnceAndInOrder) {
  play("ABCDEFG");
  EXPECT_EQ(told(), "(ABCDEFG)");
  play("ABC|DEFGHIJKL");
  play("ABCDEFGH");
  open();
  play("AB");
  play("");
  EXPECT_EQ(told(), "(ABCDEFG)(ABCDEFGHIJKL)(ABCDEFGH)(AB)()");
}

// After weeks without a network.
TEST_F(Figures, ManyThatHaveWaitedArriveInTurns) {
  constexpr int COUNT = 200;
  {
    rt::System phone("test", {folder.path(), folder.path()});
    rt::KeyValueFile kept(phone.data, "analyticsHooksCache", &phone.vault);
    for (int i = 0; i < COUNT; ++i)
      kept.set(rt::join("hooks[", i, ']'),
               rt::Value::object({{"JSON", rt::join(R"({"event_unix_tm": )", i + 1, "}")},
                                  {"currentTime", 100},
                                  {"sessionTime", 100},
                                  {"type", "event"},
                                  {"id", "W"},
                                  {"eventCount", i}}));
    kept.set("migrated", true);
    kept.flush();
  }
  const auto countOf = [](const std::string& all) { return std::count(all.begin(), all.end(), 'W'); };
  for (const bool isBrokenOff : {true, false}) {
    const auto client = begin();
    client->startSession();
    for (int i = 0; i < 200 && countOf(told()) < (isBrokenOff ? 50 : COUNT); ++i) pass(0.1);
    if (isBrokenOff) {
      EXPECT_LT(countOf(told()), COUNT) << "all at once";
    }
  }
  EXPECT_EQ(countOf(told()), COUNT);
  system->data.finish();
  EXPECT_LT(system->data.size("values"), 20000) << "they'd come again with the next start";
}

// What waited for the player's consent has a time of its own.
TEST_F(Figures, BeginWhenTheSessionDid) {
  const auto client = begin();
  client->setTime(clock.epochMilliseconds() - 90000);
  client->startSession();
  client->trackEvent("A", {});
  client->setTime(0);
  client->trackEvent("B", {});
  client->endSession();
  pass(1);
  client->flush();
  pass(1);
  EXPECT_EQ(told(), "(AB)");
}

}  // namespace
}  // namespace match
