#pragma once

#include "features/summary/SummaryEventBaseElement.h"
#include "runtime/text/TextField.h"

namespace match {

// The milestone of the season that is being filled, as the win has left it.
class SeasonPassSummaryElement final : public SummaryEventBaseElement {
 public:
  static const rt::Class& type();
  const rt::Class& classInfo() const override { return type(); }
  bool isNews() const override { return false; }

 protected:
  void onCreated() override;
  void animate() override;

 private:
  double _filled = 0;
  rt::Ref<rt::Container> _meterContainer;
  rt::Ref<rt::TextField> _amountToReach, _meterCurrentLevel;
};

}  // namespace match
