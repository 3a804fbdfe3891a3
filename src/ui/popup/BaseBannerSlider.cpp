#include "ui/popup/BaseBannerSlider.h"

#include "app/NotificationType.h"

namespace match {
namespace {

using Steps = BaseGamePopup::Steps;

constexpr double SLIDES = BaseBannerSlider::TWEEN_DURATION_SECONDS, FOLLOWS = 0.65;

// The topmost child whose name contains that.
rt::DisplayObject* childLike(const rt::Container& container, std::string_view part) {
  for (int i = container.childCount(); i-- > 0;) {
    if (container.childAt(i)->name().find(part) != std::string::npos) return container.childAt(i);
  }
  return nullptr;
}

// Slides the objects in over so many points. What is to follow waits unseen until they are there.
Steps slide(BaseGamePopup& banner, const std::vector<rt::DisplayObject*>& objects, double way,
            rt::DisplayObject* follower) {
  Steps steps;
  for (rt::DisplayObject* object : objects) {
    if (object == follower) continue;
    steps.push_back({.tweenObject = object,
                     .durationSeconds = SLIDES,
                     .ease = "linear",
                     .startX = object->x() - way,
                     .endX = object->x()});
  }
  if (follower && !steps.empty()) {
    follower->setVisible(false);
    steps.front().onComplete = [follower = rt::Ref<rt::DisplayObject>(follower)] {
      follower->setVisible(true);
    };
    steps.push_back({.tweenObject = follower,
                     .durationSeconds = FOLLOWS,
                     .delay = SLIDES,
                     .ease = "BackDecelerate",
                     .startX = -follower->width() / 2,
                     .endX = follower->x()});
  }
  if (rt::DisplayObject* balloon = banner.child("hotAirBalloon")) {
    const double end = LayoutUtils::stageWidth() + balloon->width() / 2;
    steps.push_back({.tweenObject = balloon,
                     .durationSeconds = (end - balloon->x()) * SLIDES / std::abs(way),
                     .delay = SLIDES,
                     .ease = "linear",
                     .endX = end});
  }
  return steps;
}

Steps slideContent(BaseGamePopup& banner, double way) {
  auto* content = dynamic_cast<rt::Container*>(banner.childAt(0));
  return content ? slide(banner, {content}, way, childLike(*content, "_main")) : Steps();
}

Steps slideChildren(BaseGamePopup& banner, double way) {
  std::vector<rt::DisplayObject*> children;
  for (int i = banner.childCount(); i-- > 0;) children.push_back(banner.childAt(i));
  return slide(banner, children, way, childLike(banner, "pemble"));
}

// A little of it is seen at once.
double fromLeft() {
  return LayoutUtils::stageWidth() - 40;
}

}  // namespace

Steps BaseBannerSlider::TweenInFromLeft(BaseGamePopup& popup, double) {
  return slideContent(popup, fromLeft() / popup.scale());
}

Steps BaseBannerSlider::TweenInFromRightFit(BaseGamePopup& popup, double) {
  return slideContent(popup, -LayoutUtils::stageWidth());
}

Steps BaseBannerSlider::TweenInFromLeftThenPemble(BaseGamePopup& popup, double) {
  return slideChildren(popup, fromLeft());
}

Steps BaseBannerSlider::TweenInFromRightThenPemble(BaseGamePopup& popup, double) {
  return slideChildren(popup, -LayoutUtils::stageWidth());
}

void BaseBannerSlider::closePopUp(Callback actionCallback, TweenMotion tweenMotion, Callback closedCallback) {
  if (!isOpen() || isClosing()) return;
  if (!std::exchange(_musicStarted, true)) onFirstClose();
  BaseSlider::closePopUp(std::move(actionCallback), std::move(tweenMotion), std::move(closedCallback));
}

void BaseBannerSlider::onFirstClose() {
  _notificationDispatcher.dispatchEventWith(NotificationType::START_GAME_MUSIC);
}

void BaseBannerSlider::initListeners() {
  BaseSlider::initListeners();
  on<&BaseBannerSlider::onTouched>("touch", *this);
}

void BaseBannerSlider::onTouched(rt::Event& event) {
  if (rt::Touch::tapped(event)) closePopUp();
}

}  // namespace match
