#pragma once

#include "features/events/views/EventPopup.h"
#include "runtime/text/TextField.h"

namespace match {

class StreakManager;
class VideoGift;

// After a lost level: a video, and the row of wins goes on. Whoever doesn't want it has lost the row.
class StreakEventWatchAdPopup final : public EventPopup {
 public:
  StreakEventWatchAdPopup();
  static const rt::Class& type();
  const rt::Class& classInfo() const override { return type(); }
  void closePopUp(Callback actionCallback = {}, TweenMotion tweenMotion = {},
                  Callback closedCallback = {}) override;
  void nativeBackButtonClosePopup() override { onExit(); }

 protected:
  void init(bool refresh = false) override;
  void onExit() override;
  void onClosed() override;

 private:
  void onWatchAdStreak();
  void onVideoSeen();

  StreakManager& _manager;
  bool _isSaved = false, _isAnswered = false;

  rt::Ref<VideoGift> _present;
  rt::Ref<rt::Container> _adButton, _rewardSolo;
};

}  // namespace match
