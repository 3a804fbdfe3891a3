#include "features/map/PomoWalk.h"

#include "assets/Sounds.h"
#include "features/Singleton.h"
#include "features/map/popups/PopupFlowManagerV2.h"
#include "ui/layout/LayoutUtils.h"

namespace match {

PomoWalk::~PomoWalk() = default;

void PomoWalk::onDispose() {
  hideMapOverlay();
  if (_pomo) _pomo->removeFromParent(true);
  rt::Object::onDispose();
}

void PomoWalk::stand(rt::Container& layer, rt::Point place, double scale, std::string eventPomo) {
  // Whoever waits for its arrival mustn't wait for ever.
  if (_pomo && _pomo->isMoving) _pomo->moveOnComplete();
  if (_pomo) _pomo->removeFromParent(true);
  _pomo = rt::make<Pomo>(std::move(eventPomo));
  // Tutorials know it by this name.
  _pomo->setName("map_pomo");
  _pomo->setScale(scale);
  _pomo->setTouchable(false);
  _pomo->setPosition(place.x, place.y);
  layer.addChild(_pomo);
  _pomo->animate();
}

void PomoWalk::carry(const std::vector<rt::Point>& path, LevelButton& target, std::function<void()> arrived) {
  _pomo->stop();
  showMapOverlay();
  Singleton::instance().popupFlowManager()->setFlag(PopupFlowManagerV2::ANIMATING_UNLOCK, true);
  const bool goesLeft = path.back().x < _pomo->x();
  if (goesLeft == (_pomo->scaleX() > 0)) _pomo->setScaleX(-_pomo->scaleX());
  Sounds::playSound(Sounds::SOUND_BALLOON_MOVE, 2);
  _pomo->registerMoveOnComplete(&target, std::move(arrived));
  _pomo->isMoving = true;
  UiKit::tweens().tween(*_pomo, WALK).through(path).ease(rt::Ease::linear).then([pomo = _pomo.get()] {
    pomo->moveOnComplete();
  });
  _pomo->hop(WALK);
}

void PomoWalk::showMapOverlay() {
  hideMapOverlay();
  _mapOverlay = rt::make<rt::Quad>(LayoutUtils::stageWidth(), LayoutUtils::stageHeight(), 0u);
  _mapOverlay->setName("mapOverlay");
  _mapOverlay->setAlpha(0);
  UiKit::instance().engine.stage->addChild(_mapOverlay);
}

void PomoWalk::hideMapOverlay() {
  if (_mapOverlay) std::exchange(_mapOverlay, nullptr)->removeFromParent(true);
}

}  // namespace match
