#pragma once

#include "features/events/LiveFeature.h"
#include "runtime/stage/Image.h"
#include "runtime/text/TextField.h"
#include "ui/BaseUiElement.h"

namespace match {

// A tile with something that is gone if the player leaves the level. Its origin is its middle.
class LosableItemPopUp final : public BaseUiElement {
 public:
  explicit LosableItemPopUp(const LosableItem& item);
  static const rt::Class& type();
  const rt::Class& classInfo() const override { return type(); }

  // One tile for each slot of the group that is called like their number, "3"; nothing where there is no such
  // group.
  static void fill(const rt::Container& groups, const std::vector<LosableItem>& items);

 private:
  void showLoot(const std::vector<std::string>& pictures);

  rt::Ref<rt::Container> _pictures;
  rt::Ref<rt::Image> _extraIcon;
  rt::Ref<rt::TextField> _lostAmount;
};

}  // namespace match
