#include "features/store/popups/StoreRowAlt.h"

#include "app/device/PlatformUtil.h"
#include "ui/layout/LayoutUse.h"

namespace match {
namespace {

constexpr int POPULAR_VALUE = 275, BEST_VALUE = 3125, IOS_BEST_VALUE = 2400;

// For packs of catalogues that name no pennants.
std::string_view dealOf(int amount) {
  if (amount == POPULAR_VALUE) return "popular";
  return amount == (PlatformUtil::isiOS() ? IOS_BEST_VALUE : BEST_VALUE) ? "best" : "";
}

}  // namespace

const rt::Class& StoreRowAlt::type() {
  using Row = StoreRowAlt;
  static const rt::Class& type = rt::Class::define<Row>("match.StoreRowAlt", BaseStoreRow::type())
                                     .fields<&Row::_hourText, &Row::_infiniteLivesBonus, &Row::_deal>();
  return type;
}
RT_CLASS(StoreRowAlt)
USES_LAYOUT(StoreRowAlt, "StoreFitRowLayout")
USES_LAYOUT(StoreRowAlt, "StoreRowLayoutAlt")

void StoreRowAlt::onCreated() {
  BaseStoreRow::onCreated();
  _coinAmount->setText(std::to_string(_item->amount));
  showHeap(_item->data["asset"].text());
  const std::string hours = bonus();
  _infiniteLivesBonus->setVisible(!hours.empty());
  _hourText->setText(hours);
  std::string deal = _item->data["deal"].text();
  if (deal.empty() && _isPlain) deal = dealOf(_item->amount);
  // A pennant needs the room above the number.
  constexpr double PENNANT = 9;
  if (_deal->child(deal)) _coinAmount->setY(_coinAmount->y() + PENNANT);
  for (int i = 0; i < _deal->childCount(); ++i)
    _deal->childAt(i)->setVisible(_deal->childAt(i)->name() == deal);
}

}  // namespace match
