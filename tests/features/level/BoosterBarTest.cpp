// The tray of boosters, with somebody behind it who only notes what he is asked for.

#include "LevelFixture.h"
#include "app/GameCommand.h"
#include "model/level/LevelDictionary.h"

namespace match {
namespace {

struct BoosterBar : LevelFixture {
  BoosterBar() {
    game.singleton().questions().boosters.answer(*holder, [this] { return purse; });
    game.singleton().questions().addBooster.answer(
        *holder, [this](std::string_view, std::string_view name, int amount) {
          purse.set(name, purse[name].integer() + amount);
          change({});
        });
    game.singleton().questions().itemForSale.answer(*holder, [](std::string_view, std::string_view name) {
      return rt::Value::object({{"name", name}});
    });
    for (const char* command : {"booster", "cancel_booster"}) {
      GameCommandDispatcher::instance().on(command, *holder, [this](rt::Event& event) {
        heard += rt::join(event.type(), ' ',
                          static_cast<GameCommandEvent&>(event).command.param["type"].text(), "; ");
      });
    }
    game.bus().on("purchase_item", *holder,
                  [this](rt::Event& event) { heard += "buy " + event.data()["name"].text() + "; "; });
    // Nothing lies over the bar then.
    game.singleton().questions().confirmPurchase.answer(*holder, [](const rt::Value&) {});
  }
  ~BoosterBar() override {
    def().boosters = rt::Value::list();
    def().data = rt::Value::list();
  }

  // It offers none of itself.
  static LevelDef& def() { return *LevelDictionary::find("1_1"); }
  void open(const rt::Value& mechanics = rt::Value::list()) {
    def().boosters = rt::Value::list({"row_breaker", "single_block_breaker"});
    def().data = mechanics;
    game.bus().dispatchEventWith(NotificationType::START_GAME);
    ASSERT_TRUE(game.awaitMove());
    bar = screen()->boostElement();
  }
  void change(rt::Value data) {
    if (!data.isObject()) data = rt::Value::object();
    data.set("boosters", purse);
    game.bus().dispatchEventWith(NotificationType::BOOSTERS_CHANGE, false, data);
  }
  std::string press(int slot) {
    heard.clear();
    game.driver->step(rt::join("tap boostSlot_instance_", slot));
    return heard;
  }
  std::string enabled() const {
    std::string text;
    for (const rt::Ref<BoostSlot>& slot : bar->slots()) text += slot->isEnabled() ? '+' : '-';
    return text;
  }

  rt::Ref<rt::Container> holder = rt::make<rt::Container>();
  rt::Ref<BoostElement> bar;
  rt::Value purse = rt::Value::object({{"single_block_breaker", 1}});
  std::string heard;
};

TEST_F(BoosterBar, TakesPutsBackAndBuys) {
  open();
  // In the designers' order; three places stay closed.
  EXPECT_EQ(bar->slots()[0]->boost(), "single_block_breaker");
  EXPECT_EQ(enabled(), "++---");
  EXPECT_EQ(press(0), "booster single_block_breaker; ");
  EXPECT_EQ(enabled(), "+----");
  EXPECT_EQ(press(0), "cancel_booster ; ");
  EXPECT_EQ(enabled(), "++---");

  press(0);
  game.bus().dispatchEventWith(NotificationType::BOOSTER_USED, false, "single_block_breaker");
  EXPECT_EQ(purse["single_block_breaker"].integer(), 0);
  EXPECT_EQ(press(0), "buy single_block_breaker; ");
  purse.set("single_block_breaker", 1);
  const rt::Value bought =
      rt::Value::object({{"purchased", true}, {"type", "booster"}, {"boost", "single_block_breaker"}});
  change(bought);
  EXPECT_EQ(heard, "buy single_block_breaker; booster single_block_breaker; ");
  press(0);

  // One that comes too late is kept for the next level.
  press(1);
  board().rules().setGameState(GameState::GAME_OVER);
  purse.set("row_breaker", 1);
  change(rt::Value::object({{"purchased", true}, {"type", "booster"}, {"boost", "row_breaker"}}));
  EXPECT_EQ(heard, "buy row_breaker; ");
  EXPECT_EQ(press(1), "") << "the level is over";
}

TEST_F(BoosterBar, IsInSightHoweverTheWindowIsHeld) {
  open();
  int badges = 0;
  game.singleton().questions().showLevelBadges.answer(*holder, [&] { ++badges; });
  for (const char* size : {"390 844", "768 1024", "1024 768", "1280 720"}) {
    const int before = badges;
    game.play({rt::join("resize ", size), "wait 0.3"});
    EXPECT_GT(badges, before) << "those beside the board follow";
    const rt::Rect cells = game.singleton().gameController()->view().container().matrixTo(nullptr).bounds(
        {0, 0, board().width() * GameSprite::CELL, board().height() * GameSprite::CELL});
    for (const rt::Ref<BoostSlot>& slot : bar->slots())
      EXPECT_FALSE(cells.contains(slot->bounds(nullptr).centre())) << size;
    const rt::DisplayObject* goals = game.engine->stage->find("objectivesDisplay_instance_0");
    EXPECT_FALSE(cells.contains(goals->bounds(nullptr).centre())) << size;
    const LevelPanel& panel = *screen()->scoreElement();
    const rt::Rect plate = panel.matrixTo(nullptr).bounds({0, 0, panel.width(), panel.height()});
    EXPECT_LE(plate.bottom(), cells.y) << size << ": the score stands at its foot";
  }
}

TEST_F(BoosterBar, ALevelsOwnBoostersLastForSoManyUses) {
  open(rt::Value::list({rt::Value::object(
      {{"type", "unlimited_booster"},
       {"boosters", rt::Value::list({rt::Value::object({{"type", "row_breaker"}, {"amount", 2}})})},
       {"move_interval", 3},
       {"uses_per_move", 1}})}));
  EXPECT_EQ(press(0), "") << "nobody sells more of them";
  EXPECT_EQ(press(1), "booster row_breaker; ");
  game.bus().dispatchEventWith(NotificationType::BOOSTER_USED, false, "row_breaker");
  EXPECT_EQ(bar->slots()[1]->count(), 1);
  std::string states;
  for (int move = 0; move < 3; ++move) {
    // A shuffle opens nothing before its time.
    board().send(BoardEventType::SHUFFLE_FAIL);
    states += enabled() + ' ';
    board().send(BoardEventType::VALID_MOVE_COMPLETE);
  }
  EXPECT_EQ(states + enabled(), "----- ----- ----- ++---");
}

}  // namespace
}  // namespace match
