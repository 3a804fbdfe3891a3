#pragma once

#include <string_view>

#include "app/device/NativeExtension.h"

namespace match {

// Who finds out which ad has brought a player: a service that phones have a kit for. It counts sessions by
// itself; the game tells of a few milestones. Where there is no such kit, every order does nothing.
class AttributionSdk : public rt::Object, public ExtensionOwner {
 public:
  void configure(std::string_view appToken, std::string_view environment) {
    call("configure", {appToken, environment});
  }
  void setSendInBackground(bool on) { call("setSendInBackground", {on}); }
  void setLogLevel(std::string_view level) { call("setLogLevel", {level}); }
  // Goes with every session.
  void addSessionCallbackParameter(std::string_view key, std::string_view value) {
    call("addSessionCallbackParameter", {key, value});
  }
  void start() { call("start"); }
  void setOfflineMode(bool offline) { call("setOfflineMode", {offline}); }
  void setPushToken(std::string_view token) { call("setPushToken", {token}); }
  void trackEvent(std::string_view token) { call("trackEvent", {token}); }

 protected:
  void onCreated() override {
    _kit = rt::make<NativeExtension>(*this, "com.orvo.attribution", "Attribution");
  }

 private:
  void call(std::string_view function, const rt::Value::List& arguments = {}) {
    _kit->call(function, arguments);
  }
  rt::Ref<NativeExtension> _kit;
};

}  // namespace match
