/*
 * Draws boards of random shape and checks the pixels of the window, then checks which background
 * belongs to a level. For the pixels, show() stacks floor, red sweets and mask, and faults() takes
 * one shot with the board hidden and one with it visible. Holes must look the same in both, and
 * the rim must have the colour of wood all along each edge. The background test works on names and
 * needs no shots, but it changes shared settings and has to put them back.
 */
#include <gtest/gtest.h>

#include "app/OrvoTimer.h"
#include "assets/FolderAssetLoader.h"
#include "config/ConfigDefs.h"
#include "config/GameConfig.h"
#include "config/ModelManager.h"
#include "runtime/stage/Quad.h"
#include "support/BoardFixture.h"
#include "support/Complaints.h"
#include "support/Pixels.h"
#include "support/TestFolder.h"
#include "view/LevelBackground.h"
#include "view/TilesBuilder.h"

namespace match {
namespace {

constexpr double CELL = 68;
// Where the rim's wood lies, and how far its shadow reaches.
constexpr double RIM = 6.8, SHADOW = 22;

// Any shape, with cells that only touch at a corner and holes of all sizes.
std::string randomDrawing(int seed) {
  // The size and the cells come from one generator, so the seed printed with a failure is enough
  // to draw the board again.
  RandomUtil random(seed);
  const int width = random.nextMinMax(3, 10), height = random.nextMinMax(3, 10);
  std::string drawing;
  for (int i = 0; i < width * height; ++i) {
    // About a third of the cells become holes. The first cell is always a piece, so no board is
    // empty.
    drawing += i > 0 && random.nextMax(100) < 35 ? "# " : "r ";
    if ((i + 1) % width == 0) drawing += '\n';
  }
  return drawing;
}

// The order of the members matters here too: the loader and the services take the assets, which
// take the engine and the bus.
struct Tiles : testing::Test {
  Tiles() {
    OrvoTimer::setClock(&engine.clock);
    loader->enqueuePermanentScenes({"game"});
    loader->loadScenes(*loader, [] {});
    // Loading is only asked for above; the timers are then run once by hand, as no frame has been
    // drawn yet. The first test asserts that the tiles have arrived.
    engine.timers.update();
    rt::Bitmap dusk(256, 256);
    for (int y = 0; y < 256; ++y) {
      for (int x = 0; x < 256; ++x) {
        // Red stays at or below 85 here and blue is full, so this background can't pass for wood.
        // The slope gives each place its own colour: a background shifted by 9 pixels across
        // differs by 3 in red, more than the 2 that faults() allows.
        const uint8_t pixel[] = {static_cast<uint8_t>(x / 3), static_cast<uint8_t>(y / 2), 255, 255};
        std::copy_n(pixel, 4, dusk.at(x, y));
      }
    }
    assets.addTexture("background_0", rt::Texture::fromBitmap(dusk));
    // The background is added first and so lies beneath the board.
    engine.stage->addChild(background);
    engine.stage->addChild(holder);
  }
  ~Tiles() override {
    services->dispose();
    OrvoTimer::setClock(nullptr);
  }

  // Between floor and mask the board is covered with red, as if sweets fell everywhere.
  void show(AbstractBoard& board) {
    // Takes away the layers of the board shown before, as one fixture shows many boards in turn.
    holder->removeChildren(0, -1, true);
    const auto floor = rt::make<rt::Container>(), mask = rt::make<rt::Container>();
    const auto sweets = rt::make<rt::Quad>(board.width() * CELL, board.height() * CELL, 0xFF0000);
    // Limits the mask to the area of the board.
    mask->setClip({0, 0, board.width() * CELL, board.height() * CELL});
    for (const rt::Ref<rt::DisplayObject>& layer :
         {rt::Ref<rt::DisplayObject>(floor), rt::Ref<rt::DisplayObject>(sweets),
          rt::Ref<rt::DisplayObject>(mask)}) {
      holder->addChild(layer);
    }
    TilesBuilder builder(*services, *floor);
    builder.buildTiles(board);
    mask->addChild(builder.buildMask(board));
  }

  // Neighbours are asked for as well, one step beyond the border of the board. With no object
  // there they count as holes, so the outer edge needs a rim like the edge of an inner hole.
  static bool isHole(const AbstractBoard& board, int x, int y) {
    const GameObject* object = board.getObject(x, y);
    return !object || object->type() == GameObjectType::EMPTY;
  }

  // What is wrong with the picture as it stands now.
  std::string faults(const AbstractBoard& board) {
    // The window may have changed its size since the last call, so the background is fitted anew
    // before the shots.
    background->setTexture(LevelBackground::getBG(*services, board.level()));
    LevelBackground::fit(*background, engine.stage->stageWidth(), engine.stage->stageHeight());
    // The two shots differ in the board alone, which makes the first one the measure for every
    // hole.
    holder->setVisible(false);
    const rt::Bitmap empty = engine.window->shot();
    holder->setVisible(true);
    const rt::Bitmap full = engine.window->shot();

    std::string found;
    // In cells from the board's upper left corner, and units from there.
    const auto look = [&](int x, int y, rt::Point place, bool isRim) {
      // Rows count upwards in the model and downwards on the stage: on a board of 5 rows, y = 4
      // starts at 0 and y = 0 at 272. The result is turned into pixels of the shot by way of the
      // holder's scale and place and the stage's own scale.
      const rt::Point at =
          holder->localToGlobal(rt::Point{x * CELL, (board.height() - 1 - y) * CELL} + place) *
          engine.stage->contentScale();
      const int column = static_cast<int>(at.x), row = static_cast<int>(at.y);
      // A large board can reach beyond the window, and what lies outside can't be judged.
      if (column < 0 || row < 0 || column >= full.width || row >= full.height) return;
      const uint8_t *now = full.at(column, row), *before = empty.at(column, row);
      // Wood is bright, clearly more red than blue, and has some green. The last condition rules
      // out the sweets, whose green is 0, and the first rules out the background.
      bool isRight = now[0] > 150 && now[0] > now[2] + 50 && now[1] > 80;
      if (!isRim) {
        isRight = true;
        for (int i = 0; i < 3; ++i) isRight &= std::abs(now[i] - before[i]) <= 2;
      }
      // Once the text has reached 200 characters nothing more is added, so that a broken rim
      // doesn't fill the log with thousands of places.
      if (!isRight && found.size() < 200) {
        found += rt::join(isRim ? "rim of " : "hole ", x, ' ', y, " at ", place.x, ' ', place.y, "; ");
      }
    };
    for (int y = 0; y < board.height(); ++y) {
      for (int x = 0; x < board.width(); ++x) {
        if (isHole(board, x, y)) {
          // Three points at half height, 22, 34 and 46 units across. All keep at least 22 units
          // from the neighbouring cells, beyond the reach of their shadows.
          for (double across : {SHADOW, CELL / 2, CELL - SHADOW}) look(x, y, {across, CELL / 2}, false);
          continue;
        }
        for (const auto& [outX, outY] : {std::pair(0, 1), {0, -1}, {-1, 0}, {1, 0}}) {
          if (!isHole(board, x + outX, y + outY)) continue;
          // The rim bends away in front of a cell that juts out.
          const bool isUpright = outX != 0;
          // Tells whether the cell diagonally ahead is filled. A step of -1 means the end where
          // the walk along the edge begins, left or top, and 1 the other end. For upright edges
          // the sign is turned round because y counts upwards in the model.
          const auto juts = [&](int step) {
            return !isHole(board, x + outX + (isUpright ? 0 : step), y + outY + (isUpright ? -step : 0));
          };
          // With a filled cell at the near corner the walk starts at 15 instead of 0, and with one
          // at the far corner it stops at 53 instead of 68.
          const double from = juts(-1) ? 15 : 0, to = juts(1) ? CELL - 15 : CELL;
          // Right and below, the rim lies past the cell at 68 + 6.8 = 74.8 units; left and above
          // it lies at -6.8.
          const double out = outX > 0 || outY < 0 ? CELL + RIM : -RIM;
          // Half a unit at a time gives 137 points on a full edge, so that even a narrow gap is
          // met.
          for (double along = from; along <= to; along += 0.5) {
            look(x, y, isUpright ? rt::Point{out, along} : rt::Point{along, out}, true);
          }
        }
      }
    }
    return found;
  }

  rt::TestFolder folder;
  // Stands before the engine and so outlives it, gathering what is complained of from the start.
  rt::Complaints complaints;
  rt::Engine engine{{.places = {.data = folder / "data"}, .isSimulated = true}};
  rt::Ref<rt::EventDispatcher> bus = rt::make<rt::EventDispatcher>();
  AssetManager assets{engine.system.content, engine.timers, *bus};
  rt::Ref<FolderAssetLoader> loader = rt::make<FolderAssetLoader>(engine.system.content, assets);
  rt::Ref<ViewServices> services = rt::make<ViewServices>(engine, *bus, assets);
  rt::Ref<rt::Image> background = rt::make<rt::Image>();
  rt::Ref<rt::Container> holder = rt::make<rt::Container>();
};

TEST_F(Tiles, RimClosesAndHolesShowTheBackgroundWhereverTheBoardStands) {
  ASSERT_TRUE(assets.getTexture("light_tile")) << "./workshop builds it";
  const rt::Point sizes[] = {{640, 960}, {768, 1024}, {1080, 1920}, {960, 640}};
  for (int seed = 1; seed <= 12; ++seed) {
    const std::string drawing = randomDrawing(seed);
    BoardFixture fixture(drawing);
    // Twelve seeds over four sizes: each window size gets three boards.
    const rt::Point size = sizes[seed % 4];
    engine.window->resize(static_cast<int>(size.x), static_cast<int>(size.y));
    show(*fixture.board);
    for (int x = 0; x < fixture.board->width(); ++x) {
      for (int y = 0; y < fixture.board->height(); ++y) {
        const auto& places = fixture.board->tileSpritePos;
        const auto place = places.find(LevelDef::cellKey(x, y));
        // A place is noted for a cell exactly when it isn't a hole.
        ASSERT_EQ(place == places.end(), isHole(*fixture.board, x, y));
        const rt::Point corner = {x * CELL, (fixture.board->height() - 1 - y) * CELL};
        if (place != places.end()) {
          ASSERT_EQ(place->second, corner);
        }
      }
    }
    // The odd scale and offsets put the edges between pixels, where seams would show first.
    for (double scale : {0.83, 1.0}) {
      // The mask was built before the board came here.
      holder->setScale(scale);
      holder->setPosition(17.3 * scale, 31.9);
      ASSERT_EQ(faults(*fixture.board), "") << drawing << "scale " << scale << ", seed " << seed;
    }
  }
  EXPECT_EQ(complaints, "");
}

TEST_F(Tiles, LevelsShowTheBackgroundOfTheirEpisode) {
  ObjectDefDictionary& episodes = *ModelManager::instance().getModel(ModelManager::EPISODE_DICTIONARY);
  // The dictionary belongs to the shared ModelManager, so its content is kept here and put back at
  // the end for the tests that follow.
  const rt::Value before = episodes.objects();
  rt::Value known = rt::Value::object();
  for (const auto& [id, picture] : {std::pair("1", "7"), {"2", ""}, {"-1", "event"}}) {
    const auto episode = rt::make<EpisodeDef>();
    episode->background = picture;
    known.set(id, episode);
  }
  episodes.setObjects(known);
  // Texture and scene differ when several backgrounds share a scene: with five to a scene, picture
  // 7 is found in the scene named after 5. Episode 3 isn't in the dictionary and falls back to
  // background_0.
  const struct {
    int episode, event, perScene;
    const char *texture, *scene;
  } cases[] = {
      {1, 0, 1, "background_7", "background_7"},
      {1, 0, 5, "background_7", "background_5"},
      {2, 0, 1, "background_0", "background_0"},
      {3, 0, 1, "background_0", "background_0"},
      {1750000000, 1750000000, 1, "background_event01", "background_event01"},
  };
  for (const auto& expected : cases) {
    GameConfig::BGS_PER_SHEET = expected.perScene;
    const auto level = rt::make<LevelDef>();
    level->episode = expected.episode;
    level->event = expected.event;
    EXPECT_EQ(LevelBackground::getBackgroundName(level.get()), expected.texture);
    EXPECT_EQ(LevelBackground::getBackgroundName(level.get(), true), expected.scene);
    // None of these pictures is loaded.
    EXPECT_EQ(LevelBackground::getBG(*services, level.get()), assets.getTexture("background_0"));
  }
  EXPECT_EQ(LevelBackground::getBackgroundName(nullptr), "background_0");
  GameConfig::BGS_PER_SHEET = 1;
  episodes.setObjects(before);
}

}  // namespace
}  // namespace match
