#pragma once

#include <vector>

#include "features/panel/BoostInventory.h"
#include "features/panel/SocialPanelTab.h"
#include "runtime/controls/ScrollContainer.h"

namespace match {

// Up to three boosters side by side.
class SocialPanelInventoryRow : public BaseUiElement {
 public:
  using Boosters = std::vector<rt::Ref<AbstractStoreObject>>;
  explicit SocialPanelInventoryRow(Boosters boosters);
  static const rt::Class& type();
  const rt::Class& classInfo() const override { return type(); }

  void refreshRow();

 protected:
  void onCreated() override;

 private:
  const Boosters _boosters;
  std::vector<rt::Ref<BoostInventory>> _places;
  rt::Ref<rt::Container> _containers;
};

// The player's bag: every booster that there is, with how many the player has. Its button shines until the
// panel was opened for the first time.
class SocialPanelInventoryTab : public SocialPanelTab {
 public:
  using SocialPanelTab::SocialPanelTab;
  static const rt::Class& type();
  const rt::Class& classInfo() const override { return type(); }

  void addSelfToLayout(rt::Container& mainLayout) override;
  void initContents();
  void clear();
  void setTabButton(SocialPanelButton* button) override;
  void setOpen(bool open) override;

 private:
  void onInventoryChange(rt::Event& event);

  rt::ScrollContainer* _scrollContainer = nullptr;
  std::vector<rt::Ref<SocialPanelInventoryRow>> _rows;
};

}  // namespace match
