/*
 * Checks what is kept on disk: files in a folder, packed and compressed data, key-value stores and
 * sealed values. Tests work in a TestFolder of their own and often look at the result through a
 * second object or a wider Folder, so that what counts is what lies on the disk and not what an
 * object remembers. Much of it is about failure: damaged, cut or refused input has to give an
 * empty result and an error of the right kind, and must leave other files alone.
 */
#include <gtest/gtest.h>
#include <sys/stat.h>

#include <filesystem>
#include <fstream>

#include "runtime/system/Compression.h"
#include "runtime/system/Files.h"
#include "runtime/system/KeyValueFile.h"
#include "runtime/system/PackedValue.h"
#include "runtime/system/Vault.h"
#include "support/SmallDisk.h"
#include "support/TestFolder.h"

using namespace rt;

namespace {

using Names = std::vector<std::string>;

TEST(Files, AWriteThatFailsHalfWayLeavesTheOldFile) {
  TestFolder place;
  AppFolder folder(place.path());
  ASSERT_TRUE(folder.write("saves/progress.dat", "level 12"));
  FileError error;
  {
    // Room for 4096 bytes against a write of 100000. The block ends the shortage before the old
    // content is read back.
    SmallDisk disk(4096);
    EXPECT_FALSE(folder.write("saves/progress.dat", std::string(100000, 'x'), &error));
  }
  EXPECT_EQ(error.kind, FileError::Kind::full);
  EXPECT_NE(error.text.find("saves/progress.dat"), std::string::npos) << error.text;
  EXPECT_EQ(folder.read("saves/progress.dat"), "level 12");
  // The old file alone: nothing half-written may stay beside it.
  EXPECT_EQ(folder.list("saves"), Names{"progress.dat"});
}

TEST(Files, LinksAndStrangersBesideASaveSpoilNothing) {
  namespace fs = std::filesystem;
  TestFolder place;
  AppFolder folder(place / "app");
  std::ofstream(place / "stranger") << "untouched";
  fs::create_directory(place / "elsewhere");
  ASSERT_TRUE(folder.create());
  // The link's target doesn't exist yet, so the first write has to create it through the link and
  // the second has to replace it there.
  fs::create_symlink("../elsewhere/save", place / "app/linked");
  fs::create_symlink("circle", place / "app/circle");
  // Both .tmp names are taken, one by a link to a stranger's file and one by a directory that
  // isn't empty. Writing through the link would overwrite the stranger.
  fs::create_symlink(place / "stranger", place / "app/save.tmp");
  fs::create_directories(place / "app/other.tmp/full");
  for (const char* name : {"linked", "save", "other"}) {
    for (const char* content : {"level 1", "level 2"}) {
      FileError error;
      EXPECT_TRUE(folder.write(name, content, &error)) << error.text;
      EXPECT_EQ(folder.read(name), content) << name;
    }
  }
  // Replacing the link itself with a plain file would pass the reads above, so the link and its
  // target are looked at separately.
  EXPECT_TRUE(fs::is_symlink(place / "app/linked"));
  EXPECT_EQ(Folder(place.path()).read("elsewhere/save"), "level 2");
  EXPECT_EQ(Folder(place.path()).read("stranger"), "untouched");
  FileError error;
  // A link to itself leads to no file. The write must fail, and the message starts with the name
  // that was asked for.
  EXPECT_FALSE(folder.write("circle", "", &error));
  EXPECT_EQ(error.text.substr(0, 7), "circle:") << error.text;
}

TEST(Files, NamesFromDataStayInTheFolder) {
  TestFolder place;
  std::ofstream(place / "secret") << "outside";
  AppFolder folder(place / "app");
  ASSERT_TRUE(folder.write("sub/file", "inside"));
  // Ways out of the folder: climbing directly or after a real subfolder, an absolute path, doubled
  // slashes. The folder itself and the empty name are refused as well.
  for (std::string name :
       {"../secret", "sub/../../secret", "/etc/hostname", "sub//../../secret", "..", "./../secret", ""}) {
    FileError error;
    EXPECT_FALSE(folder.read(name, &error)) << name;
    EXPECT_FALSE(folder.write(name, "overwritten", &error)) << name;
    EXPECT_FALSE(folder.remove(name, &error)) << name;
    EXPECT_FALSE(folder.rename("sub/file", name, &error)) << name;
    EXPECT_EQ(error.kind, FileError::Kind::refused) << name;
  }
  EXPECT_EQ(Folder(place.path()).read("secret"), "outside");
  // Any key may become a file name once it is encoded: a slash turns into %2F, a space into %20,
  // and ä into its two UTF-8 bytes. Dots stay as they are, except that "." and ".." get their
  // first one encoded, as these names mean folders.
  for (std::string key : {"currency_../../secret", "..", ".", "a b/ä", "com.plain.Key-1:x"}) {
    EXPECT_TRUE(folder.write(fileNameOf(key), key)) << fileNameOf(key);
  }
  EXPECT_EQ(folder.list(), (Names{"%2E", "%2E.", "a%20b%2F%C3%A4", "com.plain.Key-1:x",
                                  "currency_..%2F..%2Fsecret", "sub/"}));
}

TEST(Files, ABrokenFileIsNamedWithTheFault) {
  TestFolder place;
  AppFolder folder(place.path());
  // The text breaks off inside its third line, which is the line the message has to name.
  folder.write("cut.json", "{\n  \"level\": 12,\n  \"sta");
  folder.write("cut.xml", "<top>\n  <dots>\n");
  FileError json, xml, missing;
  EXPECT_TRUE(folder.readJson("cut.json", &json).isAbsent());
  EXPECT_FALSE(folder.readXml("cut.xml", &xml));
  // A missing file gives the same absent value as a broken one; the error's kind tells them apart.
  EXPECT_TRUE(folder.readJson("gone.json", &missing).isAbsent());
  EXPECT_EQ(json.kind, FileError::Kind::broken);
  EXPECT_EQ(json.text.substr(0, 11), "cut.json:3:") << json.text;
  EXPECT_EQ(xml.kind, FileError::Kind::broken);
  EXPECT_EQ(xml.text.substr(0, 8), "cut.xml:") << xml.text;
  EXPECT_EQ(missing.kind, FileError::Kind::missing);
  EXPECT_EQ(missing.text.substr(0, 9), "gone.json") << missing.text;
}

TEST(Files, WhatIsDoneLaterHasOneOutcomeAndIsNeverReadHalfDone) {
  TestFolder place;
  AppFolder folder(place.path());
  Object owner, gone;
  std::string heard;
  // An entry is the name, plus or minus for the outcome, and the size, as in "a+5" for five bytes.
  auto hear = [&](const FileOutcome& outcome) {
    heard += outcome.name + (outcome.isDone() ? "+" : "-") + std::to_string(outcome.size) + ' ';
  };
  // 3 << 20 is 3145728 bytes, enough to keep the first write busy while the next calls come in.
  std::string large(3 << 20, 'x');
  folder.writeLater("a", large, owner, hear);
  folder.writeLater("a", "newer", owner, hear);
  folder.writeLater("b", "orphan", gone, hear);
  // A direct read has to see the writes queued before it, so it gives the second content and not a
  // part of the first.
  EXPECT_EQ(folder.read("a"), "newer");
  // Its owner is gone, so the outcome for b is dropped, but the write itself still happens, as the
  // list at the end shows.
  gone.dispose();
  folder.readLater("a", owner, hear);
  folder.readLater("none", owner, hear);
  folder.removeLater("a", owner, hear);
  folder.writeLater("../a", "out", owner, hear);
  // Finishes the work without calling anyone. Outcomes are handed over in update(), in the order
  // of the calls, and the second update() shows that none comes twice.
  folder.finish();
  EXPECT_EQ(heard, "");
  folder.update();
  folder.update();
  EXPECT_EQ(heard, "a+3145728 a+5 a+5 none-0 a+5 ../a-0 ");
  EXPECT_EQ(folder.list(), Names{"b"});
}

TEST(Compression, BringsBackWhatWasPackedAndNothingElse) {
  std::string text;
  // The numbers repeat after 1000 steps, so the text must shrink to less than half.
  for (int i = 0; i < 20000; ++i) text += std::to_string(i * 7919 % 1000);
  struct Case {
    const char* name;
    std::string (*pack)(std::string_view);
    std::optional<std::string> (*unpack)(std::string_view, size_t);
  };
  for (const Case& format : {Case{"zlib", zlibPack, zlibUnpack}, Case{"gzip", gzipPack, gzipUnpack}}) {
    SCOPED_TRACE(format.name);
    // Nothing packed comes back as an empty string, even with a limit of 0. Unpacking an empty
    // input is a failure instead.
    EXPECT_EQ(format.unpack(format.pack(""), 0), "");
    std::string packed = format.pack(text);
    EXPECT_LT(packed.size(), text.size() / 2);
    EXPECT_EQ(format.unpack(packed, text.size()), text);
    // The limit is the exact size less one. Going over it gives no result at all, not a shortened
    // one.
    EXPECT_FALSE(format.unpack(packed, text.size() - 1)) << "more than was allowed";
    EXPECT_FALSE(format.unpack(packed.substr(0, packed.size() - 1), text.size())) << "cut short";
    // One flipped bit in the middle; both formats carry a checksum of the content.
    packed[packed.size() / 2] ^= 1;
    EXPECT_FALSE(format.unpack(packed, text.size())) << "changed";
    EXPECT_FALSE(format.unpack("", 10)) << "empty";
  }
  EXPECT_EQ(md5("Jalapeño"), "928f657921d990972b65ea13a10cc5d5");
}

TEST(PackedValue, ComesBackExactly) {
  // Values that are easily lost: 0.1 + 0.2 differs from 0.3 in its last bits, 4294967297 is one
  // more than 32 bits can count, and the bytes hold a zero, which is why their length of 8 is
  // given.
  Value value =
      Value::object({{"zeta", 0.1 + 0.2},
                     {"alpha", Value::list({nullptr, true, false, -0.0, 1e308, 4294967297.0, ""})},
                     {"bytes", std::string("\0\xFF\x80 text", 8)},
                     {"deep", Value::object({{"list", Value::list()}, {"object", Value::object()}})}});
  std::string packed = packValue(value);
  std::optional<Value> back = unpackValue(packed);
  ASSERT_TRUE(back);
  EXPECT_EQ(*back, value);
  // Members keep the order they were given in; sorted, "alpha" would come first.
  EXPECT_EQ(back->members()[0].first, "zeta");
  // Every shorter beginning, from no bytes to all but one, must be refused. So must one byte too
  // many.
  for (size_t length = 0; length < packed.size(); ++length) {
    EXPECT_FALSE(unpackValue(std::string_view(packed).substr(0, length))) << length;
  }
  EXPECT_FALSE(unpackValue(packed + 'n'));
}

TEST(KeyValueFile, OutlivesTheRunAndKeepsWhatItCannotRead) {
  TestFolder place;
  AppFolder folder(place.path());
  AppFolder keys(place / "keys");
  for (bool isSecret : {false, true}) {
    SCOPED_TRACE(isSecret);
    Vault vault(keys);
    Vault* used = isSecret ? &vault : nullptr;
    std::string file = isSecret ? "values/user%2F1.vault" : "values/user%2F1.dat";
    KeyValueFile store(folder, "user/1", used);
    store.set("name", "Ann Lee");
    ASSERT_TRUE(store.flush());
    // A second store on the same file, so the name has to come from the disk.
    EXPECT_EQ(KeyValueFile(folder, "user/1", used).get("name"), "Ann Lee");
    std::string bytes = folder.read(file).value_or("");
    // The name can be read in the plain file and must not show in the sealed one.
    EXPECT_EQ(bytes.find("Ann Lee") == std::string::npos, isSecret);

    // One flipped bit has to be enough for the sealed file. The plain one gets a changed byte and
    // also loses its last.
    bytes[bytes.size() - 3] = static_cast<char>(bytes[bytes.size() - 3] ^ (isSecret ? 1 : 0x80));
    if (!isSecret) bytes.pop_back();
    folder.write(file, bytes);
    KeyValueFile broken(folder, "user/1", used);
    EXPECT_EQ(broken.values().size(), 0u);
    broken.set("name", "Bo");
    ASSERT_TRUE(broken.flush());
    // The new store starts empty, and its first flush would replace the unreadable file. The old
    // bytes are kept under .bad, unchanged.
    EXPECT_EQ(folder.read(file + ".bad"), bytes);
    EXPECT_EQ(KeyValueFile(folder, "user/1", used).get("name"), "Bo");
  }
}

TEST(Vault, OpensOnlyWhatThisDeviceSealedForThatPurpose) {
  TestFolder place;
  AppFolder keys(place / "keys"), otherKeys(place / "other");
  // Sealed by a vault that is gone by the next line. The other one opens it because both take
  // their key from the same folder.
  std::string sealed = Vault(keys).seal("12 coins", "purse").value_or("");
  Vault vault(keys);
  EXPECT_EQ(vault.open(sealed, "purse"), "12 coins");
  // Sealing the same text twice gives different bytes, so equal contents can't be told from
  // outside.
  EXPECT_NE(vault.seal("12 coins", "purse"), sealed);
  EXPECT_FALSE(vault.open(sealed, "lives"));
  EXPECT_FALSE(Vault(otherKeys).open(sealed, "purse"));
  // A changed bit in any byte, wherever it lies, must keep the whole from opening.
  for (size_t i = 0; i < sealed.size(); ++i) {
    std::string changed = sealed;
    changed[i] ^= 1;
    EXPECT_FALSE(vault.open(changed, "purse")) << i;
  }
  struct stat facts {};
  ASSERT_EQ(stat(keys.pathOf("vault.key").c_str(), &facts), 0);
  // The mask leaves the permission bits: the owner may read and write the key, and nobody else
  // may.
  EXPECT_EQ(facts.st_mode & 0777, 0600u);
}

}  // namespace
