/*
 * Checks the small tools the library rests on, mostly with tables of input and expected result.
 * Formatting, logging, addresses, zones and social ids are compared with fixed texts. The deltas
 * get the most care: getDelta describes how one tree differs from another, applyDelta rebuilds the
 * second from the first, and random trees are sent through the pair. Bad input has to end in an
 * APIError or a DataError.
 */
#include <gtest/gtest.h>

#include "gs/core/DataUtils.h"
#include "gs/core/Logger.h"
#include "gs/core/SocialUtils.h"
#include "gs/core/TimeZoneUtils.h"
#include "gs/core/URL.h"
#include "runtime/core/Json.h"
#include "runtime/core/Log.h"
#include "runtime/core/Random.h"

namespace gs {
namespace {

using rt::parseJson;
using rt::Value;

// A missing argument becomes "" for %s, and null becomes 0 for %d. Whole numbers are cut to 32
// bits, so 4294967297, which is 2 to the power of 32 plus 1, prints as 1. Named placeholders look
// into the object given as first argument, and a plain %s beside them stays empty. Unknown ones
// such as %q stand as written, and so does "%%".
TEST(Format, FillsPlaceholders) {
  struct Case {
    const char* format;
    const char* arguments;
    const char* text;
  };
  for (const Case& each : {
           Case{"%s-%s", R"(["a"])", "a-"},
           Case{"%dx", "[null]", "0x"},
           Case{"%d|%d", R"(["12.9", 4294967297])", "12|1"},
           Case{"%05d|%3s|%3s|%2s", R"([42, "ab", "", "abcd"])", "00042| ab|   |abcd"},
           Case{"%.2f|%f|%.1f", R"([3.14159, "x", "x"])", "3.14|x|NaN"},
           Case{"%x %o %x", "[255, 8, -1]", "0xff 010 0x-1"},
           Case{"%s", R"([{"a": [1]}])", R"({"a":[1]})"},
           Case{"%(user)s has %(count)d%s", R"([{"user": "ana", "count": 3}])", "ana has 3"},
           Case{"%(u)s%s", R"([{"u": "x"}])", "%(u)s"},
           Case{"100%% of %q and 5%", "[1]", "100%% of %q and 5%"},
       }) {
    EXPECT_EQ(vsprintf(each.format, parseJson(each.arguments).items()), each.text) << each.format;
  }
  // Unlike an unknown placeholder, %c with a whole word is an error.
  EXPECT_THROW(sprintf("%c", "today"), APIError);
}

// An entry of path and value sets, an entry with a path alone removes. When everything in "a"
// changes, the whole object is sent once; with "l" unchanged beside them, x and y go one by one.
// Taking [1,2,3,4,5] to [1,7] sets l[1] and then cuts the list off at index 2. Dots and brackets
// inside a key get a backslash, so they aren't read as steps of the path.
TEST(Delta, IsAsShortAsTheServerExpects) {
  struct Case {
    const char *old, *fresh, *delta;
  };
  for (const Case& each : {
           Case{R"({"x":1,"y":2})", R"({"x":3,"y":4})", R"([["x",3],["y",4]])"},
           Case{R"({"a":{"x":1,"y":2}})", R"({"a":{"x":3,"y":4}})", R"([["a",{"x":3,"y":4}]])"},
           Case{R"({"a":{"x":1}})", R"({"a":{"x":2}})", R"([["a.x",2]])"},
           Case{R"({"a":{"x":1,"y":2,"l":[]}})", R"({"a":{"x":3,"y":4,"l":[]}})", R"([["a.x",3],["a.y",4]])"},
           Case{R"({"l":[1,2,3,4,5]})", R"({"l":[1,7]})", R"([["l[1]",7],["l[2]"]])"},
           Case{R"({"a.b[":1,"gone":1})", R"({"a.b[":2})", R"([["a\\.b\\[",2],["gone"]])"},
       }) {
    EXPECT_EQ(DataUtils::getDelta(parseJson(each.old), parseJson(each.fresh)), parseJson(each.delta))
        << each.old;
  }
}

// Makes trees whose keys contain dots, brackets or nothing at all, to put the escaping of paths to
// the test.
Value randomTree(rt::Random& random, int depth) {
  static constexpr const char* KEYS[] = {"a", "b.c", "d[0]", "", "e", "f"};
  // At depth 0 the draw stops at 4, which leaves plain values and ends the recursion.
  switch (random.below(depth > 0 ? 7 : 5)) {
    case 0:
      return nullptr;
    case 1:
      return random.below(2) == 0;
    case 2:
      return random.below(3);
    case 3:
      // Quarters have an exact binary form, so they come back from JSON text unchanged.
      return random.below(5) / 4.0;
    case 4:
      return KEYS[random.below(3)];
    case 5: {
      Value list = Value::list();
      for (int i = random.below(4); i > 0; --i) list.push(randomTree(random, depth - 1));
      return list;
    }
    default: {
      Value object = Value::object();
      // A key may be drawn twice; the later value then replaces the earlier one.
      for (int i = random.below(6); i > 0; --i)
        object.set(KEYS[random.below(6)], randomTree(random, depth - 1));
      return object;
    }
  }
}

// Saved progress travels this way: whatever the two states are, one must become the other.
TEST(Delta, TurnsAnyTreeIntoAnyOther) {
  // The fixed seed makes a failing round come up again on the next run.
  rt::Random random(1);
  for (int i = 0; i < 5000; ++i) {
    // "s" is in both trees, "t" just in the old and "u" just in the fresh one, so every round has
    // something to compare, to remove and to add.
    const Value old = Value::object({{"s", randomTree(random, 4)}, {"t", randomTree(random, 3)}});
    const Value fresh = Value::object({{"s", randomTree(random, 4)}, {"u", randomTree(random, 3)}});
    const Value before = old.clone();
    // The delta goes through text and back, as it would on its way to a server.
    const Value delta = parseJson(rt::writeJson(DataUtils::getDelta(old, fresh)));
    ASSERT_EQ(DataUtils::applyDelta(old, delta), fresh)
        << rt::writeJson(old) << rt::writeJson(fresh) << rt::writeJson(delta);
    // applyDelta has to build a new tree and leave the one it was given alone.
    ASSERT_EQ(old, before);
  }
}

// Missing steps are made on the way: "a.b[2].c" creates a, the list b with two nulls in front, and
// then c. A plain value that stands in the way is replaced. "<<" appends to a list. An index
// without a value sets the length, so "list[4]" fills [1,2] up with nulls to four and "list[0]"
// empties it.
TEST(Delta, MakesWhatIsMissingAndRefusesWhatIsMad) {
  struct Case {
    const char *base, *delta, *result;
  };
  for (const Case& each : {
           Case{"{}", R"([["a.b[2].c",7]])", R"({"a":{"b":[null,null,{"c":7}]}})"},
           Case{R"({"a":5})", R"([["a.b",1]])", R"({"a":{"b":1}})"},
           Case{R"({"items":[1]})", R"([["items<<",5]])", R"({"items":[1,5]})"},
           Case{R"({"items":"text"})", R"([["items<<",5]])", R"({"items":[5]})"},
           Case{R"({"list":[1,2]})", R"([["list[4]"]])", R"({"list":[1,2,null,null]})"},
           Case{R"({"list":[1,2]})", R"([["list[0]"]])", R"({"list":[]})"},
       }) {
    EXPECT_EQ(rt::writeJson(DataUtils::applyDelta(parseJson(each.base), parseJson(each.delta))),
              rt::writeJson(parseJson(each.result)))
        << each.delta;
  }
  // An index must be a number of reasonable size, because the gap before it would be filled with
  // nulls, and a path must be text.
  for (const char* delta :
       {R"([["a[x]",1]])", R"([["a[4000000000]",1]])", R"([["a[99999999].b",1]])", R"([[7,1]])"}) {
    EXPECT_THROW(DataUtils::applyDelta(Value::object(), parseJson(delta)), APIError) << delta;
  }
  EXPECT_THROW(DataUtils::applyDelta(nullptr, Value::list()), APIError);
  std::string deep = "a";
  // With the first "a" this makes a path of 601 steps, each of which would nest one object deeper.
  for (int i = 0; i < 600; ++i) deep += ".a";
  const Value entry = Value::list({deep, 1});
  EXPECT_THROW(DataUtils::applyDelta(Value::object(), Value::list({entry})), APIError)
      << "nobody could read what comes of it";
}

TEST(Data, NamesThePlaceOfWhatIsNoData) {
  const Value tree = Value::object({{"a", Value::object({{"b", Value::list({1, rt::make<rt::Object>()})}})}});
  // The plus turns each lambda into a plain function pointer, which gives both the same type for
  // the list.
  for (auto call : {+[](const Value& value) { DataUtils::cloneData(value); },
                    +[](const Value& value) { DataUtils::validate(value); }}) {
    try {
      call(tree);
      ADD_FAILURE();
    } catch (const DataError& error) {
      EXPECT_EQ(error.path, "a.b[1]") << error.what();
    }
  }
}

// What is already in the target wins, so "kept" stays 1 and even an explicit null stays. Lists are
// joined with the target's items first, and objects are merged key by key.
TEST(Data, MergesWithoutTouchingItsSources) {
  const Value into = parseJson(R"({"list":[1],"deep":{"x":1},"kept":1,"none":null})");
  const Value merged =
      DataUtils::mergeData(parseJson(R"({"list":[2],"deep":{"y":2},"kept":9,"none":{},"added":3})"), into);
  EXPECT_EQ(merged, parseJson(R"({"list":[1,2],"deep":{"x":1,"y":2},"kept":1,"none":null,"added":3})"));
  EXPECT_EQ(into["list"].size(), 1u);
  // An object can't be merged into the number 1, though it gives way quietly to null above.
  EXPECT_THROW(DataUtils::mergeData(parseJson(R"({"kept":{}})"), into), APIError);
}

// A setting covers its own name and those below it after a dot. "shop" at 0 lets shop.shelf write
// debug lines, the closer "shop.till" at 2 starts with warnings, and neither "shop" nor "sho"
// opens "shopping". After clear() debug is silent again while errors are still written. An
// exception appears inside its line and once more on a line of its own.
TEST(Logger, WritesWhatItsNameIsAskedFor) {
  std::string heard;
  rt::LogListener listener([&](rt::LogLevel, std::string_view line) { heard += std::string(line) + '\n'; });
  Debug& flags = Current::debug();
  flags.setDebug(DebugFlags::LOGGING, parseJson(R"({"shop": 0, "shop.till": 2, "sho": 4})"));
  getLogger("shop.shelf").debug("%s left", 3);
  getLogger("shop.till").info("unheard");
  getLogger("shop.till").warn("jammed");
  getLogger("shopping").info("unheard");
  flags.clear();
  getLogger("shop.shelf").debug("unheard");
  getLogger("shop.shelf").error("fell: %s", std::runtime_error("nail"));
  EXPECT_EQ(heard,
            "DEBUG shop.shelf 3 left\nWARN shop.till jammed\n"
            "ERROR shop.shelf fell: std.runtime_error: nail\nstd.runtime_error: nail\n");
}

TEST(Text, AddressesAndZones) {
  // The address is found inside a longer text, and https without a port means 443.
  const URL url = URL::parse("see https://host/path/a?x=1&y=2");
  EXPECT_EQ(url.host, "host");
  EXPECT_EQ(url.port, 443);
  EXPECT_EQ(url.path, "/path/a");
  EXPECT_EQ(url.parameters, parseJson(R"({"x":"1","y":"2"})"));
  EXPECT_EQ(URL::parse("http://host:8080").port, 8080);
  EXPECT_THROW(URL::parse("host/path"), APIError);
  // Plain http is private on the machine itself alone. The host must match as a whole: before an
  // "@" localhost is just a user's name, and in "localhost.elsewhere" it is part of another host.
  for (const char* open :
       {"http://elsewhere/", "http://localhost:x@elsewhere/", "http://localhost.elsewhere/", ""})
    EXPECT_FALSE(URL::isPrivate(open)) << open;
  for (const char* secret : {"https://elsewhere/", "http://localhost/", "http://127.0.0.1:80/"})
    EXPECT_TRUE(URL::isPrivate(secret)) << secret;

  // Zones are given in minutes from UTC, with a flag for summer time: 330 is 5 hours and 30
  // minutes, hence +0530.
  EXPECT_EQ(TimeZoneUtils::name(-300, false), "EST");
  EXPECT_EQ(TimeZoneUtils::name(60, false), "GMT+0100") << "Berlin in winter isn't London in summer";
  EXPECT_EQ(TimeZoneUtils::name(60, true), "BST");
  EXPECT_EQ(TimeZoneUtils::name(330, false), "GMT+0530");

  EXPECT_FALSE(SocialUtils::isValidSocialId("fb"));
  EXPECT_TRUE(SocialUtils::isValidSocialId("fb1"));
  EXPECT_EQ(SocialUtils::getSocialId("facebook", "123"), "fb123");
  // An id of blanks counts as none.
  EXPECT_EQ(SocialUtils::getSocialId("fb", "  "), std::nullopt);
  EXPECT_EQ(SocialUtils::adaptSocialIdToGsFormat("siwa1.2"), "siwa1-2");
}

}  // namespace
}  // namespace gs
