/*
 * Gathers the changes of all experiments that are on and files them by the config they touch.
 * `populateDeltaConfigs` rebuilds everything from the experiments config, so that config must be
 * in the ModelManager first; `deltas` afterwards only looks up.
 */
#include "config/ExperimentManager.h"

#include <algorithm>

#include "config/GameConfig.h"
#include "config/ModelManager.h"
#include "config/RemoteConfig.h"
#include "runtime/core/Numbers.h"

namespace match {

ExperimentManager& ExperimentManager::instance() {
  static ExperimentManager manager;
  return manager;
}

bool ExperimentManager::enabled() const {
  return static_cast<bool>(ModelManager::instance().data(ModelManager::EXPERIMENT_MANAGER_CONFIG)["enabled"]);
}

// The reference into the map holds only until the next `populateDeltaConfigs` clears it.
const rt::Value::List& ExperimentManager::deltas(std::string_view config) const {
  static const rt::Value::List none;
  const auto found = _deltas.find(config);
  return found == _deltas.end() ? none : found->second;
}

const rt::Value& ExperimentManager::getServerExperiments() const {
  return RemoteConfig::page("experiments");
}

// Looks in the "keys" list of each server entry, not at the entry's own name: {"a": {"keys":
// ["x"]}} chooses "x".
bool ExperimentManager::isChosenByServer(std::string_view experiment) const {
  const std::vector<rt::Value::Member>& entries = getServerExperiments().members();
  return std::any_of(entries.begin(), entries.end(), [&](const rt::Value::Member& entry) {
    const rt::Value::List& keys = entry.second["keys"].items();
    return std::find(keys.begin(), keys.end(), rt::Value(experiment)) != keys.end();
  });
}

void ExperimentManager::populateDeltaConfigs() {
  struct Change {
    int priority;
    std::string config;
    rt::Value delta;
  };
  std::vector<Change> changes;
  _deltas.clear();
  _groups.clear();
  const rt::Value& config = ModelManager::instance().data(ModelManager::EXPERIMENT_MANAGER_CONFIG);
  for (const auto& [key, experiment] : config["experiments"].members()) {
    // The server can turn on an experiment that is disabled here, but can't turn off one that is
    // enabled.
    if (!experiment["enabled"] && !isChosenByServer(key)) continue;
    for (const rt::Value& change : experiment["modifications"].items()) {
      changes.push_back(
          {rt::toInt(rt::toNumber(experiment["priority"])), rt::toText(change["config"]), change["delta"]});
    }
    if (experiment["test_id"] && experiment["group_id"]) {
      _groups.push_back(
          rt::Value::object({{"test_id", experiment["test_id"]}, {"group_id", experiment["group_id"]}}));
    }
  }
  report();
  // Ascending, so the highest priority is applied last and wins: of 1 and 5 setting the same
  // member, 5 stays. Equal priorities keep the config's order.
  std::stable_sort(changes.begin(), changes.end(),
                   [](const Change& a, const Change& b) { return a.priority < b.priority; });
  for (const Change& change : changes) _deltas[change.config].push_back(change.delta);
}

void ExperimentManager::report() const {
  // The groups are kept, so a later call can still report them once a receiver is set.
  if (!_report || !GameConfig::ENABLE_GS) return;
  for (const rt::Value& group : _groups) _report("ABTEST_GROUP", group.clone());
  if (_flush) _flush();
}

}  // namespace match
