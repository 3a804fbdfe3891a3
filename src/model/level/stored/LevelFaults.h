#pragma once

#include <string>

#include "runtime/core/Value.h"

namespace match {

// Cells are known by one digit each way, and nobody plays a level of a thousand moves: other numbers come
// from files that went wrong.
inline constexpr int MOST_ROWS = 10, MOST_MOVES = 999;

// These look at a level as files hold it, its runs of cells written out.

// Why nobody could play or win it; empty when nothing speaks against it.
std::string levelFault(const rt::Value& level);

// How much the board holds for a goal: every hit counts, unless the goal asks for whole objects.
int countForGoal(const rt::Value& goal, const rt::Value& layers);

}  // namespace match
