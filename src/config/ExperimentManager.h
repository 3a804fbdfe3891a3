#pragma once

#include <functional>
#include <map>
#include <string>
#include <string_view>
#include <vector>

#include "runtime/core/Value.h"

namespace match {

// Named changes to configs that are on for all players, or for those whom the server chose. The config
// "experimentsConfig" declares them; the parser lays their changes over each config that it reads.
class ExperimentManager {
 public:
  // Where the test groups of this player are reported: an event's name and its data.
  using Report = std::function<void(std::string_view event, const rt::Value& data)>;

  static ExperimentManager& instance();

  bool enabled() const;
  // Works out which are on, anew with each load of their config.
  void populateDeltaConfigs();
  // The changes for one config, in the order in which they apply.
  const rt::Value::List& deltas(std::string_view config) const;
  // What the server says of experiments.
  const rt::Value& getServerExperiments() const;
  // Tells of those that are on; each load does so by itself, if there is somebody to tell.
  void report() const;
  // `flush` comes after the last one.
  void setReport(Report report, std::function<void()> flush = {}) {
    _report = std::move(report);
    _flush = std::move(flush);
  }

 private:
  ExperimentManager() = default;
  bool isChosenByServer(std::string_view experiment) const;

  std::map<std::string, rt::Value::List, std::less<>> _deltas;
  std::vector<rt::Value> _groups;
  Report _report;
  std::function<void()> _flush;
};

}  // namespace match
