/*
 * Builds the foreground pictures of a land and shifts them as the map scrolls. Each object goes
 * into one shared container and is remembered by a weak reference with its starting height.
 * Scrolling recomputes heights from that start, so rounding never piles up.
 */
#include "features/map/MapParallax.h"

#include "config/GameConfig.h"
#include "features/map/MapGoat.h"

namespace match {

void MapParallax::createParallaxElements(MapElement& element) {
  if (!GameConfig::MAP_PARALLAX_ENABLED) return;
  MapElement::Objects made;
  const auto add = [&](const rt::Ref<rt::DisplayObject>& object, double x, double y) {
    object->setPosition(x, y);
    object->setTouchable(false);
    _pxContainer->addChild(object);
    _parallaxItems.push_back({object, y});
    made.push_back(object);
  };
  for (const MapParallaxObject& plane : element.parallaxObjects()) {
    const rt::Ref<rt::Texture> texture = UiKit::instance().assets.getTexture(plane.asset);
    if (!texture) continue;
    const auto image = rt::make<rt::Image>(texture);
    image->setWidth(plane.width);
    image->setHeight(plane.height);
    // Mirroring turns the picture over to the left of its x, hence the added width below.
    if (plane.isFlipped) image->setScaleX(-image->scaleX());
    image->setRotation(plane.rotation);
    const double y = element.y() + plane.y;
    add(image, plane.x + (plane.isFlipped ? plane.width : 0), y);
    if (plane.asset != "parallaxObject_goat") continue;
    const auto goat = rt::make<MapGoat>();
    goat->setWidth(-0.7 * plane.width);
    goat->setHeight(0.4 * plane.height);
    goat->setPivotY(0.1 * goat->height());
    add(goat, plane.x, y);
  }
  element.setParallaxObjectsOnMap(std::move(made));
  // Otherwise new objects would stand unshifted until the next scroll.
  parallaxScroll(_top);
}

void MapParallax::parallaxScroll(double top) {
  constexpr double MOVE_RANGE = 1500, SCROLL_VARIANCE = 0.35;
  _top = top;
  std::erase_if(_parallaxItems, [](const Item& item) { return !item.parallaxer; });
  for (const Item& item : _parallaxItems) {
    // With yStart 1200 and top 1000, way is -200 and y becomes 1270.
    const double way = top - item.yStart;
    if (std::abs(way) < MOVE_RANGE) item.parallaxer->setY(item.yStart - way * SCROLL_VARIANCE);
  }
}

}  // namespace match
