#pragma once

#include <string>

#include "features/social/FriendsPopup.h"
#include "runtime/stage/Image.h"

namespace match {

// Invites the player to join their friends, and tells afterwards what that has brought.
class ConnectToFacebookPopup : public FriendsPopup {
 public:
  // Invitations; the confirmations are the states of the SocialManager.
  static constexpr std::string_view CONNECT = "connect", CONNECT_REWARD = "connect_reward",
                                    RECONNECT_REWARD = "reconnect_reward";

  // With `showLevelPopup` the way leads on to the next level, where there is no map to come back to.
  explicit ConnectToFacebookPopup(std::string type = std::string(CONNECT), bool showLevelPopup = false,
                                  const char* layout = "ConnectToFacebookLayout");
  static const rt::Class& type();
  const rt::Class& classInfo() const override { return type(); }
  // "connect" invites; "reward" confirms a login that the player hasn't seen the end of yet.
  static bool popupFlowShow(const rt::Value& popupData);

 protected:
  void init(bool refresh = false) override;
  void onExitCallback() override;

 private:
  static bool confirm();
  bool isConfirmation() const;
  void showReconnectReward();
  void showCoins(const rt::Value& reward);
  void onBlue();

  const std::string _type;
  const bool _showLevelPopup;
  const char* const _ownLayout;
  rt::Ref<rt::Image> _fbImage, _itemImage;
  rt::Ref<rt::DisplayObject> _facebook_badge;
  rt::Ref<rt::TextField> _itemDesc, _title, _connectFB_body, _connectFB_warning, _connectFB_reward,
      _connectButtonText, _okButtonText;
  rt::Ref<rt::Button> _connectButton;
};

}  // namespace match
