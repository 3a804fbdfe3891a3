#pragma once

#include <map>
#include <string>
#include <string_view>

#include "features/GameQuestions.h"
#include "features/map/popups/PopupQueue.h"
#include "runtime/core/EventDispatcher.h"

namespace match {

class User;

// What pops up by itself on the map, one thing at a time: when the player arrives there, and again whenever a
// popup has closed. Who may come stands in "popupFlowConfig", as a PopupQueue has it.
//
// It also keeps what many features tell each other about the map: where the player is, and flags by name.
// None of that is saved.
class PopupFlowManagerV2 : public rt::Object {
 public:
  using Name = std::string_view;
  static constexpr Name FLOW_SHOW = PopupQueue::FLOW_SHOW;
  // Where the player is.
  static constexpr Name LOADING_MAP = "loadingMap", MAP = "map", LEVEL = "level", DEV = "dev",
                        EVENT = "event";
  // Flags: a popup of the flow is open, and nothing else comes; the map opens a level; the fiesta's doors
  // hide it; the map is built anew under a player who was there already, for whom the limit goes on counting.
  static constexpr Name SHOWING_POPUP = "showingPopup", ANIMATING_UNLOCK = "animatingUnlock",
                        DOORS_SHUT = "epicFiestaMapVisibleBlock", RENEWS_MAP = "renewsMap";

  PopupFlowManagerV2(rt::EventDispatcher& bus, GameQuestions& questions, const User& user);
  // Reads the config and begins to listen. Throws without a config.
  void init();

  // Shows a popup as soon as its turn comes, by default before all others. One of the same class that waits
  // already takes its place.
  void addPopup(rt::Ref<BaseGamePopup> popup, BaseGamePopup::Callback actionCallback = {},
                double priority = -1);
  // Shows the next one that is due, if any. With `resetPopupCount` the limit counts from here.
  void popupFlow(bool resetPopupCount = false);

  const std::string& screenState() const { return _screenState; }
  void setScreenState(Name state) { _screenState = state; }
  // Absent when nobody has set it.
  rt::Value getFlag(Name key) const;
  void setFlag(Name key, rt::Value value) { _flags.insert_or_assign(std::string(key), std::move(value)); }

 private:
  using Entry = PopupQueue::Entry;

  bool show(const Entry& entry);
  bool isEligible(const rt::Value& entry) const;
  void onMapReady();
  void onPopupClosed();
  void onCRMPopupClosed();

  rt::EventDispatcher& _bus;
  GameQuestions& _questions;
  const User& _user;
  std::string _screenState = "default";
  std::map<std::string, rt::Value, std::less<>> _flags;
  int _maxPopups = 5, _showCount = 0;
  std::vector<Entry> _popupList, _addedPopups;
  PopupQueue _queue;
};

}  // namespace match
