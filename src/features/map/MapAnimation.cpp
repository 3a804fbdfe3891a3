/*
 * Starts and steers the timelines that subclasses store under names. animateLater waits a random
 * time and calls animate, which starts each motion after a startDelay of its own; the timelines
 * must be stored by then, since animate works only once.
 */
#include "features/map/MapAnimation.h"

namespace match {

const rt::Class& MapAnimation::type() {
  static const rt::Class& type = rt::Class::define<MapAnimation>("match.MapAnimation", BaseUiElement::type());
  return type;
}
RT_CLASS(MapAnimation)

double MapAnimation::randomDelay(double least, double most) {
  // Two draws are multiplied: 0.5 and 4 make a wait of 2 seconds.
  return AnimationToolkit::chance().unit() * AnimationToolkit::randRange(least, most);
}

void MapAnimation::animateLater(double least, double most) {
  UiKit::tweens().after(randomDelay(least, most), *this, [this] { animate(); });
}

void MapAnimation::animate() {
  if (std::exchange(_isAnimating, true)) return;
  // Each callback owns a copy of the name and looks it up again when it runs.
  for (const auto& [name, timelines] : _timelines)
    UiKit::tweens().after(startDelay(), *this, [this, name = name] { play(name); });
}

void MapAnimation::each(std::string_view name, void (rt::Timeline::*what)()) {
  const auto found = _timelines.find(name);
  // Unknown names are ignored, so callers needn't check first.
  if (found == _timelines.end()) return;
  for (const auto& timeline : found->second) ((*timeline).*what)();
}

void MapAnimation::play(std::string_view name) {
  each(name, &rt::Timeline::play);
}

void MapAnimation::pause(std::string_view name) {
  each(name, &rt::Timeline::pause);
}

void MapAnimation::resume(std::string_view name) {
  each(name, &rt::Timeline::resume);
}

void MapAnimation::stop(std::string_view name) {
  each(name, &rt::Timeline::stop);
}

}  // namespace match
