#include "features/social/GraphSocialLibrary.h"

#include "config/GameConfig.h"
#include "runtime/core/Log.h"

namespace match {

using rt::Value;

ISocialLibrary::Answer GraphSocialLibrary::sorted(Answer success, Answer failure) {
  return [success = std::move(success), failure = std::move(failure)](const Value& answer) {
    if (answer.isBoolean()) return run(answer ? success : failure, answer);
    if (answer.has("error")) return run(failure, answer["error"]);
    run(success, answer.has("data") ? answer["data"] : answer);
  };
}

void GraphSocialLibrary::ask(std::string_view path, Answer success, Answer failure, const Value& parameters,
                             std::string_view method) {
  api(path, sorted(std::move(success), std::move(failure)), parameters, method);
}

void GraphSocialLibrary::askForFriends(std::string_view path, std::string_view fields, Answer success,
                                       Answer failure) {
  ask(path, std::move(success), std::move(failure),
      Value::object({{"fields", fields}, {"limit", GameConfig::MAX_FRIENDS_PULLED}}));
}

void GraphSocialLibrary::getRequests(Answer success, Answer failure) {
  ask("me/apprequests", std::move(success), std::move(failure));
}

void GraphSocialLibrary::getRequest(std::string_view id, Answer success, Answer failure) {
  ask(rt::join('/', id), std::move(success), std::move(failure));
}

void GraphSocialLibrary::deleteRequest(std::string_view id, Answer success, Answer failure) {
  ask(rt::join('/', id), std::move(success), std::move(failure), Value::object({{"method", "delete"}}),
      _dialect.deletes);
}

void GraphSocialLibrary::deleteRequests(const Texts& ids) {
  for (const std::string& id : ids) deleteRequest(id, {}, {});
}

void GraphSocialLibrary::getUser(const Texts& fields, Answer success, Answer failure) {
  std::string names;
  for (const std::string& each : fields) names += (names.empty() ? "" : ",") + each;
  ask("me", std::move(success), std::move(failure), Value::object({{"fields", names}}));
}

void GraphSocialLibrary::getPermissions(Answer success, Answer failure) {
  ask("me/permissions", std::move(success), std::move(failure));
}

void GraphSocialLibrary::getFriends(Answer success, Answer failure) {
  askForFriends("/me/friends", "name,installed,picture.type(small)", std::move(success), std::move(failure));
}

void GraphSocialLibrary::getInvitableFriends(Answer success, Answer failure) {
  askForFriends("/me/invitable_friends", _dialect.invitableFields, std::move(success), std::move(failure));
}

}  // namespace match
