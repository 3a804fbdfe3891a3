/*
 * Creates the helpers that animations and effects share, and looks up textures for them.
 */
#include "view/ViewServices.h"

#include "runtime/core/Log.h"
#include "view/AnimationManager.h"
#include "view/effect/GameEffectManager.h"

namespace match {

// Declaration order counts here: the factory needs the toolkit, and animationManager is given this
// object before gameEffectManager exists.
ViewServices::ViewServices(rt::Engine& engine, rt::EventDispatcher& bus, AssetManager& assets)
    : engine(engine),
      bus(bus),
      assets(assets),
      toolkit(rt::make<AnimationToolkit>(engine, assets)),
      animationFactory(rt::make<AnimationFactory>(*toolkit)),
      animationManager(rt::make<AnimationManager>(*this)),
      gameEffectManager(rt::make<GameEffectManager>(*this)) {}

// Defined here because the header only forward declares the managers.
ViewServices::~ViewServices() = default;

void ViewServices::onDispose() {
  // The managers go first, then the factory, then the toolkit it was built on.
  animationManager->dispose();
  gameEffectManager->dispose();
  animationFactory->dispose();
  toolkit->dispose();
  rt::Object::onDispose();
}

rt::Ref<rt::Texture> ViewServices::texture(std::string_view name) {
  rt::Ref<rt::Texture> found = assets.getTexture(name);
  // emplace() reports true only for a new name.
  if (!found && !name.empty() && _missing.emplace(name).second)
    rt::logWarning("there is no picture \"", name, "\"");
  return found;
}

}  // namespace match
