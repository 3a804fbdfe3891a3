/*
 * Compares the version saved by an earlier start with the built-in one, announces a difference on
 * the bus and saves the new pair.
 */
#include "features/start/VersionChangeNotifier.h"

#include "app/NotificationType.h"
#include "config/GameConfig.h"

namespace match {

VersionChangeNotifier::VersionChangeNotifier(rt::EventDispatcher& bus, gs::Persistence* persistence) {
  if (persistence) persistence->registerSource(*this);
  // Has to be read before _currentVersion is overwritten below, while it still holds what
  // recover() put there.
  _isInstalled = _currentVersion.empty();
  // On a first start both versions become equal, so versionChanged() is false and nothing is
  // announced.
  _previousVersion = _isInstalled ? GameConfig::VERSION : _currentVersion;
  _currentVersion = GameConfig::VERSION;
  if (versionChanged()) bus.dispatchEventWith(NotificationType::APP_VERSION_CHANGED, false, persist({}));
  if (persistence) persistence->persist();
}

rt::Value VersionChangeNotifier::persist(std::string_view) {
  return rt::Value::object({{"currentVersion", _currentVersion}, {"previousVersion", _previousVersion}});
}

void VersionChangeNotifier::recover(std::string_view, uint32_t, const rt::Value& blob) {
  _currentVersion = blob["currentVersion"].text();
  _previousVersion = blob["previousVersion"].text();
}

}  // namespace match
