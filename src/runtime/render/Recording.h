#pragma once

#include <cstdint>
#include <vector>

#include "runtime/render/ColorFilter.h"
#include "runtime/render/Texture.h"

namespace rt {

// What a frame consists of, in the form in which the graphics card takes it.
struct Recording {
  // Places count in pixels of the target. The ink is red, green, blue, alpha, multiplied by alpha.
  struct Corner {
    float x, y, u, v;
    uint32_t ink;
  };
  // Two triangles: upper left, upper right, lower left, lower right.
  struct Sheet {
    Corner corners[4];
  };

  // How new colours meet those below. Adding mostly needs no way of its own: a normal ink without alpha adds.
  enum class Mixing : uint8_t { normal, none, add, screen, multiply, erase };

  // A part of a page, 0 to 1.
  struct Region {
    float left = 0, top = 0, right = 0, bottom = 0;

    bool isEmpty() const { return right <= left || bottom <= top; }
    bool operator==(const Region&) const = default;
  };

  // What must be equal for sheets to go out in one call. A page of null is plain colour.
  struct Look {
    const Texture::Page* page = nullptr;
    Mixing mixing = Mixing::normal;
    bool smooth = true;
    uint16_t filter = 0;  // 0 is none
    int layer = 0;        // a layer to show through the page, 0 is none
    // The sheet reaches half a pixel beyond this region on each side, and its outline fades over one pixel.
    Region fading;

    bool operator==(const Look&) const = default;
  };

  // In pixels of the frame.
  struct Box {
    int left, top, right, bottom;

    int64_t area() const { return right > left && bottom > top ? int64_t(right - left) * (bottom - top) : 0; }
    Box with(const Box& other) const;
  };

  struct Run {
    int first, count, next;
    bool operator==(const Run&) const = default;
  };
  struct Batch {
    Look look;
    int firstRun, lastRun, count;
    bool operator==(const Batch&) const = default;
  };

  // Where a batch has drawn, on a grid of 64 by 64 over the target: what lies elsewhere may be drawn before
  // it.
  struct Cover {
    uint64_t rows[64];
  };

  // The frame itself, or a picture of its own that a mask then cuts. The box is in pixels of the frame.
  struct Layer {
    std::vector<Batch> batches;
    std::vector<Cover> covers;
    int left = 0, top = 0, width = 0, height = 0;
  };

  int width = 0, height = 0;
  std::vector<Sheet> sheets;  // room for more than are in use
  int sheetCount = 0;
  std::vector<Run> runs;
  std::vector<Layer> layers;  // the same
  int layerCount = 0;
  std::vector<ColorMatrix> filters;
  uint64_t textureChanges = 0;

  void clear(int newWidth, int newHeight);
  int addLayer();
  Sheet& next() {
    if (static_cast<size_t>(sheetCount) == sheets.size()) growSheets();
    return sheets[static_cast<size_t>(sheetCount)];
  }
  // Takes the sheet that `next` gave into the first batch that it fits in.
  void take(const Look& look, int layer);
  // Where it looks different from the other: a few boxes, or the whole frame once that is most of it.
  void compare(const Recording& other, std::vector<Box>& changed) const;

 private:
  // With whom a sheet goes out, by its number.
  struct Use {
    const Look* look;
    int layer;
  };
  using Uses = std::vector<Use>;

  bool isComparable(const Recording& other) const;
  bool isBuiltLike(const Recording& other) const;
  void listUses(Uses& uses) const;
  void compareInTurn(const Recording& other, std::vector<Box>& changed) const;
  void compareByLook(const Recording& other, std::vector<Box>& changed) const;
  bool mark(std::vector<Box>& changed, const Sheet& sheet) const;
  void growSheets();
  void takeElsewhere(const Look& look, Layer& layer);
  void append(Batch& batch);
};

}  // namespace rt
