/*
 * Shows one of two messages by layout name, and closes itself on DELETE_ACCOUNT_CLOSE_POPUP.
 */
#include "features/account/DeleteAccountDeletingPopup.h"

#include "app/NotificationType.h"
#include "assets/Layouts.h"
#include "ui/layout/LayoutUse.h"

namespace match {

const rt::Class& DeleteAccountDeletingPopup::type() {
  // The constructor is registered with a string, as the class serves two layouts and has to be
  // told which.
  static const rt::Class& type =
      rt::Class::define<DeleteAccountDeletingPopup>("com.vessoria.match.ui.popup.DeleteAccountDeletingPopup",
                                                    BaseGamePopup::type())
          .constructor<std::string>();
  return type;
}
RT_CLASS(DeleteAccountDeletingPopup)
USES_LAYOUT(DeleteAccountDeletingPopup, Layouts::DELETE_ACCOUNT_DELETING, "description")
USES_LAYOUT(DeleteAccountDeletingPopup, Layouts::DELETE_ACCOUNT_RESTART, "description")

void DeleteAccountDeletingPopup::init(bool refresh) {
  buildLayout(std::string(_layoutName));
  BaseGamePopup::init(refresh);
}

void DeleteAccountDeletingPopup::initListeners() {
  BaseGamePopup::initListeners();
  // AccountDeleter sends this when support is about to be asked as well as on a failure.
  _notificationDispatcher.on<&DeleteAccountDeletingPopup::onFailed>(
      NotificationType::DELETE_ACCOUNT_CLOSE_POPUP, *this);
}

}  // namespace match
