#include "features/social/MockSocialLibrary.h"

#include <algorithm>

#include "app/StringUtil.h"
#include "config/GameConfig.h"
#include "gs/GS.h"
#include "runtime/core/Json.h"
#include "runtime/core/Numbers.h"

namespace match {
namespace {

using Answer = ISocialLibrary::Answer;
using Friend = FriendsFile::Friend;

// In seconds.
constexpr double DELAY_TIME = 1.5, READY = 0.5;
constexpr const char* DEFAULT_ERROR_MESSAGE = "Unknown error";

template <class Make>
void answer(const Answer& success, const Answer& failure, Make make) {
  const FriendsFile* file = FriendsFile::current();
  const Answer& callback = file ? success : failure;
  if (callback) callback(file ? rt::Value(make(*file)) : rt::Value(DEFAULT_ERROR_MESSAGE));
}

rt::Value recordOf(const Friend& person) {
  const rt::Value address = rt::Value::object({{"url", person.photoUrl}});
  return rt::Value::object({{"id", person.id},
                            {"name", person.name()},
                            {"first_name", person.firstName},
                            {"last_name", person.lastName},
                            {"installed", person.isInstalled},
                            {"picture", rt::Value::object({{"data", address}})}});
}

rt::Value friendsOf(const FriendsFile& file, bool areInstalled) {
  rt::Value list = rt::Value::list();
  for (const Friend& each : file.friends)
    if (each.id != file.me && each.isInstalled == areInstalled) list.push(recordOf(each));
  return list;
}

rt::Value listOf(const ISocialLibrary::Texts& texts) {
  return rt::Value::List(texts.begin(), texts.end());
}

// The dialog in which the player would choose.
rt::Value chooseFriends(const FriendsFile& file, const rt::Value& excluded) {
  // Phones write the list as text.
  const rt::Value ids = excluded.isText() ? rt::parseJson(excluded.text()) : excluded;
  rt::Value chosen = rt::Value::list();
  for (const Friend& each : file.friends) {
    const bool isExcluded =
        std::ranges::any_of(ids.items(), [&](const rt::Value& id) { return rt::toText(id) == each.id; });
    if (each.id != file.me && !isExcluded) chosen.push(each.id);
  }
  return chosen;
}

}  // namespace

MockSocialLibrary::MockSocialLibrary(SocialSession& session, rt::Timers& timers)
    : _session(session),
      _timers(timers),
      _loginPath(FriendsFile::current() ? FriendsFile::current()->loginOutcome : "Fail") {}

void MockSocialLibrary::init(std::function<void(bool)> ready) {
  _timers.after(READY, *this, [ready = std::move(ready)] {
    if (ready) ready(false);
  });
}

void MockSocialLibrary::login() {
  _timers.after(DELAY_TIME, *this, [this] { endLogin(); });
}

void MockSocialLibrary::endLogin() {
  if (!FriendsFile::current() || _loginPath == "Fail") return _session.onLoginFailed();
  if (_loginPath == "Cancel") return _session.onLoginCanceled();
  _loginPath == "Lost" ? _session.onLoginLost() : _session.onLogin();
}

bool MockSocialLibrary::isSessionValid() {
  const FriendsFile* file = FriendsFile::current();
  if (!file || !gs::GS::isInitialized()) return false;
  return gs::GS::api().socialNetworkId().value_or(file->me) == file->me;
}

void MockSocialLibrary::requestNewPublishPermissions(const Texts& permissions, Answer success,
                                                     Answer failure) {
  answer(success, failure, [&](const FriendsFile&) { return listOf(permissions); });
}

void MockSocialLibrary::requestNewReadPermissions(const Texts& permissions, Answer success, Answer failure) {
  answer(success, failure, [&](const FriendsFile&) { return listOf(permissions); });
}

// They come by the game's own mail.
void MockSocialLibrary::getRequests(Answer success, Answer failure) {
  answer(success, failure, [](const FriendsFile&) { return rt::Value::list(); });
}

void MockSocialLibrary::getRequest(std::string_view id, Answer success, Answer failure) {
  answer(success, failure, [id](const FriendsFile&) { return rt::Value::object({{"id", id}}); });
}

void MockSocialLibrary::deleteRequest(std::string_view /*id*/, Answer success, Answer failure) {
  answer(success, failure, [](const FriendsFile&) { return true; });
}

void MockSocialLibrary::getUser(const Texts& /*fields*/, Answer success, Answer failure) {
  answer(success, failure, [](const FriendsFile& file) { return recordOf(file.player()); });
}

void MockSocialLibrary::getPermissions(Answer success, Answer failure) {
  answer(success, failure, [](const FriendsFile&) {
    const char* status = GameConfig::DESKTOP_FRIENDS_PERMISSION ? "granted" : "declined";
    return rt::Value::list({rt::Value::object({{"permission", "user_friends"}, {"status", status}})});
  });
}

void MockSocialLibrary::getFriends(Answer success, Answer failure) {
  answer(success, failure, [](const FriendsFile& file) { return friendsOf(file, true); });
}

void MockSocialLibrary::getInvitableFriends(Answer success, Answer failure) {
  answer(success, failure, [](const FriendsFile& file) { return friendsOf(file, false); });
}

void MockSocialLibrary::sendRequest(rt::Value parameters, Answer success, Answer failure) {
  answer(success, failure, [&](const FriendsFile& file) {
    rt::Value to = rt::Value::list();
    for (const std::string_view id : StringUtil::split(parameters["to"].text(), ','))
      if (!id.empty()) to.push(id);
    return rt::Value::object({{"to", to.size() > 0 ? to : chooseFriends(file, parameters["exclude_ids"])}});
  });
}

void MockSocialLibrary::publishFeed(rt::Value /*parameters*/, Answer success, Answer failure) {
  answer(success, failure, [](const FriendsFile&) { return rt::Value::object(); });
}

void MockSocialLibrary::shareAction(std::string_view /*action*/, rt::Value /*parameters*/, Answer success,
                                    Answer failure) {
  answer(success, failure, [](const FriendsFile&) { return rt::Value::object(); });
}

}  // namespace match
