#pragma once

#include "app/Record.h"

namespace match {

// Where the tuning service is, and what may be asked of it.
struct DtsConfig {
  static std::span<const Field<DtsConfig>> fields();

  bool dtsEnabled = false;
  // Host with scheme, and the path behind it.
  std::string dtsDomain, dtsPath;
  int dtsTimeoutMS = 0;
  std::vector<std::string> enabledFunctions;
  // Settings of a function, by its name.
  rt::Value functionSpecificConfigs;
  // Which function answers to a trigger; without an entry, the one of the same name.
  rt::Value triggerToFunctionName;
  // Numeric ids of levels that stay as they are.
  std::vector<int> levelBlacklist;

  // Whether a function may be asked about that level, as its "enabledLevelFunctions" say: pairs of the first
  // and the last level.
  bool isLevelEnabled(std::string_view function, int level) const;
};

}  // namespace match
