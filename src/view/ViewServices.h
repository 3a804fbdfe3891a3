#pragma once

#include <functional>
#include <set>
#include <string>

#include "animation/AnimationFactory.h"
#include "animation/AnimationToolkit.h"
#include "assets/AssetManager.h"
#include "runtime/core/Random.h"
#include "runtime/engine/Engine.h"

namespace match {

class AnimationManager;
class GameEffectManager;
class GameView;

// Whom everything that shows a board can ask. It outlives the view and all its sprites.
class ViewServices : public rt::Object {
 public:
  ViewServices(rt::Engine& engine, rt::EventDispatcher& bus, AssetManager& assets);
  ~ViewServices() override;

  // None when there is no picture of that name, which is told of once.
  rt::Ref<rt::Texture> texture(std::string_view name);

  rt::Engine& engine;
  rt::EventDispatcher& bus;
  AssetManager& assets;
  // Chance for what is only seen.
  rt::Random random;
  const rt::Ref<AnimationToolkit> toolkit;
  const rt::Ref<AnimationFactory> animationFactory;
  const rt::Ref<AnimationManager> animationManager;
  const rt::Ref<GameEffectManager> gameEffectManager;
  // The figure who brings gifts to the board, its feet at 0,0: "sombrero" for wins in a row, "chef" for a
  // costume. Without it stars do.
  std::function<rt::Ref<rt::DisplayObject>(std::string_view who)> makeCompanion;
  // The board on the screen; none before it is built.
  GameView* view = nullptr;

 protected:
  void onDispose() override;

 private:
  std::set<std::string, std::less<>> _missing;
};

}  // namespace match
