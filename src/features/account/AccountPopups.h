#pragma once

#include "features/account/AccountDeleter.h"

namespace match {

class Singleton;

// What players see of the deletion of their account.
struct AccountPopups {
  // One that tells them by popups.
  static rt::Ref<AccountDeleter> makeDeleter(Singleton& singleton);
};

}  // namespace match
