#pragma once

#include <initializer_list>
#include <vector>

#include "app/device/GamingServices.h"
#include "app/device/SessionEvent.h"

namespace match {

// The network of the player's friends, by its own kit: the session, questions to the network, its dialogs,
// and what it may know of the player. On phones the kit answers itself; elsewhere the network's web client
// stands in. Which of them it is, is settled at the first use.
//
// Argument errors are std::invalid_argument and come before anything is sent.
class Facebook : public rt::EventDispatcher {
 public:
  static constexpr int DIALOG_SUCCESS = 0, DIALOG_FAILED = 1, DIALOG_CANCELED = 2;
  static constexpr std::string_view DIALOG_METHOD_GAME_REQUEST = "game_request", DIALOG_METHOD_FEED = "feed";
  // Who sees what the game publishes for the player.
  static constexpr int FBSessionDefaultAudienceFriends = 0, FBSessionDefaultAudienceOnlyMe = 1,
                       FBSessionDefaultAudienceEveryone = 2;
  static constexpr int FBOpenGraphActionTypeNone = 0, FBOpenGraphActionTypeSend = 1,
                       FBOpenGraphActionTypeAskFor = 2, FBOpenGraphActionTypeTurn = 3;
  static constexpr int FBOpenGraphActionFilterNone = 0, FBOpenGraphActionFilterAppUsers = 1,
                       FBOpenGraphActionFilterNonUsers = 2;
  static constexpr std::string_view CONNECTION_UNREACHABLE_MSG = "Connection unreachable";
  static constexpr std::string_view EXTENSION_ID = "com.dolvane.facebook", CONTEXT = "FacebookLib";

  // Events besides the SessionEvents: the kit is ready, and it has a fresh token after the player's return.
  static constexpr std::string_view INITIALIZED = "fbAneInitialized", ACTIVATED = "fbAneActivated";

  using Texts = std::vector<std::string>;
  using Answer = std::function<void(const rt::Value& answer)>;
  using DialogAnswer = std::function<void(int status, const rt::Value& result)>;

  // INITIALIZED may come before this returns.
  static void init(std::string_view applicationId) { current().start(applicationId); }
  // Whoever knows tells it that the player has come back to the game.
  static void activate() { current().onActivate(); }
  // Forgets it all, for the end of the game.
  static void end() { _current = nullptr; }
  // Whether this device has the network's kit.
  static bool isNative() { return current()._kit != nullptr; }

  template <auto Member, class Owner>
  static void addEventListener(std::string_view type, Owner& owner) {
    current().template on<Member>(type, owner);
  }
  template <auto Member, class Owner>
  static void removeEventListener(std::string_view type, Owner& owner) {
    current().template off<Member>(type, owner);
  }

  // ## The session. A text is empty where there is none.
  static std::string userId() { return current().call("userId").text(); }
  static std::string userName() { return current().call("userName").text(); }
  static std::string applicationId() { return current().call("applicationId").text(); }
  static Texts permissions() { return texts("permissions"); }
  static Texts declinedPermissions() { return texts("declinedPermissions"); }
  // Opens the player's account there: it's neither kept nor logged.
  static std::string accessToken() { return current().call("accessToken").text(); }
  // In milliseconds since 1970; 0 without a session.
  static double expirationDate() { return current().call("expirationDate").number(); }
  static bool isSessionValid() { return bool(current().call("isSessionValid")); }
  static bool limitedLogin() { return bool(current().call("limitedLogin")); }
  static void refreshCurrentAccessToken(std::function<void()> callback);

  // A SessionEvent tells how a login ends.
  static void loginWithReadPermissions(const Texts& permissions = {});
  static void loginWithPublishPermissions(const Texts& permissions,
                                          int defaultAudience = FBSessionDefaultAudienceOnlyMe);
  static void limitedLoginWithPermissions(std::string_view nonce, const Texts& permissions = {});
  static void logout() { current().call("logout"); }

  // ## Questions and dialogs
  // In any order: the method (GET), the parameters as a record, and a `nativeCallback`. What follows on an
  // absent or empty one doesn't count.
  static void api(std::string_view path, std::initializer_list<rt::Value> details = {});
  // The parameters name the "method".
  static void ui(const rt::Value& params, DialogAnswer callback = {});
  static void setUseNativePopups(bool use) { current().call("useNativePopups", {use}); }
  static std::string graphApiVersion() { return current().call("getGraphApiVersion").text(); }
  static void setGraphApiVersion(std::string_view version) {
    current().call("setGraphApiVersion", {version});
  }

  // ## What the network learns of the player
  // A name of FBAppEvents.
  static void logEvent(std::string_view name, double valueToSum = 0, const rt::Value& params = nullptr) {
    current().call("logEvent", {name, valueToSum, params});
  }
  static bool isAdvertiserTrackingEnabled() { return bool(current().call("isAdvertiserTrackingEnabled")); }
  static void setAdvertiserTrackingEnabled(bool is) { current().call("setAdvertiserTrackingEnabled", {is}); }

  static GamingServices gamingServices() { return GamingServices(current()._kit); }
  static const ANEInfo* getANEInfo() { return current().describe(); }

 protected:
  virtual void start(std::string_view applicationId) = 0;
  virtual void onActivate() {}
  // The kit's functions, by their names there.
  virtual rt::Value call(std::string_view function, const rt::Value::List& arguments = {}) = 0;
  virtual void login(std::string_view function, const rt::Value::List& arguments) = 0;
  virtual const ANEInfo* describe() = 0;
  void tellSession(std::string_view type, rt::Value response = {});

  // None where the web client stands in.
  rt::Ref<NativeLibrary> _kit;

 private:
  static Facebook& current();
  static Texts texts(std::string_view function);

  static inline rt::Ref<Facebook> _current;
};

}  // namespace match
