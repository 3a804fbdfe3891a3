/*
 * Decides which achievements the player may unlock or collect and which chest reward is due. The
 * tasks come from the configuration and the progress from the user state, and both are read anew
 * at each call. Nothing is written here: an allowed step is sent as an operation through change,
 * and a refused one returns null. A task goes from available to unlocked to collected, and
 * collecting it opens the way to its children.
 */
#include "gs/achievements/Achievements.h"

#include <algorithm>

#include "gs/di/Service.h"
#include "runtime/core/Json.h"
#include "runtime/core/Numbers.h"

namespace gs {
namespace {

constexpr const char *UPDATE = "_ua", *CROSS_PROMO = "_xa";
constexpr size_t MOST_LOCKED = 5;
constexpr int KEYS_FOR_CHEST = 5;

}  // namespace

// The types are those of the constructor's parameters in the same order, and the name must be the
// one that the service map has for Achievements.
const rt::Class& DefaultAchievements::type() {
  static const rt::Class& type = service<DefaultAchievements, AsyncOpManager, StateManager, Configuration>(
      "com.orvo.gs.achievements.DefaultAchievements");
  return type;
}
RT_CLASS(DefaultAchievements)

bool DefaultAchievements::isIn(const char* list, const rt::Value& id) const {
  // Held in a local, because the iterator found and the end it is compared with must belong to the
  // same list.
  const rt::Value ids = record()[list];
  return std::ranges::find(ids.items(), id) != ids.items().end();
}

// A "parentId" of "none" marks a root of the tree, which is open from the start.
bool DefaultAchievements::isParentCollected(const rt::Value& task) const {
  return task["parentId"] == "none" || isIn("collected", task["parentId"]);
}

// If B has A as its parent, B isn't available while A is merely unlocked; it becomes so when A is
// in "collected". That list is tested apart from "unlocked", so the answer holds whether or not
// collecting takes the id out of "unlocked".
bool DefaultAchievements::isAvailable(const rt::Value& task) const {
  return !isIn("unlocked", task["id"]) && !isIn("collected", task["id"]) && isParentCollected(task);
}

void DefaultAchievements::change(const char* action, rt::Value parameters) {
  parameters.set("action", action);
  _logger.debug("syncOp(%s, %s)", UPDATE, rt::writeJson(parameters));
  _state->syncOp(UPDATE, parameters);
}

rt::Value DefaultAchievements::fetchAchievements() {
  rt::Value unlocked = rt::Value::list();
  const rt::Value all = tasks();
  // An id that the settings no longer have leaves a null in its place, so callers must expect
  // nulls in "unlocked".
  for (const rt::Value& id : record()["unlocked"].items())
    if (!isIn("collected", id)) unlocked.push(all.has(id.text()) ? all[id.text()] : rt::Value(nullptr));
  rt::Value::List locked;
  for (const auto& [id, task] : all.members())
    if (isAvailable(task)) locked.push_back(task);
  // The sort is stable, so tasks with equal "sortingId" keep their order from the settings. It
  // must come before the cut: of eight available tasks the five with the lowest numbers stay.
  std::ranges::stable_sort(locked, {}, [](const rt::Value& task) { return task["sortingId"].number(); });
  if (locked.size() > MOST_LOCKED) locked.resize(MOST_LOCKED);
  return rt::Value::object({{"locked", locked}, {"unlocked", unlocked}});
}

rt::Value DefaultAchievements::unlockAchievement(std::string_view id) {
  const rt::Value task = tasks()[id];
  if (task.isNone() || !isAvailable(task)) return nullptr;
  change("unlock", rt::Value::object({{"achievement", task}}));
  return task;
}

rt::Value DefaultAchievements::collectAchievement(std::string_view id) {
  const rt::Value task = tasks()[id];
  // isAvailable can't serve here, since it refuses a task that is already unlocked.
  if (task.isNone() || !isIn("unlocked", task["id"]) || isIn("collected", task["id"]) ||
      !isParentCollected(task))
    return nullptr;
  change("collect", rt::Value::object({{"achievement", task}}));
  return task;
}

rt::Value DefaultAchievements::openChest(bool charged) {
  const rt::Value rewards = _configuration->data()["achievements"]["rewards"];
  // The test for an empty list also protects the size() - 1 below, which would wrap around at
  // zero. Without `charged` the keys aren't looked at.
  if (rewards.size() == 0 || (charged && keys() < KEYS_FOR_CHEST)) return nullptr;
  const size_t index = static_cast<size_t>(std::max(record()["chestIndex"].integer(), 0));
  // With three rewards, a "chestIndex" of 0, 1 or 2 picks its own, and 7 picks the last one again.
  // Moving the index and taking the keys is left to the operation.
  const rt::Value reward = rewards[std::min(index, rewards.size() - 1)];
  change("openChest",
         rt::Value::object({{"reward", reward}, {"charged", charged}, {"numRewards", rewards.size()}}));
  return reward;
}

void DefaultAchievements::clearAchievements() {
  change("clear");
}

// With 12 earned and 10 used there are 2, too few for a charged chest.
int DefaultAchievements::keys() const {
  return record()["keysEarned"].integer() - record()["keysUsed"].integer();
}

void DefaultAchievements::checkCrossPromoAchievements(Checked callback) {
  rt::Value asked = rt::Value::list();
  const rt::Value all = tasks();
  for (const auto& [id, task] : all.members())
    if (task["type"] == "xpromo" && isAvailable(task)) asked.push(task);
  const rt::Value parameters = rt::Value::object({{"achievements", asked}});
  _logger.debug("asyncOp(%s, %s)", CROSS_PROMO, rt::writeJson(parameters));
  // The answer may come when this service is gone; then nothing is unlocked, but the callback
  // still hears.
  _asyncOps->asyncOp(
      CROSS_PROMO, parameters,
      [self = rt::Weak<DefaultAchievements>(this), callback = std::move(callback)](const rt::Value& answer) {
        // An answer without a list counts as an empty one. unlockAchievement checks each task
        // again, so one unlocked in the meantime isn't unlocked twice.
        const rt::Value& told = answer["r"]["achievements"];
        const rt::Value tasks = told.isList() ? told : rt::Value::list();
        for (const rt::Value& each : tasks.items())
          if (each["completed"] && self) self->unlockAchievement(rt::toText(each["id"]));
        if (callback) callback(tasks);
      });
}

}  // namespace gs
