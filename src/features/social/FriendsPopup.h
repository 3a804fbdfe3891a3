#pragma once

#include "ui/popup/BaseGamePopup.h"

namespace match {

// A popup about the player's friends, whose pictures only come when one is opened.
class FriendsPopup : public BaseGamePopup {
 protected:
  void prepare(Call ready) override;
};

}  // namespace match
