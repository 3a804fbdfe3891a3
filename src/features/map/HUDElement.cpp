#include "features/map/HUDElement.h"

#include "app/NotificationType.h"
#include "features/Singleton.h"
#include "features/lives/LifeManager.h"
#include "features/profile/User.h"
#include "ui/layout/LayoutUse.h"

namespace match {
namespace {

constexpr double FADE = 0.5;

}  // namespace

const rt::Class& HUDElement::type() {
  static const rt::Class& type =
      rt::Class::define<HUDElement>("com.vessoria.match.ui.element.HUDElement", BaseUiElement::type())
          .field<&HUDElement::_buttonMain>("_buttonMain")
          .field<&HUDElement::_amountText>("_amountText")
          .field<&HUDElement::_heartIcon>("_heartIcon")
          .field<&HUDElement::_coinIcon>("_coinIcon")
          .field<&HUDElement::_plusIcon>("_plusIcon")
          .field<&HUDElement::_timer>("_timer")
          .field<&HUDElement::_timerText>("_timerText");
  return type;
}
RT_CLASS(HUDElement)
USES_LAYOUT(HUDElement, "HUDLayout")

void HUDElement::onCreated() {
  BaseUiElement::onCreated();
  buildLayout("HUDLayout");
  _heartIcon->setVisible(_type == Type::LIFE);
  _coinIcon->setVisible(_type == Type::COIN);
  _timer->setAlpha(0);
  _timer->setTouchable(false);
  if (_type == Type::LIFE) {
    Singleton::instance().lifeManager()->events().on<&HUDElement::showLives>(LifeManager::CHANGE, *this);
    showLives();
  } else {
    UiKit::instance().bus.on<&HUDElement::showCoins>(NotificationType::LOLLIPOPS_CHANGE, *this);
    showCoins();
  }
}

void HUDElement::showCoins() {
  const Singleton& singleton = Singleton::instance();
  _amountText->setText(std::to_string(singleton.user()->lollipops()));
  _plusIcon->setVisible(Singleton::instance().questions().openCoinStore.isAnswered());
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
  UiKit::instance().engine.plain.tween(*_timer, FADE).to("alpha", hasTime ? 1 : 0).owner(*this);
}

}  // namespace match
