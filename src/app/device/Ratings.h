#pragma once

#include <string>
#include <string_view>

#include "app/device/NativeExtension.h"

namespace match {

// Events of Ratings: what the player has said to the device's own question.
struct RateStatusEvent {
  static constexpr std::string_view CLICK_RATE = "CLICK_RATE", CLICK_DECLINE = "CLICK_DECLINE",
                                    CLICK_LATER = "CLICK_LATER";
};

// The way to the ratings of the store that the game comes from: its page there, and the device's own
// question, which comes by rules of its own. Where there is no such store every order does nothing.
class Ratings : public rt::Object, public ExtensionOwner {
 public:
  // So that the device counts from here on.
  static void init() { current(); }
  // Forgets the store, for the end of the game.
  static void end() { _current = nullptr; }
  // The app comes to the front, or leaves it.
  static void setActive(bool active) { call(active ? "_onActivate" : "_onDeactivate"); }

  // Opens the page where players rate the game.
  static void rateApp() { call("rateApp"); }
  static void showRatePopup() { call("showRatePopup"); }

  // ## When the device asks by itself
  static bool appiraterEnabled() { return bool(call("isAppiraterEnabled")); }
  static void setAppiraterEnabled(bool enabled) { call("setAppiraterEnabled", {enabled}); }
  static void userDidSignificantEvent() { call("userDidSignificantEvent"); }
  static void resetSignificantEvents() { call("resetSignificantEvents"); }
  static void setDaysUntilPrompt(int days) { call("setDaysUntilPrompt", {days}); }
  static void setUsesUntilPrompt(int uses) { call("setUsesUntilPrompt", {uses}); }
  static void setSigEventsUntilPrompt(int events) { call("setSigEventsUntilPrompt", {events}); }
  static void setTimeBeforeReminding(int time) { call("setTimeBeforeReminding", {time}); }
  static void setAppiraterUrl(std::string_view link) { call("setAppiraterUrl", {link}); }
  static void setUseURLMethod(bool use) { call("setUseURLMethod", {use}); }
  static void loadConfigData(const rt::Value& record) { call("loadConfigData", {record}); }
  // Null when there is none.
  static rt::Value customRateText();
  static void setCustomRateText(std::string_view text) { call("setCustomRateText", {text}); }

  template <auto Member, class Owner>
  static void addEventListener(std::string_view type, Owner& owner) {
    current()._events->template on<Member>(type, owner);
  }
  template <auto Member, class Owner>
  static void removeEventListener(std::string_view type, Owner& owner) {
    current()._events->template off<Member>(type, owner);
  }

  void onStatus(std::string_view level, std::string_view code) override;

 protected:
  void onCreated() override;

 private:
  static Ratings& current();
  static rt::Value call(std::string_view function, const rt::Value::List& arguments = {});

  static inline rt::Ref<Ratings> _current;
  const rt::Ref<rt::EventDispatcher> _events = rt::make<rt::EventDispatcher>();
  rt::Ref<NativeExtension> _store;
};

}  // namespace match
