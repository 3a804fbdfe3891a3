#pragma once

#include <string_view>

namespace match {

// What this build of the game has in it. The game's root picks one of the makes at the start.
struct BuildConfig {
  bool FACEBOOK_ENABLE = true;
  // Off: the game plays without a server behind it.
  bool BACK_END_ENABLE = true;
  bool TUTORIAL_ENABLED = true;
  // Tutorials come again for levels already past.
  bool TUTORIAL_REPEAT = false;
  // Off: nobody is asked their age, or to agree to anything.
  bool CONSENT_ENABLED = true;
  bool CONSOLE_ENABLE = false;
  bool SHOW_STATS = false;
  // What the analysts are told is seen on the console too.
  bool SHOW_EVENTS = false;
  // Silent, whatever the player chose.
  bool MUTE_AUDIO = false;
  bool CRM_MANAGER_ENABLED = true;
  // Friends can be asked again and again.
  bool ALLOW_UNLIMITED_REQUESTS = false;
  bool WEB_BUTTONS_ENABLED = true;
  bool RATINGS_ENABLE = true;
  bool INSTALL_TRACKING_ENABLE = false;
  bool CRM_ENABLE = true;
  // Phones and tablets; off for the web.
  bool MOBILE_BUILD = true;
  // The address of all servers, in place of those that ship.
  std::string_view SERVER = {};

  static BuildConfig createReleaseBuildConfig();
  static BuildConfig createReleaseAmazonBuildConfig();
  static BuildConfig createReleaseWebBuildConfig();
  static BuildConfig createNormalBuildConfig();
  static BuildConfig createCompanyTestBuildConfig();
  static BuildConfig createNoMobileBuildConfig();
  static BuildConfig createNoMobileBuildDevConfig();
  static BuildConfig createDemoBuildConfig();
};

// The stores that an install can come from.
struct VendorFlag {
  static constexpr std::string_view GOOGLE = "GOOGLE", APPLE = "APPLE", AMAZON = "AMAZON";
};

struct DefineFlag {
  static constexpr std::string_view LIVE = "LIVE", DEV = "DEV", TEST = "TEST", LIVETEST = "LIVETEST",
                                    DEMO = "DEMO";
};

}  // namespace match
