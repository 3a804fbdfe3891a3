/*
 * Asks whether to quit, as a two-button message. The red button carries an action and the other
 * has none, so that one only closes the popup.
 */
#include "ui/popup/ConfirmQuitGamePopUp.h"

#include "config/TextManager.h"

namespace match {
namespace {

// Runs as the first button's action once the popup has gone, so the window is asked to close with
// no question left on it.
void leave() {
  rt::Window& window = *UiKit::instance().engine.window;
  window.setKeepAwake(false);
  window.askToClose();
}

}  // namespace

const rt::Class& ConfirmQuitGamePopUp::type() {
  static const rt::Class& type = rt::Class::define<ConfirmQuitGamePopUp>(
      "com.vessoria.match.ui.popup.ConfirmQuitGamePopUp", DynamicPopUp::type());
  return type;
}
RT_CLASS(ConfirmQuitGamePopUp)

ConfirmQuitGamePopUp::ConfirmQuitGamePopUp()
    : DynamicPopUp({.title = TextManager().getText("quit_game_confirm_title"),
                    .body = TextManager().getText("quit_game_confirm_body"),
                    .buttons = {{TextManager().getText("quit_game_button"), LabelButton::RED, leave},
                                {TextManager().getText("keep_playing")}}}) {}

}  // namespace match
