#include "features/panel/SocialPanelTab.h"

#include "config/TextManager.h"
#include "features/panel/SocialPanel.h"
#include "features/panel/SocialPanelButton.h"

namespace match {

const rt::Class& SocialPanelTab::type() {
  static const rt::Class& type =
      rt::Class::define<SocialPanelTab>("match.SocialPanelTab", BaseUiElement::type());
  return type;
}
RT_CLASS(SocialPanelTab)

SocialPanelTab::SocialPanelTab(std::string nameKey, std::string layoutName)
    : _nameKey(std::move(nameKey)), _tabLayout(std::move(layoutName)) {}

SocialPanelTab::~SocialPanelTab() = default;

void SocialPanelTab::onCreated() {
  BaseUiElement::onCreated();
  buildLayout(_tabLayout);
}

std::string SocialPanelTab::tabName() const {
  return TextManager().getText(_nameKey);
}

void SocialPanelTab::addSelfToLayout(rt::Container& mainLayout) {
  setPosition(DEFAULT_TAB_X, DEFAULT_TAB_Y);
  mainLayout.addChild(this);
}

void SocialPanelTab::setOpen(bool open) {
  _isOpen = open;
  setVisible(open);
  // While the panel slides out it is still seen, but no longer there for a finger.
  setTouchable(open);
}

void SocialPanelTab::closeSocialPanel(std::function<void()> closeCallback) {
  if (_socialPanel) _socialPanel->close(std::move(closeCallback));
}

SocialPanelButton* SocialPanelTab::tabButton() const {
  return _tabButton.get();
}

SocialPanel* SocialPanelTab::socialPanel() const {
  return _socialPanel.get();
}

void SocialPanelTab::setTabButton(SocialPanelButton* button) {
  _tabButton = button;
}

void SocialPanelTab::setSocialPanel(SocialPanel* panel) {
  _socialPanel = panel;
}

double SocialPanelTab::roomHeight() const {
  return _socialPanel ? _socialPanel->roomHeight(y()) : 0;
}

}  // namespace match
