#include "features/web/WebFacebookOverlayLibrary.h"

#include "config/GameConfig.h"
#include "runtime/core/Log.h"

namespace match {
namespace {

using rt::Value;
using Answer = ISocialLibrary::Answer;

void run(const Answer& callback, const Value& value) {
  if (callback) callback(value);
}

Answer sorted(Answer success, Answer failure) {
  return [success = std::move(success), failure = std::move(failure)](const Value& answer) {
    if (answer.isBoolean()) return run(answer ? success : failure, answer);
    if (answer.has("error")) return run(failure, answer["error"]);
    run(success, answer.has("data") ? answer["data"] : answer);
  };
}

std::string joined(const ISocialLibrary::Texts& texts) {
  std::string all;
  for (const std::string& text : texts) all += (all.empty() ? "" : ",") + text;
  return all;
}

Value friendsQuery(const char* fields) {
  return Value::object({{"fields", fields}, {"limit", GameConfig::MAX_FRIENDS_PULLED}});
}

}  // namespace

void WebFacebookOverlayLibrary::requestNewPublishPermissions(const Texts& permissions, Answer success,
                                                             Answer failure) {
  requestNewReadPermissions(permissions, std::move(success), std::move(failure));
}

void WebFacebookOverlayLibrary::requestNewReadPermissions(const Texts& permissions, Answer success,
                                                          Answer failure) {
  if (GameConfig::DISABLE_PERMISSION_PROMPT) return;
  _facebook->requestNewPermissions(permissions, sorted(std::move(success), std::move(failure)));
}

void WebFacebookOverlayLibrary::getRequests(Answer success, Answer failure) {
  _facebook->api("me/apprequests", sorted(std::move(success), std::move(failure)));
}

void WebFacebookOverlayLibrary::getRequest(std::string_view id, Answer success, Answer failure) {
  _facebook->api(rt::join('/', id), sorted(std::move(success), std::move(failure)));
}

void WebFacebookOverlayLibrary::deleteRequest(std::string_view id, Answer success, Answer failure) {
  _facebook->api(rt::join('/', id), sorted(std::move(success), std::move(failure)),
                 Value::object({{"method", "delete"}}), "DELETE");
}

void WebFacebookOverlayLibrary::deleteRequests(const Texts& ids) {
  for (const std::string& id : ids) deleteRequest(id, {}, {});
}

void WebFacebookOverlayLibrary::getUser(const Texts& fields, Answer success, Answer failure) {
  _facebook->api("me", sorted(std::move(success), std::move(failure)),
                 Value::object({{"fields", joined(fields)}}));
}

void WebFacebookOverlayLibrary::getPermissions(Answer success, Answer failure) {
  _facebook->api("me/permissions", sorted(std::move(success), std::move(failure)));
}

void WebFacebookOverlayLibrary::getFriends(Answer success, Answer failure) {
  _facebook->api("/me/friends", sorted(std::move(success), std::move(failure)),
                 friendsQuery("name,installed,picture.type(small)"));
}

void WebFacebookOverlayLibrary::getInvitableFriends(Answer success, Answer failure) {
  _facebook->api("/me/invitable_friends", sorted(std::move(success), std::move(failure)),
                 friendsQuery("name,picture.type(small)"));
}

void WebFacebookOverlayLibrary::openDialog(std::string_view method, Value parameters, Answer success,
                                           Answer failure) {
  parameters.set("method", method);
  _facebook->ui(parameters,
                [success = std::move(success), failure = std::move(failure)](const Value& answer) {
                  answer["error_code"] ? run(failure, answer["error"]) : run(success, answer);
                });
}

void WebFacebookOverlayLibrary::sendRequest(Value parameters, Answer success, Answer failure) {
  openDialog("apprequests", std::move(parameters), std::move(success), std::move(failure));
}

void WebFacebookOverlayLibrary::publishFeed(Value parameters, Answer success, Answer failure) {
  openDialog("feed", std::move(parameters), std::move(success), std::move(failure));
}

void WebFacebookOverlayLibrary::shareAction(std::string_view action, Value parameters, Answer success,
                                            Answer failure) {
  _facebook->ui(Value::object({{"method", "share_open_graph"},
                               {"action_type", action},
                               {"action_properties", parameters},
                               {"previewPropertyName", parameters["previewPropertyName"]}}),
                sorted(std::move(success), std::move(failure)));
}

}  // namespace match
