#pragma once

namespace match {

// In seconds.
constexpr int HOUR = 3600, DAY = 24 * HOUR;
constexpr int DAY_IN_HOURS = 24;

}  // namespace match
