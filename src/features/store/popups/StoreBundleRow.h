#pragma once

#include <vector>

#include "features/store/popups/BaseStoreRow.h"

namespace match {

// A pack of several things, each on a tile of its own. One that is there for some weeks only tells how long.
class StoreBundleRow : public BaseStoreRow {
 public:
  explicit StoreBundleRow(Item item) : BaseStoreRow("StoreBundleRowLayout", std::move(item)) {}
  static const rt::Class& type();
  const rt::Class& classInfo() const override { return type(); }
  void widen(double extra) override;

 protected:
  void onCreated() override;

 private:
  std::vector<rt::Container*> tileGroups() const;
  void showOffer();
  void countDown();

  rt::Ref<rt::TextField> _title, _timer, _offerText;
  rt::Ref<rt::Container> _offer, _bundleLayout1, _bundleLayout2, _bundleLayout3, _bundleLayout4;
  // In seconds since 1970.
  double _endTime = 0;
};

}  // namespace match
