#include "features/phone/PhoneServices.h"

#include <algorithm>

#include "app/device/Facebook.h"
#include "app/device/PlatformUtil.h"
#include "config/GameConfig.h"
#include "features/Singleton.h"
#include "features/profile/User.h"
#include "features/tracking/CrashUploader.h"
#include "features/tracking/TrackingManager.h"
#include "gs/GS.h"
#include "gs/services/PromotionServices.h"

namespace match {

PhoneServices::PhoneServices(Singleton& singleton)
    : _singleton(singleton),
      _crashes(rt::make<CrashlyticsManager>(singleton.engine().clock)),
      _links(rt::make<DeepLinkingManager>()),
      _installs(rt::make<InstallManager>(InstallManager::Services{
          singleton.bus(), *singleton.user(),
          [&singleton] {
            return !singleton.build().CONSENT_ENABLED || singleton.user()->seenPrivacyPolicy();
          },
          [&singleton] { return singleton.networkAvailable(); }})) {
  if (PlatformUtil::isiOS()) _links->setupListener();
  if (PlatformUtil::isAndroid()) {
    OrvoMobile::addEventListener<&PhoneServices::tellAdvertisingId>(OrvoMobile::EVENT_DEVICE_INFO_READY,
                                                                    *this);
    if (OrvoMobile::deviceInfo()["idfaIsEnabled"]) tellAdvertisingId();
  }
  if (GameConfig::CRASH_ANALYTICS && PlatformUtil::isPhone()) _crashes->init();
  singleton.crashUploader().setCustomKey = [crashes = rt::Weak<CrashlyticsManager>(_crashes)](
                                               std::string_view key, const std::string& value) {
    if (crashes) crashes->crashlytics_setCustomKey(key, value);
  };
  if (singleton.build().INSTALL_TRACKING_ENABLE && PlatformUtil::isPhone()) _installs->init();
}

// Phones may find it out late. Whoever is known by one more id may not want ads under that one.
void PhoneServices::tellAdvertisingId() {
  const std::string id = OrvoMobile::deviceInfo()["idfa"].text();
  if (id.empty() || !gs::GS::isInitialized()) return;
  const auto privacy = gs::GS::api().service<gs::CCPAService>();
  std::vector<std::string> ids = privacy->ids();
  if (std::find(ids.begin(), ids.end(), id) != ids.end()) return;
  ids.push_back(id);
  privacy->setIds(ids);
}

void PhoneServices::askForConsent(std::function<void()> done) {
  if (!PlatformUtil::isiOS()) return done();
  IDFATest::registerApp(_singleton.tracking());
  gs::Persistence* persistence = gs::GS::isInitialized() ? &gs::GS::api().persistence() : nullptr;
  _consent = rt::make<IDFATest>(_singleton.tracking(), persistence, std::move(done));
  _consent->setAdvertiserTracking = &Facebook::setAdvertiserTrackingEnabled;
  _consent->displayNativePopup();
}

}  // namespace match
