#include "features/phone/IDFATest.h"

#include "app/device/OrvoMobile.h"
#include "features/phone/LoggingManager.h"
#include "runtime/core/Failure.h"

namespace match {

IDFATest::IDFATest(TrackingManager& tracking, gs::Persistence* persistence, std::function<void()> complete)
    : _tracking(tracking), _persistence(persistence), _complete(std::move(complete)) {
  if (_persistence) _persistence->registerSource(*this);
}

void IDFATest::tell(TrackingManager& tracking, const AdNetworkEvent& event) {
  if (const rt::Value params = event.analyticsParams(); params.isObject()) {
    tracking.push(event.id, params);
    LoggingManager::logAdNetworkEvent(event);
  }
}

void IDFATest::registerApp(TrackingManager& tracking) {
  if (const auto event = OrvoMobile::registerAppForAdNetworkAttribution()) tell(tracking, *event);
}

void IDFATest::displayNativePopup() {
  // A phone that can't be reached never answers.
  if (_popupShown || OrvoMobile::deviceInfo().size() == 0) return std::exchange(_complete, [] {})();
  OrvoMobile::showAdNetworkTrackingConsentDialog(
      [self = rt::Ref<IDFATest>(this)](const TrackingStatus&, const AdNetworkATTEvent* event) {
        self->onAnswer(event);
      });
  _tracking.trackEvent(TrackingManager::APP_POPUP_SHOWED,
                       rt::Value::object({{"popup_cd", "IDFA_Testing_Popup"}}));
}

void IDFATest::onAnswer(const AdNetworkATTEvent* event) {
  if (event && event->analyticsParams().isObject()) {
    tell(_tracking, *event);
    // The start of the game waits behind it.
    rt::Failure::guard("telling the friends' network about ads", [&] {
      if (setAdvertiserTracking)
        setAdvertiserTracking(event->logError.empty() && OrvoMobile::isTrackingAuthorized());
    });
  }
  std::exchange(_complete, [] {})();
  _popupShown = true;
  if (_persistence) _persistence->persist(*this);
}

rt::Value IDFATest::persist(std::string_view) {
  return rt::Value::object({{"popupShown", _popupShown}});
}

void IDFATest::recover(std::string_view, uint32_t, const rt::Value& blob) {
  if (blob.has("popupShown")) _popupShown = blob["popupShown"].boolean();
}

}  // namespace match
