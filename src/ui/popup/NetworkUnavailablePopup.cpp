/*
 * Tells the player that the network is missing, with a single button. The callback is copied into
 * that button before the member takes the original, so the button and the back key both close with
 * the same action. Without a callback, either just closes.
 */
#include "ui/popup/NetworkUnavailablePopup.h"

#include "config/TextManager.h"

namespace match {

const rt::Class& NetworkUnavailablePopup::type() {
  static const rt::Class& type = rt::Class::define<NetworkUnavailablePopup>(
      "com.vessoria.match.ui.popup.NetworkUnavailablePopup", DynamicPopUp::type());
  return type;
}
RT_CLASS(NetworkUnavailablePopup)

NetworkUnavailablePopup::NetworkUnavailablePopup(Callback callback, bool unlockOnExit)
    : DynamicPopUp({.title = TextManager().getText("dynamic_title_uhoh"),
                    .body = TextManager().getText("network_unavailable_body"),
                    .buttons = {{TextManager().getText("ok"), LabelButton::GREEN, callback}},
                    .unlockOnExit = unlockOnExit}),
      _callback(std::move(callback)) {}

}  // namespace match
