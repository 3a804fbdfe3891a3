/*
 * Lays pictures out in rows, from left to right, and paints them with their names into one PNG. A
 * first pass gives each picture a cell and finds the size of the whole, which the canvas needs
 * before anything can be painted. The second pass goes through the cells and paints a backing, the
 * picture and its name.
 */
#include "ContactSheet.h"

#include <cairo.h>

#include <algorithm>
#include <cmath>
#include <cstdio>

#include "Canvas.h"

namespace art {

namespace {

constexpr int gap = 10, nameHeight = 18, widest = 1700, tallest = 420;

struct Cell {
  const Picture* picture;
  double scale;
  int x, y, width, height;
};

// Takes the colour from the row "board" of the tables, or `otherwise` when there is none. Parts
// that can't be read stay 0.
void setColour(cairo_t* pen, const Tables& tables, const char* column, const char* otherwise) {
  const std::string* found = tables.find("board", column);
  unsigned red = 0, green = 0, blue = 0;
  std::sscanf(found ? found->c_str() : otherwise, "#%2x%2x%2x", &red, &green, &blue);
  cairo_set_source_rgb(pen, red / 255.0, green / 255.0, blue / 255.0);
}

}  // namespace

std::string contactSheet(const std::vector<const Picture*>& pictures, const Tables& tables) {
  std::vector<Cell> cells;
  int x = gap, y = gap, rowHeight = 0, width = 0;
  for (const Picture* picture : pictures) {
    // Shrinks to fit but doesn't enlarge: a frame 840 high gets 0.5, one of 100 by 100 stays at 1.
    const double scale = std::min(
        {1.0, double(tallest) / picture->frameHeight, double(widest - 2 * gap) / picture->frameWidth});
    const int inner = int(std::ceil(picture->frameWidth * scale));
    // Six pixels a letter is an estimate of the name's width, as there is no pen yet to measure
    // it.
    const int cellWidth = std::max({inner, 60, int(picture->name.size()) * 6});
    const int cellHeight = int(std::ceil(picture->frameHeight * scale));
    // The second test keeps a cell that is too wide by itself from leaving an empty row above it.
    if (x + cellWidth + gap > widest && x > gap) {
      x = gap;
      y += rowHeight + nameHeight + gap;
      rowHeight = 0;
    }
    cells.push_back({picture, scale, x, y, cellWidth, cellHeight});
    x += cellWidth + gap;
    width = std::max(width, x);
    rowHeight = std::max(rowHeight, cellHeight);
  }
  const int height = y + rowHeight + nameHeight + gap;

  Canvas sheet(width, height);
  cairo_t* pen = sheet.pen();
  setColour(pen, tables, "dark", "#8a4f6a");
  cairo_paint(pen);
  cairo_select_font_face(pen, "sans-serif", CAIRO_FONT_SLANT_NORMAL, CAIRO_FONT_WEIGHT_NORMAL);
  cairo_set_font_size(pen, 11);
  for (const Cell& cell : cells) {
    setColour(pen, tables, "light", "#a0647e");
    cairo_rectangle(pen, cell.x, cell.y, cell.width, cell.height);
    cairo_fill(pen);
    // A long name can make the cell wider than its picture, which is then centred.
    const double left = cell.x + (cell.width - cell.picture->frameWidth * cell.scale) / 2;
    sheet.paint(*cell.picture, {.x = left, .y = double(cell.y), .scaleX = cell.scale, .scaleY = cell.scale});
    cairo_text_extents_t size;
    cairo_text_extents(pen, cell.picture->name.c_str(), &size);
    cairo_set_source_rgb(pen, 1, 1, 1);
    cairo_move_to(pen, cell.x + (cell.width - size.width) / 2, cell.y + cell.height + 13);
    cairo_show_text(pen, cell.picture->name.c_str());
  }
  return sheet.png();
}

}  // namespace art
