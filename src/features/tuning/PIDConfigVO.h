#pragma once

#include <optional>

#include "app/Record.h"
#include "config/MatchColors.h"

namespace match {

// How the regulator treats one colour of a level. What isn't told is no number, and the colour is left alone.
struct PIDObjectiveDef {
  static std::span<const Field<PIDObjectiveDef>> fields();
  bool isComplete() const;

  MatchColor color = MatchColor::NONE;
  // The time step, and how strongly it answers to the gap, to the sum of all gaps, and to a change of it.
  double dt, kp, ki, kd;
  // The bounds of its answer; at the upper one the colour's weight is at its highest.
  double max, min;
};

// How the regulator treats a level.
struct PIDLevelDef {
  static std::span<const Field<PIDLevelDef>> fields();
  static PIDLevelDef from(const rt::Value& record);
  const PIDObjectiveDef* getObjective(MatchColor color) const;

  double dt = 0, kp = 0;
  double movesForCalculation = 1;
  // How much of the goals should be done at the end, and the shape of the way there.
  double targetCompletionFraction = 1, alpha = 0, beta = 0;
  double roundCount = 0;
  std::vector<PIDObjectiveDef> objectives;
};

// The config of the regulator that shifts colour weights while a level is played.
struct PIDConfigVO {
  static std::span<const Field<PIDConfigVO>> fields();
  static PIDConfigVO current();
  // A level has a record of its own, or the common one when it lies in one of the ranges, or none.
  std::optional<PIDLevelDef> getLevel(int level) const;

  bool enabled = false;
  // Never makes a level harder.
  bool helpOnly = false;
  int extraMoves = 5;
  double maxWeightPercentage = 1;
  rt::Value levelRanges, baseLevel, levels;
};

}  // namespace match
