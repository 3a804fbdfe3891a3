// The boosters that a player takes along from the popup before a level.

#include "features/level/popups/PopUpBoosts.h"

#include "features/boosters/UserBoostersManager.h"
#include "features/store/StoreManager.h"
#include "model/level/LevelDictionary.h"
#include "support/RunningGame.h"
#include "support/TestFolder.h"

namespace match {
namespace {

struct BoostersBefore : testing::Test {
  ~BoostersBefore() override { def().pregame_boosters = rt::Value::list(); }

  static LevelDef& def() { return *LevelDictionary::find("1_5"); }
  UserBoostersManager& own() const { return *game.singleton().userBoostersManager(); }
  void open(const rt::Value& offered, const rt::Value& owned) const {
    if (!game.singleton().inited()) game.play({"wait 1", "tap _genericButton", "wait 1"});
    game.singleton().user()->setUnlockedLevel("1_5");
    game.singleton().user()->setCurrentLevel("1_5");
    def().pregame_boosters = offered;
    own().setBoosters(rt::Value::object(), owned);
    game.play({"send requestStartGame", "wait 1"});
  }
  std::string slots() const {
    const auto* row = dynamic_cast<const rt::Container*>(game.engine->stage->find("PopUpBoosts"));
    std::string text;
    for (int i = 0; row && i < row->childCount(); ++i) {
      const auto* slot = dynamic_cast<const BoostSlot*>(row->childAt(i));
      if (slot) text += slot->boost() + (slot->isSelected() ? "! " : " ");
    }
    return text;
  }

  rt::TestFolder folder;
  RunningGame game{folder.path()};
};

TEST_F(BoostersBefore, OneThatIsChosenIsOnTheBoard) {
  open(rt::Value::list({"generic_bomb_breaker", "rainbow"}), rt::Value::object({{"rainbow", 2}}));
  EXPECT_EQ(slots(), "rainbow generic_bomb_breaker lock ");
  game.driver->step("tap popup_boostSlot_instance_1");
  EXPECT_EQ(slots(), "rainbow! generic_bomb_breaker lock ");
  game.driver->step("tap popup_boostSlot_instance_1");
  EXPECT_EQ(slots(), "rainbow generic_bomb_breaker lock ");
  game.play({"tap popup_boostSlot_instance_1", "tap _playButton", "wait 1"});
  ASSERT_TRUE(game.awaitMove());
  EXPECT_TRUE(GameObjectUtil::hasObject(GameObjectType::RAINBOW, game.board()));
  EXPECT_EQ(own().getBooster("pregame_booster", "rainbow"), 1);
}

TEST_F(BoostersBefore, OneThatIsBoughtIsChosen) {
  open(rt::Value::list({"rainbow", "plus_extra_moves"}), rt::Value::object());
  game.singleton().questions().itemForSale.answer(*rt::make<rt::EventDispatcher>(), {});
  game.driver->step("tap popup_boostSlot_instance_1");
  EXPECT_EQ(slots(), "rainbow plus_extra_moves lock ") << "nobody sells it";
  const StoreManager& store = *game.singleton().storeManager();
  game.singleton().questions().itemForSale.answer(*game.app,
                                                  [&](std::string_view type, std::string_view name) {
                                                    return rt::Value(store.getStoreItem(type, name));
                                                  });
  game.singleton().user()->setLollipops(100);
  game.play({"tap popup_boostSlot_instance_1", "wait 1"});
  own().addBooster("pregame_booster", "plus_extra_moves", 1);
  EXPECT_EQ(slots(), "rainbow plus_extra_moves lock ") << "another one";
  // The popup is built anew before the player says yes.
  game.play({"resize 700 1200", "wait 1", "tap purchase_button", "wait 1"});
  EXPECT_EQ(slots(), "rainbow! plus_extra_moves lock ");

  // Whoever leaves takes nothing along.
  game.play({"tap generic_exit", "wait 1"});
  EXPECT_TRUE(game.board().pregameBoosters.empty());
}

TEST_F(BoostersBefore, FreeOnesAreExplainedOnce) {
  open(rt::Value::list({"rainbow"}), rt::Value::object());
  game.play({"tap generic_exit", "wait 1"});
  game.singleton().user()->setUnlockedLevel("2_9");
  const auto isExplained = [this] {
    game.play({"send requestStartGame", "wait 1"});
    const bool is = game.engine->stage->find("_tutorialButton");
    game.play({"tap generic_exit", "wait 1"});
    return is;
  };
  EXPECT_FALSE(isExplained()) << "none is free";
  game.bus().dispatchEventWith(NotificationType::ON_UNLIMITED_BOOSTER_ACQUIRED, false,
                               rt::Value::object({{"boosterName", "unlimited_rainbow"}, {"amount", 600}}));
  EXPECT_TRUE(isExplained());
  EXPECT_FALSE(isExplained());
}

TEST_F(BoostersBefore, OneThatAVideoBringsCostsNothing) {
  open(rt::Value::list({"rainbow"}), rt::Value::object({{"rainbow", 1}}));
  auto* row = dynamic_cast<PopUpBoosts*>(game.engine->stage->find("PopUpBoosts"));
  ASSERT_TRUE(row);
  row->rewardSelectBoost("rainbow", "video");
  for (const char* size : {"resize 640 960", "resize 700 1200"}) {
    game.play({size, "wait 1", "tap popup_boostSlot_instance_0"});
    EXPECT_EQ(game.board().pregameBoosters.size(), 1u) << "it was chosen for good";
  }
  game.bus().dispatchEventWith(NotificationType::RETURN_TO_LIMITED_BOOSTER_LOGIC, false, "rainbow");
  game.play({"tap _playButton", "wait 1"});
  ASSERT_TRUE(game.awaitMove());
  EXPECT_TRUE(GameObjectUtil::hasObject(GameObjectType::RAINBOW, game.board()));
  EXPECT_EQ(own().getBooster("pregame_booster", "rainbow"), 1);
}

TEST_F(BoostersBefore, OneThatWasUsedIsGoneWithItsLevel) {
  for (const bool isWon : {false, true}) {
    open(rt::Value::list({"rainbow"}), rt::Value::object({{"rainbow", 1}}));
    if (isWon)
      dynamic_cast<PopUpBoosts&>(*game.engine->stage->find("PopUpBoosts")).rewardSelectBoost("rainbow", "");
    if (!isWon) game.driver->step("tap popup_boostSlot_instance_0");
    game.play({"tap _playButton", "wait 1"});
    ASSERT_TRUE(game.awaitMove());
    game.play({"send exitGame", "wait 2", "send requestStartGame", "wait 1"});
    EXPECT_EQ(slots(), "rainbow lock lock ");
    game.play({"tap _playButton", "wait 1"});
    ASSERT_TRUE(game.awaitMove());
    EXPECT_FALSE(GameObjectUtil::hasObject(GameObjectType::RAINBOW, game.board()));
    game.play({"send exitGame", "wait 2"});
  }
}

}  // namespace
}  // namespace match
