/*
 * Builds a tile for one thing the player would lose: a picture chosen by event type, a text, an
 * optional extra icon and a row of loot. fill() is the way to make several, choosing the group by
 * the number of items and putting a tile in each slot it finds.
 */
#include "features/level/popups/LosableItemPopUp.h"

#include <algorithm>

#include "app/display/DisplayUtils.h"
#include "features/events/views/EyeCatcher.h"
#include "runtime/core/Log.h"
#include "ui/layout/LayoutUse.h"

namespace match {

const rt::Class& LosableItemPopUp::type() {
  using Me = LosableItemPopUp;
  static const rt::Class& type =
      rt::Class::define<Me>("com.vessoria.match.ui.popup.LosableItemPopUp", BaseUiElement::type())
          .fields<&Me::_pictures, &Me::_extraIcon, &Me::_lostAmount>();
  return type;
}
RT_CLASS(LosableItemPopUp)
USES_LAYOUT(LosableItemPopUp, "LosableItemLayout", "collection", "wins", "sombrero", "chato", "cuchillo",
            "plomo", "ftw", "stw")

LosableItemPopUp::LosableItemPopUp(const LosableItem& item) {
  buildLayout("LosableItemLayout");
  DisplayUtils::showOnly(*_pictures, item.eventType);
  _lostAmount->setText(item.text);
  const auto* picture = _pictures->child<rt::Container>(item.eventType);
  auto* icons = picture ? picture->child<rt::Container>("icons") : nullptr;
  if (icons) DisplayUtils::showOnly(*icons, item.extraIcon);
  // The extra icon is either a child of the picture's "icons" or a texture of its own, not both.
  // An empty name or a texture that isn't found leaves _extraIcon hidden.
  const auto icon = icons || item.extraIcon.empty() ? nullptr : _assetManager.getTexture(item.extraIcon);
  _extraIcon->setVisible(static_cast<bool>(icon));
  if (icon) {
    DisplayUtils::showInBox(_extraIcon->height(), *_extraIcon, icon);
    EyeCatcher::glitter(_extraIcon.get());
  }
  showLoot(item.loot);
  // Comes last, when everything that may change the tile's size has been added.
  setPivot(width() / 2, height() / 2);
}

// Side by side at the foot of the tile.
void LosableItemPopUp::showLoot(const std::vector<std::string>& pictures) {
  constexpr double WIDTH = 114, MOST = 38, DOWN = 38;
  // The max() avoids dividing by zero for an empty list. Three pictures get the full 38, four get
  // 114 / 4 = 28.5.
  const double size = std::min(MOST, WIDTH / double(std::max<size_t>(pictures.size(), 1)));
  for (size_t i = 0; i < pictures.size(); ++i) {
    const auto texture = _assetManager.getTexture(pictures[i]);
    if (!texture) continue;
    const auto thing = rt::make<rt::Image>(texture);
    DisplayUtils::showInBox(size, *thing, texture);
    // Centred about 0: three pictures stand at -38, 0 and 38. One whose texture is missing leaves
    // its gap, as the index still counts it.
    thing->setPosition(size * (double(i) - double(pictures.size() - 1) / 2), DOWN);
    _pictures->addChild(thing);
  }
}

void LosableItemPopUp::fill(const rt::Container& groups, const std::vector<LosableItem>& items) {
  const std::string name = std::to_string(items.size());
  DisplayUtils::showOnly(groups, name);
  const auto* group = groups.child<rt::Container>(name);
  // Slots are named from "0", so three items go to "0", "1" and "2" of group "3". An item without
  // a slot is left out.
  for (size_t i = 0; group && i < items.size(); ++i)
    if (auto* slot = group->child<rt::Container>(std::to_string(i)))
      slot->addChild(rt::make<LosableItemPopUp>(items[i]));
}

}  // namespace match
