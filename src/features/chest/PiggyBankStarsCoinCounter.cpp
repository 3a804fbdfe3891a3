/*
 * Shows the chest's coins and counts them up one by one, from the amount before the win to the one
 * after it. onCreated sets the first delay, and countUp then keeps calling itself until both are
 * equal.
 */
#include "features/chest/PiggyBankStarsCoinCounter.h"

#include "assets/Layouts.h"
#include "config/TextManager.h"
#include "ui/layout/LayoutUse.h"

namespace match {
namespace {

// In seconds.
constexpr double PAUSE = 1, STEP = 0.05;

}  // namespace

const rt::Class& PiggyBankStarsCoinCounter::type() {
  using Me = PiggyBankStarsCoinCounter;
  static const rt::Class& type =
      rt::Class::define<Me>("match.PiggyBankStarsCoinCounter", BaseUiElement::type()).fields<&Me::_text>();
  return type;
}
RT_CLASS(PiggyBankStarsCoinCounter)
USES_LAYOUT(PiggyBankStarsCoinCounter, "PiggyBankStarsAnimCoinCounterLayout")

PiggyBankStarsCoinCounter::PiggyBankStarsCoinCounter(int coinsPrev, int nextCoins)
    : _shown(coinsPrev), _nextCoins(nextCoins) {}

void PiggyBankStarsCoinCounter::onCreated() {
  BaseUiElement::onCreated();
  buildLayout(Layouts::PIGGY_BANK_COIN_COUNTER_LAYOUT);
  // A win that added nothing is taken to mean a full chest.
  const bool isFull = _shown == _nextCoins;
  _text->setText(isFull ? TextManager().getText("full") : std::to_string(_shown));
  // From 100 to 120 the first coin comes after 1.05 seconds and the last after 2.
  if (!isFull) UiKit::tweens().after(PAUSE + STEP, *this, [this] { countUp(); });
}

void PiggyBankStarsCoinCounter::countUp() {
  if (_shown >= _nextCoins) return;
  _text->setText(std::to_string(++_shown));
  UiKit::tweens().after(STEP, *this, [this] { countUp(); });
}

}  // namespace match
