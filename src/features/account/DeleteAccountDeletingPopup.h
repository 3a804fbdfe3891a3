#pragma once

#include "ui/popup/BaseGamePopup.h"

namespace match {

// Says that the account is being deleted, or that the game has to be started again for that. It has no
// button: it goes when the deletion is called off.
class DeleteAccountDeletingPopup : public BaseGamePopup {
 public:
  explicit DeleteAccountDeletingPopup(std::string layoutName = {}) { _layoutName = std::move(layoutName); }
  static const rt::Class& type();
  const rt::Class& classInfo() const override { return type(); }

 protected:
  void init(bool refresh = false) override;
  void initListeners() override;

 private:
  void onFailed() { closePopUp(); }
};

}  // namespace match
