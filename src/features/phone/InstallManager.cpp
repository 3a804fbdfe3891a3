#include "features/phone/InstallManager.h"

#include "app/NotificationType.h"
#include "features/profile/User.h"
#include "gs/GS.h"
#include "runtime/core/Numbers.h"

namespace match {
namespace {

constexpr struct {
  int level;
  bool UserTrackingVO::*milestone;
} MILESTONES[] = {{1, &UserTrackingVO::entrance},
                  {5, &UserTrackingVO::tutorial_complete},
                  {14, &UserTrackingVO::signup_1},
                  {24, &UserTrackingVO::signup_2}};
constexpr std::string_view DOLLARS = "dollars";

}  // namespace

void InstallManager::init() {
  _isOn = true;
  rt::EventDispatcher& bus = _services.bus;
  bus.on<&InstallManager::onSignup>(NotificationType::INSTALL_SIGNUP, *this);
  bus.on<&InstallManager::onStoreBuy>(NotificationType::STORE_BUY, *this);
  bus.on<&InstallManager::onCompleteGame>(NotificationType::COMPLETE_GAME, *this);
  bus.on(NotificationType::MAP_READY, *this, [this](rt::Event&) { adjust(); });
  adjust();
}

AdjustManager& InstallManager::adjust() {
  if (_isOn && !_adjust->prepped() && _services.mayTell()) _adjust->init(_services.isOnline());
  return *_adjust;
}

void InstallManager::onCompleteGame(rt::Event& event) {
  const int level = rt::toInt(rt::toNumber(event.data()["levelId"]));
  for (const auto& each : MILESTONES) {
    if (each.level != level || _services.user.tracking.*each.milestone) continue;
    adjust().onCompleteGame(level);
    _services.user.tracking.*each.milestone = true;
    GSUser::syncOp("TrackGameComplete");
    _services.user.syncStats();
  }
}

void InstallManager::onStoreBuy(rt::Event& event) {
  if (event.data()["currency_type"] == DOLLARS) adjust().onStoreBuy();
}

void InstallManager::onSignup() {
  _services.user.tracking.signup = true;
}

void InstallManager::onSocial() {
  if (_services.user.tracking.social || (gs::GS::isInitialized() && gs::GS::api().isSocialConnected()))
    return;
  adjust().onSocial();
  _services.user.tracking.social = true;
}

}  // namespace match
