#pragma once

#include <vector>

#include "features/costumes/SocialPanelCostumeRow.h"
#include "features/panel/SocialPanelTab.h"
#include "runtime/controls/Button.h"
#include "runtime/controls/ScrollContainer.h"

namespace match {

class Costume;
class CostumeManager;

// The wardrobe, a page a costume: what the player has of it, what it does and what that takes. Here it's put
// on. Before the level for costumes it says when they come.
class SocialPanelCostumesTab final : public SocialPanelTab {
 public:
  using SocialPanelTab::SocialPanelTab;
  static const rt::Class& type();
  const rt::Class& classInfo() const override { return type(); }

  void addSelfToLayout(rt::Container& mainLayout) override;
  void setTabButton(SocialPanelButton* button) override;
  void setOpen(bool open) override;

 private:
  CostumeManager& costumes() const;
  Costume* shown() const;
  void scrollToIndex(int index, double seconds);
  void scrollTo(const Costume* costume);
  void teach();
  void updatePanelState();
  void updateGlow();
  void showEnergy(const Costume& costume);
  void showCharges(const Costume& costume);
  void onSelect();
  void onCharge();
  void highlight(bool withEnergy);

  std::vector<rt::Ref<SocialPanelCostumeRow>> _rows;
  int _index = 0;
  double _initialBarWidth = 0;

  rt::Ref<rt::Container> _costumeOn, _costumeOff, _progressBar, _rarity, _energy, _buttonCharge;
  rt::Ref<rt::DisplayObject> _bar, _energyIconEnabled;
  rt::Ref<rt::TextField> _chargesText, _costumeName, _costumeDescription, _plusEnergyEnabledAmount,
      _plusEnergyDisabledAmount;
  rt::Ref<rt::ScrollContainer> _scrollContainer;
  rt::Ref<rt::Button> _buttonLeft, _buttonRight, _buttonSelect, _costumeHelp, _fullNoEnergyGreenButton;
};

}  // namespace match
