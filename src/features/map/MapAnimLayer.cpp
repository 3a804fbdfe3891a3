/*
 * Turns one layout into many objects that move independently. onCreated builds the drawing and
 * hands each direct child called "animObject" to prepare, which reads settings from the names of
 * its parameters and gets timelines from the animation factory. They are stored under the child's
 * index, and the base class starts them after a random wait.
 */
#include "features/map/MapAnimLayer.h"

#include "assets/Layouts.h"
#include "config/GameConfig.h"
#include "features/Singleton.h"
#include "features/map/MapAnimNodes.h"
#include "runtime/core/Log.h"
#include "runtime/core/Numbers.h"
#include "view/ViewServices.h"

namespace match {

const rt::Class& MapAnimLayer::type() {
  static const rt::Class& type = rt::Class::define<MapAnimLayer>("match.MapAnimLayer", MapAnimation::type())
                                     .fields<&MapAnimLayer::_base>();
  return type;
}
RT_CLASS(MapAnimLayer)

void MapAnimLayer::onCreated() {
  MapAnimation::onCreated();
  // The maps of events name theirs.
  const Layouts::Name known = Layouts::getByConstant(_constant), layout = known.empty() ? _constant : known;
  if (!Layouts::has(layout)) return rt::logWarning("No ui layout for: ", _constant);
  buildLayout(layout);
  // Places count from the corner of the land, even where something reaches over it.
  _base->setPosition(0, 0);
  // What its draughtsman had below it.
  for (const char* aid : {"map_dummy", "testMap"}) {
    if (rt::DisplayObject* found = _base->child(aid)) found->setVisible(false);
  }
  // Without animations the drawing is still shown, but no timeline is made.
  if (!GameConfig::MAP_ANIMATION_ENABLED) return;
  for (int i = 0; i < _base->childCount(); ++i) {
    auto* object = dynamic_cast<rt::Container*>(_base->childAt(i));
    // Many children share the name, so the index makes the key: the child at 3 is played as "3".
    if (object && object->name() == "animObject") _timelines[std::to_string(i)] = prepare(*object);
  }
  animateLater(0.5, 2);
}

AnimationToolkit::TimeLines MapAnimLayer::prepare(rt::Container& object) {
  AnimationNodes nodes = findAnimationNodes(object, object);
  const auto* params = object.child<rt::Container>("params");
  std::string motion;
  rt::Point shift;
  double turn = 0;
  for (int i = 0; params && i < params->childCount(); ++i) {
    const rt::DisplayObject& param = *params->childAt(i);
    // The name splits at its first underscore: "texture_star_big" gives "texture" and "star_big".
    const std::string_view name = param.name(), key = name.substr(0, name.find('_'));
    // For a name without an underscore, such as "variance", the limit keeps substr from starting
    // beyond the end, which would throw; the value is then empty.
    const std::string value(name.substr(std::min(name.size(), key.size() + 1)));
    if (key == "animName") motion = value;
    if (key == "emitter") nodes.flow.emitter = value;
    if (key == "texture") nodes.flow.texture = value;
    if (key == "scale") nodes.flow.scale = rt::toNumber(value);
    if (key == "variance") nodes.flow.variance = {param.scaleX(), param.scaleY()};
    // Both offsets have the key "offset", so the whole name has to tell them apart.
    if (name == "offset_position") shift = {param.x(), param.y()};
    if (name == "offset_rotation") turn = param.rotation();
  }
  object.setPosition(object.x() + shift.x, object.y() + shift.y);
  object.setRotation(object.rotation() + turn);
  return Singleton::instance().viewServices()->animationFactory->play(motion, nodes).timelines;
}

}  // namespace match
