/*
 * One touch listener on the stage follows the mouse and keeps at most one button in the hover
 * state. Each event is reduced to the button under a hovering pointer, or to null; when that
 * differs from _button, end() undoes the old effects before begin() applies the new ones. _filter
 * and _isHeld carry what has to be restored from one to the other.
 */
#include "ui/buttons/ButtonHover.h"

#include "config/ModelManager.h"
#include "config/TextManager.h"
#include "runtime/controls/Control.h"
#include "runtime/controls/Popup.h"
#include "runtime/core/Log.h"
#include "ui/UiKit.h"
#include "ui/buttons/ButtonTooltip.h"
#include "ui/buttons/LabelButton.h"
#include "ui/layout/LaidOut.h"

namespace match {
namespace {

constexpr double GROWTH = 1.1;
// What is larger than this is a page that can be tapped.
constexpr rt::Point LARGEST_FACE{520, 240};

// Climbs from the touched object to the nearest button. If that one is disabled the answer is
// null, and no button further up is tried.
rt::Button* buttonAt(rt::DisplayObject* object) {
  while (object && !dynamic_cast<rt::Button*>(object)) object = object->parent();
  auto* button = dynamic_cast<rt::Button*>(object);
  if (!button || !button->isEnabled()) return nullptr;
  const rt::Rect face = button->bounds(nullptr);
  return face.width <= LARGEST_FACE.x && face.height <= LARGEST_FACE.y ? button : nullptr;
}

// LaidOut of one base is unrelated to LaidOut of another, so each base has to be asked for
// separately.
template <class Base>
std::string layoutOf(const rt::DisplayObject& object) {
  const auto* owner = dynamic_cast<const LaidOut<Base>*>(&object);
  return owner ? owner->layoutName() : "";
}

std::string hintOf(const rt::Button& button) {
  std::string layout;
  // The nearest layout counts, starting with the button itself.
  for (const rt::DisplayObject* at = &button; at && layout.empty(); at = at->parent())
    layout = layoutOf<rt::Container>(*at) + layoutOf<rt::Control>(*at) + layoutOf<rt::Popup>(*at);
  const rt::Value& hints = ModelManager::instance().data(ModelManager::TOOLTIPS_CONFIG);
  const rt::Value& hint = hints[rt::join(layout, '_', button.name())];
  return hint ? TextManager().getText(hint["text_key"].text()) : "";
}

}  // namespace

void ButtonHover::watch(rt::Stage& stage, rt::Object& owner) {
  // The listener holds the only reference to the ButtonHover, which so lives exactly as long as
  // it.
  stage.on("touch", owner, [hover = rt::make<ButtonHover>()](rt::Event& event) { hover->onTouch(event); });
}

void ButtonHover::onTouch(rt::Event& event) {
  const rt::Touch* touch = rt::Touch::on(event, *UiKit::instance().engine.stage);
  const bool isOver = touch && touch->phase() == rt::TouchPhase::hover;
  rt::Button* button = isOver ? buttonAt(touch->target()) : nullptr;
  // Moves within the same button end here; otherwise the glow and the bubble would start anew with
  // each.
  if (_button.get() == button) return;
  end();
  if (button) begin(*button);
}

void ButtonHover::begin(rt::Button& button) {
  _button = &button;
  button.setScaleWhenOver(GROWTH);
  _filter = button.filter();
  button.setFilter(_glow);
  auto* moving = dynamic_cast<LabelButton*>(&button);
  rt::Tweens& tweens = UiKit::tweens();
  // Its own motion. One that comes in just now goes on with it: that is the motion of whoever brings it.
  if (moving) tweens.killOwnedBy(button);
  // Asked after the button's own tweens are gone, so what still moves it was started by somebody
  // else and is left alone.
  _isHeld = moving && !tweens.isTweening(button);
  if (_isHeld) moving->killTweens();
  if (const std::string hint = hintOf(button); !hint.empty()) ButtonTooltip::point(button, hint);
  button.dispatchEventWith(HOVER_ON);
}

void ButtonHover::end() {
  // A strong reference keeps the button alive to the end, and _button is cleared before listeners
  // can run.
  const rt::Ref<rt::Button> button = _button.get();
  _button = nullptr;
  if (!button) return;
  button->setFilter(std::exchange(_filter, nullptr));
  // The cast can't fail, since _isHeld is only set for a LabelButton.
  if (_isHeld) dynamic_cast<LabelButton&>(*button).startTweens();
  if (ButtonTooltip::isFor(*button)) ButtonTooltip::hide();
  button->dispatchEventWith(HOVER_OFF);
}

}  // namespace match
