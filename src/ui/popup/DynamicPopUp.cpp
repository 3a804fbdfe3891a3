/*
 * Builds a popup from a Message and sends each way of leaving it through closePopUp. The
 * constructor settles the list of buttons once, and init then makes the content from the stored
 * message at each showing, so a change to the message outlasts a showing. A pressed button either
 * closes with its own action or leaves as the cross does, through onExit. The callback given to
 * beforeOnExit is shared by these paths, which empty it or run it depending on how the popup is
 * left.
 */
#include "ui/popup/DynamicPopUp.h"

#include <algorithm>

#include "app/NotificationType.h"
#include "assets/Fonts.h"
#include "config/TextManager.h"
#include "runtime/core/Log.h"
#include "runtime/stage/Image.h"
#include "ui/buttons/VSScaleButton.h"
#include "ui/layout/LayoutUse.h"
#include "ui/popup/TitleRibbon.h"

namespace match {

const rt::Class& DynamicPopUp::type() {
  static const rt::Class& type =
      rt::Class::define<DynamicPopUp>("com.vessoria.match.ui.popup.DynamicPopUp", BaseGamePopup::type());
  return type;
}
RT_CLASS(DynamicPopUp)
USES_LAYOUT(DynamicPopUp, "DynamicPopUpLayout", "generic_popup_bg_small", "generic_exit", "generic_box_white",
            "dynamic_body", "titleribbon_instance", "dynamic_button_group_instance")
USES_LAYOUT(DynamicPopUp, "DynamicPopUpWithImageLayout", "generic_popup_bg", "dynamic_image_instance",
            "generic_exit", "generic_box_white", "dynamic_body", "titleribbon_instance",
            "dynamic_button_group_instance")

DynamicPopUp::DynamicPopUp(Message message) : _message(std::move(message)) {
  constexpr size_t MAX_NUM_BUTTONS = 2;
  std::vector<ButtonData>& buttons = _message.buttons;
  // An empty list becomes a single "OK" unless the message hides its buttons; of three buttons the
  // first two stay and the third is dropped.
  if (buttons.empty() && !_message.hideButtons) buttons.push_back({TextManager().getText("ok")});
  if (buttons.size() > MAX_NUM_BUTTONS) buttons.resize(MAX_NUM_BUTTONS);
}

void DynamicPopUp::init(bool refresh) {
  // The texture name alone chooses the layout, and the background has another name in each, so
  // both choices must agree.
  const bool hasPicture = !_message.textureName.empty();
  useLayout(hasPicture ? "DynamicPopUpWithImageLayout" : "DynamicPopUpLayout");
  place({hasPicture ? "generic_popup_bg" : "generic_popup_bg_small", "generic_box_white"});
  if (!_message.hideExitButton) place({"generic_exit"});
  _body = placeText("dynamic_body", _message.body, Fonts::Caption_Size46_Color84253F, 42);
  if (hasPicture)
    place("dynamic_image_instance", rt::make<rt::Image>(_assetManager.getTexture(_message.textureName)));
  if (!_message.title.empty()) place("titleribbon_instance", rt::make<TitleRibbon>(_message.title));
  initButtonGroup();
  BaseGamePopup::init(refresh);
}

void DynamicPopUp::initButtonGroup() {
  const auto group = rt::make<rt::Container>();
  const SubObject& frame = entry("dynamic_button_group_instance");
  place(frame.name, group);
  // The pivot comes from the frame's size, since the group is still empty here and has no size of
  // its own.
  group->setPivot(frame.width / 2.0, frame.height / 2.0);
  LayoutUtils::Objects row;
  std::vector<VSTextField*> labels;
  for (size_t i = 0; i < _message.buttons.size(); ++i) {
    const ButtonData& data = _message.buttons[i];
    const bool isGreen = data.upState == LabelButton::GREEN;
    const auto button = rt::make<VSScaleButton>(data.text, data.upState,
                                                VSScaleButton::Look{.animDelay = isGreen ? 1.0 : 2.0});
    button->setName(rt::join("dynamic_button_", i));
    button->setPivot(button->width() / 2, button->height() / 2);
    button->setY(frame.height / 2.0);
    // The handler keeps the index, not the button's data, and press looks the data up in the
    // message.
    button->on("triggered", *this, [this, i](rt::Event&) { press(i); });
    group->addChild(button);
    row.push_back(button.get());
    labels.push_back(&button->label());
  }
  // One doesn't speak louder than the other.
  double size = labels.empty() ? 0 : labels[0]->fontSize();
  // The smallest size wins: labels that came out at 40 and 32 are both set to 32. With no buttons
  // both loops do nothing.
  for (const VSTextField* label : labels) size = std::min(size, label->fontSize());
  for (VSTextField* label : labels) label->setFontSize(size);
  LayoutUtils::hCenterDisplayObjects(row, frame.width);
}

void DynamicPopUp::press(size_t index) {
  // Dropped before anything closes, so that neither onExit nor closePopUp finds it after the first
  // button.
  if (index == 0) _beforeOnExit = {};
  const Callback action = _message.buttons[index].onTrigger;
  if (action) {
    // This way passes onExit by, so after the second button the callback still runs if
    // callbackOnClose is set, and otherwise not.
    closePopUp(action);
  } else {
    onExit();
  }
}

void DynamicPopUp::onExit() {
  // Taken out of the member before it is called, so closePopUp below can't run it a second time
  // when callbackOnClose is set.
  if (const Callback callback = std::exchange(_beforeOnExit, {})) callback();
  closePopUp();
}

void DynamicPopUp::closePopUp(Callback actionCallback, TweenMotion tweenMotion, Callback closedCallback) {
  // A second call while the popup is going, or after it has gone, must not send the notifications
  // again.
  if (!isOpen() || isClosing()) return;
  // The back key comes straight here without onExit, so this is where its callback runs, and only
  // if callbackOnClose is set.
  if (_beforeOnExit && callbackOnClose) _beforeOnExit();
  _notificationDispatcher.dispatchEventWith(NotificationType::CLOSE_DYNAMIC_POPUP);
  BaseGamePopup::closePopUp(std::move(actionCallback), std::move(tweenMotion), std::move(closedCallback));
  if (resetTextures) _notificationDispatcher.dispatchEventWith(NotificationType::REFRESH_TEXTURES);
}

void DynamicPopUp::onLeave() {
  const auto& lockRotation = UiKit::instance().lockRotation;
  // The function may be unset, hence the test before the call.
  if (_message.unlockOnExit && lockRotation) lockRotation(false);
  BaseGamePopup::onLeave();
}

void DynamicPopUp::setText(std::string body) {
  _message.body = std::move(body);
  // The field is there only once init has made it, and may have been disposed of since; the stored
  // text serves the next showing.
  if (_body && !_body->isDisposed()) _body->setText(_message.body);
}

}  // namespace match
