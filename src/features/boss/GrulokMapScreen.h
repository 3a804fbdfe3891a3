#pragma once

#include "features/boss/GrulokV2Context.h"
#include "features/map/SideMapScreen.h"

namespace match {

class GrulokBossLayout;

// The boss's own map: five levels that lead to his ring, and above it the hearts of both sides. Its badge
// leads back, and so does the back key.
class GrulokMapScreen final : public SideMapScreen {
 public:
  GrulokMapScreen() : SideMapScreen(MapElement::GRULOK_EVENT) {}
  static const rt::Class& type();
  const rt::Class& classInfo() const override { return type(); }
  bool goBack() override;

 protected:
  void onCreated() override;
  int event() const override { return _boss.enabled() ? _boss.eventStartServerTime() : 0; }
  int level() const override { return _boss.stateMachine().phaseTwo.currentLevel(); }
  void addBadge(BadgeLayoutGroup& column) override;
  void onLaidOut(const MapElement& land) override;
  void onShown() override;
  void leave() override;
  Scenes getLoadingScenes() const override;

 private:
  using Blow = GrulokV2View::Blow;
  // Whose last one breaks just now.
  void showHearts(Blow broken = Blow::NONE);
  void strike();

  GrulokV2Context& _boss = *GrulokV2Context::current();
  // What the player is still to see.
  Blow _blow = _boss.view().takeBlow();
  rt::Ref<rt::Container> _hearts;
  rt::Ref<GrulokBossLayout> _grulokBoss;
};

}  // namespace match
