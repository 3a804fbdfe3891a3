#pragma once

#include "features/summary/SummaryEventBaseElement.h"
#include "runtime/text/TextField.h"

namespace match {

// What the costume has given for the win. Once it was on show, the map needn't tell of it any more.
class CostumeSummaryElement final : public SummaryEventBaseElement {
 public:
  static const rt::Class& type();
  const rt::Class& classInfo() const override { return type(); }
  double showTime() const override { return 4; }
  bool isNews() const override { return false; }

 protected:
  void onCreated() override;
  void animate() override;

 private:
  rt::Ref<rt::Container> _perk, _item, _globalEnergyIcon;
  rt::Ref<rt::TextField> _gift, _plusEnergyAmount;
};

}  // namespace match
