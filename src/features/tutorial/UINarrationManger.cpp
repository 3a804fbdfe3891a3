/*
 * Collects what a tutorial's commands ask for, builds it, and keeps it in place. An element
 * command only stores its data and a way to make the element; `invalidate` makes all of them, the
 * box first. `place` and `placeBox` note the points that they went by, and `follow` compares these
 * with the present ones to place again what has moved. `reset` forgets the stored commands, so
 * nothing comes back at the next `invalidate`.
 */
#include "features/tutorial/UINarrationManger.h"

#include <algorithm>
#include <cmath>

#include "app/GameCommand.h"
#include "app/NotificationType.h"
#include "app/display/DisplayUtils.h"
#include "features/map/LevelButton.h"
#include "features/tutorial/CharacterPanel.h"
#include "features/tutorial/UIBalloon.h"
#include "features/tutorial/UIButton.h"
#include "ui/UiKit.h"
#include "ui/layout/LayoutUtils.h"

namespace match {
namespace {

constexpr double CROSS = 18, BESIDE_BOARD = 0.65;

rt::Point stageSize() {
  return {LayoutUtils::stageWidth(), LayoutUtils::stageHeight()};
}

// What has gone moves nobody, and buttons that breathe count as being at rest.
bool hasMoved(const std::vector<rt::Point>& from, const std::vector<rt::Point>& to) {
  // The points compared are those of the last placing, not of the last frame, so slow movement
  // adds up: at 1 point a frame, the fourth frame counts as moved.
  constexpr double REST = 4;
  const auto isNear = [](rt::Point a, rt::Point b) { return (a - b).length() < REST; };
  // Fewer points than before mean that something has gone, and all stays as it is. More points
  // make `std::equal` false, so an object that turns up counts as a move.
  return to.size() >= from.size() && !std::equal(from.begin(), from.end(), to.begin(), to.end(), isNear);
}

}  // namespace

// As large as the command says, whatever moves in it. Only its buttons take touches.
class UINarrationManger::Box : public rt::Container {
 public:
  Box() { setName("tutorial_container"); }
  void setSize(rt::Point size) { _size = size; }
  rt::Point size() const { return _size; }
  // Counts the box's scale, which `size` doesn't. `makeRoom` measures on the stage by the former,
  // while elements are placed inside the box by the latter.
  double width() const override { return _size.x * scaleX(); }
  double height() const override { return _size.y * scaleY(); }
  rt::DisplayObject* hitTest(rt::Point point, bool forTouch) override {
    rt::DisplayObject* hit = rt::Container::hitTest(point, forTouch);
    // Climbs from what was hit to the box. Without a button on the way the answer is null, so the
    // text and empty parts of the box don't hold touches back from what lies below.
    for (rt::DisplayObject* at = hit; at && at != this; at = at->parent()) {
      if (dynamic_cast<rt::Button*>(at)) return hit;
    }
    return nullptr;
  }

 private:
  rt::Point _size;
};

UINarrationManger::UINarrationManger(const TutorialPlaces& places, const UIOverlayManger& overlay)
    : _places(places), _overlay(overlay) {}

UINarrationManger::~UINarrationManger() = default;

void UINarrationManger::onCreated() {
  rt::Object::onCreated();
  _box = rt::make<Box>();
  GameCommandDispatcher& commands = GameCommandDispatcher::instance();
  rt::EventDispatcher& bus = UiKit::instance().bus;
  commands.on<&UINarrationManger::onShowNarration>("showNarration", *this);
  commands.on<&UINarrationManger::onHideNarration>("hideNarration", *this);
  for (const NotificationType::Name event :
       {NotificationType::SCREEN_INVALIDATED, NotificationType::FORCE_RESIZE})
    bus.on<&UINarrationManger::invalidate>(event, *this);

  using Way = UIArrow::Orientation;
  addElement("addBalloon", true, [](const rt::Value& data) { return rt::make<UIBalloon>(data); });
  addElement("addButton", true, [](const rt::Value& data) { return rt::make<UIButton>(data); });
  addElement("addArrow", false,
             [](const rt::Value& data) { return rt::make<UIArrow>(data, Way::PARALLEL, 20, 0.5); });
  addElement("addPerpendicularArrow", false,
             [](const rt::Value& data) { return rt::make<UIArrow>(data, Way::PERPENDICULAR, 40, 1); });
  for (const CharacterPanel::Speaker* speaker :
       {&CharacterPanel::BELISANDE, &CharacterPanel::WICKWRIGHT, &CharacterPanel::RAVELL})
    addElement(speaker->add, false,
               [speaker](const rt::Value& data) { return rt::make<CharacterPanel>(*speaker, data); });
  for (const std::string_view name : {"removeArrow", "removeBalloon", "removeButton", "removeBelisande",
                                      "removeWickwright", "removeRavell"})
    commands.on<&UINarrationManger::onRemove>(name, *this);
  // Characters hear what they are told on the game's bus.
  for (const NotificationType::Name command :
       {NotificationType::BELISANDE_TUTORIAL_COMMAND, NotificationType::WICKWRIGHT_TUTORIAL_COMMAND})
    commands.on(command, *this, [&bus, command](rt::Event& event) {
      bus.dispatchEventWith(command, false, GameCommandEvent::paramOf(event));
    });
}

void UINarrationManger::onDispose() {
  reset();
  _box->removeFromParent(true);
  rt::Object::onDispose();
}

// ---- What steps say

void UINarrationManger::addElement(std::string_view command, bool isInBox,
                                   std::function<rt::Ref<rt::Container>(const rt::Value&)> make) {
  GameCommandDispatcher::instance().on(command, *this, [this, isInBox, make](rt::Event& event) {
    // Nothing is built yet: `shown` stays null until `invalidate`. The data is cloned because it
    // is read again at each building and placing, long after the event.
    _elements.push_back({GameCommandEvent::paramOf(event).clone(), isInBox, make});
  });
}

void UINarrationManger::onShowNarration(rt::Event& event) {
  _boxData = GameCommandEvent::paramOf(event).clone();
  invalidate();
}

void UINarrationManger::onHideNarration() {
  reset();
  invalidate();
}

void UINarrationManger::onRemove(rt::Event& event) {
  const int id = GameCommandEvent::paramOf(event)["id"].integer();
  std::erase_if(_elements, [id](const Element& element) {
    const rt::Value& own = element.data["id"];
    // An element without a number as its id stays until `reset`. The name of the command plays no
    // part here: every element with that id goes, whatever its kind.
    if (!own.isNumber() || own.integer() != id) return false;
    if (element.shown) element.shown->removeFromParent(true);
    return true;
  });
}

void UINarrationManger::reset() {
  for (Element& element : _elements) {
    if (element.shown) element.shown->removeFromParent(true);
  }
  _elements.clear();
  _boxData = {};
  _box->removeFromParent();
}

bool UINarrationManger::hasWayOn() const {
  // A balloon counts from the moment it is built, even while its cross is still hidden. Arrows and
  // elements that aren't built yet don't count.
  return std::any_of(_elements.begin(), _elements.end(), [](const Element& element) {
    if (const auto* balloon = dynamic_cast<UIBalloon*>(element.shown.get())) return balloon->canBeSkipped();
    return element.shown && !dynamic_cast<UIArrow*>(element.shown.get());
  });
}

// ---- Where everything is

void UINarrationManger::invalidate() {
  // Taken off and added again, the box comes to lie on top. Without `_boxData` it stays off the
  // stage, and the elements built into it below aren't seen.
  _box->removeFromParent();
  if (_boxData) {
    placeBox();
    UiKit::stage().addChild(_box);
  }
  // The box has to be placed by now, since elements in it are positioned by its size. They are
  // made anew and not just moved, so a balloon's wait for its cross starts again as well.
  for (Element& element : _elements) {
    if (element.shown) element.shown->removeFromParent(true);
    element.shown = element.make(element.data);
    place(element);
    (element.isInBox ? static_cast<rt::Container&>(*_box) : UiKit::stage()).addChild(element.shown);
  }
}

void UINarrationManger::follow() {
  if (_boxData && hasMoved(_boxSeen, whereabouts(_boxData))) placeBox();
  for (Element& element : _elements) {
    if (element.shown && hasMoved(element.seen, whereabouts(element.data))) place(element);
  }
}

std::vector<rt::Point> UINarrationManger::whereabouts(const rt::Value& data) const {
  // The stage's size is the first point, so a resized window counts as a move even for what stands
  // beside no object.
  std::vector<rt::Point> all{stageSize()};
  // Pieces come and go, their cells stay.
  const std::string& place = data["position"].text();
  if (const auto cell = _places.cell(place)) {
    all.push_back(cell->centre());
  } else if (const auto origin = _places.originOf(place)) {
    all.push_back(*origin);
  }
  for (const char* end : {"from", "to"}) {
    if (const auto* object = TutorialPlaces::find(data[end].text()))
      all.push_back(TutorialPlaces::placeOf(*object).centre());
  }
  return all;
}

void UINarrationManger::placeBox() {
  _boxSeen = whereabouts(_boxData);
  _box->setSize({_boxData["width"].number(), _boxData["height"].number()});
  // `makeRoom` may have shrunk the box at an earlier placing and multiplies the scale that it
  // finds. Without a fresh start the box would become smaller each time.
  _box->setScale(1);
  _box->setPosition(0, 0);
  _places.position(*_box, _boxData, stageSize());
  makeRoom(*_box);
}

// Steps are made for upright screens. A wide one has a much smaller board and room beside it, but sometimes
// only for a smaller box.
void UINarrationManger::makeRoom(rt::DisplayObject& object) const {
  const rt::Point room = stageSize();
  if (room.x <= room.y) return;
  // What has to stay in view: the holes, or the whole board when there is no overlay.
  std::vector<rt::Rect> shown;
  if (const UIOverlay* overlay = _overlay.overlay()) {
    for (const OverlayHole& hole : overlay->holes()) shown.push_back(hole.place);
  } else if (_places.board().stage()) {
    shown.push_back(_places.board().bounds(nullptr));
  }
  // The cost of a place: the area of the object that is off the stage, plus the area by which it
  // covers what has to stay in view. A box 300 high that stands out by 50 on the right costs
  // 15000.
  const auto hidden = [&](rt::Point at) {
    const rt::Rect box{at.x, at.y, object.width(), object.height()};
    const rt::Rect seen = box.clippedTo({0, 0, room.x, room.y});
    double area = box.width * box.height - seen.width * seen.height;
    for (const rt::Rect& place : shown) {
      const rt::Rect part = place.clippedTo(box);
      area += part.width * part.height;
    }
    return area;
  };
  const rt::Point wanted{object.x(), object.y()};
  for (const double scale : {1.0, BESIDE_BOARD}) {
    object.setScale(object.scaleY() * scale);
    // A balloon's cross stands out of its box.
    const double right = room.x - object.width() - CROSS, bottom = room.y - object.height();
    // Of places with equal cost `min_element` takes the first, so their order is a preference. On
    // a stage of 1000 by 600 a box of 400 by 300 gets `right` 582 and `bottom` 300, and tries the
    // wanted place first. At 0.65 it measures 260 by 195, `right` is 722, `bottom` 405, and the
    // middle of the left side comes first.
    const rt::Point left{0, bottom / 2}, first = scale < 1 ? left : wanted;
    const rt::Point places[] = {first,      left,        {right, bottom / 2}, {0, 0},
                                {right, 0}, {0, bottom}, {right, bottom}};
    const rt::Point best = *std::ranges::min_element(places, {}, hidden);
    object.setPosition(best.x, best.y);
    // Less than one square point is as good as nothing. If the second round doesn't get there
    // either, the object keeps the smaller size at its cheapest place.
    if (hidden(best) < 1) return;
  }
}

void UINarrationManger::place(Element& element) {
  rt::Container& shown = *element.shown;
  element.seen = whereabouts(element.data);
  shown.setScale(1);
  shown.setPosition(0, 0);
  if (auto* arrow = dynamic_cast<UIArrow*>(&shown)) return placeArrow(*arrow, element.data);
  // The size of the box is taken unscaled, because positions inside are in the box's own points
  // and shrink along with it.
  _places.position(shown, element.data, element.isInBox ? _box->size() : stageSize());
  if (!element.isInBox) makeRoom(shown);
}

// As large as what it points at.
double UINarrationManger::arrowScale(const rt::Value& data) const {
  if (data["boardScale"] && _places.board().stage()) return _places.boardScale();
  // In a wide window popups and a level's tray are smaller, and the map isn't.
  const double low = LayoutUtils::lowStageScale();
  // The object is looked up only where the stage's low scale is below 1; elsewhere the arrow keeps
  // its full size. An object whose parents don't shrink it gets a full arrow as well.
  const rt::DisplayObject* object = low < 1 ? TutorialPlaces::find(data["position"].text()) : nullptr;
  return object && DisplayUtils::getRecursiveParentScale(*object).x < 1 ? low : 1;
}

// Beside an object, or in the middle between two, turned from the one to the other.
void UINarrationManger::placeArrow(UIArrow& arrow, const rt::Value& data) const {
  rt::Value own = data;
  // The map's stops grow with the stage. Beside them it is as large as ever, and only stands further off.
  const auto* stop = dynamic_cast<const LevelButton*>(TutorialPlaces::find(data["position"].text()));
  const double scale = stop ? 1 : arrowScale(data);
  arrow.setScale(scale);
  if (const double by = stop ? stop->parent()->matrixTo(nullptr).a : scale; by != 1) {
    // Offsets are scaled in a clone, since each placing starts from the command's own values;
    // scaled in place, they would shrink or grow again at every call. With a scale of 0.5 an
    // `offsetX` of -40 becomes -20.
    own = data.clone();
    for (const char* key : {"offsetX", "offsetY", "PoffsetX", "PoffsetY", "LoffsetX", "LoffsetY"})
      own.set(key, data[key].number() * by);
  }
  if (!own["from"] && !own["to"]) return _places.position(arrow, own, stageSize());
  const auto *from = TutorialPlaces::find(own["from"].text()), *to = TutorialPlaces::find(own["to"].text());
  // An end that turns up later adds a point to `whereabouts`, and `follow` then places the arrow.
  if (!from || !to) return;
  const rt::Point start = TutorialPlaces::placeOf(*from).centre(),
                  end = TutorialPlaces::placeOf(*to).centre();
  // With the pivot in the middle, the position below is that of the arrow's middle, and the arrow
  // turns about it.
  DisplayUtils::movePivotToCenter(arrow);
  const rt::Point place = (start + end) * 0.5 + TutorialPlaces::offset(own);
  arrow.setPosition(place.x, place.y);
  // Unturned, the arrow points to the right, which is angle 0. From 0, 0 to 0, 100 the angle is a
  // quarter turn, and it points down.
  arrow.setRotation(std::atan2(end.y - start.y, end.x - start.x));
}

}  // namespace match
