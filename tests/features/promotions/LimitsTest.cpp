/*
 * Limitations are short expressions over JSON data, and each has to come out as plain true or
 * false. A table pairs them with the expected answer, all against one set of data. Broken, missing
 * or endless input counts as false and never throws.
 */
#include <gtest/gtest.h>

#include "features/promotions/limits/DefaultEvaluator.h"
#include "runtime/core/Json.h"

namespace match::limits {
namespace {

TEST(PromotionLimits, AreTrueOrFalseWhateverTheySay) {
  // "evil" and "deep" are data that look like expressions and name themselves, so putting them in
  // again and again would never end.
  const rt::Value data = rt::parseJson(R"({
    "state": {"level": 12, "name": "Ann", "isNew": true, "gone": null, "best": "b"},
    "a": false, "b": true, "c": true, "used": [3, 17], "none": [], "done": {"x": 1, "y": 0},
    "stars": {"b": 3}, "evil": "$1for each (used, +, {evil})$1", "deep": "(deep) + [deep]"})");
  // Operators need spaces around them: "state.level>=10" is false at level 12. In the loops over
  // "done" and "used", the values 1 + 0 and the indices 0 + 1 both make 1.
  const std::pair<const char*, bool> cases[] = {
      {"state.level >= 10 && state.level < 20", true},
      {"state.level>=10", false},
      {"1 + 2 * 3 == 7", true},
      {"10 - 4 - 3", true},
      {"2 - 2", false},
      {"5 - -3 == 8", true},
      {"(a || b) && c", true},
      {"a || b && a", false},
      {"seen.often < 3", false},
      {"seen < 3", false},
      {"seen != 3", true},
      {"state.gone == null", false},
      {"state.isNew == true", false},
      {"state.isNew", true},
      {"state.name == \"Ann\"", true},
      {"state.name < \"Bob\"", true},
      {"used.length == 2 && done.length == 2", true},
      {"used.1 == 17", true},
      {"stars.[state.best] == 3", true},
      {"$1for each (used, ||, {value == 17})$1", true},
      {"$1for each (used, ||, {value == 4})$1", false},
      {"$1for each (done, +, {value})$1 == 1 && $2for each (used, +, {index})$2 == 1", true},
      {"$1for each (none, ||, {value})$1", false},
      {"$1for each (a, ||, {value})$1", false},
      {"1 / 0 > 5", false},
      {"none", false},
      {"done", true},
      {"(a > 1", false},
      {"", false},
      // The player's own texts come back into it.
      {"$1for each (used, +, {evil})$1", false},
      {"$1for each (used, +, {deep})$1", false},
  };
  for (const auto& [limitation, isTrue] : cases)
    EXPECT_EQ(DefaultEvaluator(limitation, data).evaluateBoolean(), isTrue) << limitation;
  // An evaluator that calls itself for each bracket could run out of stack here.
  EXPECT_FALSE(DefaultEvaluator(std::string(100000, '('), data).evaluateBoolean());
}

}  // namespace
}  // namespace match::limits
