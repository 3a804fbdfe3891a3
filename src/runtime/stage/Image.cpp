/*
 * Keeps four vertices ready for a textured quad, so that drawing just hands them on. A new
 * texture, colour, own size or corner place ends in refresh(), which works them out again; the
 * smoothing flag isn't part of them and goes along with each draw. Without a texture nothing is
 * worked out or drawn.
 */
#include "runtime/stage/Image.h"

#include <algorithm>

namespace rt {

const Class& Image::type() {
  static const Class& type = Class::define<Image>("rt.Image", Quad::type())
                                 .constructor<Ref<Texture>>()
                                 .property<&Image::texture, &Image::setTexture>("texture")
                                 .property<&Image::isSmooth, &Image::setSmooth>("smooth");
  return type;
}
RT_CLASS(Image)

Image::Image(Ref<Texture> texture) : Quad(0, 0) {
  setTexture(std::move(texture));
}

void Image::setTexture(Ref<Texture> texture) {
  _texture = std::move(texture);
  // With no size yet, the texture gives one, and setOwnSize() refreshes the vertices on the way.
  // Otherwise the frame stays as it is.
  if (ownWidth() == 0 && ownHeight() == 0) {
    fitTexture();
  } else {
    refresh();
  }
}

void Image::fitTexture() {
  if (_texture) setOwnSize(_texture->width(), _texture->height());
}

void Image::setColor(uint32_t color) {
  Quad::setColor(color);
  refresh();
}

void Image::setOwnSize(double width, double height) {
  Quad::setOwnSize(width, height);
  refresh();
}

void Image::setCorner(int corner, Point place) {
  if (corner < 0 || corner > 3) return;
  _places[corner] = place;
  refresh();
}

void Image::refresh() {
  if (!_texture) return;
  const Point first = _places[0], last = _places[3];
  double shares[2][2] = {{0, 1}, {0, 1}};  // the part of the own size that is drawn, across and down
  Point places[4];
  std::copy_n(_places, 4, places);
  const Rect& kept = _texture->trimmed();
  // Only an upright, unmirrored part of the texture can be cut to its pixels. Other corners go to
  // the page as they are, over the whole own size.
  const bool isCut = last.x > first.x && last.y > first.y && places[1] == Point{last.x, first.y} &&
                     places[2] == Point{first.x, last.y} && _texture->width() > 0 && _texture->height() > 0;
  if (isCut) {
    // Only where there are pixels: beyond them lie other pictures of the page. A clear border around the
    // frame is shown where the frame's own edge is: it makes that edge soft.
    const Rect pixels{kept.x / _texture->width(), kept.y / _texture->height(), kept.width / _texture->width(),
                      kept.height / _texture->height()};
    const double left = first.x == 0 ? std::min(pixels.x, 0.0) : first.x,
                 top = first.y == 0 ? std::min(pixels.y, 0.0) : first.y,
                 right = last.x == 1 ? std::max(pixels.right(), 1.0) : last.x,
                 bottom = last.y == 1 ? std::max(pixels.bottom(), 1.0) : last.y;
    // With pixels from 10 to 90 of a texture 100 wide, the shares become 0.1 and 0.9; at an own
    // width of 200 the quad runs from 20 to 180, so the picture stays in place.
    const Rect seen = pixels.clippedTo({left, top, right - left, bottom - top});
    const double x[] = {seen.x, seen.right()}, y[] = {seen.y, seen.bottom()};
    for (int i = 0; i < 2; ++i) {
      shares[0][i] = (x[i] - first.x) / (last.x - first.x);
      shares[1][i] = (y[i] - first.y) / (last.y - first.y);
    }
    for (int i = 0; i < 4; ++i) places[i] = {x[i % 2], y[i / 2]};
  }
  for (int i = 0; i < 4; ++i) {
    const Point on = _texture->onPage(places[i]);
    _corners[i] = {static_cast<float>(ownWidth() * shares[0][i % 2]),
                   static_cast<float>(ownHeight() * shares[1][i / 2]), static_cast<float>(on.x),
                   static_cast<float>(on.y), color()};
  }
}

void Image::draw(Painter& painter) {
  if (_texture) painter.quad(_texture.get(), _corners, _smooth);
}

// Scales from texture units to own units before the image's matrix applies: by 2 for a texture 100
// wide in an image 200 wide. A texture without a size can't be divided by, so the plain matrix is
// returned.
Matrix Image::matrixOfTexture() const {
  if (!_texture || _texture->width() <= 0 || _texture->height() <= 0) return matrix();
  return matrix() * Matrix{ownWidth() / _texture->width(), 0, 0, ownHeight() / _texture->height()};
}

}  // namespace rt
