#pragma once

#include "features/Singleton.h"
#include "features/map/popups/PopupFlowManagerV2.h"

namespace match {

// A level opens on the map, or its doors are shut: what is new can wait, whatever "popupFlowConfig" allows.
inline bool isMapBusy() {
  const PopupFlowManagerV2& flow = *Singleton::instance().popupFlowManager();
  return flow.getFlag(PopupFlowManagerV2::ANIMATING_UNLOCK) || flow.getFlag("epicFiestaMapVisibleBlock");
}

}  // namespace match
