#include "features/map/MapClouds.h"

#include <algorithm>
#include <cmath>

#include "app/MathUtil.h"
#include "config/GameConfig.h"
#include "features/map/MapElement.h"

namespace match {
namespace {

constexpr int CLOUD_SEED = 11;

// Clouds don't grow with the map, or only from a tablet's size on: in a wide window there would be gaps.
double shrinking(const rt::Container& layer) {
  constexpr double TABLET = 1.125;
  return std::min(layer.scale(), TABLET);
}

rt::Ref<rt::Image> cloud() {
  const std::string name = MathUtil::seededRandomSelect<std::string>({"cloud1", "cloud2"});
  const rt::Ref<rt::Texture> texture = UiKit::instance().assets.getTexture(name);
  return texture ? rt::make<rt::Image>(texture) : nullptr;
}

// Loose rows from above the upper edge, the last one at `height`; each cloud is raised by a share of its
// height, and the steps between them are shares of their width.
void strew(rt::Container& layer, double height, double rise, double leastStep, double mostStep) {
  const double scale = shrinking(layer);
  const double row = 0.5 * GameConfig::OCCLUDE_HEIGHT;
  for (double y = std::fmod(height, row) - GameConfig::OCCLUDE_HEIGHT; y <= height; y += row) {
    double x = -GameConfig::OCCLUDE_WIDTH / 2;
    while (x < MapElement::mapWidth()) {
      if (const rt::Ref<rt::Image> each = cloud()) {
        each->setScale(1 / scale);
        each->setPosition(x, y - rise * each->height());
        // They hang over the companion on the last level.
        each->setTouchable(false);
        layer.addChild(each);
      }
      x += GameConfig::OCCLUDE_WIDTH * MathUtil::seededRandomBetween(leastStep, mostStep) / scale;
    }
  }
}

// Rows of two and of three take turns; the one in the middle is sometimes small.
class ThickClouds {
 public:
  explicit ThickClouds(rt::Container& layer) : _layer(layer) {}

  // Says how far below the next row lies.
  double addRow(double y) {
    const double width = MapElement::mapWidth(), scale = shrinking(_layer);
    const rt::Ref<rt::Image> middle = cloud();
    if (!middle) return GameConfig::OCCLUDE_HEIGHT;
    bool isSmall = MathUtil::seededRandomSelect<int>({0, 1});
    if (isSmall && _isPair) {
      _isPair = false;
      isSmall = !_wasSmall;
    }
    const double size = (isSmall ? 0.7 : 1) / scale, reach = GameConfig::OCCLUDE_X_VARIATION / 2;
    y -= GameConfig::OCCLUDE_HEIGHT * scale / 2;
    double x = (width - middle->width()) / 2 + MathUtil::seededRandomBetween(-reach, reach) -
               0.1 * GameConfig::OCCLUDE_WIDTH * size;
    if (_isPair) x += 0.3 * width;
    add(middle, x, y, size);

    if (const rt::Ref<rt::Image> left = cloud())
      add(left, left->width() * MathUtil::seededRandomBetween(-0.5, 0.3), y, size);
    const rt::Ref<rt::Image> right = _isPair ? nullptr : cloud();
    if (right) add(right, width - middle->width() * MathUtil::seededRandomBetween(0.3, 0.7), y, size);
    _isPair = !_isPair;
    _wasSmall = isSmall;
    return (isSmall ? 0.6 : 0.5) * GameConfig::OCCLUDE_HEIGHT;
  }

 private:
  void add(const rt::Ref<rt::Image>& each, double x, double y, double size) {
    each->setScale(size);
    each->setPosition(x, y);
    _layer.addChild(each);
  }

  rt::Container& _layer;
  bool _isPair = true, _wasSmall = false;
};

}  // namespace

void MapClouds::finishClouds(rt::Container& layer, double end, double limit) {
  layer.unflatten();
  layer.removeChildren(0, -1, true);
  MathUtil::setSeed(CLOUD_SEED);
  // The last level, just below, stays free.
  constexpr double RISE = 0.7, OVERLAP = 42;
  strew(layer, end + OVERLAP - (1 - RISE) * GameConfig::OCCLUDE_HEIGHT, RISE, 0.4, 0.6);
  if (limit > end) {
    MathUtil::setSeed(CLOUD_SEED);
    ThickClouds clouds(layer);
    double y = 0;
    while (y < limit) y += clouds.addRow(y);
    clouds.addRow(limit);
  }
  layer.flatten();
}

void MapClouds::part(rt::Container& layer, double top, double bottom) {
  constexpr double OPENS = 0.35, ROW = 0.09, DRIFTS = 1.8, WAY = 1.1;
  const auto drifting = rt::make<rt::Container>();
  drifting->setName("partingClouds");
  drifting->setTouchable(false);
  drifting->setScale(layer.scale());
  layer.parent()->addChildAt(drifting, layer.parent()->childIndex(layer));
  MathUtil::setSeed(CLOUD_SEED);
  ThickClouds clouds(*drifting);
  for (double y = top; y < bottom;) y += clouds.addRow(y);

  // The nearest first, and each to the side on which it lies.
  rt::Tweens& tweens = UiKit::tweens();
  const double width = MapElement::mapWidth();
  for (int i = 0; i < drifting->childCount(); ++i) {
    rt::DisplayObject& each = *drifting->childAt(i);
    const double side = each.x() + each.width() / 2 < width / 2 ? -1 : 1;
    const double wait = OPENS + ROW * (bottom - each.y()) / GameConfig::OCCLUDE_HEIGHT * 2;
    tweens.tween(each, DRIFTS).delay(wait).by("x", side * WAY * width).ease(rt::Ease::quadIn);
    tweens.tween(each, 0.4 * DRIFTS).delay(wait + 0.6 * DRIFTS).to("alpha", 0);
  }
  const double longest = OPENS + ROW * 2 * (bottom - top) / GameConfig::OCCLUDE_HEIGHT + 2 * DRIFTS;
  tweens.after(longest, *drifting, [&drifting = *drifting] { drifting.removeFromParent(true); });
}

void MapClouds::finishUnderclouds(rt::Container& layer, double height) {
  layer.unflatten();
  layer.removeChildren(0, -1, true);
  MathUtil::setSeed(2 * CLOUD_SEED);
  strew(layer, height, 0, 0.2, 0.4);
  layer.flatten();
}

}  // namespace match
