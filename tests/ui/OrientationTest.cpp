/*
 * Checks when the screen may turn and when listeners hear of a new window size. Turning needs the
 * flag in GameConfig and no lock on the manager. Sizes go out as "resize" through the
 * NotificationsManager.
 */
#include "app/NotificationsManager.h"
#include "config/GameConfig.h"
#include "runtime/core/Log.h"
#include "runtime/system/window/Turning.h"
#include "ui/OrientationManager.h"
#include "ui/UiFixture.h"

namespace match {
namespace {

TEST_F(UiFixture, TheScreenTurnsOnlyWhenNobodyMinds) {
  const auto manager = rt::make<OrientationManager>(engine, *assets);
  EXPECT_FALSE(rt::isTurningAllowed());
  GameConfig::CAN_ROTATE = true;
  manager->canRotateFlagUpdate();
  EXPECT_TRUE(rt::isTurningAllowed());
  manager->setLockRotation(true);
  EXPECT_FALSE(rt::isTurningAllowed());
  manager->setLockRotation(false);
  EXPECT_TRUE(rt::isTurningAllowed());
  // The flag is global and would otherwise stay set for later tests.
  GameConfig::CAN_ROTATE = false;
}

TEST_F(UiFixture, ANewSizeInTheBackgroundIsToldOnReturn) {
  const auto manager = rt::make<OrientationManager>(engine, *assets);
  std::string told;
  NotificationsManager::instance().on("resize", *manager, [&](rt::Event& event) {
    told += rt::join(event.data()["width"].integer(), "x", event.data()["height"].integer(), " ");
  });
  engine.window->setActive(false);
  engine.window->resize(960, 640);
  driver.wait(0.1);
  EXPECT_EQ(told, "");
  // The held size is told within this call, with no wait before the check.
  engine.window->setActive(true);
  EXPECT_EQ(told, "960x640 ");
  engine.window->resize(640, 960);
  driver.wait(0.1);
  EXPECT_EQ(told, "960x640 640x960 ");
}

}  // namespace
}  // namespace match
