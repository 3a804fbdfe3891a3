#pragma once

#include <vector>

#include "model/Board.h"
#include "view/ViewServices.h"

namespace match {

// All sweets fly into a jar, which shakes them and lets them out again, each to its new cell. The turn waits
// for its end: then "shuffleAnimationComplete" goes out on the bus and on the board.
class ShuffleEffect : public rt::Object {
 public:
  ShuffleEffect(ViewServices& services, Board& board);

  void start();

 protected:
  void onDispose() override;

 private:
  ViewServices& _services;
  rt::Weak<Board> _board;
  std::vector<rt::Ref<GameObject>> _shuffleObjects;
};

}  // namespace match
