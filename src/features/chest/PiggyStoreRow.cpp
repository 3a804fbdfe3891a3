/*
 * Builds the base row first, then writes the chest's coins into it and asks for the "coins_5" heap
 * when the chest is full.
 */
#include "features/chest/PiggyStoreRow.h"

#include "features/chest/PiggyBankManager.h"
#include "ui/layout/LayoutUse.h"

namespace match {

const rt::Class& PiggyStoreRow::type() {
  static const rt::Class& type =
      rt::Class::define<PiggyStoreRow>("match.PiggyStoreRow", BaseStoreRow::type());
  return type;
}
RT_CLASS(PiggyStoreRow)
USES_LAYOUT(PiggyStoreRow, "StoreRowPiggyLayout")

void PiggyStoreRow::onCreated() {
  BaseStoreRow::onCreated();
  // storeRow() makes rows from a current manager, so there is one.
  const PiggyBankManager& chest = *PiggyBankManager::current();
  _coinAmount->setText(std::to_string(chest.coinsAmount()));
  if (chest.isChestFull()) showHeap("coins_5");
}

}  // namespace match
