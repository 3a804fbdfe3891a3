#include "features/map/MapUtil.h"

#include "assets/Layouts.h"
#include "features/map/MapElement.h"

namespace match {

rt::Ref<rt::Container> MapUtil::addLayoutToButton(std::string_view layoutName, int level, int episode,
                                                  rt::Container& mapContainer, double xOffset,
                                                  double yOffset) {
  UiKit& kit = UiKit::instance();
  if (!Layouts::has(layoutName)) return nullptr;
  const UIBuilder::Loaded loaded = kit.load(layoutName);
  const rt::Ref<rt::Container> sprite = dynamic_cast<rt::Container*>(loaded.object.get());
  if (!sprite) return nullptr;
  kit.uiBuilder().tweenBuilder()->start(*sprite, loaded.params);
  sprite->setPivot(sprite->width() / 2, sprite->height());
  const auto* piece = mapContainer.child<MapElement>(rt::join("Episode", episode));
  const LevelButton* button = piece ? piece->levelButton(level) : nullptr;
  if (!button) return sprite;
  const rt::Point corner = button->matrixTo(&mapContainer).apply({0, 0});
  sprite->setPosition(corner.x + xOffset, corner.y + yOffset);
  mapContainer.addChild(sprite);
  return sprite;
}

}  // namespace match
