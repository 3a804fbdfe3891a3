/*
 * Builds the AccountDeleter with popups as its way of talking to the player, so that the deleter
 * itself needs to know nothing of them.
 */
#include "features/account/AccountPopups.h"

#include "config/TextManager.h"
#include "features/Singleton.h"
#include "features/account/DeleteAccountDeletingPopup.h"
#include "features/support/SupportRequest.h"
#include "ui/popup/DynamicPopUp.h"

namespace match {

rt::Ref<AccountDeleter> AccountPopups::makeDeleter(Singleton& singleton) {
  // Serves the deleting and the restart message alike, as the layout name tells them apart.
  const auto show = [](std::string_view layout) {
    rt::make<DeleteAccountDeletingPopup>(std::string(layout))->displayPopUp();
  };
  const auto showFailure = [] {
    const TextManager texts;
    rt::make<DynamicPopUp>(DynamicPopUp::Message{.title = texts.getText("dynamic_title_uhoh"),
                                                 .body = texts.getText("account_delete_failed")})
        ->displayPopUp();
  };
  // The bus, the folder and the questions are held by reference and must outlive the deleter.
  return rt::make<AccountDeleter>(AccountDeleter::Services{singleton.bus(), singleton.engine().system.data,
                                                           singleton.questions(), show,
                                                           &SupportRequest::fallBack, showFailure});
}

}  // namespace match
