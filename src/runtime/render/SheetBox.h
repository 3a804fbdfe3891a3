#pragma once

#include <algorithm>

#include "runtime/render/Recording.h"

namespace rt {

// The pixels that a sheet may touch.
inline Recording::Box boxOf(const Recording::Sheet& sheet, int width, int height) {
  const auto& c = sheet.corners;
  const auto [minX, maxX] = std::minmax({c[0].x, c[1].x, c[2].x, c[3].x});
  const auto [minY, maxY] = std::minmax({c[0].y, c[1].y, c[2].y, c[3].y});
  // Written so that a place that is no number counts as 0.
  const auto within = [](float place, int size) {
    return place > 0 ? static_cast<int>(std::min(place, static_cast<float>(size))) : 0;
  };
  return {within(minX - 1, width), within(minY - 1, height), within(maxX + 2, width),
          within(maxY + 2, height)};
}

inline bool meet(const Recording::Box& one, const Recording::Box& other) {
  return one.left < other.right && other.left < one.right && one.top < other.bottom && other.top < one.bottom;
}

}  // namespace rt
