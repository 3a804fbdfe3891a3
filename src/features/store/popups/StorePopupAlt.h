#pragma once

#include "features/store/popups/BaseStorePopup.h"
#include "runtime/controls/ScrollContainer.h"
#include "runtime/text/TextField.h"

namespace match {

// The coin store under its awning, as large as the screen: first what suits the player, then everything.
class StorePopupAlt : public BaseStorePopup {
 public:
  explicit StorePopupAlt(int minAmount = 0) : BaseStorePopup(minAmount) {}
  static const rt::Class& type();
  const rt::Class& classInfo() const override { return type(); }

 protected:
  void init(bool refresh = false) override;
  void centerPopUp() override;
  void initListeners() override;
  void onExit() override { closePopUp(); }
  void onExitCallback() override;

 private:
  void arrange();
  void fill();
  void fit();
  void raiseCoins(double room);
  void showCoins();
  void onMore();
  void onDisclosure();

  rt::Ref<rt::Container> _banner, _bottomPart;
  rt::Ref<rt::TextField> _bannerText, _coinAmount, _disclosureText;
  rt::Ref<rt::Container> _coins;
  rt::Ref<rt::Button> _moreButton, _storeDisclosure;
  rt::Ref<rt::ScrollContainer> _scrollContainer;
  bool _isExtended = false;
  // Of the rows, so that those of the first page fit.
  double _rowScale = 1;
};

}  // namespace match
