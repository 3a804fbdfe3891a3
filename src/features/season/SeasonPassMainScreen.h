#pragma once

#include <functional>
#include <string>
#include <vector>

#include "features/season/SeasonFullPopup.h"
#include "features/season/SeasonPassMilestoneLayout.h"
#include "runtime/controls/ScrollContainer.h"

namespace match {

// The season on the whole screen: what it restores, the milestone that is being filled, and all of them with
// their rewards. A new milestone is celebrated first, a pass that was just bought as well. Belisande explains
// it to those who are new, and has the last word when all is done.
//
// While rewards wait, claiming them is the only way on.
class SeasonPassMainScreen final : public SeasonFullPopup {
 public:
  static const rt::Class& type();
  const rt::Class& classInfo() const override { return type(); }

 protected:
  void init(bool refresh = false) override;
  void centerPopUp() override;
  void initListeners() override;
  void onExit() override;
  void onClosed() override;

 private:
  using Then = std::function<void()>;
  using Step = SeasonPassVisualManager::Step;
  // What Belisande says, what of the layout stays bright meanwhile, and what follows the tap.
  struct Speech {
    std::string key;
    std::string_view bright;
    Then then;
  };

  void arrange();
  void addMilestones();
  int currentRow() const;
  void updateRows();
  void showActivated();
  void showButtons();
  void setEnabled(bool enabled);
  void setTopFillBar(bool isNewLevel);

  void celebrateNewLevel();
  void animateNewLevelLight();
  void topBarLevelUp();
  void shineNewLevel();
  void scrollToCurrent();
  void scrollToEnd();
  void scrollToRow(int row, double seconds);
  double placeOfList() const;

  void onPlay();
  void onHelp();
  void onActivate();
  void onClaim();
  void onClaimed();
  void onPassActivated();
  void awaitUnlock();
  void unlock();
  void onExpired();
  bool verifySeasonComplete();

  void say(Speech speech);
  void onSpeech();
  void explain(Step step);
  void sayFarewell();

  std::vector<rt::Ref<SeasonPassMilestoneLayout>> _rows;
  Speech _speechNow;
  bool _isCelebrating = false;
  // To which the list is on its way by itself; -1 at rest.
  int _rowAhead = -1;
  // Belisande has led the player back to where the list begins.
  bool _wasAtStart = false;
  // The popup of a completed season follows, whose music begins before this screen has gone.
  bool _leadsToFanfare = false;

  rt::Ref<rt::DisplayObject> _panel, _above, _below;
  rt::Ref<rt::Image> _light, _footCounter;
  rt::Ref<rt::Container> _objectContainer, _meterContainer, _payerTitle, _foot, _animation, _speech;
  rt::Ref<rt::TextField> _timerText, _amountToReach, _meterCurrentLevel, _speechText;
  rt::Ref<rt::ScrollContainer> _scrollContainer;
  rt::Ref<rt::Button> _activateButton, _helpBtn, _exitBtn, _playBtn, _claimBtn, _belisandeTexts;
};

}  // namespace match
