/*
 * Joins several named locks into one permission to turn, and passes the stage's resizes on to the
 * rest of the game. A resize that finds textures waiting to be restored also lays a cover over the
 * stage and takes the resizing lock, until the asset manager reports them restored.
 */
#include "ui/OrientationManager.h"

#include "app/NotificationsManager.h"
#include "config/GameConfig.h"
#include "config/InitGameConfig.h"
#include "runtime/system/window/Turning.h"

namespace match {
namespace {

constexpr std::string_view RESIZE = "resize";
constexpr uint32_t EVENING = 0x3B2A78;

}  // namespace

OrientationManager::OrientationManager(rt::Engine& engine, AssetManager& assets)
    : _engine(engine), _assets(assets) {}

void OrientationManager::onCreated() {
  canRotateFlagUpdate();
  // The setting's listener may outlive the manager, hence the weak reference.
  ConfigSetting::whenChanged("canRotate", [manager = rt::Weak<OrientationManager>(this)] {
    if (manager) manager->canRotateFlagUpdate();
  });
  _engine.stage->on<&OrientationManager::onResize>(RESIZE, *this);
  _engine.window->on<&OrientationManager::onActivate>("activate", *this);
  _assets.on<&OrientationManager::onTexturesRestored>(AssetManager::TEXTURES_RESTORED, *this);
}

void OrientationManager::onDispose() {
  // The cover belongs to the stage's front and would stay there without its manager.
  onTexturesRestored();
  rt::Object::onDispose();
}

void OrientationManager::set(const char* key, bool isLocked) {
  if (isLocked) {
    _lock.lock(key);
  } else {
    _lock.unlock(key);
  }
  rt::allowTurning(!_lock.locked());
}

void OrientationManager::setLockRotation(bool isLocked) {
  set(LOCK_TYPE_OTHERS, isLocked);
}

void OrientationManager::canRotateFlagUpdate() {
  set(LOCK_TYPE_GENERAL, !GameConfig::CAN_ROTATE);
}

void OrientationManager::onResize(rt::Event& event) {
  if (_assets.isRestorePending()) {
    if (!_cover) {
      _cover = rt::make<rt::Quad>(1.0, 1.0, EVENING);
      _engine.stage->front().addChild(_cover);
    }
    // Further resizes keep the one cover and just fit it to the new window.
    _cover->setOwnSize(_engine.window->pixelWidth(), _engine.window->pixelHeight());
    set(LOCK_TYPE_RESIZING, true);
  }
  if (_engine.window->isActive())
    NotificationsManager::instance().dispatchEventWith(RESIZE, false, event.data());
  else
    _missedResize = event.data();
}

void OrientationManager::onActivate() {
  // Emptied before telling, so a missed resize is told once; of several, the last counts.
  const rt::Value missed = std::exchange(_missedResize, {});
  if (!missed.isAbsent()) NotificationsManager::instance().dispatchEventWith(RESIZE, false, missed);
}

void OrientationManager::onTexturesRestored() {
  if (!_cover) return;
  std::exchange(_cover, nullptr)->removeFromParent(true);
  set(LOCK_TYPE_RESIZING, false);
}

}  // namespace match
