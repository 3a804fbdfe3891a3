#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "features/level/panel/CharacterPoses.h"
#include "features/level/panel/ObjectivesDisplay.h"
#include "model/Board.h"
#include "runtime/motion/Timeline.h"
#include "runtime/text/TextField.h"
#include "ui/BaseUiElement.h"

namespace match {

// What every panel above the board has: the level's friend, what is still to be done and the moves that are
// left. The screen makes a new one whenever it is laid out, and calls `update` when something has changed; in
// between it costs nothing.
class LevelPanel : public BaseUiElement {
 public:
  // That of points, or of stars for few attempts.
  static rt::Ref<LevelPanel> create(Board& board);
  static const rt::Class& type();
  const rt::Class& classInfo() const override { return type(); }

  virtual void update();
  rt::TextField* limitText() const { return _limitText.get(); }
  // Moves that count already, but are still on their way to the panel.
  int limitOffset = 0;
  RecipeObjective* getObjectiveByTarget(std::string_view target) const;
  RecipeObjective* getObjective(const LevelRequirementDef& goal) const;

  // Who plays makes levels, or tests them.
  static bool isDeveloper();
  // Another attempt or another level: the friend begins in its first pose.
  static void reset() { _characterPhase = -1; }

 protected:
  explicit LevelPanel(Board& board);
  // It is built: from now on it hears the board and the player.
  void begin();

  // ## The parts. The first two lie in the container, at their places in the layout of the panel.
  void addCharacter(rt::Container& container);
  void addObjectives(rt::Container& container);
  void setLimitTexts(rt::Ref<rt::TextField> text, rt::Ref<rt::TextField> overlay);
  // An order, or a goal where something has to go.
  std::string objectivesTitle() const;
  // A touch on it wins the level, for those who make it.
  void addCheat(rt::DisplayObject& button);

  Board& _gameBoard;
  const bool _isFiesta;

 private:
  void updateLimitSection();
  void pulseMoves(bool isOn);
  void onThresholdPassed(const BoardEvent& event);
  void onTouchCheat(rt::Event& event);
  void onTouch();
  void restWhenIdle();

  static inline int _characterPhase = -1;

  rt::Ref<CharacterPoses> _character;
  rt::Ref<ObjectivesDisplay> _objectivesDisplay_instance_0;
  rt::Ref<rt::TextField> _limitText, _limitTextOverlay;
  std::vector<rt::Ref<rt::Timeline>> _pulses;
  double _touchTime;
  bool _isResting = false;
};

}  // namespace match
