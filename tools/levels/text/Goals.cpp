/*
 * Fills in the goal numbers that a written level may leave open, and takes them out again.
 * settleGoals needs the layers in place, since "all" is counted on them. unsettleGoals goes the
 * other way and uses the earlier level to tell which numbers stood as "all".
 */
#include "levels/text/Goals.h"

#include <algorithm>

#include "model/level/stored/LevelFaults.h"

namespace levels {

namespace {

constexpr const char* share = "objective_percentage";

rt::Value without(const rt::Value& goal, std::initializer_list<const char*> keys) {
  // Works on a clone, so the goal in the level keeps its keys.
  rt::Value rest = goal.clone();
  for (const char* key : keys) rest.remove(key);
  return rest;
}

bool isLeftOpen(const rt::Value& goal, const rt::Value& level, const rt::Value& before) {
  if (goal["value"].text() == "all") return true;
  const int count = match::countForGoal(goal, level["layers"]);
  if (goal["type"].text() == "break_all" && (goal["value"].isNone() || goal["value"] == rt::Value(count)))
    return true;
  const rt::Value::List& goals = before["goals"].items();
  // A number also counts as open if an earlier goal said "all" and matches in everything but the
  // value, whether the number fits this board or the earlier one.
  return std::any_of(goals.begin(), goals.end(), [&](const rt::Value& was) {
    return was["value"].text() == "all" && without(was, {"value"}) == without(goal, {"value"}) &&
           (goal["value"] == rt::Value(count) ||
            goal["value"] == rt::Value(match::countForGoal(was, before["layers"])));
  });
}

}  // namespace

void settleGoals(rt::Value& level) {
  int shared = 0;
  bool isSaid = false;
  for (const rt::Value& goal : level["goals"].items()) {
    shared += goal["type"].text() != "score";
    // One stated share stops the split for the whole level.
    isSaid = isSaid || goal.has(share);
  }
  int left = 100;
  for (rt::Value goal : level["goals"].items()) {
    if (goal["value"].text() == "all") goal.set("value", match::countForGoal(goal, level["layers"]));
    if (isSaid || goal["type"].text() == "score") continue;
    // Dividing what is left by the goals that are left spreads the remainder: three goals get 33,
    // 33 and 34. `shared` can't be 0 here, as it counted exactly the goals that get this far.
    goal.set(share, left / shared);
    left -= left / shared--;
  }
}

void unsettleGoals(rt::Value& level, const rt::Value& before) {
  // Shares of 33, 33 and 34 lie 1 apart and are dropped as an even split; 50, 30 and 20 stay.
  int least = 100, most = 0;
  for (const rt::Value& goal : level["goals"].items()) {
    if (goal["type"].text() == "score") continue;
    least = std::min(least, std::max(goal[share].integer(), 0));
    most = std::max(most, goal[share].integer());
  }
  rt::Value goals = rt::Value::list();
  for (const rt::Value& said : level["goals"].items()) {
    rt::Value goal = without(said, {share});
    if (isLeftOpen(goal, level, before)) goal.set("value", "all");
    // Thirds aren't quite alike.
    if (most - least > 1 && said[share].integer() > 0) goal.set(share, said[share]);
    goals.push(goal);
  }
  level.set("goals", goals);
}

}  // namespace levels
