#include "features/phone/CrashlyticsManager.h"

#include "app/Logging.h"
#include "app/device/PlatformUtil.h"
#include "config/GameConfig.h"
#include "gs/GS.h"
#include "gs/core/APIError.h"
#include "gs/services/ClientInformation.h"

namespace match {
namespace {

// In seconds.
constexpr double COOLDOWN = 30;
constexpr std::string_view GAME = "velloran";

}  // namespace

void CrashlyticsManager::init() {
  Crashlytics::init();
  _isInitialized = true;
  nameUser();
  Crashlytics::addEventListener(
      CrashOnPreviousExecutionEvent::CRASH_ON_PREVIOUS_EXECUTION, *this,
      [](rt::Event&) { Logging::logger().info("Crash detected on previous execution"); });
}

void CrashlyticsManager::nameUser() {
  if (!gs::GS::isInitialized()) return;
  const std::string id = gs::GS::api().service<gs::ServerInformation>()->getMap()["publicId"].text();
  if (id != _userId) Crashlytics::setUserId(_userId = id);
}

void CrashlyticsManager::error(const rt::Failure& failure) {
  if (!_isInitialized || !failure.error) return;
  nameUser();
  NonFatalError record;
  record.description = failure.stack;
  record.reason = failure.error->what();
  record.suggestion.clear();
  record.productId = GameConfig::APP_ID;
  record.domain = GAME;
  record.code = gs::ErrorUtils::errorId(*failure.error);
  Crashlytics::reportNonFatalError(record);
}

void CrashlyticsManager::crashlytics_setCustomKey(std::string_view key, const rt::Value& value) {
  const double now = _clock.seconds();
  if (const auto told = _told.find(key); told != _told.end() && now - told->second <= COOLDOWN) return;
  if (PlatformUtil::isPhone()) Crashlytics::setCustomKey(key, value);
  _told.insert_or_assign(std::string(key), now);
}

}  // namespace match
