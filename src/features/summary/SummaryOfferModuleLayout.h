#pragma once

#include "features/store/AbstractStoreObject.h"
#include "runtime/text/TextField.h"
#include "ui/BaseUiElement.h"

namespace match {

class SummaryManager;

// A pack of coins at the foot of the screen after a win. Some are there for a time only. It goes when the
// player takes it.
class SummaryOfferModuleLayout final : public BaseUiElement {
 public:
  // `endTime` in seconds since 1970, or 0.
  SummaryOfferModuleLayout(SummaryManager& summary, rt::Ref<AbstractStoreObject> pack, double endTime)
      : _summary(summary), _pack(std::move(pack)), _endTime(endTime) {}
  static const rt::Class& type();
  const rt::Class& classInfo() const override { return type(); }

 protected:
  void onCreated() override;

 private:
  void onPurchase(rt::Event& event);

  SummaryManager& _summary;
  const rt::Ref<AbstractStoreObject> _pack;
  const double _endTime;
  rt::Ref<rt::Container> _storeRow, _timer;
  rt::Ref<rt::TextField> _timeLeft;
};

}  // namespace match
