#pragma once

#include "features/boss/GrulokV2BasePopup.h"

namespace match {

// "Give up?", before a level of the duel is lost. Below the hearts that are left stand its levels, this one
// as it would be then.
class GrulokV2Phase2InProgressPopup final : public GrulokV2BasePopup {
 public:
  // `leave` runs when the player does.
  explicit GrulokV2Phase2InProgressPopup(Callback leave)
      : GrulokV2BasePopup("GrulokV2Phase2InProgressPopup"), _leave(std::move(leave)) {}
  static const rt::Class& type();
  const rt::Class& classInfo() const override { return type(); }

 protected:
  void init(bool refresh = false) override;

 private:
  void setLevelButtons() const;

  const Callback _leave;
  rt::Ref<rt::Button> _exitBtn;
  rt::Ref<rt::Container> _levelButtonsContainer;
};

}  // namespace match
