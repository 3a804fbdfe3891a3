/*
 * Decides when the rating question is due and keeps what became of it. popupFlowShow checks the
 * player, the build and the network, then showPopUp asks canShowPopup and brings up the question.
 * Both goToStore, when online, and submitFeedback set a stored flag that ends the asking.
 */
#include "features/rating/RatingsManager.h"

#include "app/NotificationType.h"
#include "app/device/PlatformUtil.h"
#include "app/device/Ratings.h"
#include "config/ConfigDefs.h"
#include "config/ModelManager.h"
#include "config/TimeFormat.h"
#include "features/Singleton.h"
#include "features/map/popups/ConfigPopupManager.h"
#include "features/map/popups/PopupFlowManagerV2.h"
#include "features/profile/User.h"
#include "features/update/UpdateGameManager.h"

namespace match {

const rt::Class& RatingsManager::type() {
  static const rt::Class& type =
      rt::Class::define<RatingsManager>(std::string(KEY), rt::Object::type())
          .operation(PopupFlowManagerV2::FLOW_SHOW, [](const rt::Value::List&) { return popupFlowShow(); });
  return type;
}
RT_CLASS(RatingsManager)

std::span<const Field<RatingsManager>> RatingsManager::fields() {
  using Me = RatingsManager;
  // _newSession and _levelCompleted aren't stored, so they start afresh in each run.
  static constexpr Field<Me> all[] = {field<&Me::_lastTimeShowed>("lastTimeShowed"),
                                      field<&Me::_sessions>("sessions"),
                                      field<&Me::_submittedFeedback>("submittedFeedback")};
  return all;
}

RatingsManager::RatingsManager(const Services& services)
    : _services(services), _tracking(services.tracking, services.clock, services.user) {
  Ratings::init();
}

void RatingsManager::init() {
  Ratings::setAppiraterEnabled(true);
  if (PlatformUtil::isiOS()) {
    // The dot matters: "7.1" is old, "17.2" isn't.
    const bool isOld = OrvoMobile::deviceInfo()["systemVersion"].text().starts_with("7.");
    if (isOld)
      Ratings::setAppiraterUrl(UpdateGameManager::getUpdateUrl());
    else
      Ratings::setUseURLMethod(true);
  }
  // Nothing sets this back, so one completed game is enough for the rest of the run.
  _services.bus.on(NotificationType::COMPLETE_GAME, *this, [this](rt::Event&) { _levelCompleted = true; });
}

const PopupDef* RatingsManager::config() const {
  return ModelManager::instance()
      .data(ModelManager::POPUPS_DICTIONARY)[ConfigPopupManager::RATE_POPUP]["0"]
      .instance<PopupDef>();
}

bool RatingsManager::popupFlowShow() {
  Singleton& singleton = Singleton::instance();
  if (singleton.popupFlowManager()->getFlag("RateOurAppShown")) return false;
  if (!singleton.user()->isAdult() || !singleton.build().RATINGS_ENABLE) return false;
  // The network is checked first, so that being offline doesn't use up the run's one look.
  return singleton.networkAvailable() && singleton.ratingsManager()->showPopUp();
}

bool RatingsManager::canShowPopup() {
  const PopupDef* rules = config();
  // These checks come before _newSession is cleared: a look before a level is won, say, leaves the
  // run's chance open.
  if (!rules || !rules->enabled || _submittedFeedback || !_newSession || !_levelCompleted) return false;
  if (_services.user.unlockedLevelId() < rt::toNumber(rules->start_condition["value"])) return false;
  _newSession = false;
  const double days = (now() - _lastTimeShowed) / TimeFormat::MILLI_IN_A_DAY;
  // The first question needs no waiting. After it _sessions is 1; with sessions_until_show at 3
  // and too few days, three more runs raise it to 4, and the one after them asks.
  if (_sessions == 0 || _sessions > rules->sessions_until_show || days >= rules->days_until_show) return true;
  ++_sessions;
  return false;
}

bool RatingsManager::showPopUp() {
  const bool isDue = canShowPopup();
  if (isDue) {
    _lastTimeShowed = now();
    _sessions = 1;
    _services.ask();
  }
  // Also needed when nothing was shown, since canShowPopup may have counted the run.
  store();
  return isDue;
}

void RatingsManager::goToStore() {
  // The flag stays unset without a network, so the player can be asked another time.
  if (!_services.isOnline()) return _services.questions.showNoNetwork();
  _submittedFeedback = true;
  store();
  Ratings::rateApp();
}

void RatingsManager::submitFeedback(double startTime, const std::string& feedback) {
  _tracking.taskUpdate(startTime, "1-4_option", feedback);
  _submittedFeedback = true;
  store();
}

std::vector<std::string> RatingsManager::feedBackOptions() const {
  // Without a config there are no options, and the feedback popup hides all its rows.
  const PopupDef* rules = config();
  return rules ? rules->texts_keys : std::vector<std::string>();
}

}  // namespace match
