#include "features/store/popups/BaseStoreRow.h"

#include "app/NotificationType.h"
#include "config/TextManager.h"
#include "config/TimeFormat.h"
#include "features/Singleton.h"
#include "features/store/CurrencyUtil.h"
#include "features/store/StoreManager.h"
#include "runtime/core/Numbers.h"

namespace match {

const rt::Class& BaseStoreRow::type() {
  static const rt::Class& type =
      rt::Class::define<BaseStoreRow>("match.BaseStoreRow", BaseUiElement::type())
          .fields<&BaseStoreRow::_background, &BaseStoreRow::_buyButton, &BaseStoreRow::_price,
                  &BaseStoreRow::_coinAmount, &BaseStoreRow::_coinPicture>();
  return type;
}

BaseStoreRow::BaseStoreRow(std::string_view layout, Item item) : _item(std::move(item)), _rowLayout(layout) {
  setUsingOriginalSizeFunction(true);
}

void BaseStoreRow::onCreated() {
  BaseUiElement::onCreated();
  buildLayout(_rowLayout);
  _price->setText(CurrencyUtil::getFormatCurrency(*_item));
  _buyButton->on("triggered", *this, [this](rt::Event&) {
    UiKit::instance().bus.dispatchEventWith(NotificationType::PURCHASE_TRIGGERED, false, _item);
  });
}

// Everything else keeps to the left.
void BaseStoreRow::widen(double extra) {
  _background->setWidth(_background->width() + extra);
  _buyButton->setX(_buyButton->x() + extra);
}

void BaseStoreRow::showHeap(const std::string& texture) {
  if (const rt::Ref<rt::Texture> heap = _assetManager.getTexture(texture)) _coinPicture->setTexture(heap);
}

std::string BaseStoreRow::bonus() const {
  const double seconds = Singleton::instance().storeManager()->bonusLives(*_item);
  if (seconds <= 0) return {};
  return rt::numberText(seconds / TimeFormat::HOUR_IN_SECOND) + ' ' + TextManager().getText("hhs");
}

}  // namespace match
