#pragma once

#include <string_view>

#include "runtime/stage/Container.h"

namespace match {

struct MapUtil {
  // Builds a display tree and stands it on a level's button, shifted by so much. It is answered even when the
  // map has no such button; none when the layout isn't there.
  static rt::Ref<rt::Container> addLayoutToButton(std::string_view layoutName, int level, int episode,
                                                  rt::Container& mapContainer, double xOffset = 0,
                                                  double yOffset = 0);
};

}  // namespace match
