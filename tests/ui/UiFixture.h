/*
 * Gives each test a simulated engine and a UI kit on a bus of their own, and writes down popup
 * events as words in `heard`.
 */
#pragma once

#include <gtest/gtest.h>

#include <string>
#include <utility>

#include "runtime/engine/Driver.h"
#include "support/TestFolder.h"
#include "ui/UiKit.h"

namespace match {

// An interface without a game behind it. `heard` is what went over the bus.
struct UiFixture : testing::Test {
  explicit UiFixture() {
    for (const char* event : {"displayPopup", "pauseGame", "beforePopupTween", "resumeGame", "closePopup"})
      bus->on(event, *bus, [this, event](rt::Event&) { heard += std::string(event) + " "; });
  }
  // Clears the stage while the kit, the bus and the engine still exist.
  ~UiFixture() override { engine.stage->removeChildren(0, -1, true); }

  // Empties `heard` too, so each check sees only what came since the last.
  std::string take() { return std::exchange(heard, {}); }

  // Members are built from those above them, so their order must stay.
  rt::TestFolder folder;
  rt::Engine engine{{.places = {.data = folder.path()}, .isSimulated = true}};
  rt::Ref<rt::EventDispatcher> bus = rt::make<rt::EventDispatcher>();
  rt::Ref<AssetManager> assets = rt::make<AssetManager>(engine.system.content, engine.timers, *bus);
  BuildConfig build;
  rt::Ref<UiKit> kit = rt::make<UiKit>(engine, *bus, *assets, build);
  rt::Driver driver{engine, *bus};
  std::string heard;
};

}  // namespace match
