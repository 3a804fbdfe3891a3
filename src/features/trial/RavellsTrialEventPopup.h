#pragma once

#include "features/events/views/EventPopup.h"
#include "features/trial/FirstTryWinEventInstance.h"

namespace match {

// How the trial stands: its levels, those that were won, and how far it is to the chests. The button leads to
// the next level, or to a chest.
//
// It may come over a level that was just lost; however it's closed, the player gets back to the map then.
class RavellsTrialEventPopup final : public EventPopup {
 public:
  explicit RavellsTrialEventPopup(FirstTryWinEventInstance& trial);
  static const rt::Class& type();
  const rt::Class& classInfo() const override { return type(); }

 protected:
  void prepare(Call ready) override;
  void init(bool refresh = false) override;
  void onExitCallback() override;
  void onClosed() override;

 private:
  void showLevels();
  void showChests();
  void onGreen();
  void play();

  const rt::Ref<FirstTryWinEventInstance> _trial;
  rt::Ref<rt::Button> _playBtn;
  rt::Ref<rt::Container> _levels, _progressBarContainer;
  rt::Ref<rt::DisplayObject> _goldenChest, _silverChest, _silverChest2;
  rt::Ref<rt::TextField> _playText, _timer, _progressText;
};

}  // namespace match
