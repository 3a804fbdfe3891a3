/*
 * Builds a scrolling list of coin packs, led by the piggy bank's row if there is one. init picks
 * the smaller of two lists when a sale or no-ads line is shown, fills it from the store tier's
 * currencies and scales the rows if there are exactly MAX_ROWS. The sale button closes the popup
 * and leaves the rest to CRMManager in a closing callback.
 */
#include "features/store/popups/StorePopUp.h"

#include <algorithm>

#include "app/device/PlatformUtil.h"
#include "config/TextManager.h"
#include "features/Singleton.h"
#include "features/ads/AdMediationManager.h"
#include "features/chest/PiggyBankManager.h"
#include "features/promotions/CRMManager.h"
#include "features/store/StoreManager.h"
#include "features/store/popups/StoreRowAlt.h"
#include "runtime/core/Log.h"
#include "ui/layout/LayoutUse.h"

namespace match {
namespace {

// So many are all seen at once; more of them scroll.
constexpr int MAX_ROWS = 6;

void share(const rt::ScrollContainer& list) {
  const auto& lines = dynamic_cast<const rt::VerticalLayout&>(*list.layout());
  // Six rows have five gaps between them. With a height of 700, paddings of 10 and 10 and gaps of
  // 8, 640 are left.
  const double room =
      list.height() - lines.paddingTop() - lines.paddingBottom() - lines.gap() * (MAX_ROWS - 1);
  for (int i = 0; i < MAX_ROWS; ++i) {
    rt::DisplayObject& row = *list.childAt(i);
    // With 640 to share, each row gets 106.7: one of 128 shrinks to 0.83, one of 100 keeps its
    // size.
    row.setScale(std::min(1.0, room / MAX_ROWS / row.height()));
  }
}

}  // namespace

const rt::Class& StorePopUp::type() {
  static const rt::Class& type =
      rt::Class::define<StorePopUp>("com.vessoria.match.ui.popup.StorePopUp", BaseStorePopup::type())
          .constructor<int>()
          .fields<&StorePopUp::_titleField, &StorePopUp::_noAdsSubTitle, &StorePopUp::_saleLayout,
                  &StorePopUp::_buySaleButton, &StorePopUp::_fullStoreScrollerContainer,
                  &StorePopUp::_smallerStoreScrollerContainer>();
  return type;
}
RT_CLASS(StorePopUp)
USES_LAYOUT(StorePopUp, "StoreLayoutAlt")

void StorePopUp::init(bool refresh) {
  buildLayout("StoreLayoutAlt");
  _titleField->setText(TextManager().getText(_minAmount ? "store_title_oog" : "store_title"));
  // Whoever buys something sees none any more.
  const auto* ads = dynamic_cast<const AdMediationManager*>(Singleton::instance().adVideoManager());
  const bool hasAds = ads && PlatformUtil::isPhone() && ads->isInterstitialActive();
  const CRMManager* offers = CRMManager::current();
  const bool hasSale = offers && offers->saleActive(), hasLine = hasAds || hasSale;
  // A sale takes precedence; the no-ads note shows only without one.
  _noAdsSubTitle->setVisible(hasAds && !hasSale);
  _saleLayout->setVisible(hasSale);
  _buySaleButton->on<&StorePopUp::onSaleButtonPressed>("triggered", *this);
  rt::ScrollContainer& list = hasLine ? *_smallerStoreScrollerContainer : *_fullStoreScrollerContainer;
  _smallerStoreScrollerContainer->setVisible(hasLine);
  _fullStoreScrollerContainer->setVisible(!hasLine);
  // This row counts towards MAX_ROWS as well: with it, five packs make six.
  if (const auto chest = PiggyBankManager::storeRow(_minAmount)) list.addChild(chest);
  StoreManager& store = *Singleton::instance().storeManager();
  int place = -1;
  for (const std::string& sku : store.storeTier().currencies()) {
    // Counted before the skips, so names follow the place in the tier: if the second of three
    // packs is left out, the rows end in _0 and _2.
    ++place;
    const StoreManager::Item pack = store.getStoreObjectByTypeSku(StoreManager::CURRENCY, sku);
    if (!pack || !pack->visible || pack->amount < _minAmount) continue;
    const auto row = rt::make<StoreRowAlt>(pack, true);
    row->setName(rt::join("storerow_instance_", place));
    list.addChild(row);
  }
  // share reads MAX_ROWS children, so it must not run on a shorter list.
  if (list.childCount() == MAX_ROWS) share(list);
  BaseStorePopup::init(refresh);
}

void StorePopUp::onSaleButtonPressed() {
  onCloseButton();
  closePopUp({}, {}, [] {
    // Asked for again here, since the manager may have changed by the time this runs.
    if (CRMManager* offers = CRMManager::current()) offers->onSaleClick();
  });
}

rt::Value StorePopUp::getTrackData() const {
  return _clicked.empty() ? rt::Value::object() : rt::Value::object({{"product_sku", _clicked}});
}

}  // namespace match
