/*
 * Declares a store popup that keeps two scroll lists, of which init fills and shows one.
 */
#pragma once

#include "features/store/popups/BaseStorePopup.h"
#include "runtime/controls/ScrollContainer.h"
#include "runtime/text/TextField.h"

namespace match {

// The plain coin store: nothing but packs of coins, the same for everybody.
class StorePopUp : public BaseStorePopup {
 public:
  // A minAmount above 0 leaves out smaller packs and changes the title.
  explicit StorePopUp(int minAmount = 0) : BaseStorePopup(minAmount) { _growsToStage = true; }
  static const rt::Class& type();
  const rt::Class& classInfo() const override { return type(); }

 protected:
  void init(bool refresh = false) override;
  rt::Value getTrackData() const override;

 private:
  void onSaleButtonPressed();

  // These and the fields below are not to be used before init has built the layout.
  rt::Ref<rt::TextField> _titleField;
  rt::Ref<rt::Container> _noAdsSubTitle, _saleLayout;
  rt::Ref<rt::Button> _buySaleButton;
  rt::Ref<rt::ScrollContainer> _fullStoreScrollerContainer, _smallerStoreScrollerContainer;
};

}  // namespace match
