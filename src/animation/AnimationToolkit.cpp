#include "animation/AnimationToolkit.h"

namespace match {

AnimationToolkit::AnimationToolkit(rt::Engine& engine, AssetManager& assets)
    : _engine(engine), _assets(assets) {}

void AnimationToolkit::onDispose() {
  rt::Object::onDispose();
}

}  // namespace match
