#pragma once

#include "assets/Layout.h"
#include "runtime/controls/Button.h"
#include "runtime/stage/Container.h"

namespace match {

class BadgeLayoutGroup;
class SettingsMenu;

// What stands at the edges of the map, above its counters: the column of badges on the left, and the settings
// in their corner.
class MapBadges : public rt::Container {
 public:
  // Of the maps, where the places are.
  static constexpr std::string_view MAP_LAYOUT = "MapHUDLayout";

  MapBadges();
  ~MapBadges() override;
  static const rt::Class& type();
  const rt::Class& classInfo() const override { return type(); }

  // Puts a column where a map's layout has it.
  static void place(BadgeLayoutGroup& column, const Layout& mapLayout);
  // Puts everything where the map's layout has it, in "badge_layout_group" and "generic_settings"; again
  // whenever the stage has got another size. The badges stay.
  void build(const Layout& mapLayout, bool addSettingsButton = true);
  BadgeLayoutGroup& badgesLayoutGroup() const { return *_badgesLayoutGroup; }
  // Opens the menu around the settings button, or closes it.
  void onSettings();

 protected:
  void onDispose() override;

 private:
  void createSettingsButton(const Layout& mapLayout);
  void createMapButton();

  const rt::Ref<BadgeLayoutGroup> _badgesLayoutGroup;
  rt::Ref<rt::Button> _settingsButton, _mapButton;
  rt::Ref<SettingsMenu> _settingsMenu;
  bool _areBadgesMade = false;
};

}  // namespace match
