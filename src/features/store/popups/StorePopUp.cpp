#include "features/store/popups/StorePopUp.h"

#include "config/TextManager.h"
#include "features/Singleton.h"
#include "features/store/StoreManager.h"
#include "features/store/popups/StoreRowAlt.h"
#include "ui/layout/LayoutUse.h"

namespace match {

const rt::Class& StorePopUp::type() {
  static const rt::Class& type =
      rt::Class::define<StorePopUp>("com.vessoria.match.ui.popup.StorePopUp", BaseStorePopup::type())
          .constructor<int>()
          .field<&StorePopUp::_titleField>("_titleField")
          .field<&StorePopUp::_fullStoreScrollerContainer>("_fullStoreScrollerContainer");
  return type;
}
RT_CLASS(StorePopUp)
USES_LAYOUT(StorePopUp, "StoreLayoutAlt")

void StorePopUp::init(bool refresh) {
  buildLayout("StoreLayoutAlt");
  _titleField->setText(TextManager().getText(_minAmount ? "store_title_oog" : "store_title"));
  StoreManager& store = *Singleton::instance().storeManager();
  for (const std::string& sku : store.storeTier().currencies()) {
    const StoreManager::Item pack = store.getStoreObjectByTypeSku(StoreManager::CURRENCY, sku);
    if (pack && pack->visible && pack->amount >= _minAmount)
      _fullStoreScrollerContainer->addChild(rt::make<StoreRowAlt>(pack, "StoreRowLayoutAlt"));
  }
  BaseStorePopup::init(refresh);
}

rt::Value StorePopUp::getTrackData() const {
  return _clicked.empty() ? rt::Value::object() : rt::Value::object({{"product_sku", _clicked}});
}

}  // namespace match
