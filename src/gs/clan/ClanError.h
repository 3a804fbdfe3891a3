/*
 * Turns each entry of ClanErrors.def into an error type of its own, and an error number from the
 * server into a matching object.
 */
#pragma once

#include "gs/async/AsyncOpHelper.h"
#include "gs/core/ClanRules.h"

namespace gs::clan {

struct ClanError : APIError, ClanReason {
  // None for other numbers.
  static AsyncOpHelper::Error mapErrorCode(int code);

 protected:
  using APIError::APIError;
};

#define CLAN_ERROR(code, constant, name, message) \
  struct name : ClanError {                       \
    name() : ClanError(message) {}                \
  };
#include "gs/core/ClanErrors.def"
#undef CLAN_ERROR

// No server says this.
struct CurrentlySyncingError : ClanError {
  CurrentlySyncingError() : ClanError("You cannot perform this action while user is syncing") {}
};

// Reads the same table as the types above, so a new entry gets its type and its case together. Two
// entries with the same number wouldn't compile.
inline AsyncOpHelper::Error ClanError::mapErrorCode(int code) {
  switch (code) {
#define CLAN_ERROR(code, constant, name, message) \
  case code:                                      \
    return std::make_shared<name>();
#include "gs/core/ClanErrors.def"
#undef CLAN_ERROR
    default:
      return nullptr;
  }
}

}  // namespace gs::clan
