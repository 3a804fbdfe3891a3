#pragma once

namespace match {

// What developers compile for themselves. Whatever opens the game to other programs, or plays it without a
// player, is in no other build.
struct DevelopersBuild {
#ifdef NDEBUG
  static constexpr bool IS_ONE = false;
#else
  static constexpr bool IS_ONE = true;
#endif
  // Tools beside the game find it, and may change its settings.
  static inline bool COMPANION_ENABLE = false;
};

}  // namespace match
