/*
 * Shows how far the current milestone of the season has been filled, as a text and as a bar.
 * onCreated reads the season, sets the texts and leaves the bar at 0. animate then moves the bar
 * to the share kept in _filled, without asking the season again, so onCreated has to come first.
 */
#include "features/season/SeasonPassSummaryElement.h"

#include <algorithm>

#include "features/season/SeasonPassVisualManager.h"
#include "ui/layout/LayoutUse.h"
#include "ui/widgets/LoaderMeter.h"

namespace match {

const rt::Class& SeasonPassSummaryElement::type() {
  using Me = SeasonPassSummaryElement;
  static const rt::Class& type =
      rt::Class::define<Me>("match.SeasonPassSummaryElement", SummaryEventBaseElement::type())
          .fields<&Me::_meterContainer, &Me::_amountToReach, &Me::_meterCurrentLevel>();
  return type;
}
RT_CLASS(SeasonPassSummaryElement)
USES_LAYOUT(SeasonPassSummaryElement, "SeasonPassSummaryElement", "fillBar")

void SeasonPassSummaryElement::onCreated() {
  SummaryEventBaseElement::onCreated();
  buildLayout("SeasonPassSummaryElement");
  const SeasonPassManager& season = SeasonPassVisualManager::current()->season();
  const int wide = season.starsOf(season.currentLevel());
  // Keeps text and bar in range: with 40 wanted, 45 stars read 40/40 and fill 1, while 30 read
  // 30/40 and fill 0.75.
  const int stars = std::clamp(season.amountStarsCurrentMilestone(), 0, wide);
  _filled = double(stars) / wide;
  _meterContainer->child<LoaderMeter>("fillBar")->update(0);
  _amountToReach->setText(rt::join(stars, '/', wide));
  _meterCurrentLevel->setText(std::to_string(season.currentLevel()));
}

void SeasonPassSummaryElement::animate() {
  constexpr double FILLS = 1.75;
  UiKit::tweens()
      .tween(*_meterContainer->child("fillBar"), FILLS)
      .to("progress", _filled)
      .ease(rt::Ease::quadInOut);
}

}  // namespace match
