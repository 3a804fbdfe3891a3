#pragma once

#include <vector>

#include "features/panel/SocialPanelTab.h"
#include "runtime/controls/Button.h"
#include "runtime/controls/ScrollContainer.h"
#include "runtime/text/TextField.h"

namespace match {

// The settings as a page of the side panel: switches, the way to help, and what becomes of one's data. What a
// player has no use for, such as a page without an address, isn't there, and the rest moves up.
class SocialPanelSettingsTab : public SocialPanelTab {
 public:
  static constexpr double TAB_X = 175;

  using SocialPanelTab::SocialPanelTab;
  static const rt::Class& type();
  const rt::Class& classInfo() const override { return type(); }

  void addSelfToLayout(rt::Container& mainLayout) override;
  // Whether the player is connected to friends may have changed.
  void updateFBButton();
  void updateSocialIdLabel();

 private:
  void listen();
  void showTypes();
  void showAll();
  void onType(size_t type);
  void showIdentity();
  void chooseControls();
  void fitPicture();
  void leaveOut(rt::DisplayObject& object, bool isOut);
  void showSwitches();
  void onMusic();
  void onSound();
  void onSupport();
  void onConnect();
  void onSelectAll();
  void onDataRequest();

  rt::Ref<rt::ScrollContainer> _rows;
  rt::Ref<rt::Button> _music, _sound, _helpButton, _selectAllButton, _connect, _support, _ccpa, _GDPRRequest,
      _deleteAccount, _privacyText, _termText;
  rt::Ref<rt::Container> _notifications, _id_facebook;
  rt::Ref<rt::TextField> _client_id_text, _settings_version_text;
  // They live on, so that nobody has to ask whether they are there.
  std::vector<rt::Ref<rt::DisplayObject>> _leftOut;
  // Of each kind of message, as long as the page is there.
  std::vector<bool> _types;
  bool _isConnecting = false;
};

}  // namespace match
