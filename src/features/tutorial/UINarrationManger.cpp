#include "features/tutorial/UINarrationManger.h"

#include <algorithm>
#include <cmath>

#include "app/GameCommand.h"
#include "app/NotificationType.h"
#include "app/device/PlatformUtil.h"
#include "features/tutorial/CharacterPanel.h"
#include "features/tutorial/UIBalloon.h"
#include "features/tutorial/UIButton.h"
#include "ui/UiKit.h"
#include "ui/layout/LayoutUtils.h"

namespace match {
namespace {

constexpr double GAP = 14;

rt::Point stageSize() {
  return {LayoutUtils::stageWidth(), LayoutUtils::stageHeight()};
}

// Buttons that breathe count as being at rest.
bool isSame(const std::vector<rt::Point>& one, const std::vector<rt::Point>& other) {
  constexpr double REST = 4;
  return std::equal(one.begin(), one.end(), other.begin(), other.end(),
                    [](rt::Point a, rt::Point b) { return (a - b).length() < REST; });
}

}  // namespace

// As large as the command says, whatever moves in it. Only its buttons take touches.
class UINarrationManger::Box : public rt::Container {
 public:
  Box() { setName("tutorial_container"); }
  void setSize(rt::Point size) { _size = size; }
  rt::Point size() const { return _size; }
  double width() const override { return _size.x * scaleX(); }
  double height() const override { return _size.y * scaleY(); }
  rt::DisplayObject* hitTest(rt::Point point, bool forTouch) override {
    rt::DisplayObject* hit = rt::Container::hitTest(point, forTouch);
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
  return std::any_of(_elements.begin(), _elements.end(), [](const Element& element) {
    if (const auto* balloon = dynamic_cast<UIBalloon*>(element.shown.get())) return balloon->canBeSkipped();
    return element.shown && !dynamic_cast<UIArrow*>(element.shown.get());
  });
}

// ---- Where everything is

void UINarrationManger::invalidate() {
  _box->removeFromParent();
  if (_boxData) {
    placeBox();
    UiKit::stage().addChild(_box);
  }
  for (Element& element : _elements) {
    if (element.shown) element.shown->removeFromParent(true);
    element.shown = element.make(element.data);
    place(element);
    (element.isInBox ? static_cast<rt::Container&>(*_box) : UiKit::stage()).addChild(element.shown);
  }
}

void UINarrationManger::follow() {
  if (_boxData && !isSame(_boxSeen, whereabouts(_boxData))) placeBox();
  for (Element& element : _elements) {
    if (element.shown && !isSame(element.seen, whereabouts(element.data))) place(element);
  }
}

std::optional<rt::Rect> UINarrationManger::placeOf(const rt::Value& name) const {
  const UIOverlay* overlay = _overlay.overlay();
  if (name.text() != "hole" || !overlay) return _places.placeOf(name.text());
  for (const OverlayHole& hole : overlay->holes()) {
    if (hole.isClickable) return hole.place;
  }
  return {};
}

std::vector<rt::Point> UINarrationManger::whereabouts(const rt::Value& data) const {
  std::vector<rt::Point> all{stageSize()};
  for (const char* key : {"position", "from", "to"}) {
    if (const auto place = placeOf(data[key])) all.push_back(place->centre());
  }
  return all;
}

void UINarrationManger::placeBox() {
  _boxSeen = whereabouts(_boxData);
  _box->setSize({_boxData["width"].number(), _boxData["height"].number()});
  _box->setScale(1);
  _box->setPosition(0, 0);
  _places.position(*_box, _boxData, stageSize());
  keepClear(*_box);
}

void UINarrationManger::place(Element& element) {
  rt::Container& shown = *element.shown;
  element.seen = whereabouts(element.data);
  shown.setScale(1);
  shown.setPosition(0, 0);
  if (auto* arrow = dynamic_cast<UIArrow*>(&shown)) return placeArrow(*arrow, element.data);
  _places.position(shown, element.data, element.isInBox ? _box->size() : stageSize());
  if (!element.isInBox) keepClear(shown);
}

// Its finger lies on the middle of what it points at. Unless it is told how to turn, it comes from the other
// side at the stage's edges.
void UINarrationManger::placeArrow(UIArrow& arrow, const rt::Value& data) const {
  const double onBoard = data["boardScale"] ? _places.boardScale() : 1;
  const double scale = onBoard * TutorialPlaces::scale(data), angle = TutorialPlaces::rotation(data);
  const rt::Point by = TutorialPlaces::offset(data) * onBoard, room = stageSize();
  const auto from = placeOf(data["from"]), to = placeOf(data["to"]), target = placeOf(data["position"]);
  const bool isWay = from && to;
  if (!target && !isWay) return _places.position(arrow, data, room);
  const rt::Point tip = (isWay ? *from : *target).centre() + by;
  const double reach = angle == 0 ? UIArrow::REACH * scale : 0;
  arrow.setPosition(tip.x, tip.y);
  arrow.setScaleX(tip.x + reach > room.x ? -scale : scale);
  arrow.setScaleY(tip.y + reach > room.y ? -scale : scale);
  if (!isWay) return arrow.setRotation(angle);
  const rt::Point way = to->centre() - from->centre();
  arrow.drag({way.x / arrow.scaleX(), way.y / arrow.scaleY()});
}

void UINarrationManger::keepClear(rt::DisplayObject& object) const {
  const double width = object.width(), height = object.height();
  const rt::Point room = stageSize();
  const double top = PlatformUtil::safeAreaInset.top / LayoutUtils::contentScaleFactor();
  const double bottom = std::max(top, room.y - height), wanted = std::clamp(object.y(), top, bottom);
  const double x = std::clamp(object.x(), 0.0, std::max(0.0, room.x - width));

  std::vector<OverlayHole> holes;
  if (const UIOverlay* overlay = _overlay.overlay()) holes = overlay->holes();
  std::vector<double> heights{wanted, top, bottom};
  for (const OverlayHole& hole : holes)
    heights.insert(heights.end(), {hole.place.y - GAP - height, hole.place.bottom() + GAP});
  std::erase_if(heights, [&](double y) { return y < top || y > bottom; });
  // Where it can't be clear of all holes, it hides as little of them as possible.
  const auto hidden = [&](double y) {
    double area = 0;
    for (const OverlayHole& hole : holes) {
      const rt::Rect part = hole.place.grown(GAP - 1).clippedTo({x, y, width, height});
      area += part.isEmpty() ? 0 : part.width * part.height;
    }
    return area;
  };
  const double best = *std::min_element(heights.begin(), heights.end(), [&](double one, double other) {
    return std::pair(hidden(one), std::abs(one - wanted)) <
           std::pair(hidden(other), std::abs(other - wanted));
  });
  object.setPosition(x, best);
}

}  // namespace match
