#pragma once

#include "app/MultiLock.h"
#include "assets/AssetManager.h"
#include "runtime/engine/Engine.h"
#include "runtime/stage/Quad.h"

namespace match {

// Decides whether the screen may turn with the device, and tells everybody when it has got another size:
// "resize" on the NotificationsManager, with `width` and `height`. In the background it waits until the
// player is back. Where turning has cost the pictures, a curtain hides the stage until they are there again.
class OrientationManager : public rt::Object {
 public:
  static constexpr const char *LOCK_TYPE_GENERAL = "general", *LOCK_TYPE_RESIZING = "resizing",
                              *LOCK_TYPE_OTHERS = "others";

  OrientationManager(rt::Engine& engine, AssetManager& assets);

  // For screens and popups that can't be turned now. One that unlocks does so for all.
  void setLockRotation(bool isLocked);
  // The settings may let the game turn at all.
  void canRotateFlagUpdate();

 protected:
  void onCreated() override;
  void onDispose() override;

 private:
  void set(const char* key, bool isLocked);
  void onResize(rt::Event& event);
  void onActivate();
  void onTexturesRestored();

  rt::Engine& _engine;
  AssetManager& _assets;
  MultiLock _lock{{LOCK_TYPE_GENERAL, LOCK_TYPE_RESIZING, LOCK_TYPE_OTHERS}};
  rt::Ref<rt::Quad> _cover;
  // What happened in the background.
  rt::Value _missedResize;
};

}  // namespace match
