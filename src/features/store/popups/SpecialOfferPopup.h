#pragma once

#include "features/store/AbstractStoreObject.h"
#include "runtime/controls/Button.h"
#include "runtime/stage/Image.h"
#include "runtime/text/TextField.h"
#include "ui/popup/BaseGamePopup.h"

namespace match {

// The bundle that the store has for some weeks only ("specialBundleReplacement"), with all that is in it and
// the time that is left. It comes on the map, once in each run, and never without a bundle.
class SpecialOfferPopup : public BaseGamePopup {
 public:
  SpecialOfferPopup();
  static const rt::Class& type();
  const rt::Class& classInfo() const override { return type(); }
  static bool popupFlowShow(const rt::Value& popupData);

 protected:
  void onCreated() override;
  void init(bool refresh = false) override;
  void initListeners() override;

 private:
  void countDown();
  void onGo();

  rt::Ref<AbstractStoreObject> _pack;
  // In seconds since 1970.
  double _endTime = 0;

  // Given by the layout.
  rt::Ref<rt::TextField> _title, _coinAmount, _price, _timer;
  rt::Ref<rt::Image> _coinPicture;
  rt::Ref<rt::Container> _boosterContainer;
  rt::Ref<rt::Button> _goBtn, _exitBtn;
};

}  // namespace match
