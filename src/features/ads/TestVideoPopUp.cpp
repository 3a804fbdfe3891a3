/*
 * Covers the game with a popup while `TestAdService` has a video open. `join` makes a new popup at
 * each OPENED event and closes it at CLOSED or FAILED. The cross and the back button only tell the
 * service to leave; its CLOSED event then closes the popup.
 */
#include "features/ads/TestVideoPopUp.h"

#include "features/ads/TestAdService.h"
#include "ui/layout/LayoutUse.h"

namespace match {

const rt::Class& TestVideoPopUp::type() {
  using Me = TestVideoPopUp;
  static const rt::Class& type = rt::Class::define<Me>("match.TestVideoPopUp", BaseGamePopup::type())
                                     .fields<&Me::_bar, &Me::_leaveButton>();
  return type;
}
RT_CLASS(TestVideoPopUp)
USES_LAYOUT(TestVideoPopUp, "TestVideoLayout")

TestVideoPopUp::TestVideoPopUp(TestAdService& service) : _service(service) {
  _overlayAlpha = 1;
}

void TestVideoPopUp::join(TestAdService& service) {
  service.on(AdService::OPENED, service, [&service](rt::Event&) {
    const auto video = rt::make<TestVideoPopUp>(service);
    for (const std::string_view end : {AdService::CLOSED, AdService::FAILED})
      service.once(end, *video, [video = video.get()](rt::Event&) { video->closePopUp([] {}, NoTween); });
    video->displayPopUp({}, NoTween);
  });
}

void TestVideoPopUp::init(bool refresh) {
  buildLayout("TestVideoLayout");
  _leaveButton->on("triggered", *this, [this](rt::Event&) { _service.leave(); });
  const auto fill = [bar = _bar.get()](double value) { bar->update(value); };
  fill(0);
  // The bar takes as long as a seen video, so both end together. One that ends after 1 second
  // leaves it about a fifth full.
  UiKit::tweens()
      .tween(*_bar, TestAdService::LASTS)
      .to(
          "progress", [bar = _bar.get()] { return bar->progress(); }, fill, 1)
      .ease(rt::Ease::linear);
  BaseGamePopup::init(refresh);
}

void TestVideoPopUp::nativeBackButtonClosePopup() {
  _service.leave();
}

// The game has moved on without it.
void TestVideoPopUp::onExitCallback() {
  // After CLOSED or FAILED this does nothing, as the video no longer counts as open.
  _service.leave();
}

}  // namespace match
