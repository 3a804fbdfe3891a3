#pragma once

#include "model/MatchManager.h"

namespace match {

// Before the first move: puts the chosen boosters and gifts on the board, one after the other, and opens play
// once the last of them has landed. A new call takes the place of one that is still at it.
class PregameBonusUtil {
 public:
  static void spawn(const std::vector<MatchManager::Booster>& boosters, Board& board);
  // What a booster becomes on the board.
  static GameObjectType getBoosterType(GameObjectType booster, RandomUtil& random);
  // As many plain pieces, at random; fewer when there are fewer.
  static std::vector<rt::Ref<GameObject>> selectObjects(Board& board, size_t count);
};

}  // namespace match
