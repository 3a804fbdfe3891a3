#include "runtime/render/Recording.h"

#include <algorithm>
#include <cstring>

namespace rt {
namespace {

// How many batches a sheet may go back over to find its like.
constexpr int furthest = 12;

struct Cells {
  int left, right, top, bottom;
  uint64_t columns;

  Cells(const Recording::Sheet& sheet, int width, int height) {
    const auto& c = sheet.corners;
    const auto [minX, maxX] = std::minmax({c[0].x, c[1].x, c[2].x, c[3].x});
    const auto [minY, maxY] = std::minmax({c[0].y, c[1].y, c[2].y, c[3].y});
    const float across = 64.f / static_cast<float>(width), down = 64.f / static_cast<float>(height);
    left = cell(minX * across), right = cell(maxX * across);
    top = cell(minY * down), bottom = cell(maxY * down);
    columns = (~uint64_t(0) >> (63 - (right - left))) << left;
  }
  // Written so that a place that is no number counts as 0.
  static int cell(float place) { return place > 0 ? static_cast<int>(std::min(place, 63.f)) : 0; }

  bool meets(const Recording::Cover& cover) const {
    for (int row = top; row <= bottom; ++row) {
      if (cover.rows[row] & columns) return true;
    }
    return false;
  }
  void markOn(Recording::Cover& cover) const {
    for (int row = top; row <= bottom; ++row) cover.rows[row] |= columns;
  }
};

}  // namespace

void Recording::clear(int newWidth, int newHeight) {
  width = newWidth, height = newHeight;
  sheetCount = layerCount = 0;
  runs.clear();
  filters.clear();
  addLayer();
}

int Recording::addLayer() {
  if (static_cast<size_t>(layerCount) == layers.size()) layers.emplace_back();
  Layer& layer = layers[static_cast<size_t>(layerCount)];
  layer.batches.clear();
  layer.covers.clear();
  layer.left = layer.top = 0;
  layer.width = width, layer.height = height;
  return layerCount++;
}

void Recording::growSheets() {
  sheets.resize(sheets.size() * 2 + 256);
}

void Recording::take(const Look& look, int index) {
  Layer& layer = layers[static_cast<size_t>(index)];
  // The first batch has nothing before it, so nobody asks where it has drawn.
  if (layer.batches.size() == 1 && layer.batches[0].look == look) {
    append(layer.batches[0]);
  } else {
    takeElsewhere(look, layer);
  }
}

void Recording::takeElsewhere(const Look& look, Layer& layer) {
  const Cells cells(sheets[static_cast<size_t>(sheetCount)], width, height);
  const int count = static_cast<int>(layer.batches.size());
  for (int i = count - 1; i >= std::max(0, count - furthest); --i) {
    const auto at = static_cast<size_t>(i);
    if (layer.batches[at].look == look) {
      if (i > 0) cells.markOn(layer.covers[at]);
      append(layer.batches[at]);
      return;
    }
    if (i == 0 || cells.meets(layer.covers[at])) break;
  }
  layer.batches.push_back({look, -1, -1, 0});
  layer.covers.emplace_back();
  cells.markOn(layer.covers.back());
  append(layer.batches.back());
}

void Recording::append(Batch& batch) {
  Run* last = batch.lastRun < 0 ? nullptr : &runs[static_cast<size_t>(batch.lastRun)];
  if (last && last->first + last->count == sheetCount) {
    ++last->count;
  } else {
    const int index = static_cast<int>(runs.size());
    if (last) {
      last->next = index;
    } else {
      batch.firstRun = index;
    }
    batch.lastRun = index;
    runs.push_back({sheetCount, 1, -1});
  }
  ++batch.count;
  ++sheetCount;
}

bool Recording::shows(const Recording& other) const {
  if (width != other.width || height != other.height || sheetCount != other.sheetCount ||
      layerCount != other.layerCount || textureChanges != other.textureChanges || runs != other.runs ||
      filters != other.filters) {
    return false;
  }
  for (size_t i = 0; i < static_cast<size_t>(layerCount); ++i) {
    const Layer &own = layers[i], &its = other.layers[i];
    if (own.left != its.left || own.top != its.top || own.width != its.width || own.height != its.height ||
        own.batches != its.batches) {
      return false;
    }
  }
  return sheetCount == 0 || std::memcmp(sheets.data(), other.sheets.data(),
                                        static_cast<size_t>(sheetCount) * sizeof(Sheet)) == 0;
}

}  // namespace rt
