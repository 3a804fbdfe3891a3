#pragma once

#include "ui/popup/BaseGamePopup.h"

namespace match {

// A short message: a title, a text, perhaps a picture, and up to two buttons.
//
//   rt::make<DynamicPopUp>(DynamicPopUp::Message{
//       .title = texts.getText("quit_game_confirm_title"),
//       .body = texts.getText("quit_game_confirm_body"),
//       .buttons = {{texts.getText("quit_game_button"), LabelButton::RED, [this] { leave(); }},
//                   {texts.getText("keep_playing")}}})->displayPopUp();
class DynamicPopUp : public BaseGamePopup {
 public:
  struct ButtonData {
    std::string text;
    std::string_view upState = LabelButton::GREEN;
    // Once the popup has gone. Without it the button only closes.
    Callback onTrigger = {};
  };
  struct Message {
    std::string title, body;
    // None is an "OK".
    std::vector<ButtonData> buttons = {};
    bool hideExitButton = true;
    // Not even the "OK".
    bool hideButtons = false;
    std::string textureName = {};
    // The screen may turn again when it has gone.
    bool unlockOnExit = false;
  };
  explicit DynamicPopUp(Message message);
  static const rt::Class& type();
  const rt::Class& classInfo() const override { return type(); }

  void setText(std::string body);
  // Runs when the popup is left by the cross, or by a button that does nothing else; the first button drops
  // it.
  void beforeOnExit(Callback callback) { _beforeOnExit = std::move(callback); }
  // It runs whenever the popup closes.
  bool callbackOnClose = false;
  // Textures are to be made anew after this popup.
  bool resetTextures = false;

  void closePopUp(Callback actionCallback = {}, TweenMotion tweenMotion = {},
                  Callback closedCallback = {}) override;

 protected:
  void init(bool refresh = false) override;
  void onExit() override;
  void onLeave() override;

 private:
  void initButtonGroup();
  void press(size_t index);

  Message _message;
  Callback _beforeOnExit;
  rt::Ref<VSTextField> _body;
};

}  // namespace match
