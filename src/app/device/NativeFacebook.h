#pragma once

#include "app/device/Facebook.h"

namespace match {

// The network's kit on a phone, which keeps the session itself. Making it fails where there is no such kit.
class NativeFacebook final : public Facebook, public ExtensionOwner {
 public:
  void onStatus(std::string_view level, std::string_view code) override;
  rt::Value onCall(std::string_view method, const rt::Value::List& arguments) override;

 protected:
  void onCreated() override;
  void onDispose() override;
  void start(std::string_view applicationId) override;
  void onActivate() override;
  rt::Value call(std::string_view function, const rt::Value::List& arguments) override {
    return _kit->call(function, arguments);
  }
  void login(std::string_view function, const rt::Value::List& arguments) override;
  const ANEInfo* describe() override { return _kit->getANEInfo(); }

 private:
  void whenReachable(std::function<void()> call);
  void beginLogin(std::string_view function, rt::Value::List arguments);
  void onLogin(std::string_view type, const rt::Value& error);
  void checkReady();

  // The kit has said so, and `start` was called.
  bool _fbInitialized = false, _aneInitialized = false;
  bool _performingLogin = false;
};

}  // namespace match
