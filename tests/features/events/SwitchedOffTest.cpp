// The server switches an event off and on again while somebody plays. Wherever that finds the player, there
// is a way out, and the event's time goes on.

#include "../boss/BossGame.h"
#include "features/events/BaseEventManager.h"
#include "features/fiesta/EpicFiestaManager.h"
#include "features/screens/UIManager.h"

namespace match {
namespace {

struct SwitchedOff : testing::Test {
  struct Event {
    const char* type;
    LiveGame::Plan plan;
    // Its switch, in a config of that name.
    const char* config;
    const char* key;
  };
  static std::vector<Event> events() {
    using M = ModelManager;
    const auto event = [](const char* type, M::Name model, const char* more, const char* config,
                          const char* key) {
      const std::string entry = rt::join(R"({"eventType": ")", type, R"(", "eventId": 3,
          "eventStartServerTime": -24, "eventExpireServerTime": 240, )",
                                         more, '}');
      return Event{type, {model, entry}, config, key};
    };
    return {
        event("sombreroBonusEvent", M::STREAK_REWARD_CONFIG,
              R"("rewards": [{"streak_threshold": 9, "bonus": [{"type": "rainbow"}]}])", "gameConfig",
              "streaksEnabled"),
        event("levelProgressionEvent", M::LEVEL_PROGRESSION_EVENT_CONFIG,
              R"("tiers": [{"chestLevel": 0, "DistanceFromUser": 9, "rewards": {"coins": 5}}])", "gameConfig",
              "levelProgressionEvent"),
        event("collectionEvent", M::COLLECTION_EVENT_CONFIG,
              R"("gameObjectType": "red", "amountToCollect": 900, "rewards": {"coins": 30})", "gameConfig",
              "collectionEventEnabled"),
        event("pinataPartyEvent", M::PINATA_PARTY_CONFIG,
              R"("pinataType": "generic", "amountToUse": 9, "boostersToUse": ["rainbow"],
                 "rewards": [{"type": "coins", "quantity": 15}])",
              "gameConfig", "pinataPartyEventEnabled"),
        event("mariachiEvent", M::MARIACHI_CONFIG,
              R"("levelDistance": 1, "eventTime": 7200, "extraMoves": 8)", "gameConfig",
              "mariachiEventEnabled"),
        event("wantedBanditosEvent", M::WANTED_BANDITOS_CONFIG,
              R"("levelDistance": 6, "rewards": {"chato": {"normal": {"coins": 2}},
                 "cuchillo": {"normal": {"coins": 2}}, "plomo": {"normal": {"coins": 2}}})",
              "wantedBanditosConfig", "enabled"),
        event("firstTryWinEvent", M::FTW_EVENT_CONFIG,
              R"("normalLevelsNum": 3, "hardLevelsNum": 0,
                 "tiers": [{"amountOfLevels": 3, "rewards": {"coins": 15}}])",
              "firstTryWinEventConfig", "enabled"),
        event("epicFiestaEvent", M::EPIC_FIESTA_CONFIG,
              R"("eventStyle": "event01", "levels": [1, 2, 7], "rewards": {"coins": 40})", "gameConfig",
              "epicFiestaEvent"),
        {"grulokEvent", Boss::visit(HARD), "grulokV2Config", "enabled"},
    };
  }

  static std::string_view screen(const LiveGame& game) {
    return game.run.singleton().uiManager()->activeScreenID();
  }
  static BaseEventManager* runningOne(const LiveGame& game, std::string_view type) {
    for (LiveFeature* each : game.run.singleton().features().all()) {
      auto* manager = dynamic_cast<BaseEventManager*>(each);
      if (manager && manager->currentEventInstance() && manager->currentEventInstance()->eventType == type)
        return manager;
    }
    return nullptr;
  }
  static void flip(const LiveGame& game, const Event& event, const char* meanwhile = "wait 1") {
    for (const bool isOn : {false, true}) {
      // The season would begin with its scenes, and has its own ways back.
      LiveGame::configure(rt::join(R"({"seasonPassConfig": [["data.enabled", false]], ")", event.config,
                                   R"(": [["data.)", event.key, R"(", )", isOn ? "true" : "false", "]]}"));
      // The events' clocks beat each second.
      game.run.play({"wait 1.2"});
      if (!isOn) game.run.play({meanwhile, "wait 1"});
    }
  }
  // As a player does who wants nothing of all this.
  static std::string goHome(const LiveGame& game) {
    std::string way;
    for (int i = 0; i < 12; ++i) {
      game.run.play({"wait 2"});
      const std::string popup = RunningGame::popup();
      if (popup == "ConfirmQuitGamePopUp") {
        game.run.play({"key BACK", "wait 1"});
        return {};
      }
      way += rt::join(screen(game), '/', popup, ' ');
      // His gift is the player's, so there is no other way out of that one.
      if (popup == "GrulokV2Phase1IntroPopup")
        game.run.play({"tap _claimFirstReward", "wait 2", "tap _goBtn"});
      else
        game.run.play({"key BACK"});
    }
    return way;
  }
  static void expectTimePasses(const LiveGame& game, std::string_view type) {
    const BaseEventManager* manager = runningOne(game, type);
    ASSERT_TRUE(manager);
    const int before = manager->getTimeLeft();
    int beats = 0;
    const auto listener = rt::make<rt::Object>();
    game.run.bus().on(NotificationType::GRULOK_TIMER_UPDATE_BADGE, *listener,
                      [&beats](rt::Event&) { ++beats; });
    game.run.play({"wait 2.2"});
    listener->dispose();
    EXPECT_LT(manager->getTimeLeft(), before);
    EXPECT_EQ(beats > 0, type == "grulokEvent") << "he has a clock of his own";
  }
};

TEST_F(SwitchedOff, EveryEventLeavesAWayOutAndGoesOn) {
  for (const Event& event : events()) {
    SCOPED_TRACE(event.type);
    const bool isFiesta = event.type == std::string_view("epicFiestaEvent"),
               isBoss = event.type == std::string_view("grulokEvent");
    const rt::TestFolder folder;
    LiveGame::open(folder.path(), "4_2");
    const LiveGame game(folder.path(), {event.plan});
    ASSERT_TRUE(runningOne(game, event.type));
    // Most introduce themselves by now. Another map is built under that while they are off.
    flip(game, event, "resize 800 1100");
    EXPECT_EQ(goHome(game), "") << "in a popup";
    // Whoever was off while a map was built comes with the next.
    game.run.play({"resize 640 960", "wait 1"});
    ASSERT_TRUE(runningOne(game, event.type));

    game.run.play({"send requestStartGame", "wait 2", "tap _playButton", "wait 1"});
    ASSERT_TRUE(game.run.awaitMove());
    flip(game, event);
    game.run.board().rules().forceGameCompleteWithStars(2, false);
    ASSERT_EQ(game.run.awaitEnd(), NotificationType::COMPLETE_GAME);
    game.run.play({"wait 4", "tap _nextButton"});
    EXPECT_EQ(goHome(game), "") << "in a level";
    expectTimePasses(game, event.type);

    if (isFiesta) game.find<EpicFiestaManager>().eventOnClicked();
    if (isBoss) Boss::startDuel(game);
    if (isFiesta || isBoss) {
      game.run.play({"wait 5", "send requestStartGame", "wait 2"});
      ASSERT_EQ(RunningGame::popup(), "PlayLevelPopup");
      ASSERT_NE(screen(game), ScreenID::MAP_TEST_SCREEN);
      flip(game, event);
      EXPECT_EQ(goHome(game), "") << "on a map of its own";
    }

    game.run.play({"resize 800 1100", "wait 1"});
    expectTimePasses(game, event.type);
  }
}

}  // namespace
}  // namespace match
