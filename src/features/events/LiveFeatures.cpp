#include "features/events/LiveFeatures.h"

#include "model/LevelGuest.h"
#include "runtime/core/Failure.h"
#include "ui/BaseUiElement.h"

namespace match {
namespace live {

#define LIVE_FEATURE(name, ...) void name(Singleton& game);
#include "features/events/LiveFeatures.def"
#undef LIVE_FEATURE

constexpr struct {
  const char* name;
  void (*make)(Singleton& game);
  int swept, introduced, summarized;
} FEATURES[] = {
#define LIVE_FEATURE(name, swept, introduced, summarized) {#name, name, swept, introduced, summarized},
#include "features/events/LiveFeatures.def"
#undef LIVE_FEATURE
};

}  // namespace live

rt::Ref<BaseUiElement> LiveFeature::summary() {
  return nullptr;
}

void LiveFeatures::make(Singleton& game) {
  for (const auto& row : live::FEATURES) {
    _sweptPlace = row.swept;
    _introducedPlace = row.introduced;
    _summarizedPlace = row.summarized;
    rt::Failure::guard(row.name, [&] { row.make(game); });
  }
}

void LiveFeatures::place(LiveFeature& feature) {
  _all.push_back(&feature);
  _swept.emplace(_sweptPlace, &feature);
  _summarized.emplace(_summarizedPlace, &feature);
  if (_introducedPlace > 0) _introduced.emplace(_introducedPlace, &feature);
}

LiveFeature* LiveFeatures::find(std::string_view key) const {
  const auto found = _byKey.find(key);
  return found == _byKey.end() ? nullptr : found->second;
}

void LiveFeatures::init() {
  for (LiveFeature* feature : _all) rt::Failure::guard("the start of a feature", [&] { feature->init(); });
}

void LiveFeatures::updateManagers() {
  for (const auto& [place, feature] : _swept)
    rt::Failure::guard("a feature's look at the map", [&] { feature->updateManager(); });
}

std::vector<rt::Ref<BaseUiElement>> LiveFeatures::summaries() const {
  std::vector<rt::Ref<BaseUiElement>> all;
  for (const auto& [place, feature] : _summarized)
    if (rt::Ref<BaseUiElement> summary = feature->summary()) all.push_back(std::move(summary));
  return all;
}

bool LiveFeatures::introduceNext(const std::function<void()>& closed) {
  bool isShown = false;
  for (auto next = _introduced.begin(); next != _introduced.end() && !isShown; ++next)
    rt::Failure::guard("an introduction", [&] { isShown = next->second->showPopup(closed); });
  return isShown;
}

void LiveFeatures::onMapShown(MapScreen& map) {
  for (LiveFeature* feature : _all)
    rt::Failure::guard("what a level has brought", [&] { feature->onMapShown(map); });
}

std::vector<LosableItem> LiveFeatures::atStake() const {
  std::vector<LosableItem> items;
  for (LiveFeature* feature : _all) {
    rt::Failure::guard("what leaving a level costs", [&] {
      for (LosableItem& item : feature->atStake()) items.push_back(std::move(item));
    });
  }
  return items;
}

std::optional<LastChance> LiveFeatures::lastChance(bool moved) const {
  // The wager speaks last.
  std::optional<LastChance> chance, wager;
  for (size_t i = 0; i < _all.size() && !chance; ++i) {
    rt::Failure::guard("the last question before leaving", [&] { chance = _all[i]->lastChance(moved); });
    if (chance && chance->isHard) wager = std::exchange(chance, {});
  }
  return chance ? chance : wager;
}

bool LiveFeatures::showLoss(const std::function<void()>& leave) const {
  bool isShown = false;
  for (size_t i = 0; i < _all.size() && !isShown; ++i)
    rt::Failure::guard("what a level takes along", [&] { isShown = _all[i]->showLoss(leave); });
  return isShown;
}

bool LiveFeatures::hasReward() const {
  bool has = false;
  for (size_t i = 0; i < _all.size() && !has; ++i)
    rt::Failure::guard("a prize between two levels", [&] { has = _all[i]->hasReward(); });
  return has;
}

}  // namespace match
