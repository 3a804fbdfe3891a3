/*
 * A popup for one prize of either competition, which keeps its own copy of the notice and lets the
 * green button act once.
 */
#pragma once

#include "features/competitions/PVPEventManager.h"
#include "features/events/views/EventPopup.h"

namespace match {

// What a competition has brought, which is the player's already.
class PVPEventRewardPopup final : public EventPopup {
 public:
  // With isRace the race layout and texts are used, otherwise those of collecting.
  PVPEventRewardPopup(PVPNotice notice, bool isRace);
  static const rt::Class& type();
  const rt::Class& classInfo() const override { return type(); }
  std::string getPopupName() const override;

 protected:
  void init(bool refresh = false) override;

 private:
  void showWords();
  void onGreen();

  const PVPNotice _notice;
  const bool _isRace;
  // Set by the first tap and never cleared.
  bool _isTaken = false;
  // Made in init from the notice; onGreen dereferences it, so the button is wired up after it.
  rt::Ref<RewardSpots> _prizes;
  rt::Ref<rt::TextField> _bannerText, _contentText;
  rt::Ref<rt::Container> _rewardsContainer;
  rt::Ref<rt::DisplayObject> _effectContainer, _claimFx;
  rt::Ref<rt::Image> _runner;
  rt::Ref<rt::Button> _greenButton;
};

}  // namespace match
