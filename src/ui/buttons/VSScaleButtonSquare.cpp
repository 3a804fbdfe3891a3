/*
 * Makes a label button of a given size with its icons and a fitted label, and keeps it swelling
 * and shrinking. The constructor adds the icons before the label, so the label lies above them,
 * and may start the motion itself. The motion is a chain: when one scaling ends, it begins the
 * next towards the other scale.
 */
#include "ui/buttons/VSScaleButtonSquare.h"

#include <algorithm>

#include "assets/Fonts.h"
#include "config/GameConfig.h"
#include "runtime/stage/Image.h"

namespace match {
namespace {

constexpr double SMALL = 0.98, LARGE = 1.02, BEAT = 1;

// "left" or "top" is the start, "right" or "bottom" the end.
double aligned(const std::string& side, double room, double size) {
  if (side == "left" || side == "top") return 0;
  return side == "right" || side == "bottom" ? room - size : (room - size) / 2;
}

}  // namespace

const rt::Class& VSScaleButtonSquare::type() {
  static const rt::Class& type =
      rt::Class::define<VSScaleButtonSquare>("match.VSScaleButtonSquare", LabelButton::type())
          .constructor<std::string, std::string, double, double>();
  return type;
}
RT_CLASS(VSScaleButtonSquare)

VSScaleButtonSquare::VSScaleButtonSquare(std::string_view color, const std::string& text, double width,
                                         double height, const Look& look)
    : LabelButton(color, width, height), _pulsates(look.pulsate) {
  for (const Icon& icon : look.icons) {
    const auto image = rt::make<rt::Image>(icon.texture);
    // The picture is measured before its scale is set: one 60 wide, aligned right on a button of
    // 190, starts at 130 plus its offset, whatever the scale.
    image->setPosition(aligned(icon.hAlign, width, image->width()) + icon.xOffset,
                       aligned(icon.vAlign, height, image->height()) + icon.yOffset);
    image->setScale(icon.scale);
    addChild(image);
  }
  const TextOverrides& told = look.text;
  const double across = width - 2 * HORIZONTAL_TEXT_MARGIN, down = height - 2 * VERTICAL_TEXT_MARGIN;
  addLabel(text, {HORIZONTAL_TEXT_MARGIN, 0.9 * VERTICAL_TEXT_MARGIN, across, down},
           told.font.empty() ? std::string(Fonts::Headline_Size55_StrokeGray) : told.font, told.isNumber);
  const double fitting = fittingSize(text, across, down / HEIGHT_FONTSIZE_RATIO);
  // A size asked for is an upper bound: 60 where 48 fits gives 48.
  _label->setFontSize(told.fontSize > 0 ? std::min(told.fontSize, fitting) : fitting);
  _label->setAutoScale(told.isAutoScale);
  _label->setVAlign(told.vAlign);
  _label->setHAlign(told.hAlign);
  if (_pulsates && GameConfig::BUTTON_SHAKE) pulse(SMALL, look.animDelay);
}

void VSScaleButtonSquare::startTweens() {
  // Without this a second chain would run beside the first.
  killTweens();
  if (_pulsates) pulse(SMALL, 0);
}

void VSScaleButtonSquare::pulse(double scale, double delay) {
  scaleTo({scale, scale}, BEAT, delay, [this, scale] { pulse(scale == SMALL ? LARGE : SMALL, 0); });
}

}  // namespace match
