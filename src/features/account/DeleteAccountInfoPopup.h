#pragma once

#include "features/account/DeleteAccountBasePopup.h"

namespace match {

// What goes with the account.
class DeleteAccountInfoPopup : public DeleteAccountBasePopup {
 public:
  DeleteAccountInfoPopup();
  static const rt::Class& type();
  const rt::Class& classInfo() const override { return type(); }

 protected:
  void onDelete() override;
};

}  // namespace match
