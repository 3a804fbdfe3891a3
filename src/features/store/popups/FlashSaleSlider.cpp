#include "features/store/popups/FlashSaleSlider.h"

#include "runtime/core/Log.h"
#include "runtime/stage/Quad.h"
#include "ui/layout/LayoutUse.h"

namespace match {
namespace {

constexpr double SCALE = 0.5;

}  // namespace

const rt::Class& FlashSaleSlider::type() {
  static const rt::Class& type =
      rt::Class::define<FlashSaleSlider>("com.vessoria.match.ui.popup.FlashSaleSlider", BaseGamePopup::type())
          .fields<&FlashSaleSlider::_saleButton, &FlashSaleSlider::_timerText>();
  return type;
}
RT_CLASS(FlashSaleSlider)
USES_LAYOUT(FlashSaleSlider, "FlashSaleLayout")

void FlashSaleSlider::displayPopUp(Callback actionCallback, TweenMotion, Overlay, bool) {
  _ended = std::move(actionCallback);
  const Overlay nothing = [] {
    const auto quad = rt::make<rt::Quad>(1.0, 1.0, 0u);
    quad->setAlpha(0);
    quad->setTouchable(false);
    return quad;
  };
  BaseBannerSlider::displayPopUp({}, TweenInFromLeft, nothing, false);
}

void FlashSaleSlider::init(bool refresh) {
  buildLayout("FlashSaleLayout");
  _layoutSprite->setScale(SCALE);
  _saleButton->on("triggered", *this, [this](rt::Event&) { closePopUp(_ended); });
  showTime();
  BaseBannerSlider::init(refresh);
  if (!refresh) countDown();
}

void FlashSaleSlider::countDown() {
  UiKit::tweens().after(1, *this, [this] {
    if (_left == 0) return closePopUp(_ended);
    --_left;
    showTime();
    countDown();
  });
}

void FlashSaleSlider::showTime() {
  _timerText->setText(rt::join(_left < 10 ? "00:0" : "00:", _left));
}

void FlashSaleSlider::centerPopUp() {
  setPosition(0, LayoutUtils::stageHeight() / 4);
}

}  // namespace match
