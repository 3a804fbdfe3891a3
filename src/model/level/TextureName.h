#pragma once

#include <string>
#include <string_view>

#include "config/MatchColors.h"
#include "model/types/GameObjectType.h"

namespace match {

// Names the picture of something on a board, or of a goal, by the patterns in GameObjectTypes.def.
struct TextureName {
  GameObjectType kind = GameObjectType::NONE;
  MatchColor color = MatchColor::ANY;
  // Hits that it still takes, and which one comes next.
  int hits = 1;
  int turn = 1;
  // Which one of its kind; the plainest one when nobody says.
  std::string id = {};
  // The goal's type, for the picture of a goal.
  std::string_view goal = {};

  // "" for what has no picture; a goal always has one.
  std::string get() const;
};

}  // namespace match
