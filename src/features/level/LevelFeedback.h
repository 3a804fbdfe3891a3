#pragma once

#include "model/Board.h"
#include "ui/popup/TextSlider.h"
#include "view/effect/ShuffleEffect.h"

namespace match {

// Cheers for a long chain while it runs, the banner that opens the bonus of a won level, and what is seen
// while the board is shuffled. The words pass over the board and hold nobody up.
class LevelFeedback : public rt::Object {
 public:
  LevelFeedback(Board& board, ViewServices& services) : _board(board), _services(services) {}

  // A level is about to be played: chains are cheered again.
  void begin();

 protected:
  void onCreated() override;

 private:
  void onBlockMatch(rt::Event& event);
  void onGlazeBurst();
  void showGlazeBurst();
  void callbackEndGameBonusStart();
  void onShuffling(const BoardEvent& event);
  static void sayNoMatches();

  Board& _board;
  ViewServices& _services;
  rt::Weak<TextSlider> _cheer;
  rt::Ref<ShuffleEffect> _shuffleEffect;
};

}  // namespace match
