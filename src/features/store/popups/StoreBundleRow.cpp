/*
 * Fills a store row with a bundle's title, coins, picture, tiles and offer badge. If the bundle is
 * the store tier's special one, the row also shows a timer that each SECOND_PASSED event updates.
 * When the time is up, countDown disables the button and stops listening. widen passes the extra
 * width on to the tile groups.
 */
#include "features/store/popups/StoreBundleRow.h"

#include <algorithm>

#include "app/NotificationType.h"
#include "app/StringUtil.h"
#include "config/TextManager.h"
#include "config/TimeFormat.h"
#include "features/Singleton.h"
#include "features/store/StoreManager.h"
#include "features/store/popups/BaseStorePopup.h"
#include "features/store/popups/PackTile.h"
#include "ui/layout/LayoutUse.h"

namespace match {

const rt::Class& StoreBundleRow::type() {
  using Row = StoreBundleRow;
  static const rt::Class& type =
      rt::Class::define<Row>("match.StoreBundleRow", BaseStoreRow::type())
          .fields<&Row::_title, &Row::_timer, &Row::_offer, &Row::_offerText, &Row::_bundleLayout1,
                  &Row::_bundleLayout2, &Row::_bundleLayout3, &Row::_bundleLayout4>();
  return type;
}
RT_CLASS(StoreBundleRow)
USES_LAYOUT(StoreBundleRow, "StoreBundleRowLayout")

void StoreBundleRow::onCreated() {
  BaseStoreRow::onCreated();
  const std::string title = _item->data["title"].text();
  _title->setText(TextManager().getText(title.empty() ? _item->display_name : title));
  _coinAmount->setText(std::to_string(_item->data["coins"].integer()));
  showHeap(_item->asset);
  PackTile::show(PackTile::of(*_item), tileGroups());
  showOffer();

  const rt::Value special = Singleton::instance().storeManager()->storeTier().getSpecialBundle();
  const bool isSpecial = special && StoreTierDef::skuEqual(special["sku"].text(), _item->sku);
  _timer->setVisible(isSpecial);
  if (!isSpecial) return;
  // Both lines find room beside the button.
  constexpr double TIMER = 12;
  _title->setY(_title->y() - TIMER);
  // Has to be set before countDown runs: the default 0 would count as over and disable the button
  // at once.
  _endTime = special["endTime"].number();
  // Listens before the first count, so that countDown can unsubscribe straight away if the time is
  // already up.
  UiKit::instance().bus.on<&StoreBundleRow::countDown>(NotificationType::SECOND_PASSED, *this);
  countDown();
}

std::vector<rt::Container*> StoreBundleRow::tileGroups() const {
  return {_bundleLayout1.get(), _bundleLayout2.get(), _bundleLayout3.get(), _bundleLayout4.get()};
}

void StoreBundleRow::widen(double extra) {
  BaseStoreRow::widen(extra);
  // All groups are widened, whichever of them PackTile::show has picked.
  for (rt::Container* group : tileGroups()) PackTile::widen(*group, extra);
}

void StoreBundleRow::showOffer() {
  const rt::Value& offer = _item->data["offerDesc"];
  // A pack without an object in "offerDesc" has no offer, and its badge stays hidden.
  _offer->setVisible(offer.isObject());
  if (!offer.isObject()) return;
  const std::string text = TextManager().getText(offer["text"].text());
  const int percent = offer["percent"].integer();
  // A percent of 0 leaves the text as it is; 30 would be put into it.
  _offerText->setText(percent ? StringUtil::replace(text, {percent}) : text);
}

void StoreBundleRow::countDown() {
  const double left = std::max(0.0, _endTime - TimeFormat::timestamp(UiKit::instance().engine.clock));
  _timer->setText(left > 0 ? BaseStorePopup::timeLeft(left) : "00:00:00");
  if (left > 0) return;
  // The row stays in the list, but what has run out can't be bought from it.
  _buyButton->setEnabled(false);
  UiKit::instance().bus.off<&StoreBundleRow::countDown>(NotificationType::SECOND_PASSED, *this);
}

}  // namespace match
