#pragma once

#include "features/GameQuestions.h"
#include "runtime/core/Timers.h"
#include "ui/popup/BaseGamePopup.h"

namespace match {

// Says that an ad comes in a moment. It closes by itself, and then the ad follows; whoever closes it in
// another way sees none.
class InterstitialPromptPopup final : public BaseGamePopup {
 public:
  // In seconds, where nobody says how long, which is below 0.
  static constexpr double POPUP_TIME = 5;
  static void join(rt::Object& ads, GameQuestions& questions);

  InterstitialPromptPopup(double seconds, Callback next);
  static const rt::Class& type();
  const rt::Class& classInfo() const override { return type(); }

 protected:
  void init(bool refresh = false) override;
  void onExit() override;

 private:
  const double _seconds;
  const Callback _next;
  rt::Tween _timer;
};

}  // namespace match
