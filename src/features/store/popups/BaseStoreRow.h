#pragma once

#include <string>
#include <string_view>

#include "features/store/AbstractStoreObject.h"
#include "runtime/controls/Button.h"
#include "runtime/stage/Image.h"
#include "runtime/stage/SizedImage.h"
#include "runtime/text/TextField.h"
#include "ui/BaseUiElement.h"

namespace match {

// Something in the store that costs money. Its button offers it, as "purchaseTriggered", to whoever shows the
// row. It takes the place that its content takes.
class BaseStoreRow : public BaseUiElement {
 public:
  using Item = rt::Ref<AbstractStoreObject>;
  static const rt::Class& type();
  const rt::Class& classInfo() const override { return type(); }

  // By so much, with more room between what it holds.
  virtual void widen(double extra);

 protected:
  BaseStoreRow(std::string_view layout, Item item);
  void onCreated() override;
  // Leaves the picture as it is when there is none of that name.
  void showHeap(const std::string& texture);
  // Lives without end that come with it: "1.5 h", or nothing.
  std::string bonus() const;

  const Item _item;
  rt::Ref<rt::SlicedImage> _background;
  rt::Ref<rt::Button> _buyButton;
  rt::Ref<rt::TextField> _price, _coinAmount;
  rt::Ref<rt::Image> _coinPicture;

 private:
  const std::string_view _rowLayout;
};

}  // namespace match
