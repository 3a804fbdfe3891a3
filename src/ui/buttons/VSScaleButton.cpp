/*
 * Lays out an icon and an upper-case label on the face, fits the text, and shakes the button in a
 * loop. _iconX and _labelX keep the places from the constructor, so that gather() starts from them
 * after each new text and shifts don't add up. The shake is a chain of short tweens, each of which
 * starts the next.
 */
#include "ui/buttons/VSScaleButton.h"

#include <algorithm>

#include "app/StringUtil.h"
#include "assets/Fonts.h"
#include "config/GameConfig.h"
#include "runtime/stage/Image.h"

namespace match {
namespace {

// Wide and flat, narrow and tall, less each time.
constexpr rt::Point SHAKE[] = {{0.85, 1.1}, {1.2, 0.9}, {0.9, 1.05}, {1.1, 0.95}, {0.95, 1.02}, {1, 1}};
constexpr double STEP = 0.1, PAUSE = 2;
// Between a text and the picture beside it.
constexpr double GAP = 12;

}  // namespace

const rt::Class& VSScaleButton::type() {
  static const rt::Class& type = rt::Class::define<VSScaleButton>("match.VSScaleButton", LabelButton::type())
                                     .constructor<std::string, std::string>();
  return type;
}
RT_CLASS(VSScaleButton)

VSScaleButton::VSScaleButton(const std::string& text, std::string_view buttonColor, const Look& look)
    : LabelButton(buttonColor, look.subObject ? look.subObject->width : 0,
                  look.subObject ? look.subObject->height : 0) {
  // A face of 300 x 100 leaves (20, 9) with 260 x 75 for the label.
  rt::Rect place{HORIZONTAL_TEXT_MARGIN, 0.9 * VERTICAL_TEXT_MARGIN, width() - 2 * HORIZONTAL_TEXT_MARGIN,
                 height() - 2.5 * VERTICAL_TEXT_MARGIN};
  if (look.icon) {
    const auto icon = rt::make<rt::Image>(look.icon);
    icon->setPivot(icon->width() / 2, icon->height() / 2);
    icon->setScale(look.iconScale);
    // To the icon's centre, as its pivot is there. An icon 50 wide with a padding of 10 stands at
    // 35, and on the left it moves the label from 20 to 80.
    const double taken = icon->width() / 2 + look.padding;
    const bool isLeft = look.align == LEFT, isRight = look.align == RIGHT;
    icon->setPosition(isLeft ? taken : isRight ? width() - taken : width() / 2, place.y + place.height / 2);
    addChild(icon);
    // The text keeps beside it.
    if (isLeft || isRight) place.width -= icon->width() + look.padding;
    if (isLeft) place.x += icon->width() + look.padding;
    // An icon in the centre isn't remembered, so gather() leaves it and the label where they are.
    if (isLeft || isRight) _icon = icon;
    _iconX = icon->x();
  }
  addLabel({}, place, std::string(Fonts::Headline_Size55_StrokeGray));
  _labelX = _label->x();
  // Only now, since setText needs the label, and gather() needs _labelX and _iconX.
  VSScaleButton::setText(text);
  if (look.shake && GameConfig::BUTTON_SHAKE) shake(0, look.animDelay);
}

void VSScaleButton::setText(std::string text) {
  text = StringUtil::toUpperCase(text);
  // Compared in upper case, the form in which the label holds it.
  if (text == _label->text()) return;
  // The height of a line is turned into a font size: 100 high gives 80 / 1.3, about 61.
  const double room = (height() - 2 * VERTICAL_TEXT_MARGIN) / HEIGHT_FONTSIZE_RATIO;
  _label->setFontSize(std::max(fittingSize(text, _label->width(), room) - 1, 1.0));
  _label->setText(std::move(text));
  gather();
}

// A short text and its picture meet in the middle.
void VSScaleButton::gather() {
  if (!_icon) return;
  const rt::Rect text = _label->textBounds();
  const double half = _icon->width() / 2;
  const bool isLeft = _iconX < _labelX;
  const double start = _labelX + text.x, end = start + text.width;
  // How far the icon can move toward the text and still keep the gap. With the icon at 35, half of
  // it 25 and the text from 140 to 220, that is 140 - 35 - 25 - 12 = 68; it is 0 if they are
  // already close.
  const double apart = std::max(0.0, isLeft ? start - _iconX - half - GAP : _iconX - half - end - GAP);
  const double iconX = _iconX + (isLeft ? apart : -apart);
  const double left = isLeft ? iconX - half : start, right = isLeft ? end : iconX + half;
  // Centres both as one: in the same example they reach from 78 to 220 on a face of 300, so both
  // move by 1.
  const double shift = (width() - left - right) / 2;
  _icon->setX(iconX + shift);
  _label->setX(_labelX + shift);
}

void VSScaleButton::startTweens() {
  // Ends a shake that still runs, so that two chains don't pull at the same scale.
  killTweens();
  shake(0, 0);
}

void VSScaleButton::shake(size_t step, double delay) {
  // After the last step, which restores the scale of 1, the index returns to 0 and the next round
  // waits: 0.6 seconds of motion, then 2 of rest.
  const size_t next = (step + 1) % std::size(SHAKE);
  scaleTo(SHAKE[step], STEP, delay, [this, next] { shake(next, next == 0 ? PAUSE : 0); });
}

}  // namespace match
