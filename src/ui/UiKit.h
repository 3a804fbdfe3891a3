#pragma once

#include <functional>
#include <string_view>

#include "assets/AssetManager.h"
#include "assets/FolderAssetLoader.h"
#include "config/BuildConfig.h"
#include "runtime/engine/Engine.h"
#include "ui/builder/UIBuilder.h"
#include "ui/popup/VSPopUpManager.h"

namespace match {

// What popups, banners and elements stand on: pictures, the bus, the tweens and the one builder of layouts.
// It exists before the first of them is made and outlives them all.
class UiKit : public rt::Object {
 public:
  UiKit(rt::Engine& engine, rt::EventDispatcher& bus, AssetManager& assets, const BuildConfig& build);
  ~UiKit() override;
  // Throws a std::logic_error when there is none.
  static UiKit& instance();
  static rt::Stage& stage() { return *instance().engine.stage; }
  // Those that go on while the game pauses.
  static rt::Tweens& tweens() { return instance().engine.plain; }

  UIBuilder& uiBuilder() const { return *_builder; }
  // After another language was chosen. What is shown already keeps its texts.
  void rebuildUiBuilder();

  // Builds a display tree by the name of its layout and gives its "_names" to the fields of `binder`. Throws
  // a std::runtime_error that says what is missing.
  UIBuilder::Loaded load(std::string_view layout, rt::Object* binder = nullptr);
  rt::Ref<rt::Container> create(std::string_view layout, rt::Object* binder = nullptr);

  rt::Engine& engine;
  rt::EventDispatcher& bus;
  AssetManager& assets;
  const BuildConfig& build;
  const rt::Ref<VSPopUpManager> popups = rt::make<VSPopUpManager>(*engine.stage);

  // ## Whoever isn't there is none
  FolderAssetLoader* loader = nullptr;
  std::function<void(std::string_view event, const rt::Value& data)> track;
  std::function<void(bool isLocked)> lockRotation;
  // Whoever waits for a video stays where it is for.
  std::function<bool()> isVideoAwaited = [] { return false; };

 private:
  rt::Ref<UIBuilder> _builder;
};

}  // namespace match
