#pragma once

#include "gs/id/DisplayManager.h"

namespace gs {

#define IDENTITY_ERROR(code, name, message) \
  struct name : APIError {                  \
    name() : APIError(message) {}           \
  };
#include "gs/id/IdentityErrors.def"
#undef IDENTITY_ERROR

// The player's accounts, each a mail address that was proved with a code sent there. One of them can be
// active. Each change that arrives is a "qnIdAccountsChanged". Addresses are known in lower case, whatever
// their capitals. The callbacks hear once, on a later turn. The player's display is the DisplayManager's.
class IdentityManager : public DisplayManager {
 public:
  static constexpr std::string_view KEY = "com.orvo.gs.id.IdentityManager";
  static constexpr std::string_view ACCOUNTS_CHANGED = "qnIdAccountsChanged";

  // Not supported: throws.
  virtual void getFriends(Success success, Failure failure) = 0;

  // By address: the account's own id, and what the server says of it.
  virtual rt::Value accountMappings() const = 0;
  virtual rt::Value authorizedAccounts() const = 0;
  virtual rt::Value pendingAccounts() const = 0;
  virtual bool hasActive() const = 0;
  // Its address; null when there is none.
  virtual rt::Value activeId() const = 0;
  // The publisher's games, those in which the active account plays and the others.
  virtual rt::Value activeGames() const = 0;
  virtual rt::Value moreGames() const = 0;

  virtual void sync(Success success, Failure failure) = 0;
  virtual void getAccountInfo(std::string_view email, Success success, Failure failure) = 0;
  virtual void sendAuthCode(std::string_view email, Success success, Failure failure) = 0;
  virtual void authorize(std::string_view email, std::string_view code, bool addToList, bool login,
                         bool forgetOnLogout, Success success, Failure failure) = 0;
  virtual void login(std::string_view email, bool forgetOnLogout, Success success, Failure failure) = 0;
  virtual void updateForgetOnLogout(bool forgetOnLogout, Success success, Failure failure) = 0;
  virtual void logout(bool forget, Success success, Failure failure) = 0;
  virtual void forget(std::string_view email, Success success, Failure failure) = 0;
};

}  // namespace gs
