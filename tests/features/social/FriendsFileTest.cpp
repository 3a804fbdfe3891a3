/*
 * Opens lists of friends from JSON and checks who becomes the player and which files or choices
 * are refused. `open` sets a shared current file and `close` clears it, so each test closes what
 * it has opened.
 */
#include "features/social/FriendsFile.h"

#include <gtest/gtest.h>

#include <fstream>
#include <set>

#include "runtime/system/Files.h"
#include "support/TestFolder.h"

namespace match {
namespace {

TEST(FriendsFile, TheSampleHasTwelveWithAFaceEach) {
  const rt::Folder content(rt::Folder::findContent("", "VELLORAN_CONTENT"));
  FriendsFile::open("tools/server/world/friends.json", "Gus", "cancel");
  const FriendsFile& file = *FriendsFile::current();
  EXPECT_EQ(file.player().name(), "Gus Gummerly");
  EXPECT_EQ(file.loginOutcome, "Cancel");
  std::set<std::string> ids, faces;
  for (const FriendsFile::Friend& each : file.friends) {
    ids.insert(each.id);
    // A face counts when its picture exists in the content folder, and the set drops repeats, so
    // twelve means twelve different pictures.
    if (content.exists(each.photoUrl)) faces.insert(each.photoUrl);
  }
  EXPECT_EQ(ids.size(), 12);
  EXPECT_EQ(faces.size(), 12);
  FriendsFile::close();
  EXPECT_FALSE(FriendsFile::current());
}

TEST(FriendsFile, SaysWhatIsWrong) {
  const rt::TestFolder folder;
  std::ofstream(folder / "good") << R"({"friends": [{"id": 7, "firstName": "Ana"}]})";
  std::ofstream(folder / "broken") << R"({"friends": [)";
  // One row per reason to refuse: a missing file, broken JSON, an unmatched player, an unknown
  // outcome. None may leave a current file behind.
  const struct {
    const char *file, *me, *login;
  } cases[] = {{"gone", "", "success"},
               {"broken", "", "success"},
               {"good", "", "success"},
               {"good", "Ben", "success"},
               {"good", "7", "maybe"}};
  for (const auto& each : cases) {
    EXPECT_THROW(FriendsFile::open(folder / each.file, each.me, each.login), std::runtime_error);
    EXPECT_FALSE(FriendsFile::current());
  }
  FriendsFile::open(folder / "good", "7");
  EXPECT_EQ(FriendsFile::current()->player().firstName, "Ana");
  FriendsFile::close();
}

}  // namespace
}  // namespace match
