/*
 * Shows one booster as a button with its picture, number, tick, plus or timer. All state comes
 * together in update, which works out the whole look from the count, the mode and the flags, so
 * the setters only store a value and call it when that value is new. On a pop-up the slot also
 * follows the timers of boosters that are free for a while, and the medal checks its time every
 * second. Taps pass through onTriggered, which holds back those on a slot that can be neither used
 * nor bought.
 */
#include "features/level/BoostSlot.h"

#include "app/NotificationType.h"
#include "config/ModelManager.h"
#include "config/TimeFormat.h"
#include "features/Singleton.h"
#include "features/boosters/BoosterHint.h"
#include "runtime/motion/Timeline.h"
#include "ui/buttons/ButtonTooltip.h"
#include "ui/layout/LayoutUse.h"

namespace match {
namespace {

constexpr std::string_view MEDAL = "medal_of_everlasting_life", MEDAL_ICON = "MedalOfE_Icon";

// Boosters that can be free for a while, who tells of their time, and what they are called then.
constexpr struct {
  NotificationType::Name tick;
  std::string_view boost, unlimited;
} FREE_BOOSTERS[] = {{NotificationType::UPDATE_RAINBOW_TIMER, "rainbow", "unlimited_rainbow"},
                     {NotificationType::UPDATE_PLUS_MOVES_TIMER, "plus_extra_moves", "unlimited_plus_moves"},
                     {NotificationType::UPDATE_BOMB_TIMER, "generic_bomb_breaker", "unlimited_bomb"}};

// The medal has its own icon, a booster in the store takes the item's asset, and any other uses
// its name as the texture's name.
std::string textureNameOf(std::string_view booster) {
  if (booster == MEDAL) return std::string(MEDAL_ICON);
  const rt::Value item = BoostSlot::storeItem(booster);
  return item ? item["asset"].text() : std::string(booster);
}

std::string timeText(int seconds) {
  // From one hour up the text has hours, below that minutes.
  const bool hasHours = seconds >= TimeFormat::HOUR_IN_SECOND;
  return TimeFormat::formatTime(seconds, hasHours ? TimeFormat::HOURS : TimeFormat::MINUTES, false, true);
}

const GameQuestions& questions() {
  return Singleton::instance().questions();
}

}  // namespace

const rt::Class& BoostSlot::type() {
  static const rt::Class& type =
      rt::Class::define<BoostSlot>("com.vessoria.match.ui.element.BoostSlot", BaseUiElement::type())
          .fields<&BoostSlot::_boostslot_image, &BoostSlot::_item, &BoostSlot::_plus,
                  &BoostSlot::_generic_check_green, &BoostSlot::_glow, &BoostSlot::_countText,
                  &BoostSlot::_timerSprite, &BoostSlot::_timerText, &BoostSlot::_MOELTimer,
                  &BoostSlot::_MOELTimerText>();
  return type;
}
RT_CLASS(BoostSlot)
USES_LAYOUT(BoostSlot, "BoostSlotLayout")

BoostSlot::BoostSlot(std::string_view type, std::string boost, int count, Mode mode, bool isOnPopUp)
    : _type(type),
      _boost(std::move(boost)),
      _mode(mode),
      _isOnPopUp(isOnPopUp),
      _count(count),
      _enabled(mode != Mode::LOCKED) {}

rt::Value BoostSlot::storeItem(std::string_view booster) {
  // The first item with that name wins. Without one the result is an empty value, which callers
  // test before reading from it.
  for (const rt::Value& item : ModelManager::instance().data(ModelManager::STORE_CONFIG).items()) {
    if (item["name"].text() == booster) return item;
  }
  return {};
}

void BoostSlot::onCreated() {
  BaseUiElement::onCreated();
  buildLayout("BoostSlotLayout");
  stopMotions();
  createButton();
  // These lie over the background and would catch the touches meant for the button.
  for (rt::DisplayObject* part :
       {static_cast<rt::DisplayObject*>(_item.get()), _plus.get(), _glow.get(), _generic_check_green.get(),
        static_cast<rt::DisplayObject*>(_countText->parent()),
        static_cast<rt::DisplayObject*>(_timerSprite.get()),
        static_cast<rt::DisplayObject*>(_MOELTimer.get())})
    part->setTouchable(false);
  _glow->setVisible(isMedal());
  _MOELTimer->setVisible(false);
  // Comes before update, which shows the number only if the timer is hidden.
  showTimer(false);
  update();

  rt::EventDispatcher& bus = Singleton::instance().bus();
  bus.on<&BoostSlot::onBoostersChange>(NotificationType::BOOSTERS_CHANGE, *this);
  // The timers and the medal's clock run only on a pop-up; a slot in the tray needs no more than
  // the counts.
  if (!_isOnPopUp) return;
  for (const auto& row : FREE_BOOSTERS) {
    if (row.boost == _boost) bus.on<&BoostSlot::onTimer>(row.tick, *this);
  }
  bus.on<&BoostSlot::onShowPreviousBooster>(NotificationType::SHOW_PREVIOUS_BOOSTER, *this);
  if (!isMedal()) return;
  // Called once by hand, or the medal would show no time for the first second.
  updateMOELTime();
  UiKit::instance().engine.frames.every(1, *this, [this] { updateMOELTime(); });
}

// The background is its face, and the slot's corner is the face's; the glow reaches further.
void BoostSlot::createButton() {
  rt::Container& parent = *_boostslot_image->parent();
  _button = rt::make<rt::Button>();
  // The button takes the background's place among its siblings, so that the picture and the texts
  // stay in front of it. The index has to be read before the background moves into the button.
  parent.addChildAt(_button, parent.childIndex(*_boostslot_image));
  _button->addChild(_boostslot_image);
  _boostslot_image->setTouchable(true);
  const rt::Rect face = _button->bounds(this);
  // With the face at 12, 8, the layout moves by -12, -8, which puts the face's corner at the
  // slot's origin.
  _layoutSprite->setPosition(_layoutSprite->x() - face.x, _layoutSprite->y() - face.y);
  _button->on<&BoostSlot::onTriggered>("triggered", *this);
  ButtonTooltip::join(*_button, [this] { return hint(); });
}

void BoostSlot::setCount(int count) {
  // Exchange gives back the old value, so the look is built anew only after a real change. The
  // setters below work in the same way.
  if (std::exchange(_count, count) != count) update();
}

void BoostSlot::setEnabled(bool isEnabled) {
  // A locked slot starts disabled and stays so, even when the tray enables all its slots.
  if (_mode != Mode::LOCKED && std::exchange(_enabled, isEnabled) != isEnabled) update();
}

void BoostSlot::setSelected(bool isSelected) {
  if (std::exchange(_selected, isSelected) != isSelected) update();
}

void BoostSlot::setForceSelected(bool isForced) {
  if (std::exchange(_forceSelected, isForced) != isForced) update();
}

bool BoostSlot::isMedal() const {
  return _boost == MEDAL;
}

bool BoostSlot::isOwned() const {
  // Owned means usable without buying: a count of 0 is enough for a level's own boosters, the
  // medal, and one that is free for now.
  return _count > 0 || _mode == Mode::UNLIMITED || isMedal() || questions().isBoosterUnlimited(_boost);
}

bool BoostSlot::isForSale() const {
  const std::string_view kind = _type == BOOSTERS ? "booster" : "pregame_booster";
  // Only a normal slot sells. The same name is looked up under another kind depending on the
  // slot's type.
  return _mode == Mode::NORMAL && questions().itemForSale(kind, _boost);
}

void BoostSlot::update() {
  // A forced slot can't be enabled: setEnabled(true) calls update, which sets it back here.
  if (_forceSelected) _enabled = false;
  const bool owned = isOwned();
  const bool hasNumber = _mode != Mode::LOCKED && !isMedal();
  // The tick belongs to the pop-up; in the tray the background and the lights mark the slot in
  // hand.
  const bool isChecked = _forceSelected || (owned && _selected && _isOnPopUp);
  // One that can neither be used nor bought looks like it.
  const bool isOff = !_forceSelected && (!_enabled || !(owned || isForSale()));
  _generic_check_green->setVisible(isChecked);
  _plus->setVisible(!_forceSelected && !owned && isForSale());
  // The number gives way to the tick and the timer, which are told apart here so that they don't
  // show together with it.
  _countText->parent()->setVisible(!isChecked && hasNumber && !_timerSprite->isVisible());
  _countText->setText(std::to_string(_count));

  // The first match wins. Enabled with a count of 0 and for sale gives "unowned" and a plus; the
  // same but not for sale gives "disabled"; a count of 2 and a selection give "selected".
  const char* look = isOff            ? "disabled"
                     : _forceSelected ? "selected"
                     : !owned         ? "unowned"
                     : _selected      ? "selected"
                                      : "unselected";
  _boostslot_image->setTexture(_assetManager.getTexture(rt::join("boostslot_bg_", look)));
  const std::string icon = textureNameOf(_boost);
  // An inactive slot prefers the "_bw" picture and falls back on the coloured one. If neither is
  // found, the picture stays as it was.
  rt::Ref<rt::Texture> picture = isOff ? _assetManager.getTexture(icon + "_bw") : nullptr;
  if (!picture) picture = _assetManager.getTexture(icon);
  if (picture) _item->setTexture(std::move(picture));
}

std::string BoostSlot::hint() const {
  // The owner may give a text for a locked slot; if it hasn't, there is none.
  if (_mode == Mode::LOCKED) return closedHint ? closedHint() : "";
  if (_isOnPopUp && isSelected()) return "";
  return isOwned() ? BoosterHint::use(_boost) : BoosterHint::buy(_boost);
}

// The owner hears only what counts.
void BoostSlot::onTriggered(rt::Event& event) {
  // A stopped event doesn't get from the button up to the slot, where the owner listens.
  if (!_enabled || !(isOwned() || isForSale())) event.stopPropagation();
}

void BoostSlot::onBoostersChange(rt::Event& event) {
  // The event carries the counts by type and then by booster, so each slot finds its own number.
  setCount(event.data()[_type][_boost].integer());
}

// ---- Boosters that are free for a while

void BoostSlot::showTimer(bool isShown) {
  _timerSprite->setVisible(isShown);
  // Hiding the timer doesn't bring the number back; that takes an update.
  if (isShown) _countText->parent()->setVisible(false);
}

void BoostSlot::onTimer(rt::Event& event) {
  for (const auto& row : FREE_BOOSTERS) {
    // The tick is tied to the plain booster, but its time is asked for under the unlimited name.
    // Once that has run out, the text is left alone.
    if (row.tick != event.type() || !questions().isBoosterUnlimited(row.unlimited)) continue;
    _timerText->setText(timeText(questions().unlimitedBoosterTime(row.unlimited)));
    showTimer(true);
  }
}

void BoostSlot::onShowPreviousBooster(rt::Event& event) {
  // The message reaches every slot on a pop-up; only the one it names answers.
  if (event.data().text() != _boost) return;
  // The timer goes first, so that update can show the number again, and the bus hears of it once
  // the slot is ready.
  showTimer(false);
  update();
  Singleton::instance().bus().dispatchEventWith(NotificationType::RETURN_TO_LIMITED_BOOSTER_LOGIC, false,
                                                _boost);
}

// The slot goes with the medal.
void BoostSlot::updateMOELTime() {
  const int seconds = questions().medalTime();
  if (seconds <= 0) return removeFromParent(true);
  const bool isResting = questions().isMedalOnCooldown();
  _MOELTimer->setVisible(true);
  _MOELTimerText->setText(TimeFormat::formatTime(seconds, TimeFormat::HOURS, false, true));
  // While it rests, the medal can't be tapped, is half transparent and doesn't glow.
  _button->setTouchable(!isResting);
  _item->setAlpha(isResting ? 0.5 : 1);
  _glow->setVisible(!isResting);
  // This runs every second, but the motions are started or stopped only when the rest begins or
  // ends.
  if (std::exchange(_isGlowing, !isResting) == !isResting) return;
  if (isResting)
    stopMotions();
  else
    playMotions();
}

// ---- A reward has gone into it

void BoostSlot::doRewardAnimation() {
  constexpr double ANGLE = 0.1, SHAKE = 0.1;
  constexpr int SHAKES = 3;
  rt::Tweens& tweens = UiKit::tweens();
  // The size to come back to: a slot at 0.8 grows to 0.9 and returns to 0.8.
  const double scale = this->scale();
  // Two timelines, so that the pulse and the shake run side by side and not one after the other.
  const rt::Ref<rt::Timeline> pulse = tweens.timeline(*this), shake = tweens.timeline(*this);
  pulse->tween(*this, 0.1).to("scale", scale + 0.1).ease(rt::Ease::linear);
  pulse->tween(*this, 0.2).to("scale", scale).ease(rt::Ease::linear);
  shake->tween(*this, SHAKE / 4).to("rotation", -ANGLE).ease(rt::Ease::linear);
  // The middle swing covers twice the angle of the outer two, so it gets twice the time and the
  // speed stays even.
  shake->tween(*this, SHAKE / 2).to("rotation", ANGLE).ease(rt::Ease::linear);
  shake->tween(*this, SHAKE / 4).to("rotation", 0).ease(rt::Ease::linear);
  // Two repeats after the first run make three shakes of 0.1 seconds, which end together with the
  // pulse of 0.1 and 0.2.
  shake->repeat(SHAKES - 1);
  pulse->play();
  shake->play();
}

}  // namespace match
