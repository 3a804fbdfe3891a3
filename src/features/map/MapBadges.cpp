#include "features/map/MapBadges.h"

#include "app/device/PlatformUtil.h"
#include "app/display/DisplayUtils.h"
#include "config/GameConfig.h"
#include "features/Singleton.h"
#include "features/events/LiveFeatures.h"
#include "features/map/BadgeLayoutGroup.h"
#include "features/panel/MapScrollerPopup.h"
#include "features/panel/MapSocialPanel.h"
#include "features/screens/SystemBar.h"
#include "features/settings/SettingsMenu.h"
#include "runtime/core/Failure.h"
#include "ui/layout/LayoutUtils.h"

namespace match {

MapBadges::MapBadges() : _badgesLayoutGroup(rt::make<BadgeLayoutGroup>()) {
  addChild(_badgesLayoutGroup);
}

MapBadges::~MapBadges() = default;

const rt::Class& MapBadges::type() {
  static const rt::Class& type = rt::Class::define<MapBadges>("match.MapBadges", rt::Container::type())
                                     .handler<&MapBadges::onSettings>("onSettings");
  return type;
}
RT_CLASS(MapBadges)

void MapBadges::place(BadgeLayoutGroup& column, const Layout& mapLayout) {
  if (const SubObject* place = mapLayout.getChildByName("badge_layout_group")) {
    LayoutUtils::setAssetProperties(column, *place, &mapLayout);
    DisplayUtils::resetPivot(column);
  }
  column.setY(column.y() + NotchUtil::Y_OFFSET() / LayoutUtils::contentScaleFactor());
  column.lockCurrentPosition();
  // The stage may have another height now.
  column.invalidate("size");
}

void MapBadges::build(const Layout& mapLayout, bool addSettingsButton) {
  if (_settingsButton) std::exchange(_settingsButton, nullptr)->removeFromParent(true);
  if (addSettingsButton && !MapSocialPanel::hasSettings()) createSettingsButton(mapLayout);
  createMapButton();

  BadgeLayoutGroup& column = *_badgesLayoutGroup;
  place(column, mapLayout);
  if (std::exchange(_areBadgesMade, true)) return;
  for (LiveFeature* feature : Singleton::instance().features().all())
    rt::Failure::guard("a badge of the map", [&] { feature->addBadge(column); });
}

void MapBadges::createSettingsButton(const Layout& mapLayout) {
  _settingsButton = LayoutUtils::initAsset<rt::Button>("generic_settings", &mapLayout, *this);
  if (!_settingsButton) return;
  _settingsButton->setY(_settingsButton->y() - systemBarHeight());
  // Its corner is round, and has a home bar.
  if (NotchUtil::isNotchedDevice()) {
    constexpr double INWARDS = 10;
    _settingsButton->setScale(1.3 * _settingsButton->scaleX());
    _settingsButton->setPosition(_settingsButton->x() - INWARDS, _settingsButton->y() - INWARDS);
  }
  // The menu shows a copy of it while it's open.
  _settingsButton->setScaleWhenDown(1);
  if (_settingsMenu) return _settingsMenu->setSettingsButton(_settingsButton.get());
  _settingsMenu = rt::make<SettingsMenu>(SettingsMenu::Corner::bottomRight, _settingsButton.get());
}

// Leads to the quick map, which is a tab where there is a side panel.
void MapBadges::createMapButton() {
  constexpr double FROM_EDGE = 1.16, DOWN = 0.09;
  if (_mapButton) std::exchange(_mapButton, nullptr)->removeFromParent(true);
  if (!GameConfig::QUICK_TRAVEL_MAP_ENABLED || GameConfig::SOCIAL_PANEL_ENABLED) return;
  _mapButton = rt::make<rt::Button>(UiKit::instance().assets.getTexture("map_button"));
  _mapButton->setName("map_button");
  _mapButton->setPosition(
      LayoutUtils::stageWidth() - FROM_EDGE * _mapButton->width(),
      DOWN * LayoutUtils::stageHeight() + NotchUtil::Y_OFFSET() / LayoutUtils::contentScaleFactor());
  _mapButton->on("triggered", *this, [](rt::Event&) { rt::make<MapScrollerPopup>()->displayPopUp(); });
  addChild(_mapButton);
}

void MapBadges::onSettings() {
  _settingsMenu->togglePopUp();
}

void MapBadges::onDispose() {
  if (_settingsMenu) _settingsMenu->dispose();
  rt::Container::onDispose();
}

}  // namespace match
