/*
 * Checks how configs and texts are read, filled in and searched for mistakes before a game gets
 * them. The tests hand over sources as strings together with a made-up file name, so no files are
 * needed. withBlockDates works on the text of a config, and readConfig then turns its result into
 * values. What is wrong arrives as a workshop::Fault whose message begins with file and line, and
 * the tests compare that beginning because people look there first.
 */
#include <gtest/gtest.h>

#include <map>

#include "configs/text/BlockDates.h"
#include "configs/text/ConfigText.h"
#include "configs/text/Names.h"
#include "configs/text/TextBook.h"
#include "runtime/core/Log.h"

namespace configs {
namespace {

constexpr const char* COMPLETE =
    "  en_us de_de es_es es_mx fr_fr it_it ja_jp ko_kr pt_br ru_ru  %v0 goes home\n";

TEST(ConfigText, CommentsGoAndPlacesStay) {
  const rt::Value config =
      readConfig("a.jsonc", "// What for\n{\n  \"data\": {\"url\": \"http://x\"} // \"}\n}");
  EXPECT_EQ(config["data"]["url"].text(), "http://x");
  try {
    readConfig("a.jsonc", "// one\n{ // \"two\n  \"a\": nope // three\n}");
    ADD_FAILURE();
  } catch (const workshop::Fault& fault) {
    EXPECT_EQ(std::string(fault.what()).find("a.jsonc:3:"), 0u) << fault.what();
  }
}

// What runs doesn't begin again with each build, and the next ones follow in the same steps.
TEST(BlockDates, AreTheSameAllThroughABlock) {
  // Blocks are counted from a Monday, 5 January 1970, which is day 4. 20458 - 4 = 20454 days are
  // exactly 1461 blocks of 14, so one begins on this MONDAY; of 56 days they are 365.25 blocks,
  // hence boss_365.
  constexpr int64_t DAY = 86400, MONDAY = 20458 * DAY;  // 5 January 2026
  const std::string source = R"({"a": "$date 14 3", "n": "$block 14", "id": "boss_$block 56",
    "list": [{"$blocks": 3, "at": "$time 14 7", "in": {"b": 1}}]})";
  const std::string first = withBlockDates(source, MONDAY);
  // The last second of the 14 days still gives the same text, and the next second gives the next
  // block.
  EXPECT_EQ(withBlockDates(source, MONDAY + 14 * DAY - 1), first);
  const rt::Value now = readConfig("a.jsonc", first),
                  next = readConfig("a.jsonc", withBlockDates(source, MONDAY + 14 * DAY));
  EXPECT_EQ(now["a"].text(), "2026-01-08");
  EXPECT_EQ(next["n"].integer(), now["n"].integer() + 1);
  EXPECT_EQ(now["id"].text(), "boss_365");
  ASSERT_EQ(now["list"].size(), 3u);
  // $blocks 3 makes three entries of the one, each a block later: day 7, then 21, then 35. One
  // block on, the list begins with what was its second entry.
  EXPECT_EQ(now["list"][0]["at"].number(), MONDAY + 7 * DAY);
  EXPECT_EQ(now["list"][2]["at"].number(), MONDAY + 35 * DAY);
  EXPECT_EQ(next["list"][0]["at"].number(), now["list"][1]["at"].number());
  // The source has one line break. Repeating entries must not add more, or faults found later
  // would name the wrong line.
  EXPECT_EQ(std::count(first.begin(), first.end(), '\n'), 1);
  // What looks a week ahead goes on to the next one in the middle.
  for (const int day : {6, 7})
    EXPECT_EQ(withBlockDates(R"({"n": "$block 14+7"})", MONDAY + day * DAY),
              withBlockDates(R"({"n": "$block 14"})", MONDAY + (day / 7) * 14 * DAY));
}

// Keys keep the order of the file and aren't sorted, and the texts of a language come in the same
// order. Blanks at the end of a text go, and a written \n becomes a line break.
TEST(TextBook, ReadsBlocksInTheirOrder) {
  TextBook book;
  book.read("a.txt", std::string("# for all\nb\n") + COMPLETE + "  zh_cn   %v0 回家 \n\na\n" + COMPLETE +
                         "  zh_cn  %v0\\n!\n");
  EXPECT_EQ(book.keys(), (std::vector<std::string>{"b", "a"}));
  EXPECT_EQ(book.texts("zh_cn"), (std::vector<std::string>{"%v0 回家", "%v0\n!"}));
  EXPECT_EQ(book.texts("es_mx")[0], "%v0 goes home");
}

TEST(TextBook, SaysFileAndLineOfWhatIsWrong) {
  struct Case {
    std::string text;
    const char* place;
    const char* complaint;
  };
  for (const Case& each : {
           Case{std::string("# \nkey\n") + COMPLETE, "a.txt:2:", "zh_cn"},
           Case{std::string("key\n") + COMPLETE + "  zh_cn  %v1\n", "a.txt:1:", "zh_cn"},
           Case{std::string("key\n") + COMPLETE + "  zh_cn  %v0\nkey\n", "a.txt:4:", "two places"},
           Case{std::string("key\n") + COMPLETE + "  en_us  %v0\n", "a.txt:3:", "twice"},
           Case{"key\n  en_uk  colour\n", "a.txt:2:", "language"},
           Case{"key\n  en_us\n", "a.txt:2:", "no text"},
           Case{"  en_us  stray\n", "a.txt:1:", "no key"},
       }) {
    TextBook book;
    try {
      book.read("a.txt", each.text);
      ADD_FAILURE() << each.text;
    } catch (const workshop::Fault& fault) {
      EXPECT_EQ(std::string(fault.what()).find(each.place), 0u) << fault.what();
      EXPECT_NE(std::string(fault.what()).find(each.complaint), std::string::npos) << fault.what();
    }
  }
}

// Only texts that a call can really ask for count: both branches of a choice, but not a second
// argument, a condition, a piece of a longer name or what goes into another function. The brackets
// inside the string must not end the call too early.
TEST(TextBook, KnowsWhatCodeAsksFor) {
  TextBook book;
  book.read("a.txt", std::string("go\n") + COMPLETE + "  zh_cn  %v0\n");
  const struct {
    const char *call, *missing;
  } cases[] = {{R"(texts.getText("go"), "stay")", ""},
               {R"(texts.getText("stay"))", "stay"},
               {"TextManager().getText(is(\")\") ? \"go\" : \"stay\")", "stay"},
               {"texts.getText(a   ? \"stay\"\n  : b ? \"go\"\n  : c)", "stay"},
               {R"(texts.getText(isIt(a["x"]) ? "go" : "go_" + name))", ""},
               {R"(texts.getText(textOf("x")))", ""}};
  for (const auto& each : cases) {
    std::string found;
    try {
      book.checkCode("a.cpp", rt::join("\n", each.call, ";\n"));
    } catch (const workshop::Fault& fault) {
      found = fault.what();
    }
    EXPECT_EQ(found, *each.missing ? rt::join("a.cpp:2: there is no text ", each.missing) : "") << each.call;
  }
}

TEST(Names, TellsOfThoseThatTheGameWouldPassOver) {
  // A name that is right in one place can be wrong in another, so there is a list for each kind.
  const Names names = {
      .code = {"data",       "rewards",        "tier",        "asset",   "type",       "staticBadges",
               "coins",      "rainbow",        "popups",      "rank",    "class_name", "match.Mail",
               "rewardPool", "rewardName",     "experiments", "enabled", "minutes",    "currency_type",
               "name",       "price_per_unit", "bundles"},
      .prizes = {"coins", "rainbow"},
      .badges = {"saleBadge"},
      .products = {"tier1"},
      .pictures = {"coins_2"}};
  // Must pass without a fault: tier12 goes with tier, Coins_2 with the picture in small letters,
  // Mail with match.Mail, and the experiment's own name is free.
  checkNames("a.jsonc", R"({"data": {"tier12": {"rewards": {"coins": 5}}, "asset": "Coins_2", "$blocks": 2,
    "popups": {"Own": {"type": "rank_5", "class_name": "Mail"}}, "rewards": [{"type": "rainbow"}], "staticBadges": ["saleBadge"],
    "experiments": {"longer_lives": {"enabled": true, "rewards": {"coins": {"minutes": 5}}}}, "bundles": ["tier1"]}})",
             names);
  // Some of these are misspelt. Others are known but out of place: type and data are names in the
  // code, yet no prizes.
  for (const auto& [config, name] : std::map<std::string, std::string>{
           {R"({"data": {"tyer12": 1}})", "tyer12"},
           {R"({"popups": {"Own": {"tpye": 1}}})", "tpye"},
           {R"({"type": "coin"})", "coin"},
           {R"({"class_name": "Mial"})", "Mial"},
           {R"({"rewards": {"coins": 5, "type": 1}})", "type"},
           {R"({"rewards": [{"type": "data"}]})", "data"},
           {R"({"staticBadges": ["saleBagde"]})", "saleBagde"},
           {R"({"asset": "coins_3"})", "coins_3"},
           {R"({"experiments": {"longer_lives": {"enabeld": true}}})", "enabeld"},
           {R"({"rewardPool": [{"rewardName": "coin"}]})", "coin"},
           {R"({"bundles": ["tier2"]})", "tier2"},
           {R"({"name": "tier1", "currency_type": "coins"})", "tier1"},
       }) {
    try {
      checkNames("a.jsonc", "// \"" + name + "\"\n" + config, names);
      ADD_FAILURE() << config;
    } catch (const workshop::Fault& fault) {
      EXPECT_EQ(std::string(fault.what()).find("a.jsonc:2:"), 0u) << fault.what();
      EXPECT_NE(std::string(fault.what()).find('"' + name + '"'), std::string::npos) << fault.what();
    }
  }
}

}  // namespace
}  // namespace configs
