/*
 * Shows a fixed message that there is no Facebook for this player, and runs the caller's callback
 * from the exit hook, with no logic of its own for the buttons.
 */
#include "features/social/FacebookNotEnabledPopup.h"

#include "config/TextManager.h"

namespace match {

const rt::Class& FacebookNotEnabledPopup::type() {
  static const rt::Class& type = rt::Class::define<FacebookNotEnabledPopup>(
      "com.vessoria.match.ui.popup.FacebookNotEnabledPopup", DynamicPopUp::type());
  return type;
}
RT_CLASS(FacebookNotEnabledPopup)

FacebookNotEnabledPopup::FacebookNotEnabledPopup(Callback callback)
    : DynamicPopUp({.title = TextManager().getText("dynamic_title_uhoh"),
                    .body = TextManager().getText("facebook_not_enabled_body")}),
      _callback(std::move(callback)) {}

void FacebookNotEnabledPopup::onExitCallback() {
  // The callback is empty by default, and then closing does nothing more.
  if (_callback) _callback();
}

}  // namespace match
