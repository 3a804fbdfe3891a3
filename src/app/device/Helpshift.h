#pragma once

#include <functional>
#include <string>
#include <string_view>

#include "app/device/NativeLibrary.h"
#include "app/device/SupportWindows.h"

namespace match {

// What the support kit tells. All but the first two are about the conversation that is open.
class HelpshiftEvent : public rt::Event {
 public:
  static constexpr std::string_view SESSION_STARTED = "com.quintara.helpshift.evt.ss",
                                    SESSION_FINISHED = "com.quintara.helpshift.evt.sf",
                                    CONVERSATION_STARTED = "com.quintara.helpshift.evt.cs",
                                    CONVERSATION_FINISHED = "com.quintara.helpshift.evt.cf";
  explicit HelpshiftEvent(std::string_view type) : Event(type) {}
};

class UserRepliedConversationWithMessageEvent : public HelpshiftEvent {
 public:
  static constexpr std::string_view TYPE = "com.quintara.helpshift.evt.urcwm";
  explicit UserRepliedConversationWithMessageEvent(std::string message)
      : HelpshiftEvent(TYPE), message(std::move(message)) {}
  const std::string message;
};

// The kit through which players write to those who help them. Whoever wants something of it before `initSDK`
// has gone well gets a std::runtime_error, so callers need another way to help.
class Helpshift : public rt::Object, public ExtensionOwner {
 public:
  static constexpr std::string_view EXTENSION = "com.quintara.helpshift", CONTEXT = "HelpshiftLib";

  struct SDKConfig {
    bool enableFullPrivacy = false, presentFullScreenOniPad = false, showConversationInfoScreen = false;
  };
  // Who asks. One of the first two must be there.
  struct User {
    explicit User(std::string id, std::string email = {}, std::string name = {});
    const std::string id, email, name;
  };
  using Answer = std::function<void(const rt::Value& answer)>;

  // Finds out whether there is such a kit. Everything else does that too.
  static void init() { current(); }
  // Forgets it, for the end of the game.
  static void end() { _current = nullptr; }

  template <auto Member, class Owner>
  static void addEventListener(std::string_view type, Owner& owner) {
    library().template on<Member>(type, owner);
  }
  template <auto Member, class Owner>
  static void removeEventListener(std::string_view type, Owner& owner) {
    library().template off<Member>(type, owner);
  }
  static const ANEInfo* getANEInfo() { return library().getANEInfo(); }
  static bool isAvailable() { return current()._isAvailable; }
  static bool initialized() { return current()._initialized; }

  static void initSDK();
  static void editSDKConfig(const std::function<void(SDKConfig&)>& editor);
  static void show(const support::Window& window);
  static void requestUnreadMessages(Answer callback);
  static void requestActiveConversationCheck(std::function<void(bool)> callback);
  static void loginUser(const User& user);
  static void logoutUser() { call("logoutUser"); }
  static void addLog(std::string_view text) { call("addLog", {text}); }
  static void leaveBreadcrumb(std::string_view text) { call("leaveBreadcrumb", {text}); }
  static void clearBreadcrumbs() { call("clearBreadcrumbs"); }
  static void registerDeviceToken(std::string_view token) { call("registerDeviceToken", {token}); }

  rt::Value onCall(std::string_view method, const rt::Value::List& arguments) override;

 protected:
  void onCreated() override;

 private:
  static Helpshift& current();
  static NativeLibrary& library() { return *current()._library; }
  static void call(std::string_view function, const rt::Value::List& arguments = {});
  static void requireStart();

  static inline rt::Ref<Helpshift> _current;
  rt::Ref<NativeLibrary> _library;
  SDKConfig _sdkConfig;
  bool _isAvailable = false, _initialized = false;
};

}  // namespace match
