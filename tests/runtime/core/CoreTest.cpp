/*
 * Checks the base that the rest stands on: the life of objects, events, JSON values, numbers,
 * timers, classes found by name, parallel work and reused memory. Where order matters, callbacks
 * add letters to a string that is then compared as a whole. Clocks are moved by hand, and timers
 * fire only in `update`, so each step in time is exact. Several tests destroy or remove something
 * in the middle of the call that uses it.
 */
#include <gtest/gtest.h>

#include <cstdlib>
#include <cstring>
#include <limits>
#include <memory>
#include <stdexcept>

#include "runtime/core/Class.h"
#include "runtime/core/Clock.h"
#include "runtime/core/EventDispatcher.h"
#include "runtime/core/Json.h"
#include "runtime/core/Memory.h"
#include "runtime/core/Numbers.h"
#include "runtime/core/Parallel.h"
#include "runtime/core/Timers.h"

using namespace rt;

namespace {

// Adds its letter or the event's data to a string that belongs to the test and has to outlive it.
struct Listener : Object {
  explicit Listener(std::string& heard, char name) : heard(heard), name(name) {}
  void hear() { heard += name; }
  void hearData(Event&, const Value& data) { heard += data.text(); }
  std::string& heard;
  char name;
};

// An object may lose its last reference in its own handler. It has to stay usable until the
// dispatch is over, be disposed of once and then be gone for weak links.
TEST(Object, LivesThroughItsOwnDisposalAndThenReadsAsNone) {
  struct Fragile : EventDispatcher {
    void onDispose() override {
      ++disposals;
      EventDispatcher::onDispose();
    }
    int disposals = 0;
  };
  Ref<Fragile> object = make<Fragile>();
  Weak<Fragile> link = object;
  int calls = 0;
  object->on("tap", *object, [&](Event&) {
    ++calls;
    // The plain pointer is still good after the next line, because the running dispatch holds the
    // object.
    Fragile* inside = object.get();
    object = nullptr;
    // Dropping the reference and calling `dispose` must add up to one disposal, not two.
    inside->dispose();
    EXPECT_EQ(inside->disposals, 1);
  });
  object->dispatchEventWith("tap");
  EXPECT_EQ(calls, 1);
  EXPECT_FALSE(link);
}

TEST(Object, AnErrorInItsDisposalDoesntEndTheGame) {
  struct Broken : Object {
    void onDispose() override { throw std::runtime_error("no such sound"); }
  };
  Ref<Broken> object = make<Broken>();
  Weak<Broken> link = object;
  object = nullptr;
  EXPECT_FALSE(link);
}

// `release` drops the owner's listeners and timers but doesn't dispose of it. Two rounds and the
// last lines show that it can sign up again.
TEST(Object, ReleaseEndsWhatItStartedAndLeavesItUsable) {
  Clock clock;
  Timers timers(clock);
  EventDispatcher bus;
  std::string heard;
  Listener owner(heard, 'a');
  for (int round = 0; round < 2; ++round) {
    bus.on<&Listener::hear>("tick", owner);
    timers.after(1, owner, [&] { heard += 't'; });
    owner.release();
    bus.dispatchEventWith("tick");
    clock.advance(2);
    timers.update();
  }
  EXPECT_EQ(heard, "");
  bus.on<&Listener::hear>("tick", owner);
  bus.dispatchEventWith("tick");
  EXPECT_EQ(heard, "a");
}

// A dispatch works on the list that it started with: a listener removed on the way is still called
// and one added waits for the next time. Disposed owners are the exception and are skipped.
TEST(EventDispatcher, SendsToTheListAsItStoodAtItsStart) {
  std::string heard;
  Listener a(heard, 'a'), c(heard, 'c'), late(heard, 'l');
  Ref<Listener> gone = make<Listener>(heard, 'g');
  EventDispatcher bus;
  bus.on<&Listener::hear>("x", a);
  bus.on("x", a, [&](Event&) {
    bus.off<&Listener::hear>("x", c);  // still called
    gone->dispose();                   // skipped
    bus.on<&Listener::hear>("x", late);
  });
  bus.on<&Listener::hear>("x", c);
  bus.on<&Listener::hear>("x", *gone);
  bus.on<&Listener::hear>("x", a);  // counts once, keeps its first place
  bus.dispatchEventWith("x");
  EXPECT_EQ(heard, "ac");
  heard.clear();
  bus.dispatchEventWith("x");
  EXPECT_EQ(heard, "al");
  bus.on<&Listener::hearData>("y", a);
  bus.dispatchEventWith("y", false, "data");
  // The text wasn't cleared, so "data" stands behind the "al" of the last dispatch.
  EXPECT_EQ(heard, "aldata");
}

TEST(EventDispatcher, OnceIsOnceAlsoWhenSendsNest) {
  std::string heard;
  Object owner;
  EventDispatcher bus;
  bus.on("closed", owner, [&](Event&) {
    // Only the first call finds the text empty and sends again. The inner dispatch adds the second
    // "a" and uses up the once listener; back in the outer one it must not run again, hence "aa1"
    // with one "1".
    if (std::exchange(heard, heard + "a").empty()) bus.dispatchEventWith("closed");
  });
  bus.once("closed", owner, [&](Event&) { heard += "1"; });
  bus.dispatchEventWith("closed");
  EXPECT_EQ(heard, "aa1");
}

// Removed listeners are still called, as shown above, but here the owner dies as well before its
// turn. Calling it would touch freed memory.
TEST(EventDispatcher, ARemovedListenerWhoseOwnerThenDiesIsSkipped) {
  std::string heard;
  Ref<Listener> victim = make<Listener>(heard, 'v');
  EventDispatcher bus;
  Object owner;
  bus.on("x", owner, [&](Event&) {
    bus.off<&Listener::hear>("x", *victim);
    victim = nullptr;
  });
  bus.on<&Listener::hear>("x", *victim);
  bus.dispatchEventWith("x");
  EXPECT_EQ(heard, "");
}

TEST(Value, SharesListsKeepsOrderAndTellsAbsentFromNull) {
  ParseError error;
  Value config =
      parseJson(R"({"z": 1, "a": null, "list": [1, 2.5, "x"], "b": {}, "c": 1, "d": 2, "e": 3, "f": 4,
                               "g": 5, "h": 6})",
                &error);
  ASSERT_TRUE(config.isObject()) << error.message;
  EXPECT_TRUE(config["a"].isNull());
  EXPECT_TRUE(config["missing"]["deeper"][3].isAbsent());
  EXPECT_EQ(config["h"].integer(), 6);
  std::string seen;
  for (const auto& [key, item] : parseJson(R"({"a": {"b": ["x"]}})")["a"].members())
    seen += key + item[0].text();
  EXPECT_EQ(seen, "bx") << "a value that is gone by the next line still lends what it holds";
  // A copied value shares its list, so what is pushed to `shared` turns up in `config`. `clone`
  // copies the depths too and keeps its three items.
  Value shared = config["list"], copy = config.clone();
  shared.push(true);
  EXPECT_EQ(config["list"].size(), 4u);
  // Taking one key out of the middle must keep the order of the others.
  config.remove("d");
  EXPECT_EQ(writeJson(config),
            R"({"z":1,"a":null,"list":[1,2.5,"x",true],"b":{},"c":1,"e":3,"f":4,"g":5,"h":6})");
  EXPECT_EQ(copy["list"].size(), 3u);
  EXPECT_TRUE(copy.has("d"));

  EXPECT_EQ(writeJson(parseJson("[0e71, -0.0E9, 12e-1, 1e21, 4294967296]")), "[0,0,1.2,1e+21,4294967296]");
  // Too large for a double. The text is refused and not read as infinity.
  EXPECT_TRUE(parseJson("1e999").isAbsent());
  // A letter cut off after its first byte becomes one replacement mark, and an encoded half of a
  // surrogate pair becomes one for each of its three bytes. The whole letter between them stays.
  EXPECT_EQ(writeJson(Value::list({"1 \xE2", "\xE2\x88\x92 1", "\xED\xA0\x80"})),
            "[\"1 \uFFFD\",\"\xE2\x88\x92 1\",\"\uFFFD\uFFFD\uFFFD\"]")
      << "half a letter would spoil it for all who read it";
  EXPECT_TRUE(parseJson("{\n  \"a\": [1,\n 2", &error).isAbsent());
  EXPECT_EQ(error.line, 3);
  // Nesting this deep has to end in an error; a parser that went down level by level without a
  // limit would run out of stack.
  std::string hostile(100000, '[');
  EXPECT_TRUE(parseJson(hostile, &error).isAbsent());
}

// Numbers are cut to 32 bits as in JavaScript: the fraction goes, the rest wraps. 4294967297.5 is
// 2 to the 32nd plus 1.5 and gives 1. The text is the shortest that reads back as the same number.
TEST(Numbers, ReadWrapAndPrint) {
  struct {
    double number;
    int32_t whole;
    const char* text;
  } cases[] = {{2147483648.0, INT32_MIN, "2147483648"},
               {-1.9, -1, "-1.9"},
               {4294967297.5, 1, "4294967297.5"},
               {0.1 + 0.2, 0, "0.30000000000000004"},
               {1e-7, 0, "1e-7"},
               {1e21, -559939584, "1e+21"},
               {100 * (29 / 100.0), 28, "28.999999999999996"},
               {std::numeric_limits<double>::quiet_NaN(), 0, "NaN"}};
  for (const auto& each : cases) {
    EXPECT_EQ(numberText(each.number), each.text);
    EXPECT_EQ(toInt(each.number), each.whole) << each.text;
  }
  EXPECT_EQ(rounded(-0.5), 0);
  // `leadingNumber` takes what it can from the start of a text, while `wholeNumber` refuses a text
  // with anything left over.
  EXPECT_EQ(leadingNumber(" -12.5px"), -12.5);
  EXPECT_EQ(leadingNumber("0x1F."), 31);
  EXPECT_FALSE(leadingNumber("px"));
  EXPECT_FALSE(wholeNumber("12px"));
  EXPECT_EQ(wholeNumber("0xff"), 255);
  EXPECT_EQ(readLoosely("  "), Value(0));
  EXPECT_TRUE(readLoosely("[1]").isList());
  EXPECT_TRUE(readLoosely("hello").isText());
}

TEST(Timers, FireLaterInOrderAndMakeNothingUp) {
  Clock clock;
  clock.hold();
  Timers timers(clock);
  Object owner;
  std::string fired;
  timers.after(0.2, owner, [&] { fired += 'b'; });
  timers.after(0, owner, [&] {
    fired += 'a';
    // Added during an update, so it waits for the next one even though it is due at once.
    // Otherwise a call that renews itself would never let the update end.
    timers.after(0, owner, [&] { fired += 'n'; });
  });
  Timer beat(timers, 0.1, 0, [&] { fired += '.'; });
  beat.start();
  EXPECT_EQ(fired, "");
  timers.update();
  EXPECT_EQ(fired, "a");
  // Ten periods of the beat go by, but it fires once and counts its next period from here. The two
  // calls come by the time they were due, 0 before 0.2, not by when they were added.
  clock.advance(1);
  timers.update();
  EXPECT_EQ(fired, "anb.") << "due calls by time, one beat however long the frame";
  clock.advance(0.05);
  timers.update();
  EXPECT_EQ(fired, "anb.") << "the next beat comes after a full period";
  clock.advance(0.05);
  timers.update();
  EXPECT_EQ(fired, "anb..");
  beat.stop();
  clock.advance(1);
  timers.update();
  EXPECT_EQ(fired, "anb..");
}

TEST(Timers, OneThatFailsEachTimeLeavesTheOthersAlone) {
  Clock clock;
  Timers timers(clock);
  Object owner;
  int beats = 0;
  timers.every(0, owner, [] { throw std::runtime_error("a broken countdown"); });
  timers.every(0, owner, [&] { ++beats; });
  Timer beat(timers, 0, 0, [&] { ++beats; });
  beat.start();
  for (int i = 0; i < 3; ++i) {
    clock.advance(0.1);
    timers.update();
  }
  // Three updates with two healthy beats each. The broken one comes first and fails each time
  // without holding them up.
  EXPECT_EQ(beats, 6);
}

TEST(Clock, BothTimesGoAtOnePace) {
  Clock clock;
  clock.hold(0);
  const int start = clock.milliseconds();
  // One sixtieth of a second isn't a whole number of milliseconds. Cutting each step to 16 would
  // give 9600 instead of 10000.
  for (int i = 0; i < 600; ++i) clock.advance(1 / 60.0);
  EXPECT_EQ(clock.milliseconds() - start, 10000);
  EXPECT_EQ(clock.epochMilliseconds(), 10000);
}

// A class made to be reached by name: with constructor arguments that have defaults, a property, a
// field to bind and a handler.
struct Shelf : EventDispatcher {
  explicit Shelf(std::string title = "", int size = 3) : title(std::move(title)), size(size) {}
  static const Class& type();
  const Class& classInfo() const override { return type(); }
  double width() const { return _width; }
  void setWidth(double width) { _width = width; }
  void onTap() { ++taps; }
  std::string title;
  int size, taps = 0;
  double _width = 3;
  Ref<Shelf> _child;
};
const Class& Shelf::type() {
  // The static reference makes the definition run once, at the first call.
  static const Class& type = Class::define<Shelf>("shop::Shelf", Object::type())
                                 .constructor<std::string, int>()
                                 .property<&Shelf::width, &Shelf::setWidth>("width")
                                 .fields<&Shelf::_child>()
                                 .handler<&Shelf::onTap>("onTap");
  return type;
}
RT_CLASS(Shelf)

TEST(Class, MakesSetsAndBindsByName) {
  const Class* known = Class::find("shop.Shelf");
  ASSERT_TRUE(known);
  EXPECT_EQ(Class::find("Shelf"), known);
  // Arguments come as text and are turned into what the constructor takes: "7" becomes the int 7.
  Ref<Object> made = known->create({"jars", "7"});
  Shelf& shelf = dynamic_cast<Shelf&>(*made);
  EXPECT_EQ(shelf.title, "jars");
  EXPECT_EQ(shelf.size, 7);
  EXPECT_EQ(dynamic_cast<Shelf&>(*known->create({"jars"})).size, 3) << "what is missing keeps its default";
  known->property("width")->set(shelf, "12.5");
  EXPECT_EQ(known->property("width")->number(shelf), 12.5);
  // The new shelf is held by nothing but this expression; afterwards the bound field keeps it
  // alive.
  EXPECT_TRUE(known->bind(shelf, "_child", known->create().get()));
  Object stranger;
  // A field takes only objects of its own class. Neither that nor an unknown name throws; `bind`
  // just says no.
  EXPECT_FALSE(known->bind(shelf, "_child", &stranger));
  EXPECT_FALSE(known->bind(shelf, "_missing", nullptr));
  Event tap("tap");
  // `onTap` takes no event, though the call passes one.
  known->handler("onTap")->call(shelf, tap);
  EXPECT_EQ(shelf.taps, 1);
}

TEST(Parallel, DoesEachPieceOnceAndHandsOnWhatWentWrong) {
  std::vector<int> done(10000);
  // Work within work must not lock up. Each pair of row and index has its own element, so the
  // plain counters need no lock.
  parallel(100, [&](size_t row) { parallel(100, [&](size_t i) { ++done[row * 100 + i]; }); });
  EXPECT_EQ(done, std::vector<int>(10000, 1));
  const auto fail = [&](size_t i) {
    // Counts before it throws, so the failing piece is among the 100 as well. All elements stand
    // at 1 from the part above, hence the 2.
    if (++done[i] == 2 && i == 50) throw std::runtime_error("fifty");
  };
  EXPECT_THROW(parallel(100, fail), std::runtime_error);
  EXPECT_EQ(std::count(done.begin(), done.end(), 2), 100) << "the others go on";
}

#if defined(__GLIBC__) && !defined(__SANITIZE_ADDRESS__)
// Memory that an owner offers can go to the next who asks for about that size, through `take` or
// through `posix_memalign`. It goes to one taker only, and the offer ends when the owner does.
TEST(Room, GoesToTheFirstWhoNeedsAboutAsMuch) {
  constexpr size_t SIZE = 3 << 20;
  void* memory = nullptr;
  ASSERT_EQ(posix_memalign(&memory, 64, SIZE), 0) << "as a driver asks; from now on there are rooms";
  std::free(memory);
  Room room(SIZE);
  EXPECT_FALSE(Room::take(SIZE)) << "nobody has offered it";
  room.offer();
  // A quarter of the room would waste most of it and double the size doesn't fit, so neither gets
  // it.
  EXPECT_FALSE(Room::take(SIZE / 4));
  EXPECT_FALSE(Room::take(SIZE * 2));
  ASSERT_EQ(posix_memalign(&memory, 64, SIZE - 100), 0);
  // Writes to the whole piece, to show that it can really be used.
  std::memset(memory, 1, SIZE - 100);
  EXPECT_FALSE(Room::take(SIZE)) << "it has gone";
  std::free(memory);
  // The owner is a temporary and dies at the end of this line, so its offer is void before anyone
  // can take it.
  std::make_unique<Room>(SIZE)->offer();
  EXPECT_FALSE(Room::take(SIZE)) << "it ends with its owner";
}
#endif

}  // namespace
