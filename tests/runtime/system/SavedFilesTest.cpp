#include "runtime/system/SavedFiles.h"

#include <fcntl.h>
#include <gtest/gtest.h>
#include <signal.h>
#include <sys/mman.h>
#include <sys/syscall.h>
#include <sys/wait.h>
#include <unistd.h>

#include <cstdio>
#include <fstream>
#include <map>
#include <random>

#include "support/Complaints.h"
#include "support/TestFolder.h"

using namespace rt;

// The disk of a player whose battery is empty and whose memory is full. It is on in a child process only.
namespace disk {

bool isOn = false;
int stepsToEnd = 0;
long room = 0;

// True in the game's last moment.
bool isLastStep() {
  return isOn && --stepsToEnd == 0;
}

[[noreturn]] void end() {
  kill(getpid(), SIGKILL);
  while (true) pause();
}

}  // namespace disk

// These stand in for those of the system.
extern "C" ssize_t write(int file, const void* bytes, size_t count) {
  if (disk::isOn && file > 2 && count > 0) {
    if (disk::room <= 0) {
      errno = ENOSPC;
      return -1;
    }
    const bool isLast = disk::isLastStep();
    // A disk may take less than it is given.
    count =
        std::min<size_t>({count, isLast ? count / 2 : 1 + count * 2 / 3, static_cast<size_t>(disk::room)});
    disk::room -= static_cast<long>(count);
    const ssize_t written = syscall(SYS_write, file, bytes, count);
    if (isLast) disk::end();
    return written;
  }
  return syscall(SYS_write, file, bytes, count);
}

extern "C" int fsync(int file) {
  if (disk::isLastStep()) disk::end();
  // What the game has given out of its hands outlives it anyway; only a lost battery would need more.
  return disk::isOn ? 0 : static_cast<int>(syscall(SYS_fsync, file));
}

extern "C" int rename(const char* from, const char* to) {
  if (disk::isLastStep()) disk::end();
  return static_cast<int>(syscall(SYS_renameat, AT_FDCWD, from, AT_FDCWD, to));
}

namespace {

struct Owner : Object {};

bool save(SavedFiles& files, std::vector<SavedFiles::Change> changes) {
  Owner owner;
  bool isSafe = false;
  files.save(std::move(changes), owner, [&](const SavedFiles::Save& saved) {
    isSafe = saved.error.kind == FileError::Kind::none;
    for (const auto& change : saved.changes) isSafe = isSafe && change.error.kind == FileError::Kind::none;
  });
  files.finish();
  files.update();
  return isSafe;
}

TEST(SavedFiles, ADamagedFileTakesItsSaveBackWithIt) {
  struct Case {
    const char* damaged;
    const char* found;
  };
  // "name" was the same in both saves, so there is a copy of it.
  for (const Case& c : {Case{"coins", "20 level 2 Ann"}, Case{"levels", "20 level 2 Ann"},
                        Case{"name", "30 level 3 Ann"}, Case{nullptr, "30 level 3 Ann"}}) {
    SCOPED_TRACE(c.damaged ? c.damaged : "nothing");
    TestFolder place;
    {
      SavedFiles files(place / "saves");
      EXPECT_TRUE(save(files, {{"coins", "20", {}}, {"levels", "level 2", {}}, {"name", "Ann", {}}}));
      EXPECT_TRUE(save(files, {{"coins", "30", {}}, {"levels", "level 3", {}}}));
    }
    Complaints complaints;
    if (c.damaged) std::ofstream(place / "saves/" + c.damaged + ".dat") << "nonsense";
    for (int start = 0; start < 2; ++start) {
      SavedFiles files(place / "saves");
      EXPECT_EQ(*files.read("coins") + ' ' + *files.read("levels") + ' ' + *files.read("name"), c.found);
      EXPECT_FALSE(files.read("nobody"));
    }
    if (!c.damaged) continue;
    EXPECT_NE(complaints.find(std::string(c.damaged) + ".dat is damaged"), std::string::npos) << complaints;
    EXPECT_EQ(Folder(place / "saves").read(std::string(c.damaged) + ".dat.bad"), "nonsense");
  }
}

TEST(SavedFiles, OneThatCannotBeWrittenHoldsNobodyUp) {
  TestFolder place;
  auto files = std::make_unique<SavedFiles>(place / "saves");
  EXPECT_TRUE(save(*files, {{"coins", "1", {}}, {"levels", "1", {}}}));
  // That name leads out of the folder.
  for (const char* now : {"2", "3"}) EXPECT_FALSE(save(*files, {{"coins", now, {}}, {"../levels", now, {}}}));
  files.reset();
  files = std::make_unique<SavedFiles>(place / "saves");
  EXPECT_EQ(files->read("coins"), "3");
  EXPECT_EQ(files->read("levels"), "1");
  EXPECT_TRUE(save(*files, {{"coins", {}, {}}, {"levels", "4", {}}}));
  files.reset();
  files = std::make_unique<SavedFiles>(place / "saves");
  EXPECT_FALSE(files->read("coins"));
  EXPECT_EQ(files->read("levels"), "4");
}

TEST(SavedFiles, DontFollowALinkInTheirPlace) {
  for (const std::string file : {"coins.dat", "coins.tmp", "coins.old", "+saved"}) {
    SCOPED_TRACE(file);
    TestFolder place;
    Complaints complaints;
    {
      SavedFiles files(place / "saves");
      for (int i = 0; i < 2; ++i) EXPECT_TRUE(save(files, {{"coins", "1", {}}}));
    }
    std::ofstream(place / "other") << "somebody else's";
    std::filesystem::remove(place / "saves/" + file);
    std::filesystem::create_symlink(place / "other", place / "saves/" + file);
    SavedFiles files(place / "saves");
    EXPECT_TRUE(save(files, {{"coins", "2", {}}}));
    files.handOver();
    EXPECT_EQ(files.read("coins"), "2");
    EXPECT_EQ(Folder(place.path()).read("other"), "somebody else's");
  }
}

TEST(SavedFiles, PutAFolderInTheirPlaceAside) {
  TestFolder place;
  std::filesystem::create_directories(place / "saves/coins.tmp/stranger");
  SavedFiles files(place / "saves");
  EXPECT_TRUE(save(files, {{"coins", "1", {}}}));
  files.handOver();
  EXPECT_EQ(files.read("coins"), "1");
  EXPECT_TRUE(std::filesystem::exists(place / "saves/coins.tmp.bad/stranger"));
}

// What the game knows of its saves, for whoever comes after it.
struct Tale {
  int former = 0;
  int finished = 0;
  int begun = 0;
  // A damaged file may cost one save, and nobody has looked since.
  bool isLost = false;
  // Has saved since the last damage: there are two of everything again.
  bool isHealed = true;
};

// "coins" and "levels" change with every save, "name" with every third.
constexpr const char* names[] = {"coins", "levels", "name"};

std::string contentAt(int number) {
  std::string content = std::to_string(number) + '.';
  // Noise, or it would pack to nothing.
  for (uint32_t noise = static_cast<uint32_t>(number); content.size() < 1000;) {
    content += static_cast<char>((noise = noise * 1664525 + 1013904223) >> 24);
  }
  return content;
}

int nameAt(int number) {
  return number / 3 * 3;
}

// -1 for a mixture of two.
int progressIn(SavedFiles& files) {
  auto numberIn = [&](const char* name) {
    std::optional<std::string> content = files.read(name);
    const int number = content ? std::atoi(content->c_str()) : 0;
    return content && *content != contentAt(number) ? -1 : number;
  };
  const int number = numberIn("coins");
  return numberIn("levels") == number && numberIn("name") == nameAt(number) ? number : -1;
}

// Plays and saves until it is cut off or has had enough. Ends with 1 when it finds something wrong.
int live(const std::string& path, Tale& tale, std::mt19937& chance) {
  disk::isOn = true;
  disk::stepsToEnd = 1 + static_cast<int>(chance() % 120);
  disk::room = 1 << 30;
  SavedFiles files(path);
  const int found = progressIn(files);
  if (found != tale.finished && found != tale.begun && !(tale.isLost && found == tale.former)) {
    std::fprintf(stderr, "found %d after %d, %d and a begun %d, damaged: %d\n", found, tale.former,
                 tale.finished, tale.begun, tale.isLost);
    return 1;
  }
  tale = {found > tale.finished ? tale.finished : std::min(found, tale.former), found, found, false,
          tale.isHealed};
  for (int number = found + 1; number < found + 6; ++number) {
    disk::room = chance() % 4 ? 1 << 30 : static_cast<long>(chance() % 5000);
    std::vector<SavedFiles::Change> changes{{"coins", contentAt(number), {}},
                                            {"levels", contentAt(number), {}}};
    if (nameAt(number) != nameAt(tale.finished)) changes.push_back({"name", contentAt(nameAt(number)), {}});
    tale.begun = number;
    if (save(files, std::move(changes))) tale = {tale.finished, number, number};
  }
  return 0;
}

// Cuts a file short or changes a byte of it.
bool damageOne(const std::string& path, std::mt19937& chance) {
  std::vector<std::string> files;
  for (const char* name : names) {
    for (const char* ending : {".dat", ".tmp"}) {
      if (std::filesystem::exists(path + '/' + name + ending)) files.push_back(path + '/' + name + ending);
    }
  }
  if (files.empty()) return false;
  const std::string& file = files[chance() % files.size()];
  const auto size = std::filesystem::file_size(file);
  if (size == 0) return false;
  if (chance() % 2) {
    std::filesystem::resize_file(file, chance() % size);
  } else {
    std::fstream bytes(file, std::ios::in | std::ios::out | std::ios::binary);
    bytes.seekp(static_cast<long>(chance() % size));
    bytes.put('\x5a').put('\xa5');
  }
  return true;
}

// --gtest_random_seed=N tells another story, --gtest_repeat=N a longer one.
TEST(SavedFiles, SuddenEndsNeverMixTwoSaves) {
  static int told = 0;
  std::mt19937 chance(static_cast<unsigned>(testing::UnitTest::GetInstance()->random_seed() + told++));
  TestFolder place;
  Tale& tale = *static_cast<Tale*>(
      mmap(nullptr, sizeof(Tale), PROT_READ | PROT_WRITE, MAP_SHARED | MAP_ANONYMOUS, -1, 0));
  tale = {};
  int ends = 0, saves = 0, damages = 0;
  while (ends < 200) {
    if (tale.isHealed && chance() % 4 == 0 && damageOne(place / "saves", chance)) {
      tale.isLost = !(tale.isHealed = false);
      ++damages;
    }
    const int before = tale.finished;
    std::fflush(nullptr);
    const pid_t game = fork();
    if (game == 0) {
      // Its complaints are of no interest here.
      if (!freopen("/dev/null", "w", stdout)) _exit(2);
      _exit(live(place / "saves", tale, chance));
    }
    int outcome = 0;
    waitpid(game, &outcome, 0);
    ASSERT_TRUE(WIFSIGNALED(outcome) || WEXITSTATUS(outcome) == 0) << "after " << ends << " ends";
    ends += WIFSIGNALED(outcome);
    saves += std::max(0, tale.finished - before);
    chance.discard(1000);
  }
  munmap(&tale, sizeof(Tale));
  std::printf("%d sudden ends, %d saves, %d damaged files\n", ends, saves, damages);
  EXPECT_GT(saves, 100);
}

}  // namespace
