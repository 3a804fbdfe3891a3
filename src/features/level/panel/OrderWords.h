#pragma once

#include <string>

#include "model/Board.h"

namespace match {

// Says what a level asks for where a picture and a number aren't enough.
struct OrderWords {
  // One line, or "" where the goals speak for themselves.
  static std::string of(const std::vector<rt::Ref<LevelRequirementDef>>& goals);
  // The text for everybody else. A level with several goals asks for an order, whatever the first of them is.
  static std::string commonKey(const LevelDef* level);
  // Most of it is done.
  static bool isNearlyDone(const Board& board);
};

}  // namespace match
