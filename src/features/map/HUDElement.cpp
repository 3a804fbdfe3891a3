#include "features/map/HUDElement.h"

#include "app/NotificationType.h"
#include "app/display/TweenEffects.h"
#include "assets/Sounds.h"
#include "config/GameConfig.h"
#include "config/TextManager.h"
#include "features/Singleton.h"
#include "features/costumes/CostumeManager.h"
#include "features/inbox/InboxManager.h"
#include "features/lives/LifeManager.h"
#include "features/profile/User.h"
#include "features/social/ConnectPlace.h"
#include "ui/buttons/ButtonTooltip.h"
#include "ui/layout/LayoutUse.h"

namespace match {
namespace {

constexpr double FADE = 0.5, SOON = 0.2;

}  // namespace

const rt::Class& HUDElement::type() {
  static const rt::Class& type =
      rt::Class::define<HUDElement>("com.vessoria.match.ui.element.HUDElement", BaseUiElement::type())
          .fields<&HUDElement::_buttonMain, &HUDElement::_amountText, &HUDElement::_heartIcon,
                  &HUDElement::_coinIcon, &HUDElement::_mailIcon, &HUDElement::_energyIcon,
                  &HUDElement::_plusIcon, &HUDElement::_timer, &HUDElement::_timerText>();
  return type;
}
RT_CLASS(HUDElement)
USES_LAYOUT(HUDElement, "HUDLayout")

void HUDElement::onCreated() {
  BaseUiElement::onCreated();
  buildLayout("HUDLayout");
  _heartIcon->setVisible(_type == Type::LIFE);
  _coinIcon->setVisible(_type == Type::COIN);
  _mailIcon->setVisible(_type == Type::MAIL);
  _energyIcon->setVisible(_type == Type::ENERGY);
  _timer->setAlpha(0);
  _timer->setTouchable(false);
  if (_type == Type::LIFE) {
    Singleton::instance().lifeManager()->events().on<&HUDElement::showLives>(LifeManager::CHANGE, *this);
    showLives();
  } else if (_type == Type::ENERGY) {
    for (const NotificationType::Name change :
         {NotificationType::ENERGY_CHANGE, NotificationType::SECONDS_CHANGED,
          NotificationType::MAX_ENERGY_REACHED, NotificationType::CLOSE_POPUP})
      UiKit::instance().bus.on<&HUDElement::showEnergy>(change, *this);
    showEnergy();
  } else if (_type == Type::MAIL) {
    _plusIcon->setVisible(false);
    Singleton::instance().inboxManager()->on<&HUDElement::showMail>(InboxManager::COMPLETE, *this);
    showMail();
  } else {
    for (const NotificationType::Name change :
         {NotificationType::LOLLIPOPS_CHANGE, NotificationType::CLOSE_POPUP})
      UiKit::instance().bus.on<&HUDElement::showCoins>(change, *this);
    showCoins();
  }
  ButtonTooltip::join(*this, [this] { return hint(); });
}

void HUDElement::showCoins() {
  Singleton& singleton = Singleton::instance();
  const int coins = singleton.user()->lollipops();
  _amountText->setText(std::to_string(coins));
  _plusIcon->setVisible(singleton.questions().openCoinStore.isAnswered());
  jumpForMore(*_coinIcon, coins);
}

// What has come below a popup is celebrated as the light returns. The strip of badges covers nothing.
void HUDElement::jumpForMore(rt::DisplayObject& icon, int amount) {
  if (_seen < 0) _seen = amount;
  // The popup that shows what was given may only be coming.
  UiKit::tweens().after(SOON, *this, [this, &icon, amount] {
    const rt::PopupLayer& popups = *UiKit::instance().popups;
    if (popups.top() && popups.overlayOf(*popups.top())) return;
    const int before = std::exchange(_seen, amount);
    if (amount <= before || UiKit::tweens().isTweening(icon)) return;
    if (_type == Type::COIN) Sounds::playSound(Sounds::SFX_REWARD_BOUNTY, 0, false, false, 0.5);
    TweenEffects::bounce(UiKit::tweens(), icon,
                         {.time = 0.2, .strength = 0.4, .begin = false, .scaleFactor = icon.scaleX()});
  });
}

// The popup is never quite empty: it shows the ways to friends then.
void HUDElement::showMail() {
  const int most = GameConfig::MAX_INBOX_DISPLAYED;
  int count = Singleton::instance().inboxManager()->count();
  if (count == 0 && ConnectPlace::isThere()) count = ConnectPlace::isOpen() ? 1 : 2;
  _amountText->setText(count > most ? std::to_string(most) + '+' : std::to_string(count));
}

void HUDElement::showEnergy() {
  const CostumeManager* costumes = CostumeManager::current();
  if (!costumes) return;
  const GlobalEnergyManager& energy = costumes->energy();
  const bool isFull = energy.amountEnergy() >= energy.maxEnergy();
  _amountText->setText(energy.infiniteEnergy() ? "∞" : std::to_string(energy.amountEnergy()));
  showTime(isFull && !energy.infiniteEnergy() ? std::string(LifeManager::EMPTY_TIMER_STRING)
                                              : energy.timeText());
  // A time without needing any is worth more than all that there can be.
  jumpForMore(*_energyIcon, energy.infiniteEnergy() ? energy.maxEnergy() + energy.getTimeLeftInfiniteEnergy()
                                                    : energy.amountEnergy());
}

void HUDElement::showLives() {
  LifeManager& lives = *Singleton::instance().lifeManager();
  const bool isFree = lives.isFree();
  _amountText->setText(isFree ? "∞" : std::to_string(lives.numLife()));
  _plusIcon->setVisible(!isFree);
  showTime(lives.happyHourActive() ? lives.timeLeftForHappyHour()
           : isFree                ? lives.timeLeftForInfinite()
                                   : lives.timeToSpawnFormatted());
}

void HUDElement::showTime(const std::string& time) {
  const bool hasTime = time != LifeManager::EMPTY_TIMER_STRING;
  if (hasTime) _timerText->setText(time);
  if (std::exchange(_hasTime, hasTime) == hasTime) return;
  UiKit::tweens().tween(*_timer, FADE).to("alpha", hasTime ? 1 : 0).owner(*this);
}

std::string HUDElement::hint() const {
  const TextManager texts;
  if (_type == Type::COIN) return texts.getText("currency_element_tooltip");
  if (_type == Type::ENERGY) return texts.getText("energy_element_tooltip");
  if (_type != Type::LIFE) return "";
  LifeManager& lives = *Singleton::instance().lifeManager();
  return texts.getText(lives.happyHourActive() ? "life_element_happy_hour_tooltip"
                       : lives.isFree()        ? "life_element_infinite_tooltip"
                       : lives.isLifeAtMax()   ? "life_element_full_tooltip"
                                               : "life_element_tooltip");
}

}  // namespace match
