#pragma once

#include <string>
#include <string_view>

#include "controller/gestures/GestureManager.h"
#include "model/Board.h"
#include "model/GameObject.h"
#include "runtime/core/EventDispatcher.h"
#include "view/ViewServices.h"

namespace match {

// A booster that the player has taken in hand, for one use. It sends "complete" once it has done its work,
// and "cancel" when there is nothing that it could do; its manager ends it then. Only what is complete costs
// the player one.
//
// Each is a small class in a file of its own and a row in BoosterManager.cpp. What it does to the board goes
// by the board's own time, so that effects are free to look as they like.
class AbstractBooster : public rt::EventDispatcher {
 public:
  static constexpr std::string_view COMPLETE = "complete", CANCEL = "cancel";

  struct Tools {
    ViewServices& services;
    Board& board;
    GestureManager& gestures;
  };
  AbstractBooster(const Tools& tools, std::string_view id)
      : type(id), _services(tools.services), _board(tools.board), _gestures(tools.gestures) {}

  // Once, as soon as it's there. Those that wait for the player's finger do nothing yet.
  virtual void execute() {}
  // Whatever the finger has done so far counts.
  virtual void forceComplete() {}

  const std::string type;
  // It does its work, and can't be put back any more.
  bool activated = false;

 protected:
  void onCreated() override;

  void complete() { tell(COMPLETE); }
  void cancel() { tell(CANCEL); }
  void later(double seconds, std::function<void()> call);
  GameObject* pieceIn(const GameObject& cell) const { return _board.getObject(cell.xGrid(), cell.yGrid()); }

  ViewServices& _services;
  Board& _board;
  GestureManager& _gestures;

 private:
  void tell(std::string_view how);
};

// BOARD_BOOSTER(WhipBooster) beside the class defines makeWhipBooster, all that others need of it.
using BoosterMaker = rt::Ref<AbstractBooster>(const AbstractBooster::Tools& tools, std::string_view id);
#define BOARD_BOOSTER(Booster)                                                                       \
  rt::Ref<AbstractBooster> make##Booster(const AbstractBooster::Tools& tools, std::string_view id) { \
    return rt::make<Booster>(tools, id);                                                             \
  }

}  // namespace match
