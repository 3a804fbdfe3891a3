#include "editor/popups/BasePopupDev.h"

#include "app/NotificationType.h"
#include "runtime/controls/Plain.h"
#include "runtime/stage/Quad.h"

namespace match {
namespace {

constexpr double USUAL_SIZE = 400;

rt::Ref<rt::DisplayObject> darken() {
  const auto overlay = rt::make<rt::Quad>(1.0, 1.0, 0u);
  overlay->setAlpha(0.6);
  return overlay;
}

}  // namespace

BasePopupDev::BasePopupDev()
    : _backgroundSkin(rt::make<rt::Shape>(USUAL_SIZE, USUAL_SIZE, rt::plain::corner)) {
  _backgroundSkin->setFill(rt::plain::paper);
  _backgroundSkin->setLine(4, rt::plain::rim);
  addChild(_backgroundSkin);
  setSize(USUAL_SIZE, USUAL_SIZE);
}

void BasePopupDev::onCreated() {
  rt::Control::onCreated();
  stage().on<&BasePopupDev::onResize>("resize", *this);
  fit();
}

void BasePopupDev::onResize() {
  fit();
  VSPopUpManager& popups = *UiKit::instance().popups;
  if (popups.has(*this)) popups.centre(*this);
}

void BasePopupDev::setSize(double width, double height) {
  setWidth(width);
  setHeight(height);
  _backgroundSkin->setFrame({0, 0, width, height}, rt::plain::corner);
}

void BasePopupDev::add() {
  UiKit::instance().popups->add(this, {.overlay = darken});
}

void BasePopupDev::remove() {
  const rt::Ref<BasePopupDev> keep(this);
  if (UiKit::instance().popups->has(*this)) UiKit::instance().popups->remove(*this);
  resumeGame();
}

void BasePopupDev::resumeGame() {
  if (std::exchange(_holdsGame, false))
    UiKit::instance().bus.dispatchEventWith(NotificationType::RESUME_GAME);
}

// ---- Sliding

rt::Point BasePopupDev::middle() const {
  return {std::abs(stage().stageWidth() - width()) / 2, std::abs(stage().stageHeight() - height()) / 2};
}

void BasePopupDev::slideTo(rt::Point end, Call then) {
  UiKit::tweens().tween(*this, TWEEN_DURATION_SECONDS).to("x", end.x).to("y", end.y).then(std::move(then));
}

void BasePopupDev::displayPopUp(Call opened, Slide slide) {
  UiKit& kit = UiKit::instance();
  if (kit.popups->has(*this)) return;
  _holdsGame = true;
  kit.bus.dispatchEventWith(NotificationType::PAUSE_GAME);
  kit.popups->add(this, {.isCentred = false, .overlay = darken});
  const rt::Point centre = middle();
  const bool isFromRight = slide == Slide::IN_FROM_RIGHT;
  setPosition(isFromRight ? stage().stageWidth() : centre.x, isFromRight ? centre.y : stage().stageHeight());
  slideTo(centre, std::move(opened));
}

void BasePopupDev::closePopUp(Call closed, Slide slide) {
  const rt::Point centre = middle();
  setPosition(centre.x, centre.y);
  setTouchable(false);
  const rt::Point end = slide == Slide::OUT_TO_LEFT ? rt::Point{-width(), centre.y}
                                                    : rt::Point{centre.x, stage().stageHeight()};
  slideTo(end, [this, closed = std::move(closed)] {
    const rt::Ref<BasePopupDev> keep(this);
    if (closed) closed();
    remove();
  });
}

}  // namespace match
