/*
 * Offers an extra star for a video, then lets the game go on through a callback. `offer` opens the
 * popup only with a network and a star video ready; otherwise it returns false without calling
 * `next`, and the caller has to go on itself. Leaving and a video seen to its end both close the
 * popup, and its exit runs the callback. While a video is awaited both buttons are disabled.
 */
#include "features/ads/StarsAdPopup.h"

#include "app/NotificationType.h"
#include "features/Singleton.h"
#include "features/ads/AdFeatureManager.h"
#include "ui/layout/LayoutUse.h"
#include "ui/popup/NetworkUnavailablePopup.h"

namespace match {
namespace {

constexpr std::string_view ORIGIN = "starbooster";
// In seconds: from one star to the next, and how each appears and grows.
constexpr double NEXT_STAR = 1.5, APPEARS = 0.2, GROWS = 0.56, GROWN = 1.5;

}  // namespace

const rt::Class& StarsAdPopup::type() {
  using Me = StarsAdPopup;
  static const rt::Class& type =
      rt::Class::define<Me>("com.vessoria.match.ui.popup.StarsAdPopup", BaseGamePopup::type())
          .fields<&Me::_stars, &Me::_watchButton, &Me::_closeButton>();
  return type;
}
RT_CLASS(StarsAdPopup)
USES_LAYOUT(StarsAdPopup, "SeasonPassStarsAdPopup")
USES_LAYOUT(StarsAdPopup, "GrulokStarsAdPopup")

bool StarsAdPopup::offer(std::string_view layoutName, int stars, Callback next) {
  const Singleton& game = Singleton::instance();
  const AdFeatureManager* ads = game.adFeatureManager();
  if (!game.networkAvailable() || !ads || !ads->isVideoReady(AdFeatureManager::STAR_BOOSTER)) return false;
  rt::make<StarsAdPopup>(layoutName, stars, std::move(next))->displayPopUp();
  return true;
}

StarsAdPopup::StarsAdPopup(std::string_view layoutName, int stars, Callback next)
    : _layout(layoutName), _earned(stars), _next(std::move(next)) {}

std::string StarsAdPopup::getPopupName() const {
  return "Star_booster - " + Singleton::instance().adVideoManager()->videoServiceName() + "Video";
}

void StarsAdPopup::init(bool refresh) {
  buildLayout(_layout);
  // With `_earned` at 2, children 0 and 1 are visible and the others hidden. A refresh shows them
  // at once, without the entrance.
  for (int i = 0; i < _stars->childCount(); ++i) {
    rt::DisplayObject& star = *_stars->childAt(i);
    star.setVisible(i < _earned);
    if (refresh) continue;
    rt::Tweens& tweens = UiKit::tweens();
    // The scale is read before it is reduced, so that the tween ends at the size from the layout.
    // The star at index 2 starts after 3 seconds, at two thirds of its size.
    const double scale = star.scale(), delay = i * NEXT_STAR;
    star.setAlpha(0);
    star.setScale(scale / GROWN);
    tweens.tween(star, APPEARS).to("alpha", 1).delay(delay);
    tweens.tween(star, GROWS).to("scale", scale).delay(delay).ease(rt::Ease::backOut);
  }
  _watchButton->on<&StarsAdPopup::watch>("triggered", *this);
  _closeButton->on<&StarsAdPopup::leave>("triggered", *this);
  // `init` also runs on a refresh, perhaps in the middle of a video, so the waiting state has to
  // be put on the buttons again.
  hold(_isWaiting);
  BaseGamePopup::init(refresh);
}

void StarsAdPopup::hold(bool isWaiting) {
  _isWaiting = isWaiting;
  for (const auto& button : {_watchButton, _closeButton}) button->setEnabled(!isWaiting);
}

void StarsAdPopup::leave() {
  trackClick("notnow");
  closePopUp();
}

void StarsAdPopup::watch() {
  Singleton& game = Singleton::instance();
  if (!game.networkAvailable()) return rt::make<NetworkUnavailablePopup>()->displayPopUp();
  trackClick("watch");
  // This comes before the video is asked for. If the callback ran within that call, a later
  // `hold(true)` would leave the buttons disabled.
  hold(true);
  // The popup may have gone on without it.
  const auto seen = [self = rt::Weak<StarsAdPopup>(this)](bool isSeen) {
    // The back button leads to `leave` even while the buttons are disabled, so the popup may be
    // closing or gone when the video ends.
    if (!self || !self->isOpen() || self->isClosing()) return;
    self->hold(false);
    // The popup stays open with its buttons enabled, so the player can try again or leave.
    if (!isSeen) return;
    // Sent before saving, so that what listeners change in response can be part of the save.
    UiKit::instance().bus.dispatchEventWith(NotificationType::STAR_FROM_AD);
    Singleton::instance().saveNow();
    self->closePopUp();
  };
  game.adVideoManager()->playV4VC(seen, ORIGIN, AdFeatureManager::STAR_BOOSTER);
  game.adFeatureManager()->trackOffer(AdFeatureManager::STAR_BOOSTER);
}

}  // namespace match
