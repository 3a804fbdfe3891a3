#pragma once

#include <string>
#include <string_view>

#include "runtime/core/EventDispatcher.h"

namespace match::promotions {

// What popups of promotions, their parts and their factory tell.
struct PopupEvent {
  using Name = std::string_view;
  // A file has come, or hasn't: its address is "asset".
  static constexpr Name ASSET_LOADED = "ORVO_ASSET_LOADED", ASSET_LOAD_FAILED = "ORVO_ASSET_LOAD_FAILED";
  // "id" is the button's. A transition changes the popup and leaves it open.
  static constexpr Name BUTTON_CLICK = "ORVO_BUTTON_CLICK",
                        TRANSITION_BUTTON_CLICK = "ORVO_TRANSITION_BUTTON_CLICK";
  // A button that does nothing else.
  static bool isClosing(std::string_view button) { return button == "cancel" || button == "close"; }
  static constexpr Name POPUP_LOADED = "ORVO_POPUP_LOADED", POPUP_LOAD_FAILED = "ORVO_POPUP_LOAD_FAILED",
                        TIMER_EXPIRED = "ORVO_TIMER_EXPIRED";
};

// What a promotion shows, as its server has described it.
class Popup : public rt::EventDispatcher {
 public:
  virtual bool isLoaded() const = 0;
  virtual bool hasDisplayObject() const = 0;
  // It hears "addedToStage" and "removedFromStage"; none when there is nothing to see.
  virtual rt::Ref<rt::EventDispatcher> displayObject() const = 0;
  // The description.
  virtual const rt::Value& data() const = 0;

  // It stays open after a click.
  virtual void listenAgain() {}
  // By the ids in the description; an id that nothing has does nothing.
  virtual void removeAsset(std::string_view id) = 0;
  virtual void swapAsset(std::string_view id) = 0;
  // What the player has typed; null when there is no such text.
  virtual rt::Value getText(std::string_view id) const = 0;
};

}  // namespace match::promotions
