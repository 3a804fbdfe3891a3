#include "features/fiesta/EventDoors.h"

#include <algorithm>

#include "app/NotificationsManager.h"
#include "assets/Sounds.h"
#include "runtime/stage/Image.h"
#include "runtime/stage/Quad.h"
#include "runtime/stage/Stage.h"
#include "ui/UiKit.h"
#include "ui/layout/LayoutUtils.h"

namespace match {
namespace {

// In seconds. Who comes through sees them shut for a moment.
constexpr double MOVE = 0.75, REST = 1.25;
constexpr std::string_view DOOR = "epic_fiesta_door_left", SIGN = "epic_fiesta_door_sign";

}  // namespace

const rt::Class& EventDoors::type() {
  static const rt::Class& type = rt::Class::define<EventDoors>("match.EventDoors", rt::Container::type());
  return type;
}
RT_CLASS(EventDoors)

void EventDoors::onCreated() {
  setName("doors");
  layOut();
  on<&EventDoors::stayOnTop>("enterFrame", *this);
  // Whoever turns the phone meanwhile sees nothing of the maps either.
  NotificationsManager::instance().on("resize", *this, [this](rt::Event&) {
    layOut();
    moveTo(_openness, -1);
  });
}

void EventDoors::layOut() {
  for (const auto& door : _doors)
    if (door) door->removeFromParent(true);
  if (_wall) _wall->removeFromParent(true);
  const double width = LayoutUtils::stageWidth(), height = LayoutUtils::stageHeight();
  const auto wall = rt::make<rt::Quad>(width, height, 0u);
  wall->setAlpha(0);
  addChild(wall);
  _wall = wall;
  const AssetManager& assets = UiKit::instance().assets;
  for (int side = 0; side < 2; ++side) {
    const auto door = rt::make<rt::Container>();
    // Both are drawn to the left of where they meet.
    door->setScaleX(side == 0 ? 1 : -1);
    if (const auto texture = assets.getTexture(DOOR)) {
      const auto boards = rt::make<rt::Image>(texture);
      boards->setWidth(std::max(2 * boards->width(), width / 2));
      boards->setHeight(height);
      boards->setX(-boards->width());
      door->addChild(boards);
    }
    if (const auto texture = assets.getTexture(SIGN)) {
      const auto sign = rt::make<rt::Image>(texture);
      sign->setPosition(-sign->width(), (height - sign->height()) / 2);
      door->addChild(sign);
    }
    addChild(door);
    _doors[size_t(side)] = door;
  }
}

// The next map brings its own cover and popups.
void EventDoors::stayOnTop() {
  if (parent() && parent()->childIndex(*this) != parent()->childCount() - 1) parent()->addChild(this);
}

void EventDoors::moveTo(double openness, double delay) {
  _openness = openness;
  const double middle = LayoutUtils::stageWidth() / 2;
  for (int side = 0; side < 2; ++side) {
    rt::Container& door = *_doors[size_t(side)];
    const double way = openness * std::max(middle, door.width());
    const double x = middle + (side == 0 ? -way : way);
    if (delay < 0)
      door.setX(x);
    else
      UiKit::tweens().tween(door, MOVE).to("x", x).delay(delay);
  }
}

// What follows goes by a timer: a level that begins ends all motions.
void EventDoors::shut(std::function<void()> then) {
  Sounds::playSound(Sounds::SOUND_GATEWAY_WARP);
  moveTo(1, -1);
  moveTo(0, 0);
  UiKit::instance().engine.timers.after(MOVE, *this, std::move(then));
}

void EventDoors::open(std::function<void()> then) {
  Sounds::playSound(Sounds::SOUND_GATEWAY_WARP);
  moveTo(0, -1);
  moveTo(1, REST);
  UiKit::instance().engine.timers.after(REST + MOVE, *this, std::move(then));
}

}  // namespace match
