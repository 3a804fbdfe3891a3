/*
 * Makes a ranking's list as tall as its content and the stage allow, and changes the panel by the
 * same amount.
 */
#include "features/competitions/PVPRankingPopup.h"

#include <algorithm>

#include "app/device/PlatformUtil.h"

namespace match {

const rt::Class& PVPRankingPopup::type() {
  using Me = PVPRankingPopup;
  static const rt::Class& type = rt::Class::define<Me>("match.PVPRankingPopup", EventPopup::type())
                                     .fields<&Me::_panel, &Me::_timerText>();
  return type;
}
RT_CLASS(PVPRankingPopup)

void PVPRankingPopup::fit(rt::ScrollContainer& list, double contentHeight) const {
  constexpr double HEIGHT = 970, LEAST = 300;
  const SafeAreaInset& inset = PlatformUtil::safeAreaInset;
  // The larger inset counts twice, which leaves equal room above and below.
  const double covered = 2 * std::max(inset.top, inset.bottom) / LayoutUtils::contentScaleFactor();
  const double more = std::max(0.0, (LayoutUtils::stageHeight() - covered) / baseScale() - HEIGHT);
  const double before = list.height();
  // With 600 before and 100 more, content of 900 gets 700 and content of 120 gets 300. The upper
  // bound must not fall below LEAST, as std::clamp requires.
  list.setHeight(std::clamp(contentHeight, LEAST, before + more));
  _panel->setHeight(_panel->height() + list.height() - before);
}

}  // namespace match
