#pragma once

#include "features/social/FriendsPopup.h"

namespace match {

// Tells players who have come far of the page where others meet. Nobody is asked twice.
class LikePagePopUp : public FriendsPopup {
 public:
  static const rt::Class& type();
  const rt::Class& classInfo() const override { return type(); }
  static bool popupFlowShow();
  // Or has said no.
  static bool alreadyLiked();

 protected:
  void init(bool refresh = false) override;
  void onExitCallback() override;

 private:
  static void openLikePage();
  void onButton();
};

}  // namespace match
