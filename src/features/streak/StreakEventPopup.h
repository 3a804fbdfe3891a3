#pragma once

#include "features/events/views/EventPopup.h"
#include "runtime/motion/Tweens.h"
#include "runtime/text/TextField.h"

namespace match {

class StreakManager;

// The companion and its row of won levels: a meter with a hat full of boosters at each step. After a level
// the row grows or melts away before the player's eyes, and a new hat comes forward.
class StreakEventPopup final : public EventPopup {
 public:
  enum class Occasion { LOOK, GROWN, LOST };

  // The green button closes it, and leads on to a level where there is a callback for that.
  explicit StreakEventPopup(Occasion occasion, Callback greenCallback = {}, Callback exitCallback = {});
  static const rt::Class& type();
  const rt::Class& classInfo() const override { return type(); }
  void nativeBackButtonClosePopup() override { onExit(); }

 protected:
  void init(bool refresh = false) override;
  void openSound() override;
  void onExit() override;
  void onOverlay(rt::Event& event) override;
  void onClosed() override;

 private:
  void showMeter();
  void showPrizes(int top);
  void fill(int from, int to, int top);
  void onFilled();
  // The hat that was won with this level.
  void celebrate(rt::Container& prize);
  void onCelebrated(rt::Container& prize);
  bool showPerk(rt::Container& prize);
  void showCollect();
  void setButtonsEnabled(bool isEnabled);
  void onGreen();
  void tellMap() const;
  bool isNewTier() const;

  StreakManager& _manager;
  const Callback _greenCallback;
  Occasion _occasion;
  const int _before, _streak;
  bool _isTold = false, _isShining = false;
  // The prize comes forward, everything else gets dark, and both go back.
  rt::Tween _flight, _shade, _return;

  rt::Ref<rt::Button> _greenButton;
  rt::Ref<rt::TextField> _greenButtonText, _eventTime, _bodyText;
  rt::Ref<rt::Container> _meter, _meterFill, _marks, _hats, _prizes, _confettiSprite;
  rt::Ref<rt::DisplayObject> _animateTarget, _overlay;
};

}  // namespace match
