#pragma once

#include "features/fiesta/EpicFiestaManager.h"
#include "features/map/SideMapScreen.h"

namespace match {

// The fiesta's own map. Its badge leads back through the doors, and so does the back key.
class EpicFiestaMapScreen final : public SideMapScreen {
 public:
  EpicFiestaMapScreen() : SideMapScreen(MapElement::EPIC_FIESTA_EVENT) {}
  static const rt::Class& type();
  const rt::Class& classInfo() const override { return type(); }
  bool goBack() override;

 protected:
  int event() const override { return _manager.currentEpisode(); }
  int level() const override { return _manager.currentLevel(); }
  int fall() const override { return _manager.fallenFrom(); }
  void endFall() override { _manager.endFall(); }
  void addBadge(BadgeLayoutGroup& column) override;
  void onShown() override { _manager.openDoors(); }
  void leave() override;

 private:
  EpicFiestaManager& _manager = *EpicFiestaManager::current();
};

}  // namespace match
