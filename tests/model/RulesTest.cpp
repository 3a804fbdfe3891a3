// The rules of a level: score, goals, what follows a move, and how it is won, lost and continued.

#include <gtest/gtest.h>

#include "model/GameObjectFactory.h"
#include "model/OutOfMovesAds.h"
#include "support/BoardFixture.h"

namespace match {
namespace {

using rt::Value;

Value goal(const char* type, int value, const char* object = "", const char* color = "",
           const char* id = "") {
  return Value::object(
      {{"type", type}, {"value", value}, {"object_type", object}, {"color", color}, {"id", id}});
}

// The goals are put into a Value list at once, because an initializer_list doesn't outlive the
// call and the level is shaped later.
BoardFixture::Shape with(int limit, std::initializer_list<Value> goals) {
  return [limit, list = Value::list(goals)](LevelDef& level) {
    level.limit = limit;
    level.goals = list;
    level.scores = {100, 200, 300};
  };
}

// Two matches in one step: the second one's pieces count twice, what a match itself brings never does.
TEST(Rules, MatchesInARowScoreMore) {
  BoardFixture game("r r r g\nb b b b", with(25, {goal("score", 1000)}));
  game.board->reduce();
  // Four blue pieces and their match give 50 + 40. The red match comes second in the same step, so
  // its pieces count double but its 50 stays: 50 + 60. The sum of 200 is exactly the second of the
  // three star scores, and reaching it is enough for two stars.
  EXPECT_EQ(game.rules().score(), (50 + 4 * 10) + (50 + 3 * 10 * 2));
  EXPECT_EQ(game.board->goals[0]->current, game.rules().score());
  EXPECT_EQ(game.board->getStars(), 2);
  // Ends the row of matches; after it the brick's hits are worth a plain 10 each.
  game.board->send(BoardEventType::MOVE_POST_COMPLETE);
  const auto brick = GameObjectFactory::createModel(GameObjectType::BRICK, 0, 0, *game.board);
  game.board->addObjects({brick});
  const int before = game.rules().score();
  brick->explodeNum = 2;
  for (int hit = 1; hit <= 2; ++hit) {
    brick->explode();
    EXPECT_EQ(game.rules().score() - before, hit * 10) << "every hit scores";
    brick->onAnimationComplete();
  }
}

// What one broken piece does for a goal: how much each of its two hits counts.
TEST(Rules, WhatCountsForAGoal) {
  Value whole = goal("break", 9, "row_breaker");
  whole.set("layer", "all");
  // first and second are totals after each hit, not what each hit adds. So 1, 2 means that both
  // hits count; 0, 1 that only the one that finishes the piece does; and 1, 1 that a goal of 1
  // stops there.
  const struct {
    const char* what;
    Value goal;
    int first, second;
    bool isCaged = false;
  } CASES[] = {
      {"its kind and colour", goal("break", 9, "row_breaker", "red"), 1, 2},
      {"another colour", goal("break", 9, "row_breaker", "blue"), 0, 0},
      {"any colour", goal("break", 9, "row_breaker", "any"), 1, 2},
      {"either line breaker", goal("break", 9, "line_breaker"), 1, 2},
      {"whole objects", whole, 0, 1},
      {"no more than needed", goal("break", 1, "row_breaker"), 1, 1},
      {"by the name of its kind", goal("explode", 9, "", "", "row_breaker"), 1, 2},
      {"the cage, not what is in it", goal("break", 9, "row_breaker"), 0, 0, true},
      {"a caged piece for the cage", goal("break_modifier", 9, "cage"), 1, 2, true},
  };
  for (const auto& test : CASES) {
    BoardFixture game("r- s", with(25, {test.goal}));
    GameObject& piece = *game.at(0, 0);
    if (test.isCaged) piece.setModifier(rt::make<GameObjectModifier>(piece, GameObjectType::CAGE));
    piece.explodeNum = 2;
    for (int expected : {test.first, test.second}) {
      // The hit is made by hand: the count goes up and the event is sent, without explode(). The
      // piece stays in place, so what is tested is the goal's reading of the event alone.
      ++piece.explodeCount;
      game.board->send(BoardEventType::EXPLODE, &piece);
      EXPECT_EQ(game.board->goals[0]->current, expected) << test.what;
    }
  }
}

// Notes what is told on the board and in the app. Milk and belts take a while to be seen.
struct Order : rt::Object {
  explicit Order(BoardFixture& game) : board(*game.board) {
    using enum BoardEventType;
    BoardEvents& events = board.events;
    events.on<&Order::note>(VALID_MOVE_COMPLETE, *this);
    events.on<&Order::noteAndShow>(VALID_MOVE_COMPLETE_MILK, *this);
    events.on<&Order::note>(VALID_MOVE_COMPLETE_SNAKE, *this);
    events.on<&Order::noteAndShow>(VALID_MOVE_COMPLETE_CONVEYOR_BELT, *this);
    events.on<&Order::note>(VALID_MOVE_COMPLETE_LOWER_PRIORITY, *this);
    events.on<&Order::note>(VALID_MOVE_COMPLETE_FINISHED, *this);
    events.on<&Order::note>(MOVE_COMPLETE, *this);
  }
  void note(const BoardEvent& event) { story += std::string(toText(event.type)) + ' '; }
  // The animation holds up what follows: "(seen)" is written when it ends, so its place in the
  // story shows which later event waited for it. The callback writes into this object, which has
  // to live until then.
  void noteAndShow(const BoardEvent& event) {
    note(event);
    board.resettle();
    board.presenter().play(*board.getObject(0, 0), AnimationType::WIGGLE, nullptr,
                           [this] { story += "(seen) "; });
  }

  Board& board;
  std::string story;
};

TEST(Rules, WhatFollowsAMove) {
  // The snakes don't wait for the milk to be seen, but the belts do. What comes after the belts is
  // told at once too, and the finish waits until they have been seen.
  const char* const ALL =
      "validMoveComplete validMoveCompleteMilk validMoveCompleteSnake (seen) validMoveCompleteConveyorBelt "
      "validMoveCompleteLowerPriority (seen) validMoveCompleteFinished moveComplete ";
  // Row 0 is the bottom line. The first swipe brings r down to make r r r, the second matches
  // nothing, and the third takes hold of the piece under glass. A refused swipe is followed by the
  // whole chain, a vain swap by its end alone.
  const struct {
    const char* what;
    int x1, y1, x2, y2;
    const char* story;
  } CASES[] = {
      {"a match", 3, 1, 3, 0, ALL},
      {"a swap that came to nothing", 0, 0, 0, 1, "moveComplete "},
      {"a swipe that was refused", 5, 0, 5, 1, ALL},
  };
  for (const auto& test : CASES) {
    BoardFixture game("g b g r s o\nb r r p s y", [](LevelDef& level) {
      level.layers.set("6", Value::object({{"5_0", Value::object({{"type", "glass"}})}}));
    });
    game.start();
    Order order(game);
    game.swipe(test.x1, test.y1, test.x2, test.y2);
    EXPECT_EQ(order.story.substr(0, std::string(test.story).size()), test.story) << test.what;
  }
}

// What the app and the game around the level hear until it is over.
struct Ending : rt::Object {
  explicit Ending(BoardFixture& game) : game(game) {
    for (const char* name : {"glazeBurst", "endGameBonusStart", "beforeFailGame", "failGame",
                             "beforeCompleteGameSlider", "completeGame"}) {
      // Written into the same string that the game writes its own calls to, so that the order
      // between the two can be seen.
      game.bus->on(name, *this, [this](rt::Event& event) {
        this->game.game.heard += std::string(event.type()) + ", ";
        if (event.data().has("types")) types = rt::toText(event.data()["types"]);
      });
    }
  }
  BoardFixture& game;
  std::string types;
};

TEST(Rules, HowALevelEnds) {
  const char* const MOVE = "g b g r\nb r r p";
  // A life is spent with the first move and given back on a win; where no move is made, neither
  // happens. The burst needs moves to be left: a limit of 3 leaves two after the swipe, a limit of
  // 1 leaves none and goes straight to the bonus.
  const struct {
    const char* what;
    const char* drawing;
    int limit;
    int wanted;
    const char* story;
    int moves = 1;
  } CASES[] = {
      {"the last move meets the goal: won", MOVE, 1, 3,
       "life spent, life returned, endGameBonusStart, win, next level, beforeCompleteGameSlider, "
       "completeGame, "},
      {"moves are left for the bonus", MOVE, 3, 3,
       "life spent, life returned, glazeBurst, endGameBonusStart, win, next level, beforeCompleteGameSlider, "
       "completeGame, "},
      {"out of moves", MOVE, 1, 500, "life spent, beforeFailGame, loss, failGame, "},
      {"no move, and no shuffle helps", "r g b\ns s s\ny p o", 9, 3, "loss, failGame, ", 0},
      {"nothing to do: won before the boosters have landed", MOVE, 2, 0,
       "glazeBurst, endGameBonusStart, win, next level, beforeCompleteGameSlider, completeGame, ", 0},
  };
  for (const auto& test : CASES) {
    SCOPED_TRACE(test.what);
    BoardFixture game(test.drawing, with(test.limit, {goal("break", test.wanted, "match_object")}));
    Ending ending(game);
    game.bus->dispatchEventWith("dispatchPregameBonus");
    game.start();
    if (test.moves) game.swipe(3, 1, 3, 0);
    EXPECT_EQ(game.game.heard, test.story);
    const int bonus = game.rules().score() - game.rules().preBonusScore;
    EXPECT_GE(bonus, game.rules().preBonusMoves * 300) << "for each move left";
  }
}

TEST(Rules, LeavingALevel) {
  for (bool moved : {false, true}) {
    BoardFixture game("g b g r\nb r r p");
    game.start();
    if (moved) game.swipe(3, 1, 3, 0);
    game.game.heard.clear();
    game.bus->dispatchEventWith("failGame", false, Value::object({{"type", "quitButton"}}));
    EXPECT_EQ(game.game.heard, moved ? "quit, " : "left unplayed, ");
    EXPECT_FALSE(game.board->interactable());
  }
}

// Goes on each time that the moves are used up.
struct GoesOn : rt::Object {
  GoesOn(BoardFixture& game, Value how) {
    game.bus->on("beforeFailGame", *this, [this, &game, how](rt::Event& event) {
      fails = event.data()["numfails"].integer();
      // Two brakes are needed. A continue that raises numfails stops at the third failure; one
      // that leaves it at 1 is stopped by times, which lets two go through and refuses the third.
      if (fails < 3 && ++times < 3) game.bus->dispatchEventWith("keepPlaying1", false, how);
    });
  }
  int fails = 0;
  int times = 0;
};

TEST(Rules, Continues) {
  // Each run is continued twice, by 5 moves. In the first row that makes 10 purchased, and the
  // third failure ends it; fromFb counts neither as bought nor as a further failure.
  const struct {
    const char* how;
    int purchased;
    int fails;
  } CASES[] = {{"", 10, 3}, {"fromFb", 0, 1}};
  for (const auto& test : CASES) {
    BoardFixture game("g b g r y\nb r r p g\ny g b y p\np y g r r\ng b y p b",
                      with(1, {goal("break", 5000, "match_object")}));
    game.start();
    GoesOn player(game, Value::object({{test.how, true}}));
    game.swipe(3, 4, 3, 3);
    EXPECT_EQ(game.rules().moveLeft(), 5) << test.how;
    EXPECT_TRUE(game.board->interactable());
    game.rules().setMove(game.rules().move() + 5);
    game.board->resettle();
    game.presenter->settle();
    EXPECT_EQ(game.rules().moveLeft(), 5) << test.how;
    game.rules().setMove(game.rules().move() + 5);
    game.board->resettle();
    game.presenter->settle();
    EXPECT_FALSE(game.rules().playing());
    EXPECT_EQ(game.rules().numMovePurchased(), test.purchased);
    EXPECT_EQ(player.fails, test.fails);
  }
}

TEST(Rules, AContinueOnADeadBoardEndsTheLevel) {
  BoardFixture game("r g b\ns s s\ny p o");
  // The row of s leaves no move and no shuffle helps, so continuing brings the loss instead of
  // more play.
  game.rules().setGameState(GameState::GAME_OVER);
  game.bus->dispatchEventWith("keepPlaying1");
  EXPECT_EQ(game.game.heard, "loss, ");
}

struct Ticks : rt::Object {
  explicit Ticks(BoardFixture& game) : presenter(*game.presenter) {
    game.board->events.on<&Ticks::onMove>(BoardEventType::MOVE, *this);
  }
  void onMove() { tenths.push_back(static_cast<int>(presenter.seconds() * 10 + 0.5)); }
  InstantPresenter& presenter;
  std::vector<int> tenths;
};

// A second grant waits for the first one, a third begins anew.
TEST(Rules, ExtraMovesComeOneByOne) {
  BoardFixture game("g b g r\nb r r p");
  Ticks ticks(game);
  for (const char* grant : {"plusExtraMoves", "plusExtraMovesStreak", "plusExtraMovesStreak"})
    game.bus->dispatchEventWith(grant);
  game.presenter->settle();
  // The first grant gives 5 moves at 0, 3, 6, 9 and 12 tenths. The third starts at 0 as well with
  // 4, hence the doubled numbers up to 9. The second waits and follows with 4, from 15 to 24.
  EXPECT_EQ(ticks.tenths, (std::vector{0, 0, 3, 3, 6, 6, 9, 9, 12, 15, 18, 21, 24}));
  EXPECT_EQ(game.rules().moveLeft(), 25 + 5 + 4 + 4);
}

struct Ads : OutOfMovesAds {
  // Answers no to the question of that number and yes to all before.
  explicit Ads(int no) : no(no) {}
  bool isAged() const override { return no != 0; }
  bool networkAvailable() const override { return no != 1; }
  bool isInitialized() const override { return no != 2; }
  bool isActive() const override { return no != 3; }
  bool checkOOMCompletionPercent(double, int) const override { return no != 4; }
  bool checkLevel() const override { return no != 5; }
  bool isPayer() const override { return false; }
  // 0 and 100 leave nothing to chance, so the random generator passed in can't change the outcome.
  double showProbability() const override { return no == 6 ? 0 : 100; }
  bool checkOOMTimesToShow() const override { return no != 7; }
  bool checkOOMTime() const override { return no != 8; }
  bool isVideoAvailable() const override { return no != 9; }
  void resetOOMShowLevelCount() override {}
  void incrementOOMShowLevelCount() override {}
  void prepareOOMReward(int percent) override { prepared = percent; }
  int getOOMRewardMoves() override { return 3; }
  int no;
  int prepared = -1;
};

TEST(Rules, WhenAnAdIsOffered) {
  // The index is the question answered with no. 7 and 8 share a reason, and 10 is a question that
  // is never asked, so all answers are favourable and the ad is shown.
  const char* const REASONS[] = {"0age", "9nint",  "9ninited", "0dis",    "2tcw", "3lvl",
                                 "6npc", "8adrnd", "8adrnd",   "10unavl", "none"};
  rt::Random random;
  for (int no = 0; no < 11; ++no) {
    Ads ads(no);
    const OutOfMovesOffer offer = OutOfMovesOffer::decide(&ads, 0.789, 1, random);
    EXPECT_STREQ(offer.reason, REASONS[no]);
    EXPECT_EQ(offer.showAds, no == 10);
    // 0.789 becomes 78 percent: the rest is cut off, not rounded. A reward is prepared only when
    // the offer stands, and -1 is what is left when it doesn't.
    EXPECT_EQ(ads.prepared, no == 10 ? 78 : -1);
  }
}

}  // namespace
}  // namespace match
