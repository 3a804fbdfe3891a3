// Boosters in a whole game: chosen, used, put back, and the last piece of a level.

#include "LevelFixture.h"
#include "features/boosters/UserBoostersManager.h"
#include "model/GameObjectFactory.h"
#include "model/level/LevelDictionary.h"

namespace match {
namespace {

struct BoosterPlay : LevelFixture {
  ~BoosterPlay() override { def().boosters = rt::Value::list(); }

  static LevelDef& def() { return *LevelDictionary::find("1_1"); }
  void open(const char* booster, int owned = 1) {
    def().boosters = rt::Value::list({booster});
    own().setBoosters(rt::Value::object({{booster, owned}}), rt::Value::object());
    game.bus().dispatchEventWith(NotificationType::START_GAME);
    ASSERT_TRUE(game.awaitMove());
  }
  UserBoostersManager& own() const { return *game.singleton().userBoostersManager(); }
  std::string inHand() const { return game.singleton().questions().currentBooster(); }
  bool isPutAway() const {
    return waitFor([this] { return inHand().empty() && board().interactable(); });
  }
  void tapPiece(const GameObject& piece) const { game.swipe(piece, piece); }
  GameObject& plainPiece() const {
    for (const rt::Ref<GameObject>& piece : board().objects())
      if (piece && piece->type() == GameObjectType::MATCH_OBJECT) return *piece;
    throw std::logic_error("an empty board");
  }
};

TEST_F(BoosterPlay, APlayerPutsOneBackAndUsesIt) {
  open("single_block_breaker");
  game.driver->step("tap boostSlot_instance_0");
  EXPECT_EQ(inHand(), "single_block_breaker");
  const BoardMoveMaker::Move move = board().moveMaker().getRandomMove();
  game.swipe(*move.first, *move.second);
  EXPECT_EQ(board().rules().move(), 0) << "the finger is the booster's";
  game.driver->step("tap boostSlot_instance_0");
  EXPECT_EQ(inHand(), "");

  game.driver->step("tap boostSlot_instance_0");
  tapPiece(plainPiece());
  game.driver->step("tap boostSlot_instance_0");
  EXPECT_EQ(inHand(), "single_block_breaker") << "too late to put it back";
  EXPECT_TRUE(isPutAway());
  EXPECT_EQ(own().getBooster("booster", "single_block_breaker"), 0);
  swipe();
  EXPECT_TRUE(waitFor([this] { return board().rules().move() == 1; }));
}

TEST_F(BoosterPlay, TwoOfAKindDontUseUpASwap) {
  open("swap_anywhere");
  const GameObject& piece = plainPiece();
  const GameObject* twin = nullptr;
  const GameObject* other = nullptr;
  for (const rt::Ref<GameObject>& each : board().objects()) {
    if (!each || each.get() == &piece || each->type() != GameObjectType::MATCH_OBJECT) continue;
    (each->color() == piece.color() ? twin : other) = each.get();
  }
  ASSERT_TRUE(twin && other);
  game.driver->step("tap boostSlot_instance_0");
  for (const GameObject* tapped : {&piece, twin}) tapPiece(*tapped);
  EXPECT_EQ(inHand(), "swap_anywhere");
  EXPECT_EQ(own().getBooster("booster", "swap_anywhere"), 1);
  tapPiece(*other);
  EXPECT_TRUE(isPutAway());
  EXPECT_EQ(own().getBooster("booster", "swap_anywhere"), 0);
}

TEST_F(BoosterPlay, OneWithoutWorkIsKept) {
  open("bonus_detonator");
  game.driver->step("tap boostSlot_instance_0");
  EXPECT_EQ(inHand(), "") << "there is no special";
  EXPECT_EQ(own().getBooster("booster", "bonus_detonator"), 1);
  EXPECT_TRUE(screen()->boostElement()->slots()[0]->isEnabled());
  board().morphObject(plainPiece(),
                      GameObjectFactory::createModel(GameObjectType::ROW_BREAKER, plainPiece().xGrid(),
                                                     plainPiece().yGrid(), board()));
  const int score = board().rules().score();
  game.driver->step("tap boostSlot_instance_0");
  EXPECT_TRUE(isPutAway());
  EXPECT_EQ(own().getBooster("booster", "bonus_detonator"), 0);
  EXPECT_GT(board().rules().score(), score);
}

TEST_F(BoosterPlay, AShuffleLeavesTheSamePieces) {
  open("shuffle_booster");
  const auto colours = [this] {
    std::vector<MatchColor> all;
    for (const rt::Ref<GameObject>& piece : board().objects())
      all.push_back(piece ? piece->color() : MatchColor::NONE);
    return all;
  };
  std::vector<MatchColor> before = colours();
  game.driver->step("tap boostSlot_instance_0");
  EXPECT_TRUE(isPutAway());
  std::vector<MatchColor> after = colours();
  EXPECT_NE(before, after);
  std::sort(before.begin(), before.end());
  std::sort(after.begin(), after.end());
  EXPECT_EQ(before, after);
  EXPECT_EQ(own().getBooster("booster", "shuffle_booster"), 0);
}

TEST_F(BoosterPlay, TheLastPieceOfALevel) {
  for (const char* booster : {"single_block_breaker", "row_breaker", "column_breaker", "color_breaker"}) {
    open(booster);
    for (const rt::Ref<LevelRequirementDef>& goal : board().goals) goal->current = goal->value;
    game.driver->step("tap boostSlot_instance_0");
    tapPiece(plainPiece());
    EXPECT_EQ(game.awaitEnd(), NotificationType::COMPLETE_GAME) << booster;
    EXPECT_EQ(inHand(), "");
  }
}

}  // namespace
}  // namespace match
