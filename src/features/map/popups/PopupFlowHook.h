#pragma once

#include <string>

#include "features/map/popups/PopupFlowManagerV2.h"

namespace match {

// Entries of the map's flow name a manager, whose rules know of no popup. This answers under its name:
//
//   using LivesHook = PopupFlowHook<LifeManager, UnlimitedLivesPopUp>;
//   RT_CLASS(LivesHook)
template <class Manager, class Popup>
struct PopupFlowHook : rt::Object {
  static const rt::Class& type() {
    static const rt::Class& type =
        rt::Class::define<PopupFlowHook>(std::string(Manager::KEY), rt::Object::type())
            .operation(PopupFlowManagerV2::FLOW_SHOW, [](const rt::Value::List& arguments) {
              return !arguments.empty() && Popup::popupFlowShow(arguments[0]);
            });
    return type;
  }
};

}  // namespace match
