// The servers' expressions: what they are worth, what programs look like, and what can't be reckoned.

#include <gtest/gtest.h>

#include "gs/Library.h"
#include "gs/expr/EngineParser.h"
#include "gs/expr/ExpressionError.h"
#include "gs/expr/ExpressionEvaluator.h"

namespace gs::expr {
namespace {

using rt::Value;

// Every call of worth() parses, loads and runs its expression on a new Engine, so cases share
// nothing but the library's system services.
struct Expressions : testing::Test {
  // As JSON, or the error.
  std::string worth(std::string_view expression, bool strict = false) {
    // The name x stands here as 3 and among the locals as 5, so "x * 10 + ::x" is 50 + 3 = 53: a
    // plain name finds the local first and "::" goes straight to the global. The text "No" is
    // there because it counts as false.
    const Value global =
        rt::parseJson(R"({"a": {"b": [10, 20, 30], "n": null}, "x": 3, "t": "ab", "no": "No"})");
    const Value local = rt::parseJson(R"({"x": 5, "list": [1, "2", true]})");
    try {
      Engine engine(&library.get<SystemServices>());
      engine.load(EngineParser::parse(expression));
      const Value value = engine.evaluate(global, local, strict);
      // Loops bring in names such as y and z while they run. They must be gone again afterwards,
      // leaving just x and list.
      EXPECT_EQ(local.size(), 2u) << expression;
      // Texts keep their JSON quotes, so that the number 1 and the text "1" can be told apart in
      // the tables.
      return value.isNumber() ? rt::toText(value) : rt::writeJson(value);
    } catch (const ExpressionError& error) {
      return error.what();
    }
  }
  Library library;
};

// A minus right before a digit belongs to the number: "-2 ** 2" squares -2 to 4, "- 2 ** 2"
// negates 4, and "x -1" fails because two values stand side by side. Powers group from the right,
// so "2 ** 3 ** 2" is 2 ** 9 = 512.
TEST_F(Expressions, AreWorthWhatServersExpect) {
  // Some sums worked out: sum(list) adds 1, "2" and true to 4; diff(a.b) is 10 - 20 - 30 = -40;
  // len(a) and len("ab") are 2 each, which leaves 1 for len(null). A loop over the single value 2
  // runs once with y = 2, and sum(1, 2) looks at its first argument alone.
  const std::pair<const char*, const char*> cases[] = {
      // Words and what binds closest.
      {"1 + 2 * 3", "7"},
      {"2 ** 3 ** 2", "512"},
      {"-2 ** 2", "4"},
      {"- 2 ** 2", "-4"},
      {"0x1F + 5f + .5", "36.5"},
      {R"("\u0041\"" + "é\n")", R"("A\"é\n")"},
      {"!x == 5", "false"},
      {"false ? 1 : x > 4 ? 2 : 3", "2"},
      // Whole numbers have 32 bits; what is missing counts as 0 or as "".
      {"7 / 2", "3.5"},
      {"7 % 0", "0"},
      {"7.5 % 2", "1.5"},
      {"2 ** -1", "0"},
      {"2147483647 + 1", "-2147483648"},
      {"1 + \"a\"", "null"},
      {"t + 1", "\"ab1\""},
      {"gone + 1", "\"1\""},
      {"1 + gone", "1"},
      {"gone > 0 || no", "false"},
      // Numbers on the left know no texts.
      {"0 == null", "true"},
      {"null == 0", "false"},
      {"1 == \"1\"", "false"},
      {"\"1\" == 1", "true"},
      // Looking up.
      {"x * 10 + ::x", "53"},
      {"a.b[1] + a[\"b\"][2]", "50"},
      {"a.b[3]", "null"},
      {"a.gone.further", "null"},
      {"defined(a.b[2]) && defined(a.n) && !defined(a.c.d) && !defined(a.b[~1])", "true"},
      {"for y in a.b : y + x", "[15,25,35]"},
      {"for y in 2 : (for z in a.b : y * z)", "[[20,40,60]]"},
      // Functions.
      {"sum(list)", "4"},
      {"sum(1, 2)", "1"},
      {"avg(a.b) + max(a.b) - min(a.b)", "40"},
      {"diff(a.b)", "-40"},
      {"sum(gone)", "null"},
      {"len(a) + len(\"ab\") + len(null)", "5"},
      {"or(for y in a.b : y == 20) && !and(for y in a.b : y == 20)", "true"},
      // What isn't there can't be forgiven.
      {"1 +", "Expression error: Stack underflow!"},
      {"foo(1)", "Expression error: Undefined function foo"},
      {"for x in a.b : x", "Expression error: For: Name x already exists"},
      {"monthOf(\"week\")", "Expression error: Unable to evaluate 'month' of 'week'!"},
      // Nor what can't be read.
      {"x -1", "Expression error: token=integer"},
      {"a = 1", "Expression error: token=="},
      {"a ? b ? c : d : e", "Expression error: Unexpected ? (expected :)"},
      {"for y of a : y", "Expression error: Unexpected identifier (expected 'in')"},
      {"(x", "Expression error: Unexpected end (expected ))"},
      {"1e + 0x", "Expression error: Cannot parse float: 1e"},
      {"\"open", "Expression error: Unexpected end of string"},
      {"x # y", "Expression error: Unexpected #"},
  };
  for (const auto& [expression, value] : cases) EXPECT_EQ(worth(expression), value) << expression;
}

// Each of these has a quiet answer when strict is off, as "a.b[7]" would be null and "sum(1, 2)"
// is 1.
TEST_F(Expressions, TellInStrictModeWhatIsMissing) {
  for (const auto& [expression, reason] : {std::pair{"1 + t", "Cannot do 1 + ab"},
                                           {"a.b[7]", "Array index 7 out of range"},
                                           {"gone", "Variable gone not found"},
                                           {"a.n.x", "Reference to x on null object"},
                                           {"sum(1, 2)", "Wrong # arguments to sum: 2"}}) {
    EXPECT_EQ(worth(expression, true), std::string("Expression error: ") + reason);
  }
}

TEST_F(Expressions, EndHoweverLongTheyAre) {
  const auto repeated = [](const char* text, int times) {
    std::string all;
    for (int i = 0; i < times; ++i) all += text;
    return all;
  };
  EXPECT_EQ(worth(repeated("(", 5000)), "Expression error: Too deep");
  // Prefix operators nest without any bracket, so they have to count towards the depth as well.
  EXPECT_EQ(worth(repeated("!", 50000) + "x"), "Expression error: Too deep");
  EXPECT_EQ(worth(repeated(" ", 100000)), "Expression error: Too long");
  // Both grow by 25 layers. Each layer of loops runs its body three times, which would make 3 to
  // the power of 25 rounds, over 800 billion. Each layer of doubled turns 10 characters into 20,
  // 40 and so on, up to 335 million.
  std::string loops = "1", doubled = "\"0123456789\"";
  for (int i = 0; i < 25; ++i) {
    // A loop may not reuse a name that exists already, so every layer numbers its own.
    const std::string name = std::to_string(i);
    loops = "for v" + name + " in a.b : (" + loops + ")";
    // The inner loop wraps the text into a list of one, the outer one takes it out as v and adds
    // it to itself, and [0] unwraps the result. The layer below is thus reckoned once, and the
    // text reaches its limit before the steps do.
    doubled = "(for v" + name + " in (for u" + name + " in 1 : " + doubled + ") : v" + name + " + v" + name +
              ")[0]";
  }
  EXPECT_EQ(worth(loops), "Expression error: Too many steps");
  EXPECT_EQ(worth(doubled), "Expression error: Text is too long");
  // What is missing makes defined() false, but running out of steps must still end the whole
  // expression.
  EXPECT_EQ(worth("defined(a[" + loops + "])"), "Expression error: Too many steps");
}

TEST(ExpressionPrograms, HaveTheirFormByteForByte) {
  const auto bytes = [](const char* expression) {
    std::string all;
    for (const unsigned char byte : EngineParser::parse(expression)) {
      // Two digits and the closing zero. The byte is unsigned, since a negative char would print
      // as more than two digits.
      char text[3];
      std::snprintf(text, sizeof text, "%02X", byte);
      all += text;
    }
    return all;
  };
  EXPECT_EQ(bytes("x"),
            "000000010000000E210000000000000000010001780000"
            "0000");
  // Just the first 76 digits, 38 bytes, are compared.
  EXPECT_EQ(bytes("a ? 1 : 2").substr(0, 76),
            "0000000100000022"
            "2100000000"
            "040000000A"
            "1C00000000"
            "0C00000005"
            "1C00000001"
            "00"
            "00000001");
}

// By the player's own clock.
TEST(ExpressionTime, CountsFromWherePeriodsBegin) {
  Library library;
  auto& services = library.get<SystemServices>();
  const auto at = [&](const char* expression, int64_t day) {
    // 45000000 ms is half past twelve. Taking the zone's offset away makes the player's clock show
    // that time on the given day, wherever the test runs.
    library.clock.hold(day * 86400000 + 45000000 - static_cast<int64_t>(services.timeZoneOffsetMs()));
    return ExpressionEvaluator(&services, expression).evaluate(nullptr).number();
  };
  // Days since 1970: 29 February, 1 March and 1 July 2024, a Thursday, a Friday and a Monday.
  constexpr int64_t LEAP_DAY = 19782, MARCH = LEAP_DAY + 1, JULY = 19905;
  // Days count from 0: January's 31 and the 28 before the 29th make 59.
  EXPECT_EQ(at("dayOf(\"year\")", LEAP_DAY), 59);
  EXPECT_EQ(at("dayOf(\"year\")", MARCH), 60);
  // One whole day and 12.5 hours have passed by 2 March: 24 + 12.5 = 36.5.
  EXPECT_EQ(at("hourOf(\"month\")", MARCH + 1), 36.5);
  EXPECT_EQ(at("dayOf(\"week\")", JULY), 1);
  // Weeks begin on Sunday. The 1st is a Monday, before the month's first Sunday, and so lies in
  // week -1; six days later, on Sunday the 7th, week 0 begins.
  EXPECT_EQ(at("weekOf(\"month\")", JULY), -1);
  EXPECT_EQ(at("weekOf(\"month\")", JULY + 6), 0);
  EXPECT_EQ(at("monthOf(\"epoch\")", JULY), 54 * 12 + 6);
  EXPECT_EQ(at("timeOfDay()", JULY), 45000000);
}

}  // namespace
}  // namespace gs::expr
