#pragma once

#include <map>
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "gs/core/Logger.h"
#include "gs/services/Configuration.h"
#include "gs/system/SystemServices.h"

namespace gs {

// So many operations in so much time, and how long all are refused when there were more. In milliseconds.
struct AntiDDoSDynamicFilterConfig {
  // An APIError for what is missing or not above 0.
  explicit AntiDDoSDynamicFilterConfig(const rt::Value& config);
  uint32_t maxCountPerPeriod;
  double period, penaltyDuration;
};

// Counts operations in windows of time that don't overlap. Each time there are too many, it goes on to the
// next tier and refuses everything for as long as that one says.
class AntiDDoSDynamicFilter {
 public:
  AntiDDoSDynamicFilter(rt::Ref<SystemServices> system, const rt::Value& tiers);

  // Counts one, and tells whether it's refused.
  bool shouldFilter();
  // Since the window, or the refusal, began.
  double timeFromStart() const { return _system->runtimeInMilliseconds() - _start; }

 private:
  const AntiDDoSDynamicFilterConfig& currentValueSet() const { return _tiers[_tier]; }
  void nextValueSet() { _tier = std::min(_tier + 1, _tiers.size() - 1); }
  void begin(uint32_t count);

  rt::Ref<SystemServices> _system;
  std::vector<AntiDDoSDynamicFilterConfig> _tiers;
  size_t _tier = 0;
  uint32_t _count = 0;
  double _start = -1;
  bool _isInPenalty = false;
};

// Keeps a loop gone wrong from the server. The server's settings have the tiers, "ddos" in "__gs"; each
// change of them begins anew.
class AsyncOpAntiDDoS : public rt::Object {
 public:
  AsyncOpAntiDDoS(rt::Ref<SystemServices> system, rt::Ref<Configuration> configuration);
  bool shouldFilterAsyncOp(std::string_view name);

 private:
  void rebuild();
  void endEpisode();

  rt::Ref<SystemServices> _system;
  rt::Ref<Configuration> _configuration;
  std::unique_ptr<AntiDDoSDynamicFilter> _filter;
  // Of the refusals that go on now.
  struct Episode {
    std::string trigger;
    double start = 0;
    int filtered = 0;
    std::map<std::string, int> counts;
  };
  std::optional<Episode> _episode;
  Logger _logger{"com.orvo.gs.async.AsyncOpAntiDDoS"};
};

}  // namespace gs
