/*
 * Composes letters into one bitmap and runs glows over the whole of it. The letters are collected
 * first; drawing then finds the box round them, adds a margin for the glows, lays the letters down
 * and shades them glow by glow, each working on the result of the one before. The picture's place
 * is set by drawing, so it must be asked for afterwards.
 */
#include "runtime/text/ShadedLetters.h"

#include <algorithm>
#include <cmath>
#include <utility>

namespace rt {
namespace {

// Lays a colour, already multiplied by its alpha, over what is kept of a pixel.
void blend(uint8_t* pixel, uint32_t color, double alpha, double kept) {
  // The fourth part gives the alpha channel the same sum as the colours: half over an opaque pixel
  // that is half kept makes 127.5 + 127.5, and so stays opaque.
  const double parts[] = {static_cast<double>(color >> 16 & 255), static_cast<double>(color >> 8 & 255),
                          static_cast<double>(color & 255), 255};
  for (int i = 0; i < 4; ++i)
    pixel[i] = static_cast<uint8_t>(std::min(255.0, parts[i] * alpha + pixel[i] * kept + 0.5));
}

void shade(Bitmap& bitmap, const Glow& glow, double density) {
  Coverage sharp{0, 0, bitmap.width, bitmap.height, {}};
  // The alpha is copied before a pixel changes, so that every pixel is shaded from the same state.
  for (size_t i = 3; i < bitmap.pixels.size(); i += 4) sharp.pixels.push_back(bitmap.pixels[i]);
  const Coverage soft = softened(sharp, glow.blur * density);
  const int right = static_cast<int>(std::lround(glow.offset.x * density)) + soft.left,
            down = static_cast<int>(std::lround(glow.offset.y * density)) - soft.top;
  const auto reached = [&](int x, int y) {
    x -= right, y -= down;
    const bool isIn = x >= 0 && y >= 0 && x < soft.width && y < soft.height;
    return isIn ? soft.pixels[static_cast<size_t>(y * soft.width + x)] / 255.0 : 0.0;
  };
  for (int y = 0; y < bitmap.height; ++y) {
    for (int x = 0; x < bitmap.width; ++x) {
      uint8_t* pixel = bitmap.at(x, y);
      const double letter = pixel[3] / 255.0, near = reached(x, y);
      const double light = std::min(1.0, glow.strength * (glow.isInner ? 1 - near : near)) * glow.alpha;
      const bool isWhole = glow.isAlone && !glow.isKnockout;
      // An outer light fills only what the letter leaves free: a letter of 0.25 under a light of
      // 0.8 gets 0.75 * 0.8 more and ends at 0.85. An inner one replaces part of the letter, whose
      // alpha stays as it was.
      const double share = glow.isInner ? letter : isWhole ? 1 : 1 - letter;
      const double above = glow.isInner ? 1 - light : 1;
      blend(pixel, glow.color, light * share, glow.isKnockout || glow.isAlone ? 0 : above);
    }
  }
}

}  // namespace

void ShadedLetters::add(Coverage letter, uint32_t color) {
  if (!letter.pixels.empty()) _letters.push_back({std::move(letter), color});
}

double ShadedLetters::reachOf(const std::vector<Glow>& glows) {
  // The reaches are added up, since a later glow also spreads from what the earlier ones drew:
  // blurs of 4 and 6 without offsets reach 5.
  double reach = 0;
  for (const Glow& glow : glows)
    reach += glow.blur / 2 + std::max(std::abs(glow.offset.x), std::abs(glow.offset.y));
  return reach;
}

Bitmap ShadedLetters::draw(const std::vector<Glow>& glows, double density) {
  if (_letters.empty()) return {};
  const int margin = static_cast<int>(std::ceil(reachOf(glows) * density)) + 2;
  int right = _letters[0].shape.left, bottom = _letters[0].shape.top;
  _left = right, _top = bottom;
  for (const auto& [shape, color] : _letters) {
    _left = std::min(_left, shape.left), right = std::max(right, shape.left + shape.width);
    _top = std::max(_top, shape.top), bottom = std::min(bottom, shape.top - shape.height);
  }
  _left -= margin, _top += margin;
  // The top counts upwards. A letter at left 0 and top 10, 8 wide and 12 high, with a margin of 2,
  // gives a picture of 12 by 16 whose corner is at -2 and 12.
  Bitmap bitmap(right + margin - _left, _top - bottom + margin);
  bitmap.isMultiplied = true;
  for (const auto& [shape, color] : _letters) {
    const uint8_t* pixel = shape.pixels.data();
    for (int y = 0; y < shape.height; ++y) {
      for (int x = 0; x < shape.width; ++x) {
        const double alpha = *pixel++ / 255.0;
        blend(bitmap.at(shape.left - _left + x, _top - shape.top + y), color, alpha, 1 - alpha);
      }
    }
  }
  // The last one lies on top.
  for (auto glow = glows.rbegin(); glow != glows.rend(); ++glow) shade(bitmap, *glow, density);
  return bitmap;
}

}  // namespace rt
