#pragma once

#include <functional>
#include <string>

#include "runtime/core/Class.h"
#include "ui/BaseUiElement.h"

namespace match {

class SocialPanel;
class SocialPanelButton;

// A page of the side panel. A subclass has a layout, fills it in `addSelfToLayout`, and is made by the name
// of its class: the table in MapSocialPanel.cpp says when there is one, and RT_CLASS beside
//
//   rt::Class::define<SocialPanelMailTab>("match.SocialPanelMailTab", SocialPanelTab::type())
//       .constructor<std::string, std::string>()
//
// is all that it takes. The panel's paper reaches from x = 134 to 634 of the panel, and so far down from
// where the tab begins as `roomHeight` says: on tablets less than on phones, so what is longer should scroll.
class SocialPanelTab : public BaseUiElement {
 public:
  static constexpr double DEFAULT_TAB_X = 150, DEFAULT_TAB_Y = 140;

  // With the key of its name, which is also the panel's title while it's open.
  SocialPanelTab(std::string nameKey, std::string layoutName);
  ~SocialPanelTab() override;
  static const rt::Class& type();
  const rt::Class& classInfo() const override { return type(); }

  const std::string& nameKey() const { return _nameKey; }
  std::string tabName() const;
  // Comes once, when the tab knows its button and its panel. Subclasses call the base first, set another
  // place if need be, and fill themselves.
  virtual void addSelfToLayout(rt::Container& mainLayout);
  // What waits here for the player, for the badge on the button. Who learns of more later tells the button.
  virtual int contentsCount() const { return 0; }

  bool isOpen() const { return _isOpen; }
  // Only the panel says so.
  virtual void setOpen(bool open);
  // Whatever is open.
  void hide() { setVisible(false); }
  void show() { setVisible(true); }
  // The call comes when the panel has slid out.
  void closeSocialPanel(std::function<void()> closeCallback = {});

  SocialPanelButton* tabButton() const;
  virtual void setTabButton(SocialPanelButton* button);
  SocialPanel* socialPanel() const;
  void setSocialPanel(SocialPanel* panel);
  rt::Container* layoutSprite() const { return _layoutSprite.get(); }

 protected:
  // Builds the layout, whose "_names" go to the fields of the subclass.
  void onCreated() override;
  // From y = 0 of the tab to the lower rim of the panel.
  double roomHeight() const;

 private:
  const std::string _nameKey, _tabLayout;
  bool _isOpen = false;
  rt::Weak<SocialPanelButton> _tabButton;
  rt::Weak<SocialPanel> _socialPanel;
};

}  // namespace match
