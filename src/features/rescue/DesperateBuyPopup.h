#pragma once

#include "features/events/views/EventPopup.h"

namespace match {

class AbstractStoreObject;

// What lies in the rescue bundle, what it costs, and how long it can still be had. Over a level that is about
// to be lost, closing it loses the level.
class DesperateBuyPopup final : public EventPopup {
 public:
  // `left` follows when it's closed without buying, `bought` when the payment has begun.
  DesperateBuyPopup(Callback left, Callback bought);
  static const rt::Class& type();
  const rt::Class& classInfo() const override { return type(); }

 protected:
  void init(bool refresh = false) override;
  void onExitCallback() override;

 private:
  void showTime();
  void onBuy();

  const Callback _left, _bought;
  const rt::Ref<AbstractStoreObject> _pack;
  rt::Ref<rt::TextField> _timerTxt, _offerTxt, _priceTxt, _disablePriceTxt, _coinsTxt;
  rt::Ref<rt::Button> _buyButton;
  rt::Ref<rt::DisplayObject> _disableBtn;
  rt::Ref<rt::Container> _containers;
};

}  // namespace match
