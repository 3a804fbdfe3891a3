#pragma once

#include "features/tower/MysteryTowerPopup.h"

namespace match {

// The way into the tower: a key leads up, and so does a climb that was left open.
class MysteryTowerMenuScreen final : public MysteryTowerPopup {
 public:
  static const rt::Class& type();
  const rt::Class& classInfo() const override { return type(); }
  using MysteryTowerPopup::displayAsScreen;

 protected:
  void init(bool refresh) override;
  void onExit() override;

 private:
  void onKeyAcquired();
  void onKeyUpdate();
  void onPlayButtonPressed();

  rt::Ref<rt::DisplayObject> _playButton, _helpButton, _plusKeysButton;
  rt::Ref<rt::Container> _pomoPosition, _freeEnterTimer;
  rt::Ref<rt::TextField> _amountOfKeysText, _freeEnterTimerText, _freeEnterAvailableText;
};

}  // namespace match
