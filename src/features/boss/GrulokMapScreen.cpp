#include "features/boss/GrulokMapScreen.h"

#include "app/NotificationType.h"
#include "app/device/PlatformUtil.h"
#include "assets/Sounds.h"
#include "features/Singleton.h"
#include "features/boss/GrulokBossLayout.h"
#include "features/boss/GrulokV2Button.h"
#include "features/boss/GrulokV2DamageTracker.h"
#include "features/map/BadgeLayoutGroup.h"
#include "features/profile/User.h"
#include "ui/layout/LayoutUtils.h"

namespace match {
namespace {

// On the land, which lies in the middle of the stage: how far down the boss's middle is, and his size there.
constexpr double RING = 157, BOSS_SIZE = 0.74;
// On the stage: the middle of the companion's hearts, and how far behind their width that of the boss's is.
constexpr rt::Point HEARTS{120, 60};
constexpr double NEXT_HEARTS = 230;
// Players look around before something happens.
constexpr double LOOK = 0.8;

}  // namespace

const rt::Class& GrulokMapScreen::type() {
  static const rt::Class& type =
      rt::Class::define<GrulokMapScreen>("com.vessoria.match.ui.GrulokMapScreen", SideMapScreen::type());
  return type;
}
RT_CLASS(GrulokMapScreen)

void GrulokMapScreen::onCreated() {
  SideMapScreen::onCreated();
  // The companion walks on.
  if (_blow == Blow::GRULOK) Singleton::instance().user()->levelUpLevel = _boss.getCurrentLevelId();
  UiKit::instance().bus.on<&GrulokMapScreen::leave>(NotificationType::GRULOK_V2_HIDE_BADGE, *this);
}

BaseUiScreen::Scenes GrulokMapScreen::getLoadingScenes() const {
  Scenes scenes = SideMapScreen::getLoadingScenes();
  scenes.push_back("map_grulok01");
  return scenes;
}

void GrulokMapScreen::addBadge(BadgeLayoutGroup& column) {
  column.addBadge(rt::make<GrulokV2Button>(), BadgeLayoutGroup::GRULOK_BADGE);
}

void GrulokMapScreen::onLaidOut(const MapElement& land) {
  if (!_grulokBoss) {
    _grulokBoss = rt::make<GrulokBossLayout>();
    _grulokBoss->setPivot(_grulokBoss->width() / 2, _grulokBoss->height() / 2);
  }
  const double size = land.scaleY();
  _grulokBoss->setPosition(land.x(), land.y() + RING * size);
  _grulokBoss->setScale(BOSS_SIZE * size);
  mapContainer().addChild(_grulokBoss);
  showHearts();
}

void GrulokMapScreen::showHearts(Blow broken) {
  if (_hearts) _hearts->removeFromParent(true);
  _hearts = rt::make<rt::Container>();
  _hearts->setY(NotchUtil::Y_OFFSET() / LayoutUtils::contentScaleFactor());
  addChild(_hearts);
  using Tracker = GrulokV2DamageTracker;
  const auto add = [&](Tracker::Side side, Blow own, int lives, double before) {
    const auto row = rt::make<Tracker>(side, _blow == own ? lives + 1 : lives);
    row->setPosition(HEARTS.x + before, HEARTS.y);
    _hearts->addChild(row);
    if (broken == own) row->breakHeart();
    return row->width();
  };
  const GrulokV2Phase2& duel = _boss.stateMachine().phaseTwo;
  const double width = add(Tracker::Side::POMO, Blow::POMO, duel.pomoLives(), 0);
  add(Tracker::Side::GRULOK, Blow::GRULOK, duel.grulokLives(), width + NEXT_HEARTS - HEARTS.x);
}

void GrulokMapScreen::strike() {
  const Blow blow = std::exchange(_blow, Blow::NONE);
  blow == Blow::GRULOK ? _grulokBoss->hitBoss() : _grulokBoss->laugh();
  showHearts(blow);
}

void GrulokMapScreen::onShown() {
  if (_blow != Blow::NONE) UiKit::tweens().after(LOOK, *this, [this] { strike(); });
  GrulokV2View& view = _boss.view();
  if (!view.firstTimeEnterMap()) return;
  Sounds::playVO(Sounds::VOICE_GRULOK_MAP_INTRO);
  view.setFirstTimeEnterMap(false);
}

bool GrulokMapScreen::goBack() {
  _boss.leaveMap();
  return true;
}

// On a later turn: this screen is still being built. A level that is offered has gone with him.
void GrulokMapScreen::leave() {
  UiKit::instance().engine.timers.after(0, *this, [this] {
    UiKit::instance().bus.dispatchEventWith(NotificationType::CLOSE_POPUPS);
    _boss.leaveMap();
  });
}

}  // namespace match
