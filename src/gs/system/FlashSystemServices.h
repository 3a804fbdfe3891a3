#pragma once

#include <array>

#include "gs/di/Injector.h"
#include "gs/system/Environment.h"
#include "gs/system/Runtime.h"
#include "gs/system/SystemServices.h"
#include "runtime/core/Random.h"
#include "runtime/system/KeyValueFile.h"

namespace gs {

// Facts come from the descriptor, where it has them, else from the device.
class FlashSystemServices : public SystemServices, public Lifecycle {
 public:
  static const rt::Class& type();
  const rt::Class& classInfo() const override { return type(); }

  // An APIError names what the server must know and nobody told.
  FlashSystemServices(rt::Ref<Environment> environment, rt::Ref<Runtime> runtime);

  void onStartup() override { _isStarted = true; }
  void notifyEvent(std::string_view eventId) override;

  int32_t randomInt(int32_t start, int32_t end) override;
  std::string randomString(int length) override;

  double epochMilliseconds() const override;
  double timeZoneOffsetMs() const override;
  double runtimeInMilliseconds() const override;

  TimerId setTimeout(rt::Object& owner, double milliseconds, std::function<void()> call) override;
  void clearTimeout(TimerId id) override;

  const std::string& appVersion() const override { return _appVersion; }
  const std::string& osVersion() const override { return _osVersion; }
  const std::string& deviceModel() const override { return _deviceModel; }
  const std::string& deviceIdentifier() const override { return _deviceIdentifier; }
  const std::string& macAddress() const override { return _macAddress; }
  const std::string& locale() const override { return _locale; }
  const std::string& timezone() const override { return _timezone; }
  const std::string& country() const override { return _country; }
  const std::string& store() const override { return _store; }
  const std::string& gameLocale() const override { return _gameLocale.empty() ? _locale : _gameLocale; }
  void setGameLocale(const std::string& locale) override;

 private:
  rt::Ref<Runtime> _runtime;
  rt::KeyValueFile _kept;
  rt::Random _random;
  bool _isStarted = false;
  std::string _appVersion, _osVersion, _deviceModel, _deviceIdentifier, _macAddress;
  std::string _locale, _timezone, _country, _store, _gameLocale;
};

}  // namespace gs
