#pragma once

#include "features/summary/SummaryEventBaseElement.h"
#include "runtime/stage/Image.h"
#include "runtime/text/TextField.h"
#include "ui/widgets/LoaderMeter.h"

namespace match {

// The row of wins has grown.
class SombreroStreakSummaryElement final : public SummaryEventBaseElement {
 public:
  static const rt::Class& type();
  const rt::Class& classInfo() const override { return type(); }

 protected:
  void onCreated() override;
  void animate() override;

 private:
  double _filled = 0;
  rt::Ref<rt::Image> _hat;
  rt::Ref<LoaderMeter> _progressBar;
  rt::Ref<rt::TextField> _amount;
};

}  // namespace match
