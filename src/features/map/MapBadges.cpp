#include "features/map/MapBadges.h"

#include "app/device/PlatformUtil.h"
#include "app/display/DisplayUtils.h"
#include "config/ModelManager.h"
#include "features/map/BadgeLayoutGroup.h"
#include "features/settings/SettingsMenu.h"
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

void MapBadges::build(const Layout& mapLayout, bool addSettingsButton) {
  if (_settingsButton) std::exchange(_settingsButton, nullptr)->removeFromParent(true);
  const bool areInPanel = ModelManager::instance().data(ModelManager::SETTINGS_CONFIG)["enabled"].boolean();
  if (addSettingsButton && !areInPanel) createSettingsButton(mapLayout);

  BadgeLayoutGroup& column = *_badgesLayoutGroup;
  if (const SubObject* place = mapLayout.getChildByName("badge_layout_group")) {
    LayoutUtils::setAssetProperties(column, *place, &mapLayout);
    DisplayUtils::resetPivot(column);
  }
  column.setY(column.y() + NotchUtil::Y_OFFSET() / LayoutUtils::contentScaleFactor());
  column.lockCurrentPosition();
}

void MapBadges::createSettingsButton(const Layout& mapLayout) {
  _settingsButton = LayoutUtils::initAsset<rt::Button>("generic_settings", &mapLayout, *this);
  if (!_settingsButton) return;
  // The bar at the foot of those long screens covers the corner.
  if (DeviceInfo::androidDominateVersion() == "8" && DeviceInfo::screenRatio() > DeviceInfo::WIDE_RATIO)
    _settingsButton->setY(_settingsButton->y() - 60);
  // The menu shows a copy of it while it's open.
  _settingsButton->setScaleWhenDown(1);
  if (_settingsMenu) return _settingsMenu->setSettingsButton(_settingsButton.get());
  _settingsMenu = rt::make<SettingsMenu>(SettingsMenu::Corner::bottomRight, _settingsButton.get());
}

void MapBadges::onSettings() {
  _settingsMenu->togglePopUp();
}

void MapBadges::onDispose() {
  if (_settingsMenu) _settingsMenu->dispose();
  rt::Container::onDispose();
}

}  // namespace match
