#include "features/tuning/VLRPIDController.h"

#include <algorithm>
#include <cmath>

#include "model/Board.h"
#include "model/MatchManager.h"

namespace match {
namespace {

template <class Rows>
auto* rowOf(Rows& rows, std::string_view id) {
  const auto found = std::find_if(rows.begin(), rows.end(), [&](const auto& row) { return row.id == id; });
  return found == rows.end() ? nullptr : &*found;
}

}  // namespace

VLRPIDController::VLRPIDController(LevelDef& level, const PIDConfigVO& config,
                                   const std::optional<PIDLevelDef>& record)
    : _config(config), _totalMoves(level.limit + config.extraMoves) {
  enabled = record.has_value();
  if (!record) return;
  _record = *record;
  setUp(level);
}

void VLRPIDController::setUp(LevelDef& level) {
  if (const DTSVariables& tuned = level.dtsVariables; tuned.tuned) {
    _record.dt = _totalMoves > 0 ? 1.0 / _totalMoves : 0;
    _record.kp = tuned.pidKp;
    _record.alpha = tuned.pidBetaDistAlpha;
    _record.beta = tuned.pidBetaDistBeta;
    _record.targetCompletionFraction = tuned.pidTargetCompletionFraction;
    _record.roundCount = tuned.pidRoundCount;
    for (PIDObjectiveDef& objective : _record.objectives)
      objective.dt = _record.dt, objective.kp = _record.kp;
  }
  _savedRows = level.colorTable.table;
  _curve.emplace(_record.alpha, _record.beta);
  const rt::Value::List& goals = level.goals.items();
  _hasColorGoal = std::any_of(goals.begin(), goals.end(), [](const rt::Value& goal) {
    return goal["object_type"].text() == "match_object";
  });
  if (_hasColorGoal) {
    for (const rt::Value& goal : goals) addCourse(matchColor(goal["color"].text()));
    return;
  }
  level.setTopColors();
  _topColors = level.topColors();
  for (const ColorTable::Row& row : _topColors) {
    for (MatchColor color : MATCH_COLORS) {
      if (row.weights[color] > 0) addCourse(color);
    }
  }
}

void VLRPIDController::addCourse(MatchColor color) {
  const PIDObjectiveDef* objective = _record.getObjective(color);
  if (isMatchColor(color) && objective && objective->isComplete())
    _courses.insert_or_assign(color, Course{PIDController(*objective), objective->max});
}

void VLRPIDController::calculate(Board& board) {
  if (!enabled || ++_steps < _record.movesForCalculation) return;
  _steps = 0;
  const ColorTable::Row* row = shift(board);
  board.bus().dispatchEventWith(PID_CONTROLLER_CHANGE, false, row ? toValue(*row) : rt::Value());
}

const ColorTable::Row* VLRPIDController::shift(Board& board) {
  ColorTable& table = board.level()->colorTable;
  const ColorTable::Row* inForce = table.select(board.rules().progress());
  ColorTable::Row* row = inForce ? rowOf(table.table, inForce->id) : nullptr;
  const ColorTable::Row* saved = row ? rowOf(_savedRows, row->id) : nullptr;
  if (!saved) return nullptr;
  const auto done = [](const LevelRequirementDef& goal) {
    return goal.value > 0 ? static_cast<double>(goal.current) / goal.value : 1;
  };
  if (_hasColorGoal) {
    for (const rt::Ref<LevelRequirementDef>& goal : board.goals) {
      if (row->weights[goal->color] > 0)
        shift(board, *row, saved->weights[goal->color], goal->color, done(*goal));
    }
  } else if (const ColorTable::Row* top = rowOf(_topColors, row->id); top && !board.goals.empty()) {
    for (MatchColor color : MATCH_COLORS) {
      if (top->weights[color] > 0)
        shift(board, *row, saved->weights[color], color, done(*board.goals.front()));
    }
  }
  return row;
}

void VLRPIDController::shift(Board& board, ColorTable::Row& row, double designed, MatchColor color,
                             double completion) {
  const auto course = _courses.find(color);
  if (course == _courses.end()) return;
  const double wanted =
      _curve->evaluateMoves(board.rules().move(), _totalMoves) * _record.targetCompletionFraction;
  double answer = course->second.controller.calculate(wanted, completion);
  if (_config.helpOnly) answer = std::max(answer, 0.0);
  const double most = designed * _config.maxWeightPercentage;
  const double weight = designed + answer * (most - designed) / course->second.limit;
  if (std::isfinite(weight)) row.weights.set(color, weight);
}

void VLRPIDController::reset(Board& board) {
  if (board.level()) board.level()->colorTable.table = _savedRows;
}

rt::Value VLRPIDController::toValue(const ColorTable::Row& row) {
  rt::Value value = rt::Value::object({{"id", row.id}});
  for (MatchColor color : MATCH_COLORS) {
    if (row.weights[color] > 0) value.set(toText(color), row.weights[color]);
  }
  return value;
}

}  // namespace match
