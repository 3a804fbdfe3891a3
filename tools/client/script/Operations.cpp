/*
 * Two operations change the player's state in place: one writes a value at a path, the other keeps
 * task ids and key counts below "achievements". Both are registered under the names that the
 * descriptor in Script.cpp gives as package and class, so the two places have to change together.
 */
#include <algorithm>

#include "gs/core/DataUtils.h"
#include "gs/ops/SyncOp.h"
#include "runtime/core/Class.h"

// How this game changes its player's state.

namespace client {
namespace {

// {"path", "value"}
struct SetOp : gs::SyncOp {
  void execute(rt::Value& state, const rt::Value& parameters, gs::SyncOpServices&) override {
    gs::DataUtils::applyDeltaInPlace(
        state, rt::Value::list({rt::Value::list({parameters["path"], parameters["value"]})}));
  }
};
const rt::Class& SET = rt::Class::define<SetOp>("client.ops.SetOp", rt::Object::type());

// A collected task is a key, and five keys open a charged chest.
struct AchievementsOp : gs::SyncOp {
  static constexpr int KEYS_FOR_CHEST = 5;

  void execute(rt::Value& state, const rt::Value& parameters, gs::SyncOpServices&) override {
    const std::string action = parameters["action"].text();
    // Makes a missing record too, so the first unlock needs no "clear" before it.
    if (action == "clear" || !state["achievements"].isObject())
      state.set("achievements", rt::Value::object());
    // Nothing puts this back into the state, so the changes below count on it sharing its object
    // there.
    rt::Value record = state["achievements"];
    const auto add = [&](const char* count, int more) { record.set(count, record[count].integer() + more); };
    const auto note = [&](const char* list) {
      if (!record[list].isList()) record.set(list, rt::Value::list());
      rt::Value ids = record[list];
      ids.push(parameters["achievement"]["id"]);
    };
    if (action == "unlock") note("unlocked");
    if (action == "collect") note("collected"), add("keysEarned", 1);
    if (action != "openChest") return;
    add("chestIndex", 1);
    if (parameters["charged"]) add("keysUsed", KEYS_FOR_CHEST);
  }
};
const rt::Class& ACHIEVEMENTS =
    rt::Class::define<AchievementsOp>("client.ops.AchievementsOp", rt::Object::type());

}  // namespace
}  // namespace client
