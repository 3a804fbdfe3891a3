/*
 * Builds a button from a shadow, a face and a label, and gives derived classes the means to size a
 * text and to move the whole. The constructor makes no label: a derived class has to call addLabel
 * before text(), label() or setText is used. All sizes come from _face, so neither shadow nor
 * scaling changes them.
 */
#include "ui/buttons/LabelButton.h"

#include <algorithm>
#include <cmath>

#include "app/display/DisplayUtils.h"
#include "assets/Fonts.h"
#include "runtime/stage/Image.h"
#include "ui/UiKit.h"
#include "ui/layout/LayoutUtils.h"

namespace match {
namespace {

constexpr double LARGEST = 70;
constexpr uint32_t WHITE = 0xFFFFFF;
constexpr std::string_view SHADOW = "generic_button_shadow";
// The shadow reaches below the face by a part of its height.
constexpr double SHADOW_HEIGHT = 1.06;

// A texture with known slices is stretched by them, any other as a plain image.
rt::Ref<rt::Quad> stretched(std::string_view texture) {
  if (const rt::Ref<rt::SlicedImage> sliced = LayoutUtils::createScaleImageByName(texture)) return sliced;
  return rt::make<rt::Image>(UiKit::instance().assets.getTexture(texture));
}

}  // namespace

const rt::Class& LabelButton::type() {
  static const rt::Class& type = rt::Class::define<LabelButton>("match.LabelButton", rt::Button::type())
                                     .property<&LabelButton::text, &LabelButton::setText>("text");
  return type;
}
RT_CLASS(LabelButton)

LabelButton::LabelButton(std::string_view color, double width, double height) : _face(stretched(color)) {
  if (width > 0) _face->setWidth(width);
  if (height > 0) _face->setHeight(height);
  const rt::Ref<rt::Quad> shadow = stretched(SHADOW);
  // Taken from the face after it has its final size: one 100 high gets a shadow of 106. The shadow
  // is added first and so lies beneath.
  shadow->setWidth(_face->width());
  shadow->setHeight(_face->height() * SHADOW_HEIGHT);
  shadow->setAlpha(0.3);
  addChild(shadow);
  addChild(_face);
}

void LabelButton::addLabel(const std::string& text, const rt::Rect& place, const std::string& font,
                           bool isNumber) {
  // A small button minus its margins can leave nothing or less, so each side is at least 1.
  _label = rt::make<VSTextField>(std::max(place.width, 1.0), std::max(place.height, 1.0), text, font, LARGEST,
                                 WHITE, false, isNumber);
  _label->setPosition(place.x, place.y);
  _label->setAutoScale(true);
  _label->setTouchable(false);
  addChild(_label);
}

// Measures once at the largest size and scales in proportion. A text of 280 x 84 in a room of 210
// x 77 gives a share of 0.75, and 52.5 is rounded down to 52.
double LabelButton::fittingSize(const std::string& text, double width, double height) {
  const std::string font = FontsManager::getFontNameByLanguage(Fonts::Headline_Size55_StrokeGray);
  const auto measure = rt::make<rt::TextField>(0.0, 0.0, text, font, LARGEST);
  measure->setAutoSize("bothDirections");
  // An empty text has no extent to divide by.
  if (measure->width() <= 0 || measure->height() <= 0) return LARGEST;
  const double share = std::min(width / measure->width(), height / measure->height());
  return std::clamp(std::floor(LARGEST * share), 1.0, LARGEST);
}

void LabelButton::scaleTo(rt::Point scale, double seconds, double delay, std::function<void()> then) {
  // Without this the button would grow from its pivot, wherever that is, and seem to slide. Naming
  // the button as owner below is what lets ButtonHover tell this motion from one that others gave
  // it.
  DisplayUtils::movePivotToCenter(*this);
  UiKit::tweens()
      .tween(*this, seconds)
      .delay(delay)
      .to("scaleX", scale.x)
      .to("scaleY", scale.y)
      .ease(rt::Ease::linear)
      .owner(*this)
      .then(std::move(then));
}

void LabelButton::killTweens() {
  UiKit::tweens().killTweensOf(*this);
}

}  // namespace match
