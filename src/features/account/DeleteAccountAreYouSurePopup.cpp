/*
 * Puts one step with its own layout on top of the base popup; its delete button leads on to the
 * info popup and deletes nothing yet.
 */
#include "features/account/DeleteAccountAreYouSurePopup.h"

#include "assets/Layouts.h"
#include "features/account/DeleteAccountInfoPopup.h"
#include "ui/layout/LayoutUse.h"

namespace match {

const rt::Class& DeleteAccountAreYouSurePopup::type() {
  static const rt::Class& type = rt::Class::define<DeleteAccountAreYouSurePopup>(
      "com.vessoria.match.ui.popup.DeleteAccountAreYouSurePopup", DeleteAccountBasePopup::type());
  return type;
}
RT_CLASS(DeleteAccountAreYouSurePopup)
USES_LAYOUT(DeleteAccountAreYouSurePopup, Layouts::DELETE_ACCOUNT_ARE_YOU_SURE)

DeleteAccountAreYouSurePopup::DeleteAccountAreYouSurePopup()
    : DeleteAccountBasePopup(Layouts::DELETE_ACCOUNT_ARE_YOU_SURE) {}

void DeleteAccountAreYouSurePopup::onDelete() {
  // The next step is made in the callback given to the close, not beside this one.
  closePopUp([] { rt::make<DeleteAccountInfoPopup>()->displayPopUp(); });
}

}  // namespace match
