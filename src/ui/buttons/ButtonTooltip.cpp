/*
 * Shows one bubble at a time, tracked by `shown`. show() closes the former bubble and puts a new
 * one on the stage; onCreated measures the text, picks a side of the target and sets up the ways
 * to go: a timer, a touch or the removal of the target. All of these, and hide(), meet in leave(),
 * which acts once because it clears `shown` first.
 */
#include "ui/buttons/ButtonTooltip.h"

#include <algorithm>
#include <numbers>

#include "assets/Fonts.h"
#include "runtime/stage/Image.h"
#include "ui/UiKit.h"
#include "ui/layout/LayoutUtils.h"
#include "ui/text/VSTextField.h"

namespace match {
namespace {

// In seconds.
constexpr double STAYS = 4, FADE = 0.15;
constexpr double MAX_WIDTH = 420, MAX_HEIGHT = 240, FONT_SIZE = 32;
constexpr double PADDING_X = 30, PADDING_Y = 18, MARGIN = 8;
// From the bubble to the tip of its tail, and how near to a corner that may be.
constexpr double TAIL = 26, CORNER = 56;

// Weak, as the stage owns the bubble: one that is destroyed in another way leaves null here.
rt::Weak<ButtonTooltip> shown;

}  // namespace

// The old bubble goes even when no new one follows, for an empty text or a button that is on no
// stage.
void ButtonTooltip::show(rt::DisplayObject& button, std::string text) {
  hide();
  rt::Stage* stage = button.stage();
  if (!stage || text.empty()) return;
  const auto tooltip = rt::make<ButtonTooltip>(button, std::move(text));
  shown = tooltip;
  stage->addChild(tooltip);
}

void ButtonTooltip::hide() {
  if (const rt::Ref<ButtonTooltip> tooltip = shown.get()) tooltip->leave();
}

bool ButtonTooltip::isFor(const rt::DisplayObject& button) {
  return shown && shown->_button.get() == &button;
}

void ButtonTooltip::point(rt::DisplayObject& button, std::string text) {
  // The function may be unset, and calling an empty one would throw.
  if (!isCelebrating || !isCelebrating()) show(button, std::move(text));
}

void ButtonTooltip::join(rt::DisplayObject& button, Text text) {
  // The text is asked for when the mouse arrives, so it can differ from one time to the next.
  // isOver lives in the listener and lets that happen once per visit, not with each move.
  button.on("touch", button, [&button, text = std::move(text), isOver = false](rt::Event& event) mutable {
    const rt::Touch* touch = rt::Touch::on(event, button);
    if (touch && touch->phase() == rt::TouchPhase::hover && !std::exchange(isOver, true))
      point(button, text());
    if (!touch && std::exchange(isOver, false) && isFor(button)) hide();
  });
}

void ButtonTooltip::onCreated() {
  rt::Container::onCreated();
  // Otherwise the bubble could come between the mouse and the button and end the hover that opened
  // it.
  setTouchable(false);
  const double stageWidth = LayoutUtils::stageWidth();
  // On a stage 400 wide this is 400 - 2 * (8 + 30) = 324, on a wide one 420.
  const double widest = std::min(MAX_WIDTH, stageWidth - 2 * (MARGIN + PADDING_X));
  const auto text = rt::make<VSTextField>(
      widest, MAX_HEIGHT, _text, std::string(Fonts::Caption_Size46_Color84253F), FONT_SIZE, 0xFFFFFF);
  text->setName("tooltip");
  text->setPivot(widest / 2, MAX_HEIGHT / 2);
  const rt::Rect lines = text->textBounds();
  // At least two corners wide, 112, which keeps the range of the tail's clamp below from turning
  // around.
  const double width = std::max(lines.width + 2 * PADDING_X, 2 * CORNER);
  const double height = lines.height + 2 * PADDING_Y;

  const rt::Rect target = _button->bounds(nullptr);
  // A target at y = 120 and a bubble 100 high leave 120 - 26 - 100 = -6, less than the margin, so
  // the bubble goes below.
  const bool isAbove = target.y - TAIL - height >= MARGIN;
  const double half = width / 2, side = isAbove ? 1 : -1;
  // The inner max keeps the upper limit from falling under the lower one on a narrow stage, which
  // std::clamp doesn't allow.
  const double x =
      std::clamp(target.centre().x, MARGIN + half, std::max(MARGIN + half, stageWidth - MARGIN - half));
  setPosition(x, isAbove ? target.y - TAIL - height / 2 : target.y + target.height + TAIL + height / 2);

  const rt::Ref<rt::SlicedImage> bubble = LayoutUtils::createScaleImageByName("textbox_small");
  bubble->setOwnSize(width, height);
  bubble->setPivot(half, height / 2);
  const auto tail = rt::make<rt::Image>(UiKit::instance().assets.getTexture("textbox_tail"));
  tail->setPivot(tail->ownWidth() / 2, tail->ownHeight() / 2);
  tail->setRotation(-side * std::numbers::pi / 2);
  // The tail points at the target's centre but stays off the corners. For a bubble 200 wide at x =
  // 108 and a target centred at 30, -78 becomes -44.
  tail->setPosition(std::clamp(target.centre().x - x, CORNER - half, half - CORNER), side * (height / 2 + 5));
  for (const rt::Ref<rt::DisplayObject>& part :
       {rt::Ref<rt::DisplayObject>(bubble), rt::Ref<rt::DisplayObject>(tail),
        rt::Ref<rt::DisplayObject>(text)})
    addChild(part);

  rt::Tweens& tweens = UiKit::tweens();
  setAlpha(0);
  setScale(0.8);
  tweens.tween(*this, FADE).to("alpha", 1).to("scale", 1).ease(rt::Ease::backOut);
  tweens.after(STAYS, *this, [this] { leave(); });
  UiKit::instance().engine.stage->on<&ButtonTooltip::onTouch>("touch", *this);
  // A target that leaves the stage takes its bubble along.
  _button->once("removedFromStage", *this, [this](rt::Event&) { leave(); });
}

void ButtonTooltip::onTouch(rt::Event& event) {
  const rt::Touch* touch = rt::Touch::on(event, *UiKit::instance().engine.stage);
  if (touch && touch->phase() == rt::TouchPhase::began) leave();
}

void ButtonTooltip::leave() {
  // Several ways out can fire for one bubble, also while it fades; only the first gets past this.
  if (!(shown == this)) return;
  shown = nullptr;
  // `shown` is already free, so the next bubble can appear while this one fades.
  UiKit::tweens().tween(*this, FADE).to("alpha", 0).then([this] { removeFromParent(true); });
}

}  // namespace match
