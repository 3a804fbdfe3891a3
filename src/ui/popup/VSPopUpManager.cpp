/*
 * Answers questions about the open popups by going through the list that UiKit's popup layer
 * holds.
 */
#include "ui/popup/VSPopUpManager.h"

#include <algorithm>

#include "ui/popup/BaseGamePopup.h"

namespace match {

BaseGamePopup* VSPopUpManager::getCurrentPopUp() {
  const std::vector<rt::Ref<rt::DisplayObject>> popups = UiKit::instance().popups->popups();
  // From the end, since the last in the list lies on top; what isn't a BaseGamePopup casts to null
  // and is passed over.
  for (auto each = popups.rbegin(); each != popups.rend(); ++each) {
    auto* popup = dynamic_cast<BaseGamePopup*>(each->get());
    if (popup && popup->isCurrent()) return popup;
  }
  return nullptr;
}

bool VSPopUpManager::isShowingPriorityPopup() {
  const std::vector<rt::Ref<rt::DisplayObject>> popups = UiKit::instance().popups->popups();
  return std::any_of(popups.begin(), popups.end(), [](const rt::Ref<rt::DisplayObject>& each) {
    const auto* popup = dynamic_cast<const BaseGamePopup*>(each.get());
    return popup && popup->hasPriority();
  });
}

}  // namespace match
