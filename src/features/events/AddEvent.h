#pragma once

#include "features/Singleton.h"
#include "features/events/GeneralEventManager.h"
#include "features/events/LiveFeatures.h"

namespace match::live {

// For the functions of LiveFeatures.def: makes the manager of an event, which joins the calendar, and brings
// back what it has kept.
template <class Manager>
Manager& addEvent(Singleton& game) {
  const FeatureServices services(game);
  LiveFeatures& features = game.features();
  Manager& manager = features.add(rt::make<Manager>(services, *features.find<GeneralEventManager>()));
  services.keep(manager);
  return manager;
}

}  // namespace match::live
