/*
 * Fits the social library's calls to `WebFacebook`, which knows one callback where the library has
 * two. Permissions are asked for by a login, while requests, feeds and shares open dialogs.
 * `openDialog` picks success or failure itself by the answer's `error_code`; the permission and
 * share calls leave that choice to `sorted`.
 */
#include "features/web/WebFacebookOverlayLibrary.h"

#include "config/GameConfig.h"

namespace match {

using rt::Value;

// Publishing and reading are asked for in the same way here.
void WebFacebookOverlayLibrary::requestNewPublishPermissions(const Texts& permissions, Answer success,
                                                             Answer failure) {
  requestNewReadPermissions(permissions, std::move(success), std::move(failure));
}

void WebFacebookOverlayLibrary::requestNewReadPermissions(const Texts& permissions, Answer success,
                                                          Answer failure) {
  // With the prompt switched off nothing is asked, and neither callback is run.
  if (GameConfig::DISABLE_PERMISSION_PROMPT) return;
  _facebook->requestNewPermissions(permissions, sorted(std::move(success), std::move(failure)));
}

void WebFacebookOverlayLibrary::openDialog(std::string_view method, Value parameters, Answer success,
                                           Answer failure) {
  // The dialog is chosen by this entry, so a "method" that the caller has put in is overwritten.
  parameters.set("method", method);
  _facebook->ui(parameters,
                [success = std::move(success), failure = std::move(failure)](const Value& answer) {
                  // Failure hears only the `error` part, success the whole answer.
                  answer["error_code"] ? run(failure, answer["error"]) : run(success, answer);
                });
}

void WebFacebookOverlayLibrary::sendRequest(Value parameters, Answer success, Answer failure) {
  openDialog("apprequests", std::move(parameters), std::move(success), std::move(failure));
}

void WebFacebookOverlayLibrary::publishFeed(Value parameters, Answer success, Answer failure) {
  openDialog("feed", std::move(parameters), std::move(success), std::move(failure));
}

// The caller's parameters go in whole as the action's properties. The name of the preview property
// is repeated beside them, as the dialog takes it at the top level.
void WebFacebookOverlayLibrary::shareAction(std::string_view action, Value parameters, Answer success,
                                            Answer failure) {
  _facebook->ui(Value::object({{"method", "share_open_graph"},
                               {"action_type", action},
                               {"action_properties", parameters},
                               {"previewPropertyName", parameters["previewPropertyName"]}}),
                sorted(std::move(success), std::move(failure)));
}

}  // namespace match
