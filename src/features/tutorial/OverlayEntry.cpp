#include "features/tutorial/OverlayEntry.h"

#include <algorithm>

#include "features/Singleton.h"
#include "features/level/BoostSlot.h"
#include "features/map/LevelButton.h"
#include "ui/layout/LayoutUtils.h"

namespace match {
namespace {

using Shape = OverlayHole::Shape;
using Hole = std::optional<OverlayHole>;
using Entries = std::vector<OverlayEntry>;

// What belongs to a type of overlay, by the names that it has in the layouts.
constexpr struct {
  std::string_view overlay, type, object;
  bool isClickable;
} OWN[] = {
    {"score_element", "image", "score_element_background", false},
    {"recipe_element", "around", "objectivesDisplay_instance_0", false},
    {"levelStartPopup", "button", "_playButton", true},
    {"levelStartPopup", "friends", "high_score_instance", true},
    {"levelCompletePopup", "button", "_nextButton", true},
    {"levelCompletePopup", "friends", "high_score_instance", true},
    {"pregameBoosterFtueLevelStartPopup", "button", "generic_exit", true},
    {"pregameBoosterFtueLevelStartPopup", "button", "_playButton", true},
    {"pregameBoosterFtueLevelStartPopup", "friends", "high_score_instance", true},
};

// By its own name or that of its booster. What is locked can't be shown to anybody, though it may have the
// same name.
const BoostSlot* slotOf(const std::string& name) {
  const auto isMeant = [&](const BoostSlot* slot) {
    return slot && slot->isEnabled() && (slot->name() == name || slot->boost() == name);
  };
  const auto among = [&](const std::string& slots) -> const BoostSlot* {
    for (rt::DisplayObject* object : TutorialPlaces::findAll(slots))
      if (const auto* slot = dynamic_cast<BoostSlot*>(object); isMeant(slot)) return slot;
    return nullptr;
  };
  if (const BoostSlot* slot = among(name)) return slot;
  constexpr int SLOTS = 5;
  for (const char* row : {"popup_boostSlot_instance_", "boostSlot_instance_"}) {
    for (int i = 0; i < SLOTS; ++i)
      if (const BoostSlot* slot = among(rt::join(row, i))) return slot;
  }
  return nullptr;
}

rt::DisplayObject* levelButton(const std::string& name, int level) {
  for (rt::DisplayObject* object : TutorialPlaces::findAll(name)) {
    const auto* button = dynamic_cast<LevelButton*>(object->parent());
    if (button && button->levelDef().numericId == level) return object;
  }
  return nullptr;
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
    for (const char* name : {"collector", "portal_inlet", "portal_outlet"}) {
      if (!std::string_view(name).starts_with(type)) continue;
      for (rt::DisplayObject* object : TutorialPlaces::findAll(name))
        entries.push_back({"sprite", name, false, {}, object});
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
  if (type != "friends") return found;
  const auto* panel = dynamic_cast<rt::Container*>(found);
  return panel ? panel->child("generic_panel_highscore") : nullptr;
}

Hole OverlayEntry::hole(const TutorialPlaces& places, int level) {
  if (type == "tile") {
    const auto cell = places.cell(object);
    return cell ? OverlayHole{Shape::rectangle, *cell, isClickable, &places.board()} : Hole{};
  }
  if (type == "hole") {
    const auto shape = rt::make<rt::Quad>(data["width"].number(), data["height"].number());
    places.position(*shape, data, {LayoutUtils::stageWidth(), LayoutUtils::stageHeight()});
    return OverlayHole{Shape::rectangle, shape->bounds().grown(data["margin"].number()), isClickable, {}};
  }
  if (type != "sprite" && (!target || !TutorialPlaces::isSeen(*target))) target = find(level);
  if (!target) return {};
  const rt::Rect place = TutorialPlaces::placeOf(*target);
  if (place.isEmpty()) return {};
  const rt::Point centre = place.centre();
  const auto around = [&](double width, double height) {
    return rt::Rect{centre.x - width / 2, centre.y - height / 2, width, height};
  };
  if (type == "map") {
    // The companion stands on it, and the next levels aren't far.
    const double face = std::max(place.width, place.height), size = face * 1.8;
    return OverlayHole{Shape::circle, around(size, size), isClickable, target, (size - face) / 2};
  }
  if (type == "boosters")
    return OverlayHole{Shape::picture, around(place.width * 1.1, place.height * 1.1), isClickable, target};
  if (type == "image" || type == "button") return OverlayHole{Shape::picture, place, isClickable, target};
  // The goals stand below a word of their own.
  if (type == "around")
    return OverlayHole{Shape::rectangle,
                       {place.x - 12, place.y - 34, place.width + 24, place.height + 44},
                       isClickable,
                       target};
  return OverlayHole{Shape::rectangle, place.grown(type == "sprite" ? 0 : 8), isClickable, target};
}

}  // namespace match
