#pragma once

#include "model/Board.h"
#include "runtime/stage/Image.h"
#include "view/ViewServices.h"

namespace match {

// Play for those who tap rather than swipe: the first tap highlights a piece, a tap beside it swaps the two.
// Whatever moves on the board takes the highlight away.
class ClickSelectorController : public rt::Object {
 public:
  ClickSelectorController(ViewServices& services, Board& board, rt::Container& container);

  void select(GameObject& object);
  void reset();

 protected:
  void onDispose() override;

 private:
  void highlight(const GameObject& object);
  void refreshPiece();

  ViewServices& _services;
  Board& _board;
  rt::Container& _container;
  rt::Weak<GameObject> _selected;
  rt::Ref<rt::Image> _highlight;
};

}  // namespace match
