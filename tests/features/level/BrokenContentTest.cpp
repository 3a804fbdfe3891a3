// The game with files that a bad disk or a broken download has left behind.

#include <gtest/gtest.h>

#include <filesystem>
#include <fstream>
#include <sstream>

#include "logic/BoardMoveMaker.h"
#include "model/level/LevelLoader.h"
#include "support/Complaints.h"
#include "support/RunningGame.h"
#include "support/TestFolder.h"
#include "support/WholePictures.h"

namespace match {
namespace {

enum class Damage { cut, noise, emptied, missing };
const struct {
  std::string file;
  Damage damage;
  std::string complaint;
} damages[] = {
    {"spritesheets/background_0.jpg", Damage::cut, "background_0.jpg: the picture can't be read"},
    {"spritesheets/game-1.png", Damage::cut, "game-1.png: the picture can't be read"},
    {"spritesheets/game.png", Damage::missing, "there is no picture \"light_tile\""},
    {"spritesheets/particle.xml", Damage::cut, "spritesheets/particle.xml:"},
    {"spritesheets/game-2.xml", Damage::noise, "game-2.xml: what it holds is neither XML nor JSON"},
    {"particles/megapex.xml", Damage::emptied, "particles/megapex.xml: it is empty"},
    {"data/configs/gameBoardConfig.json", Damage::cut, "data/configs/gameBoardConfig.json:"},
    {"data/configs/LevelsConfig/LevelsConfig/LevelsConfigLev0007.json", Damage::cut,
     "LevelsConfigLev0007.json:"},
    {"fonts/vector/BMJUA_ttf.ttf", Damage::noise, "BMJUA_ttf.ttf: it is no font"},
    {"sounds/gem_drag.ogg", Damage::noise, "gem_drag.ogg: not a sound"},
};

// A copy of what ships, as links except for the damaged files.
void copyContent(const std::filesystem::path& from, const std::filesystem::path& to) {
  for (const auto& entry : std::filesystem::recursive_directory_iterator(from)) {
    const std::filesystem::path copy = to / std::filesystem::relative(entry.path(), from);
    if (entry.is_directory()) {
      std::filesystem::create_directories(copy);
    } else {
      std::filesystem::create_symlink(std::filesystem::absolute(entry.path()), copy);
    }
  }
  for (const auto& [file, damage, complaint] : damages) {
    std::stringstream bytes;
    bytes << std::ifstream(to / file, std::ios::binary).rdbuf();
    std::string content = bytes.str();
    ASSERT_FALSE(content.empty()) << file << ": ./workshop builds it";
    std::filesystem::remove(to / file);
    if (damage == Damage::missing) continue;
    if (damage == Damage::emptied) content.clear();
    if (damage == Damage::cut) content.resize(content.size() / 2);
    for (size_t i = 0; damage == Damage::noise && i < content.size(); ++i)
      content[i] = static_cast<char>(i * i * 31 + 7);
    std::ofstream(to / file, std::ios::binary) << content;
  }
}

struct BrokenContent : testing::Test {
  // Earlier tests have left levels behind, and later ones mustn't find these.
  BrokenContent() { LevelLoader::reset(); }
  ~BrokenContent() override { LevelLoader::reset(); }

  rt::TestFolder folder;
  rt::Complaints complaints;
  WholePictures pictures;
};

TEST_F(BrokenContent, IsNamedAndTheGameGoesOn) {
  copyContent(rt::Folder::findContent("", "VELLORAN_CONTENT"), folder / "content");
  const RunningGame run(folder / "data", "1_1", 5, folder / "content");
  LevelLoader::loadLevel(1, 7);
  run.engine->stage->addChild(rt::make<rt::TextField>(100, 40, "?", "BM-JUA", 20));
  ASSERT_TRUE(run.board().interactable());
  const int moves = run.board().rules().moveLeft();
  const BoardMoveMaker::Move move = run.board().moveMaker().getRandomMove();
  ASSERT_TRUE(move);
  run.swipe(*move.first, *move.second);
  run.driver->wait(3);
  EXPECT_EQ(run.board().rules().moveLeft(), moves - 1);
  run.engine->window->shot();
  for (const auto& each : damages)
    EXPECT_NE(complaints.find(each.complaint), std::string::npos) << each.complaint;
  if (HasFailure()) std::fputs(complaints.c_str(), stderr);
}

TEST_F(BrokenContent, AMissingFolderIsNamed) {
  std::filesystem::create_directory(folder / "content");
  rt::Engine engine{{.places = {folder / "content", folder / "data"}, .isSimulated = true}};
  try {
    rt::make<Application>(engine, Application::Options());
    FAIL();
  } catch (const std::runtime_error& error) {
    EXPECT_NE(std::string(error.what()).find(folder / "content/spritesheets"), std::string::npos)
        << error.what();
  }
}

}  // namespace
}  // namespace match
