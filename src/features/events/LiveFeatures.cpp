#include "features/events/LiveFeatures.h"

#include "model/LevelGuest.h"
#include "runtime/core/Failure.h"
#include "ui/BaseUiElement.h"

namespace match {
namespace live {

#define LIVE_FEATURE(name) void name(Singleton& game);
#include "features/events/LiveFeatures.def"
#undef LIVE_FEATURE

constexpr struct {
  const char* name;
  void (*make)(Singleton& game);
} FEATURES[] = {
#define LIVE_FEATURE(name) {#name, name},
#include "features/events/LiveFeatures.def"
#undef LIVE_FEATURE
};

}  // namespace live

rt::Ref<BaseUiElement> LiveFeature::summary() {
  return nullptr;
}

void LiveFeatures::make(Singleton& game) {
  for (const auto& [name, make] : live::FEATURES) rt::Failure::guard(name, [&] { make(game); });
}

void LiveFeatures::join(rt::Object& feature) {
  if (auto* shown = dynamic_cast<LiveFeature*>(&feature)) list(*shown);
  if (auto* guest = dynamic_cast<LevelGuest*>(&feature)) _guests.push_back(guest);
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

bool LiveFeatures::hasReward() const {
  bool has = false;
  for (size_t i = 0; i < _all.size() && !has; ++i)
    rt::Failure::guard("a prize between two levels", [&] { has = _all[i]->hasReward(); });
  return has;
}

}  // namespace match
