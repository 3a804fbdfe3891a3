#include "gs/id/AsyncOpIdentityManager.h"

#include <algorithm>

#include "gs/core/DataUtils.h"
#include "gs/core/GSEvent.h"
#include "gs/di/Service.h"
#include "runtime/core/Text.h"

namespace gs {
namespace {

// Of the network of accounts, before the account's id.
constexpr std::string_view NETWORK = "qn";

AsyncOpHelper::Error identityErrorOf(int code) {
  switch (code) {
#define IDENTITY_ERROR(code, name, message) \
  case code:                                \
    return std::make_shared<name>();
#include "gs/id/IdentityErrors.def"
#undef IDENTITY_ERROR
    default:
      return nullptr;
  }
}

}  // namespace

const rt::Class& AsyncOpIdentityManager::type() {
  static const rt::Class& type =
      service<AsyncOpIdentityManager, AsyncOpManager, DeviceOnlyPersistence, DisplayManager, Configuration,
              StateManager, SystemServices>("com.orvo.gs.id.AsyncOpIdentityManager");
  return type;
}
RT_CLASS(AsyncOpIdentityManager)

AsyncOpIdentityManager::AsyncOpIdentityManager(rt::Ref<AsyncOpManager> manager,
                                               rt::Ref<DeviceOnlyPersistence> persistence,
                                               rt::Ref<DisplayManager> display,
                                               rt::Ref<Configuration> configuration,
                                               rt::Ref<StateManager> state, rt::Ref<SystemServices> system)
    : _manager(std::move(manager)),
      _persistence(std::move(persistence)),
      _display(std::move(display)),
      _configuration(std::move(configuration)),
      _state(std::move(state)),
      _system(std::move(system)) {
  _persistence->registerSource(*this);
}

void AsyncOpIdentityManager::getFriends(Success, Failure) {
  throw std::logic_error("Identities have no friends");
}

// ---- What is known

rt::Value AsyncOpIdentityManager::accountMappings() const {
  rt::Value ids = rt::Value::object();
  for (const auto& [id, address] : _accountMappings.members()) ids.set(address.text(), id);
  return ids;
}

rt::Value AsyncOpIdentityManager::byAddress(const rt::Value& accounts) const {
  rt::Value known = rt::Value::object();
  for (const auto& [id, account] : accounts.members())
    if (_accountMappings.has(id)) known.set(_accountMappings[id].text(), account);
  return known;
}

rt::Value AsyncOpIdentityManager::activeId() const {
  const rt::Value address = hasActive() ? _accountMappings[_activeId.text()] : rt::Value();
  return address.isNone() ? rt::Value(nullptr) : address;
}

rt::Value AsyncOpIdentityManager::games(bool active) const {
  rt::Value games = rt::Value::object();
  const auto& keys = _activeGames.items();
  const rt::Value known = _configuration->data()["__gs"]["id"]["games"];
  for (const auto& [key, game] : known.members())
    if ((std::find(keys.begin(), keys.end(), rt::Value(key)) != keys.end()) == active) games.set(key, game);
  return games;
}

// ---- Questions

rt::Ref<AsyncOpHelper> AsyncOpIdentityManager::helper(Success success, Failure failure) const {
  return rt::make<NumberedOpHelper<identityErrorOf>>(_manager, std::move(success), std::move(failure),
                                                     _system);
}

void AsyncOpIdentityManager::ask(AsyncOpHelper& helper, std::string_view operation,
                                 const rt::Value& parameters) {
  helper.asyncOp(operation, parameters,
                 [self = rt::Weak<AsyncOpIdentityManager>(this)](const rt::Value& answer) {
                   if (self) self->setInfo(answer);
                   return rt::Value::object();
                 });
}

void AsyncOpIdentityManager::sync(Success success, Failure failure) {
  helper(std::move(success), std::move(failure))
      ->asyncOp("id.sync", rt::Value::object(),
                [self = rt::Weak<AsyncOpIdentityManager>(this)](const rt::Value& answer) {
                  if (!self) return answer;
                  self->setInfo(answer);
                  return rt::Value::object({{"hasActive", self->hasActive()},
                                            {"activeId", self->activeId()},
                                            {"authorizedAccounts", self->authorizedAccounts()},
                                            {"pendingAccounts", self->pendingAccounts()},
                                            {"activeGames", self->activeGames()},
                                            {"moreGames", self->moreGames()}});
                });
}

void AsyncOpIdentityManager::getAccountInfo(std::string_view email, Success success, Failure failure) {
  helper(std::move(success), std::move(failure))
      ->asyncOp("id.info", rt::Value::object({{"e", rt::lowerCase(email)}}));
}

void AsyncOpIdentityManager::sendAuthCode(std::string_view email, Success success, Failure failure) {
  const auto answer = helper(std::move(success), std::move(failure));
  const std::string address = rt::lowerCase(email);
  if (authorizedAccounts().has(address))
    return answer->callFailure(std::make_shared<AlreadyAuthorizedError>());
  ask(*answer, "id.sendAuthCode", rt::Value::object({{"e", address}}));
}

void AsyncOpIdentityManager::authorize(std::string_view email, std::string_view code, bool addToList,
                                       bool login, bool forgetOnLogout, Success success, Failure failure) {
  const auto answer = helper(std::move(success), std::move(failure));
  const std::string address = rt::lowerCase(email);
  if (authorizedAccounts().has(address))
    return answer->callFailure(std::make_shared<AlreadyAuthorizedError>());
  if (!pendingAccounts().has(address)) return answer->callFailure(std::make_shared<NotPendingError>());
  const rt::Value parameters =
      rt::Value::object({{"e", address}, {"c", code}, {"a", addToList}, {"l", login}, {"f", forgetOnLogout}});
  const auto send = [this, answer, parameters] { ask(*answer, "id.authorize", parameters); };
  login ? afterDisconnect(send) : send();
}

void AsyncOpIdentityManager::login(std::string_view email, bool forgetOnLogout, Success success,
                                   Failure failure) {
  const std::string address = rt::lowerCase(email);
  const bool isKnown = authorizedAccounts().has(address);
  if (isKnown && isActive(address))
    return updateForgetOnLogout(forgetOnLogout, std::move(success), std::move(failure));
  const auto answer = helper(std::move(success), std::move(failure));
  if (!isKnown) return answer->callFailure(std::make_shared<NotAuthorizedError>());
  afterDisconnect([this, answer, parameters = rt::Value::object({{"e", address}, {"f", forgetOnLogout}})] {
    ask(*answer, "id.login", parameters);
  });
}

void AsyncOpIdentityManager::updateForgetOnLogout(bool forgetOnLogout, Success success, Failure failure) {
  const auto answer = helper(std::move(success), std::move(failure));
  if (!hasActive()) return answer->callFailure(std::make_shared<NoActiveAccountError>());
  ask(*answer, "id.updateLogout", rt::Value::object({{"f", forgetOnLogout}}));
}

void AsyncOpIdentityManager::logout(bool forget, Success success, Failure failure) {
  const auto answer = helper(std::move(success), std::move(failure));
  if (hasActive()) return ask(*answer, "id.logout", rt::Value::object({{"f", forget}}));
  if (!forget) return answer->callSuccess(rt::Value::object());
  answer->callFailure(std::make_shared<NoActiveAccountError>());
}

void AsyncOpIdentityManager::forget(std::string_view email, Success success, Failure failure) {
  const auto answer = helper(std::move(success), std::move(failure));
  const std::string address = rt::lowerCase(email);
  if (!authorizedAccounts().has(address)) return answer->callFailure(std::make_shared<NotAuthorizedError>());
  if (isActive(address)) return answer->callFailure(std::make_shared<IsActiveError>());
  ask(*answer, "id.forget", rt::Value::object({{"e", address}}));
}

// Nobody can be two players at once.
void AsyncOpIdentityManager::afterDisconnect(std::function<void()> call) {
  if (!_state->socialId()) return call();
  _state->once(GSEvent::SOCIAL_DISCONNECT, *this, [call = std::move(call)](rt::Event&) { call(); });
}

// ---- Answers

void AsyncOpIdentityManager::setInfo(const rt::Value& answer) {
  followActive(answer["a"]);
  _activeId = answer["a"].isNone() ? rt::Value(nullptr) : answer["a"];
  _authorizedAccounts = DataUtils::objectOr(answer["aa"]);
  _pendingAccounts = DataUtils::objectOr(answer["pa"]);
  _activeGames = answer["ag"].isList() ? answer["ag"] : rt::Value::list();
  if (answer["id"] && answer["eid"]) _accountMappings.set(answer["id"].text(), answer["eid"]);
  _persistence->persist(*this);
  dispatchEventWith(ACCOUNTS_CHANGED);
}

// The player's state goes with the account.
void AsyncOpIdentityManager::followActive(const rt::Value& active) {
  const StateManager::Text current = _state->socialId();
  if (!hasActive() && !active.isNone()) {
    const std::string wanted = std::string(NETWORK) + active.text();
    if (!current) return _state->setSocialId(wanted);
    if (*current == wanted) return;
    afterDisconnect([this, wanted] { _state->setSocialId(wanted); });
    _state->setSocialId({});
  } else if (hasActive() && active.isNone()) {
    const std::string expected = std::string(NETWORK) + _activeId.text();
    if (current != expected)
      _logger.error("The state belongs to %s, not to %s", current.value_or("nobody"), expected);
    _state->setSocialId({});
  }
}

void AsyncOpIdentityManager::recover(std::string_view, uint32_t, const rt::Value& blob) {
  _activeId = blob["a"].isNone() ? rt::Value(nullptr) : blob["a"];
  _authorizedAccounts = DataUtils::objectOr(blob["aa"]);
  _pendingAccounts = DataUtils::objectOr(blob["pa"]);
  _activeGames = blob["ag"].isList() ? blob["ag"] : rt::Value::list();
  _accountMappings = DataUtils::objectOr(blob["am"]);
}

rt::Value AsyncOpIdentityManager::persist(std::string_view) {
  return rt::Value::object({{"aa", _authorizedAccounts},
                            {"pa", _pendingAccounts},
                            {"a", _activeId},
                            {"ag", _activeGames},
                            {"am", _accountMappings}});
}

}  // namespace gs
