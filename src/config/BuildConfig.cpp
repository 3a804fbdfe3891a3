/*
 * Makes ready sets of switches by starting from the struct's defaults, or from another maker's
 * result, and changing only what differs. A change to the release or normal set therefore reaches
 * the sets built on it.
 */
#include "config/BuildConfig.h"

namespace match {

BuildConfig BuildConfig::createReleaseBuildConfig() {
  BuildConfig config;
  config.INSTALL_TRACKING_ENABLE = true;
  return config;
}

BuildConfig BuildConfig::createReleaseAmazonBuildConfig() {
  BuildConfig config = createReleaseBuildConfig();
  config.RATINGS_ENABLE = false;
  return config;
}

BuildConfig BuildConfig::createReleaseWebBuildConfig() {
  BuildConfig config = createReleaseBuildConfig();
  // Install tracking, which the release set turned on, goes off again, so only MOBILE_BUILD and
  // RATINGS_ENABLE end up different from the defaults.
  config.MOBILE_BUILD = config.INSTALL_TRACKING_ENABLE = config.RATINGS_ENABLE = false;
  return config;
}

BuildConfig BuildConfig::createNormalBuildConfig() {
  BuildConfig config;
  config.SHOW_STATS = config.ALLOW_UNLIMITED_REQUESTS = true;
  return config;
}

BuildConfig BuildConfig::createCompanyTestBuildConfig() {
  BuildConfig config = createNormalBuildConfig();
  config.CONSOLE_ENABLE = true;
  return config;
}

BuildConfig BuildConfig::createNoMobileBuildConfig() {
  // Built on the dev set, so ALLOW_UNLIMITED_REQUESTS stays on and only the stats go.
  BuildConfig config = createNoMobileBuildDevConfig();
  config.SHOW_STATS = false;
  return config;
}

BuildConfig BuildConfig::createNoMobileBuildDevConfig() {
  BuildConfig config = createNormalBuildConfig();
  config.MOBILE_BUILD = config.RATINGS_ENABLE = false;
  return config;
}

BuildConfig BuildConfig::createDemoBuildConfig() {
  BuildConfig config;
  config.FACEBOOK_ENABLE = config.BACK_END_ENABLE = config.CRM_MANAGER_ENABLED = false;
  config.CRM_ENABLE = config.RATINGS_ENABLE = false;
  return config;
}

}  // namespace match
