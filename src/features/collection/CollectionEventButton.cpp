/*
 * Shows the collection's picture, count, meter and time left, and holds the count back while new
 * pieces are still flying. onCreated starts without them, land() adds the share that has arrived,
 * and showAll() puts in the full count. The amounts are read from the running event each time;
 * since it can end while the badge stays, the methods called later check event() first.
 */
#include "features/collection/CollectionEventButton.h"

#include <algorithm>

#include "animation/MotionSteps.h"
#include "app/display/DisplayUtils.h"
#include "features/collection/CollectionEventManager.h"
#include "features/collection/CollectionEventPopup.h"
#include "features/map/BadgeLayoutGroup.h"
#include "ui/layout/LayoutUse.h"

namespace match {
namespace {

// None once the event is over, as long as the badge is still there.
CollectionEventInstance* event() {
  return CollectionEventManager::current()->currentEventInstance();
}

}  // namespace

const rt::Class& CollectionEventButton::type() {
  using Me = CollectionEventButton;
  static const rt::Class& type =
      rt::Class::define<Me>("match.CollectionEventButton", EventBadge::type())
          .fields<&Me::_collectionObject, &Me::_collectIcon, &Me::_buttonGlow, &Me::_eventTime,
                  &Me::_progressText, &Me::_progressBarContainer>();
  return type;
}
RT_CLASS(CollectionEventButton)
USES_LAYOUT(CollectionEventButton, "CollectionEventButtonLayout")

CollectionEventButton::CollectionEventButton()
    : EventBadge(BadgeLayoutGroup::COLLECTION_EVENT_BADGE, CollectionEventInstance::TYPE) {}

void CollectionEventButton::onCreated() {
  EventBadge::onCreated();
  buildLayout("CollectionEventButtonLayout");
  // Not checked here: the badge has to be created while an event runs.
  const CollectionEventInstance& now = *event();
  const std::string picture = CollectionEventManager::getTextureName(now.objectTexture());
  if (const auto texture = _assetManager.getTexture(picture))
    DisplayUtils::showInBox(_collectIcon->height(), *_collectIcon, texture);
  _meter = rt::make<LoaderMeter>(true, "", "collection_badge_fill", "collection_badge_mask");
  _progressBarContainer->addChild(_meter);
  _buttonGlow->setAlpha(0);
  // Pieces beyond the goal never went into amountCollected, so they are left out. With 8 of 10 and
  // 5 new ones, 3 are over and 2 are fresh: the badge starts at 8, not 10.
  const int fresh = now.animatingCollection ? now.lastAmountCollected - now.amountOver : 0;
  showCount(std::max(now.amountCollected - fresh, 0));
  countDown(*_eventTime, [] { return event() ? event()->timeLeft() : 0; });
}

void CollectionEventButton::showCount(int count) {
  const int goal = event() ? event()->amountToCollect : 0;
  _progressText->setText(rt::join(count, '/', goal));
  // Without an event the goal is 0, and the meter stays empty instead of dividing by it.
  _meter->update(goal > 0 ? std::min(double(count) / goal, 1.0) : 0);
}

rt::Point CollectionEventButton::landingPlace() const {
  return _collectionObject->localToGlobal({0, 0});
}

void CollectionEventButton::land(double part) {
  if (!event()) return;
  const int fresh = event()->lastAmountCollected - event()->amountOver;
  // The pieces still in the air are rounded down: with 10 collected, 5 of them fresh, half the
  // flight leaves 2 missing and shows 8. At 1 nothing is missing.
  showCount(event()->amountCollected - static_cast<int>((1 - part) * fresh));
  rt::Tweens& tweens = UiKit::tweens();
  const rt::Ref<rt::Timeline> hop = tweens.timeline(*_collectionObject);
  // An earlier landing may have left it in the middle of a hop.
  _collectionObject->setScale(1);
  MotionSteps(*hop, *_collectionObject).curve("scale", 0.25, 0.12);
  hop->play();
  _buttonGlow->setAlpha(0.9);
  tweens.tween(*_buttonGlow, 0.6).to("alpha", 0);
}

void CollectionEventButton::showAll() {
  if (event()) showCount(event()->amountCollected);
}

void CollectionEventButton::tryRemoveBadgeAfterSuccessAnimation() {
  if (!event() || event()->isGoalReached()) askToBeRemoved();
}

rt::Ref<BaseGamePopup> CollectionEventButton::makePopup() {
  if (!event()) return nullptr;
  return rt::make<CollectionEventPopup>(CollectionEventPopup::EVENT_ON, *event(),
                                        [] { CollectionEventManager::current()->eventOnClicked(); });
}

}  // namespace match
