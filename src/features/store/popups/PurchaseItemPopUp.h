#pragma once

#include "features/store/AbstractStoreObject.h"
#include "ui/popup/BaseGamePopup.h"

namespace match {

// Shall this be bought for coins? It only asks: "purchase_item_confirm" is the yes, "purchase_item_exit_flow"
// everything else.
class PurchaseItemPopUp : public BaseGamePopup {
 public:
  explicit PurchaseItemPopUp(rt::Ref<AbstractStoreObject> purchaseData) : _item(std::move(purchaseData)) {}
  static const rt::Class& type();
  const rt::Class& classInfo() const override { return type(); }

  const std::string& getPurchaseItemName() const { return _item->name; }

 protected:
  void init(bool refresh = false) override;
  void onExit() override;
  void onExitCallback() override;

 private:
  void onBuy();

  const rt::Ref<AbstractStoreObject> _item;
};

}  // namespace match
