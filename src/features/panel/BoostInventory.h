#pragma once

#include "features/store/AbstractStoreObject.h"
#include "runtime/controls/Button.h"
#include "runtime/stage/Image.h"
#include "runtime/text/TextField.h"
#include "ui/BaseUiElement.h"

namespace match {

// A booster in the player's bag: its picture and how many there are. A tap offers one more.
class BoostInventory : public BaseUiElement {
 public:
  explicit BoostInventory(rt::Ref<AbstractStoreObject> booster) : _booster(std::move(booster)) {}
  static const rt::Class& type();
  const rt::Class& classInfo() const override { return type(); }

  void refreshCount();

 protected:
  void onCreated() override;

 private:
  void onTap();

  const rt::Ref<AbstractStoreObject> _booster;
  rt::Ref<rt::Image> _item;
  rt::Ref<rt::TextField> _countText;
  rt::Ref<rt::DisplayObject> _glow;
  rt::Ref<rt::Button> _boostslot_containerButton;
};

}  // namespace match
