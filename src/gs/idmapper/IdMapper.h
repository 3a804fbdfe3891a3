#pragma once

#include "gs/async/AsyncOpHelper.h"

namespace gs {

// Why an id can't be mapped, in the server's own words.
namespace idmapper {
struct GameIdMismatchError : APIError {
  using APIError::APIError;
};
struct IdentifierDoesNotExistError : APIError {
  using APIError::APIError;
};
struct NetworkPropertyNotFoundError : APIError {
  using APIError::APIError;
};
struct NetworkNotFoundError : APIError {
  using APIError::APIError;
};
struct UserNotSociallyConnectedError : APIError {
  UserNotSociallyConnectedError() : APIError("User must be socially connected") {}
};
}  // namespace idmapper

// Which identities stand behind social ids. The callbacks hear once, on a later turn. All but `getIdentities`
// is for players who are connected to their friends.
class IdMapper : public rt::Object {
 public:
  static constexpr std::string_view KEY = "com.orvo.gs.idmapper.IdMapper";
  using Success = AsyncOpHelper::Success;
  using Failure = AsyncOpHelper::Failure;

  // The player's own.
  virtual void getIdentity(Success success, Failure failure) = 0;
  // By the ids that were asked for.
  virtual void getIdentities(const std::vector<std::string>& ids, Success success, Failure failure) = 0;
  // Leads from the player's social id to another id.
  virtual void addMapping(std::string_view id, Success success, Failure failure) = 0;
  virtual void deleteMapping(std::string_view id, Success success, Failure failure) = 0;
};

}  // namespace gs
