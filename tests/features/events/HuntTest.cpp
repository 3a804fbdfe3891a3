// A bandit waits some levels ahead, with loot for whoever wins there.

#include "LiveGame.h"
#include "config/ModelManager.h"
#include "features/hunt/WantedBanditosEventManager.h"
#include "features/map/BadgeLayoutGroup.h"
#include "features/map/MapScreen.h"
#include "features/screens/UIManager.h"
#include "model/level/UserUtil.h"

namespace match {
namespace {

using Hunt = WantedBanditosEventInstance;

constexpr int LOOT = 20;

const LiveGame::Plan HUNT{ModelManager::WANTED_BANDITOS_CONFIG,
                          R"({"eventType": "wantedBanditosEvent", "eventId": 4, "eventStartServerTime": -24,
                              "eventExpireServerTime": 24, "levelDistance": 1, "rewards": {
                                "chato": {"normal": {"coins": 20}, "hard": {"coins": 20}},
                                "cuchillo": {"normal": {"coins": 20}, "hard": {"coins": 20}},
                                "plomo": {"normal": {"coins": 20}, "hard": {"coins": 20}}}})"};

struct HuntTest : testing::Test {
  HuntTest() { LiveGame::open(data, "2_5"); }

  // Who is wanted, the level before his, and then his own.
  static void reach(const LiveGame& game) {
    EXPECT_EQ(RunningGame::popup(), "WantedBanditosPopup");
    game.run.play({"tap _playOnBtn", "wait 2", "send requestStartGame", "wait 2"});
    game.win();
    game.run.play({"tap _nextButton", "wait 9"});
    EXPECT_EQ(RunningGame::popup(), "WantedBanditosPopup") << "now the player stands before him";
    game.run.play({"key BACK", "wait 2", "send requestStartGame", "wait 2"});
  }
  static void move(const LiveGame& game) {
    game.run.play({"tap _playButton", "wait 1"});
    ASSERT_TRUE(game.run.awaitMove());
    const BoardMoveMaker::Move move = game.run.board().moveMaker().getRandomMove();
    game.run.swipe(*move.first, *move.second);
    ASSERT_TRUE(game.run.awaitMove());
  }

  rt::TestFolder folder;
  const std::string data = folder.path();
};

TEST_F(HuntTest, WhoWinsHisLevelHasTheLootHoweverLateItIsTaken) {
  int coins = 0;
  {
    const LiveGame game(data, {HUNT});
    coins = game.user().lollipops();
    EXPECT_EQ(game.find<WantedBanditosEventManager>().currentEventInstance()->banditosLevelToWin(), 21);
    reach(game);
    game.win(0, 30);
  }
  const LiveGame game(data, {}, 40);
  EXPECT_EQ(RunningGame::popup(), "WantedBanditosCaughtPopup");
  game.run.play({"key BACK", "tap _playOnBtn", "wait 2"});
  EXPECT_EQ(RunningGame::popup(), "");
  EXPECT_EQ(game.user().lollipops(), coins + LOOT);
}

TEST_F(HuntTest, HeGoesAheadWhenAnotherDeviceHasLedThePlayerPastHim) {
  { const LiveGame game(data, {HUNT}); }
  const LiveGame game(data, {HUNT});
  game.user().setUnlockedLevel("4_1");
  auto& manager = game.find<WantedBanditosEventManager>();
  manager.updateManager();
  EXPECT_EQ(manager.currentEventInstance()->banditosLevelToWin(), game.user().unlockedLevelIdPure());
}

// There is room for two at a start, and the collection comes at each.
TEST_F(HuntTest, IsToldOfBeforeThePinataAndLeadsToTheNewestLevel) {
  const LiveGame::Plan pinata{
      ModelManager::PINATA_PARTY_CONFIG,
      R"({"eventType": "pinataPartyEvent", "eventStartServerTime": -24, "eventExpireServerTime": 24,
                 "pinataType": "generic", "amountToUse": 2, "boostersToUse": ["rainbow"],
                 "rewards": [{"type": "coins", "quantity": 15}]})"};
  const LiveGame game(data, {HUNT, pinata, LiveGame::collection(500)});
  EXPECT_EQ(RunningGame::popup(), "CollectionEventPopup_event_on");
  game.run.play({"key BACK", "wait 2"});
  EXPECT_EQ(RunningGame::popup(), "WantedBanditosPopup");
  game.run.play({"key BACK", "wait 2"});
  game.user().setCurrentLevel("1_3");
  const auto* map = dynamic_cast<MapScreen*>(game.run.singleton().uiManager()->rootScreen()->activeScreen());
  map->badgesLayoutGroup().getBadge(BadgeLayoutGroup::WANTED_BANDITOS_BADGE)->onPressed();
  game.run.play({"wait 1", "tap _playOnBtn", "wait 2"});
  EXPECT_EQ(RunningGame::popup(), "PlayLevelPopup");
  EXPECT_EQ(game.user().currentLevel(), "2_5") << "after an old one was replayed";
}

// Where the map ends, no new one begins.
TEST_F(HuntTest, GoesOnInTheLastLand) {
  const int first = UserUtil::getEpisodeInfo(GameConfig::MAX_EPISODES).minLevelNumericId;
  for (const int level : {first - 1, first}) {
    LiveGame::open(data, UserUtil::levelNumericToEp(level));
    const LiveGame game(data, {HUNT});
    const auto& manager = game.find<WantedBanditosEventManager>();
    ASSERT_TRUE(manager.currentEventInstance()) << level;
    EXPECT_EQ(manager.currentEventInstance()->banditosLevelToWin(), first);
    EXPECT_GT(manager.getTimeLeft(), 0) << level;
    EXPECT_TRUE(manager.showBanditoInMap()) << level;
  }
  {
    const LiveGame game(data, {HUNT});
    LiveGame::configure(R"({"wantedBanditosConfig": [["data.enabled", false]]})");
    game.find<WantedBanditosEventManager>().updateManager();
  }
  const LiveGame game(data, {HUNT});
  EXPECT_FALSE(game.find<WantedBanditosEventManager>().currentEventInstance()) << "switched off and on again";
}

TEST_F(HuntTest, HeGetsAwayWithALevelThatIsLeft) {
  const LiveGame game(data, {HUNT});
  const Hunt& hunt = *game.find<WantedBanditosEventManager>().currentEventInstance();
  reach(game);
  EXPECT_TRUE(game.run.singleton().questions().isPlayingBanditoLevel()) << "the panel is built for him";
  game.run.play({"tap _playButton", "wait 1"});
  ASSERT_TRUE(game.run.awaitMove());
  game.run.play({"send confirmQuit", "wait 1", "tap dynamic_button_0", "wait 1"});
  EXPECT_EQ(RunningGame::popup(), "AreYouSurePopUp") << "he is one of the things at stake, before any move";
  game.run.play({"tap _exitButton", "wait 2", "key BACK", "wait 3", "send requestStartGame", "wait 2"});
  move(game);
  game.run.play({"send confirmQuit", "wait 1", "tap dynamic_button_0", "wait 1"});
  EXPECT_EQ(RunningGame::popup(), "AreYouSurePopUp");
  game.run.play({"tap _exitButton", "wait 2"});
  EXPECT_EQ(RunningGame::popup(), "WantedBanditosEscapedPopup");
  EXPECT_EQ(game.run.awaitEnd(), "") << "the level ends after that";
  game.run.play({"key BACK", "wait 2"});
  EXPECT_EQ(RunningGame::popup(), "LevelFailedPopup");
  EXPECT_EQ(hunt.currentState(), Hunt::ENDED);
}

}  // namespace
}  // namespace match
