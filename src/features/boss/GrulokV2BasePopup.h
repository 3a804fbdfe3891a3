#pragma once

#include "features/boss/GrulokV2Context.h"
#include "features/events/views/EventPopup.h"

namespace match {

// What the popups about the bandit boss share: how long he stays, the hearts of the duel, and what there is
// to win. Each has a layout that is named like it. The back key is no answer to them.
class GrulokV2BasePopup : public EventPopup {
 public:
  static const rt::Class& type();
  const rt::Class& classInfo() const override { return type(); }
  std::string getPopupName() const override { return std::string(_popup); }

 protected:
  explicit GrulokV2BasePopup(std::string_view popup);
  // Without a second left, `ended` follows.
  void buildBoss(Callback ended = {});
  // In the places that the layout has for them.
  void showHearts(bool refresh) const;
  std::vector<RewardDef> promised(const rt::Value& reward) const;

  GrulokV2Context& _boss;
  rt::Ref<rt::Button> _goBtn;
  rt::Ref<RewardSpots> _prizes;

 private:
  const std::string_view _popup;
  // Once its prize is claimed, the duel is over.
  const int _grulokLives, _pomoLives;
  rt::Ref<rt::TextField> _timerTxt;
};

}  // namespace match
