#include "ui/buttons/VSScaleButton.h"

#include <algorithm>

#include "assets/Fonts.h"
#include "config/GameConfig.h"
#include "runtime/stage/Image.h"

namespace match {
namespace {

// Wide and flat, narrow and tall, less each time.
constexpr rt::Point SHAKE[] = {{0.85, 1.1}, {1.2, 0.9}, {0.9, 1.05}, {1.1, 0.95}, {0.95, 1.02}, {1, 1}};
constexpr double STEP = 0.1, PAUSE = 2;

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
  rt::Rect place{HORIZONTAL_TEXT_MARGIN, 0.9 * VERTICAL_TEXT_MARGIN, width() - 2 * HORIZONTAL_TEXT_MARGIN,
                 height() - 2.5 * VERTICAL_TEXT_MARGIN};
  if (look.icon) {
    const auto icon = rt::make<rt::Image>(look.icon);
    icon->setPivot(icon->width() / 2, icon->height() / 2);
    icon->setScale(look.iconScale);
    const double taken = icon->width() / 2 + look.padding;
    const bool isLeft = look.align == LEFT, isRight = look.align == RIGHT;
    icon->setPosition(isLeft ? taken : isRight ? width() - taken : width() / 2, place.y + place.height / 2);
    addChild(icon);
    // The text keeps beside it.
    if (isLeft || isRight) place.width -= icon->width() + look.padding;
    if (isLeft) place.x += icon->width() + look.padding;
  }
  addLabel({}, place, std::string(Fonts::Headline_Size55_StrokeGray));
  VSScaleButton::setText(text);
  if (look.shake && GameConfig::BUTTON_SHAKE) shake(0, look.animDelay);
}

void VSScaleButton::setText(std::string text) {
  if (text == _label->text()) return;
  const double room = (height() - 2 * VERTICAL_TEXT_MARGIN) / HEIGHT_FONTSIZE_RATIO;
  _label->setFontSize(std::max(fittingSize(text, _label->width(), room) - 1, 1.0));
  _label->setText(std::move(text));
}

void VSScaleButton::startTweens() {
  killTweens();
  shake(0, 0);
}

void VSScaleButton::shake(size_t step, double delay) {
  const size_t next = (step + 1) % std::size(SHAKE);
  scaleTo(SHAKE[step], STEP, delay, [this, next] { shake(next, next == 0 ? PAUSE : 0); });
}

}  // namespace match
