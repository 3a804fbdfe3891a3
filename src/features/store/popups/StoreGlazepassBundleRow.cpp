/*
 * Fills a store row with the season pass: title, price, coins, picture and rewards.
 */
#include "features/store/popups/StoreGlazepassBundleRow.h"

#include "config/TextManager.h"
#include "features/season/SeasonPassArt.h"
#include "ui/layout/LayoutUse.h"

namespace match {

const rt::Class& StoreGlazepassBundleRow::type() {
  static const rt::Class& type =
      rt::Class::define<StoreGlazepassBundleRow>("match.StoreGlazepassBundleRow", BaseStoreRow::type())
          .fields<&StoreGlazepassBundleRow::_title, &StoreGlazepassBundleRow::_rewards>();
  return type;
}
RT_CLASS(StoreGlazepassBundleRow)
USES_LAYOUT(StoreGlazepassBundleRow, "StoreGlazepassBundleRow", "placeholder", "text")

void StoreGlazepassBundleRow::onCreated() {
  BaseStoreRow::onCreated();
  _title->setText(TextManager().getText(_item->display_name));
  // Puts the button's words in front of the price already there, so the base has to run first, and
  // a second run would add the words twice.
  _price->setText(TextManager().getText("season_pass_activate_button") + ' ' + _price->text());
  _coinAmount->setText(std::to_string(_item->data["coins"].integer()));
  showHeap(_item->asset);
  SeasonPassArt::setStoreRewards(*_rewards);
}

void StoreGlazepassBundleRow::widen(double extra) {
  BaseStoreRow::widen(extra);
  // Half the extra width keeps the rewards as far from the row's middle as before: 40 more moves
  // them by 20.
  _rewards->setX(_rewards->x() + extra / 2);
}

}  // namespace match
