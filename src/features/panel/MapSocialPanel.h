#pragma once

#include "features/panel/SocialPanel.h"
#include "runtime/stage/Quad.h"

namespace match {

class BadgeLayoutGroup;

// The side panel as the map has it: which tabs there are now, and the dark over the map while one is open. A
// tap into the dark closes it.
class MapSocialPanel : public rt::Container {
 public:
  // The badges make way while it's open.
  explicit MapSocialPanel(BadgeLayoutGroup& badges);
  ~MapSocialPanel() override;

  // Whether the settings are a tab, so that the map needs no button for them.
  static bool hasSettings();

  // Anew whenever the stage has got another size, and when other tabs are due ("updateSocialPanel"). What was
  // open stays so.
  void createSocialPanel();
  // None where the game has no panel.
  SocialPanel* socialPanel() const { return _socialPanel.get(); }
  // False when there was nothing to close.
  bool close();

 protected:
  void onCreated() override;

 private:
  void addTabs();
  void addSocialPanelOverlay();
  void removeSocialPanelOverlay();
  void onSPOverlayTouch(rt::Event& event);

  const rt::Weak<BadgeLayoutGroup> _badges;
  const rt::Ref<rt::Quad> _socialPanelOverlay = rt::make<rt::Quad>(1, 1, 0x000000);
  rt::Ref<SocialPanel> _socialPanel;
};

}  // namespace match
