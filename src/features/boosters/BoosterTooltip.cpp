/*
 * Lays out one tile for each booster in a bubble and lets the bubble grow and shrink around the
 * tip of its arrow. Everything is measured and placed once, in onCreated(), from the list given to
 * the constructor. After that toggleTooltip() changes only the scale.
 */
#include "features/boosters/BoosterTooltip.h"

#include <cmath>

#include "app/display/DisplayUtils.h"
#include "features/boosters/BoosterLayout.h"
#include "model/types/BoosterType.h"
#include "runtime/core/Log.h"
#include "ui/layout/LayoutUse.h"

namespace match {
namespace {

constexpr double PITCH = BoosterTooltip::BOOSTER_SIZE + BoosterTooltip::BOOSTER_GAP,
                 GAP = BoosterTooltip::BOOSTER_GAP, SECONDS = 0.2;
// Limits a single row only. Five boosters or more are split into two rows, and nine make a first
// row of five.
constexpr size_t MOST_IN_ROW = 4;

}  // namespace

const rt::Class& BoosterTooltip::type() {
  using Me = BoosterTooltip;
  static const rt::Class& type = rt::Class::define<Me>("match.BoosterTooltip", BaseUiElement::type())
                                     .fields<&Me::_bubble, &Me::_tutorialArrow>();
  return type;
}
RT_CLASS(BoosterTooltip)
USES_LAYOUT(BoosterTooltip, "BoosterTooltip")

void BoosterTooltip::onCreated() {
  BaseUiElement::onCreated();
  buildLayout("BoosterTooltip");
  const bool hasTwoRows = _boosters.size() > MOST_IN_ROW;
  // Rounded up, so the first row takes the odd one: five boosters stand as three and two.
  const auto inRow = static_cast<double>(hasTwoRows ? (_boosters.size() + 1) / 2 : _boosters.size());
  const double width = inRow * PITCH + 10 + GAP;
  const double height = (hasTwoRows ? 2 * PITCH + GAP : BOOSTER_SIZE + 2 * GAP) + 4 * GAP;
  _bubble->setWidth(width);
  _bubble->setHeight(height);
  double x = GAP, y = GAP;
  for (const Entry& entry : _boosters) {
    const auto tile = rt::make<BoosterLayout>(
        BOOSTER_SIZE, std::string(BoosterType::getStoreItemTextureName(entry.booster)),
        rt::join('x', entry.amount));
    tile->setPosition(x, y);
    _layoutSprite->addChild(tile);
    x += PITCH;
    // With three in a row the width is 3 * 93 + 10 + 18 = 307 and the limit 271. After the tiles x
    // is 111, 204 and 297, so the third one ends the row.
    if (x < width - 2 * GAP) continue;
    x = GAP;
    y += BOOSTER_SIZE + 2 * GAP;
  }
  _tutorialArrow->setPosition(width / 2, height + ARROW_OFFSET / 2);
  // The pivot lies below the bubble at its middle, so scaling starts from there. Scale 0 matches
  // _isOpen, which starts as false.
  _layoutSprite->setPivot(width / 2, height + ARROW_OFFSET);
  _layoutSprite->setScale(0);
}

void BoosterTooltip::toggleTooltip() {
  // Sets the flag and reads its old value in one step. A call during the 0.2 seconds of a tween is
  // dropped, not queued, and the end of the tween clears the flag.
  if (std::exchange(_areTweensRunning, true)) return;
  _isOpen = !_isOpen;
  UiKit::tweens().tween(*_layoutSprite, SECONDS).to("scale", _isOpen ? 1 : 0).then([this] {
    _areTweensRunning = false;
  });
}

}  // namespace match
