#pragma once

#include "features/inbox/InboxView.h"
#include "features/panel/SocialPanelTab.h"

namespace match {

// The inbox as a page of the side panel. The badge on its button says how many messages wait.
class SocialPanelMailTab : public SocialPanelTab {
 public:
  using SocialPanelTab::SocialPanelTab;
  static const rt::Class& type();
  const rt::Class& classInfo() const override { return type(); }

  void addSelfToLayout(rt::Container& mainLayout) override;
  int contentsCount() const override { return _view ? _view->count() : 0; }

 private:
  void showEnd();

  rt::Ref<rt::Container> _mail, _empty;
  rt::Ref<rt::List> _list;
  // The list fades out there.
  rt::Ref<rt::DisplayObject> _shadow;
  rt::Ref<rt::DisplayObject> _mailPicture;
  rt::Ref<rt::Button> _acceptAllButton, _connectButton;
  rt::Ref<InboxView> _view;
};

}  // namespace match
