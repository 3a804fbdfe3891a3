/*
 * Lays an invisible quad over a given box of buttons, on top of what they hold, and has a timer
 * remove it after 0.6 seconds.
 */
#include "ui/popup/ClearSheet.h"

#include "ui/UiKit.h"

namespace match {
namespace {

constexpr double TO_BE_READ = 0.6;

}  // namespace

void ClearSheet::cover(rt::Container& buttons, const rt::Rect& box) {
  // An empty box gets neither sheet nor timer.
  if (box.isEmpty()) return;
  const auto sheet = rt::make<ClearSheet>(box.width, box.height);
  sheet->setPosition(box.x, box.y);
  buttons.addChild(sheet);
  UiKit::instance().engine.timers.after(TO_BE_READ, *sheet,
                                        [sheet = sheet.get()] { sheet->removeFromParent(true); });
}

}  // namespace match
