#include "features/start/InitGameServices.h"

#include <algorithm>

#include "app/device/PlatformUtil.h"
#include "config/DevelopersBuild.h"
#include "config/GameConfig.h"
#include "features/social/FriendsFile.h"
#include "features/start/OlderSave.h"
#include "features/start/ServerAddresses.h"
#include "features/tracking/AnalyticsLog.h"
#include "features/tracking/CrashUploader.h"
#include "features/tracking/TrackingConfig.h"
#include "gs/GS.h"
#include "gs/backend/local/LocalBackend.h"
#include "runtime/core/Failure.h"
#include "runtime/core/Log.h"
#include "runtime/system/Device.h"

namespace match {
namespace {

// What isn't known is a blank: the services want every key.
constexpr std::string_view UNKNOWN = " ";
constexpr std::string_view NULL_BACKEND = "com.orvo.gs.backend.NullBackend",
                           LOCAL_BACKEND = "com.orvo.gs.backend.LocalBackend",
                           FILE_STORE = "com.orvo.gs.store.FileStore";
constexpr std::string_view BACKEND = "com.orvo.gs.backend.Backend", STORE = "com.orvo.gs.store.Store",
                           ASYNC_OPS = "com.orvo.gs.async.AsyncOpManager",
                           NULL_ASYNC_OPS = "com.orvo.gs.async.NullAsyncOpManager",
                           COMPANION = "com.orvo.gs.companion.CompanionService",
                           UDP_COMPANION = "com.orvo.gs.companion.UDPCompanionService";
// In seconds.
constexpr double RETRY = 5;
// Goes with the store, by how its names begin: saves of an older game, which the services would take over,
// and what was written down of the player.
constexpr std::string_view WIPED[] = {"gs-persist", gs::LocalBackend::FOLDER, AnalyticsLog::FILE_NAME,
                                      CrashUploader::FILE_NAME};

bool isWiped(const std::string& file) {
  return std::any_of(std::begin(WIPED), std::end(WIPED),
                     [&file](std::string_view name) { return file.starts_with(name); });
}

std::string known(const std::string& fact) {
  return fact.empty() ? std::string(UNKNOWN) : fact;
}

std::string_view storeName() {
  const std::string_view platform = PlatformUtil::platform();
  return platform.empty() ? "emulator" : platform;
}

void setService(const rt::Value& descriptor, std::string_view service, std::string_view type) {
  rt::Value services = descriptor["di"];
  services.set(service, type);
}

}  // namespace

rt::Value InitGameServices::describe() const {
  rt::Value descriptor = _embedded.getParsedObject("GSDescriptor_live").clone();
  if (!descriptor.isObject()) throw std::runtime_error("the services' descriptor can't be read");
  if (!descriptor["di"].isObject()) descriptor.set("di", rt::Value::object());
  if (!_build.BACK_END_ENABLE) {
    setService(descriptor, BACKEND, NULL_BACKEND);
    // Whoever asks hears at least that there is nobody.
    setService(descriptor, ASYNC_OPS, NULL_ASYNC_OPS);
  }
  descriptor.set("appVersion", known(GameConfig::VERSION));
  descriptor.set("apiVersion", 1);
  descriptor.set("height", _engine.stage->stageHeight());
  descriptor.set("width", _engine.stage->stageWidth());
  descriptor.set("store", storeName());
  if (DevelopersBuild::IS_ONE && DevelopersBuild::COMPANION_ENABLE)
    setService(descriptor, COMPANION, UDP_COMPANION);
  ServerAddresses(_embedded, _build).addTo(descriptor);
  rt::Value analytics = descriptor["analytics"];
  analytics.set("id", TrackingConfig::appId());
  if (_build.MOBILE_BUILD) {
    describePhone(descriptor);
  } else {
    describePage(descriptor);
  }
  if (_engine.system.data.exists(RESET_MARKER)) descriptor.set("reset", true);
  if (const FriendsFile* friends = FriendsFile::current()) descriptor.set("friends", friends->file);
  return descriptor;
}

void InitGameServices::describePhone(rt::Value& descriptor) const {
  const rt::Value phone = OrvoMobile::deviceInfo();
  for (const char* fact : {"osVersion", "deviceModel", "ipAddress", "macAddress", "country"})
    descriptor.set(fact, known(phone[fact].text()));
  const std::vector<std::string> languages = _engine.system.device.languages();
  descriptor.set("locale", languages.empty() ? "en" : languages.front());
  setService(descriptor, STORE, FILE_STORE);
  if (PlatformUtil::isiOS()) {
    descriptor.set("deviceIdentifier", known(phone["identifierForVendor"].text()));
  } else if (PlatformUtil::isAndroid()) {
    descriptor.set("deviceIdentifier", known(phone["androidId"].text()));
  } else {
    // A desktop is known by its network card.
    std::string card = _engine.system.device.fact("hardwareAddress").text();
    std::erase(card, ' ');
    descriptor.set("deviceModel", "DESKTOP");
    descriptor.set("macAddress", known(card));
    descriptor.set("deviceIdentifier", card.empty() ? std::string(UNKNOWN) : "DT:" + card);
    rt::Value analytics = descriptor["analytics"];
    analytics.set("facebookId", "DESKTOP");
  }
}

void InitGameServices::describePage(rt::Value& descriptor) const {
  const rt::Value& page = GameConfig::PAGE_PARAMETERS;
  const std::string user = rt::toText(page["fb_user_id"]);
  // Everybody would play the same game.
  if (page["fb_user_id"].isNone() || user.empty())
    throw std::runtime_error("the page doesn't say who the player is");
  std::string locale = page["fb_user_locale"].text();
  if (const size_t line = locale.find('_'); line != std::string::npos) locale[line] = '-';
  for (const char* fact : {"deviceModel", "ipAddress", "macAddress", "country"})
    descriptor.set(fact, UNKNOWN);
  for (const char* fact : {"osVersion", "platform"}) descriptor.set(fact, "web");
  for (const char* fact : {"socialId", "deviceIdentifier"}) descriptor.set(fact, "fb" + user);
  descriptor.set("network", "facebook");
  // Nothing is kept here that would tell the server whose game it is.
  rt::Value login = descriptor["http"];
  login.set("user", "fb" + user);
  login.set("password", page["fb_access_token"]);
  descriptor.set("locale", locale);
}

void InitGameServices::execute() {
  try {
    _descriptor = describe();
    if (_descriptor["reset"]) {
      for (const std::string& file : _engine.system.data.list()) {
        if (isWiped(file)) _engine.system.data.remove(file);
      }
    } else if (_build.MOBILE_BUILD) {
      OlderSave::recover(_engine.system.data);
    }
    begin();
    if (_descriptor["reset"]) consumeMarker();
  } catch (...) {
    rt::Failure::report("the start of the services");
    _engine.timers.after(0, *this, [this] { _started(false); });
  }
}

void InitGameServices::begin() {
  gs::GS::init(_descriptor, [self = rt::Weak<InitGameServices>(this)](bool success) {
    if (self) self->onStarted(success);
  });
}

// By now the store is empty. A marker that stays would wipe what the player does from here on.
void InitGameServices::consumeMarker() {
  if (!_engine.system.data.remove(RESET_MARKER))
    rt::logError("the game will begin anew at the next start too");
}

// All that the player has lies there.
void InitGameServices::waitForServer() {
  rt::logWarning("the server with the player's game can't be reached");
  if (!_noNetwork) {
    // Whoever has read it is told again only if that doesn't help.
    _noNetwork = rt::make<NetworkUnavailablePopup>([self = rt::Weak<InitGameServices>(this)] {
      if (self) self->_noNetwork = nullptr;
    });
    _noNetwork->displayPopUp();
  }
  _engine.timers.after(RETRY, *this, [this] { begin(); });
}

// Where no server can be reached the game answers itself, rather than keep nothing. In a browser it waits for
// the server, rather than begin anew.
void InitGameServices::onStarted(bool success) {
  if (!success && !_build.MOBILE_BUILD) return waitForServer();
  if (_noNetwork) _noNetwork->closePopUp();
  if (success || _isSecondTry) return _started(success);
  _isSecondTry = true;
  rt::logWarning("the services can't reach their server and start without it");
  _descriptor.set("platform", "device");
  // With an address the game's own answers would count as the server's.
  _descriptor.set("http", rt::Value::object({{"url", ""}}));
  setService(_descriptor, BACKEND, LOCAL_BACKEND);
  rt::Failure::guard("the start of the services", [this] { return begin(); });
  if (!gs::GS::isInitialized()) _started(false);
}

}  // namespace match
