#pragma once

#include "features/account/DeleteAccountBasePopup.h"

namespace match {

// Does the player really want to leave?
class DeleteAccountAreYouSurePopup : public DeleteAccountBasePopup {
 public:
  DeleteAccountAreYouSurePopup();
  static const rt::Class& type();
  const rt::Class& classInfo() const override { return type(); }

 protected:
  void onDelete() override;
};

}  // namespace match
