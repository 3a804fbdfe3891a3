/*
 * Animates a goat with several endless timelines, one for each moving part. Their lengths come
 * from random pauses, so the parts drift against each other and two goats seldom move alike. The
 * numbers are drawn once in createIdle, and a goat then repeats its own pattern.
 */
#include "features/map/MapGoat.h"

#include "animation/MotionSteps.h"
#include "ui/layout/LayoutUse.h"

namespace match {

const rt::Class& MapGoat::type() {
  static const rt::Class& type =
      rt::Class::define<MapGoat>("match.MapGoat", MapAnimation::type())
          .fields<&MapGoat::_goat, &MapGoat::_goatHead, &MapGoat::_goatEar, &MapGoat::_goatTail>();
  return type;
}
RT_CLASS(MapGoat)
USES_LAYOUT(MapGoat, "MapGoatLayout", "goat_head")

void MapGoat::onCreated() {
  // The layout must be built before createIdle, which uses the parts and reads the head's
  // rotation.
  MapAnimation::onCreated();
  buildLayout("MapGoatLayout");
  _timelines["idle"] = createIdle();
  animateLater(1, 1);
}

AnimationToolkit::TimeLines MapGoat::createIdle() {
  const auto randRange = AnimationToolkit::randRange;
  const auto part = [](double whole) { return whole * AnimationToolkit::chance().unit(); };
  // With a rest of 8 and half of it drawn, before is 4 plus 1 to 3.
  const double rest = randRange(5, 12), before = part(rest) + randRange(1, 3), after = randRange(5, 7);
  const int bites = static_cast<int>(randRange(5, 10));

  AnimationToolkit::TimeLines idle;
  const auto loop = [&](rt::DisplayObject& target) {
    idle.push_back(UiKit::tweens().timeline(*this));
    idle.back()->repeat(-1);
    return MotionSteps(*idle.back(), target);
  };
  // The last two blinks follow half a second apart, as a double one.
  constexpr double blink = 0.01;
  // Behind it lies the same head with its eyes closed.
  loop(*_goatHead->child("goat_head"))
      .pause(before)
      .hideTimed(blink)
      .pause(rest)
      .hideTimed(blink)
      .pause(part(rest) + before)
      .hideTimed(blink)
      .pause(0.5)
      .hideTimed(blink)
      .pause(part(rest) + part(before));
  loop(*_goat).oscillate("scaleY", 0.01, 3);
  // Grazing ends at this angle again, so the loop restarts without a jump.
  const double upright = _goatHead->rotation();
  MotionSteps grazes = loop(*_goatHead).pause(before).to("rotation", upright - 0.75, 1, rt::Ease::quadInOut);
  for (int i = 0; i < bites; ++i) grazes.oscillate("y", 0.7, 0.4);
  grazes.to("rotation", upright, 1, rt::Ease::quadInOut).pause(rest);
  loop(*_goatEar).pause(before).twitch(1, 0.1, 0.3).pause(after + before);
  loop(*_goatTail).pause(part(rest)).twitch(1, 0.15, 0.3).pause(after + before);
  return idle;
}

}  // namespace match
