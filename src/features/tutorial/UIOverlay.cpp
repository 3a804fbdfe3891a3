/*
 * Darkens an area except for its holes, and holds touches back wherever no hole lets them through.
 * `cut` gathers the holes into windows that don't overlap. `paint` gives each window a texture of
 * darkness and, if a hole in it is clickable, one of light; `fillAround` covers the rest of the
 * area with plain quads. `update` cuts again only after a noticeable change, as the textures have
 * to be built anew each time.
 */
#include "features/tutorial/UIOverlay.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "runtime/stage/Image.h"
#include "runtime/stage/RenderTexture.h"
#include "runtime/stage/Shape.h"
#include "ui/UiKit.h"

namespace match {
namespace {

constexpr double CORNER = 12;
constexpr uint32_t LIGHT = 0xFFDF7A;

// The light around a hole is its shape, drawn again all around itself.
constexpr struct {
  double distance;
  double strength;
  int copies;
} RINGS[] = {{3.5, 0.5, 12}, {7, 0.085, 16}, {11, 0.05, 16}, {16, 0.03, 16}};
// Has to be more than the distance of the widest ring, 16, or the light would end at the border of
// its window.
constexpr double REACH = 18;

// What an object looks like from afar: all white.
class Silhouette : public rt::DisplayObject {
 public:
  Silhouette(rt::DisplayObject& object, const rt::Rect& place) : _object(&object), _place(place) {}
  rt::Rect bounds(const rt::DisplayObject* space) const override { return matrixTo(space).bounds(_place); }
  void draw(rt::Painter& painter) override {
    // The object is held weakly and may be gone by the time of drawing.
    if (!_object) return;
    const rt::Rect own = _object->bounds(_object.get());
    // An object without extent would lead to a division by zero below.
    if (own.isEmpty()) return;
    painter.beginFilter(rt::ColorMatrix::brightness(1));
    const double across = _place.width / own.width, down = _place.height / own.height;
    const bool isMirrored = _object->matrixTo(nullptr).a < 0;
    // Maps the object's own bounds onto `_place`. Bounds from -10 to 15 on a place from 100 to 150
    // give a scale of 2 and a shift of 120: -10 lands on 100, 15 on 150. Mirrored, the scale is -2
    // and the shift 130, so -10 lands on 150 and 15 on 100.
    painter.push({isMirrored ? -across : across, 0, 0, down,
                  isMirrored ? _place.right() + own.x * across : _place.x - own.x * across,
                  _place.y - own.y * down});
    _object->drawContent(painter);
    painter.pop();
    painter.endFilter();
  }

 private:
  rt::Weak<rt::DisplayObject> _object;
  rt::Rect _place;
};

// What has a shape of its own may breathe within its hole.
bool isClose(const OverlayHole& one, const OverlayHole& other) {
  const double enough = one.shape == OverlayHole::Shape::rectangle ? 0.25 : 3;
  const rt::Rect &a = one.place, &b = other.place;
  return one.shape == other.shape && one.isClickable == other.isClickable && std::abs(a.x - b.x) < enough &&
         std::abs(a.y - b.y) < enough && std::abs(a.right() - b.right()) < enough &&
         std::abs(a.bottom() - b.bottom()) < enough;
}

// Between two cells side by side, from middle to middle: the round corners that would part them go.
rt::Rect bridge(const rt::Rect& one, const rt::Rect& other) {
  const rt::Point from = one.centre(), by = other.centre() - from;
  // Holes lie on whole points.
  constexpr double ENOUGH = 1.5;
  // Cells 70 wide at x 0 and 70 have their middles at 35 and 105, so the bridge begins at 35 and
  // is 70 wide. Cells that touch only at a corner, or lie further apart, fail both tests and get
  // an empty one.
  if (std::abs(by.y) < ENOUGH && std::abs(std::abs(by.x) - one.width) < ENOUGH)
    return {std::min(from.x, from.x + by.x), one.y, std::abs(by.x), one.height};
  if (std::abs(by.x) < ENOUGH && std::abs(std::abs(by.y) - one.height) < ENOUGH)
    return {one.x, std::min(from.y, from.y + by.y), one.width, std::abs(by.y)};
  return {};
}

rt::Ref<rt::Container> shapesOf(const std::vector<OverlayHole>& holes, bool clickableOnly) {
  const auto shapes = rt::make<rt::Container>();
  const auto add = [&](const rt::Rect& place, double corner) {
    const auto shape = rt::make<rt::Shape>(place.width, place.height, corner);
    shape->setPosition(place.x, place.y);
    shapes->addChild(shape);
  };
  for (size_t i = 0; i < holes.size(); ++i) {
    const OverlayHole& hole = holes[i];
    if (clickableOnly && !hole.isClickable) continue;
    if (hole.shape == OverlayHole::Shape::picture) {
      if (hole.target) shapes->addChild(rt::make<Silhouette>(*hole.target, hole.place));
      continue;
    }
    const bool isRound = hole.shape == OverlayHole::Shape::circle;
    add(hole.place, isRound ? hole.place.width / 2 : CORNER);
    // Looking back at earlier holes only, each pair is bridged once. Circles and pictures get no
    // bridges.
    for (size_t j = 0; j < i && !isRound; ++j) {
      if (holes[j].shape != hole.shape || (clickableOnly && !holes[j].isClickable)) continue;
      if (const rt::Rect between = bridge(hole.place, holes[j].place); !between.isEmpty()) add(between, 0);
    }
  }
  return shapes;
}

}  // namespace

UIOverlay::UIOverlay(const rt::Rect& area, double alpha, std::vector<OverlayHole> holes)
    : _area(area), _alpha(alpha), _holes(std::move(holes)), _shine(rt::make<rt::Container>()) {
  setName("tutorial_overlay");
  cut();
  UiKit::tweens().tween(*_shine, 0.7).to("alpha", 0.45).ease(rt::Ease::sineInOut).repeat(-1).yoyo();
}

void UIOverlay::update(const rt::Rect& area, std::vector<OverlayHole> holes) {
  // Compared with the holes that were last cut, not with those of the last call, so small steps
  // add up until they are noticed. Another number of holes counts as a change.
  const bool isSame = std::equal(holes.begin(), holes.end(), _holes.begin(), _holes.end(), isClose);
  if (area == _area && isSame) return;
  _area = area;
  _holes = std::move(holes);
  cut();
}

void UIOverlay::cut() {
  // Taken out before the children are cleared, so that only its old pictures go. The light itself
  // is kept, and the tween from the constructor goes on with it.
  _shine->removeFromParent();
  _shine->removeChildren(0, -1, true);
  removeChildren(0, -1, true);
  addChild(_shine);
  // Without darkness nothing is painted, but `hitTest` still holds touches back outside the holes.
  if (_alpha <= 0) return;
  // On whole pixels, so that nothing shows where the pieces meet.
  const double pixels = UiKit::instance().engine.stage->contentScale();
  std::vector<Window> windows;
  for (const OverlayHole& hole : _holes) {
    const rt::Rect around = hole.place.grown(REACH).clippedTo(_area);
    if (around.isEmpty()) continue;
    // Rounded outwards: at 2 pixels a point, a left border of 10.3 becomes 10, and a right one of
    // 50.3 becomes 50.5.
    const double left = std::floor(around.x * pixels) / pixels, top = std::floor(around.y * pixels) / pixels;
    Window window{{left, top, std::ceil(around.right() * pixels) / pixels - left,
                   std::ceil(around.bottom() * pixels) / pixels - top},
                  {hole}};
    // Windows that overlap are joined, as the darkness would be laid on twice where they meet.
    // Boxes from 0 to 100 and from 80 to 180 become one from 0 to 180. `fillAround` relies on this
    // too.
    for (size_t i = 0; i < windows.size();) {
      if (windows[i].box.clippedTo(window.box).isEmpty()) {
        ++i;
        continue;
      }
      window.box = window.box.joined(windows[i].box);
      window.holes.insert(window.holes.begin(), windows[i].holes.begin(), windows[i].holes.end());
      windows.erase(windows.begin() + static_cast<std::ptrdiff_t>(i));
      // It may reach others now.
      i = 0;
    }
    windows.push_back(std::move(window));
  }
  for (const Window& window : windows) paint(window);
  fillAround(windows);
}

void UIOverlay::paint(const Window& window) {
  const rt::Rect box = window.box;
  const double pixels = UiKit::instance().engine.stage->contentScale();
  const auto canvas = [&] { return rt::make<rt::RenderTexture>(box.width, box.height, pixels); };
  const auto show = [&](const rt::Ref<rt::RenderTexture>& texture, rt::Container& in) {
    const auto image = rt::make<rt::Image>(texture);
    image->setPosition(box.x, box.y);
    in.addChild(image);
  };
  // Box and holes are held by value, and each painting below draws the masks that it needs by
  // itself. So neither depends on the other having run, nor on this call still going on.
  const auto draw = [box, holes = window.holes](rt::RenderTexture& shape, bool clickableOnly) {
    shape.clear();
    shape.draw(*shapesOf(holes, clickableOnly), {1, 0, 0, 1, -box.x, -box.y});
  };

  const rt::Ref<rt::RenderTexture> all = canvas(), darkness = canvas();
  darkness->paint([=, alpha = _alpha](rt::RenderTexture& texture) {
    draw(*all, false);
    texture.draw(*rt::make<rt::Quad>(box.width, box.height, 0u), {}, alpha);
    // Every hole is cut out of the darkness, clickable or not; only clickable ones get light.
    texture.draw(*rt::make<rt::Image>(all), {}, 1, rt::BlendMode::erase);
  });
  show(darkness, *this);

  const auto isClickable = [](const OverlayHole& hole) { return hole.isClickable; };
  if (std::none_of(window.holes.begin(), window.holes.end(), isClickable)) return;
  const rt::Ref<rt::RenderTexture> wanted = canvas(), light = canvas();
  light->paint([=](rt::RenderTexture& texture) {
    draw(*wanted, true);
    const auto copy = rt::make<rt::Image>(wanted);
    copy->setColor(LIGHT);
    for (const auto& ring : RINGS) {
      for (int i = 0; i < ring.copies; ++i) {
        // The copies stand evenly on a circle. In the ring of 12 they are 30 degrees apart, and
        // number 3 is moved by 0, 3.5.
        const double angle = 2 * std::numbers::pi * i / ring.copies;
        texture.draw(*copy, {1, 0, 0, 1, ring.distance * std::cos(angle), ring.distance * std::sin(angle)},
                     ring.strength);
      }
    }
    // The copies cover the holes too. Erasing all holes leaves the light around them, and keeps it
    // off a neighbour that isn't clickable.
    draw(*all, false);
    texture.draw(*rt::make<rt::Image>(all), {}, 1, rt::BlendMode::erase);
  });
  show(light, *_shine);
  // The darkness of each window is added after the light, which has to come back on top.
  setChildIndex(*_shine, childCount() - 1);
}

// In rows, from one border of a window to the next.
void UIOverlay::fillAround(const std::vector<Window>& windows) {
  _plain.clear();
  // With an area 640 wide and 1000 high and one window from 100, 200 to 300, 400, the borders are
  // 0, 200, 400 and 1000. The first and last rows are filled across; the middle one from 0 to 100
  // and from 300 to 640.
  std::vector<double> borders{_area.y, _area.bottom()};
  for (const Window& window : windows) borders.insert(borders.end(), {window.box.y, window.box.bottom()});
  std::sort(borders.begin(), borders.end());
  const auto fill = [this](double left, double top, double right, double bottom) {
    if (left >= right) return;
    for (const auto& [x, y] : {std::pair{left, top}, {right, top}, {left, bottom}, {right, bottom}})
      _plain.push_back({float(x), float(y), 0, 0, 0, float(_alpha)});
  };
  for (size_t i = 1; i < borders.size(); ++i) {
    const double top = borders[i - 1], bottom = borders[i];
    // Borders that coincide make a row without height.
    if (top >= bottom) continue;
    std::vector<std::pair<double, double>> taken;
    for (const Window& window : windows) {
      // Every window's borders are among the rows' borders, so a window that touches a row spans
      // its full height.
      if (window.box.y < bottom && window.box.bottom() > top)
        taken.emplace_back(window.box.x, window.box.right());
    }
    std::sort(taken.begin(), taken.end());
    double left = _area.x;
    for (const auto& [from, to] : taken) {
      fill(left, top, from, bottom);
      // Works from left to right because `taken` is sorted and windows don't overlap.
      left = to;
    }
    fill(left, top, _area.right(), bottom);
  }
}

rt::Rect UIOverlay::bounds(const rt::DisplayObject* space) const {
  return clipped(matrixTo(space).bounds(_area), space);
}

rt::DisplayObject* UIOverlay::hitTest(rt::Point point, bool forTouch) {
  const auto lets = [point](const OverlayHole& hole) { return hole.lets(point); };
  // Touches outside the area pass. Inside, one hole that lets the point through is enough;
  // otherwise the overlay itself is hit, and what lies below gets nothing.
  const bool isOpen = !_area.contains(point) || std::any_of(_holes.begin(), _holes.end(), lets);
  return isOpen || !mayHit(point, forTouch) ? nullptr : this;
}

void UIOverlay::draw(rt::Painter& painter) {
  // Each quad has four corners in `_plain`, hence the division.
  painter.quads(nullptr, _plain.data(), static_cast<int>(_plain.size() / 4));
  rt::Container::draw(painter);
}

}  // namespace match
