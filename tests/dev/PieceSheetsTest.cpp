// Every kind of piece in all its stages, with the pictures that players see.

#include "dev/PieceSheets.h"

#include <gtest/gtest.h>

#include <filesystem>

#include "support/Complaints.h"
#include "support/TestFolder.h"

namespace match {
namespace {

TEST(PieceSheets, LackNoPicture) {
  const rt::TestFolder folder;
  rt::Complaints complaints;
  rt::Engine engine{{.places = {.data = folder.path()}, .isSimulated = true}};
  Singleton singleton(engine);
  bool isReady = false;
  singleton.load(PieceSheets::SCENES, *engine.stage, [&] { isReady = true; });
  for (int i = 0; i < 600 && !isReady; ++i) engine.frame(1 / 60.0);
  ASSERT_TRUE(isReady);
  const auto sheets = rt::make<PieceSheets>(singleton);
  sheets->write(folder.path());
  sheets->dispose();
  EXPECT_EQ(std::string(complaints), "");
  EXPECT_TRUE(std::filesystem::exists(folder / "pieces_01_maker.png"));
}

}  // namespace
}  // namespace match
