#pragma once

#include <vector>

#include "model/Board.h"
#include "runtime/stage/Image.h"
#include "view/ViewServices.h"

namespace match {

// All sweets fly into a jar, which shakes them and lets them out again, each to its new cell. The turn waits
// for its end: then "shuffleAnimationComplete" goes out on the bus and on the board, whatever became of the
// sweets meanwhile. When the level is left before that, nobody is told.
class ShuffleEffect : public rt::Object {
 public:
  // The pieces must stand in their new cells by now.
  ShuffleEffect(ViewServices& services, Board& board);

  void start();

 protected:
  void onDispose() override;

 private:
  struct Sweet {
    rt::Ref<GameObject> piece;
    // The layer that its sprite was taken from.
    rt::Weak<rt::Container> home;
  };

  void at(double seconds, void (ShuffleEffect::*step)());
  void buildJar();
  void squash();
  void openLid();
  void closeLid();
  void flyIn();
  void shake();
  void flyOut();
  void leave();
  void end();
  void onBoardReset();

  void catchSweet(Sweet& sweet);
  void tumble(rt::DisplayObject& sprite);
  void throwSweet(Sweet& sweet);
  void land(Sweet& sweet);
  rt::Point restingPlace();

  ViewServices& _services;
  // None once the level has been left.
  rt::Weak<Board> _board;
  std::vector<Sweet> _shuffleObjects;
  // The sweets in the air, and the jar over them.
  rt::Ref<rt::Container> _scene, _jar, _inside;
  rt::Ref<rt::Image> _lid;
};

}  // namespace match
