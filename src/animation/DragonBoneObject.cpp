/*
 * Shows one armature as a child and puts it on the manager's clock when played or made visible,
 * off it when hidden. Without a manager, loading does nothing.
 */
#include "animation/DragonBoneObject.h"

namespace match {

DragonBoneObject::DragonBoneObject(std::string_view armatureName) {
  setTouchable(false);
  if (!armatureName.empty()) loadArmature(armatureName);
}

void DragonBoneObject::loadArmature(std::string_view name) {
  if (!_dbManager) return;
  if (_armature) _armature->removeFromParent(true);
  _armature = _dbManager->createArmature(name);
  // Not on the clock yet, so a newly loaded figure stays at rest until playByTime() or
  // setVisible(true) adds it.
  addChild(_armature);
}

void DragonBoneObject::playByTime(std::string_view animation, double position, double duration,
                                  int playCount) {
  if (!_armature || !_dbManager) return;
  _dbManager->addArmatureToClock(*_armature);
  _armature->play(animation, playCount, position, duration);
}

void DragonBoneObject::setVisible(bool visible) {
  rt::Container::setVisible(visible);
  if (!_armature || !_dbManager) return;
  if (visible)
    _dbManager->addArmatureToClock(*_armature);
  else
    _dbManager->removeArmatureFromClock(*_armature);
}

}  // namespace match
