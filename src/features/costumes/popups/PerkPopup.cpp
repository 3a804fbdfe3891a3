#include "features/costumes/popups/PerkPopup.h"

#include "app/NotificationType.h"
#include "app/display/DisplayUtils.h"
#include "app/display/TweenEffects.h"
#include "assets/Sounds.h"
#include "config/TimeFormat.h"
#include "features/Singleton.h"
#include "features/costumes/CollectingPerk.h"
#include "features/costumes/CostumeManager.h"
#include "features/costumes/popups/CostumePicture.h"
#include "features/lives/LifeManager.h"
#include "features/profile/User.h"
#include "ui/layout/LayoutUse.h"

namespace match {
namespace {

constexpr double ITEM_FLIGHT = 0.5, LONG_TIMEOUT = 6, ENERGY_SOUND = 1.5, CRY = 1;
// Announces herself.
constexpr std::string_view LUCHADORA = "luchadora";
constexpr double ITEM = 110;
// So long after a window's new size the map has its counters in place.
constexpr double MAP_FOLLOWS = 0.15;

std::string coinsToCome() {
  return std::to_string(Singleton::instance().user()->lollipops());
}

std::string lives() {
  return std::to_string(Singleton::instance().lifeManager()->numLife());
}

std::string freeTime() {
  LifeManager& manager = *Singleton::instance().lifeManager();
  return manager.happyHourActive() ? manager.timeLeftForHappyHour() : manager.timeLeftForInfinite();
}

std::string boxTime() {
  const CostumeManager* costumes = CostumeManager::current();
  const int left = costumes && costumes->mysteryBoxWait ? costumes->mysteryBoxWait() : 0;
  return left > 0 ? TimeFormat::formatTime(left, TimeFormat::HOURS, false, true)
                  : std::string(LifeManager::EMPTY_TIMER_STRING);
}

}  // namespace

struct PerkPopup::Counter {
  std::string_view type, onMap;
  std::string (*now)();
  bool isTime;
};

const PerkPopup::Counter* PerkPopup::counterOf(const Perk& perk) {
  static constexpr Counter ALL[] = {{"ExtraCoin", "_currencyElement", coinsToCome, false},
                                    {"ExtraLife", "_lifeElement", lives, false},
                                    {"UnlimitedLivesBooster", "", freeTime, true},
                                    {"MysteryBox", "", boxTime, true}};
  for (const Counter& counter : ALL)
    if (counter.type == perk.type()) return &counter;
  return nullptr;
}

const rt::Class& PerkPopup::type() {
  using Me = PerkPopup;
  static const rt::Class& type =
      rt::Class::define<Me>("com.vessoria.match.ui.popup.PerkPopup", BaseGamePopup::type())
          .fields<&Me::_perksPopups, &Me::_plusEnergyAmount, &Me::_globalEnergyIcon>();
  return type;
}
RT_CLASS(PerkPopup)
USES_LAYOUT(PerkPopup, "PerkPopupLayout", "Default", "ExtraCoin", "ExtraLife", "MysteryBox",
            "UnlimitedLivesBooster", "item", "countText", "placeholder", "buttonMain", "icon", "amountText")

PerkPopup::PerkPopup(Perk& perk, Callback seen)
    : _perk(&perk), _counter(counterOf(perk)), _seen(std::move(seen)) {
  if (_counter) TIMEOUT = LONG_TIMEOUT;
}

void PerkPopup::displayPopUp(Callback actionCallback, TweenMotion, Overlay overlay, bool pause) {
  BaseGamePopup::displayPopUp(std::move(actionCallback), NoTween, std::move(overlay), pause);
}

void PerkPopup::init(bool refresh) {
  buildLayout("PerkPopupLayout");
  const auto* look = _perksPopups->child<rt::Container>(_perk->type());
  if (!look) look = _perksPopups->child<rt::Container>("Default");
  DisplayUtils::showOnly(*_perksPopups, look->name());
  CostumePicture::put(*look->find("placeholder"), _perk->costume().id);
  dynamic_cast<rt::TextField&>(*look->find("countText")).setText(_perk->count());
  _item = look->find<rt::Container>("item");
  CostumePicture::showGift(*_item, *_perk, ITEM);
  _item->setVisible(!_isAdded);
  const GlobalEnergyManager& energy = _perk->wardrobe().energy();
  _globalEnergyIcon->setVisible(energy.globalEnergyEnabled());
  _plusEnergyAmount->setText(energy.infiniteEnergy() ? "∞" : rt::join('-', _perk->costume().globalEnergy));
  _buttonMain = look->find<rt::Container>("buttonMain");
  if (_buttonMain && _counter) count();
  // Time goes on meanwhile.
  if (_buttonMain && _counter && _counter->isTime) on<&PerkPopup::count>("enterFrame", *this);
  BaseGamePopup::init(refresh);
  if (refresh) UiKit::tweens().after(MAP_FOLLOWS, *this, [this] { layOverMap(); });
}

// What it gives was seen from now on.
void PerkPopup::onDisplayPopUpTweenComplete(const Callback& actionCallback) {
  BaseGamePopup::onDisplayPopUpTweenComplete(actionCallback);
  rt::Tweens& tweens = UiKit::tweens();
  if (_perk) {
    if (_perk->wardrobe().energy().globalEnergyEnabled())
      Sounds::playSound(Sounds::SOUND_BUTTON_FIZZLE, ENERGY_SOUND);
    else
      Sounds::playSound(Sounds::SOUND_BOOSTER_RECEIVE);
    if (_perk->costume().id == LUCHADORA) Sounds::playSound(Sounds::SOUND_SFX_LA_LUCHADORA, CRY);
    if (const auto* collecting = dynamic_cast<const CollectingPerk*>(_perk.get()))
      Sounds::playSound(collecting->sound(), ENERGY_SOUND);
  }
  layOverMap();
  tweens.after(ANIMATION_START, *this, [this] {
    _notificationDispatcher.dispatchEventWith(NotificationType::PERK_POPUP_SHOWN);
    if (_buttonMain && _counter) moveItemToHud();
  });
  tweens.after(TIMEOUT, *this, [this] { closePopUp(); });
}

// The counter of the map lies in the dark; a copy of it shows what comes.
void PerkPopup::layOverMap() {
  if (!_buttonMain || !_counter || _counter->onMap.empty()) return;
  const rt::DisplayObject* counter = UiKit::instance().engine.stage->find(_counter->onMap);
  if (!counter) return;
  const rt::Rect room = counter->bounds(_buttonMain->parent());
  _buttonMain->setScale(_buttonMain->scale() * room.width / _buttonMain->width());
  const rt::Rect own = _buttonMain->bounds();
  _buttonMain->setPosition(_buttonMain->x() + room.x - own.x, _buttonMain->y() + room.y - own.y);
}

void PerkPopup::moveItemToHud() {
  const rt::DisplayObject* icon = _buttonMain->find("icon");
  const rt::Rect aim = icon->bounds(_item->parent());
  rt::Tweens& tweens = UiKit::tweens();
  tweens.tween(*_item, ITEM_FLIGHT)
      .to("x", aim.x + aim.width / 2)
      .to("y", aim.y + aim.height / 2)
      .to("scale", aim.width / ITEM)
      .ease(rt::Ease::quadIn)
      .then([this] {
        _item->setVisible(false);
        _isAdded = true;
        count();
        Sounds::playSound(Sounds::SFX_REWARD_BOUNTY, 0, false, false, 0.5);
        rt::DisplayObject& taker = *_buttonMain->find("icon");
        TweenEffects::bounce(UiKit::tweens(), taker,
                             {.time = 0.12, .strength = 0.35, .begin = false, .scaleFactor = taker.scaleX()});
      });
}

void PerkPopup::count() {
  const std::string before = _isAdded || !_perk ? "" : _perk->balanceBefore();
  dynamic_cast<rt::TextField&>(*_buttonMain->find("amountText"))
      .setText(before.empty() ? _counter->now() : before);
}

void PerkPopup::onOverlay(rt::Event& event) {
  if (rt::Touch::tapped(event)) closePopUp();
}

void PerkPopup::onClosed() {
  BaseGamePopup::onClosed();
  if (const Callback seen = std::exchange(_seen, {})) seen();
}

}  // namespace match
