// The turn, the layers and the level's bookkeeping.

#include <gtest/gtest.h>

#include "model/BoardFactory.h"
#include "model/GameObjectFactory.h"
#include "model/GameObjectUtil.h"
#include "support/BoardFixture.h"

namespace match {
namespace {

struct Heard : rt::Object {
  void first() { names += "first "; }
  void second() { names += "second "; }
  void third() { names += "third "; }
  void changing() {
    names += "changing ";
    // The send under way still calls second, just taken off, and not third, just added; the next
    // send does the reverse.
    events.off<&Heard::second>(BoardEventType::MOVE, *this);
    events.on<&Heard::third>(BoardEventType::MOVE, *this);
  }
  BoardEvents events;
  std::string names;
};

TEST(BoardEvents, AChangeDuringASendCountsFromTheNextOne) {
  Heard heard;
  heard.events.on<&Heard::first>(BoardEventType::MOVE, heard);
  heard.events.on<&Heard::changing>(BoardEventType::MOVE, heard);
  heard.events.on<&Heard::second>(BoardEventType::MOVE, heard);
  // The same method of the same object a second time adds nothing: first is heard once in a send.
  heard.events.on<&Heard::first>(BoardEventType::MOVE, heard);
  heard.events.send({BoardEventType::MOVE});
  EXPECT_EQ(heard.names, "first changing second ");
  heard.names.clear();
  heard.events.send({BoardEventType::MOVE});
  EXPECT_EQ(heard.names, "first changing third ");
}

// Writes down the states of a turn and what the app hears of it.
struct Turn : rt::Object {
  explicit Turn(BoardFixture& fixture) : fixture(fixture) {
    for (const char* name : {"swap", "swapBack", "swapBlocked", "blocksMatch"}) {
      fixture.bus->on(name, *this, [this](rt::Event& event) {
        story += std::string(event.type()) + (event.data().isNumber() ? rt::toText(event.data()) : "") + ' ';
      });
    }
    fixture.board->events.on<&Turn::onMoveIncrement>(BoardEventType::MOVE_INCREMENT, *this);
    fixture.board->events.on<&Turn::onMoveComplete>(BoardEventType::MOVE_COMPLETE, *this);
  }
  void onMoveIncrement() { story += "counted "; }
  void onMoveComplete() { story += "over"; }

  BoardFixture& fixture;
  std::string story;
};

TEST(Turn, WhatASwipeLeadsTo) {
  const BoardFixture::Shape glass = [](LevelDef& level) {
    level.layers.set("6", rt::Value::object({{"0_0", rt::Value::object({{"type", "glass"}})}}));
  };
  const struct {
    const char* what;
    int x1, y1, x2, y2;
    const char* story;
    int moves;
  } CASES[] = {
      {"a match counts", 1, 1, 1, 0, "swap blocksMatch1 counted ", 1},
      {"nothing matches: the pieces go back", 2, 1, 3, 1, "swap swapBack over", 0},
      {"a piece under glass stays, but the turn passes", 0, 0, 0, 1, "swapBlocked over", 0},
      {"no swipe out of the board", 3, 0, 4, 0, "", 0},
  };
  // Row 0 is the bottom row of the text. Swiping 1, 1 down puts its r beside the two at 2, 0 and
  // 3, 0: three in a row. Swapping 2, 1 and 3, 1 lines nothing up. The glass lies on 0, 0, and x =
  // 4 is outside a board four wide, so that swipe leaves an empty story.
  for (const auto& test : CASES) {
    BoardFixture fixture(R"(
      g b y p
      b r g y
      p g r r
    )",
                         glass);
    fixture.start();
    // Made after start(), so that the story holds what the swipe leads to and nothing from the
    // start of the level.
    Turn turn(fixture);
    fixture.swipe(test.x1, test.y1, test.x2, test.y2);
    // What falls in after a match may match again.
    const std::string story =
        test.moves > 0 ? turn.story.substr(0, std::string(test.story).size()) : turn.story;
    EXPECT_EQ(story, test.story) << test.what;
    EXPECT_EQ(fixture.rules().move(), test.moves) << test.what;
  }
}

TEST(Turn, APausedBoardForgetsAndAShufflingOneWaits) {
  BoardFixture fixture("r g b\ng b r\nb r r");
  fixture.start();
  auto complete = [&] {
    // The step is compared within this one call, so a completion that is held back gives false
    // here and shows only when the shuffle event comes.
    const int32_t step = fixture.board->turnStep();
    fixture.board->animationComplete();
    return fixture.board->turnStep() != step;
  };
  fixture.board->paused = true;
  EXPECT_FALSE(complete());
  fixture.board->paused = false;
  fixture.board->shuffling = true;
  fixture.board->registerShuffleAnimationCompleteCallback();
  // This completion is held and not lost: it steps the turn when the shuffle event comes, and a
  // second event finds nothing left to let go.
  EXPECT_FALSE(complete());
  fixture.board->shuffling = false;
  const int32_t step = fixture.board->turnStep();
  fixture.board->send(BoardEventType::SHUFFLE_ANIMATION_COMPLETE);
  EXPECT_GT(fixture.board->turnStep(), step) << "the completion that was held goes on";
  const int32_t after = fixture.board->turnStep();
  fixture.board->send(BoardEventType::SHUFFLE_ANIMATION_COMPLETE);
  EXPECT_EQ(fixture.board->turnStep(), after) << "once only";
}

TEST(Board, ACallMayEndItsOwner) {
  BoardFixture game("r g b");
  const auto owner = rt::make<rt::Object>();
  std::string told;
  // Too long to be kept anywhere but in the call itself.
  game.presenter->delayedCall(1, *owner, [&, words = std::string(100, 'x')] {
    // The owner ends inside its own call. If that threw away the running closure, words would be
    // gone before the next line reads it, which is why told is set after dispose() and not before.
    owner->dispose();
    told = words;
  });
  game.presenter->settle();
  EXPECT_EQ(told, std::string(100, 'x'));
}

TEST(Board, LayersKeepTheirOrder) {
  BoardFixture fixture("r g b\ng b r\nb r g");
  AbstractBoard& board = *fixture.board;
  EXPECT_EQ(board.getKey(2, 1), 5);
  // Keys are y * width + x, so each coordinate has to be checked by itself: 3, 0 would give key 3
  // and -1, 1 key 2, both keys of real cells on this board.
  for (auto [x, y] : {std::pair(3, 0), {-1, 1}, {0, -1}}) EXPECT_EQ(board.getObject(x, y), nullptr);

  const rt::Ref<GameObject> first = fixture.at(0, 0);
  const rt::Ref<GameObject> over = GameObjectFactory::createModel(GameObjectType::ROW_BREAKER, 0, 0, board);
  board.addObject(over);
  EXPECT_FALSE(first->isDisposed()) << "only laid over";
  const rt::Ref<GameObject> butter = GameObjectFactory::createModel(GameObjectType::BUTTER, 2, 2, board);
  // The butter was made for 2, 2 but takes the cell of what it replaces, 0, 0, and goes into its
  // own layer. The pieces' layer is then empty there: the piece that was laid over doesn't come
  // back.
  board.morphObject(*over, butter);
  EXPECT_TRUE(over->isDisposed());
  EXPECT_EQ(board.getObject(0, 0), nullptr);
  EXPECT_EQ(board.getObject(0, 0, Layer::UNDER), butter.get());

  // The board is read back from its own JSON, which holds the pieces alone: the butter is lost,
  // and 0, 0, emptied above, shows as the dot at the lower left.
  board.fromJSONObject(board.toJSONObject());
  EXPECT_EQ(board.getObject(0, 0, Layer::UNDER), nullptr) << "only pieces are kept";
  EXPECT_EQ(fixture.text(), BoardFixture::tidy("r g b\ng b r\n. r g"));
}

TEST(Board, GoalsAskForNoMoreThanThereIs) {
  BoardFixture fixture("r g b\ng b r\nb r g", [](LevelDef& level) {
    rt::Value glass = rt::Value::object();
    for (const char* cell : {"0_0", "1_1"}) glass.set(cell, rt::Value::object({{"type", "glass"}}));
    level.layers.set("6", glass);
    level.goals = rt::Value::list();
    for (int value : {30, 1}) {
      level.goals.push(rt::Value::object({{"type", "break"}, {"object_type", "glass"}, {"value", value}}));
    }
  });
  EXPECT_EQ(fixture.board->goals[0]->value, 30) << "of two goals on one type the later is checked";
  fixture.config.objectCounts = {{.type = GameObjectType::GLASS}};
  // The goal of 30 is now the only one on glass, and the level has glass on two cells, so loading
  // brings it down to 2. The check is part of loadLevel(), so a changed config or goal list counts
  // only after a new call.
  fixture.level->goals = rt::Value::list({fixture.level->goals[0]});
  fixture.board->loadLevel(*fixture.level);
  EXPECT_EQ(fixture.board->goals[0]->value, 2);
  EXPECT_EQ(fixture.board->goals[0]->start_value, 2);
}

TEST(Board, ADamagedSizeIsNoLevel) {
  BoardFixture fixture("r g b");
  for (const auto& [width, height] :
       {std::pair(0, 3), std::pair(3, -1), std::pair(99999, 9), std::pair(9, 21)}) {
    fixture.level->width = width;
    fixture.level->height = height;
    EXPECT_FALSE(fixture.board->loadLevel(*fixture.level)) << width << " by " << height;
  }
}

TEST(Board, WhatALevelIsAbout) {
  const struct {
    std::initializer_list<std::pair<const char*, const char*>> goals;
    const char* game;
    const char* character;
  } CASES[] = {
      {{{"break", "sugar"}, {"collect", ""}}, "ingredient", "ani_dravo"},
      {{{"break_all", "butter"}}, "waffle", "ani_solenne"},
      {{{"break_all", "popsicle"}}, "popsicle", "ani_pomo"},
      {{{"break", "sugar"}, {"break_modifier", "cage"}}, "decorating", "ani_ravell"},
      {{}, "decorating", "ani_ravell"},
  };
  // One goal can settle it for the whole level: a collect goal makes it "ingredient" though there
  // is sugar to break too. Sugar and a cage give "decorating", the same as no goals.
  for (const auto& test : CASES) {
    LevelDef level;
    level.goals = rt::Value::list();
    for (auto [type, object] : test.goals) {
      level.goals.push(rt::Value::object({{"type", type}, {"object_type", object}}));
    }
    EXPECT_EQ(Board::getRealGameType(&level), test.game);
    EXPECT_EQ(Board::getCharacter(&level), test.character);
  }
  EXPECT_EQ(Board::getRealGameType(nullptr), "");
  EXPECT_EQ(Board::getCharacter(nullptr, true), "ani_fiesta");
}

// The board writes itself back into a level as it was read.
TEST(BoardFactory, SavesWhatItBuilt) {
  BoardFixture fixture("r- g b\ng # r\nb r g*", [](LevelDef& level) {
    level.layers.set("5", rt::Value::object(
                              {{"1_2", rt::Value::object({{"type", "spawner"}, {"data", "no_drop_down"}})}}));
  });
  for (bool dataStyle : {false, true}) {
    // Both styles of writing data have to give the same types and colours. The spawner's layer
    // must come back whole, and layer 6, where nothing lies, must be left out and not written as
    // an empty object.
    const rt::Ref<LevelDef> saved = BoardFactory::saveCopy(*fixture.board, *fixture.level, dataStyle);
    EXPECT_EQ(saved->layers["5"], fixture.level->layers["5"]);
    for (const auto& [key, cell] : fixture.level->objects().members()) {
      EXPECT_EQ(saved->objects()[key]["type"], cell["type"]) << key;
      EXPECT_EQ(saved->objects()[key]["color"], cell["color"]) << key;
    }
    EXPECT_TRUE(saved->layers["6"].isAbsent());
  }
}

// What a level leaves to chance is drawn when it's played, and not when it's made.
TEST(BoardFactory, KeepsWhatIsLeftToChance) {
  BoardFixture fixture("r g b\ng b r\nb r g");
  const auto level = fixture.level->clone();
  put(*level, GameObjectType::CHEESECAKE, 0, 0, "Random", MatchColor::RANDOM);
  put(*level, GameObjectType::DIRECTION_BREAKER_BOMB, 1, 0, "Random");
  put(*level, GameObjectType::CANDY_CORN, 2, 0);
  // A Value that is an object shares its content with the level's, so set() on this one changes
  // the level itself.
  rt::Value corn = level->objects()["2_0"];
  corn.set("color", "red-any-random");
  // A bare AbstractBoard stands for a level being made: what is written as random stays so, and
  // nothing is drawn for it.
  const auto design = rt::make<AbstractBoard>(fixture.board->presenter(), fixture.random, fixture.config);
  design->loadLevel(*level);
  BoardFactory().create(*design, *level);
  const rt::Ref<LevelDef> saved = BoardFactory::saveCopy(*design, *level);
  for (const char* cell : {"0_0", "1_0"}) EXPECT_EQ(saved->objects()[cell]["data"], "Random") << cell;
  EXPECT_EQ(saved->objects()["0_0"]["color"], "random");
  EXPECT_EQ(saved->objects()["2_0"]["color"], "red-any-random");
  design->dispose();
}

// There is more than one way to write a cell.
TEST(BoardFactory, ReadsCellsFromOtherHands) {
  const auto shape = [](LevelDef& level) {
    put(level, GameObjectType::LAVA_CAKE, 0, 1, "master");
    for (auto [x, y] : {std::pair(1, 1), {0, 0}, {1, 0}}) put(level, GameObjectType::LAVA_CAKE, x, y);
    rt::Value cells = level.objects();
    cells.set("2_0", rt::Value::object({{"type", "cheesecake"}, {"direction", "NE"}}));
    // Of two spellings in one cell data wins: this one becomes "W", while the cell before has only
    // a direction and becomes "NE". A keyNumber of 0 gives way to data as well, so the key at 3, 1
    // gets id "2".
    cells.set("3_0", rt::Value::object({{"type", "cheesecake"}, {"direction", "NE"}, {"data", "W"}}));
    cells.set("2_1", rt::Value::object({{"type", "key"}, {"keyNumber", 3}}));
    cells.set("3_1", rt::Value::object({{"type", "key"}, {"keyNumber", 0}, {"data", 2}}));
    level.goals =
        rt::Value::list({rt::Value::object({{"type", "break"}, {"object_type", "lava_cake"}, {"value", 1}})});
  };
  BoardFixture game("r g b y \n g b y r", shape);
  // A lava cake takes up four cells and each is written down, but with masterData set only the one
  // marked master counts. That makes one cake, so the goal of 1 is kept.
  game.config.objectCounts = {{.type = GameObjectType::LAVA_CAKE, .masterData = true}};
  game.board->loadLevel(*game.level);
  EXPECT_EQ(game.board->goals[0]->value, 1) << "there is a cake";
  EXPECT_EQ(game.at(2, 0)->data(), "NE");
  EXPECT_EQ(game.at(3, 0)->data(), "W");
  EXPECT_EQ(game.at(2, 1)->id(), "3");
  EXPECT_EQ(game.at(3, 1)->id(), "2");
  // Whatever spelling was read, one is written: the text "master" comes back as an object with
  // master true, and keyNumber 3 as data 3.
  const rt::Ref<LevelDef> saved = BoardFactory::saveCopy(*game.board, *game.level, true);
  EXPECT_TRUE(saved->objects()["0_1"]["data"]["master"].boolean());
  EXPECT_EQ(saved->objects()["2_1"]["data"], 3);
}

// Later rows are for what falls in.
TEST(BoardFactory, SomeKindsTakeTheFirstColoursOfTheLevel) {
  BoardFixture game("r g b y \n g b y r \n r g b y", [](LevelDef& level) {
    // Each row has a single colour, so a draw from it has one outcome and tells which row was
    // used. Red means the first: the calaveras, the corn's "any" and the caterpillar. The pinwheel
    // comes out blue, from the row the rule for moves names.
    const auto row = [](const char* id, const char* color) {
      return rt::Value::object({{"id", id}, {color, 1}});
    };
    level.colorTable = ColorTable(
        rt::Value::list({row("0", "red"), row("1", "blue")}),
        rt::Value::list({rt::Value::object({{"type", "moves"}, {"amount", 0}, {"table_id", "1"}})}));
    put(level, GameObjectType::CALAVERAS, 0, 0);
    put(level, GameObjectType::CANDY_CORN, 1, 0);
    rt::Value corn = level.objects()["1_0"];
    corn.set("color", "any-green-blue");
    put(level, GameObjectType::PINWHEEL, 2, 0);
    level.data = rt::Value::list({rt::Value::object({{"type", "caterpillar"}})});
  });
  EXPECT_EQ(game.at(0, 0)->color(), MatchColor::RED);
  EXPECT_EQ(game.at(1, 0)->colorsLeftList()[0], MatchColor::RED);
  EXPECT_EQ(game.at(2, 0)->color(), MatchColor::BLUE);
  game.board->paused = true;
  game.board->send(BoardEventType::VALID_MOVE_COMPLETE);
  game.presenter->settle();
  const auto caterpillars = GameObjectUtil::findAll(GameObjectType::CATERPILLAR, *game.board);
  ASSERT_EQ(caterpillars.size(), 1u);
  EXPECT_EQ(caterpillars[0]->color(), MatchColor::RED);
}

TEST(BoardFactory, SomeOfTheSpotsHoldCollectibles) {
  BoardFixture fixture("c c c c c\nr g b r g\ng b r g b", [](LevelDef& level) {
    // Five spots are marked c and two of them get collectibles. The other three become plain
    // pieces and join the ten of the lower rows: 13.
    level.data = rt::Value::list({rt::Value::object({{"type", "drop_down"}, {"collectible_on_board", 2}})});
    level.goals = rt::Value::list({rt::Value::object({{"type", "collect"}, {"id", "1"}, {"value", 2}})});
  });
  EXPECT_EQ(GameObjectUtil::findAll(GameObjectType::DROP_DOWN_COLLECTIBLE, *fixture.board).size(), 2u);
  EXPECT_EQ(GameObjectUtil::findAll(GameObjectType::MATCH_OBJECT, *fixture.board).size(), 13u);
}

TEST(Types, TheTableAnswersForEveryKind) {
  EXPECT_EQ(gameObjectType("glass"), GameObjectType::GLASS);
  EXPECT_EQ(gameObjectType("no such thing"), GameObjectType::UNKNOWN);
  EXPECT_EQ(gameObjectType(""), GameObjectType::NONE);
  EXPECT_EQ(getLayerIdFromType(GameObjectType::UNKNOWN), Layer::PIECES);
  const struct {
    const char* type;
    // The size is that of the type alone: a popsicle answers 1 by 1 here, though the data of one
    // in a level may say 2x2.
    int layer, width, height;
  } CASES[] = {{"popsicle", 0, 1, 1},       {"butter", 1, 1, 1},      {"sugar", 2, 1, 1},
               {"color_wall", 3, 1, 1},     {"spawner", 5, 1, 1},     {"glass", 6, 1, 1},
               {"tile_specifier", 7, 1, 1}, {"button_tile", 8, 1, 1}, {"gate", 2, 2, 1},
               {"button", 2, 2, 2},         {"lava_cake", 2, 2, 2}};
  for (const auto& test : CASES) {
    const GameObjectType type = gameObjectType(test.type);
    EXPECT_EQ(static_cast<int>(getLayerIdFromType(type)), test.layer) << test.type;
    EXPECT_EQ(getFieldObjectWidth(type), test.width) << test.type;
    EXPECT_EQ(getFieldObjectHeight(type), test.height) << test.type;
  }
}

}  // namespace
}  // namespace match
