/*
 * Gathers the ids and facts by which revenue tracking knows a player and a device, and gives them
 * out as objects or as the tail of a query string. The factory at the end picks one of three
 * helpers by platform. The two for phones share a base that reads the device's facts when it is
 * built and keeps the first user id in the device's persistence. The third stores nothing: its id
 * comes from the startup info and its browser from the user agent. In both branches
 * getAllAtributes starts from getAllUserId, so an id added to the latter shows up in the former
 * too.
 */
#include "gs/analytics/PlatformHelper.h"

#include "gs/core/Format.h"
#include "gs/system/PlatformUtils.h"
#include "gs/system/Runtime.h"
#include "runtime/system/Device.h"

namespace gs {
namespace {

rt::Value deviceInfo() {
  // Anything but an object becomes an empty object, so the helpers can look up facts by key
  // without first asking whether the platform has device info.
  const rt::Value device = PlatformUtils::hasDeviceInfo() ? PlatformUtils::getDeviceInfo() : rt::Value();
  return device.isObject() ? device : rt::Value::object();
}

// An id that tests as false adds no key at all, so a reader of the result can tell a missing id by
// the missing key.
void addGiven(rt::Value& ids, const char* name, const rt::Value& id) {
  if (id) ids.set(name, id);
}

// What both kinds of phones have in common.
class PhoneHelper : public PlatformHelper, public Persistable {
 public:
  PhoneHelper(rt::Ref<DeviceOnlyPersistence> persistence, rt::Ref<Environment> environment,
              rt::Ref<StateManager> state)
      : _persistence(std::move(persistence)),
        _environment(std::move(environment)),
        _state(std::move(state)) {}

  rt::Value getAllAtributes() const override {
    // The call is virtual: the ids are those of the Android or iOS class, and the device's facts
    // are added to that same object.
    rt::Value all = getAllUserId();
    for (const char* fact : {"deviceFamily", "deviceModel"}) all.set(fact, _device[fact]);
    // The key changes its name here: what the device calls systemVersion goes out as "os", as it
    // does in the query strings.
    all.set("os", _device["systemVersion"]);
    return all;
  }
  rt::Value getSource() const override { return _environment->startupInfo()["analytics"]["httpReferer"]; }
  rt::Value getRealUserId() override {
    // Only the first call that finds nothing stored asks getUserId, and it persists the result at
    // once. From then on the stored id wins, even if getUserId would now give another, as on iOS
    // when the vendor id appears after the MAC address had been used.
    if (_storedUserId.isNone()) {
      _storedUserId = getUserId();
      _persistence->persist(*this);
    }
    return _storedUserId;
  }

  uint32_t persistableVersion() const override { return 1; }
  rt::Value persist(std::string_view) override {
    // The key must match the one that recover reads. A missing id is written as an explicit null.
    return rt::Value::object({{"storedUserId", _storedUserId.isNone() ? rt::Value(nullptr) : _storedUserId}});
  }
  void recover(std::string_view, uint32_t, const rt::Value& blob) override {
    _storedUserId = blob["storedUserId"];
  }

 protected:
  // Registration waits for this hook because persistableName belongs to the derived classes, and a
  // constructor of this base couldn't reach their overrides yet.
  void onCreated() override { _persistence->registerSource(*this); }
  // Without the network's own two letters.
  rt::Value facebookId() const {
    const StateManager::Text id = _state->socialId();
    // An id such as "fb123" gives "123". A missing id, or one with another prefix, gives an empty
    // value, which addGiven then leaves out.
    return id && id->starts_with("fb") ? rt::Value(id->substr(2)) : rt::Value();
  }

  // A snapshot from construction. Later changes of the device info don't reach it, so a fact that
  // may change has to be read through deviceInfo() again.
  const rt::Value _device = deviceInfo();

 private:
  rt::Ref<DeviceOnlyPersistence> _persistence;
  rt::Ref<Environment> _environment;
  rt::Ref<StateManager> _state;
  rt::Value _storedUserId;
};

class AndroidPlatformHelper final : public PhoneHelper {
 public:
  using PhoneHelper::PhoneHelper;
  std::string_view persistableName() const override { return "com.orvo.gs.analytics.AndroidPlatformHelper"; }
  std::string_view getPlatformName() const override { return "Android"; }
  rt::Value getUserId() const override { return _device["androidId"]; }
  std::string getQueryString() const override {
    // The values go in by position, so their order must follow the keys in the format. The leading
    // "&" means that the text continues a query that has already begun.
    return sprintf("&deviceFamily=%s&os=%s&deviceModel=%s&macAddress=%s&facebookId=%s",
                   rt::toText(_device["deviceFamily"]), rt::toText(_device["systemVersion"]),
                   rt::toText(_device["deviceModel"]), rt::toText(_device["macAddress"]),
                   rt::toText(facebookId()));
  }
  rt::Value getAllUserId() const override {
    // Unlike the other ids, androidId is set without addGiven's test.
    rt::Value ids = rt::Value::object({{"androidId", getUserId()}});
    addGiven(ids, "macAddress", _device["macAddress"]);
    addGiven(ids, "facebookId", facebookId());
    return ids;
  }
  // The player may have changed it in the settings.
  rt::Value getAdvertisingId() const override { return deviceInfo()["idfa"]; }
};

class iOSPlatformHelper final : public PhoneHelper {
 public:
  using PhoneHelper::PhoneHelper;
  std::string_view persistableName() const override { return "com.orvo.gs.analytics.iOSPlatformHelper"; }
  std::string_view getPlatformName() const override { return "iOS"; }
  rt::Value getUserId() const override {
    // The vendor id comes first and the MAC address only stands in for it. getRealUserId keeps
    // whichever of them was found first.
    return _device["identifierForVendor"] ? _device["identifierForVendor"] : _device["macAddress"];
  }
  std::string getQueryString() const override {
    // Seven placeholders, seven values in the same order; idfv is the vendor id and idfa the
    // advertising id.
    return sprintf("&deviceFamily=%s&os=%s&deviceModel=%s&macAddress=%s&idfv=%s&idfa=%s&facebookId=%s",
                   rt::toText(_device["deviceFamily"]), rt::toText(_device["systemVersion"]),
                   rt::toText(_device["deviceModel"]), rt::toText(_device["macAddress"]),
                   rt::toText(_device["identifierForVendor"]), rt::toText(getAdvertisingId()),
                   rt::toText(facebookId()));
  }
  rt::Value getAllUserId() const override {
    rt::Value ids = rt::Value::object();
    addGiven(ids, "macAddress", _device["macAddress"]);
    addGiven(ids, "idfa", getAdvertisingId());
    addGiven(ids, "idfv", _device["identifierForVendor"]);
    addGiven(ids, "facebookId", facebookId());
    return ids;
  }
  // The base class says true and the other two helpers leave it so; iOS is the exception.
  bool canRecordTransaction() const override { return false; }
  // Taken from the snapshot, so it stays the same for the life of this helper, whereas Android
  // reads its own anew on each call.
  rt::Value getAdvertisingId() const override { return _device["advertisingIdentifier"]; }
};

// The web, and whatever is no phone.
class FacebookPlatformHelper final : public PlatformHelper {
 public:
  explicit FacebookPlatformHelper(rt::Ref<Environment> environment) : _environment(std::move(environment)) {
    const Browser browser(Runtime::current->system.device.fact("userAgent").text());
    // For an unknown browser both fields stay empty values and don't become empty strings.
    if (browser.name.empty()) return;
    _browser = browser.name;
    _version = browser.version;
  }
  std::string_view getPlatformName() const override { return "Facebook"; }
  rt::Value getUserId() const override { return _environment->startupInfo()["analytics"]["facebookId"]; }
  std::string getQueryString() const override {
    return sprintf("&platformName=%s&browserVersion=%s&browserName=%s",
                   Runtime::current->system.device.system(), rt::toText(_version), rt::toText(_browser));
  }
  rt::Value getAllUserId() const override { return rt::Value::object({{"facebookId", getUserId()}}); }
  rt::Value getAllAtributes() const override {
    rt::Value all = getAllUserId();
    all.set("platformName", Runtime::current->system.device.system());
    all.set("browserName", _browser);
    all.set("browserVersion", _version);
    return all;
  }
  rt::Value getSource() const override { return _environment->startupInfo()["analytics"]["httpReferer"]; }
  // Nothing is persisted here, so this follows the startup info and isn't tied to the first id
  // that was seen.
  rt::Value getRealUserId() override { return getUserId(); }

 private:
  rt::Ref<Environment> _environment;
  rt::Value _browser, _version;
};

}  // namespace

// They name each other; the last one that is found is it.
Browser::Browser(std::string_view userAgent) {
  // The order decides. A user agent with both "Chrome" and "Safari" in it ends up as Chrome,
  // because the later entry overwrites name and version. A new entry belongs after those whose
  // marks its user agent also contains.
  constexpr std::pair<std::string_view, std::string_view> BROWSERS[] = {{"Safari", "Safari"},
                                                                        {"Firefox", "Firefox"},
                                                                        {"Chrome", "Chrome"},
                                                                        {"MSIE", "Internet Explorer"},
                                                                        {"Opera", "Opera"}};
  for (const auto& [mark, known] : BROWSERS) {
    const size_t at = userAgent.find(mark);
    if (at == std::string_view::npos) continue;
    name = known;
    // Skips the mark and one separator, then takes up to four characters: "Firefox/115.0" gives
    // "115.", and "MSIE 9.0;" gives "9.0;". The min keeps substr from throwing when the mark is
    // the very end of the text.
    version = userAgent.substr(std::min(at + mark.size() + 1, userAgent.size()), 4);
  }
}

rt::Ref<PlatformHelper> PlatformHelperFactory::getPlatformHelper(rt::Ref<DeviceOnlyPersistence> persistence,
                                                                 rt::Ref<Environment> environment,
                                                                 rt::Ref<StateManager> state) {
  const std::string_view platform = PlatformUtils::getPlatform();
  if (platform == PlatformUtils::PLATFORM_ANDROID)
    return rt::make<AndroidPlatformHelper>(persistence, environment, state);
  if (platform == PlatformUtils::PLATFORM_IOS)
    return rt::make<iOSPlatformHelper>(persistence, environment, state);
  // Every platform that isn't one of the two phones ends here, an unknown one included.
  // Persistence and state aren't passed on, as this helper uses neither.
  return rt::make<FacebookPlatformHelper>(environment);
}

}  // namespace gs
