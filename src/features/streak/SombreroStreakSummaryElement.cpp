#include "features/streak/SombreroStreakSummaryElement.h"

#include <algorithm>

#include "app/display/DisplayUtils.h"
#include "features/Singleton.h"
#include "features/profile/User.h"
#include "features/streak/StreakManager.h"
#include "ui/layout/LayoutUse.h"

namespace match {

const rt::Class& SombreroStreakSummaryElement::type() {
  using Me = SombreroStreakSummaryElement;
  static const rt::Class& type =
      rt::Class::define<Me>("match.SombreroStreakSummaryElement", SummaryEventBaseElement::type())
          .fields<&Me::_hat, &Me::_progressBar, &Me::_amount>();
  return type;
}
RT_CLASS(SombreroStreakSummaryElement)
USES_LAYOUT(SombreroStreakSummaryElement, "SombreroStreakSummaryElement")

void SombreroStreakSummaryElement::onCreated() {
  constexpr int HATS = 3;
  SummaryEventBaseElement::onCreated();
  buildLayout("SombreroStreakSummaryElement");
  const StreakManager& manager = *StreakManager::current();
  const std::vector<int> steps = manager.thresholds();
  const int top = steps.empty() ? 1 : std::max(steps.back(), 1);
  const int streak = std::min(Singleton::instance().user()->currentStreak(), top);
  _filled = double(streak) / top;
  _progressBar->update(double(std::clamp(manager.previousStreak(), 0, streak)) / top);
  _amount->setText(rt::join(streak, '/', top));
  const int hat = std::clamp(manager.getStreakTier(), 1, HATS);
  DisplayUtils::showInBox(_hat->width(), *_hat,
                          _assetManager.getTexture(rt::join("sombrero_bonus_prizes_", hat)));
}

void SombreroStreakSummaryElement::animate() {
  UiKit::tweens().tween(*_progressBar, 1).to("progress", _filled);
}

}  // namespace match
