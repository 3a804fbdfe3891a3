#pragma once

#include <string>
#include <string_view>

#include "runtime/core/Value.h"
#include "runtime/system/Http.h"

namespace match {

// Files what tests have measured, a record at a time, in a web form that somebody keeps. Where it is, the
// developers' config "gameConfig" says in "statisticsForms"; nothing is sent without.
struct GoogleDocumentUtil {
  static constexpr std::string_view LEVEL_STATISTIC = "googleFormTypeLevelStatistic",
                                    LEVEL_IDLE_FRAME_RATE = "googleFormTypeLevelIdleFrameRate";

  static void uploadDataThroughGoogleForm(rt::Http& http, std::string_view formType, const rt::Value& data);
  // Empty for a form that nobody knows.
  static std::string address(std::string_view service, std::string_view formType, const rt::Value& data);
};

}  // namespace match
