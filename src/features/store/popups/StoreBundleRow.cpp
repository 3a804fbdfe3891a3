#include "features/store/popups/StoreBundleRow.h"

#include <algorithm>

#include "app/NotificationType.h"
#include "app/StringUtil.h"
#include "config/TextManager.h"
#include "config/TimeFormat.h"
#include "features/Singleton.h"
#include "features/store/StoreManager.h"
#include "model/types/BoosterType.h"
#include "ui/layout/LayoutUse.h"

namespace match {

const rt::Class& StoreBundleRow::type() {
  using Row = StoreBundleRow;
  static const rt::Class& type = rt::Class::define<Row>("match.StoreBundleRow", BaseStoreRow::type())
                                     .field<&Row::_title>("_title")
                                     .field<&Row::_timer>("_timer")
                                     .field<&Row::_offer>("_offer")
                                     .field<&Row::_offerText>("_offerText")
                                     .field<&Row::_bundleLayout1>("_bundleLayout1")
                                     .field<&Row::_bundleLayout2>("_bundleLayout2")
                                     .field<&Row::_bundleLayout3>("_bundleLayout3")
                                     .field<&Row::_bundleLayout4>("_bundleLayout4");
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
  showTiles();
  showOffer();

  const rt::Value special = Singleton::instance().storeManager()->storeTier().getSpecialBundle();
  const bool isSpecial = special && StoreTierDef::skuEqual(special["sku"].text(), _item->sku);
  _timer->setVisible(isSpecial);
  if (!isSpecial) return;
  _endTime = special["endTime"].number();
  UiKit::instance().bus.on<&StoreBundleRow::countDown>(NotificationType::SECOND_PASSED, *this);
  countDown();
}

std::vector<StoreBundleRow::Tile> StoreBundleRow::tiles() const {
  std::vector<Tile> tiles;
  for (const char* kind : {"pregame_boosters", "boosters"}) {
    for (const auto& [id, amount] : _item->data[kind].members())
      tiles.push_back(
          {std::string(BoosterType::getStoreItemTextureName(id)), rt::join("x", amount.integer())});
  }
  const auto addTime = [&](const char* name, const char* texture, int unit) {
    const int amount = _item->data[name].integer();
    if (amount > 0) tiles.push_back({texture, TimeFormat::formatTimeShowOnly(amount * unit)});
  };
  for (const char* name : {"unlimited_rainbow", "unlimited_plus_moves", "unlimited_bomb"})
    addTime(name, name, 1);
  addTime("unlimited_lives", "generic_heart_unlimited", TimeFormat::HOUR_IN_SECOND);
  return tiles;
}

void StoreBundleRow::showTiles() {
  const std::vector<Tile> all = tiles();
  const int count = static_cast<int>(all.size());
  rt::Container* const groups[] = {_bundleLayout1.get(), _bundleLayout2.get(), _bundleLayout3.get(),
                                   _bundleLayout4.get()};
  const auto fitting =
      std::find_if(groups, std::end(groups) - 1, [&](auto* group) { return group->childCount() >= count; });
  for (rt::Container* group : groups) group->setVisible(group == *fitting);

  rt::Container& group = **fitting;
  for (int i = 0; i < group.childCount(); ++i) {
    auto& tile = dynamic_cast<rt::Container&>(*group.childAt(i));
    if (i < count) {
      const Tile& thing = all[static_cast<size_t>(i)];
      tile.child<rt::Image>("itemImage")->setTexture(_assetManager.getTexture(thing.texture));
      tile.child<rt::TextField>("amount")->setText(thing.amount);
      continue;
    }
    // The others of its line move to the middle.
    tile.setVisible(false);
    for (int other = 0; other < i; ++other) {
      rt::DisplayObject& neighbour = *group.childAt(other);
      if (neighbour.y() == tile.y()) neighbour.setX(neighbour.x() + tile.width() / 2);
    }
  }
}

void StoreBundleRow::showOffer() {
  const rt::Value& offer = _item->data["offerDesc"];
  _offer->setVisible(offer.isObject());
  if (!offer.isObject()) return;
  const std::string text = TextManager().getText(offer["text"].text());
  const int percent = offer["percent"].integer();
  _offerText->setText(percent ? StringUtil::replace(text, {percent}) : text);
}

void StoreBundleRow::countDown() {
  const double left = std::max(0.0, _endTime - TimeFormat::timestamp(UiKit::instance().engine.clock));
  _timer->setText(left > 0 ? TimeFormat::formatTime(left, TimeFormat::HOURS, true, true) : "00:00:00");
  if (left > 0) return;
  _buyButton->setEnabled(false);
  UiKit::instance().bus.off<&StoreBundleRow::countDown>(NotificationType::SECOND_PASSED, *this);
}

}  // namespace match
