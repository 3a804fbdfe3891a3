/*
 * Fills a rectangle of any size with pieces of one texture, either stretched in up to nine slices
 * or repeated as tiles. A change of size or colour only marks the layout as old; the next draw()
 * clears the vertices and calls layOut(), which hands each piece to add(). There it is cut to the
 * texture's kept pixels and becomes four vertices. All pieces then go to the painter in one call.
 */
#include "runtime/stage/SizedImage.h"

#include <algorithm>
#include <cmath>

namespace rt {
namespace {

// Three stretches of one axis: where each begins on the texture and in the own space.
struct Axis {
  double from[4], to[4];

  Axis(double texture, double start, double length, double size, double scale) {
    // Clamped so that the four places on the texture never run backward, even when the centre
    // reaches beyond it.
    start = std::clamp(start, 0.0, texture);
    length = std::clamp(length, 0.0, texture - start);
    const double end = texture - start - length;
    const double sign = size < 0 ? -1 : 1;
    from[0] = 0, from[1] = start, from[2] = start + length, from[3] = texture;
    // A texture of 100 with its middle from 20 to 70, shown at 300 and scale 1, goes from 0, 20,
    // 70, 100 to 0, 20, 270, 300: only the middle stretches. At -300 the same numbers turn
    // negative, which mirrors it.
    to[0] = 0, to[1] = start * scale * sign, to[2] = size - end * scale * sign, to[3] = size;
  }
};

// How much borders of that length must shrink to fit.
double fitting(double borders, double size) {
  // Borders of 60 in a size of 30 give 0.5. Without borders the division is never reached.
  return borders > std::abs(size) ? std::abs(size) / borders : 1;
}

}  // namespace

const Class& SizedImage::type() {
  static const Class& type = Class::define<SizedImage>("rt.SizedImage", Quad::type())
                                 .property<&SizedImage::texture, &SizedImage::setTexture>("texture");
  return type;
}
const Class& SlicedImage::type() {
  static const Class& type =
      Class::define<SlicedImage>("rt.SlicedImage", SizedImage::type()).constructor<Ref<SlicedTexture>>();
  return type;
}
const Class& TiledImage::type() {
  static const Class& type =
      Class::define<TiledImage>("rt.TiledImage", SizedImage::type()).constructor<Ref<Texture>>();
  return type;
}
RT_CLASS(SizedImage)
RT_CLASS(SlicedImage)
RT_CLASS(TiledImage)

SizedImage::SizedImage(Ref<Texture> texture) : Quad(0, 0), _texture(std::move(texture)) {
  if (_texture) Quad::setOwnSize(_texture->width(), _texture->height());
}

void SizedImage::setOwnSize(double width, double height) {
  Quad::setOwnSize(width, height);
  _isLaidOut = false;
}

void SizedImage::setColor(uint32_t color) {
  Quad::setColor(color);
  _isLaidOut = false;
}

void SizedImage::draw(Painter& painter) {
  if (!_texture) return;
  if (!_isLaidOut) {
    _corners.clear();
    // layOut() and add() divide by the texture's size. Without one the empty list counts as laid
    // out and isn't tried again at each draw.
    if (_texture->width() > 0 && _texture->height() > 0) layOut();
    _isLaidOut = true;
  }
  painter.quads(_texture.get(), _corners.data(), static_cast<int>(_corners.size() / 4));
}

void SizedImage::add(const Rect& from, const Rect& to) {
  // Only where there are pixels. A stretch of no length shows the line at which it lies.
  const Rect& kept = _texture->trimmed();
  const double left = std::clamp(from.x, kept.x, kept.right()),
               right = std::clamp(from.right(), kept.x, kept.right());
  const double top = std::clamp(from.y, kept.y, kept.bottom()),
               bottom = std::clamp(from.bottom(), kept.y, kept.bottom());
  // A stretch with a length is dropped when no kept pixels remain in it, one without when its line
  // lies outside them.
  if (from.width > 0 ? right <= left : left != from.x) return;
  if (from.height > 0 ? bottom <= top : top != from.y) return;
  const double across = from.width > 0 ? to.width / from.width : 0,
               down = from.height > 0 ? to.height / from.height : 0;
  // What was cut from the source is cut from the target in proportion: if 0 to 20 is shown at 0 to
  // 40 and the pixels begin at 5, the quad begins at 10. A stretch of no length covers its whole
  // target.
  const double toX[] = {to.x + (left - from.x) * across,
                        from.width > 0 ? to.x + (right - from.x) * across : to.right()};
  const double toY[] = {to.y + (top - from.y) * down,
                        from.height > 0 ? to.y + (bottom - from.y) * down : to.bottom()};
  const double fromX[] = {left, right}, fromY[] = {top, bottom};
  for (int i = 0; i < 4; ++i) {
    const Point on = _texture->onPage({fromX[i % 2] / _texture->width(), fromY[i / 2] / _texture->height()});
    _corners.push_back({static_cast<float>(toX[i % 2]), static_cast<float>(toY[i / 2]),
                        static_cast<float>(on.x), static_cast<float>(on.y), color()});
  }
}

Ref<SlicedTexture> SlicedTexture::nine(Ref<Texture> texture, const Rect& centre) {
  Ref<SlicedTexture> slices = make<SlicedTexture>();
  slices->_texture = std::move(texture);
  slices->_centre = centre;
  return slices;
}

Ref<SlicedTexture> SlicedTexture::three(Ref<Texture> texture, double first, double second, bool isVertical) {
  // Read here, because the texture is moved away in the next statement.
  const double width = texture ? texture->width() : 0, height = texture ? texture->height() : 0;
  // Across the cut the middle takes the whole texture, so there are no borders that way, and
  // layOut() needs no case of its own for three slices.
  Ref<SlicedTexture> slices =
      nine(std::move(texture), isVertical ? Rect{0, first, width, second} : Rect{first, 0, second, height});
  slices->_way = isVertical ? Way::down : Way::across;
  return slices;
}

// The base is initialised before the member, so the texture is read before `slices` is moved.
SlicedImage::SlicedImage(Ref<SlicedTexture> slices)
    : SizedImage(slices ? slices->_texture : nullptr), _slices(std::move(slices)) {}

void SlicedImage::layOut() {
  using Way = SlicedTexture::Way;
  const double width = texture()->width(), height = texture()->height();
  const Rect& centre = _slices->_centre;
  double scale = 1;
  // With three slices the borders grow with the other side: a texture 50 high shown at 100 has its
  // borders doubled, which keeps their proportions.
  if (_slices->_way == Way::across) scale = std::abs(ownHeight()) / height;
  if (_slices->_way == Way::down) scale = std::abs(ownWidth()) / width;
  const double bordersX = std::max(0.0, width - centre.width),
               bordersY = std::max(0.0, height - centre.height);
  // Both ways share the smaller factor, so that corners shrink without being distorted.
  scale *= std::min(fitting(bordersX * scale, ownWidth()), fitting(bordersY * scale, ownHeight()));
  const Axis across(width, centre.x, centre.width, ownWidth(), scale);
  const Axis down(height, centre.y, centre.height, ownHeight(), scale);
  for (int row = 0; row < 3; ++row) {
    for (int column = 0; column < 3; ++column) {
      const Rect to{across.to[column], down.to[row], across.to[column + 1] - across.to[column],
                    down.to[row + 1] - down.to[row]};
      // Drops the rows or columns that three slices don't have. A middle of no length on the
      // texture still has a target here, and add() stretches its line over it.
      if (to.width == 0 || to.height == 0) continue;
      add({across.from[column], down.from[row], across.from[column + 1] - across.from[column],
           down.from[row + 1] - down.from[row]},
          to);
    }
  }
}

void TiledImage::layOut() {
  const double width = texture()->width(), height = texture()->height();
  // Nobody sees so many; a page of one texel would give millions.
  constexpr double most = 20000;
  // A texture of 1 by 1 on an area of 1000 by 1000 would need a million tiles, so it is stretched
  // as one piece instead.
  if (std::abs(ownWidth() / width) * std::abs(ownHeight() / height) > most) {
    add({0, 0, width, height}, {0, 0, ownWidth(), ownHeight()});
    return;
  }
  for (double y = 0; y < ownHeight(); y += height) {
    for (double x = 0; x < ownWidth(); x += width) {
      // The last tiles are cut, not squeezed: at a width of 250, tiles of 100 start at 0, 100 and
      // 200, and the third shows just the left half of the texture.
      const double across = std::min(width, ownWidth() - x), down = std::min(height, ownHeight() - y);
      add({0, 0, across, down}, {x, y, across, down});
    }
  }
}

}  // namespace rt
