#pragma once

#include "ui/popup/DynamicPopUp.h"

namespace match {

// There is no network of friends for this player.
class FacebookNotEnabledPopup : public DynamicPopUp {
 public:
  // `callback` follows, however the player closes it.
  explicit FacebookNotEnabledPopup(Callback callback = {});
  static const rt::Class& type();
  const rt::Class& classInfo() const override { return type(); }

 protected:
  void onExitCallback() override;

 private:
  const Callback _callback;
};

}  // namespace match
