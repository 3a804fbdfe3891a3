#pragma once

#include "features/season/SeasonPopup.h"

namespace match {

// Offers the pass: what it gives, for how long still, and what it costs. It's paid with real money, and
// whatever comes of that comes after this popup.
class SeasonPassActivateLayout final : public SeasonPopup {
 public:
  static const rt::Class& type();
  const rt::Class& classInfo() const override { return type(); }

 protected:
  void init(bool refresh = false) override;

 private:
  void onActivate();

  rt::Ref<rt::Container> _rewards;
  rt::Ref<rt::Button> _activateBtn, _exitBtn;
  rt::Ref<rt::TextField> _timeText;
};

}  // namespace match
