#pragma once

#include <string>
#include <string_view>

namespace match {

// What boosters do, in the player's language and one sentence. Empty for what nobody has described.
struct BoosterHint {
  // To those who have one, or are asked whether they want it.
  static std::string use(std::string_view booster);
  // To those who have none.
  static std::string buy(std::string_view booster);
  // Of something that lasts for a time: boosters and lives that cost nothing meanwhile.
  static std::string free(std::string_view id);
};

}  // namespace match
