#include "config/GameConfig.h"

#include <algorithm>
#include <cctype>
#include <regex>

#include "app/Logging.h"
#include "config/LocalizationUtil.h"

namespace match {
namespace {

// What a search finds in the descriptor; the setting stays when there is nothing.
bool read(std::string& setting, const std::string& text, const char* pattern) {
  std::smatch found;
  if (!std::regex_search(text, found, std::regex(pattern))) return false;
  setting = found[1];
  return true;
}

}  // namespace

void GameConfig::loadConfigWithDescriptor(std::string_view descriptor, std::string_view maker) {
  const std::string text(descriptor);
  read(ITUNES_APP_ID, text, R"(<key>iTunesAppID</key>\s*<string>([\w |"]+)</string>)");
  read(APP_ID, text, R"re(<meta-data[^>]*name="APP_NAME"[^>]*value="([A-Za-z.]+)")re");
  if (read(BUNDLE_ID, text, R"(<id>([A-Za-z.]+)</id>)")) {
    if (const size_t at = BUNDLE_ID.find(".gp"); at != std::string::npos) BUNDLE_ID.erase(at, 3);
  }
  read(VERSION, text, R"(<versionNumber>([^<]*)</versionNumber>)");
  const bool isAndroid = maker.find("Android") != std::string_view::npos;
  read(VENDOR, text,
       isAndroid ? R"re(<meta-data[^>]*name="SKProvider"[^>]*value="([^"]*)")re"
                 : R"(<key>vendor</key>\s*<string>([\w |"]+)</string>)");
  std::transform(VENDOR.begin(), VENDOR.end(), VENDOR.begin(),
                 [](unsigned char letter) { return std::toupper(letter); });
  Logging::trace("descriptor app version:", VERSION);
  Logging::trace("Vendor:", VENDOR);
}

void GameConfig::init(std::string_view deviceLanguage) {
  LocalizationUtil::deviceLanguage = deviceLanguage;
  language = LocalizationUtil::mapLanguageAndLocale();
  FB_APP_ID = FB_LIVE_APP_ID;
  FB_APP_NS = FB_LIVE_APP_NS;
  FB_OG_URL = FB_LIVE_OG_URL;
  if (const std::string& name = PAGE_PARAMETERS["fb_app_ns"].text(); !name.empty()) FB_APP_NS = name;
}

int GameConfig::runtimeMajorVersion(std::string_view runtime) {
  int version = 0;
  for (size_t at = 4; at < std::min<size_t>(6, runtime.size()) && runtime[at] != ','; ++at) {
    if (!std::isdigit(static_cast<unsigned char>(runtime[at]))) return 0;
    version = version * 10 + (runtime[at] - '0');
  }
  return version;
}

}  // namespace match
