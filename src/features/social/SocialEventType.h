#pragma once

#include <string_view>

namespace match {

// What the SocialManager tells of the player's session with their friends' network.
struct SocialEventType {
  using Name = std::string_view;
  static constexpr Name LOGIN = "socialLogin", LOGOUT = "socialLogout";
  // The player's state is that of their account.
  static constexpr Name READY = "socialReady";
  static constexpr Name LOGIN_CANCELED = "socialLoginCanceled", LOGIN_FAILED = "socialLoginFailed",
                        LOGIN_LOST = "socialLoginLost";
  static constexpr Name INIT_SUCCESS = "initSuccess", INIT_FAILED = "initFailed";
};

}  // namespace match
