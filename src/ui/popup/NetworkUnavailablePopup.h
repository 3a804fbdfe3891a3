#pragma once

#include "ui/popup/DynamicPopUp.h"

namespace match {

// What the player wanted needs the network, and there is none.
class NetworkUnavailablePopup : public DynamicPopUp {
 public:
  // `callback` runs when the player has read it.
  explicit NetworkUnavailablePopup(Callback callback = {}, bool unlockOnExit = false);
  static const rt::Class& type();
  const rt::Class& classInfo() const override { return type(); }

  // Whoever waits for the player goes on.
  void nativeBackButtonClosePopup() override { closePopUp(_callback); }

 private:
  Callback _callback;
};

}  // namespace match
