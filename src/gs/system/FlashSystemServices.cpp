#include "gs/system/FlashSystemServices.h"

#include <random>

#include "gs/core/APIError.h"
#include "gs/core/GSEvent.h"
#include "gs/core/Logger.h"
#include "gs/core/TimeZoneUtils.h"
#include "gs/di/Service.h"
#include "gs/system/PlatformUtils.h"

namespace gs {
namespace {

constexpr std::string_view ALPHABET = "abcdefghijklmnopqrstuvwxyzABCDEFGHIJKLMNOPQRSTUVWXYZ0123456789";
constexpr const char* GAME_LOCALE = "_gameLocale";

std::string fact(const rt::Value& descriptor, std::string_view key, const std::string& otherwise = {}) {
  const rt::Value& value = descriptor[key];
  return value ? rt::toText(value) : otherwise;
}

}  // namespace

const rt::Class& FlashSystemServices::type() {
  static const rt::Class& type =
      service<FlashSystemServices, Environment, Runtime>("com.orvo.gs.system.FlashSystemServices");
  return type;
}
RT_CLASS(FlashSystemServices)

FlashSystemServices::FlashSystemServices(rt::Ref<Environment> environment, rt::Ref<Runtime> runtime)
    : _runtime(std::move(runtime)),
      _kept(_runtime->system.data, "gameLocaleSharedObject"),
      _random((uint64_t{std::random_device()()} << 32) | std::random_device()()) {
  const rt::Value& descriptor = environment->startupInfo();
  _appVersion = fact(descriptor, "appVersion");
  _osVersion = fact(descriptor, "osVersion");
  _deviceModel = fact(descriptor, "deviceModel");
  _deviceIdentifier = fact(descriptor, "deviceIdentifier", fact(descriptor, "socialId"));
  _macAddress = fact(descriptor, "macAddress");
  _locale = fact(descriptor, "locale", PlatformUtils::getLocale());
  _timezone = fact(descriptor, "timezone", TimeZoneUtils::getTimeZone());
  _country = fact(descriptor, "country");
  _store = fact(descriptor, "store");
  _gameLocale = _kept.get(GAME_LOCALE).text();
  for (const auto& [name, value] : {std::pair<const char*, const std::string&>{"appVersion", _appVersion},
                                    {"osVersion", _osVersion},
                                    {"deviceIdentifier", _deviceIdentifier},
                                    {"locale", _locale},
                                    {"timezone", _timezone},
                                    {"store", _store}}) {
    if (value.empty()) throw APIError("Missing required identifier %s", name);
  }
  for (const std::string_view event :
       {SystemEvent::ACTIVATE, SystemEvent::DEACTIVATE, SystemEvent::SUSPEND, SystemEvent::EXITING}) {
    _runtime->application.on(event, *this, [this](rt::Event& event) {
      if (_isStarted) dispatchEventWith(event.type());
    });
  }
}

void FlashSystemServices::notifyEvent(std::string_view eventId) {
  if (_isStarted && !eventId.empty()) dispatchEventWith(eventId);
}

int32_t FlashSystemServices::randomInt(int32_t start, int32_t end) {
  if (start > end) throw std::invalid_argument("Start must be smaller than end");
  return static_cast<int32_t>(start + std::floor((static_cast<double>(end) - start) * _random.unit()));
}

std::string FlashSystemServices::randomString(int length) {
  std::string text;
  for (int i = 0; i < length; ++i) text += ALPHABET[_random.below(ALPHABET.size())];
  return text;
}

double FlashSystemServices::epochMilliseconds() const {
  return static_cast<double>(_runtime->timers.clock().epochMilliseconds());
}

double FlashSystemServices::timeZoneOffsetMs() const {
  return _runtime->timers.clock().zoneOffset() * 60000.0;
}

double FlashSystemServices::runtimeInMilliseconds() const {
  return _runtime->timers.clock().seconds() * 1000;
}

SystemServices::TimerId FlashSystemServices::setTimeout(rt::Object& owner, double milliseconds,
                                                        std::function<void()> call) {
  if (isDisposed()) return 0;
  return _runtime->timers.after(milliseconds / 1000, owner,
                                [alive = rt::Weak<FlashSystemServices>(this), call = std::move(call)] {
                                  if (alive) call();
                                });
}

void FlashSystemServices::clearTimeout(TimerId id) {
  if (id != 0) _runtime->timers.cancel(id);
}

void FlashSystemServices::setGameLocale(const std::string& locale) {
  _gameLocale = locale;
  _kept.set(GAME_LOCALE, locale);
  _kept.flush();
  dispatchEventWith(GSEvent::GAME_LOCALE_CHANGED);
}

}  // namespace gs
