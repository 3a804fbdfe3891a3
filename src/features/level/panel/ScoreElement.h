#pragma once

#include <string_view>
#include <vector>

#include "features/level/panel/CharacterPoses.h"
#include "features/level/panel/ObjectivesDisplay.h"
#include "features/level/panel/ScoreMeter.h"
#include "model/Board.h"
#include "ui/BaseUiElement.h"
#include "ui/text/VSTextField.h"

namespace match {

// The panel above the board: the level's friend under the score meter, the score, what is still to be done
// and the moves that are left. The screen makes a new one whenever it is laid out, and calls `update` when
// something has changed; in between it costs nothing.
//
// Others find its parts on the stage by the names of the layout: flights of moves go to
// "score_element_limit".
class ScoreElement : public BaseUiElement {
 public:
  explicit ScoreElement(Board& board);
  static const rt::Class& type();
  const rt::Class& classInfo() const override { return type(); }

  void update();
  // The score as it shows now; it runs after the real one.
  double lastScore() const { return _lastScore; }
  void setLastScore(double score);
  VSTextField* limitText() const { return _limitText.get(); }
  // Moves that count already, but are still on their way to the panel.
  int limitOffset = 0;
  RecipeObjective* getObjectiveByTarget(std::string_view target) const;

  // Another attempt or another level: the friend begins in its first pose.
  static void reset() { _characterPhase = -1; }

 private:
  void initBackground();
  void initDoileSection();
  void initScoreSection();
  void initLimitSection();
  void initObjectivesSection();
  static bool isDeveloper();
  int meterValue() const;
  void updateScoreSection();
  void updateLimitSection();
  void pulseMoves(bool isOn);
  void onThresholdPassed(const BoardEvent& event);
  void onTouchCheat(rt::Event& event);
  void onTouch();
  void restWhenIdle();

  static inline int _characterPhase = -1;

  Board& _gameBoard;
  const bool _isFiesta;
  rt::Ref<ScoreMeter> _meter;
  rt::Ref<CharacterPoses> _character;
  double _touchTime;
  bool _isResting = false;
  double _lastScore = 0;
  int _score = 0;
  rt::Ref<VSTextField> _scoreText, _limitText, _limitTextOverlay, _levelText;
  std::vector<rt::Ref<rt::Timeline>> _pulses;
  rt::Ref<ObjectivesDisplay> _objectivesDisplay_instance_0;
};

}  // namespace match
