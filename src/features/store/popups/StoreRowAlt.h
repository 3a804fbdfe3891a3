#pragma once

#include "features/store/popups/BaseStoreRow.h"

namespace match {

// A pack of coins, in either store.
class StoreRowAlt : public BaseStoreRow {
 public:
  explicit StoreRowAlt(Item item, bool isPlain = false)
      : BaseStoreRow(isPlain ? "StoreRowLayoutAlt" : "StoreFitRowLayout", std::move(item)),
        _isPlain(isPlain) {}
  static const rt::Class& type();
  const rt::Class& classInfo() const override { return type(); }

 protected:
  void onCreated() override;

 private:
  const bool _isPlain;
  rt::Ref<rt::TextField> _hourText;
  rt::Ref<rt::Container> _infiniteLivesBonus, _deal;
};

}  // namespace match
