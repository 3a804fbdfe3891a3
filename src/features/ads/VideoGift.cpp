/*
 * Runs a button that asks for a video and stays locked until the end is known. A press checks the
 * network, locks the buttons and only then sends the event. Whoever plays the video must call
 * `settle` or `fail` afterwards to release them. A button created while a video is already awaited
 * starts disabled and checks each frame whether the wait is over.
 */
#include "features/ads/VideoGift.h"

#include "app/display/DisplayUtils.h"
#include "config/TextManager.h"
#include "features/Singleton.h"
#include "ui/layout/LayoutUse.h"
#include "ui/popup/DynamicPopUp.h"
#include "ui/popup/NetworkUnavailablePopup.h"

namespace match {
namespace {

constexpr double PICTURE = 64;
// Of the button, below what looks out of the present.
constexpr double MIDDLE_X = 118, MIDDLE_Y = 82;

}  // namespace

const rt::Class& VideoGift::type() {
  using Me = VideoGift;
  static const rt::Class& type = rt::Class::define<Me>("match.VideoGift", ContainerButton::type())
                                     .fields<&Me::_picture, &Me::_giftText>();
  return type;
}
RT_CLASS(VideoGift)
USES_LAYOUT(VideoGift, "VideoGiftLayout")

VideoGift::VideoGift(std::string_view picture, std::string text)
    : _startPicture(picture), _startText(std::move(text)) {}

void VideoGift::onCreated() {
  ContainerButton::onCreated();
  UiKit& kit = UiKit::instance();
  // The picture and the text field belong to this layout, so it has to be loaded before either is
  // set below.
  const UIBuilder::Loaded built = kit.load("VideoGiftLayout", this);
  addChild(built.object);
  kit.uiBuilder().tweenBuilder()->start(*built.object, built.params);
  setPivot(MIDDLE_X, MIDDLE_Y);
  setPicture(_startPicture);
  _giftText->setText(_startText);
  if (!kit.isVideoAwaited()) return;
  // The one who has asked for that video hears how it ends, but may have been closed and opened anew.
  setEnabled(false);
  on<&VideoGift::onEnterFrame>("enterFrame", *this);
}

void VideoGift::onEnterFrame() {
  // The frame check can't tell how the video ended, so it allows another request. `settle` also
  // stops the check, whoever calls it first.
  if (!UiKit::instance().isVideoAwaited()) settle(true);
}

void VideoGift::setPicture(std::string_view picture) {
  DisplayUtils::showInBox(PICTURE, *_picture, UiKit::instance().assets.getTexture(picture));
}

// The popup may have been built anew meanwhile.
void VideoGift::holdBack(std::vector<rt::Ref<rt::Button>> others) {
  _others = std::move(others);
  // `onCreated` locks only this button; the others have to be stored first so that `wait` can
  // reach them.
  if (UiKit::instance().isVideoAwaited()) wait();
}

void VideoGift::wait() {
  setEnabled(false);
  for (const rt::Ref<rt::Button>& other : _others) other->setEnabled(false);
}

void VideoGift::settle(bool mayAskAgain) {
  off<&VideoGift::onEnterFrame>("enterFrame", *this);
  setEnabled(mayAskAgain);
  // They are enabled whatever their state was before, so pass `holdBack` only buttons that should
  // work afterwards.
  for (const rt::Ref<rt::Button>& other : _others) other->setEnabled(true);
}

void VideoGift::fail() {
  settle(true);
  const TextManager texts;
  rt::make<DynamicPopUp>(DynamicPopUp::Message{.title = texts.getText("view_vid_failure_title"),
                                               .body = texts.getText("view_video_failure_1")})
      ->displayPopUp();
}

void VideoGift::trigger() {
  if (!Singleton::instance().networkAvailable())
    return rt::make<NetworkUnavailablePopup>(offline)->displayPopUp();
  // Locked before the event goes out: a listener may settle at once, and locking after that would
  // leave the buttons disabled.
  wait();
  ContainerButton::trigger();
}

}  // namespace match
