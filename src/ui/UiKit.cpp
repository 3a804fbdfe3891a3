/*
 * Holds the one kit that the interface shares and builds layouts by name through its UIBuilder.
 * The constructor claims the static pointer `current` and the destructor clears it, so a second
 * kit can only follow the end of the first. load() looks the document up and hands it to the
 * builder, and create() keeps just the root of what comes back.
 */
#include "ui/UiKit.h"

#include <memory>
#include <stdexcept>

#include "assets/Layouts.h"
#include "config/GameConfig.h"
#include "ui/builder/AssetMediator.h"
#include "ui/builder/CustomLocalization.h"
#include "ui/builder/DefaultTweenBuilder.h"
#include "ui/builder/LocalizationHandlers.h"
#include "ui/buttons/ButtonHover.h"

namespace match {
namespace {

UiKit* current = nullptr;

}  // namespace

UiKit::UiKit(rt::Engine& engine, rt::EventDispatcher& bus, AssetManager& assets, const BuildConfig& build)
    : engine(engine), bus(bus), assets(assets), build(build) {
  // Throwing here leaves `current` with the first kit, as no destructor runs for an object whose
  // constructor threw.
  if (current) throw std::logic_error("there is an interface kit already");
  current = this;
  rebuildUiBuilder();
  if (build.WEB_BUTTONS_ENABLED) ButtonHover::watch(*engine.stage, *this);
}

UiKit::~UiKit() {
  current = nullptr;
}

UiKit& UiKit::instance() {
  if (!current) throw std::logic_error("the interface kit hasn't been set up");
  return *current;
}

void UiKit::rebuildUiBuilder() {
  // The locale is fixed in the builder once it is made, so another language takes a new builder.
  // Its tween builder starts with an empty list and can't stop motions that the old one plays.
  _builder = rt::make<UIBuilder>(std::make_unique<AssetMediator>(assets),
                                 std::make_unique<CustomLocalization>(GameConfig::language),
                                 std::make_unique<DefaultTweenBuilder>(engine.frames));
  // Replaces the DefaultLocalizationHandler that each UIBuilder starts with.
  _builder->setLocalizationHandler(std::make_unique<CustomLocalizationHandler>());
}

UIBuilder::Loaded UiKit::load(Layouts::Name layout, rt::Object* binder) {
  const rt::Value& document = Layouts::getUIBuilderLayout(layout);
  if (document.isAbsent()) throw std::runtime_error("there is no layout \"" + std::string(layout) + "\"");
  return _builder->load(document, true, binder);
}

rt::Ref<rt::Container> UiKit::create(Layouts::Name layout, rt::Object* binder) {
  // A root that is no container gives an empty reference, not an exception.
  return dynamic_cast<rt::Container*>(load(layout, binder).object.get());
}

}  // namespace match
