#pragma once

#include "runtime/stage/Container.h"

namespace match {

// The clouds around the map. They are strewn by chance, but always in the same way.
struct MapClouds {
  // All over the layer down to `end`, where the lands begin, and thick ones on over the lands down to
  // `limit`. They keep fingers from what they hide.
  static void finishClouds(rt::Container& layer, double end, double limit);
  // Those that hid a land, from `top` to `bottom` of the layer, drift apart and are gone. Fingers pass
  // through.
  static void part(rt::Container& layer, double top, double bottom);
  // Behind the map, over a height of the layer.
  static void finishUnderclouds(rt::Container& layer, double height);
};

}  // namespace match
