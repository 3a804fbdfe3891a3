#include "features/tutorial/UIOverlayManger.h"

#include <algorithm>

#include "app/GameCommand.h"
#include "app/NotificationType.h"
#include "config/GameConfig.h"
#include "ui/UiKit.h"
#include "ui/layout/LayoutUtils.h"

namespace match {
namespace {

constexpr double DARKNESS = 0.65, FADE = 0.2;
// The map's lessons come when the fair is seen for the first time: dusk falls slowly there.
constexpr double NIGHTFALL = 2.2;
// They only hold touches.
constexpr std::string_view CLEAR_TYPES[] = {"invisible", "levelCompletePopup", "levelStartPopup",
                                            "pregameBoosterFtueLevelStartPopup"};

rt::Rect wholeStage() {
  return {0, 0, LayoutUtils::stageWidth(), LayoutUtils::stageHeight()};
}

}  // namespace

void UIOverlayManger::onCreated() {
  rt::Object::onCreated();
  GameCommandDispatcher& commands = GameCommandDispatcher::instance();
  commands.on<&UIOverlayManger::onShowOverlay>("showOverlay", *this);
  commands.on<&UIOverlayManger::onAddHole>("addHole", *this);
  commands.on<&UIOverlayManger::onHideOverlay>("hideOverlay", *this);
  UiKit::instance().bus.on<&UIOverlayManger::onScreenInvalidated>(NotificationType::SCREEN_INVALIDATED,
                                                                  *this);
}

void UIOverlayManger::onDispose() {
  reset();
  while (!_general.empty()) removeGeneralOverlay(std::string(_general.begin()->first));
  rt::Object::onDispose();
}

// ---- What steps say

void UIOverlayManger::onShowOverlay(rt::Event& event) {
  const rt::Value& command = GameCommandEvent::paramOf(event);
  _type = command["type"].text();
  _level = command["level"].integer();
  _areaName = command["area"].text();
  const std::string& forced = command["force_type"].text();
  const std::string& kind = forced.empty() ? _type : forced;
  if (kind == BOARD) add(OverlayEntry::of("tile", command));
  if (kind == "boosters" || kind == "map") add(OverlayEntry::of(kind, command));
  if (kind != "map") _places.setHints(false);
  invalidate();
}

// Seen with the next overlay, so that a step can name all its holes first.
void UIOverlayManger::onAddHole(rt::Event& event) {
  add(OverlayEntry::added(GameCommandEvent::paramOf(event)));
}

void UIOverlayManger::onHideOverlay() {
  if (_overlay) _places.setHints(true);
  reset();
}

void UIOverlayManger::add(std::vector<OverlayEntry> entries) {
  std::move(entries.begin(), entries.end(), std::back_inserter(_entries));
}

// ---- What is seen

std::vector<OverlayHole> UIOverlayManger::holes() {
  std::vector<OverlayHole> holes;
  _missing.clear();
  for (OverlayEntry& entry : _shown) {
    if (const auto hole = entry.hole(_places, _level)) {
      holes.push_back(*hole);
    } else if (entry.isClickable && !entry.isOptional() && _missing.empty()) {
      _missing = entry.object;
    }
  }
  return holes;
}

rt::Rect UIOverlayManger::area() const {
  const rt::DisplayObject* object = TutorialPlaces::find(_areaName);
  return object ? TutorialPlaces::placeOf(*object) : wholeStage();
}

void UIOverlayManger::invalidate() {
  const double seen = _overlay ? _overlay->alpha() : 0;
  removeOverlay();
  _shown = _entries;
  const auto own = OverlayEntry::ofOverlay(_type);
  _shown.insert(_shown.end(), own.begin(), own.end());
  const auto isOnMap = [](const OverlayEntry& entry) { return entry.type == "map"; };
  if (GameConfig::CHEAT_MODE && std::any_of(_entries.begin(), _entries.end(), isOnMap))
    _shown.push_back({"developer", "dev_cfg_button"});
  const bool isClear =
      std::find(std::begin(CLEAR_TYPES), std::end(CLEAR_TYPES), _type) != std::end(CLEAR_TYPES);
  _overlay = rt::make<UIOverlay>(area(), isClear ? 0 : DARKNESS, holes());
  UiKit::stage().addChild(_overlay);
  _overlay->setAlpha(seen);
  const double time = _type == "map" ? NIGHTFALL : FADE;
  UiKit::tweens().tween(*_overlay, time).to("alpha", 1).ease(rt::Ease::sineInOut);
}

void UIOverlayManger::follow() {
  if (_overlay) _overlay->update(area(), holes());
  for (const auto& [name, overlay] : _general)
    overlay->setOwnSize(LayoutUtils::stageWidth(), LayoutUtils::stageHeight());
}

void UIOverlayManger::onScreenInvalidated() {
  if (_overlay) invalidate();
  for (const auto& [name, overlay] : _general) UiKit::stage().addChild(overlay);
}

void UIOverlayManger::removeOverlay() {
  if (_overlay) std::exchange(_overlay, nullptr)->removeFromParent(true);
}

void UIOverlayManger::reset() {
  removeOverlay();
  _entries.clear();
  _shown.clear();
  _missing.clear();
  _type.clear();
  _areaName.clear();
  _level = 0;
}

// ---- What may be moved

std::vector<std::string> UIOverlayManger::openCells() const {
  std::vector<std::string> cells;
  if (_type != BOARD) return cells;
  for (const OverlayEntry& entry : _entries) {
    if (entry.type == "tile" && entry.isClickable) cells.push_back(entry.object);
  }
  return cells;
}

bool UIOverlayManger::canSwipeObjects(const GameObject& first, const GameObject& second) const {
  if (_type != BOARD) return true;
  const std::vector<std::string> cells = openCells();
  const auto isOpen = [&](const GameObject& piece) {
    const std::string key = LevelDef::cellKey(piece.xGrid(), piece.yGrid());
    return std::find(cells.begin(), cells.end(), key) != cells.end();
  };
  return isOpen(first) && isOpen(second);
}

// ---- Overlays of others

void UIOverlayManger::addGeneralOverlay(const std::string& name, uint32_t color, double alpha) {
  if (_general.count(name) > 0) return;
  const auto overlay = rt::make<rt::Quad>(LayoutUtils::stageWidth(), LayoutUtils::stageHeight(), color);
  overlay->setAlpha(alpha);
  overlay->setName(name);
  UiKit::stage().addChild(overlay);
  _general.emplace(name, overlay);
}

void UIOverlayManger::removeGeneralOverlay(const std::string& name) {
  const auto known = _general.find(name);
  if (known == _general.end()) return;
  known->second->removeFromParent(true);
  _general.erase(known);
}

}  // namespace match
