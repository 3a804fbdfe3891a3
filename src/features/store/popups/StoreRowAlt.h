#pragma once

#include "features/store/popups/BaseStoreRow.h"

namespace match {

// A pack of coins.
class StoreRowAlt : public BaseStoreRow {
 public:
  explicit StoreRowAlt(Item item, std::string_view layout = "StoreFitRowLayout")
      : BaseStoreRow(layout, std::move(item)) {}
  static const rt::Class& type();
  const rt::Class& classInfo() const override { return type(); }

 protected:
  void onCreated() override;

 private:
  rt::Ref<rt::TextField> _hourText;
  rt::Ref<rt::Container> _infiniteLivesBonus, _deal;
};

}  // namespace match
