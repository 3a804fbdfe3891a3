#pragma once

#include "ui/popup/BaseGamePopup.h"

namespace match {

class Perk;

// The costume has helped: what it gave, and the energy that this took. Goes by itself. What the map has a
// counter for flies there.
class PerkPopup : public BaseGamePopup {
 public:
  // In seconds: when it flies, and how long the popup stays. That grows as soon as something has to fly.
  static inline double ANIMATION_START = 3, TIMEOUT = 4;

  // `seen` comes when it has gone, however that was.
  explicit PerkPopup(Perk& perk, Callback seen = {});
  static const rt::Class& type();
  const rt::Class& classInfo() const override { return type(); }

  void displayPopUp(Callback actionCallback = {}, TweenMotion tweenMotion = {}, Overlay overlay = {},
                    bool pause = true) override;

 protected:
  void init(bool refresh = false) override;
  void onDisplayPopUpTweenComplete(const Callback& actionCallback) override;
  void onOverlay(rt::Event& event) override;
  void onClosed() override;

 private:
  // What is counted at the top of the map, or beside the picture.
  struct Counter;
  static const Counter* counterOf(const Perk& perk);

  void layOverMap();
  void moveItemToHud();
  void count();

  rt::Weak<Perk> _perk;
  const Counter* _counter;
  Callback _seen;
  rt::Ref<rt::Container> _perksPopups;
  rt::Ref<rt::TextField> _plusEnergyAmount;
  rt::Ref<rt::DisplayObject> _globalEnergyIcon;
  rt::Ref<rt::Container> _item, _buttonMain;
  // The gift has arrived at its counter.
  bool _isAdded = false;
};

}  // namespace match
