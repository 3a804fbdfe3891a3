#pragma once

#include <map>
#include <string>
#include <vector>

#include "model/GameObject.h"
#include "model/IObjectiveManager.h"

namespace match {

class Board;

// Knows which tiles each button of a level sets off: those that carry the button's control id.
class ButtonManager : public IObjectiveManager {
 public:
  explicit ButtonManager(Board& board) : _board(board) {}
  void init() override;
  void reset() override { _tiles.clear(); }

  // Bottom row first; none for an id that no button has.
  const std::vector<rt::Ref<GameObject>>* getButtonTiles(const rt::Value& controlId) const;

 private:
  Board& _board;
  std::map<std::string, std::vector<rt::Ref<GameObject>>> _tiles;
};

}  // namespace match
