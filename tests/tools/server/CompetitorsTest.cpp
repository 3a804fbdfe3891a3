// Two games in one race.

#include "features/competitions/PVPRaceEventManager.h"
#include "features/events/LiveFeatures.h"
#include "features/profile/GSUser.h"
#include "server/door/HttpDoor.h"
#include "support/RunningGame.h"
#include "support/TestFolder.h"

namespace match {
namespace {

struct Competitors : testing::Test {
  Competitors() {
    clock.hold(NOON);
    server->write("competitions.json",
                  R"({"boss": null, "collection": null,
                      "race": {"every": 1, "day": 0, "days": 1, "size": 2, "rivals": 0, "game": {"minLevel": 0}}})");
    door.open();
    url = door.url();
    for (const rt::TestFolder* folder : {&anas, &bens}) {
      const RunningGame first(folder->path(), "2_5");
      first.singleton().gsUser()->ftueComplete();
    }
  }
  void start(const rt::TestFolder& folder) {
    run = nullptr;
    BuildConfig build = RunningGame::UNTAUGHT;
    build.SERVER = url;
    run = std::make_unique<RunningGame>(folder.path(), "", 7, "", build);
    run->play({"wait 1", "tap _genericButton", "wait 6"});
  }
  void win() const {
    race().levelWon(*rt::make<LevelDef>(), 0, 0);
    run->play({"wait 1"});
  }
  PVPRaceEventManager& race() const { return *run->singleton().features().find<PVPRaceEventManager>(); }
  int place() const { return race().currentEventRacePosition(); }

  static constexpr int64_t NOON = 1767268800000;
  rt::TestFolder world, anas, bens;
  rt::Clock clock;
  rt::Ref<gs::GameServer> server = rt::make<gs::GameServer>(clock, 1, world.path());
  server::HttpDoor door{*server};
  std::string url;
  std::unique_ptr<RunningGame> run;
};

TEST_F(Competitors, MeetInOneGroupWhereOneOvertakesTheOther) {
  start(anas);
  win();
  start(bens);
  EXPECT_EQ(place(), 1);
  win();
  EXPECT_EQ(place(), 0) << "as many as Ana";
  win();
  start(anas);
  EXPECT_EQ(place(), 1) << "Ben has one more";
}

}  // namespace
}  // namespace match
