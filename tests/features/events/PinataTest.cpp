// The pinata, from the first booster to the prize.

#include "LiveGame.h"
#include "config/ModelManager.h"
#include "features/boosters/UserBoostersManager.h"
#include "features/pinata/PinataPartyEventManager.h"

namespace match {
namespace {

const LiveGame::Plan PINATA{ModelManager::PINATA_PARTY_CONFIG,
                            R"({"eventType": "pinataPartyEvent", "eventStartServerTime": -24,
                                "eventExpireServerTime": 24, "pinataType": "generic", "amountToUse": 2,
                                "boostersToUse": ["rainbow", "single_block_breaker"],
                                "rewards": [{"type": "coins", "quantity": 15}]})"};

TEST(Pinata, BreaksAfterSoManyBoostersAndPaysOnce) {
  rt::TestFolder folder;
  LiveGame::open(folder.path(), "2_5");
  int coins = 0;
  {
    const LiveGame game(folder.path(), {PINATA});
    coins = game.user().lollipops();
    const PinataPartyInstance& event = *game.find<PinataPartyEventManager>().currentEventInstance();
    EXPECT_EQ(RunningGame::popup(), "PinataPartyEventPopup");
    game.run.play({"tap _goBtn", "wait 2"});
    EXPECT_EQ(RunningGame::popup(), "PlayLevelPopup");
    // One is chosen before the level, another one doesn't count.
    for (const char* booster : {"rainbow", "plus_extra_moves"})
      game.run.board().pregameBoosters.push_back(rt::Value::object({{"type", booster}}));
    game.win();
    EXPECT_EQ(event.amountUsed, 1);
    game.run.play({"tap _nextButton", "wait 8"});
    EXPECT_EQ(RunningGame::popup(), "PinataPartyEventPopup") << "it tells of each one";
    game.run.play({"key BACK", "wait 2"});
    EXPECT_EQ(RunningGame::popup(), "PlayLevelPopup") << "the level that was asked for";
    game.find<PinataPartyEventManager>().boosterUsed("single_block_breaker");
    game.find<PinataPartyEventManager>().boosterUsed("rainbow");
    EXPECT_EQ(event.amountUsed, 2);
  }
  {
    const LiveGame game(folder.path(), {PINATA});
    EXPECT_EQ(RunningGame::popup(), "PinataPartyEventPopup");
    game.run.play({"tap _goBtn", "wait 1.2"});
    EXPECT_EQ(RunningGame::popup(), "SpecialPinataPopup");
    EXPECT_EQ(game.user().lollipops(), coins + 15);
    game.run.play({"wait 6"});
    EXPECT_EQ(RunningGame::popup(), "");
  }
  const LiveGame game(folder.path(), {PINATA});
  EXPECT_EQ(RunningGame::popup(), "");
  EXPECT_FALSE(game.find<PinataPartyEventManager>().currentEventInstance());
}

// The server takes the event away while its popup is open, and the phone is turned.
TEST(Pinata, LeadsToALevelAlsoWhenItIsGone) {
  rt::TestFolder folder;
  LiveGame::open(folder.path(), "2_5");
  const LiveGame game(folder.path(), {PINATA});
  EXPECT_EQ(RunningGame::popup(), "PinataPartyEventPopup");
  LiveGame::configure(R"({"gameConfig": [["data.pinataPartyEventEnabled", false]]})");
  game.run.play({"resize 800 1100", "wait 1", "tap _goBtn", "wait 2"});
  EXPECT_EQ(RunningGame::popup(), "PlayLevelPopup");
  EXPECT_EQ(game.user().currentLevel(), "2_5");
}

// It has been reached, and then the server switches the event off or withdraws it.
TEST(Pinata, PaysWhatItsPopupShows) {
  for (const char* change :
       {R"({"gameConfig": [["data.pinataPartyEventEnabled", false]]})",
        R"({"pinataPartyEventConfig": [["data.nukeList", [{"eventType": "pinataPartyEvent",
                                                           "eventStartServerTime": 1767182400}]]]})"}) {
    rt::TestFolder folder;
    LiveGame::open(folder.path(), "2_5");
    {
      const LiveGame game(folder.path(), {PINATA});
      for (int i = 0; i < 2; ++i) game.find<PinataPartyEventManager>().boosterUsed("rainbow");
    }
    const LiveGame game(folder.path(), {PINATA});
    const int coins = game.user().lollipops();
    LiveGame::configure(change);
    game.run.play({"resize 800 1100", "wait 1", "tap _goBtn", "wait 1.2"});
    EXPECT_EQ(RunningGame::popup(), "SpecialPinataPopup") << change;
    EXPECT_EQ(game.user().lollipops(), coins + 15) << change;
  }
}

}  // namespace
}  // namespace match
