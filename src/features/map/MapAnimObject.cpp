/*
 * Shows one decoration and gets its timelines ready. onCreated builds the layout, lets showLayer
 * pick the visible look, collects the named parts within it, and asks the animation factory for
 * sparkles, if there are any, and for the chosen motion. The base class starts what was stored
 * after a random wait.
 */
#include "features/map/MapAnimObject.h"

#include "assets/Layouts.h"
#include "features/Singleton.h"
#include "features/map/MapAnimNodes.h"
#include "runtime/core/Log.h"
#include "runtime/core/Text.h"
#include "view/ViewServices.h"

namespace match {

const rt::Class& MapAnimObject::type() {
  static const rt::Class& type = rt::Class::define<MapAnimObject>("match.MapAnimObject", MapAnimation::type())
                                     .fields<&MapAnimObject::_base>();
  return type;
}
RT_CLASS(MapAnimObject)

MapAnimObject::MapAnimObject(std::string layoutName, std::string layer, std::string animName)
    : _constant(std::move(layoutName)), _layer(std::move(layer)), _animName(std::move(animName)) {}

void MapAnimObject::onCreated() {
  MapAnimation::onCreated();
  const Layouts::Name layout = Layouts::getByConstant(_constant);
  if (!Layouts::has(layout)) return rt::logWarning("No ui layout for: ", _constant);
  buildLayout(layout);
  const rt::Container* root = showLayer();
  // If no container is called like the layer, the nodes hold just the base, which is the whole
  // drawing.
  const AnimationNodes nodes = root ? findAnimationNodes(*root, *_base) : AnimationNodes{.base = _base};
  AnimationFactory& animations = *Singleton::instance().viewServices()->animationFactory;
  if (nodes.sparkles) _timelines["sparkles"] = animations.sparkles(nodes).timelines;
  if (AnimationFactory::has(_animName)) {
    _timelines[_animName] = animations.play(_animName, nodes).timelines;
  } else if (_animName != "none" && _animName != "idle") {
    // "none" and "idle" may lack an animation without a warning. Sparkles stored above run in
    // either case.
    rt::logWarning("No animation exists named: ", _animName, ". Animation will not play.");
  }
  animateLater(1, 5);
}

const rt::Container* MapAnimObject::showLayer() {
  // "none" counts in upper or lower case, but the name of a layer must match exactly.
  if (_layer.empty() || rt::lowerCase(_layer) == "none") return _base.get();
  for (int i = 0; i < _base->childCount(); ++i) {
    rt::DisplayObject& look = *_base->childAt(i);
    look.setVisible(look.name() == _layer);
  }
  return _base->child<rt::Container>(_layer);
}

}  // namespace match
