#include "editor/MapEditorController.h"

#include <algorithm>
#include <cmath>
#include <cstdlib>

#include "config/GameConfig.h"
#include "controller/gestures/ExtendedGestureRecognizer.h"
#include "controller/gestures/TapGestureRecognizer.h"
#include "runtime/stage/Touch.h"

namespace match {
namespace {

constexpr std::string_view BELT_TYPE = "conveyor_belt";

// Its numbers belong to the one cell that speaks for all that it covers.
bool isWrapped(std::string_view type) {
  return type == "button" || type == "gate";
}

}  // namespace

MapEditorController::MapEditorController(rt::Container& container)
    : _container(container), _gestures(rt::make<GestureManager>(container)) {
  _gestures->addGestureRecognizer(rt::make<TapGestureRecognizer>());
  _gestures->addGestureRecognizer(rt::make<ExtendedGestureRecognizer>());
  _gestures->on<&MapEditorController::onTap>(GestureEvent::TAP, *this);
  _gestures->on<&MapEditorController::onSwipe>(GestureEvent::SWIPE, *this);
  container.on<&MapEditorController::onTouch>("touch", *this);
}

// Cut toward zero, so that a finger that just misses the left or the lower rim still paints there.
MapEditorController::Cell MapEditorController::cellAt(rt::Point onStage) const {
  const rt::Point point = _container.globalToLocal(onStage);
  return {static_cast<int>(point.x / GameConfig::BLOCK_SIZE),
          static_cast<int>(_board->height() - point.y / GameConfig::BLOCK_SIZE)};
}

void MapEditorController::paint(Cell cell) {
  if (!_board->isOnBoard(cell.x, cell.y)) return;
  // A wall without a side is none.
  const bool isWall = editingType == "cuttingboard" || editingType == "color_wall";
  if (isWall && editingData.size() == 0) return;
  const rt::Value data =
      isWrapped(editingType) ? rt::Value::object({{"master", true}, {"data", editingData}}) : editingData;
  _board->setObject(editingType, cell.x, cell.y, editingColor, data, removingLayer);
}

// A quick finger passes over cells without a word.
void MapEditorController::paintTo(Cell cell) {
  const int steps = _last.x < 0 ? 0 : std::max(std::abs(cell.x - _last.x), std::abs(cell.y - _last.y));
  for (int i = 1; i < steps; ++i) {
    const double part = static_cast<double>(i) / steps;
    paint({static_cast<int>(std::lround(_last.x + part * (cell.x - _last.x))),
           static_cast<int>(std::lround(_last.y + part * (cell.y - _last.y)))});
  }
  paint(cell);
  _last = _board->isOnBoard(cell.x, cell.y) ? cell : Cell();
}

void MapEditorController::onTap(rt::Event& event) {
  // A belt that was drawn on the way has its direction already.
  if (editingType != BELT_TYPE || !_belt.isDrawn()) paint(cellAt(*GestureEvent::of(event).beginPoint));
  _belt.end();
  _last = {};
  if (updateOnChange) updateOnChange();
}

void MapEditorController::onSwipe(rt::Event& event) {
  const GestureEvent& gesture = GestureEvent::of(event);
  const Cell cell = cellAt(*gesture.beginPoint);
  if (editingType == BELT_TYPE)
    _belt.goTo(cell.x, cell.y);
  else
    paintTo(cell);
  if (gesture.endPoint) {
    _belt.end();
    _last = {};
  }
  if (updateOnChange) updateOnChange();
}

void MapEditorController::onTouch(rt::Event& event) {
  const rt::Touch* touch = rt::Touch::on(event, _container);
  if (!touch || !updateGridInfo) return;
  const Cell cell = cellAt(touch->position());
  updateGridInfo(cell.x, cell.y);
}

}  // namespace match
