#pragma once

#include <map>

#include "features/tuning/PIDController.h"
#include "model/ColorRegulator.h"
#include "model/level/LevelDef.h"

namespace match {

// Keeps the player's way through a level near a wanted course: who is behind with the goals gets more pieces
// of their colours, who is ahead gets fewer, if the config lets it make anything harder. Where no goal asks
// for sweets of a colour, it works with the colours that the level has most of.
//
// It changes the colour table of the round that is played.
class VLRPIDController : public ColorRegulator {
 public:
  // On the app's bus after each step, with the row of colours that is in force: "id", and weights by colour.
  static constexpr std::string_view PID_CONTROLLER_CHANGE = "PID_CONTROLLER_CHANGE";

  // Without a record for the level it stays off.
  VLRPIDController(LevelDef& level, const PIDConfigVO& config, const std::optional<PIDLevelDef>& record);

  void calculate(Board& board) override;
  void reset(Board& board) override;

  const PIDLevelDef& pidLevelDef() const { return _record; }
  static rt::Value toValue(const ColorTable::Row& row);

 private:
  struct Course {
    PIDController controller;
    double limit;  // the answer at which the weight is at its highest
  };

  void setUp(LevelDef& level);
  void addCourse(MatchColor color);
  const ColorTable::Row* shift(Board& board);
  void shift(Board& board, ColorTable::Row& row, double designed, MatchColor color, double completion);

  const PIDConfigVO _config;
  PIDLevelDef _record;
  std::vector<ColorTable::Row> _savedRows, _topColors;
  std::map<MatchColor, Course> _courses;
  std::optional<BetaDistributionProgressionCurve> _curve;
  int _totalMoves = 0, _steps = 0;
  bool _hasColorGoal = false;
};

}  // namespace match
