#include "features/phone/AdjustManager.h"

#include "app/device/OrvoMobile.h"
#include "config/BuildConfig.h"
#include "config/GameConfig.h"
#include "config/ModelManager.h"
#include "features/tracking/TrackingConfig.h"
#include "gs/GS.h"
#include "gs/backend/Backend.h"
#include "runtime/core/Failure.h"

namespace match {

void AdjustManager::init(bool isOnline) {
  const std::string& vendor = GameConfig::VENDOR;
  const bool isApple = vendor == VendorFlag::APPLE;
  const rt::Value& all = ModelManager::instance().data(ModelManager::GAME_CONFIG)["attribution"];
  _tokens = all[all.has(vendor) ? vendor : std::string(VendorFlag::GOOGLE)];
  const rt::Value phone = OrvoMobile::deviceInfo();
  _sdk->addSessionCallbackParameter(isApple ? "qn_idfv" : "qn_android_id",
                                    phone[isApple ? "identifierForVendor" : "androidId"].text());
  _sdk->addSessionCallbackParameter("application_cd", isApple ? TrackingConfig::ANALYTICS_IOS_KEY
                                                      : vendor == VendorFlag::AMAZON
                                                          ? TrackingConfig::ANALYTICS_AMAZON_KEY
                                                          : TrackingConfig::ANALYTICS_ANDROID_KEY);
  _sdk->addSessionCallbackParameter("ziru", phone["ziru"].text());
  rt::Failure::guard("the start of attribution", [this] {
    _sdk->configure(_tokens["app"].text(), "production");
    _sdk->setSendInBackground(true);
    _sdk->setLogLevel("suppress");
    _sdk->start();
  });
  _sdk->setOfflineMode(!isOnline);
  if (gs::GS::isInitialized()) {
    gs::GS::api().on(gs::Backend::CONNECTION_STATUS_CHANGED, *this, [this](rt::Event& event) {
      _sdk->setOfflineMode(!event.data()["connectionAvailable"]);
    });
  }
  if (const rt::Value& token = phone["deviceToken"]) _sdk->setPushToken(token.text());
  _prepped = true;
}

void AdjustManager::send(const char* event) {
  if (_prepped) _sdk->trackEvent(_tokens[event].text());
}

void AdjustManager::onCompleteGame(int levelId) {
  if (levelId == 14) send("signup");
  if (levelId == 24) send("signup2");
}

}  // namespace match
