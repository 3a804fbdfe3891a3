#pragma once

#include <functional>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "app/device/AdNetwork.h"
#include "app/device/NativeLibrary.h"
#include "app/device/Notifications.h"
#include "runtime/stage/Stage.h"

namespace match {

// Pixels at the screen's edges that a cutout or round corners take.
struct SafeAreaInset {
  int top = 0, bottom = 0, left = 0, right = 0;
};

// Whether the picture may lie beside a cutout of the screen.
class DisplayCutoutMode {
 public:
  static constexpr int DEFAULT = 0, SHORT_EDGES = 1, NEVER = 2;
  explicit DisplayCutoutMode(int value);
  const int value;
};

// What a player can be asked to allow.
struct RuntimePermissions {
  using Name = std::string_view;
#define PERMISSION(constant, name) static constexpr Name constant = name;
#include "app/device/RuntimePermissions.def"
};

// Event: the window for sharing has closed. The data are the "activityType" that the player
// chose and the "shareStatus".
struct NativeShareCompletedEvent {
  static constexpr std::string_view ON_FINISHED = "ON_NATIVE_SHARE_FINISHED";
  static constexpr int RESULT_COMPLETED = 1, RESULT_NOT_COMPLETED = 0, RESULT_UNKNOWN = -1;
};

// Where players can't share to, if the game says so.
struct NativeShareBlacklist {
  using Name = std::string_view;
  static constexpr Name FACEBOOK = "facebook", TWITTER = "twitter", SINA_WEIBO = "sina_weibo",
                        TENCENT_WEIBO = "tencent_weibo", FLICKR = "flickr", VIMEO = "vimeo",
                        MESSAGING = "messaging", EMAIL = "email", BLUETOOTH = "bluetooth",
                        COPY_TO_CLIPBOARD = "clipboard", SAVE_TO_CAMERA_ROLL = "camera",
                        ASSIGN_TO_CONTACT = "contact", PRINT = "print";
};

// The phone as the game uses it: who it is, its dialogs and settings, links that open the game, and what it
// tells of itself. Where there is no such phone behind it, every question has a neutral answer and every
// order does nothing.
class OrvoMobile : public rt::Object, public ExtensionOwner {
 public:
  static constexpr std::string_view CONNECTION_TYPE_NONE = "none", CONNECTION_TYPE_WIFI = "wi-fi",
                                    CONNECTION_TYPE_CELLULAR = "cellular";
  // Events; the data of the first are the link.
  static constexpr std::string_view EVENT_OPEN_URL = "openURL";
  static constexpr std::string_view EVENT_DEVICE_INFO_READY = "deviceInfoReady";
  static constexpr std::string_view EVENT_LOW_MEMORY_WARNING = "lowMemoryWarning";
  static constexpr std::string_view CONNECTIVITY_CHANGED = "CONNECTIVITY_CHANGED";
  static constexpr std::string_view DISPLAY_CUTOUT_CHANGED_EVENT = "com.quintara.gsma.view.dcchange";

  using Answer = std::function<void(const rt::Value& response)>;

  static const rt::Class& type();
  const rt::Class& classInfo() const override { return type(); }

  // The stage tells how large the screen is where nobody else does.
  static void init(rt::Stage* stage = nullptr);
  // Forgets the phone, for the end of the game.
  static void end() { _current = nullptr; }

  // In points; nothing before there is a stage.
  static rt::Point stageSize();

  // Read anew at each call, so whoever needs several facts keeps the record.
  static rt::Value deviceInfo() { return record("getDeviceInfo"); }
  static rt::Value systemInformation() { return record("getSystemInformation"); }
  static void log(std::string_view message);
  // The diagonal in inches; 0 when it isn't known.
  static double screenSize();
  static bool isTablet();
  static const ANEInfo* getANEInfo() { return library().getANEInfo(); }
  static std::optional<SafeAreaInset> safeAreaInset();
  static void setDisplayCutoutMode(const DisplayCutoutMode& mode) {
    call("setDisplayCutoutMode", {mode.value});
  }

  // A listener hears at once of the links and notifications that have opened the game before.
  template <auto Member, class Owner>
  static void addEventListener(std::string_view type, Owner& owner) {
    library().template on<Member>(type, owner);
    replay(type, [&owner](rt::Event& event) { rt::EventDispatcher::invoke<Member>(owner, event); });
  }
  template <auto Member, class Owner>
  static void removeEventListener(std::string_view type, Owner& owner) {
    library().template off<Member>(type, owner);
  }
  static void addEventListener(std::string_view type, rt::Object& owner, rt::EventDispatcher::Call call);

  // Up to three buttons; the answer is the place of the pressed one, from 0.
  static void showNativePopup(std::string_view title, std::string_view message,
                              const std::vector<std::string>& buttons, Answer callback = {});
  static void dismissNativePopup() { call("dismissNativePopup"); }
  static void launchSettingsApp() { call("launchSettingsApp"); }
  static void setPasteboardValue(std::string_view name, const rt::Value& value) {
    call("setPasteboardValue", {name, value});
  }
  static rt::Value getPasteboardValue(std::string_view name) { return call("getPasteboardValue", {name}); }
  static void setANEDebug(bool on) { call("setANEDebug", {on}); }
  // Raises a std::runtime_error when it can't be written.
  static void writeBytes(std::string_view bytes, const std::string& path);
  static bool isPlayingExternalMusic() { return bool(call("isPlayingExternalMusic")); }
  static void requestPlatformPermissions(const std::vector<std::string_view>& names, Answer callback);
  static bool hasPlatformPermission(std::string_view name) {
    return bool(call("hasPlatformPermission", {name}));
  }
  static bool shouldShowRequestPermissionRationale(std::string_view name) {
    return bool(call("shouldShowRequestPermissionRationale", {name}));
  }
  static void vibrate() { call("vibrate"); }
  static void startImmersiveMode() { call("startImmersiveMode"); }
  static bool appInstalled(std::string_view scheme) { return bool(call("appInstalled", {scheme})); }

  // ## Sharing, and ads that bring players
  // Pictures are native images. A NativeShareCompletedEvent tells how it ended.
  static void share(std::string_view subject, std::string_view text, std::string_view link,
                    const rt::Value& pictures = rt::Value::list()) {
    call("share", {subject, text, link, pictures});
  }
  static void blacklistSharingApps(const std::vector<std::string_view>& names);
  // None where there is no such network.
  static std::optional<RegisterForAttributionEvent> registerAppForAdNetworkAttribution();
  static std::optional<UpdateConversionScoreEvent> registerAdNetworkPurchase();
  // The phone's own question whether the player may be tracked; without a phone nobody answers. The event is
  // none where the phone can't ask.
  using Consent = std::function<void(const TrackingStatus& status, const AdNetworkATTEvent* event)>;
  static void showAdNetworkTrackingConsentDialog(Consent callback);
  static TrackingStatus AdNetworkAuthTrackingStatus() {
    return TrackingStatus(rt::toInt(rt::toNumber(call("getAdNetworkAuthTrackingStatus"))));
  }
  static bool isTrackingAuthorized();

  // ## Notifications
  // What the player is told while the game is away. Where there is no phone, a TestNotificationService keeps
  // them, if the game has brought one. A notification is a record: its "fireDate" in milliseconds since 1970,
  // "alertBody", and "userInfo", which comes back with the event.
  static void scheduleLocalNotification(const rt::Value& notification) {
    notify("scheduleLocalNotification", {notification});
  }
  static void presentLocalNotificationNow(const rt::Value& notification) {
    notify("presentLocalNotificationNow", {notification});
  }
  static void cancelLocalNotification(const rt::Value& notification) {
    notify("cancelLocalNotification", {notification});
  }
  static void cancelAllLocalNotifications() { notify("cancelAllLocalNotifications"); }
  static rt::Value scheduledLocalNotifications();
  static void setScheduledLocalNotifications(const rt::Value& list) {
    notify("setScheduledLocalNotifications", {list});
  }
  // Those by which the player came into the game.
  static rt::Value openingNotifications();
  // The number at the app's icon.
  static int applicationIconBadgeNumber();
  static void setApplicationIconBadgeNumber(int number) { notify("setApplicationIconBadgeNumber", {number}); }
  static void clearBadgeCount() { notify("clearBadgeCount"); }

  static void createDefaultNotificationChannel(std::string_view name, std::string_view description) {
    notify("createDefaultNotificationChannel", {name, description});
  }
  static void createNotificationChannel(const NotificationChannel& channel) {
    notify("createNotificationChannel", {channel.toJson()});
  }
  static void deleteNotificationChannel(std::string_view id);
  static std::vector<NotificationChannel> getNotificationChannels();

  // Asks the player, who may have answered before. A RegisterNotificationsEvent tells what came of it.
  static void registerForNotifications(const rt::Value& configuration = nullptr);
  static void unregisterRemoteNotifications() { notify("unregisterRemoteNotifications"); }
  // `status` is one of NotificationsPermissionStatus. Whoever asks next takes the place of one who waits.
  using Permission = std::function<void(int status, const std::string& deviceToken)>;
  static void requestNotificationsPermission(Permission callback);
  static int notificationsPermissionStatus();

  void onStatus(std::string_view level, std::string_view code) override;
  rt::Value onCall(std::string_view method, const rt::Value::List& arguments) override;

 protected:
  void onCreated() override;

 private:
  static constexpr int SHARE_CALLBACK = 57, REQUEST_CALLBACK = 58, DIALOG_CALLBACK = 59;

  static OrvoMobile& current();
  static NativeLibrary& library() { return *current()._library; }
  // Null without an extension.
  static rt::Value call(std::string_view function, const rt::Value::List& arguments = {});
  static rt::Value record(std::string_view function);
  static rt::Value notify(std::string_view function, const rt::Value::List& arguments = {});
  static bool canNotify();
  static void replay(std::string_view type, const rt::EventDispatcher::Call& call);
  void onOpenURL(const std::string& link);
  void onEventReceived(const rt::Value& event);
  void onCallbackReceived(const rt::Value& answer);
  void onShareFinished(const rt::Value& activity, const rt::Value& status);
  void onNotification(const std::string& type, const rt::Value& content);
  void onPermissionAnswered(int status);

  static inline rt::Ref<OrvoMobile> _current;
  rt::Ref<NativeLibrary> _library;
  // Who keeps notifications where the library can't.
  rt::Ref<NativeExtension> _notifier;
  rt::Weak<rt::Stage> _stage;
  Answer _dialogCallback, _permissionCallback;
  Permission _notificationsCallback;
  // What has opened the game, by the event that tells of it.
  std::vector<std::pair<std::string, rt::Value>> _openers;
};

}  // namespace match
