#pragma once

#include <vector>

#include "features/map/MapElement.h"

namespace match {

// Near things, leaves and garlands, that pass faster than the land when the map scrolls.
class MapParallax : public rt::Object {
 public:
  // Puts them on top of the map; again whenever something else was added there.
  void raise(rt::Container& mapContainer) { mapContainer.addChild(_pxContainer); }
  // Makes those of an episode, which owns them.
  void createParallaxElements(MapElement& element);
  // `top` is the place on the map at the upper edge of the screen.
  void parallaxScroll(double top);

 private:
  struct Item {
    rt::Weak<rt::DisplayObject> parallaxer;
    double yStart;
  };

  const rt::Ref<rt::Container> _pxContainer = rt::make<rt::Container>();
  std::vector<Item> _parallaxItems;
  double _top = 0;
};

}  // namespace match
