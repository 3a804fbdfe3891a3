/*
 * Gives storage to the settings that aren't inline in the header and works out which app this is.
 * loadConfigWithDescriptor cuts the values out of the descriptor's text, and init copies the live
 * network settings to the ones in use and settles the language. So the descriptor has to be read
 * before init, and the page's parameters have to be there by then too if their name is to count.
 * What isn't found leaves its setting as it was, except for the vendor.
 */
#include "config/GameConfig.h"

#include <algorithm>
#include <cctype>
#include <initializer_list>

#include "app/Logging.h"
#include "config/LocalizationUtil.h"

namespace match {
namespace {

// Takes what stands behind all the marks, one after the other, up to `end`. A setting stays when there is
// nothing.
bool read(std::string& setting, std::string_view text, std::initializer_list<std::string_view> marks,
          char end) {
  // Each mark is looked for only behind the one before it. With "<key>vendor</key>" and "<string>"
  // that is the first "<string>" after this key, so the earlier entries of the list don't matter.
  for (std::string_view mark : marks) {
    const size_t at = text.find(mark);
    if (at == std::string_view::npos) return false;
    text.remove_prefix(at + mark.size());
  }
  const std::string_view found = text.substr(0, text.find(end));
  if (found.empty()) return false;
  setting = found;
  return true;
}

// An empty text fails, so a page without the parameter keeps the name from the descriptor. The
// letters are taken as unsigned char because isalnum is undefined for negative values.
bool isPlainName(std::string_view text) {
  return !text.empty() && std::ranges::all_of(text, [](unsigned char letter) {
    return std::isalnum(letter) || letter == '-' || letter == '_';
  });
}

}  // namespace

// Here rather than in the header, as every file that reads one setting would otherwise make them all.
std::string GameConfig::REWARD_CURRENCY = "he";
rt::Value GameConfig::COSTUME_POPUP_KEYS = rt::Value::object();
std::string GameConfig::VENDOR;
std::string GameConfig::APP_ID = "com.velloran.game";
std::string GameConfig::BUNDLE_ID;
std::string GameConfig::ITUNES_APP_ID;
std::string GameConfig::VERSION;
std::string GameConfig::FB_LIVE_APP_ID;
std::string GameConfig::FB_LIVE_APP_NS;
std::string GameConfig::FB_LIVE_OG_URL;
std::string GameConfig::FB_APP_ID;
std::string GameConfig::FB_APP_NS;
std::string GameConfig::FB_OG_URL;
std::string GameConfig::FB_APP_URL;
std::string GameConfig::FB_APP_PAGE;
std::string GameConfig::PRIVACY_URL;
std::string GameConfig::TERMS_URL;
std::string GameConfig::POLICY_SUMMARY_URL;
std::string GameConfig::STORE_PAGE_IOS;
std::string GameConfig::STORE_PAGE_ANDROID;
std::string GameConfig::language;
std::string GameConfig::languageOverride;
rt::Value GameConfig::PAGE_PARAMETERS = rt::Value::object();
std::function<void(double scale)> GameConfig::particleNumberScaled;

void GameConfig::loadConfigWithDescriptor(std::string_view descriptor, std::string_view maker) {
  read(ITUNES_APP_ID, descriptor, {"<key>iTunesAppID</key>", "<string>"}, '<');
  read(APP_ID, descriptor, {"name=\"APP_NAME\"", "value=\""}, '"');
  read(FB_LIVE_APP_ID, descriptor, {"<key>friendsAppID</key>", "<string>"}, '<');
  read(FB_LIVE_APP_NS, descriptor, {"<key>friendsAppName</key>", "<string>"}, '<');
  read(FB_LIVE_OG_URL, descriptor, {"<key>friendsShareURL</key>", "<string>"}, '<');
  read(FB_APP_URL, descriptor, {"<key>friendsPageURL</key>", "<string>"}, '<');
  if (read(BUNDLE_ID, descriptor, {"<id>"}, '<')) {
    // Only the first ".gp" goes: "com.example.game.gp" becomes "com.example.game". It happens only
    // after a fresh read, so an id that stayed isn't cut again.
    if (const size_t at = BUNDLE_ID.find(".gp"); at != std::string::npos) BUNDLE_ID.erase(at, 3);
  }
  read(VERSION, descriptor, {"<versionNumber>"}, '<');
  // At a desk and in a browser there is no store.
  VENDOR.clear();
  // As read() keeps a setting when it finds nothing, the vendor was emptied first; else a second
  // load could keep the old one.
  if (maker.find("Android") != std::string_view::npos) {
    read(VENDOR, descriptor, {"name=\"SKProvider\"", "value=\""}, '"');
  } else if (maker.find("iOS") != std::string_view::npos) {
    read(VENDOR, descriptor, {"<key>vendor</key>", "<string>"}, '<');
  }
  std::transform(VENDOR.begin(), VENDOR.end(), VENDOR.begin(),
                 [](unsigned char letter) { return std::toupper(letter); });
  Logging::trace("descriptor app version:", VERSION);
  Logging::trace("Vendor:", VENDOR);
}

void GameConfig::init(std::string_view deviceLanguage) {
  LocalizationUtil::deviceLanguage = deviceLanguage;
  language = LocalizationUtil::mapLanguageAndLocale();
  // These are copies: a later change to a live setting doesn't show until init runs again.
  FB_APP_ID = FB_LIVE_APP_ID;
  FB_APP_NS = FB_LIVE_APP_NS;
  FB_OG_URL = FB_LIVE_OG_URL;
  // It becomes part of an address that the page goes to.
  if (const std::string& name = PAGE_PARAMETERS["fb_app_ns"].text(); isPlainName(name)) FB_APP_NS = name;
}

// The number starts behind four characters such as "AND " and has at most two digits. "WIN 9,0"
// stops at the comma and gives 9; a text that ends before the fifth character gives 0, as does one
// with something other than a digit there.
int GameConfig::runtimeMajorVersion(std::string_view runtime) {
  int version = 0;
  for (size_t at = 4; at < std::min<size_t>(6, runtime.size()) && runtime[at] != ','; ++at) {
    if (!std::isdigit(static_cast<unsigned char>(runtime[at]))) return 0;
    version = version * 10 + (runtime[at] - '0');
  }
  return version;
}

}  // namespace match
