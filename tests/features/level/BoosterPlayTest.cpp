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

// Even two of a kind; a swipe chooses nothing.
TEST_F(BoosterPlay, TwoTapsSwapAnyTwo) {
  open("swap_anywhere");
  const GameObject& piece = plainPiece();
  const GameObject* twin = nullptr;
  for (const rt::Ref<GameObject>& each : board().objects()) {
    const bool isAlike = each && each->type() == piece.type() && each->color() == piece.color();
    if (isAlike && each.get() != &piece && !Board::isNeighbor(*each, piece)) twin = each.get();
  }
  ASSERT_TRUE(twin);
  game.driver->step("tap boostSlot_instance_0");
  const BoardMoveMaker::Move move = board().moveMaker().getRandomMove();
  game.swipe(*move.first, *move.second);
  EXPECT_EQ(inHand(), "swap_anywhere");
  EXPECT_FALSE(game.singleton().gameController()->boosterManager().activated());

  const int x = piece.xGrid(), y = piece.yGrid();
  for (const GameObject* tapped : {&piece, twin}) tapPiece(*tapped);
  EXPECT_TRUE(isPutAway());
  EXPECT_EQ(own().getBooster("booster", "swap_anywhere"), 0);
  EXPECT_EQ(board().rules().move(), 0);
  EXPECT_EQ(board().getObject(x, y), twin);
}

TEST_F(BoosterPlay, OneThatIsBoughtBeginsAtOnce) {
  open("shuffle_booster", 0);
  game.play({"tap boostSlot_instance_0", "wait 1", "tap purchase_button", "wait 1"});
  EXPECT_TRUE(isPutAway());
  EXPECT_EQ(own().getBooster("booster", "shuffle_booster"), 0);
}

// A mouse over a place is told what lies there; taps only act.
TEST_F(BoosterPlay, PlacesExplainThemselvesToAMouse) {
  open("single_block_breaker");
  rt::Stage& stage = *game.engine->stage;
  const auto isExplained = [&] {
    game.driver->wait(0.3);
    return static_cast<bool>(stage.find("tooltip"));
  };
  for (const char* place : {"boostSlot_instance_0", "boostSlot_instance_0", "boostSlot_instance_4"}) {
    game.driver->step(rt::join("tap ", place));
    EXPECT_FALSE(isExplained()) << place;
  }
  const rt::Point slot = *screen()->getBoosterLocation("single_block_breaker") * stage.contentScale();
  for (const bool isOver : {true, false}) {
    stage.touch(rt::TouchPhase::hover, isOver ? slot : rt::Point{1, 1});
    EXPECT_EQ(isExplained(), isOver);
  }
}

TEST_F(BoosterPlay, ASpoonLoosensThePaneThatItHits) {
  open("single_block_breaker");
  const GameObject& place = plainPiece();
  const auto make = [&](GameObjectType type, int hits) {
    const rt::Ref<GameObject> made =
        GameObjectFactory::createModel(type, place.xGrid(), place.yGrid(), board());
    made->setData(hits);
    return made;
  };
  const rt::Ref<GameObject> sugar = make(GameObjectType::SUGAR, 3), glass = make(GameObjectType::GLASS, 3);
  board().addObjects({sugar, glass});
  game.driver->step("tap boostSlot_instance_0");
  tapPiece(*sugar);
  EXPECT_TRUE(isPutAway());
  EXPECT_EQ(glass->explodeCount, 1);
  // A match beside the sugar passes a firm pane by.
  sugar->mark(ADJACENT_MATCH);
  sugar->explode();
  EXPECT_EQ(sugar->explodeCount, 1);
  EXPECT_EQ(glass->explodeCount, 2);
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
    EXPECT_TRUE(waitFor([this] { return game.singleton().user()->openWin().isObject(); }));
    EXPECT_TRUE(board().rules().playing()) << booster << ": the win is kept before it's seen";
    EXPECT_EQ(game.awaitEnd(), NotificationType::COMPLETE_GAME) << booster;
    EXPECT_EQ(inHand(), "");
  }
}

}  // namespace
}  // namespace match
