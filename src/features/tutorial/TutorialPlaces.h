#pragma once

#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "controller/GameController.h"
#include "runtime/core/Value.h"

namespace match {

// Finds what tutorials talk about, wherever it lies on the stage, and puts things beside it. All places are
// in points of the stage.
class TutorialPlaces {
 public:
  explicit TutorialPlaces(const GameController& game) : _game(game) {}

  static bool isSeen(const rt::DisplayObject& object);
  // The first one of that name that is seen, as the stage draws them.
  static rt::DisplayObject* find(std::string_view name);
  static std::vector<rt::DisplayObject*> findAll(std::string_view name);
  static rt::Rect placeOf(const rt::DisplayObject& object) { return object.bounds(nullptr); }
  rt::Container& board() const { return _game.view().container(); }
  // A cell of the board, "3_0", counted from the lower left; none where it has no floor.
  std::optional<rt::Rect> cell(const std::string& key) const;
  // Where an object begins, or the piece in a cell.
  std::optional<rt::Point> originOf(const std::string& name) const;
  // How large the board is shown; 1 without one.
  double boardScale() const;
  // Whether the board shows a move to players who wait.
  void setHints(bool areOn) const { _game.board().hintEnabled = areOn; }

  // By the keys of a command: `position` is a corner or side of the area, such as "bottomCenter", or the
  // origin of an object or of the piece in a cell; `offsetX` and `offsetY` move it on. `Protation` turns the
  // object about its middle, `Pscale` enlarges it. L instead of P counts on wide screens only.
  void position(rt::DisplayObject& object, const rt::Value& data, rt::Point area) const;
  // By the offsets alone.
  static rt::Point offset(const rt::Value& data);

 private:
  const GameController& _game;
};

}  // namespace match
