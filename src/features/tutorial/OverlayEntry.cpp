#include "features/tutorial/OverlayEntry.h"

#include <algorithm>
#include <cmath>

#include "features/Singleton.h"
#include "features/level/BoostSlot.h"
#include "features/map/LevelButton.h"
#include "ui/layout/LayoutUtils.h"

namespace match {
namespace {

using Shape = OverlayHole::Shape;
using Hole = std::optional<OverlayHole>;
using Entries = std::vector<OverlayEntry>;

// The green of a popup's large button.
constexpr std::string_view HOLE_BUTTON = "overlayHoleButton";

// What belongs to a type of overlay, by the names that it has in the layouts.
constexpr struct {
  std::string_view overlay, type, object;
  bool isClickable;
} OWN[] = {
    {"score_element", "image", "score_element_background", false},
    {"recipe_element", "around", "objectivesDisplay_instance_0", false},
    {"levelStartPopup", "image", HOLE_BUTTON, true},
    {"levelStartPopup", "friends", "high_score_instance", true},
    {"levelCompletePopup", "face", "_nextButton", true},
    {"levelCompletePopup", "friends", "high_score_instance", true},
    {"pregameBoosterFtueLevelStartPopup", "button", "generic_exit", true},
    {"pregameBoosterFtueLevelStartPopup", "image", HOLE_BUTTON, true},
    {"pregameBoosterFtueLevelStartPopup", "friends", "high_score_instance", true},
};

// What hangs on a cell's edge, by its name and its place beside the cell.
constexpr struct {
  std::string_view name;
  rt::Rect place;
} EDGES[] = {{"collector", {0, 60, GameSprite::CELL, 48}},
             {"portal_inlet", {0, GameSprite::CELL, GameSprite::CELL, 40}},
             {"portal_outlet", {0, -40, GameSprite::CELL, 40}}};

// What is locked can't be shown to anybody.
const BoostSlot* slotOf(const std::string& name) {
  const auto* slot = dynamic_cast<BoostSlot*>(TutorialPlaces::find(name));
  return slot && slot->isEnabled() ? slot : nullptr;
}

LevelButton* levelButton(const std::string& name, int level) {
  for (rt::DisplayObject* object : TutorialPlaces::findAll(name)) {
    auto* button = dynamic_cast<LevelButton*>(object->parent());
    if (button && button->levelDef().numericId == level) return button;
  }
  return nullptr;
}

// Only pictures lie between the stage's points.
Hole flat(Shape shape, const rt::Rect& place, bool isClickable, const rt::Weak<rt::DisplayObject>& target) {
  const auto whole = [](double value) { return std::trunc(value + std::copysign(1e-6, value)); };
  return OverlayHole{
      shape, {whole(place.x), whole(place.y), whole(place.width), whole(place.height)}, isClickable, target};
}

}  // namespace

Entries OverlayEntry::of(std::string_view kind, const rt::Value& command) {
  Entries entries;
  const auto& closed = command["not_clickable"].items();
  for (const rt::Value& object : command["objects"].items())
    entries.push_back(
        {std::string(kind), object.text(), std::find(closed.begin(), closed.end(), object) == closed.end()});
  return entries;
}

Entries OverlayEntry::added(const rt::Value& command) {
  const std::string& type = command["type"].text();
  if (type == "boosters") return of(type, command);
  if (type == "collector" || type == "portal") {
    Entries entries;
    for (const auto& edge : EDGES) {
      if (!edge.name.starts_with(type)) continue;
      for (rt::DisplayObject* object : TutorialPlaces::findAll(edge.name))
        entries.push_back({"edge", std::string(edge.name), false, {}, object});
    }
    return entries;
  }
  if (type == "settings")
    return {{"hole", type, true,
             rt::Value::object({{"position", "bottomRight"}, {"width", 100}, {"height", 100}})}};
  const bool isClickable = !command["not_clickable"];
  if (type == "rectangle") return {{"hole", type, isClickable, command.clone()}};
  if (type == "image" || type == "button" || type == "socialpanelbutton")
    return {{type, command["name"].text(), isClickable}};
  return {};
}

Entries OverlayEntry::ofOverlay(std::string_view overlayType) {
  Entries entries;
  for (const auto& row : OWN) {
    if (row.overlay == overlayType)
      entries.push_back({std::string(row.type), std::string(row.object), row.isClickable});
  }
  return entries;
}

rt::DisplayObject* OverlayEntry::find(int level) const {
  if (type == "map") return levelButton(object, level);
  if (type == "boosters") {
    const BoostSlot* slot = slotOf(object);
    return slot ? slot->find("_boostslot_image") : nullptr;
  }
  if (type == "socialpanelbutton")
    return Singleton::instance().questions().socialPanelTab(object).instance<rt::DisplayObject>();
  rt::DisplayObject* found = TutorialPlaces::find(object);
  if (type != "friends" && type != "face") return found;
  const auto* holder = dynamic_cast<rt::Container*>(found);
  if (!holder) return nullptr;
  return type == "face" ? holder->find(HOLE_BUTTON) : holder->child("generic_panel_highscore");
}

Hole OverlayEntry::hole(const TutorialPlaces& places, int level) {
  if (type == "tile") {
    const auto cell = places.cell(object);
    return cell ? flat(Shape::rectangle, *cell, isClickable, &places.board()) : Hole{};
  }
  if (type == "hole") {
    const auto shape = rt::make<rt::Quad>(data["width"].number(), data["height"].number());
    places.position(*shape, data, {LayoutUtils::stageWidth(), LayoutUtils::stageHeight()});
    return flat(Shape::rectangle, shape->bounds().grown(data["margin"].number()), isClickable, {});
  }
  if (type != "edge" && (!target || !TutorialPlaces::isSeen(*target))) target = find(level);
  if (!target) return {};
  if (type == "map") {
    const rt::Point start = target->matrixTo(nullptr).apply({0, 0});
    // The map is as wide as the stage, and its stops grow with it.
    const double size = 2 * std::trunc(target->parent()->matrixTo(nullptr).a * target->width() / 3.3);
    return flat(Shape::circle, {start.x, start.y, size, size}, isClickable, target);
  }
  if (type == "edge") {
    const auto* edge = std::ranges::find(EDGES, object, [](const auto& each) { return each.name; });
    return flat(Shape::rectangle, target->matrixTo(nullptr).bounds(edge->place), isClickable, target);
  }
  rt::Rect place = TutorialPlaces::placeOf(*target);
  if (place.isEmpty()) return {};
  // The goals stand below a word of their own.
  if (type == "around") place = {place.x - 5, place.y - 35, place.width + 25, place.height + 47.5};
  // Reaches over its neighbours, too.
  if (type == "developer")
    return flat(Shape::rectangle, {place.x - 5, place.y - 5, 2 * (place.width + 10), 2 * (place.height + 10)},
                isClickable, {});
  if (type == "boosters")
    place = {place.x - 0.05 * place.width, place.y - 0.05 * place.height, 1.1 * place.width,
             1.1 * place.height};
  const bool isPicture = type == "boosters" || type == "image" || type == "button" || type == "face";
  if (!isPicture) return flat(Shape::rectangle, place, isClickable, target);
  return OverlayHole{Shape::picture, place, isClickable, target};
}

}  // namespace match
