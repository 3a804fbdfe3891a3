#pragma once

#include "features/panel/MapScrollList.h"
#include "features/panel/SocialPanelTab.h"

namespace match {

// Leads quickly to any episode that is open.
class SocialPanelMapScrollTab : public SocialPanelTab {
 public:
  using SocialPanelTab::SocialPanelTab;
  static const rt::Class& type();
  const rt::Class& classInfo() const override { return type(); }

  void addSelfToLayout(rt::Container& mainLayout) override;
  void setOpen(bool open) override;

 private:
  const rt::Ref<MapScrollList> _list = rt::make<MapScrollList>();
};

}  // namespace match
