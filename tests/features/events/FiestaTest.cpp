// A map of its own behind the doors, with levels to be won in a row.

#include "LiveGame.h"
#include "config/ModelManager.h"
#include "features/dailyRewards/DailyRewardManager.h"
#include "features/fiesta/EpicFiestaManager.h"
#include "features/map/MapScreen.h"
#include "features/map/popups/PopupFlowManagerV2.h"
#include "features/rescue/DesperateBuyManager.h"
#include "features/screens/UIManager.h"
#include "features/tower/MysteryTowerManager.h"
#include "model/level/LevelDictionary.h"

namespace match {
namespace {

constexpr int FIESTA_PRIZE = 40;

const LiveGame::Plan FIESTA{ModelManager::EPIC_FIESTA_CONFIG,
                            R"({"eventType": "epicFiestaEvent", "eventStartServerTime": -24,
                                "eventExpireServerTime": 24, "eventStyle": "event01", "levels": [1, 2, 7],
                                "eventId": 3, "rewards": {"coins": 40}})"};

// Has nothing to say on the main map, but notes whether the player would have seen it.
struct Crier : rt::Object {
  static const rt::Class& type() {
    static const rt::Class& type =
        rt::Class::define<Crier>("test.Crier", rt::Object::type())
            .operation(PopupFlowManagerV2::FLOW_SHOW, [](const rt::Value::List&) -> rt::Value {
              ++(UiKit::instance().engine.stage->child("doors") ? unseen : seen);
              return false;
            });
    return type;
  }
  static inline int seen = 0, unseen = 0;
};
RT_CLASS(Crier)

struct Fiesta : testing::Test {
  Fiesta() { LiveGame::open(data, "2_5"); }

  static std::string_view screen(const LiveGame& game) {
    return game.run.singleton().uiManager()->activeScreenID();
  }
  static EpicFiestaManager& fiesta(const LiveGame& game) { return game.find<EpicFiestaManager>(); }
  // From the main map to the other one.
  static void enter(const LiveGame& game) {
    fiesta(game).eventOnClicked();
    game.run.play({"wait 5"});
    ASSERT_EQ(screen(game), ScreenID::EPIC_FIESTA_SCREEN);
  }
  // The level that is next, from its button to its end.
  static void begin(const LiveGame& game) {
    if (RunningGame::popup().empty()) game.run.play({"send requestStartGame", "wait 2"});
    game.run.play({"tap _playButton", "wait 1"});
    ASSERT_TRUE(game.run.awaitMove());
  }
  static void win(const LiveGame& game) {
    begin(game);
    game.run.board().rules().forceGameCompleteWithStars(2, false);
    ASSERT_EQ(game.run.awaitEnd(), NotificationType::COMPLETE_GAME);
    game.run.play({"wait 4", "tap _nextButton", "wait 7"});
  }
  static void move(const LiveGame& game) {
    const BoardMoveMaker::Move move = game.run.board().moveMaker().getRandomMove();
    game.run.swipe(*move.first, *move.second);
    ASSERT_TRUE(game.run.awaitMove());
  }
  static void lose(const LiveGame& game) {
    begin(game);
    move(game);
    game.run.board().rules().forceGameFail();
    ASSERT_EQ(game.run.awaitEnd(), NotificationType::FAIL_GAME);
    game.run.play({"wait 2"});
  }

  rt::TestFolder folder;
  const std::string data = folder.path();
};

TEST_F(Fiesta, LeadsThroughTheDoorsToItsLevelsAndPaysOnce) {
  const LiveGame game(data, {FIESTA});
  EpicFiestaManager& manager = fiesta(game);
  const int coins = game.user().lollipops();
  EXPECT_EQ(RunningGame::popup(), "EpicFiestaPopup_EVENT_START");
  game.run.play({"tap _greenButton", "wait 0.5"});
  // On the way no touch gets through.
  manager.eventOnClicked();
  game.run.play({"wait 5"});
  ASSERT_EQ(screen(game), ScreenID::EPIC_FIESTA_SCREEN);
  for (int level = 1; level <= 3; ++level) {
    EXPECT_EQ(manager.currentLevel(), level);
    win(game);
  }
  EXPECT_EQ(screen(game), ScreenID::MAP_TEST_SCREEN);
  EXPECT_EQ(game.user().currentLevel(), "2_5") << "it has its own levels again";
  EXPECT_EQ(game.user().unlockedLevel(), "2_5");
  EXPECT_EQ(RunningGame::popup(), "EpicFiestaPopup_EVENT_FINISHED");
  game.run.play({"tap _greenButton", "wait 4"});
  EXPECT_EQ(game.user().lollipops(), coins + FIESTA_PRIZE);
  EXPECT_FALSE(manager.currentEventInstance());
  EXPECT_EQ(RunningGame::popup(), "");
  auto* map = dynamic_cast<MapScreen*>(game.run.singleton().uiManager()->rootScreen()->activeScreen());
  const rt::Button* button = map->levelButton("2_5")->background();
  const rt::Point place = button->localToGlobal({button->pivotX(), button->pivotY()});
  game.run.play({rt::join("tap ", place.x, " ", place.y), "wait 2"});
  EXPECT_EQ(RunningGame::popup(), "PlayLevelPopup") << "the map takes touches again";
}

TEST_F(Fiesta, WhatTheMapHasToSayWaitsForTheDoors) {
  const LiveGame game(data, {FIESTA, {ModelManager::POPUPFLOW_CONFIG, R"({"maxPopups": 1, "popups": {
      "Crier": {"class_name": "test.Crier", "priority": 1, "screenState": ["map"]}}})"}});
  enter(game);
  Crier::seen = Crier::unseen = 0;
  game.run.play({"tap _exit", "wait 6"});
  ASSERT_EQ(screen(game), ScreenID::MAP_TEST_SCREEN);
  EXPECT_EQ(Crier::unseen, 0);
  EXPECT_GT(Crier::seen, 0);
}

TEST_F(Fiesta, ALossLeadsBackToTheFirstLevel) {
  const LiveGame game(data, {FIESTA});
  EpicFiestaManager& manager = fiesta(game);
  game.run.play({"key BACK", "wait 2"});
  enter(game);
  win(game);
  lose(game);
  EXPECT_EQ(RunningGame::popup(), "EpicFiestaPopup_EVENT_FAILED");
  EXPECT_EQ(manager.currentLevel(), 1);
  game.run.play({"tap _exitButton", "wait 2"});
  EXPECT_EQ(screen(game), ScreenID::EPIC_FIESTA_SCREEN);
  game.run.play({"wait 5"});
  EXPECT_EQ(manager.fallenFrom(), 0) << "the companion has walked back";
  // Whoever leaves a level is told so, and told once more.
  win(game);
  begin(game);
  game.run.play({"send confirmQuit", "wait 1"});
  EXPECT_EQ(RunningGame::popup(), "EpicFiestaPopup_EVENT_QUIT");
  game.run.play({"tap _redButton", "wait 1"});
  EXPECT_EQ(RunningGame::popup(), "LastChanceQuitPopup");
  game.run.play({"tap _exitButton", "wait 2"});
  EXPECT_EQ(screen(game), ScreenID::EPIC_FIESTA_SCREEN);
  EXPECT_EQ(manager.currentLevel(), 1);
  for (const char* back : {"key BACK", "tap _exit"}) {
    game.run.play({"wait 5", back, "wait 5"});
    EXPECT_EQ(screen(game), ScreenID::MAP_TEST_SCREEN) << back;
    EXPECT_EQ(game.user().currentLevel(), "2_5");
    game.run.play({"tap _way", "wait 5"});
    EXPECT_EQ(screen(game), ScreenID::EPIC_FIESTA_SCREEN) << "by its badge";
  }
}

TEST_F(Fiesta, HelpsBeforeTheThirdLossAndTheLevelEndsOnce) {
  const LiveGame game(data, {FIESTA});
  const auto isOnMap = [&] {
    return RunningGame::popup().empty() && screen(game) == ScreenID::EPIC_FIESTA_SCREEN;
  };
  game.run.play({"key BACK", "wait 2"});
  enter(game);
  game.user().setLollipops(10);
  for (int loss = 1; loss <= 2; ++loss) {
    lose(game);
    game.run.play({"tap _exitButton", "wait 7"});
    EXPECT_TRUE(isOnMap()) << loss << ": " << RunningGame::popup();
  }
  // Once the player leaves, and once the moves have run out.
  begin(game);
  move(game);
  game.run.play({"send confirmQuit", "wait 1", "tap _redButton", "wait 1", "tap _exitButton", "wait 2"});
  EXPECT_EQ(RunningGame::popup(), "DesperateBuyPopup");
  game.run.play({"key BACK", "wait 7"});
  EXPECT_TRUE(isOnMap()) << RunningGame::popup();

  game.find<DesperateBuyManager>().resetEvent();
  begin(game);
  move(game);
  game.run.board().rules().forceGameFail();
  game.run.play({"wait 5"});
  EXPECT_EQ(RunningGame::popup(), "DesperateBuyPopup");
  game.run.play({"key BACK", "wait 2"});
  EXPECT_EQ(RunningGame::popup(), "EpicFiestaPopup_EVENT_FAILED");
  game.run.play({"tap _exitButton", "wait 7"});
  EXPECT_TRUE(isOnMap()) << RunningGame::popup();
}

TEST_F(Fiesta, KnowsHowFarThePlayerHasCome) {
  LiveGame::open(folder / "far", "5_5");
  const LiveGame game(folder / "far", {FIESTA});
  game.run.play({"key BACK", "wait 2"});
  enter(game);
  EXPECT_TRUE(game.find<MysteryTowerManager>().enabled());
  EXPECT_TRUE(game.run.singleton().dailyRewardManager()->isAboveMinimumLevel());
}

// The game may end at any moment: on the map, in a level, and while a won one is celebrated.
TEST_F(Fiesta, GoesOnAfterTheGameWasCutOff) {
  const rt::TestFolder copy;
  {
    const LiveGame game(data, {FIESTA});
    game.run.play({"key BACK", "wait 2"});
    enter(game);
    win(game);
  }
  {
    const LiveGame game(data, {FIESTA});
    EXPECT_EQ(screen(game), ScreenID::MAP_TEST_SCREEN);
    EXPECT_EQ(fiesta(game).currentLevel(), 2);
    enter(game);
    begin(game);
    game.winWithBonus(data, copy.path());
  }
  {
    const LiveGame game(copy.path(), {FIESTA});
    EXPECT_EQ(fiesta(game).currentLevel(), 3) << "that one was won";
    enter(game);
    begin(game);
  }
  const LiveGame game(copy.path(), {FIESTA});
  EXPECT_EQ(fiesta(game).currentLevel(), 1) << "and this one wasn't";
}

// Its last level was won in time, whenever the player comes back.
TEST_F(Fiesta, PaysThoughTheGameEndedInItsLastTurn) {
  const rt::TestFolder soon, late;
  int coins = 0;
  {
    const LiveGame game(data, {FIESTA});
    coins = game.user().lollipops();
    game.run.play({"key BACK", "wait 2"});
    enter(game);
    for (int level = 1; level <= 2; ++level) win(game);
    begin(game);
    game.winWithBonus(data, soon.path());
    batteryDies(soon.path(), late.path());
  }
  for (const auto& [copy, hours] : {std::pair(&soon, 0), {&late, 30}}) {
    const LiveGame game(copy->path(), {FIESTA}, hours);
    EXPECT_EQ(RunningGame::popup(), "EpicFiestaPopup_EVENT_FINISHED") << hours;
    game.run.play({"tap _greenButton", "wait 4"});
    EXPECT_EQ(game.user().lollipops(), coins + FIESTA_PRIZE) << hours;
  }
}

// First another setting, and then the fiesta itself.
TEST_F(Fiesta, OutlastsWhatTheServerChangesMeanwhile) {
  const LiveGame game(data, {FIESTA});
  game.run.play({"key BACK", "wait 2"});
  enter(game);
  const auto next = [&] {
    return LevelDictionary::find(fiesta(game).getCurrentLevelId(), ModelManager::EVENT_DICTIONARY);
  };
  LiveGame::configure(R"({"gameConfig": [["data.maxLives", 6]]})");
  ASSERT_TRUE(next());
  win(game);
  EXPECT_EQ(fiesta(game).currentLevel(), 2);
  LiveGame::configure(rt::join(R"({"epicFiestaConfig": [["data.nukeList", [{"eventType": "epicFiestaEvent",
                   "eventStartServerTime": )",
                               fiesta(game).currentEpisode(), "}]]]}"));
  ASSERT_TRUE(next()) << "the player still stands before it";
  win(game);
  EXPECT_EQ(screen(game), ScreenID::MAP_TEST_SCREEN);
  EXPECT_EQ(game.user().currentLevel(), "2_5");
}

TEST_F(Fiesta, TakesTheLevelThatItOffersAlong) {
  const LiveGame game(data, {FIESTA});
  game.run.play({"key BACK", "wait 2"});
  enter(game);
  game.run.play({"send requestStartGame", "wait 2"});
  EXPECT_EQ(RunningGame::popup(), "PlayLevelPopup");
  game.later(30);
  game.run.play({"wait 4"});
  EXPECT_EQ(screen(game), ScreenID::MAP_TEST_SCREEN);
  EXPECT_EQ(RunningGame::popup(), "");
}

// The server withdraws it while one of its levels is offered, or time runs out before the doors stand open.
TEST_F(Fiesta, NobodyStaysOnItsMapWhenItIsOver) {
  {
    const LiveGame game(data, {FIESTA});
    game.run.play({"key BACK", "wait 2"});
    enter(game);
    game.run.play({"send requestStartGame", "wait 2"});
    ASSERT_EQ(RunningGame::popup(), "PlayLevelPopup");
    game.find<GeneralEventManager>().killEvent(*fiesta(game).currentEventInstance());
    game.run.play({"tap generic_exit", "wait 5"});
    EXPECT_EQ(screen(game), ScreenID::MAP_TEST_SCREEN);
    EXPECT_EQ(game.user().currentLevel(), "2_5");
  }
  const LiveGame game(data, {FIESTA});
  fiesta(game).eventOnClicked();
  for (int i = 0; i < 100 && screen(game) != ScreenID::EPIC_FIESTA_SCREEN; ++i) game.run.play({"wait 0.1"});
  ASSERT_EQ(screen(game), ScreenID::EPIC_FIESTA_SCREEN);
  game.run.play({"wait 0.5"});
  game.later(30);
  game.run.play({"wait 8"});
  EXPECT_EQ(screen(game), ScreenID::MAP_TEST_SCREEN);
  game.run.play({"key BACK", "wait 1"});
  EXPECT_EQ(RunningGame::popup(), "ConfirmQuitGamePopUp");
}

// By its row in the side panel, which shows neither its popup nor its doors.
TEST_F(Fiesta, BringsItsPicturesWhicheverWayOneComes) {
  { const LiveGame told(data, {FIESTA}); }
  LiveGame game(data, {FIESTA});
  ASSERT_EQ(RunningGame::popup(), "");
  fiesta(game).getSocialPanelEventRowData()->closeCallback();
  game.run.play({"wait 5"});
  ASSERT_EQ(screen(game), ScreenID::EPIC_FIESTA_SCREEN);
  begin(game);
  game.run.wantsMoreMoves = true;
  ASSERT_TRUE(game.run.runOut());
  game.run.play({"tap _exitButton", "wait 2"});
  EXPECT_EQ(RunningGame::popup(), "LastChanceQuitPopup");
}

TEST_F(Fiesta, EndsOnlyAfterTheLevelInPlay) {
  const LiveGame game(data, {FIESTA});
  game.run.play({"key BACK", "wait 2"});
  enter(game);
  begin(game);
  game.later(30);
  ASSERT_TRUE(game.run.awaitMove());
  game.run.board().rules().forceGameCompleteWithStars(2, false);
  ASSERT_EQ(game.run.awaitEnd(), NotificationType::COMPLETE_GAME);
  game.run.play({"wait 4", "tap _nextButton", "wait 6"});
  EXPECT_EQ(screen(game), ScreenID::MAP_TEST_SCREEN);
  EXPECT_EQ(RunningGame::popup(), "");
  EXPECT_EQ(game.user().currentLevel(), "2_5");
}

}  // namespace
}  // namespace match
