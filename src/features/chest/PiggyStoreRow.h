#pragma once

#include "features/store/popups/BaseStoreRow.h"

namespace match {

// The chest of coins in the plain store, for as long as it can be bought.
class PiggyStoreRow final : public BaseStoreRow {
 public:
  explicit PiggyStoreRow(Item chest) : BaseStoreRow("StoreRowPiggyLayout", std::move(chest)) {}
  static const rt::Class& type();
  const rt::Class& classInfo() const override { return type(); }

 protected:
  void onCreated() override;
};

}  // namespace match
