/*
 * Checks the small helpers the game is built on, mostly with tables of input and expected answer:
 * random draws, events, service building, typed commands, texts, locks, lists and requirements.
 * Some of them keep static state, such as the shared seed, the command dispatcher, the class
 * registry and the answers for requirements, so what one test registers there is still known
 * afterwards.
 */
#include <gtest/gtest.h>

#include <limits>

#include "app/DispatcherUtil.h"
#include "app/GameCommand.h"
#include "app/InjectionManager.h"
#include "app/LinkedList.h"
#include "app/MathUtil.h"
#include "app/MultiLock.h"
#include "app/NotificationType.h"
#include "app/SimpleRequirement.h"
#include "app/StringUtil.h"
#include "gs/core/APIError.h"
#include "runtime/core/Json.h"

namespace match {
namespace {

using rt::parseJson;
using rt::Value;

// Levels, events and map clouds look the same on every device only as long as these numbers hold.
TEST(Chance, SeedsGiveTheirSequences) {
  struct Case {
    int32_t seed;
    int32_t first[3];
    int32_t thousandth;
  };
  for (const Case& each :
       {Case{0, {1559595546, 1755192844, 1649316166}, 1297201354},
        Case{42, {1434747710, 302596119, 269548474}, 2076300622},
        Case{std::numeric_limits<int32_t>::min(), {534011718, 237820880, 1002897804}, 87247992},
        Case{1750000000, {1196633446, 1288339937, 222891524}, 2033701317}}) {
    RandomUtil random(each.seed);
    for (int32_t expected : each.first) EXPECT_EQ(random.nextInt(), expected) << each.seed;
    // Three numbers are drawn above and 996 here, so the next one is the thousandth.
    for (int i = 3; i < 999; ++i) random.nextInt();
    EXPECT_EQ(random.nextInt(), each.thousandth) << each.seed;
  }
  // The widest range there is: its size is 2 to the power of 32, which no longer fits into 32
  // bits.
  EXPECT_EQ(
      RandomUtil(7).nextMinMax(std::numeric_limits<int32_t>::min(), std::numeric_limits<int32_t>::max()),
      822959690);
  EXPECT_THROW(RandomUtil().nextMinMax(3, 2), std::invalid_argument);
}

TEST(Chance, SharedDrawsRepeatWhateverElseIsDrawn) {
  const std::vector<int> items = {0, 1, 2, 3, 4};
  for (int round = 0; round < 2; ++round) {
    // Times serve as seeds: they are cut to 32 bits.
    MathUtil::setSeed(4294967296.0 + 42);
    // A draw from the unseeded source, which must not shift the seeded sequence. The seed is 2 to
    // the power of 32 plus 42, which is cut to 42, and both rounds give the same shuffle.
    MathUtil::random();
    EXPECT_EQ(MathUtil::seededShuffle(items), (std::vector<int>{0, 4, 2, 1, 3}));
  }
}

TEST(Chance, NothingToDrawIsTold) {
  // With no weight at all the answer is the length of the list, one past the last index, so
  // callers have to check it before using it.
  EXPECT_EQ(MathUtil::rouletteSelectFromArray({0, 0}), 2u);
  EXPECT_EQ(MathUtil::rouletteSelectFromArray({0, 5}), 1u);
  EXPECT_EQ(MathUtil::rouletteSelect(parseJson(R"({"a": 0, "b": 3, "c": 0})")), "b");
  // Three items with two weights don't fit together, and the answer is an absent value.
  EXPECT_TRUE(MathUtil::weightedRandomSelect({1, 2, 3}, {1, 1}).isAbsent());
  EXPECT_EQ(MathUtil::randomSelect(std::vector<std::string>{}), "");
}

TEST(Chance, StepsGoAlongTheLongerWay) {
  EXPECT_EQ(MathUtil::gridUnitVector(0, 0, 3, 1), (MathUtil::Step{1, 0}));
  // Both ways are equally long here, so the step goes along both. Above, 3 beats 1 and only x
  // moves.
  EXPECT_EQ(MathUtil::gridUnitVector(0, 0, -2, 2), (MathUtil::Step{-1, 1}));
  EXPECT_EQ(MathUtil::gridUnitVector(1, 1, 1, 1), (MathUtil::Step{0, 0}));
}

TEST(Bus, SendsOnceWithinAMoment) {
  rt::Clock clock;
  // The clock stands still unless it is advanced, so the 500 ms are measured exactly.
  clock.hold();
  DispatcherUtil once(clock);
  rt::EventDispatcher bus;
  int heard = 0;
  bus.on("land", bus, [&](rt::Event&) { ++heard; });
  auto send = [&] {
    rt::Event event("land");
    once.dispatchOnceWithin(bus, event, 500);
  };
  send();
  clock.advance(0.2);
  send();
  EXPECT_EQ(heard, 1);
  // 600 ms after the event that was sent, but only 400 ms after the one that was swallowed: a
  // swallowed event doesn't start the wait again.
  clock.advance(0.4);
  send();
  EXPECT_EQ(heard, 2);
  once.reset();
  send();
  EXPECT_EQ(heard, 3);
}

TEST(Injector, BuildsServicesWithWhatTheyNeedAndNamesWhatItCannot) {
  struct Board : rt::Object {
    explicit Board(rt::EventDispatcher* bus) : bus(bus) {}
    rt::Ref<rt::EventDispatcher> bus;
  };
  // Still has a pure virtual method and is defined without a constructor, so the injector can only
  // refuse it.
  struct Judge : rt::Object {
    explicit Judge(int) {}
    virtual void judge() = 0;
  };
  rt::Class::define<Board>("test.Board", rt::Object::type())
      .constructor<rt::EventDispatcher*>()
      .services({"rt.EventDispatcher"});
  rt::Class::define<Judge>("test.Judge", rt::Object::type());

  rt::Class::define<rt::Object>("test.Crowd", rt::Object::type())
      .services(std::vector<std::string>(11, "test.Board"));

  InjectionManager injector;
  // The leading star and the colons are taken off, so the name of a C++ pointer type finds the
  // same service as the dotted name.
  const rt::Ref<rt::Object> board = injector.getService("*test::Board");
  EXPECT_EQ(board, injector.getService("test.Board").get());
  EXPECT_EQ(static_cast<Board*>(board.get())->bus.get(), injector.getService<rt::EventDispatcher>().get());
  // Building always makes a new object, and from then on that one is the service. Those who hold
  // the first keep it.
  const rt::Ref<rt::Object> second = injector.buildService("test.Board");
  EXPECT_NE(second, board);
  EXPECT_EQ(second, injector.getService("test.Board"));
  for (auto [name, message] :
       {std::pair{"test.Nobody", "Class 'test.Nobody' not found (or not public)"},
        std::pair{"test.Judge", "Class 'test.Judge' is an interface"},
        std::pair{"test.Crowd", "Class 'test.Crowd' constructor has too many arguments (11)"}}) {
    try {
      injector.getService(name);
      // Reached only if nothing was thrown.
      ADD_FAILURE() << name;
    } catch (const gs::APIError& error) {
      EXPECT_STREQ(error.what(), message);
    }
  }
}

TEST(Commands, AreReadAsTheyAreWritten) {
  // Bare values are read as JSON where they can be, so 12, true and [1,2] get their types, while
  // "12" in quotes stays text. Of a repeated option the last value counts, and an option without a
  // value is dropped.
  struct Case {
    const char* line;
    const char* name;
    const char* param;
  };
  for (const Case& each : {
           Case{"cancel_booster", "cancel_booster", "{}"},
           Case{"booster -type row_breaker", "booster", R"({"type": "row_breaker"})"},
           Case{"addHole -type rectangle -offsetX 12 -width 2.5", "addHole",
                R"({"type": "rectangle", "offsetX": 12, "width": 2.5})"},
           Case{"say -text \"two words\" -on true -list [1,2]", "say",
                R"({"text": "two words", "on": true, "list": [1, 2]})"},
           Case{"say -id \"12\" -a 5 -a 6", "say", R"({"id": "12", "a": 6})"},
           Case{"say -half", "say", "{}"},
       }) {
    const GameCommand command = GameCommand::fromString(each.line);
    EXPECT_EQ(command.name, each.name);
    EXPECT_EQ(command.param, parseJson(each.param)) << rt::writeJson(command.param);
  }
}

TEST(Commands, ReachWhoeverListensToTheirName) {
  rt::Object owner;
  std::string type;
  GameCommandDispatcher::instance().on("booster", owner, [&](rt::Event& event) {
    type = static_cast<GameCommandEvent&>(event).command.param["type"].text();
  });
  GameCommandDispatcher::instance().executeCommandFromString("booster -type rainbow");
  // A command nobody listens to passes quietly and leaves the type as it was.
  GameCommandDispatcher::instance().executeCommandFromString("nobody -type knows");
  EXPECT_EQ(type, "rainbow");
}

TEST(Texts, FillTheirPlaces) {
  const Value::List ten = {"a", "b", "c", "d", "e", "f", "g", "h", "i", "j", "k"};
  // Places count from 0 and the whole number is read: %v10 is the eleventh item, "k", and not "b"
  // followed by a zero.
  EXPECT_EQ(StringUtil::replace("%v1 and %v10", ten), "b and k");
  EXPECT_EQ(StringUtil::replace("%V0 beats %v1", {"%v1", 7}), "%v1 beats 7")
      << "what is filled in isn't read again";
  // A written backslash and n turn into a line break. A place beyond the list and one without a
  // number stay as they are.
  EXPECT_EQ(StringUtil::replace("100%\\n%v3 %v", {"x"}), "100%\n%v3 %v");
}

TEST(Texts, KnowTheirLetters) {
  EXPECT_EQ(StringUtil::cleanSpecialChars("Łódź, Straße"), "Lodz, Strasse");
  EXPECT_EQ(StringUtil::firstLetterToUpperCase("élan"), "Élan");
  // The first letter takes more than one byte here, so working on the first byte would break it.
  EXPECT_EQ(StringUtil::firstLetterToUpperCase("яблоко"), "Яблоко");
  EXPECT_EQ(StringUtil::createFixedDigitStringFromInt(7, 3), "007");
  // The digits are a minimum: longer numbers aren't cut.
  EXPECT_EQ(StringUtil::createFixedDigitStringFromInt(1234, 3), "1234");
  // Wider than its name: Cyrillic counts as well, Latin letters with marks don't.
  for (auto [text, expected] : {std::pair{"Ömür", false}, std::pair{"Я", true}, std::pair{"漢", true}}) {
    EXPECT_EQ(StringUtil::isCJK(text), expected) << text;
  }
}

TEST(Lock, StaysClosedAsLongAsAKeyIsHeld) {
  // Keys of the first list are simply on or off, those of the second are counted. A key in neither
  // list does nothing.
  MultiLock gate({"general"}, {"popup"});
  gate.lock("stranger");
  EXPECT_FALSE(gate.locked());
  gate.lock("popup");
  gate.lock("popup");
  gate.unlock("popup");
  EXPECT_TRUE(gate.locked());
  gate.unlock("popup");
  // One unlock more than there were locks, which must not upset the gate.
  gate.unlock("popup");
  gate.lock("general");
  gate.lock("general");
  // Locked twice, but one unlock is enough for this kind of key.
  gate.unlock("general");
  EXPECT_FALSE(gate.locked());
}

TEST(History, KeepsTheNewestAndItsOrder) {
  LinkedList list;
  for (int i = 1; i <= 7; ++i) {
    list.unshift(i);
    // Adding in front and dropping at the back keeps the newest five.
    if (list.length() > 5) list.pop();
  }
  EXPECT_EQ(list.join(), "7,6,5,4,3");
  // Takes the two out of the list, leaving 7,4,3. The slice below only copies.
  EXPECT_EQ(list.splice(1, 2).join(), "6,5");
  EXPECT_EQ(list.slice(1).join(), "4,3");
  EXPECT_EQ(list.reverse().join(), "3,4,7");
  EXPECT_EQ(list.lastIndexOf(4), 1);
  EXPECT_TRUE(list.elementAt(3).isAbsent());
}

TEST(Requirement, ComparesThePlayerWithTheConfig) {
  RequirementChecker::answer("current_level", [] { return Value(5); });
  struct Case {
    // "e" compares as text, so 5 doesn't equal "5.0", while "ge" compares as numbers, so 5 reaches
    // "5.0". Text that is no number fails "l", and an empty value lets 5 pass "ge". An unknown
    // condition, or a type nobody answers for, is never met, not even with "ne".
    const char *type, *condition, *value;
    bool met;
  };
  for (const Case& each : {Case{"current_level", "e", "5", true}, Case{"current_level", "e", "5.0", false},
                           Case{"current_level", "ge", "5.0", true}, Case{"current_level", "l", "abc", false},
                           Case{"current_level", "ne", "abc", true}, Case{"current_level", "ge", "", true},
                           Case{"current_level", "above", "1", false}, Case{"coins", "ne", "1", false}}) {
    SimpleRequirement requirement;
    fillRecord(requirement,
               Value::object({{"type", each.type}, {"condition", each.condition}, {"value", each.value}}));
    EXPECT_EQ(RequirementChecker::canStart(requirement), each.met)
        << each.type << each.condition << each.value;
  }
}

}  // namespace
}  // namespace match
