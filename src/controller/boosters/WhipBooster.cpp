/*
 * Collects the points of a drag, shows them as cream and breaks the pieces along them. Every swipe
 * event adds a point, and swept() works out the whole stroke anew from _begin and _points. The
 * stroke ends in forceComplete(), be it through a lifted finger, a jump, the fifth counted piece
 * or a right click. The cream in _cream is only for show and has no say in what breaks.
 */
#include <algorithm>
#include <cmath>
#include <map>

#include "app/NotificationType.h"
#include "assets/Sounds.h"
#include "controller/BoardTouch.h"
#include "controller/boosters/AbstractBooster.h"
#include "controller/gestures/ExtendedGestureRecognizer.h"
#include "logic/ObjectBreakerUtil.h"
#include "model/MatchManager.h"
#include "runtime/stage/Image.h"
#include "view/GameView.h"

namespace match {

// The player draws a stroke of cream, and what lies under it breaks: five pieces at most. A finger that jumps
// over a piece has ended its stroke.
class WhipBooster : public AbstractBooster {
 public:
  using AbstractBooster::AbstractBooster;

  // Does nothing without a stroke, so it may be called at any time. The sweep is taken before the
  // points are cleared, because swept() reads them. A stroke that hits nothing leaves `activated`
  // unset, and the player can draw another.
  void forceComplete() override {
    if (_points.empty()) return;
    const Sweep sweep = swept();
    _points.clear();
    endCream();
    if (!sweep.hits) return;
    activated = true;
    ObjectBreakerUtil::breakArray(sweep.objects, true);
    complete();
  }

 protected:
  void onCreated() override {
    AbstractBooster::onCreated();
    _gestures.removeGestureRecognizers();
    _gestures.addGestureRecognizer(rt::make<ExtendedGestureRecognizer>());
    _gestures.on<&WhipBooster::onSwipe>(GestureEvent::SWIPE, *this);
    _services.engine.stage->on("rightClick", *this, [this](rt::Event&) { forceComplete(); });
  }
  void onDispose() override {
    endCream();
    AbstractBooster::onDispose();
  }

 private:
  static constexpr int MAX_ELEMENTS = 5;
  static constexpr double MAX_VARIANCE = 0.4;
  // From one dab to the next.
  static constexpr double DAB_DISTANCE = 14;

  // What a stroke would break. `objects` can be longer than `count`, since some pieces break along
  // without using up the limit.
  struct Sweep {
    std::vector<rt::Ref<GameObject>> objects;
    int count = 0;
    // Something is there that a hit can reach.
    bool hits = false;
  };

  void onSwipe(rt::Event& event) {
    const GestureEvent& stroke = GestureEvent::of(event);
    const rt::Point point = _services.view->container().globalToLocal(*stroke.beginPoint);
    // Tested before the point is added, so that the place the finger jumped to isn't swept.
    if (!_points.empty() && isJump(_points.back(), point)) return forceComplete();
    if (!_board.interactable()) return;
    if (_points.empty()) {
      _services.bus.dispatchEventWith(NotificationType::BOOSTER_START);
      _begin = stroke.beginTarget;
    }
    _points.push_back(point);
    draw(point);
    if (stroke.endPoint || swept().count >= MAX_ELEMENTS) forceComplete();
  }

  // Compares cells, not distances, on each axis by itself. From 0.9 to 1.1 cells is one cell apart
  // and goes on; from 0.9 to 2.1 is two and ends the stroke. A diagonal neighbour is no jump.
  static bool isJump(rt::Point from, rt::Point to) {
    const auto cells = [](double one, double other) {
      return std::abs(std::floor(one / GameSprite::CELL) - std::floor(other / GameSprite::CELL));
    };
    return cells(from.x, to.x) > 1 || cells(from.y, to.y) > 1;
  }

  // As far as the last piece that counts. Of what covers several cells, no more count than it has hits left.
  Sweep swept() const {
    Sweep sweep;
    std::map<const GameObject*, int> hitsLeft;
    const auto objects = BoardTouch::getAllSwipedObjects(_begin.get(), _points, _board);
    for (GameObject* object : objects.value_or(std::vector<GameObject*>())) {
      if (sweep.count >= MAX_ELEMENTS) break;
      const GameObjectType type = object->type();
      if (type == GameObjectType::INVISIBLE_BRICK) continue;
      sweep.objects.emplace_back(object);
      // An empty cell is worth a hit only when it lies under glass.
      sweep.hits |= type != GameObjectType::EMPTY || _board.rules().UnderGlass(*object);
      // These break along with the rest but don't count towards the five.
      if (type == GameObjectType::PEBBLE || type == GameObjectType::DISPLAY_CASE ||
          type == GameObjectType::EMPTY)
        continue;
      if (const GameObject* whole = object->findMaster()) {
        // The number is set when the first cell of the whole is met and goes down with each one.
        // With explodeNum 3 and explodeCount 1, two cells count; a third is still in `objects` but
        // adds nothing to `count`.
        const auto left = hitsLeft.try_emplace(whole, whole->explodeNum - whole->explodeCount).first;
        if (left->second-- <= 0) continue;
      }
      ++sweep.count;
    }
    return sweep;
  }

  // Closes the gap to the dab before.
  void draw(rt::Point point) {
    if (!_cream) {
      _cream = rt::make<rt::Container>();
      _services.view->addEffect(_cream);
      _lastDab = point;
      dab(point);
    }
    const rt::Point way = point - _lastDab;
    // A way of 35 gives two dabs, 17.5 apart, the last one right at the point. A way shorter than
    // 14 gives none and leaves _lastDab alone, so that slow movement adds up.
    const int dabs = static_cast<int>(std::hypot(way.x, way.y) / DAB_DISTANCE);
    if (dabs == 0) return;
    Sounds::playSound(Sounds::SOUND_BOOSTER_WHIP_BREAKER);
    // Copied, because dab() moves _lastDab while the loop still measures from the start.
    const rt::Point start = _lastDab;
    for (int i = 1; i <= dabs; ++i) dab(start + way * (static_cast<double>(i) / dabs));
  }

  void dab(rt::Point point) {
    _lastDab = point;
    const auto brush = rt::make<rt::Image>(_services.texture("whipped_cream"));
    brush->setPivot(brush->ownWidth() / 2, brush->ownHeight() / 2);
    brush->setPosition(point.x, point.y);
    brush->setRotation(_services.random.between(0, 2 * M_PI));
    brush->setScale(_services.random.between(1 - MAX_VARIANCE, 1 + MAX_VARIANCE));
    _cream->addChild(brush);
  }

  void endCream() {
    constexpr double MELTING = 0.3;
    // Emptied at once, so that a second call does nothing and a new stroke gets its own container
    // while this one fades.
    const rt::Ref<rt::Container> cream = std::exchange(_cream, nullptr);
    if (!cream) return;
    _services.engine.pausable.tween(*cream, MELTING).to("alpha", 0).then([&cream = *cream] {
      cream.removeFromParent(true);
    });
  }

  // Of the stroke, in the board's space.
  std::vector<rt::Point> _points;
  rt::Weak<rt::DisplayObject> _begin;
  rt::Ref<rt::Container> _cream;
  rt::Point _lastDab;
};

BOARD_BOOSTER(WhipBooster)

}  // namespace match
