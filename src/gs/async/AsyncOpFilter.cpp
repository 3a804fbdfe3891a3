/*
 * Limits how many operations may start in a stretch of time and logs what was refused.
 * AsyncOpAntiDDoS builds a filter from the configuration, asks it about each operation and gathers
 * a run of refusals into one episode, which is logged when an operation passes again or the
 * configuration changes. The filter itself only counts, and climbs a tier with each excess.
 */
#include "gs/async/AsyncOpFilter.h"

#include <memory>

#include "gs/core/APIError.h"
#include "runtime/core/Log.h"

namespace gs {
namespace {

// Where the server says nothing.
rt::Value usualTiers() {
  // Tier 1 allows 10 operations in 1000 ms, tier 3 allows 30 in 3000 ms with a penalty of 60000
  // ms.
  rt::Value tiers = rt::Value::list();
  for (int tier = 1; tier <= 3; ++tier)
    tiers.push(
        rt::Value::object({{"maxCount", 10 * tier}, {"period", 1000 * tier}, {"penalty", 20000 * tier}}));
  return tiers;
}

double positive(const rt::Value& config, const char* key) {
  const double value = config[key].number();
  // Written as a negation so that NaN fails too.
  if (!(value > 0)) throw APIError("Wrong or missing config for %s in AsyncOpDynamicFilter", key);
  return value;
}

}  // namespace

AntiDDoSDynamicFilterConfig::AntiDDoSDynamicFilterConfig(const rt::Value& config)
    : maxCountPerPeriod(static_cast<uint32_t>(positive(config, "maxCount"))),
      period(positive(config, "period")),
      penaltyDuration(positive(config, "penalty")) {}

AntiDDoSDynamicFilter::AntiDDoSDynamicFilter(rt::Ref<SystemServices> system, const rt::Value& tiers)
    : _system(std::move(system)) {
  for (const rt::Value& tier : tiers.items()) _tiers.emplace_back(tier);
}

void AntiDDoSDynamicFilter::begin(uint32_t count) {
  _start = _system->runtimeInMilliseconds();
  _count = count;
}

bool AntiDDoSDynamicFilter::shouldFilter() {
  if (_isInPenalty) {
    if (timeFromStart() <= currentValueSet().penaltyDuration) return true;
    _isInPenalty = false;
    // The operation that ends the penalty is let through and counts as the first of a new window.
    // The tier stays where it has climbed to.
    begin(1);
    return false;
  }
  if (_count == 0) begin(0);
  const bool isOver = timeFromStart() > currentValueSet().period;
  if (++_count > currentValueSet().maxCountPerPeriod && !isOver) {
    // The tier moves before the penalty starts, so the next tier's penalty applies. With the usual
    // tiers, the 11th operation within 1000 ms is refused, and so is all else for 40000 ms.
    nextValueSet();
    begin(_count);
    _isInPenalty = true;
  } else if (isOver) {
    begin(1);
  }
  return _isInPenalty;
}

AsyncOpAntiDDoS::AsyncOpAntiDDoS(rt::Ref<SystemServices> system, rt::Ref<Configuration> configuration)
    : _system(std::move(system)), _configuration(std::move(configuration)) {
  rebuild();
  _configuration->on<&AsyncOpAntiDDoS::rebuild>(Configuration::CHANGE, *this);
}

// What can't be read leaves the old one in its place. The device keeps the settings, so that a slip there
// must not keep the game from starting.
void AsyncOpAntiDDoS::rebuild() {
  const rt::Value tiers = _configuration->data()["__gs"]["ddos"];
  // Must come before the filter is replaced, as the report reads the old filter's time.
  if (_episode) endEpisode();
  const bool hasTiers = tiers.isList() && tiers.size() > 0;
  try {
    _filter = std::make_unique<AntiDDoSDynamicFilter>(_system, hasTiers ? tiers : usualTiers());
  } catch (const std::exception& error) {
    _logger.warn("The tiers of the AsyncOp filter can't be read: %s", error.what());
    if (!_filter) _filter = std::make_unique<AntiDDoSDynamicFilter>(_system, usualTiers());
  }
}

bool AsyncOpAntiDDoS::shouldFilterAsyncOp(std::string_view name) {
  const bool isRefused = _filter->shouldFilter();
  if (!isRefused) {
    if (_episode) endEpisode();
    return false;
  }
  if (!_episode) {
    _episode = Episode{std::string(name), _system->runtimeInMilliseconds()};
  } else {
    // The first refused name is kept as the trigger and not counted here, so these counts add up
    // to one less than filtered.
    ++_episode->counts[std::string(name)];
  }
  ++_episode->filtered;
  return true;
}

void AsyncOpAntiDDoS::endEpisode() {
  std::string detail = rt::join("Trigger: ", _episode->trigger, '.');
  for (const auto& [name, count] : _episode->counts)
    detail += rt::join("\nName: ", name, ". Times: ", count, '.');
  _logger.error(
      "AsyncOp filter restored. %d AsyncOps filtered over a period of %d milliseconds. Delta: %d. Detail: %s",
      _episode->filtered, _system->runtimeInMilliseconds() - _episode->start, _filter->timeFromStart(),
      detail);
  _episode.reset();
}

}  // namespace gs
