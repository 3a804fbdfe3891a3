/*
 * Stands between the question and the copying of the number; its delete button opens the key popup
 * and deletes nothing itself.
 */
#include "features/account/DeleteAccountInfoPopup.h"

#include "assets/Layouts.h"
#include "features/account/DeleteAccountKeyPopup.h"
#include "ui/layout/LayoutUse.h"

namespace match {

const rt::Class& DeleteAccountInfoPopup::type() {
  static const rt::Class& type = rt::Class::define<DeleteAccountInfoPopup>(
      "com.vessoria.match.ui.popup.DeleteAccountInfoPopup", DeleteAccountBasePopup::type());
  return type;
}
RT_CLASS(DeleteAccountInfoPopup)
USES_LAYOUT(DeleteAccountInfoPopup, Layouts::DELETE_ACCOUNT_INFO)

DeleteAccountInfoPopup::DeleteAccountInfoPopup() : DeleteAccountBasePopup(Layouts::DELETE_ACCOUNT_INFO) {}

void DeleteAccountInfoPopup::onDelete() {
  // A new key popup is made each time, so its input starts out empty.
  closePopUp([] { rt::make<DeleteAccountKeyPopup>()->displayPopUp(); });
}

}  // namespace match
