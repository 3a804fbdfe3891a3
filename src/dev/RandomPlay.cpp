#include "dev/RandomPlay.h"

#include "app/NotificationType.h"
#include "controller/GameController.h"
#include "features/events/LiveFeatures.h"
#include "features/lives/LifeManager.h"
#include "features/screens/UIManager.h"
#include "features/tower/MysteryTowerManager.h"
#include "runtime/core/Text.h"
#include "ui/popup/VSPopUpManager.h"

namespace match {
namespace {

// In seconds. By the first of them all that is kept for good has been loaded.
constexpr double SETTLED = 600, LONGEST_TURN = 60, LONGEST_WITHOUT_MOVE = 300;
constexpr rt::Point SCREENS[] = {{640, 960}, {390, 844}, {844, 390}, {1024, 768}};

void collect(rt::DisplayObject& object, std::vector<rt::DisplayObject*>& found) {
  if (!object.isVisible() || object.alpha() <= 0) return;
  if (object.hasEventListener("touch")) found.push_back(&object);
  if (auto* container = dynamic_cast<rt::Container*>(&object)) {
    for (int i = 0; i < container->childCount(); ++i) collect(*container->childAt(i), found);
  }
}

// What a finger can reach.
std::vector<rt::DisplayObject*> touchable(rt::Stage& stage) {
  std::vector<rt::DisplayObject*> all, reached;
  for (int i = 0; i < stage.childCount(); ++i) collect(*stage.childAt(i), all);
  for (rt::DisplayObject* each : all) {
    const rt::Point point = each->bounds(nullptr).centre();
    if (!rt::Rect{0, 0, stage.stageWidth(), stage.stageHeight()}.contains(point)) continue;
    const rt::DisplayObject* at = stage.hitTest(point);
    while (at && at != each) at = at->parent();
    if (at) reached.push_back(each);
  }
  return reached;
}

}  // namespace

void RandomPlay::Longest::count(bool goesOn, double seconds) {
  now = goesOn ? now + seconds : 0;
  ever = std::max(ever, now);
}

RandomPlay::RandomPlay(rt::Engine& engine, Singleton& singleton, int seed)
    : _engine(engine),
      _singleton(singleton),
      _driver(engine, singleton.bus()),
      _random(static_cast<uint64_t>(seed)) {
  const struct {
    NotificationType::Name event;
    int RandomPlay::*number;
  } counted[] = {{NotificationType::START_GAME, &RandomPlay::_begun},
                 {NotificationType::COMPLETE_GAME, &RandomPlay::_won},
                 {NotificationType::FAIL_GAME, &RandomPlay::_lost}};
  for (const auto& each : counted)
    singleton.bus().on(each.event, *this, [this, number = each.number](rt::Event&) { ++(this->*number); });
  // Nobody waits for twenty minutes here.
  singleton.bus().on(NotificationType::OUT_OF_LIFE, *this, [&singleton](rt::Event&) {
    singleton.lifeManager()->setNumLife(singleton.lifeManager()->maxNumLife());
  });
}

// A button that can be reached says little: a frozen level and a popup without a way out have some too. So
// what counts is how long it takes until a piece can be moved again.
void RandomPlay::look(double seconds) {
  _played += seconds;
  const GameController* game = _singleton.gameController();
  const bool isLevel =
      game && game->board().level() && _singleton.uiManager()->activeScreenID() == ScreenID::GAME_MAIN_SCREEN;
  const bool isHeld = VSPopUpManager::getCurrentPopUp();
  const bool canMove = isLevel && !isHeld && game->board().interactable();
  _turn.count(isLevel && !isHeld && !canMove, seconds);
  _withoutMove.count(!canMove && !climbs(), seconds);
  if (!_memoryAtStart && _played >= SETTLED) _memoryAtStart = _engine.system.device.memoryUsed();
}

// Whoever goes on in the tower plays, too, and may take longer there than any popup.
bool RandomPlay::climbs() {
  const MysteryTowerManager* tower = _singleton.features().find<MysteryTowerManager>();
  const int floor = tower ? tower->currentFloor() : 0;
  return std::exchange(_floor, floor) != floor;
}

void RandomPlay::tapAnything() {
  const std::vector<rt::DisplayObject*> all = touchable(*_engine.stage);
  if (all.empty()) return;
  const rt::Point point =
      all[static_cast<size_t>(_random.below(static_cast<int>(all.size())))]->bounds(nullptr).centre();
  _driver.step(rt::join("tap ", point.x, " ", point.y));
}

// About as long as a piece is wide, as those who play do it.
void RandomPlay::swipe() {
  const double x = _random.unit() * _engine.stage->stageWidth(),
               y = _random.unit() * _engine.stage->stageHeight();
  const double way = _random.below(2) ? 70 : -70;
  const bool isLevel = _random.below(2);
  _driver.step(rt::join("swipe ", x, " ", y, " ", x + (isLevel ? way : 0), " ", y + (isLevel ? 0 : way)));
}

void RandomPlay::leave() {
  _engine.window->setActive(false);
  _driver.wait(_random.between(0, 5));
  _engine.window->setActive(true);
}

void RandomPlay::act() {
  const int chance = _random.below(1000);
  // A child that is lost on the map is shown the way now and then.
  const UIManager* screens = _singleton.uiManager();
  const bool isOnMap = screens && screens->activeScreenID() == ScreenID::MAP_TEST_SCREEN;
  if (isOnMap && chance < 20 && !VSPopUpManager::getCurrentPopUp())
    return _driver.step(rt::join("send ", NotificationType::REQUEST_START_GAME));
  if (chance < 880) return swipe();
  if (chance < 980) return tapAnything();
  if (chance < 988) return _driver.step("key Back");
  if (chance < 995) return leave();
  const rt::Point size = SCREENS[_random.below(std::size(SCREENS))];
  _driver.step(rt::join("resize ", size.x, " ", size.y));
}

bool RandomPlay::play(double seconds) {
  const double start = _engine.clock.seconds();
  while (_engine.clock.seconds() - start < seconds) {
    const double before = _engine.clock.seconds();
    act();
    _driver.wait(_random.between(0, 0.4));
    if (_random.below(10) == 0) _engine.window->draw();
    look(_engine.clock.seconds() - before);
    if (_turn.now > LONGEST_TURN || _withoutMove.now > LONGEST_WITHOUT_MOVE) return false;
  }
  return true;
}

std::string RandomPlay::report() const {
  constexpr double MEGABYTE = 1 << 20;
  const double now = _engine.system.device.memoryUsed();
  return rt::join(_begun, " levels begun, ", _won, " won, ", _lost, " lost. Longest turn ",
                  rt::rounded(_turn.ever), " s, longest time without a move ", rt::rounded(_withoutMove.ever),
                  " s. Memory ", rt::rounded((_memoryAtStart ? _memoryAtStart : now) / MEGABYTE),
                  " MB after ten minutes, ", rt::rounded(now / MEGABYTE), " MB at the end.");
}

}  // namespace match
