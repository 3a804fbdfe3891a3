/*
 * Turns drawing calls into sheets of four corners in pixels and files them in a recording, which
 * the card draws later. `begin` opens a frame, `push` sets the matrix, alpha and blend for what
 * follows, and `end` tells whether the picture differs from the frame before. A sheet is first
 * written into the slot that `_recording.next()` gives; `emit` then takes it as it stands or has
 * it cut by the innermost clip. Turned quads and clips get soft outlines on the way. Clips, masks
 * and filters are stacks, so each begin needs its end in reverse order.
 */
#include "runtime/render/Painter.h"

#include <algorithm>
#include <cmath>
#include <initializer_list>

#include "runtime/render/Graphics.h"
#include "runtime/render/Recording.h"

namespace rt {
namespace {

using Corner = Recording::Corner;
using Sheet = Recording::Sheet;
using Mixing = Recording::Mixing;

// A side of a turned clip rectangle; the distance to it is above 0 within.
struct Edge {
  // a and b have length 1 together, so `distance` counts in pixels; the half pixels of the soft
  // sides rely on that.
  float a, b, c;
  float distance(const Corner& corner) const { return a * corner.x + b * corner.y + c; }
};

// Inks hold light already multiplied by alpha, so fading scales all four bytes alike. The factor
// must lie within 0 and 1, or a byte would run over into the next one.
uint32_t scaled(uint32_t ink, float factor) {
  const auto part = [&](int shift) {
    return static_cast<uint32_t>(static_cast<float>(ink >> shift & 255) * factor + 0.5f) << shift;
  };
  return part(0) | part(8) | part(16) | part(24);
}

uint32_t mixed(uint32_t from, uint32_t to, float share) {
  if (from == to) return from;
  const auto part = [&](int shift) {
    const auto a = static_cast<float>(from >> shift & 255), b = static_cast<float>(to >> shift & 255);
    return static_cast<uint32_t>(a + (b - a) * share + 0.5f) << shift;
  };
  return part(0) | part(8) | part(16) | part(24);
}

// Multiplies the colour by alpha and turns its byte order round: 0xFF8000 at alpha 0.5 gives a =
// 128 and the ink 0x80004080. Unfiltered adding light gets alpha 0, so that normal mixing takes
// nothing away from what lies beneath.
uint32_t inkOf(uint32_t color, float alpha, BlendMode blend, bool filtered) {
  const auto a = static_cast<uint32_t>(std::clamp(alpha, 0.f, 1.f) * 255 + 0.5f);
  const auto part = [&](int shift) { return ((color >> shift & 255) * a + 127) / 255; };
  const uint32_t light = color == 0xFFFFFF ? a * 0x010101 : part(16) | part(8) << 8 | part(0) << 16;
  return blend == BlendMode::add && !filtered ? light : light | a << 24;
}

// Goes together with `inkOf`: unfiltered adding is told by the ink alone and can share a look with
// normal sheets. Under a filter the ink keeps its alpha, so adding needs a mixing of its own. Both
// must be asked with the same `filtered`.
Mixing mixingOf(BlendMode blend, bool filtered) {
  switch (blend) {
    case BlendMode::none:
      return Mixing::none;
    case BlendMode::add:
      return filtered ? Mixing::add : Mixing::normal;
    case BlendMode::screen:
      return Mixing::screen;
    case BlendMode::multiply:
      return Mixing::multiply;
    case BlendMode::erase:
      return Mixing::erase;
    default:
      return Mixing::normal;
  }
}

Corner between(const Corner& from, const Corner& to, float share) {
  return {from.x + (to.x - from.x) * share, from.y + (to.y - from.y) * share,
          from.u + (to.u - from.u) * share, from.v + (to.v - from.v) * share, mixed(from.ink, to.ink, share)};
}

// A convex outline that is cut down side by side. Each cut adds a corner at most.
struct Outline {
  // A cut stops once 31 corners are kept, and one step adds two at most, so 32 places are enough.
  Corner corners[32];
  int count = 0;

  Outline() = default;
  Outline(std::initializer_list<Corner> given) : count(static_cast<int>(given.size())) {
    std::copy(given.begin(), given.end(), corners);
  }

  // Keeps what lies where `distance` is 0 or more.
  template <class Distance>
  Outline cut(const Distance& distance) const {
    Outline kept;
    for (int i = 0; i < count && kept.count < 31; ++i) {
      const Corner &here = corners[i], &next = corners[(i + 1) % count];
      const float from = distance(here), to = distance(next);
      if (from >= 0) kept.corners[kept.count++] = here;
      // The signs differ here, so the divisor can't be 0. With distances 3 and -1 the share is 3 /
      // 4, and the new corner lies three quarters of the way to the next. An outline without
      // corners stays empty.
      if ((from >= 0) != (to >= 0)) kept.corners[kept.count++] = between(here, next, from / (from - to));
    }
    return kept;
  }
};

// Corners run left to right, then down: 0 and 3 face each other, as do 1 and 2. On a parallelogram
// both pairs have the same sum. One ink is required too, since `placeOn` takes it from the first
// corner.
bool isParallelogram(const Sheet& sheet) {
  const Corner* c = sheet.corners;
  const auto fits = [&](float Corner::*part, float slack) {
    return std::abs(c[1].*part + c[2].*part - c[0].*part - c[3].*part) < slack;
  };
  return fits(&Corner::x, 0.01f) && fits(&Corner::y, 0.01f) && fits(&Corner::u, 1e-5f) &&
         fits(&Corner::v, 1e-5f) && c[0].ink == c[1].ink && c[0].ink == c[2].ink && c[0].ink == c[3].ink;
}

// The place on a parallelogram of one ink, 0 to 1 within.
Corner placeOn(const Sheet& sheet, float x, float y) {
  const Corner* c = sheet.corners;
  const auto part = [&](float Corner::*member) {
    // Corner 3 isn't needed, as it follows from the other three. Places below 0 or above 1 carry
    // position and texture on beyond the sheet.
    return c[0].*member + (c[1].*member - c[0].*member) * x + (c[2].*member - c[0].*member) * y;
  };
  return {part(&Corner::x), part(&Corner::y), part(&Corner::u), part(&Corner::v), c[0].ink};
}

// The same with so much more on each side, as shares of its own size.
Sheet widened(const Sheet& sheet, float x, float y) {
  return {{placeOn(sheet, -x, -y), placeOn(sheet, 1 + x, -y), placeOn(sheet, -x, 1 + y),
           placeOn(sheet, 1 + x, 1 + y)}};
}

// How far half a pixel reaches on a parallelogram, as a share of each side. None when it is but a line.
Point halfPixelOn(const Sheet& sheet) {
  // Area divided by one side is the height above it, so this measures straight across, even on a
  // slanted sheet. For 10 by 4 pixels it gives 0.05 and 0.125, which is half a pixel of each.
  const Corner* c = sheet.corners;
  const float alongX = c[1].x - c[0].x, alongY = c[1].y - c[0].y;
  const float downX = c[2].x - c[0].x, downY = c[2].y - c[0].y;
  const float area = std::abs(alongX * downY - alongY * downX);
  if (area < 1e-3f) return {};
  return {0.5f * std::hypot(downX, downY) / area, 0.5f * std::hypot(alongX, alongY) / area};
}

// What the sheet shows of its page; empty when it shows it turned.
Recording::Region regionOf(const Sheet& sheet) {
  const Corner &from = sheet.corners[0], &to = sheet.corners[3];
  // Upright means that v stays the same along the first side and u along the second. A mirrored
  // sheet passes as well, which is why the result is sorted.
  if (from.v != sheet.corners[1].v || from.u != sheet.corners[2].u) return {};
  return {std::min(from.u, to.u), std::min(from.v, to.v), std::max(from.u, to.u), std::max(from.v, to.v)};
}

// Quarter turns count as upright, since their sides still run along the pixels. The slack grows
// with the matrix, so that rounding left over from a turn and back doesn't count as turned.
bool isUpright(const Matrix& matrix) {
  if (matrix.b == 0 && matrix.c == 0) return true;
  const double slack =
      1e-7 * (std::abs(matrix.a) + std::abs(matrix.b) + std::abs(matrix.c) + std::abs(matrix.d));
  return (std::abs(matrix.b) <= slack && std::abs(matrix.c) <= slack) ||
         (std::abs(matrix.a) <= slack && std::abs(matrix.d) <= slack);
}

}  // namespace

// The clip rectangles that hold now: the upright box around what is left, and all turned sides so far.
struct Painter::Clip {
  float left, top, right, bottom;
  std::vector<Edge> edges;
};

// Kept from `beginMask` to `endMask`: where the finished layer will be shown, how, and which layer
// goes on afterwards.
struct Painter::Mask {
  int outerLayer;
  Sheet sheet;
  Recording::Look look;
  bool isHardEdged = false;
};

Painter::Painter() {
  growLevels();
  _recording.clear(1, 1);
}

Painter::~Painter() = default;

void Painter::growLevels() {
  // `_level` points into the vector, and resizing may move it. The depth is therefore noted first
  // and the pointer made anew from it.
  const ptrdiff_t depth = _levels.empty() ? 0 : _level - _levels.data();
  if (_levels.empty()) _levels.push_back({{}, 1, BlendMode::normal, false});
  _levels.resize(_levels.size() * 2 + 32);
  _level = _levels.data() + depth;
  _lastLevel = _levels.data() + _levels.size() - 1;
}

void Painter::begin(int width, int height) {
  // The last frame becomes the one to compare with. Emptying the stacks and going back to the
  // lowest level keeps a frame that was left halfway from reaching into this one.
  std::swap(_recording, _before);
  _recording.clear(std::max(width, 1), std::max(height, 1));
  _level = _levels.data();
  _clips.clear();
  _masks.clear();
  _filters.clear();
  _layer = 0;
}

bool Painter::end() {
  // The count of texture changes is noted before the two frames are compared. False means that no
  // box differs.
  _recording.textureChanges = Graphics::get().textureChanges();
  _recording.compare(_before, _changed);
  return !_changed.empty();
}

void Painter::push(const Matrix& matrix, double alpha, BlendMode blend) {
  // Growing has to come before the reference to the outer level is taken, or that would point to
  // memory given back. Alphas multiply down the stack: 0.5 within 0.5 is 0.25.
  if (_level == _lastLevel) growLevels();
  const Level& outer = *_level++;
  _level->matrix = outer.matrix * matrix;
  _level->alpha = outer.alpha * static_cast<float>(alpha);
  _level->blend = blend == BlendMode::inherit ? outer.blend : blend;
  _level->turned = !isUpright(_level->matrix);
}

double Painter::pixels() const {
  const Matrix& m = _level->matrix;
  // The matrix may stretch its two axes differently; the longer one counts. Scaled by 2 across and
  // 3 down, this gives 3.
  return std::max(std::hypot(m.a, m.b), std::hypot(m.c, m.d));
}

void Painter::quad(const Texture* texture, const Vertex corners[4], bool smooth) {
  if (!canShow(texture)) return;
  write(corners);
  const Recording::Look look = lookOf(texture, smooth);
  // Only turned quads with a plain colour or a hard-edged texture get a soft outline. Upright ones
  // go out as they are.
  if (_level->turned && (!texture || texture->isHardEdged())) {
    emitSmoothed(look);
  } else {
    emit(look);
  }
}

void Painter::quads(const Texture* texture, const Vertex* corners, int count, bool smooth) {
  if (!canShow(texture)) return;
  // One look serves them all, so level and filter are read once. Unlike `quad`, this never softens
  // outlines, not even on turned sheets.
  const Recording::Look look = lookOf(texture, smooth);
  for (int i = 0; i < count; ++i) {
    write(corners + i * 4);
    emit(look);
  }
}

void Painter::replay(const Recording& recorded) {
  const Matrix& m = _level->matrix;
  const auto a = static_cast<float>(m.a), b = static_cast<float>(m.b), c = static_cast<float>(m.c);
  const auto d = static_cast<float>(m.d), x = static_cast<float>(m.tx), y = static_cast<float>(m.ty);
  // Only the lowest layer is repeated, without the sheets that show another layer, because a
  // layer's number means something only in its own recording.
  for (const Recording::Batch& batch : recorded.layers[0].batches) {
    if (batch.look.layer) continue;
    Recording::Look look = batch.look;
    const bool isFiltered = look.filter;
    // Filter numbers also belong to the recording they came from. The matrix is fetched by its old
    // number and begun here, which joins it with the filter in force and gives a number valid in
    // this recording.
    if (isFiltered) beginFilter(recorded.filters[look.filter - 1u]);
    look.filter = _filters.empty() ? uint16_t(0) : _filters.back();
    // A batch is a chain of runs linked by index; a negative one ends it.
    for (int at = batch.firstRun; at >= 0; at = recorded.runs[static_cast<size_t>(at)].next) {
      const Recording::Run& run = recorded.runs[static_cast<size_t>(at)];
      for (int i = run.first; i < run.first + run.count; ++i) {
        Sheet& sheet = _recording.next();
        for (int k = 0; k < 4; ++k) {
          const Corner& from = recorded.sheets[static_cast<size_t>(i)].corners[k];
          sheet.corners[k] = {a * from.x + c * from.y + x, b * from.x + d * from.y + y, from.u, from.v,
                              _level->alpha < 1 ? scaled(from.ink, _level->alpha) : from.ink};
        }
        emit(look);
      }
    }
    if (isFiltered) endFilter();
  }
}

bool Painter::canShow(const Texture* texture) const {
  // No texture at all means plain colour and can be shown; a texture without a page can't.
  return _level->alpha > 0 && (!texture || texture->page());
}

void Painter::write(const Vertex corners[4]) {
  const Matrix& m = _level->matrix;
  const auto a = static_cast<float>(m.a), b = static_cast<float>(m.b), c = static_cast<float>(m.c);
  const auto d = static_cast<float>(m.d), x = static_cast<float>(m.tx), y = static_cast<float>(m.ty);
  const bool filtered = !_filters.empty();
  // Fills the waiting slot but doesn't take it, so whoever calls this must emit or copy the sheet
  // before the next one is written.
  Corner* to = _recording.next().corners;
  uint32_t ink = inkOf(corners[0].color, corners[0].alpha * _level->alpha, _level->blend, filtered);
  for (int i = 0; i < 4; ++i) {
    const Vertex& from = corners[i];
    // Most quads have one colour, so the ink is worked out again only when a corner differs from
    // the one before.
    if (i > 0 && (from.color != corners[i - 1].color || from.alpha != corners[i - 1].alpha)) {
      ink = inkOf(from.color, from.alpha * _level->alpha, _level->blend, filtered);
    }
    to[i] = {a * from.x + c * from.y + x, b * from.x + d * from.y + y, from.u, from.v, ink};
  }
}

Recording::Look Painter::lookOf(const Texture* texture, bool smooth) const {
  // Erasing goes out without a filter. Filters are numbered from 1, and 0 stands for none.
  const bool filtered = !_filters.empty() && _level->blend != BlendMode::erase;
  return {texture ? texture->page() : nullptr, mixingOf(_level->blend, filtered), smooth,
          filtered ? _filters.back() : uint16_t(0)};
}

void Painter::emit(const Recording::Look& look) {
  if (_clips.empty()) {
    _recording.take(look, _layer);
  } else {
    emitClipped(look);
  }
}

void Painter::emitClipped(const Recording::Look& look) {
  const Clip& clip = _clips.back();
  // A copy, since the pieces are written into the same slot later on.
  const Sheet sheet = _recording.next();
  const Corner* c = sheet.corners;
  const auto [left, right] = std::minmax({c[0].x, c[1].x, c[2].x, c[3].x});
  const auto [top, bottom] = std::minmax({c[0].y, c[1].y, c[2].y, c[3].y});
  if (!(right > clip.left && left < clip.right && bottom > clip.top && top < clip.bottom)) return;
  const auto isInside = [&](const Edge& edge) {
    // Half a pixel within is needed, because the fading along a turned side begins there. Only
    // then can the sheet go out uncut.
    return std::all_of(c, c + 4, [&](const Corner& corner) { return edge.distance(corner) >= 0.5f; });
  };
  if (left >= clip.left && right <= clip.right && top >= clip.top && bottom <= clip.bottom &&
      std::all_of(clip.edges.begin(), clip.edges.end(), isInside)) {
    _recording.take(look, _layer);
    return;
  }

  if (!look.fading.isEmpty()) {
    // The card has to know the whole outline.
    const Recording::Region &region = look.fading, widest = regionOf(sheet);
    const float across = widest.right - widest.left, down = widest.bottom - widest.top;
    // The sheet came widened by `emitSmoothed`; this brings it back to its region. Widened from 1
    // to 1.1 across, the share is (1 - 1.1) / 1.1 / 2, about -0.045, which takes 0.05 off each
    // side. The plain look then keeps the pieces from coming through here again.
    _recording.next() = widened(sheet, (region.right - region.left - across) / across / 2,
                                (region.bottom - region.top - down) / down / 2);
    Recording::Look plain = look;
    plain.fading = {};
    emitInPieces(plain);
    return;
  }

  // All painters share this list, so it must be emptied first, and nothing may emit while it is in
  // use.
  static std::vector<Outline> parts;  // kept, so that frames need no memory of their own
  parts.clear();
  // Other sheets are cut as the two triangles they consist of, because position, texture and ink
  // run evenly only within each triangle.
  if (isParallelogram(sheet)) {
    parts.push_back({c[0], c[1], c[3], c[2]});
  } else {
    parts.push_back({c[0], c[1], c[2]});
    parts.push_back({c[2], c[1], c[3]});
  }
  for (Outline& part : parts) {
    part = part.cut([&](const Corner& corner) { return corner.x - clip.left; })
               .cut([&](const Corner& corner) { return clip.right - corner.x; })
               .cut([&](const Corner& corner) { return corner.y - clip.top; })
               .cut([&](const Corner& corner) { return clip.bottom - corner.y; });
  }
  // Along a turned side the picture fades out over one pixel, half within and half without.
  for (const Edge& edge : clip.edges) {
    // The count is fixed beforehand: strips added for this side must not be cut by it again,
    // though the sides after it do cut them. Access goes by index since adding may move the list.
    for (size_t i = 0, count = parts.size(); i < count; ++i) {
      Outline fading = parts[i]
                           .cut([&](const Corner& corner) { return 0.5f - edge.distance(corner); })
                           .cut([&](const Corner& corner) { return 0.5f + edge.distance(corner); });
      for (Corner* corner = fading.corners; corner < fading.corners + fading.count; ++corner) {
        // The ink is whole half a pixel within, half on the side itself and nothing half a pixel
        // without.
        corner->ink = scaled(corner->ink, std::clamp(0.5f + edge.distance(*corner), 0.f, 1.f));
      }
      parts[i] = parts[i].cut([&](const Corner& corner) { return edge.distance(corner) - 0.5f; });
      if (fading.count > 2) parts.push_back(fading);
    }
  }
  for (const Outline& part : parts) {
    const Corner* corners = part.corners;
    // Spreads the outline as a fan around corner 0, two triangles to a sheet. Five corners give
    // the sheets 1, 0, 2, 3 and 3, 0, 4, 4, the last with one triangle of no size. Fewer than
    // three corners give nothing.
    for (int i = 1; i + 1 < part.count; i += 2) {
      _recording.next() = {
          {corners[i], corners[0], corners[i + 1], corners[std::min(i + 2, part.count - 1)]}};
      _recording.take(look, _layer);
    }
  }
}

// Gives the sheet an outline that fades over one pixel, half within and half without.
void Painter::emitSmoothed(const Recording::Look& look) {
  Sheet sheet = _recording.next();
  const Point half = halfPixelOn(sheet);
  // A mere line has no area to measure half pixels by, and other shapes can't be widened by
  // shares, so both go out unsoftened.
  if (half.x == 0 || !isParallelogram(sheet)) {
    emit(look);
    return;
  }
  if (!look.page) {
    // Plain colours have no place on a page, so they get 0 to 1 across and down, from which the
    // fading region can be told.
    for (int i = 0; i < 4; ++i)
      sheet.corners[i].u = static_cast<float>(i % 2), sheet.corners[i].v = static_cast<float>(i / 2);
  }
  Recording::Look fading = look;
  fading.fading = regionOf(sheet);
  // A share above 0.25 means a side less than two pixels apart from the opposite one. Such sheets,
  // and those with a filter, a layer or a turned texture, are built from pieces; the slot still
  // holds the sheet unchanged for that.
  if (look.filter || look.layer || std::max(half.x, half.y) > 0.25 || fading.fading.isEmpty()) {
    emitInPieces(look);
    return;
  }
  _recording.next() = widened(sheet, static_cast<float>(half.x), static_cast<float>(half.y));
  emit(fading);
}

// The same for those that the card can't do it for: one within, and one along each side.
void Painter::emitInPieces(const Recording::Look& look) {
  const Sheet sheet = _recording.next();
  const Point half = halfPixelOn(sheet);
  const auto shareX = static_cast<float>(half.x), shareY = static_cast<float>(half.y);
  // What is thinner than a pixel is paler instead.
  const float innerX = std::min(shareX, 0.5f), innerY = std::min(shareY, 0.5f);
  // At 0.4 pixels wide the share is 1.25, the inner sheet shrinks to a line at 0.5, and the
  // strength is 0.5 / 1.25 = 0.4. The sheet must have an area, since the shares are divisors.
  const float strength = innerX / shareX * (innerY / shareY);
  Sheet inner = widened(sheet, -innerX, -innerY), outer = widened(sheet, shareX, shareY);
  for (int i = 0; i < 4; ++i) {
    if (strength < 1) inner.corners[i].ink = scaled(inner.corners[i].ink, strength);
    // Beyond the border of the texture lie other pictures.
    outer.corners[i].u = sheet.corners[i].u, outer.corners[i].v = sheet.corners[i].v;
    outer.corners[i].ink = 0;
  }
  const Corner *in = inner.corners, *out = outer.corners;
  // Neighbours share their corners, so no gap opens between them. Ink runs from full on the inner
  // outline to 0 on the outer one.
  const Sheet pieces[] = {inner,
                          {{out[0], out[1], in[0], in[1]}},
                          {{in[2], in[3], out[2], out[3]}},
                          {{out[0], in[0], out[2], in[2]}},
                          {{in[1], out[1], in[3], out[3]}}};
  for (const Sheet& piece : pieces) {
    _recording.next() = piece;
    emit(look);
  }
}

void Painter::beginClip(const Rect& rect) {
  const Matrix& m = _level->matrix;
  const Rect box = m.bounds(rect);
  Clip clip{static_cast<float>(box.x),
            static_cast<float>(box.y),
            static_cast<float>(box.right()),
            static_cast<float>(box.bottom()),
            {}};
  if (_level->turned) {
    // A turned side fades out half a pixel further.
    clip.left -= 0.5f, clip.top -= 0.5f, clip.right += 0.5f, clip.bottom += 0.5f;
    // A negative width or height is turned round first, so that the corners always go round the
    // same way and the sides face inwards.
    const Rect own{std::min(rect.x, rect.right()), std::min(rect.y, rect.bottom()), std::abs(rect.width),
                   std::abs(rect.height)};
    const Point corners[] = {m.apply({own.x, own.y}), m.apply({own.right(), own.y}),
                             m.apply({own.right(), own.bottom()}), m.apply({own.x, own.bottom()})};
    // A mirroring matrix reverses that way round; the negative length turns the sides back
    // inwards.
    const double side = m.determinant() < 0 ? -1 : 1;
    for (int i = 0; i < 4; ++i) {
      const Point from = corners[i], along = corners[(i + 1) % 4] - from;
      const double length = along.length() * side;
      // A rectangle without width or height has sides of no length, which give no direction and
      // would divide by 0.
      if (length == 0) continue;
      const double a = -along.y / length, b = along.x / length;
      clip.edges.push_back(
          {static_cast<float>(a), static_cast<float>(b), static_cast<float>(-a * from.x - b * from.y)});
    }
  }
  // Each clip carries everything from those around it, so that only the last one has to be looked
  // at. Where two don't meet, left ends up beyond right and cutting leaves nothing.
  if (!_clips.empty()) {
    const Clip& outer = _clips.back();
    clip.left = std::max(clip.left, outer.left), clip.top = std::max(clip.top, outer.top);
    clip.right = std::min(clip.right, outer.right), clip.bottom = std::min(clip.bottom, outer.bottom);
    clip.edges.insert(clip.edges.end(), outer.edges.begin(), outer.edges.end());
  }
  _clips.push_back(std::move(clip));
}

void Painter::endClip() {
  _clips.pop_back();
}

// The content goes into a layer of its own, which then shows through the mask.
void Painter::beginMask(const Texture& texture, const Matrix& place) {
  push(place);
  const Rect& box = texture.trimmed();
  const Point* on = texture.corners();
  const double x[] = {box.x, box.right(), box.x, box.right()},
               y[] = {box.y, box.y, box.bottom(), box.bottom()};
  Vertex corners[4];
  for (int i = 0; i < 4; ++i) {
    corners[i] = {static_cast<float>(x[i]), static_cast<float>(y[i]), static_cast<float>(on[i].x),
                  static_cast<float>(on[i].y)};
  }
  // The slot only serves to work out the corners here. The sheet is copied into the mask and not
  // taken until `endMask`.
  write(corners);
  Mask mask{_layer, _recording.next(), {}};
  // The content brings its own colour and alpha into the layer, so the mask's sheet adds none of
  // its own.
  for (Corner& corner : mask.sheet.corners) corner.ink = 0xFFFFFFFF;
  mask.isHardEdged = _level->turned && texture.isHardEdged();
  const Rect seen = _level->matrix.bounds(box);
  const bool isShown = canShow(&texture);
  // The mask's place must not apply to the content, so its level ends before the layer starts.
  // What depends on it is read above.
  pop();

  _layer = _recording.addLayer();
  mask.look = {texture.page(), Mixing::normal, true, 0, _layer, {}};
  _masks.push_back(mask);
  // One pixel more on each side leaves room for soft edges. The clip in force limits the box
  // further.
  double left = seen.x - 1, top = seen.y - 1, right = seen.right() + 1, bottom = seen.bottom() + 1;
  if (!_clips.empty()) {
    const Clip& clip = _clips.back();
    left = std::max<double>(left, clip.left), top = std::max<double>(top, clip.top);
    right = std::min<double>(right, clip.right), bottom = std::min<double>(bottom, clip.bottom);
  }
  // An empty box leaves the layer out.
  Recording::Layer& layer = _recording.layers[static_cast<size_t>(_layer)];
  const auto within = [](double place, int size) {
    // Limited before it becomes an int, since a far-off place might not fit into one.
    return static_cast<int>(std::clamp<double>(place, 0, size));
  };
  // The layer's width and height still hold its full size here, so left and top have to be worked
  // out before they are overwritten. Seen from 10.3 to 50.2 on 800 pixels, the box starts at 9 and
  // is 43 wide.
  layer.left = within(std::floor(left), layer.width), layer.top = within(std::floor(top), layer.height);
  layer.width = isShown ? std::max(0, within(std::ceil(right), layer.width) - layer.left) : 0;
  layer.height = std::max(0, within(std::ceil(bottom), layer.height) - layer.top);
}

void Painter::endMask() {
  const Mask mask = _masks.back();
  _masks.pop_back();
  _layer = mask.outerLayer;
  const Recording::Layer& layer = _recording.layers[static_cast<size_t>(mask.look.layer)];
  // With nothing in the layer or no box there is nothing to show. The outer layer is in force
  // again by then, so leaving early is fine.
  if (layer.width == 0 || layer.height == 0 || layer.batches.empty()) return;
  _recording.next() = mask.sheet;
  if (mask.isHardEdged) {
    emitSmoothed(mask.look);
  } else {
    emit(mask.look);
  }
}

void Painter::beginFilter(const ColorMatrix& filter) {
  auto& filters = _recording.filters;
  // A filter within another is stored as the product of both, so a sheet needs only one number.
  filters.push_back(_filters.empty() ? filter : filters[_filters.back() - 1u] * filter);
  // Equal filters share a number, so that what they colour can go out together.
  const auto known = std::find(filters.begin(), filters.end() - 1, filters.back());
  // The search leaves out the new entry itself. With A and B known, A again is dropped and gets
  // number 1, while C stays and gets 3.
  if (known != filters.end() - 1) filters.pop_back();
  _filters.push_back(static_cast<uint16_t>(known - filters.begin() + 1));
}

void Painter::endFilter() {
  // The matrix stays in the recording, because sheets already taken refer to it by number.
  _filters.pop_back();
}

}  // namespace rt
