#pragma once

#include <cstdint>
#include <string>

namespace configs {

// Dates that are counted from the day of the build, for what can't be planned once and for all. Time is cut
// into blocks of so many days, the same for every build; the one that runs now counts. They begin on Mondays.
//
//   "startTime": "$time 28 10"   the eleventh day of a block of 28, at midnight UTC, in seconds since 1970
//   "startDate": "$date 28 10"   the same day as "2026-02-05"
//   "eventId": "$block 28"       the block's number
//   "eventIdGS": "boss_$block 56"   the same as the end of a name
//   "$time 28+14 10", "$block 28+14"   the same of the block in which the day two weeks from now lies
//
// An object with "$blocks": 6 stands there for this block and the five after it. Lines stay where they are.
std::string withBlockDates(std::string text, int64_t now);

}  // namespace configs
