/*
 * Checks how registered objects are recovered from a store and written back to it, and how the
 * file-backed stores carry their values from one start to the next. The tests move a simulated
 * clock with pass() and play a new start with restart(), which resets the library and begins again
 * over the same folder. A persist() request waits for the next pass, then goes through setValue()
 * into the store and later into files. Since FileStore writes from a thread of its own, tests poll
 * with comes() or call something that writes before it returns, such as commit().
 */
#include <gtest/gtest.h>

#include <fstream>
#include <thread>

#include "gs/Library.h"
#include "gs/core/GSEvent.h"
#include "gs/persist/FileStore.h"
#include "gs/persist/Persistence.h"
#include "runtime/system/Compression.h"
#include "runtime/system/PackedValue.h"
#include "runtime/system/SavedFiles.h"
#include "support/Complaints.h"

using namespace gs;
using rt::Value;

namespace {

// The whole library without a server, over a folder that may have known others before.
struct Game : Library {
  explicit Game(const char* more = R"({"di": {}})") : Library(more) {}
  Persistence& persistence() { return get<Persistence>(); }
  Store& store() { return get<Store>(); }
  void restart(const char* more = R"({"di": {}})") {
    GS::reset();
    GS::init(descriptor(more), [](bool) {});
    pass();
  }
  // The thread that writes needs real time, though the clock stands still.
  template <class Test>
  bool comes(const Test& test) {
    // Gives up after 10000 rounds of at least a millisecond, so a test that never comes true fails
    // after ten seconds or more instead of hanging. pass(0) lets the library handle what the
    // thread has finished without moving the clock.
    for (int i = 0; i < 10000 && !test(); ++i, pass(0)) {
      std::this_thread::sleep_for(std::chrono::milliseconds(1));
    }
    return test();
  }
  // What a start would find if the battery died now.
  Value saved(const std::string& key) {
    // Reads the folder through a second SavedFiles, past the store, so a value that is still only
    // in memory doesn't show up. A missing entry and one that can't be unpacked both give an empty
    // Value.
    rt::SavedFiles files(folder / "store");
    return rt::unpackValue(files.read(key).value_or("")).value_or(Value());
  }
};

// A source that keeps count of what the persistence does to it. Since the name is fixed, two
// purses compete for the same entry.
struct Purse : rt::Object, Persistable {
  std::string_view persistableName() const override { return "test.Purse"; }
  uint32_t persistableVersion() const override { return 2; }
  void recover(std::string_view, uint32_t version, const Value& blob) override {
    // Noted before anything can throw, so a test can tell a blob that recover() refused (found is
    // 2, coins still 100) from an entry that never got here (found is 0).
    found = version;
    if (blob.has("broken")) throw std::runtime_error("what is this?");
    coins = blob["coins"].integer();
  }
  Value persist(std::string_view) override {
    ++asked;
    Value blob = Value::object({{"coins", coins}});
    // A pointer to a live object can't be stored, which makes this blob one that the persistence
    // has to turn down.
    if (strange) blob.set("strange", static_cast<rt::Object*>(this));
    return blob;
  }
  int coins = 100;
  uint32_t found = 0;
  int asked = 0;
  bool strange = false;
};

TEST(Persistence, EntriesAreCheckedOnTheWayBack) {
  struct Case {
    const char* stored;
    int coins;
    uint32_t found;
    bool isKeptAside;
  };
  // "null" stands for no entry: recover() isn't called and found stays 0. Older and newer
  // versions, 1 and 9, are both handed to recover() with their own number. A version that is text,
  // "2", is refused before recover(), while the broken blob is refused by it.
  for (const Case& c : {Case{"null", 100, 0, false}, Case{R"({"v": 2, "d": {"coins": 7}})", 7, 2, false},
                        Case{R"({"v": 1, "d": {"coins": 7}})", 7, 1, false},
                        Case{R"({"v": 9, "d": {"coins": 7}})", 7, 9, false},
                        Case{R"({"v": "2", "d": {"coins": 7}})", 100, 0, true},
                        Case{R"({"v": 2, "d": {"broken": 1}})", 100, 2, true}}) {
    SCOPED_TRACE(c.stored);
    Game game;
    const Value stored = rt::parseJson(c.stored);
    if (stored) game.store().setValue("test.Purse", stored);
    auto purse = rt::make<Purse>();
    auto handle = game.persistence().registerSource(*purse);
    EXPECT_EQ(purse->coins, c.coins);
    EXPECT_EQ(purse->found, c.found);
    // Only after a refused entry does the test ask for a write. The others are expected to be
    // brought up to date without one: version 1 with 7 coins is version 2 with 7 coins after the
    // pass.
    if (c.isKeptAside) game.persistence().persist(*purse);
    game.pass();
    EXPECT_EQ(game.store().getValue("test.Purse"), Value::object({{"v", 2}, {"d", purse->persist("")}}));
    // What was refused must survive unchanged under the name with ".bad" added, because the good
    // entry has been overwritten by now.
    EXPECT_EQ(game.store().getValue("test.Purse.bad"), c.isKeptAside ? stored : Value(nullptr));
  }
}

TEST(Persistence, ManyRequestsMakeOneWriteAndBadOnesAreTold) {
  Game game;
  auto purse = rt::make<Purse>(), other = rt::make<Purse>();
  auto handle = game.persistence().registerSource(*purse);
  game.pass();
  // Registering may already have asked for a blob during the pass above, so the count starts anew
  // here.
  purse->asked = 0;
  purse->coins = 5;
  for (int i = 0; i < 3; ++i) game.persistence().persist(*purse);
  // Requests only leave a mark; the blob is fetched in the next pass, once for all three.
  EXPECT_EQ(purse->asked, 0);
  game.pass();
  EXPECT_EQ(purse->asked, 1);

  // Both purses give the same name, and the first is still registered.
  EXPECT_THROW(game.persistence().registerSource(*other), APIError);
  EXPECT_THROW(game.persistence().persist("nobody"), APIError);
  game.persistence().persist();
  // The same call threw two lines earlier. While a request for everything is pending, an unknown
  // name is let through.
  EXPECT_NO_THROW(game.persistence().persist("nobody"));
  game.pass();

  int errors = 0;
  game.persistence().on(Persistence::ERROR, *other, [&](rt::Event&) { ++errors; });
  purse->strange = true;
  // Unlike persist() on the persistence, the handle works within the call: the error is counted
  // with no pass in between.
  handle->persist();
  EXPECT_EQ(errors, 1);
  EXPECT_FALSE(handle->ok());
  // A refused blob leaves the entry of the last good write in place.
  EXPECT_EQ(game.store().getValue("test.Purse")["d"]["coins"], 5);

  handle->unregister();
  EXPECT_THROW(handle->persist(), APIError);
  other->coins = 1;
  // Recovery happens inside registerSource(), so the stored 5 replaces the 1 at once.
  game.persistence().registerSource(*other);
  EXPECT_EQ(other->coins, 5);
  // One that has gone makes room for the next.
  other = nullptr;
  game.persistence().registerSource(*rt::make<Purse>());
}

TEST(Persistence, AWinAndLeavingTheGameAreSavedAtOnce) {
  Game game;
  auto purse = rt::make<Purse>();
  auto handle = game.persistence().registerSource(*purse);
  auto change = [&](int coins) {
    purse->coins = coins;
    game.persistence().persist(*purse);
  };
  change(120);
  // No pass follows before the file is read, so saveNow() has to fetch the waiting blob and finish
  // writing before it returns.
  EXPECT_TRUE(game.persistence().saveNow());
  EXPECT_EQ(game.saved("test.Purse")["d"]["coins"], 120);
  change(140);
  // The event has to do the same as saveNow(), since an application in the background may not get
  // another turn.
  game.application->dispatchEventWith("deactivate");
  EXPECT_EQ(game.saved("test.Purse")["d"]["coins"], 140);
  // Not at the front: the next tick may be the last one.
  change(150);
  game.pass();
  game.pass();
  GS::reset();
  EXPECT_EQ(game.saved("test.Purse")["d"]["coins"], 150);
}

TEST(FileStore, WritesASecondAfterTheLastChangeButNeverWaitsForLong) {
  Game game;
  // Gets whatever the start left to write out of the way, so the timing below depends on the
  // test's own changes alone.
  game.store().commit();
  int written = 0;
  auto change = [&](int value) {
    // Each change has its own callback, so ten of them must be told even though a single value
    // ends up on disk.
    game.store().setValue("level", value, [&](bool isSafe) { written += isSafe; });
  };
  for (int i = 0; i < 10; ++i, game.pass(0.1)) change(i);
  // The last change was made at 0.9 s and the loop ends at 1.0 s. Now it is 1.8 s, 0.9 s after
  // that change, which is too early; the 0.15 s below make it 1.05 s.
  game.pass(0.8);
  EXPECT_FALSE(game.saved("level"));
  game.pass(0.15);
  EXPECT_TRUE(game.comes([&] { return written == 10; }));
  // Changes that never stop don't keep it from the disk.
  written = 0;
  for (int i = 0; i < 10; ++i, game.pass(0.5)) change(i);
  EXPECT_EQ(written, 0);
  game.pass(1);
  EXPECT_TRUE(game.comes([&] { return written == 10; }));
  // Nor does it rest when somebody is in a hurry.
  change(11);
  // The clock stands still from here on, as comes() passes 0, so the write can't be the result of
  // the usual delay.
  game.store().hurry();
  EXPECT_TRUE(game.comes([&] { return written == 11; }));
}

TEST(FileStore, GoesOnWhenThereIsRoomAgain) {
  Game game;
  game.store().commit();
  std::string told;
  for (auto event : {GSEvent::STORAGE_FAILURE, GSEvent::STORE_DEACTIVATED, GSEvent::STORE_REACTIVATED}) {
    game.store().on(event, *game.application,
                    [&told](rt::Event& event) { told.append(event.type()) += ' '; });
  }
  // Where the folder should be lies a file.
  const std::filesystem::path store = game.folder / "store", aside = game.folder / "aside";
  std::filesystem::rename(store, aside);
  std::ofstream(store) << "in the way";
  std::string outcomes;
  game.store().setValue("level", 12, [&](bool written) { outcomes += written ? "yes " : "no "; });
  // commit() reports the failure to its caller, to the listeners and to the callback, but the
  // value must stay queued for another try.
  EXPECT_FALSE(game.store().commit());
  EXPECT_EQ(told, "gsStorageFailure gsStoreDeactivated ");
  std::filesystem::remove(store);
  std::filesystem::rename(aside, store);
  // Nobody calls commit() again; the store has to try by itself once this time has gone by. The
  // callback of the one change is then called a second time, which gives "no yes ".
  game.pass(31);
  EXPECT_TRUE(game.comes([&] { return outcomes == "no yes "; })) << outcomes;
  EXPECT_EQ(told, "gsStorageFailure gsStoreDeactivated gsStoreReactivated ");
  EXPECT_EQ(game.saved("level"), 12);
}

TEST(FileStore, HandsOverToTheNextOneInTheSameFrame) {
  rt::Complaints complaints;
  rt::Object::Linger linger;
  Game game;
  const std::string keys = "abcdefghij";
  for (int i = 0; i < 5; ++i) {
    // A single char has no terminating zero, so the key is built from its address and a length of
    // 1. No time passes between these changes and the restart, so the old store still has them
    // unwritten when the new one takes over.
    for (char key : keys) game.store().setValue({&key, 1}, i);
    game.restart();
    for (char key : keys) EXPECT_EQ(game.store().getValue({&key, 1}), i);
  }
  EXPECT_EQ(complaints, "");
}

TEST(FileStore, StartsEmptyOnlyForGoodReason) {
  struct Case {
    const char* before;
    const char* after;
    bool isKept;
  };
  for (const Case& c :
       {Case{"{}", "{}", true}, Case{"{}", R"({"http": {"url": "http://a.test/gs"}})", true},
        Case{R"({"http": {"url": "http://a.test/gs"}})", "{}", true},
        Case{R"({"http": {"url": "http://a.test/gs"}})", R"({"http": {"url": "https://a.test/new"}})", true},
        Case{R"({"http": {"url": "http://a.test/gs"}})", R"({"http": {"url": "http://b.test/gs"}})", false},
        Case{R"({"http": {"url": "http://x.old.test/"}})",
             R"({"http": {"url": "http://x.new.test/", "formerDomain": "old.test", "domain": "new.test"}})",
             true},
        Case{R"({"http": {"url": "http://a.test/gs"}})", R"({"di": {}, "http": {"url": "a slip"}})", true},
        Case{"{}", R"({"reset": true})", false}}) {
    SCOPED_TRACE(c.after);
    Game game(c.before);
    // Slashes, dots and spaces in a key must not matter, whatever the entry's file is called.
    game.store().setValue("a key/../with everything", "kept");
    game.restart(c.after);
    EXPECT_EQ(game.store().hasValue("a key/../with everything"), c.isKept);
    // The second start with the same descriptor shows that the decision lasts and isn't made
    // differently once the new settings are known.
    game.restart(c.after);
    EXPECT_EQ(game.store().getValue("a key/../with everything"), c.isKept ? Value("kept") : Value(nullptr));
  }
  Game game;
  game.store().setValue("key", 1);
  Current::debug().setDebug(DebugFlags::NVM_RESET);
  // Setting the flag leaves the running store alone; it takes effect at the next start.
  EXPECT_TRUE(game.store().hasValue("key"));
  game.restart();
  EXPECT_FALSE(game.store().hasValue("key"));
}

// One file that held it all, and the one before it.
TEST(FileStore, TakesOverWhatAnOlderReleaseKeptOnceAndWhole) {
  const std::string older = rt::gzipPack(
      R"({"coins": 7, "lives": 3, "__identifiers": {"http.url": "http://gone.test/"}, "__resetSentry": true})");
  // The main file is used if it can be read, otherwise the backup, both with 7 coins. In the last
  // case the newer store has already begun, so its own 1 counts and the older file is passed over.
  const struct {
    std::string dat, bak;
    bool isBegun;
    int coins;
  } cases[] = {
      {older, "", false, 7}, {"damaged", older, false, 7}, {"", older, false, 7}, {older, "", true, 1}};
  for (const auto& each : cases) {
    rt::Complaints complaints;
    Game game;
    game.store().setValue("coins", 1);
    GS::reset();
    // Without its folder the store looks as if it had never run on this device.
    if (!each.isBegun) game.system.data.remove("store");
    if (!each.dat.empty()) game.system.data.write("gs-persist.dat", each.dat);
    if (!each.bak.empty()) game.system.data.write("gs-persist.bak", each.bak);
    const char* moved = R"({"di": {}, "http": {"url": "http://new.test/"}, "syncOps": null})";
    game.restart(each.isBegun ? R"({"di": {}})" : moved);
    EXPECT_EQ(game.store().getValue("coins"), each.coins);
    // "lives" occurs in the older file alone, so it tells whether that file was taken over.
    EXPECT_EQ(game.store().hasValue("lives"), !each.isBegun);
    // What has come since stays, and so does an empty store.
    game.store().setValue("coins", 9);
    game.restart();
    EXPECT_EQ(game.store().getValue("coins"), 9);
    game.restart(R"({"di": {}, "reset": true})");
    // This start has no reset in its descriptor. It must find the emptied store and not fetch the
    // 7 coins from the older file again.
    game.restart();
    EXPECT_FALSE(game.store().hasValue("coins"));
  }
}

TEST(FileStore, TheOlderOneStillWorks) {
  rt::Complaints complaints;
  Game game;
  const char* older = R"({"di": {"com.orvo.gs.store.Store": "com.orvo.gs.store.FileStoreV1"}})";
  game.restart(older);
  int failures = 0, good = 0;
  game.store().on(GSEvent::STORAGE_FAILURE, game.store(), [&](rt::Event&) { ++failures; });
  game.store().on(GSEvent::STORAGE_AVAILABLE, game.store(), [&](rt::Event&) { ++good; });
  game.store().setValue("coins", 7);
  EXPECT_FALSE(game.system.data.exists("gs-persist.dat"));
  // This store waits as well, but for less than FileStore: 0.2 s are enough, and the file is there
  // as soon as the pass returns.
  game.pass(0.2);
  EXPECT_TRUE(game.system.data.exists("gs-persist.dat"));
  // A folder in its way.
  game.system.data.write("gs-persist.new/x", "");
  game.store().setValue("coins", 8);
  EXPECT_FALSE(game.store().commit());
  game.system.data.remove("gs-persist.new");
  EXPECT_TRUE(game.store().commit());
  // One failure and one recovery make 1 * 10 + 1 = 11.
  EXPECT_EQ(failures * 10 + good, 11);
  GS::reset();
  game.system.data.write("gs-persist.dat", "damaged");
  game.restart(older);
  // With the main file damaged, the last committed value has to come from a second copy.
  EXPECT_EQ(game.store().getValue("coins"), 8);
}

}  // namespace
