#include "features/events/views/FlightPopup.h"

#include <algorithm>

#include "animation/MotionSteps.h"
#include "app/NotificationType.h"
#include "assets/ParticleName.h"
#include "assets/Sounds.h"
#include "features/Singleton.h"
#include "runtime/stage/Quad.h"
#include "view/ViewServices.h"

namespace match {
namespace {

// In seconds: how long each is on its way, how long all of it lasts at least, with so much more for each, and
// how long the last one is looked at.
constexpr double FLIES = 1.2, LASTS = 3.6, MORE = 0.15, LOOK = 1;
constexpr double SIZE = 56;

}  // namespace

const rt::Class& FlightPopup::type() {
  static const rt::Class& type = rt::Class::define<FlightPopup>("match.FlightPopup", BaseGamePopup::type());
  return type;
}
RT_CLASS(FlightPopup)

void FlightPopup::displayPopUp(Callback, TweenMotion, Overlay, bool pause) {
  if (othersSpeak()) return awaitTurn();
  const Overlay unseen = [] {
    const rt::Ref<rt::Quad> quad = rt::make<rt::Quad>(100.0, 100.0, 0u);
    quad->setAlpha(0);
    return quad;
  };
  BaseGamePopup::displayPopUp([this] { fly(); }, NoTween, unseen, pause);
}

// What flies would cross their text.
bool FlightPopup::othersSpeak() {
  const std::vector<rt::Ref<rt::DisplayObject>> popups = UiKit::instance().popups->popups();
  return std::any_of(popups.begin(), popups.end(), [](const rt::Ref<rt::DisplayObject>& each) {
    const auto* popup = dynamic_cast<const BaseGamePopup*>(each.get());
    return popup && !dynamic_cast<const FlightPopup*>(popup);
  });
}

// The bus keeps it alive meanwhile. Whoever goes on to another screen sees nothing fly.
void FlightPopup::awaitTurn() {
  const auto listen = [this](std::string_view type, void (FlightPopup::*answer)()) {
    _notificationDispatcher.on(type, *this, [self = rt::Ref<FlightPopup>(this), answer](rt::Event&) {
      const rt::Ref<FlightPopup> keep = self;
      ((*keep).*answer)();
    });
  };
  listen(NotificationType::CLOSE_POPUP, &FlightPopup::tryAgain);
  listen(NotificationType::START_GAME, &FlightPopup::giveUp);
  listen(NotificationType::SHOW_GRULOK_MAP, &FlightPopup::giveUp);
}

void FlightPopup::tryAgain() {
  if (othersSpeak()) return;
  release();
  displayPopUp();
}

void FlightPopup::giveUp() {
  release();
  onLanded();
}

void FlightPopup::init(bool refresh) {
  _things.clear();
  const rt::Ref<rt::Texture> texture = _assetManager.getTexture(_picture);
  for (int i = 0; texture && i < _count; ++i) {
    const auto thing = rt::make<rt::Image>(texture);
    thing->setPivot(thing->ownWidth() / 2, thing->ownHeight() / 2);
    thing->setVisible(false);
    addChild(thing);
    _things.push_back(thing);
  }
  BaseGamePopup::init(refresh);
}

void FlightPopup::fly() {
  for (int i = 0; i < int(_things.size()); ++i)
    UiKit::tweens().after(i * interval(), *this, [this, i] { flyOne(i); });
  const double end = std::max(LASTS + _count * MORE, (_count - 1) * interval() + FLIES + LOOK);
  UiKit::tweens().after(end, *this, [this] { closePopUp({}, NoTween); });
}

// Out of the level in a small arc, and into the badge.
void FlightPopup::flyOne(int place) {
  if (!_targetsLife) return;
  rt::Image& thing = *_things[size_t(place)];
  const rt::Point start = globalToLocal(_start), end = globalToLocal(_target->landingPlace());
  const double scale = SIZE / thing.ownWidth(), rise = 0.25 * FLIES;
  thing.setVisible(true);
  thing.setPosition(start.x, start.y);
  thing.setScale(0);
  const rt::Ref<rt::Timeline> size = UiKit::tweens().timeline(thing);
  size->tween(thing, rise).to("scale", 1.5 * scale).ease(rt::Ease::backOut);
  size->tween(thing, FLIES - rise).to("scale", scale).ease(rt::Ease::quadIn);
  size->play();
  const rt::Point top{start.x, start.y - 40};
  const rt::Ref<rt::Timeline> way = UiKit::tweens().timeline(thing);
  way->tween(thing, rise).to("y", top.y).ease(rt::Ease::quadOut);
  way->tween(thing, FLIES - rise)
      .bent({(top.x + end.x) / 2, std::min(top.y, end.y) - 60}, end)
      .ease(rt::Ease::quadInOut);
  way->then([this, &thing, place] {
    thing.setVisible(false);
    Sounds::playSound(Sounds::SOUND_PIECE_LANDING, 0, true, true);
    if (_targetsLife) _target->land(double(place + 1) / _count);
  });
  way->play();
  Singleton::instance().viewServices()->toolkit->addSpriteParticleBurst(
      AnimationToolkit::animId(), *this,
      {.emitter = ParticleName::tinySparklesBurstPS,
       .texture = ParticleName::whiteFlashCrossPS,
       .scale = 0.3});
}

void FlightPopup::onOverlay(rt::Event& event) {
  if (rt::Touch::tapped(event)) closePopUp({}, NoTween);
}

}  // namespace match
