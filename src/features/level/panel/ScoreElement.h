#pragma once

#include "features/level/panel/LevelPanel.h"
#include "features/level/panel/ScoreMeter.h"
#include "ui/text/VSTextField.h"

namespace match {

// The panel of a game for points: the level's friend stands under the score meter.
//
// Others find its parts on the stage by the names of the layout: flights of moves go to
// "score_element_limit".
class ScoreElement : public LevelPanel {
 public:
  explicit ScoreElement(Board& board);
  static const rt::Class& type();
  const rt::Class& classInfo() const override { return type(); }

  void update() override;
  // The score as it shows now; it runs after the real one.
  double lastScore() const { return _lastScore; }
  void setLastScore(double score);

 private:
  void initBackground();
  void initDoileSection();
  void initScoreSection();
  void initLimitSection();
  int meterValue() const;
  void updateScoreSection();

  rt::Ref<ScoreMeter> _meter;
  double _lastScore = 0;
  int _score = 0;
  rt::Ref<VSTextField> _scoreText, _levelText;
};

}  // namespace match
