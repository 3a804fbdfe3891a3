/*
 * Links the game with the phone's native extensions. Static calls go out through one shared
 * object; what the phone reports comes back through onStatus and onCall, which turn it into events
 * on the library or into calls of a stored callback. Without a native context, calls yield null or
 * fall back on the runtime's own device, stage and files, and notifications go to a second
 * extension. Links and notifications that opened the app are kept, so that listeners added later
 * still hear of them. The size of the stage is known only after init was given one.
 */
#include "app/device/OrvoMobile.h"

#include <cmath>
#include <fstream>

#include "app/Logging.h"
#include "runtime/core/Class.h"
#include "runtime/core/Failure.h"
#include "runtime/system/Device.h"

namespace match {
namespace {

// Used only where the extension can't answer; a diagonal of exactly 6 already counts as a tablet.
constexpr double TABLET_INCHES = 6;

// Native events that tell of notifications.
constexpr std::string_view REGISTERED = "REGISTERED", PERMISSION_ANSWERED = "PERMISSION_REQ_FINALIZED";
// Written by onPermissionAnswered and read by notificationsPermissionStatus. Under a new name,
// players who have answered before would count as never asked.
constexpr std::string_view PERMISSION_FILE = "com.orvo.orvomobile.notif.perm";

}  // namespace

DisplayCutoutMode::DisplayCutoutMode(int value) : value(value) {
  // Accepts 0 to 2. As the value is const, an object that exists holds a valid mode for good.
  if (value < DEFAULT || value > NEVER) throw std::invalid_argument("The display cutout mode is invalid");
}

// By name, for those who lie too low to know the class.
const rt::Class& OrvoMobile::type() {
  static const rt::Class& type =
      rt::Class::define<OrvoMobile>("com.orvo.mobile.OrvoMobile", rt::Object::type())
          .operation("deviceInfo", [](const rt::Value::List&) { return deviceInfo(); })
          .operation("log",
                     [](const rt::Value::List& arguments) {
                       log(arguments.at(0).text());
                       return rt::Value();
                     })
          .operation("writeBytes",
                     [](const rt::Value::List& arguments) {
                       writeBytes(arguments.at(0).text(), arguments.at(1).text());
                       return rt::Value();
                     })
          .operation("appInstalled",
                     [](const rt::Value::List& arguments) {
                       return rt::Value(appInstalled(arguments.at(0).text()));
                     })
          // A function of the event's data, for as long as the game runs.
          .operation("addEventListener", [](const rt::Value::List& arguments) {
            // Whoever calls by name gives no owner, so the shared object stands in as the owner.
            // The listener also gets the stored openers at once, as with a direct call.
            addEventListener(
                arguments.at(0).text(), current(),
                [listener = arguments.at(1)](rt::Event& event) { listener.call({event.data()}); });
            return rt::Value();
          });
  return type;
}
RT_CLASS(OrvoMobile)

OrvoMobile& OrvoMobile::current() {
  // Made on first use. After end(), the next static call makes a new object, which has no stage,
  // no waiting callbacks and no stored openers.
  if (!_current) _current = rt::make<OrvoMobile>();
  return *_current;
}

void OrvoMobile::onCreated() {
  // library() and notify use these without a null check, so both must be set before any static
  // call gets that far.
  _library = rt::make<NativeLibrary>(*this, "com.orvo.mobile", "OrvoMobile");
  _notifier = rt::make<NativeExtension>(*this, "com.orvo.mobile", "Notifications");
}

void OrvoMobile::init(rt::Stage* stage) {
  // The stage is held weakly and may be null or gone later, so its users check it each time.
  current()._stage = stage;
  Logging::trace("the phone is ", library().contextAvailable() ? "there" : "missing");
}

rt::Point OrvoMobile::stageSize() {
  const rt::Stage* stage = current()._stage.get();
  return stage ? rt::Point{stage->stageWidth(), stage->stageHeight()} : rt::Point();
}

rt::Value OrvoMobile::call(std::string_view function, const rt::Value::List& arguments) {
  return library().contextAvailable() ? library().call(function, arguments) : rt::Value(nullptr);
}

rt::Value OrvoMobile::record(std::string_view function) {
  rt::Value answer = call(function);
  // Null or any other answer that isn't an object becomes an empty record, so callers can look up
  // a key right away, as deviceInfo()["deviceToken"] does.
  return answer.isObject() ? answer : rt::Value::object();
}

void OrvoMobile::log(std::string_view message) {
  Logging::trace("NativeLog: ", message);
  call("nativeLog", {message});
}

double OrvoMobile::screenSize() {
  if (library().contextAvailable()) return rt::toNumber(call("screenSize"));
  const rt::Stage* stage = current()._stage.get();
  const rt::System* system = NativePlatform::current.system;
  const double dpi = system ? system->device.fact("dpi").number() : 0;
  // Guards the division below. The 0 also makes isTablet say no when the size is unknown.
  if (!stage || dpi <= 0) return 0;
  // Stage size times content scale gives pixels, and dpi turns them into inches: 600 by 800 at
  // scale 2 and 320 dpi is 1000 * 2 / 320 = 6.25, which isTablet takes for a tablet.
  return std::hypot(stage->stageWidth(), stage->stageHeight()) * stage->contentScale() / dpi;
}

bool OrvoMobile::isTablet() {
  return library().contextAvailable() ? bool(call("isTablet")) : screenSize() >= TABLET_INCHES;
}

// Without an extension the window may still know.
std::optional<SafeAreaInset> OrvoMobile::safeAreaInset() {
  if (const rt::Value inset = call("getSafeAreaInset")) {
    return SafeAreaInset{inset["top"].integer(), inset["bottom"].integer(), inset["left"].integer(),
                         inset["right"].integer()};
  }
  if (!NativePlatform::current.system) return {};
  const rt::Device::Insets inset = NativePlatform::current.system->device.insets();
  // Four zeros count as no inset, so the caller gets an empty optional and not a record of zeros.
  if (!inset.top && !inset.bottom && !inset.left && !inset.right) return {};
  return SafeAreaInset{inset.top, inset.bottom, inset.left, inset.right};
}

void OrvoMobile::addEventListener(std::string_view type, rt::Object& owner, rt::EventDispatcher::Call call) {
  // Replay calls this one listener directly and not through the library, so listeners added
  // earlier don't hear the old events again.
  library().on(type, owner, call);
  replay(type, call);
}

// Goes through the openers from oldest to newest and leaves them in place. A listener that is
// removed and added again therefore hears them once more.
void OrvoMobile::replay(std::string_view type, const rt::EventDispatcher::Call& call) {
  // A listener may make more of them.
  const auto openers = current()._openers;
  for (const auto& [name, data] : openers) {
    if (name != type) continue;
    rt::Event event(type, false, data);
    call(event);
  }
}

void OrvoMobile::showNativePopup(std::string_view title, std::string_view message,
                                 const std::vector<std::string>& buttons, Answer callback) {
  // Stored before the call, so an answer that arrives during it finds its callback. A second popup
  // replaces the callback of the first.
  current()._dialogCallback = std::move(callback);
  rt::Value::List arguments = {title, message};
  // The phone gets three button arguments whatever the game passes: {"Yes", "No"} becomes "Yes",
  // "No", null, and a fourth button is dropped.
  for (size_t i = 0; i < 3; ++i) arguments.push_back(i < buttons.size() ? rt::Value(buttons[i]) : nullptr);
  call("showNativePopup", arguments);
}

void OrvoMobile::requestPlatformPermissions(const std::vector<std::string_view>& names, Answer callback) {
  // The answer has two ways back: as a message with REQUEST_CALLBACK, which uses this stored copy,
  // or through the function passed along below, which ignores an empty answer.
  current()._permissionCallback = callback;
  rt::Value list = rt::Value::list();
  for (std::string_view name : names) list.push(name);
  call("requestPlatformPermissions", {list, rt::Value::Function([callback](const rt::Value::List& answer) {
                                        if (callback && !answer.empty()) callback(answer[0]);
                                        return rt::Value();
                                      })});
}

void OrvoMobile::writeBytes(std::string_view bytes, const std::string& path) {
  if (library().contextAvailable()) {
    const rt::Value error = call("writeBytes", {bytes, path});
    // The extension reports failure by its return value: anything that counts as true is the
    // error, and null means the bytes were written.
    if (error) throw std::runtime_error("Failed to write data at " + path + " , e: " + rt::toText(error));
    return;
  }
  std::ofstream file(path, std::ios::binary | std::ios::trunc);
  file.write(bytes.data(), static_cast<std::streamsize>(bytes.size()));
  file.close();
  // Tested after close, because buffered bytes may fail only when they are flushed. The stream
  // keeps its error state, so this one test covers opening, writing and closing.
  if (!file) throw std::runtime_error("Failed to write data at " + path);
}

void OrvoMobile::onStatus(std::string_view level, std::string_view code) {
  // Only a connectivity change uses the code, as its connection type. Levels not named here are
  // ignored.
  if (level == "DEVICE_INFO_READY") {
    _library->dispatchEventWith(EVENT_DEVICE_INFO_READY, false, "");
  } else if (level == "LOW_MEMORY_WARNING") {
    _library->dispatchEventWith(EVENT_LOW_MEMORY_WARNING, false, "");
  } else if (level == CONNECTIVITY_CHANGED) {
    _library->dispatchEventWith(CONNECTIVITY_CHANGED, false, rt::Value::object({{"connectionType", code}}));
  }
}

rt::Value OrvoMobile::onCall(std::string_view method, const rt::Value::List& arguments) {
  // Missing arguments become empty values, so no branch reads past the end of the list. Methods
  // not named below go to the base class.
  const rt::Value first = arguments.empty() ? rt::Value() : arguments.front();
  if (method == "onOpenURL") {
    onOpenURL(first.text());
  } else if (method == "onEventReceived") {
    onEventReceived(nativeMessage(first));
  } else if (method == "onCallbackReceived") {
    onCallbackReceived(nativeMessage(first));
  } else if (method == "onShareFinished") {
    onShareFinished(first, arguments.size() > 1 ? arguments[1] : rt::Value());
  } else if (method == "onNotification") {
    const rt::Value content = arguments.size() > 1 ? arguments[1] : rt::Value();
    // The content may come as JSON text or as a finished record; only text still has to be parsed.
    onNotification(first.text(), content.isText() ? nativeMessage(content) : content);
  } else if (method == "onRegisterNotifications") {
    _library->dispatchEventWith(first.text());
  } else {
    return ExtensionOwner::onCall(method, arguments);
  }
  return {};
}

void OrvoMobile::onOpenURL(const std::string& link) {
  // Kept before the event goes out, so that a listener added in the meantime still gets the link
  // by replay.
  _openers.emplace_back(EVENT_OPEN_URL, link);
  _library->dispatchEventWith(EVENT_OPEN_URL, false, link);
}

void OrvoMobile::onEventReceived(const rt::Value& event) {
  // The spelling of the keys matters: a permission answer comes under "Event" and "Data", the
  // other two under "event". Its "Data" is a message of its own and is unpacked once more.
  if (event["event"].text() == REGISTERED) {
    _library->dispatchEventWith(RegisterNotificationsEvent::ON_SUCCESS);
  } else if (event["Event"].text() == PERMISSION_ANSWERED) {
    onPermissionAnswered(nativeMessage(event["Data"])["status"].integer());
  } else if (event["event"].text() == DISPLAY_CUTOUT_CHANGED_EVENT) {
    _library->dispatchEventWith(DISPLAY_CUTOUT_CHANGED_EVENT);
  }
}

void OrvoMobile::onCallbackReceived(const rt::Value& answer) {
  try {
    // Whatever std::exception comes from unpacking, from the lookup or from the callback itself
    // ends in the log and doesn't reach the native caller.
    const rt::Value data = nativeMessage(answer["Data"]);
    const int id = answer["CallbackId"].integer();
    if (id == SHARE_CALLBACK) return onShareFinished(data["activity"], data["result"]);
    // It may ask the next question, which takes its place.
    const Answer callback = id == DIALOG_CALLBACK    ? _dialogCallback
                            : id == REQUEST_CALLBACK ? _permissionCallback
                                                     : Answer();
    if (!callback) throw std::runtime_error(rt::join("nobody waits for the answer ", id));
    // With id 59 and a response of 1, the dialog's callback gets 1, the second button. The
    // callback stays stored afterwards until the next question replaces it.
    callback(data["response"]);
  } catch (const std::exception& error) {
    log(error.what());
  }
}

// ---- Sharing, and ads that bring players

void OrvoMobile::onShareFinished(const rt::Value& activity, const rt::Value& status) {
  // Reached both by the direct "onShareFinished" call and by an answer with SHARE_CALLBACK, so
  // listeners get the same record either way.
  _library->dispatchEventWith(NativeShareCompletedEvent::ON_FINISHED, false,
                              rt::Value::object({{"activityType", activity}, {"shareStatus", status}}));
}

void OrvoMobile::blacklistSharingApps(const std::vector<std::string_view>& names) {
  rt::Value list = rt::Value::list();
  for (const std::string_view name : names) list.push(name);
  call("blacklistSharingApps", {list});
}

std::optional<RegisterForAttributionEvent> OrvoMobile::registerAppForAdNetworkAttribution() {
  const rt::Value response = call("registerAppForAdNetworkAttribution");
  if (!response.isObject()) return {};
  return RegisterForAttributionEvent(response);
}

std::optional<UpdateConversionScoreEvent> OrvoMobile::registerAdNetworkPurchase() {
  const rt::Value response = call("registerAdNetworkPurchase");
  if (!response.isObject()) return {};
  return UpdateConversionScoreEvent(response);
}

void OrvoMobile::showAdNetworkTrackingConsentDialog(Consent callback) {
  call("showAdNetworkTrackingConsentDialog",
       {rt::Value::Function([callback = std::move(callback)](const rt::Value::List& answer) {
         // An empty answer counts as code 0. The advertising identifier is read when the answer
         // comes, not when the question is asked.
         const int code = answer.empty() ? 0 : answer[0].integer();
         const TrackingStatus status(code);
         const AdNetworkATTEvent event(status.code, deviceInfo()["advertisingIdentifier"]);
         // The event lives only during this call, so a callback that needs it later must copy it.
         // For code -2 the pointer is null, and the callback has to check.
         if (callback) callback(status, code == -2 ? nullptr : &event);
         return rt::Value();
       })});
}

// Phones say nothing but zeros of players who don't want it.
bool OrvoMobile::isTrackingAuthorized() {
  const std::string id = deviceInfo()["advertisingIdentifier"].text();
  // One character other than 0 and the dash is enough: "00-00" gives false, "00-0a" true. An empty
  // identifier gives false too.
  return id.find_first_not_of("0-") != std::string::npos;
}

// ---- Notifications

rt::Value OrvoMobile::notify(std::string_view function, const rt::Value::List& arguments) {
  OrvoMobile& phone = current();
  // The library comes first and the notifier is used only when the library has no context. The
  // notifier's own context isn't checked here, so a caller that depends on an answer asks
  // canNotify before.
  if (phone._library->contextAvailable()) return phone._library->call(function, arguments);
  return phone._notifier->call(function, arguments);
}

bool OrvoMobile::canNotify() {
  return current()._library->contextAvailable() || current()._notifier->contextAvailable();
}

rt::Value OrvoMobile::scheduledLocalNotifications() {
  const rt::Value list = notify("scheduledLocalNotifications");
  return list.isList() ? list : rt::Value::list();
}

rt::Value OrvoMobile::openingNotifications() {
  rt::Value list = rt::Value::list();
  // Links are kept in the same list, so the type has to sort them out.
  for (const auto& [type, notification] : current()._openers)
    if (type != EVENT_OPEN_URL) list.push(notification);
  return list;
}

int OrvoMobile::applicationIconBadgeNumber() {
  return rt::toInt(rt::toNumber(notify("applicationIconBadgeNumber")));
}

void OrvoMobile::deleteNotificationChannel(std::string_view id) {
  if (!id.empty()) notify("deleteNotificationChannel", {id});
}

std::vector<NotificationChannel> OrvoMobile::getNotificationChannels() {
  std::vector<NotificationChannel> channels;
  const rt::Value answer = notify("getNotificationChannels");
  if (!answer) return channels;
  const rt::Value list = nativeMessage(answer);
  // No answer at all gives an empty result, but an answer of the wrong shape throws. So does a
  // single record without id or name, and then the caller gets none of the channels.
  if (!list.isList()) throw std::invalid_argument("the notification channels are no list");
  for (const rt::Value& record : list.items())
    channels.push_back(NotificationChannel::createWithObject(record));
  return channels;
}

void OrvoMobile::registerForNotifications(const rt::Value& configuration) {
  if (!canNotify()) return;
  // Takes the same place as the callback of requestNotificationsPermission, so either call
  // replaces the other's. Every status but ALLOWED is reported as ON_DENIED, including
  // NOT_DETERMINED.
  current()._notificationsCallback = [](int status, const std::string&) {
    const bool isAllowed = status == NotificationsPermissionStatus::ALLOWED;
    library().dispatchEventWith(isAllowed ? RegisterNotificationsEvent::ON_SUCCESS
                                          : RegisterNotificationsEvent::ON_DENIED);
  };
  notify("registerForNotifications", {configuration});
}

void OrvoMobile::requestNotificationsPermission(Permission callback) {
  // With neither extension present the callback is dropped and won't be called, so callers mustn't
  // count on an answer.
  if (!canNotify()) return;
  current()._notificationsCallback = std::move(callback);
  notify("requestNotificationsPermission");
}

// The file only says whether anybody was asked; the player may have changed their mind in the settings.
int OrvoMobile::notificationsPermissionStatus() {
  const rt::System* system = NativePlatform::current.system;
  const bool isKept = system && system->data.exists(PERMISSION_FILE);
  // A missing, unreadable or non-numeric file reads as 0, which means not determined, and the
  // phone isn't asked. Any other number only proves that there was an answer: with "1" in the file
  // and notifications now allowed, the result is ALLOWED, not DENIED.
  const std::string kept = isKept ? system->data.read(PERMISSION_FILE).value_or("") : "";
  if (rt::toInt(rt::leadingNumber(kept).value_or(0)) == 0)
    return NotificationsPermissionStatus::NOT_DETERMINED;
  if (notify("notificationsAllowed")) return NotificationsPermissionStatus::ALLOWED;
  return shouldShowRequestPermissionRationale(RuntimePermissions::POST_NOTIFICATION)
             ? NotificationsPermissionStatus::DENIED
             : NotificationsPermissionStatus::BLOCKED_FOR_APP;
}

// The phone says "denied" also when the player has closed its question without an answer.
void OrvoMobile::onPermissionAnswered(int status) {
  using Status = NotificationsPermissionStatus;
  // This must run before the file is written, since it looks at the previous answer. DENIED with
  // no file yet and no rationale to show becomes NOT_DETERMINED, so the player can be asked again;
  // with "1" from an earlier denial it becomes BLOCKED_FOR_APP.
  if (status == Status::DENIED &&
      !shouldShowRequestPermissionRationale(RuntimePermissions::POST_NOTIFICATION)) {
    status = notificationsPermissionStatus() == Status::NOT_DETERMINED ? Status::NOT_DETERMINED
                                                                       : Status::BLOCKED_FOR_APP;
  }
  // Kept as decimal text, which notificationsPermissionStatus reads back. Without a runtime system
  // nothing is kept.
  if (const rt::System* system = NativePlatform::current.system)
    writeBytes(std::to_string(status), system->data.pathOf(PERMISSION_FILE));
  // It may ask the next question.
  const Permission callback = std::exchange(_notificationsCallback, {});
  // Unlike the popup's callback, this one has already been taken out of its place, so it hears one
  // answer at most.
  if (callback) callback(status, deviceInfo()["deviceToken"].text());
}

void OrvoMobile::onNotification(const std::string& type, const rt::Value& content) {
  rt::Value notification = content;
  // Only notifications that opened the app are kept for replay and for openingNotifications. The
  // flag is set to a plain true first, so the stored record and the event agree; the event goes
  // out in either case.
  if (notification["openApp"]) {
    notification.set("openApp", true);
    _openers.emplace_back(type, notification);
  }
  _library->dispatchEventWith(type, false, notification);
}

}  // namespace match
