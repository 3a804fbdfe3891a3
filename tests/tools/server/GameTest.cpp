// The whole game with a server next door.

#include "features/dailyRewards/DailyRewardManager.h"
#include "features/promotions/CustomerRelationshipEvent.h"
#include "gs/GS.h"
#include "gs/services/PromotionServices.h"
#include "runtime/stage/Container.h"
#include "server/door/HttpDoor.h"
#include "support/RunningGame.h"
#include "support/TestFolder.h"

namespace match {
namespace {

struct Neighbours : testing::Test {
  Neighbours() {
    clock.hold();
    door.open();
    url = door.url();
  }
  void start(std::string_view address, const char* level = "") {
    run = nullptr;
    BuildConfig build = RunningGame::UNTAUGHT;
    build.SERVER = address;
    run = std::make_unique<RunningGame>(folder.path(), level, 7, "", build);
    GameConfig::DAILY_REWARDS_ENABLED = true;
    run->play({"wait 1"});
  }
  DailyRewardManager& days() const { return *run->singleton().dailyRewardManager(); }

  rt::TestFolder folder, world;
  rt::Clock clock;
  rt::Ref<gs::GameServer> server = rt::make<gs::GameServer>(clock, 1, world.path());
  server::HttpDoor door{*server};
  std::string url;
  std::unique_ptr<RunningGame> run;
};

// Its clock is months ahead of the one that tests have.
TEST_F(Neighbours, TheCalendarGoesOnWhenAServerTellsTheTime) {
  start("", "2_3");
  run->singleton().gsUser()->ftueComplete();
  days().endTutorial();
  days().cheatReset(3);
  ASSERT_TRUE(days().sendRewardsToUser());
  for (const int hours : {1, 24}) {
    clock.advance(hours * 3600);
    start(url);
    run->play({"tap _genericButton", "wait 6"});
    EXPECT_EQ(days().collectedRewards(), 4) << hours;
    EXPECT_EQ(days().canCollectDailyReward(), hours == 24);
    EXPECT_FALSE(days().isDailyRewardMissed());
  }
}

// A picture of one colour, so many pixels wide and high.
std::string picture(int width, int height, uint8_t red) {
  rt::Bitmap bitmap(width, height);
  for (size_t i = 0; i < bitmap.pixels.size(); i += 4) bitmap.pixels[i] = red, bitmap.pixels[i + 3] = 255;
  return bitmap.png();
}

// With its pictures, until it's closed; what has come lies in the cache for the next time.
TEST_F(Neighbours, APromotionIsDrawnAsTheServerDescribesIt) {
  server->write("promotions/back.png", picture(400, 300, 200));
  server->write("promotions/ok.png", picture(100, 50, 90));
  server->write("promotions/star.frames", "frames 4 2\n" + picture(40, 40, 255));
  server->write("promotions.json", R"({
    "events": {"sale": {"type": "sale", "popup": {"width": 400, "height": 300, "assets": [
        {"type": "img", "url": "back.png"},
        {"type": "img", "url": "star.frames", "x": 20, "y": 20,
         "movie": {"phases": {"intro": {"bounds": [1, 2], "frameRate": 10}, "outro": {"bounds": [3, 4], "frameRate": 10}}}},
        {"type": "text", "id": "title", "text": "Sale!", "x": 60, "y": 20, "width": 280, "height": 60,
         "format": {"size": 40, "color": 16777215, "align": "center"}, "outline": {"color": 0, "blur": 4}},
        {"type": "text", "id": "code", "input": true, "x": 60, "y": 120, "width": 280, "height": 40},
        {"type": "btn", "id": "ok", "url": "ok.png", "x": 150, "y": 220},
        {"type": "img", "id": "later", "url": "ok.png", "defaultAsset": false, "swapId": "title"}]}},
      "broken": {"popup": {"assets": [{"type": "img", "url": "gone.png"}]}}},
    "triggers": {"map": {"type": "seq", "events": ["broken", "sale"]}}})");
  server->finish();
  start(url);
  run->play({"wait 1"});
  auto& offers = *gs::GS::api().service<gs::CustomerRelationshipManager>();
  const rt::Value found = offers.checkForEvent("map");
  const auto* event = found.instance<promotions::CustomerRelationshipEvent>();
  ASSERT_TRUE(event);
  EXPECT_EQ(event->eventId(), "sale");
  const rt::Ref<promotions::Popup> popup = event->popup();
  ASSERT_TRUE(popup->isLoaded());
  rt::Ref<rt::Container> shown = dynamic_cast<rt::Container*>(popup->displayObject().get());
  std::string heard;
  popup->on(promotions::PopupEvent::BUTTON_CLICK, *popup,
            [&](rt::Event& got) { heard += got.data()["id"].text(); });
  run->engine->stage->addChild(shown);
  EXPECT_EQ(shown->childCount(), 5);
  EXPECT_EQ(popup->getText("title"), "Sale!");
  run->play({"wait 1", "tap 200 245"});
  EXPECT_EQ(heard, "") << "the star says goodbye";
  run->play({"wait 1", "tap 200 245", "wait 1"});
  EXPECT_EQ(heard, "ok");
  popup->swapAsset("later");
  EXPECT_EQ(shown->childCount(), 5);
  EXPECT_TRUE(popup->getText("title").isNull());
  shown->removeFromParent();
  EXPECT_TRUE(popup->isDisposed());
}

}  // namespace
}  // namespace match
