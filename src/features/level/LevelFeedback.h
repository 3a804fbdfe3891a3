#pragma once

#include "model/Board.h"
#include "view/effect/ShuffleEffect.h"

namespace match {

// One cheer for a long chain when it has ended, the banner that opens the bonus of a won level, and what is
// seen while the board is shuffled. The words pass over the board and hold nobody up.
class LevelFeedback : public rt::Object {
 public:
  LevelFeedback(Board& board, ViewServices& services) : _board(board), _services(services) {}

  // A level is about to be played: chains are cheered again.
  void begin();
  // A text of the game, over everything, for a moment.
  static void say(std::string_view key, bool withConfetti = true);

 protected:
  void onCreated() override;

 private:
  void onBlockMatch(rt::Event& event);
  void onSettled();
  void onGlazeBurst();
  void showGlazeBurst();
  void callbackEndGameBonusStart();
  void onShuffling(const BoardEvent& event);

  Board& _board;
  ViewServices& _services;
  // Of the chain that runs.
  int _matches = 0;
  double _nextCheer = 0;
  rt::Ref<ShuffleEffect> _shuffleEffect;
};

}  // namespace match
