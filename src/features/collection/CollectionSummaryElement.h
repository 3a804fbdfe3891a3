#pragma once

#include "features/summary/SummaryEventBaseElement.h"
#include "runtime/stage/Image.h"
#include "runtime/text/TextField.h"
#include "ui/widgets/LoaderMeter.h"

namespace match {

// What the win has added to the collection.
class CollectionSummaryElement final : public SummaryEventBaseElement {
 public:
  static const rt::Class& type();
  const rt::Class& classInfo() const override { return type(); }

 protected:
  void onCreated() override;
  void animate() override;

 private:
  void showAmount(int amount);

  int _collected = 0, _goal = 1;
  rt::Ref<rt::Image> _collectionGoal;
  rt::Ref<LoaderMeter> _progressBar;
  rt::Ref<rt::TextField> _amount;
};

}  // namespace match
