/*
 * Draws a short piece of the level road with a figure that walks one stop on towards a prize.
 * onMap() works out the stops, the figure's start and its aim as indexes into the stops;
 * onCreated() lays them out, and animate() moves the figure. An aim past the last stop means the
 * prize itself.
 */
#include "features/summary/SummaryRoadElement.h"

#include <algorithm>

#include "app/StringUtil.h"
#include "app/display/DisplayUtils.h"
#include "config/TextManager.h"
#include "controller/GameController.h"
#include "features/Singleton.h"
#include "features/map/LevelButton.h"
#include "features/map/Pomo.h"
#include "features/profile/User.h"
#include "model/level/LevelDictionary.h"
#include "ui/layout/LayoutUse.h"

namespace match {
namespace {

// The road is so long; a stop fits into its box.
constexpr double ROAD = 300, STOP = 92, FIGURE = 0.42;
constexpr double WALK = 0.5;

// `ahead` counts from the level just won: 0 and below are played, 1 is the next to play, and the
// rest are locked.
rt::Ref<rt::DisplayObject> stopAt(const rt::Ref<LevelDef>& level, int ahead) {
  User& user = *Singleton::instance().user();
  const LevelButton::State state = ahead <= 0   ? LevelButton::PLAYED
                                   : ahead == 1 ? LevelButton::AVAILABLE
                                                : LevelButton::LOCKED;
  return rt::make<LevelButton>(state, level, user.getLevelScore(level->episode, level->game), false,
                               level->hard(), false, user.getLevelStars(level->episode, level->game));
}

}  // namespace

const rt::Class& SummaryRoadElement::type() {
  using Me = SummaryRoadElement;
  static const rt::Class& type =
      rt::Class::define<Me>("match.SummaryRoadElement", SummaryEventBaseElement::type())
          .fields<&Me::_levels, &Me::_prize, &Me::_levelsLeft>();
  return type;
}
RT_CLASS(SummaryRoadElement)
USES_LAYOUT(SummaryRoadElement, "PomoChargeSummaryElement")
USES_LAYOUT(SummaryRoadElement, "WantedBanditosSummaryElement")
USES_LAYOUT(SummaryRoadElement, "RavellsTrialSummaryElement")
USES_LAYOUT(SummaryRoadElement, "EpicFiestaSummaryElement")

// Near the prize there are three stops, and it stands behind them. Else two, and a long way.
SummaryRoadElement::Road SummaryRoadElement::onMap(std::string_view layout, int levelsLeft,
                                                   std::string prize) {
  const int left = std::max(levelsLeft, 0);
  const bool isNear = left <= 3;
  // Near the prize, the last stop is the level that lies `left` ahead: 2 left gives 0, 1 and 2,
  // and 0 left gives -2, -1 and 0. Far off, the stops are the won level and the next.
  const int first = isNear ? left - 2 : 0, count = isNear ? 3 : 2;
  const LevelDef* won = Singleton::instance().gameController()->board().level();
  Road road{.layout = layout, .stops = {}, .from = 0, .to = 1, .prize = std::move(prize), .levelsLeft = left};
  // Without a won level the road stays empty, and a number that has no level gets no stop.
  for (int ahead = first; won && ahead < first + count; ++ahead) {
    const rt::Ref<LevelDef> level = LevelDictionary::findByNumericId(won->numericId + ahead);
    if (level) road.stops.push_back(stopAt(level, ahead));
  }
  if (isNear) {
    // The won level has index 2 - left: with 1 left the figure goes from 1 to 2, with 0 left from
    // 2 to 3, which is past the stops and so the prize. The max keeps 2 - 3 from wrapping round as
    // an unsigned number.
    road.from = static_cast<size_t>(std::max(2 - left, 0));
    road.to = static_cast<size_t>(3 - left);
  }
  return road;
}

double SummaryRoadElement::placeOf(size_t stop) const {
  // Three stops lie at 0, 150 and 300. The lower limit of 1 avoids a division by zero for a single
  // stop.
  const size_t steps = std::max<size_t>(_road.stops.size() - 1, 1);
  return ROAD * double(stop) / double(steps);
}

void SummaryRoadElement::onCreated() {
  SummaryEventBaseElement::onCreated();
  buildLayout(_road.layout);
  // The stops are real level buttons, but here they are just a picture.
  setTouchable(false);
  for (size_t i = 0; i < _road.stops.size(); ++i) {
    rt::DisplayObject& stop = *_road.stops[i];
    const double size = std::min(STOP, ROAD / double(_road.stops.size()));
    const rt::Rect own = stop.bounds(&stop);
    // With the pivot in the centre, the scale and the position below both refer to the middle of
    // the stop, whatever its own origin.
    stop.setPivot(own.centre().x, own.centre().y);
    // The longer side is fitted to `size`, which is 92 for two or three stops. The 1.0 guards
    // against empty bounds.
    stop.setScale(size / std::max({own.width, own.height, 1.0}));
    stop.setPosition(placeOf(i), 0);
    _levels->addChild(_road.stops[i]);
  }
  DisplayUtils::showInBox(_prize->width(), *_prize, _assetManager.getTexture(_road.prize));
  _levelsLeft->setText(
      StringUtil::replace(TextManager().getText("summary_level_left_description"), {_road.levelsLeft}));
  _levelsLeft->setVisible(_road.levelsLeft > 0);
  _pomo = rt::make<Pomo>();
  _pomo->setScale(FIGURE);
  _pomo->setPosition(placeOf(_road.from), 0);
  // Added after the stops, so that the figure stands in front of them.
  _levels->addChild(_pomo);
}

void SummaryRoadElement::animate() {
  rt::Tweens& tweens = UiKit::tweens();
  const bool isThere = _road.to >= _road.stops.size();
  // The figure moves in the coordinates of `_levels`, so the prize's origin is converted into them
  // by way of the global ones.
  const double aim = isThere ? _levels->globalToLocal(_prize->localToGlobal({0, 0})).x : placeOf(_road.to);
  tweens.tween(*_pomo, WALK).to("x", aim).ease(rt::Ease::quadInOut).then([this, isThere, &tweens] {
    // The prize swings only when the figure has reached it, not after a walk between stops.
    if (isThere) tweens.tween(*_prize, WALK / 2).by("scale", 0.2 * _prize->scaleX()).repeat(3).yoyo();
  });
}

}  // namespace match
