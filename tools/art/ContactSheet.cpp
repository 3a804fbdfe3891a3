/*
 * Lays pictures out in rows on one sheet, each on a lighter panel with its name beneath, and
 * returns the sheet as a PNG. A first pass places all cells, because the size of the sheet must be
 * known before cairo can make it. A second pass draws them, and at the end cairo's pixels are
 * reordered for toPng().
 */
#include "ContactSheet.h"

#include <cairo.h>

#include <algorithm>
#include <cmath>
#include <cstdio>
#include <cstring>

namespace art {

namespace {

constexpr int gap = 10, nameHeight = 18, widest = 1700, tallest = 420;

// Width and height are those of the panel; the name takes up further room below it.
struct Cell {
  const Picture* picture;
  double scale;
  int x, y, width, height;
};

// Reads the colour from the "board" row, or takes the other one if there is no entry. "#8a4f6a"
// gives 138, 79 and 106, each divided by 255. A part that can't be read stays 0.
void setColour(cairo_t* pen, const Tables& tables, const char* column, const char* otherwise) {
  const std::string* found = tables.find("board", column);
  unsigned red = 0, green = 0, blue = 0;
  std::sscanf(found ? found->c_str() : otherwise, "#%2x%2x%2x", &red, &green, &blue);
  cairo_set_source_rgb(pen, red / 255.0, green / 255.0, blue / 255.0);
}

void paint(cairo_t* pen, const Cell& cell) {
  const Picture& picture = *cell.picture;
  cairo_surface_t* image =
      cairo_image_surface_create(CAIRO_FORMAT_ARGB32, picture.kept.width, picture.kept.height);
  unsigned char* data = cairo_image_surface_get_data(image);
  const int stride = cairo_image_surface_get_stride(image);
  for (int y = 0; y < picture.kept.height; ++y)
    for (int x = 0; x < picture.kept.width; ++x) {
      std::uint8_t bytes[4];
      std::memcpy(bytes, &picture.pixels[std::size_t(y) * picture.kept.width + x], 4);
      const std::uint32_t alpha = bytes[3];
      // Cairo wants one word per pixel with alpha on top and the colours already multiplied by it:
      // red 200 at alpha 128 becomes 200 * 128 / 255 = 100.
      const std::uint32_t word = alpha << 24 | (bytes[0] * alpha / 255) << 16 |
                                 (bytes[1] * alpha / 255) << 8 | (bytes[2] * alpha / 255);
      std::memcpy(data + y * stride + x * 4, &word, 4);
    }
  cairo_surface_mark_dirty(image);
  cairo_save(pen);
  // Centres the whole frame, not just the kept part: a frame 30 wide in a cell of 60 moves by 15.
  // The offset of the kept part follows below, within the scaled space.
  cairo_translate(pen, cell.x + (cell.width - picture.frameWidth * cell.scale) / 2, cell.y);
  cairo_scale(pen, cell.scale, cell.scale);
  cairo_set_source_surface(pen, image, picture.kept.x, picture.kept.y);
  cairo_paint(pen);
  // Also undoes the shift and the scale, which would otherwise distort the name drawn next.
  cairo_restore(pen);
  cairo_surface_destroy(image);
}

}  // namespace

std::string contactSheet(const std::vector<const Picture*>& pictures, const Tables& tables) {
  std::vector<Cell> cells;
  int x = gap, y = gap, rowHeight = 0, width = 0;
  for (const Picture* picture : pictures) {
    // Pictures are shrunk but never enlarged. A frame of 840 by 840 gets min(1, 420 / 840, 1680 /
    // 840) = 0.5.
    const double scale = std::min(
        {1.0, double(tallest) / picture->frameHeight, double(widest - 2 * gap) / picture->frameWidth});
    const int inner = int(std::ceil(picture->frameWidth * scale));
    const int cellWidth = std::max({inner, 60, int(picture->name.size()) * 6});
    const int cellHeight = int(std::ceil(picture->frameHeight * scale));
    // The second condition keeps a cell that is too wide even for an empty row from leaving that
    // row blank.
    if (x + cellWidth + gap > widest && x > gap) {
      x = gap;
      y += rowHeight + nameHeight + gap;
      rowHeight = 0;
    }
    cells.push_back({picture, scale, x, y, cellWidth, cellHeight});
    x += cellWidth + gap;
    // x already includes the gap, so the sheet gets its right margin here.
    width = std::max(width, x);
    rowHeight = std::max(rowHeight, cellHeight);
  }
  const int height = y + rowHeight + nameHeight + gap;

  cairo_surface_t* sheet = cairo_image_surface_create(CAIRO_FORMAT_ARGB32, width, height);
  cairo_t* pen = cairo_create(sheet);
  setColour(pen, tables, "dark", "#8a4f6a");
  cairo_paint(pen);
  cairo_select_font_face(pen, "sans-serif", CAIRO_FONT_SLANT_NORMAL, CAIRO_FONT_WEIGHT_NORMAL);
  cairo_set_font_size(pen, 11);
  for (const Cell& cell : cells) {
    setColour(pen, tables, "light", "#a0647e");
    cairo_rectangle(pen, cell.x, cell.y, cell.width, cell.height);
    cairo_fill(pen);
    paint(pen, cell);
    cairo_text_extents_t size;
    cairo_text_extents(pen, cell.picture->name.c_str(), &size);
    cairo_set_source_rgb(pen, 1, 1, 1);
    cairo_move_to(pen, cell.x + (cell.width - size.width) / 2, cell.y + cell.height + 13);
    cairo_show_text(pen, cell.picture->name.c_str());
  }
  cairo_destroy(pen);
  // Pending drawing must have reached the memory before it is read directly.
  cairo_surface_flush(sheet);
  std::vector<std::uint32_t> pixels(std::size_t(width) * height);
  for (int row = 0; row < height; ++row) {
    const unsigned char* from =
        cairo_image_surface_get_data(sheet) + row * cairo_image_surface_get_stride(sheet);
    for (int column = 0; column < width; ++column) {
      std::uint32_t word;
      std::memcpy(&word, from + column * 4, 4);
      // The sheet was first painted over with a solid colour, so alpha is full everywhere and the
      // colours needn't be divided by it again.
      const std::uint8_t bytes[4] = {std::uint8_t(word >> 16), std::uint8_t(word >> 8), std::uint8_t(word),
                                     255};
      std::memcpy(&pixels[std::size_t(row) * width + column], bytes, 4);
    }
  }
  cairo_surface_destroy(sheet);
  return toPng(width, height, pixels.data());
}

}  // namespace art
