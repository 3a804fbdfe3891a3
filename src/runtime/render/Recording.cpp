#include "runtime/render/Recording.h"

#include <algorithm>
#include <cstring>

#include "runtime/render/SheetBox.h"

namespace rt {
namespace {

// How many batches a sheet may go back over to find its like.
constexpr int furthest = 12;
// Each is drawn by itself.
constexpr size_t mostBoxes = 8;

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

// Joins what lies close together, and whatever else there is once there are many.
void addTo(std::vector<Recording::Box>& boxes, const Recording::Box& box) {
  const auto growth = [&](const Recording::Box& at) { return at.with(box).area() - at.area() - box.area(); };
  const auto nearest = std::min_element(boxes.begin(), boxes.end(),
                                        [&](const auto& a, const auto& b) { return growth(a) < growth(b); });
  if (nearest != boxes.end() && (growth(*nearest) <= 0 || boxes.size() == mostBoxes)) {
    *nearest = nearest->with(box);
  } else {
    boxes.push_back(box);
  }
}

// Leaves of the box what the other one doesn't cover, as long as that is still a box.
void cut(Recording::Box& box, const Recording::Box& other) {
  if (!meet(box, other)) return;
  if (other.top <= box.top && other.bottom >= box.bottom) {
    if (other.left <= box.left) {
      box.left = other.right;
    } else if (other.right >= box.right) {
      box.right = other.left;
    }
  } else if (other.left <= box.left && other.right >= box.right) {
    if (other.top <= box.top) {
      box.top = other.bottom;
    } else if (other.bottom >= box.bottom) {
      box.bottom = other.top;
    }
  }
}

// Where boxes lie over each other, the picture would be drawn twice.
void spread(std::vector<Recording::Box>& boxes) {
  for (Recording::Box& box : boxes) {
    for (const Recording::Box& other : boxes) {
      if (&other != &box && other.area() > 0) cut(box, other);
    }
  }
  std::erase_if(boxes, [](const Recording::Box& box) { return box.area() == 0; });
}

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

Recording::Box Recording::Box::with(const Box& other) const {
  return {std::min(left, other.left), std::min(top, other.top), std::max(right, other.right),
          std::max(bottom, other.bottom)};
}

// What belongs to the whole frame is the same.
bool Recording::isComparable(const Recording& other) const {
  if (width != other.width || height != other.height || layerCount != other.layerCount ||
      textureChanges != other.textureChanges || filters != other.filters) {
    return false;
  }
  for (size_t i = 0; i < static_cast<size_t>(layerCount); ++i) {
    const Layer &own = layers[i], &its = other.layers[i];
    if (own.left != its.left || own.top != its.top || own.width != its.width || own.height != its.height)
      return false;
  }
  return true;
}

// Sheets of the same number go out the same way.
bool Recording::isBuiltLike(const Recording& other) const {
  if (sheetCount != other.sheetCount || runs != other.runs) return false;
  for (size_t i = 0; i < static_cast<size_t>(layerCount); ++i)
    if (layers[i].batches != other.layers[i].batches) return false;
  return true;
}

void Recording::compare(const Recording& other, std::vector<Box>& changed) const {
  changed.clear();
  if (!isComparable(other)) {
    changed.push_back({0, 0, width, height});
  } else if (isBuiltLike(other)) {
    compareInTurn(other, changed);
  } else {
    compareByLook(other, changed);
  }
  spread(changed);
}

// False once most of the frame has changed, so that nobody needs to look any further.
bool Recording::mark(std::vector<Box>& changed, const Sheet& sheet) const {
  const Box box = boxOf(sheet, width, height);
  if (box.area() <= 0) return true;
  addTo(changed, box);
  int64_t area = 0;
  for (const Box& each : changed) area += each.area();
  if (area * 3 < int64_t(width) * height * 2) return true;
  changed.assign(1, {0, 0, width, height});
  return false;
}

void Recording::compareInTurn(const Recording& other, std::vector<Box>& changed) const {
  for (size_t i = 0; i < static_cast<size_t>(sheetCount); ++i) {
    const Sheet &own = sheets[i], &its = other.sheets[i];
    if (std::memcmp(&own, &its, sizeof(Sheet)) == 0) continue;
    if (!mark(changed, own) || !mark(changed, its)) return;
  }
}

void Recording::listUses(Uses& uses) const {
  uses.resize(static_cast<size_t>(sheetCount));
  for (int layer = 0; layer < layerCount; ++layer) {
    for (const Batch& batch : layers[static_cast<size_t>(layer)].batches) {
      for (int at = batch.firstRun; at >= 0; at = runs[static_cast<size_t>(at)].next) {
        const Run& run = runs[static_cast<size_t>(at)];
        std::fill_n(uses.begin() + run.first, run.count, Use{&batch.look, layer});
      }
    }
  }
}

// An eye that closes brings a sheet or takes one, and shifts all that follow. What is drawn in the same order
// on both sides looks the same, in whichever batches it went.
void Recording::compareByLook(const Recording& other, std::vector<Box>& changed) const {
  // How many sheets may come or go at one place.
  constexpr int most = 24;
  static Uses own, its;  // kept, so that frames need no memory of their own
  listUses(own);
  other.listUses(its);
  const auto isSame = [&](int i, int j) {
    if (i >= sheetCount || j >= other.sheetCount) return false;
    const auto a = static_cast<size_t>(i), b = static_cast<size_t>(j);
    return own[a].layer == its[b].layer && *own[a].look == *its[b].look &&
           std::memcmp(&sheets[a], &other.sheets[b], sizeof(Sheet)) == 0;
  };
  const auto isSameOnwards = [&](int i, int j) {
    return isSame(i, j) && (isSame(i + 1, j + 1) || i + 1 == sheetCount || j + 1 == other.sheetCount);
  };
  int i = 0, j = 0;
  while (i < sheetCount || j < other.sheetCount) {
    if (isSame(i, j)) {
      ++i, ++j;
      continue;
    }
    int came = i < sheetCount, went = j < other.sheetCount;
    for (int step = 1; step <= most && !isSameOnwards(i + 1, j + 1); ++step) {
      const bool hasCome = isSameOnwards(i + step, j);
      if (!hasCome && !isSameOnwards(i, j + step)) continue;
      came = hasCome ? step : 0, went = hasCome ? 0 : step;
      break;
    }
    for (; came > 0; --came)
      if (!mark(changed, sheets[static_cast<size_t>(i++)])) return;
    for (; went > 0; --went)
      if (!mark(changed, other.sheets[static_cast<size_t>(j++)])) return;
  }
}

}  // namespace rt
