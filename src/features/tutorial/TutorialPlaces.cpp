/*
 * Finds where on the screen a tutorial's names, cells and position data lie. Lookups give nothing
 * for what isn't on the stage, and both cells and origins are measured with matrixTo(nullptr), so
 * they share one space. position builds on them to place an object, with keys that may differ by
 * how the screen is held.
 */
#include "features/tutorial/TutorialPlaces.h"

#include <cstdio>

#include "app/display/DisplayUtils.h"
#include "ui/UiKit.h"
#include "ui/layout/LayoutUtils.h"

namespace match {
namespace {

// The keys that go by the way the screen is held.
std::string turned(std::string_view key) {
  // "offsetX" becomes "LoffsetX" in landscape and "PoffsetX" otherwise.
  return (LayoutUtils::isLandscape() ? "L" : "P") + std::string(key);
}

struct Side {
  std::string_view name;
  double x, y;
};
constexpr Side SIDES[] = {{"topLeft", 0, 0},      {"topCenter", 0.5, 0},      {"topRight", 1, 0},
                          {"middleLeft", 0, 0.5}, {"middleCenter", 0.5, 0.5}, {"middleRight", 1, 0.5},
                          {"bottomLeft", 0, 1},   {"bottomCenter", 0.5, 1},   {"bottomRight", 1, 1}};

const Side* sideOf(std::string_view name) {
  for (const Side& side : SIDES) {
    if (side.name == name) return &side;
  }
  return nullptr;
}

}  // namespace

// One hidden parent is enough to hide an object, and a visible one that hangs on no stage isn't
// seen either.
bool TutorialPlaces::isSeen(const rt::DisplayObject& object) {
  for (const rt::DisplayObject* at = &object; at; at = at->parent()) {
    if (!at->isVisible()) return false;
  }
  return object.stage();
}

rt::DisplayObject* TutorialPlaces::find(std::string_view name) {
  if (name.empty()) return nullptr;
  const auto all = findAll(name);
  return all.empty() ? nullptr : all.front();
}

std::vector<rt::DisplayObject*> TutorialPlaces::findAll(std::string_view name) {
  auto all = DisplayUtils::findChildrenByName(*UiKit::instance().engine.stage, name);
  std::erase_if(all, [](const rt::DisplayObject* object) { return !isSeen(*object); });
  return all;
}

std::optional<rt::Rect> TutorialPlaces::cell(const std::string& key) const {
  const auto& floor = _game.board().tileSpritePos;
  const auto place = floor.find(key);
  if (place == floor.end() || !board().stage()) return {};
  return board().matrixTo(nullptr).bounds(
      {place->second.x, place->second.y, GameSprite::CELL, GameSprite::CELL});
}

std::optional<rt::Point> TutorialPlaces::originOf(const std::string& name) const {
  int x = 0, y = 0, read = 0;
  // %n stores how many characters were read and isn't counted in the result. "3_4" is read to its
  // end and is a cell; "3_4_a" has a rest and is looked up as a name.
  const bool isCell = std::sscanf(name.c_str(), "%d_%d%n", &x, &y, &read) == 2 && name[read] == '\0';
  const rt::DisplayObject* object = isCell ? GameSprite::of(_game.board().getObject(x, y)) : find(name);
  if (!object || !object->stage()) return {};
  return object->matrixTo(nullptr).apply({0, 0});
}

double TutorialPlaces::boardScale() const {
  return board().stage() ? DisplayUtils::getRecursiveParentScale(board()).x : 1;
}

rt::Point TutorialPlaces::offset(const rt::Value& data) {
  // The common offset and the turned one add up: 10 and 5 move the object by 15.
  return {data["offsetX"].number() + data[turned("offsetX")].number(),
          data["offsetY"].number() + data[turned("offsetY")].number()};
}

void TutorialPlaces::position(rt::DisplayObject& object, const rt::Value& data, rt::Point area) const {
  if (const double angle = data[turned("rotation")].number()) {
    DisplayUtils::movePivotToCenter(object);
    object.setRotation(angle * rt::degree);
  }
  const rt::Value& turnedTo = data["Lposition"];
  // Only landscape has a position of its own; without it "position" holds for both.
  const rt::Value& wanted = LayoutUtils::isLandscape() && turnedTo ? turnedTo : data["position"];
  // Of several the last one counts.
  const std::string name =
      wanted.isList() && wanted.size() > 0 ? wanted[wanted.size() - 1].text() : wanted.text();
  if (const Side* side = sideOf(name)) {
    // Sides are shares of the room left over: in an area 800 wide, an object of 200 goes to 300 at
    // the centre and 600 at the right. A name that is neither side nor place leaves the object
    // where it was, and the offset still applies.
    object.setPosition((area.x - object.width()) * side->x, (area.y - object.height()) * side->y);
  } else if (const auto origin = originOf(name)) {
    object.setPosition(origin->x, origin->y);
  }
  const rt::Point by = offset(data);
  object.setPosition(object.x() + by.x, object.y() + by.y);
  // Done last, so the sides are reckoned with the size from before. It multiplies the present
  // scale: a second call with 0.5 leaves a quarter.
  if (const rt::Value& factor = data[turned("scale")]) object.setScale(object.scaleY() * factor.number(1));
}

}  // namespace match
