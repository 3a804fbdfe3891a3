#pragma once

#include "runtime/controls/Button.h"
#include "runtime/text/TextField.h"
#include "ui/BaseUiElement.h"

namespace match {

// A counter at the top of the map: what there is of it, and below, for lives and energy, the time that runs.
class HUDElement : public BaseUiElement {
 public:
  enum class Type : uint8_t { LIFE, COIN, MAIL, ENERGY };
  explicit HUDElement(Type type) : _type(type) {}
  static const rt::Class& type();
  const rt::Class& classInfo() const override { return type(); }

  Type kind() const { return _type; }
  // There is more to be had by a tap.
  bool isEnabled() const { return _type == Type::MAIL || _plusIcon->isVisible(); }

 protected:
  void onCreated() override;

 private:
  void showLives();
  void showCoins();
  void showMail();
  void showEnergy();
  void jumpForMore(rt::DisplayObject& icon, int amount);
  void showTime(const std::string& time);
  std::string hint() const;

  const Type _type;
  bool _hasTime = false;
  // Coins or energy, as the player has last seen them.
  int _seen = -1;

  // Given by the layout.
  rt::Ref<rt::Button> _buttonMain;
  rt::Ref<rt::TextField> _amountText, _timerText;
  rt::Ref<rt::DisplayObject> _heartIcon, _coinIcon, _mailIcon, _energyIcon, _plusIcon;
  rt::Ref<rt::Container> _timer;
};

}  // namespace match
