#pragma once

#include "features/level/panel/LevelPanel.h"
#include "ui/builder/UIBuilder.h"

namespace match {

// The panel of a game without points: on the sill of the stall lie the stars that a win of this attempt
// brings. Whoever runs out of moves sees a bull take one, and has it back when they buy more.
class InGameGUIElement : public LevelPanel {
 public:
  explicit InGameGUIElement(Board& board);
  static const rt::Class& type();
  const rt::Class& classInfo() const override { return type(); }

  // A star is lost with this attempt.
  bool hasStarToLose() const;
  void playBullAnimation();

 private:
  void initBackground();
  void initStars();
  void playPlusMovesAnimation();

  rt::Ref<rt::Container> _bg, _character, _goals, _won, _plusMoves;
  rt::Ref<rt::TextField> _moves, _movesOverlay, _level, _goalsTitle;
  rt::Ref<rt::DisplayObject> _bull;
  // Settled when the attempt began.
  int _stars = 3;
};

}  // namespace match
