// What players see of the box on the map.

#include "assets/Layouts.h"
#include "features/Singleton.h"
#include "features/ads/AdFeatureManager.h"
#include "features/box/VideoAdMysteryBoxManager.h"
#include "features/box/VideoAdMysteryBoxPopup.h"
#include "features/events/views/EventBadge.h"
#include "features/map/BadgeLayoutGroup.h"
#include "features/profile/User.h"
#include "features/tracking/TrackingManager.h"
#include "ui/layout/LayoutUse.h"

namespace match {
namespace {

// The badge for the map, which addBadge() makes and puts in the column. A press is tracked first
// and then left to EventBadge::onPressed(); the popup to go with it comes from makePopup(), which
// has one to give only when the waiting time is over.
class VideoAdMysteryBoxButton final : public EventBadge {
 public:
  VideoAdMysteryBoxButton() : EventBadge(BadgeLayoutGroup::MYSTERY_BOX_BADGE) {}
  static const rt::Class& type() {
    static const rt::Class& type =
        rt::Class::define<VideoAdMysteryBoxButton>("match.VideoAdMysteryBoxButton", EventBadge::type());
    return type;
  }
  const rt::Class& classInfo() const override { return type(); }

  void onPressed() override {
    const Singleton& game = Singleton::instance();
    game.tracking().trackEvent(TrackingManager::APP_ITEM_CLICKED,
                               rt::Value::object({{"item_id", "mystery_box_badge"},
                                                  {"level_cd", game.gsUser()->currentLevel()},
                                                  {"room_id", game.user()->currentLevel()}}));
    EventBadge::onPressed();
  }

 protected:
  void onCreated() override {
    EventBadge::onCreated();
    buildLayout(Layouts::VIDEO_AD_MYSTERY_BOX_BADGE_LAYOUT_NAME);
  }
  // Null while the time limit isn't reached. makeOffer() has to stay behind that test, as the call
  // alone tracks an offer and sets _isShown.
  rt::Ref<BaseGamePopup> makePopup() override {
    VideoAdMysteryBoxManager& box = *VideoAdMysteryBoxManager::current();
    return box.timeLimitReached() ? box.makeOffer() : nullptr;
  }
};
RT_CLASS(VideoAdMysteryBoxButton)
USES_LAYOUT(VideoAdMysteryBoxButton, "VideoAdMysteryBoxBadgeLayout")

}  // namespace

// True only when the offer was displayed. A row of another type, or a moment when canShowPopup()
// says no, gives false and leaves everything as it was.
bool VideoAdMysteryBoxManager::popupFlowShow(const rt::Value& row) {
  if (row["params"]["type"].text() != "showPopup" || !canShowPopup()) return false;
  makeOffer()->displayPopUp();
  return true;
}

// The badge, the popup flow and the side panel all get their offer here. It counts as shown before
// it is displayed, so call this only for a popup that is displayed right away.
rt::Ref<BaseGamePopup> VideoAdMysteryBoxManager::makeOffer() {
  Singleton::instance().adFeatureManager()->trackOffer(AdFeatureManager::MYSTERY_BOX_ZONE);
  _isShown = true;
  return rt::make<VideoAdMysteryBoxPopup>(VideoAdMysteryBoxPopup::OFFER);
}

void VideoAdMysteryBoxManager::showClaimedPopup() {
  _lastRedeemed = now();
  // With four rewards and _received at 3, this claim makes it 4 and refill() runs. store() comes
  // after that, and before the popup opens.
  if (++_received == static_cast<int>(totalRewards().size())) refill();
  store();
  rt::make<VideoAdMysteryBoxPopup>(VideoAdMysteryBoxPopup::CLAIM)->displayPopUp();
}

// ---- Its badge

void VideoAdMysteryBoxManager::addBadge(BadgeLayoutGroup& column) {
  // Kept for showMapBadge() and hideMapBadge(), which do nothing until a column is set. Hiding
  // first makes the badge start out of sight, and it comes back only if canShowMapBadge() agrees.
  _column = &column;
  column.addBadge(rt::make<VideoAdMysteryBoxButton>(), BadgeLayoutGroup::MYSTERY_BOX_BADGE);
  hideMapBadge();
  showMapBadge();
}

void VideoAdMysteryBoxManager::showMapBadge() {
  if (_column && canShowMapBadge()) _column->showBadge(BadgeLayoutGroup::MYSTERY_BOX_BADGE);
}

void VideoAdMysteryBoxManager::hideMapBadge() const {
  if (_column) _column->hideBadge(BadgeLayoutGroup::MYSTERY_BOX_BADGE);
}

// ---- Its line in the side panel

std::optional<EventRow> VideoAdMysteryBoxManager::getSocialPanelEventRowData() {
  if (!canShowSocialPanel()) return {};
  const bool isWaiting = !timeLimitReached();
  EventRow row{.type = isWaiting ? "mystery_box_next_reward" : "mystery_box",
               .smallBgName = "EventSmall_MysteryBox",
               .titleTextKey = isWaiting ? "mystery_box_title_daily" : "mystery_box_title",
               .status = isWaiting ? EventRow::Status::IN_PROGRESS : EventRow::Status::UNCLAIMED,
               .closeOnClick = !isWaiting};
  if (isWaiting)
    row.getTimeLeft = [this] { return getTimeLeft(); };
  else
    row.closeCallback = [this] {
      // The row was built earlier, so the time limit is asked about again before an offer is made
      // and tracked.
      if (timeLimitReached()) makeOffer()->displayPopUp();
    };
  return row;
}

}  // namespace match
