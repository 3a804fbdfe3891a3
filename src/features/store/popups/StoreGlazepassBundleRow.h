#pragma once

#include "features/store/popups/BaseStoreRow.h"

namespace match {

// The season pass with the coins that come with it, and what it gives.
class StoreGlazepassBundleRow final : public BaseStoreRow {
 public:
  explicit StoreGlazepassBundleRow(Item item) : BaseStoreRow("StoreGlazepassBundleRow", std::move(item)) {}
  static const rt::Class& type();
  const rt::Class& classInfo() const override { return type(); }
  void widen(double extra) override;

 protected:
  void onCreated() override;

 private:
  rt::Ref<rt::TextField> _title;
  rt::Ref<rt::Container> _rewards;
};

}  // namespace match
