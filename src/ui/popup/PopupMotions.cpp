// How popups come and go.

#include "ui/popup/BaseGamePopup.h"

namespace match {
namespace {

constexpr std::string_view BACK_DECELERATE = "BackDecelerate";

using Steps = BaseGamePopup::Steps;

// From so far away to where it is, or from there to so far away.
PopupTweenSpec come(rt::DisplayObject& object, double dx, double dy) {
  // The object's present position is taken as its goal, so it must be laid out before this is
  // called. At x 300 with dx 800 it starts at 1100 and ends at 300.
  return {.tweenObject = &object,
          .startX = object.x() + dx,
          .startY = object.y() + dy,
          .endX = object.x(),
          .endY = object.y()};
}
PopupTweenSpec go(rt::DisplayObject& object, double dx, double dy) {
  // With no start given, the object leaves from wherever it is.
  return {.tweenObject = &object, .endX = object.x() + dx, .endY = object.y() + dy};
}

Steps scaled(PopupTweenSpec step, double scale) {
  // Only the start of the scale is set, so the object takes this size at once and keeps it while
  // it moves.
  step.startScaleX = step.startScaleY = scale;
  return {step};
}

// The topmost first, each a little later than the one before.
template <class Make>
Steps eachChild(const BaseGamePopup& popup, const Make& make) {
  Steps steps;
  // Counts down from the last child, which is drawn on top. A popup without children gives an
  // empty list.
  for (int i = popup.childCount(); i-- > 0;) {
    PopupTweenSpec step = make(*popup.childAt(i));
    // The steps made so far give the delay: 0, 0.125, 0.25 seconds and so on. A step lasts 0.25 by
    // default, so each child sets off when the one before is halfway.
    step.delay = BaseGamePopup::TWEEN_DURATION_SECONDS / 2 * static_cast<double>(steps.size());
    steps.push_back(step);
  }
  return steps;
}

}  // namespace

Steps BaseGamePopup::NoTween(BaseGamePopup&, double) {
  return {};
}

Steps BaseGamePopup::GrowAndAppear(BaseGamePopup& popup, double useScale) {
  // Only the scale is tweened; the popup stays where it was centred.
  return {{.tweenObject = &popup,
           .ease = "backOut",
           .startScaleX = 0,
           .startScaleY = 0,
           .endScaleX = useScale,
           .endScaleY = useScale}};
}

Steps BaseGamePopup::ShrinkAndDisappear(BaseGamePopup& popup, double useScale) {
  return {{.tweenObject = &popup,
           .ease = "backIn",
           .startScaleX = useScale,
           .startScaleY = useScale,
           .endScaleX = 0,
           .endScaleY = 0}};
}

Steps BaseGamePopup::TweenInFromRight(BaseGamePopup& popup, double useScale) {
  return scaled(come(popup, LayoutUtils::stageWidth(), 0), useScale);
}

Steps BaseGamePopup::TweenOutToLeft(BaseGamePopup& popup, double useScale) {
  return scaled(go(popup, -LayoutUtils::stageWidth(), 0), useScale);
}

Steps BaseGamePopup::TweenInFromBottom(BaseGamePopup& popup, double useScale) {
  return scaled(come(popup, 0, LayoutUtils::stageHeight()), useScale);
}

Steps BaseGamePopup::TweenOutToBottom(BaseGamePopup& popup, double) {
  // The scale isn't touched here, so the popup leaves at the size it has.
  return {go(popup, 0, LayoutUtils::stageHeight())};
}

// The popup's scale is ignored, since the steps move the children and not the popup itself.
Steps BaseGamePopup::TweenInFromTopChildren(BaseGamePopup& popup, double) {
  return eachChild(popup, [](rt::DisplayObject& child) {
    PopupTweenSpec step = come(child, 0, -LayoutUtils::stageHeight());
    step.ease = BACK_DECELERATE;
    return step;
  });
}

Steps BaseGamePopup::TweenOutToBottomChildren(BaseGamePopup& popup, double) {
  return eachChild(popup, [](rt::DisplayObject& child) { return go(child, 0, LayoutUtils::stageHeight()); });
}

Steps BaseGamePopup::TweenInFromTop(BaseGamePopup& popup, double useScale) {
  // The offset is negative because y grows downwards: on a stage 1000 high, a popup resting at 400
  // starts at -600.
  PopupTweenSpec step = come(popup, 0, -LayoutUtils::stageHeight());
  step.ease = BACK_DECELERATE;
  return scaled(step, useScale);
}

}  // namespace match
