/*
 * Follows the player's clan through server events and through syncs that ask "clan.user". An event
 * that fits the known state is applied directly; one that doesn't starts a sync, whose answer
 * replaces bans, invites and requests and decides whether the clan is left, entered or kept. A
 * failed sync is repeated after a back-off wait until its attempts are used up. Creating and
 * searching go through ask, which sorts the answers into success and failure. Changes of
 * membership are flushed, so that recover can restore them in a later run.
 */
#include "gs/clan/AsyncOpClanManager.h"

#include "gs/clan/ClanError.h"
#include "gs/core/DataUtils.h"
#include "gs/core/GSEvent.h"
#include "gs/di/Service.h"
#include "runtime/core/Numbers.h"

namespace gs {
namespace {

using namespace clan;

constexpr int FIRST_WAIT = 1000, LONGEST_WAIT = 30000;

}  // namespace

const rt::Class& AsyncOpClanManager::type() {
  // The types behind the class repeat the constructor's parameters in their order, so the two
  // change together.
  static const rt::Class& type =
      service<AsyncOpClanManager, Backend, ServerEvents, AsyncOpManager, MandatoryPersistence,
              SystemServices>("com.orvo.gs.clan.AsyncOpClanManager");
  return type;
}
RT_CLASS(AsyncOpClanManager)

AsyncOpClanManager::AsyncOpClanManager(rt::Ref<Backend> backend, rt::Ref<ServerEvents> events,
                                       rt::Ref<AsyncOpManager> asyncOps,
                                       rt::Ref<MandatoryPersistence> persistence,
                                       rt::Ref<SystemServices> system)
    : _backend(std::move(backend)),
      _events(std::move(events)),
      _asyncOps(std::move(asyncOps)),
      _persistence(std::move(persistence)),
      _system(std::move(system)),
      _backOff(_system, FIRST_WAIT, LONGEST_WAIT) {}

void AsyncOpClanManager::onCreated() {
  _persistence->registerSource(*this);
  _events->on(GSServerEvent::CLAN_CONNECT, *this, [this](rt::Event& event) {
    // With a clan already known the event contradicts the state here, so the server is asked
    // instead of believing either side.
    if (!_clanId.empty()) return syncUser();
    enter(event.data()["id"].text(), event.data());
    flush();
    tellConnect();
  });
  _events->on(GSServerEvent::CLAN_DISCONNECT, *this, [this](rt::Event& event) {
    // Only a disconnect from the known clan is taken at its word. One for another clan, or with
    // none known, means that the two sides differ.
    if (_clanId.empty() || event.data()["id"] != _clanId) return syncUser();
    leave();
  });
  _events->on(GSServerEvent::CLAN_CHANGE, *this, [this](rt::Event& event) { onChange(event.data()); });
  _events->on(GSServerEvent::CLAN_USER_CHANGE, *this, [this](rt::Event&) { syncUser(); });
}

void AsyncOpClanManager::onStartup() {
  // The sync waits for a later turn, so SYNC_START isn't sent from within the startup itself.
  // Without a client id nothing is asked yet; the listener below starts the sync once the id
  // changes.
  if (!_backend->clientId().empty()) _system->setTimeout(*this, 0, [this] { syncUser(); });
  _backend->on(GSEvent::CLIENT_ID_CHANGE, *this, [this](rt::Event&) { syncUser(); });
}

// ---- Membership

rt::Ref<AsyncOpClan> AsyncOpClanManager::build(const std::string& id, const rt::Value& record) {
  if (_backend->clientId().empty()) throw APIError("Client id must be assigned before clans can be created");
  return rt::make<AsyncOpClan>(*this, _asyncOps, _system, userId(), id, record);
}

// Builds first, so that a throw from build leaves the old clan and its id in place together. It
// neither stores nor tells anything: callers flush and send CONNECT themselves, and recover needs
// neither.
void AsyncOpClanManager::enter(const std::string& id, const rt::Value& record) {
  _clan = build(id, record);
  _clanId = id;
}

void AsyncOpClanManager::leave() {
  // The id is kept aside for the event, because the state is emptied and stored before anyone
  // hears of it. A listener thus already finds the player without a clan.
  const std::string left = std::exchange(_clanId, "");
  _clan = nullptr;
  flush();
  dispatchEventWith(ClanManagerEvent::DISCONNECT, false, rt::Value::object({{"clanId", left}}));
}

void AsyncOpClanManager::tellConnect() {
  dispatchEventWith(ClanManagerEvent::CONNECT, false, rt::Value::object({{"clan", _clan}}));
}

void AsyncOpClanManager::onChange(const rt::Value& change) {
  if (!_clan || change["id"] != _clanId) return syncUser();
  // Whoever hears of it may leave.
  const rt::Ref<AsyncOpClan> clan = _clan;
  clan->applyChange(change["d"], change["v"].integer());
}

// ---- What the server knows of the player

void AsyncOpClanManager::syncUser() {
  // A call during a sync is dropped, not queued. The flag is set before SYNC_START goes out, so a
  // listener who calls in here again starts no second sync.
  if (_isSyncing) return;
  _isSyncing = true;
  _backOff.reset();
  dispatchEventWith(ClanManagerEvent::SYNC_START);
  sendSync(0);
}

void AsyncOpClanManager::sendSync(int attempt) {
  // Attempts 0 to 9 each send a request. The tenth failure still waits once, then attempt 10 ends
  // up here and the clan is forgotten, in the stored state too.
  if (attempt >= MAX_USER_SYNC_RETRIES) {
    _isSyncing = false;
    _clan = nullptr;
    _clanId.clear();
    flush();
    return dispatchEventWith(ClanManagerEvent::SYNC_FAIL);
  }
  rt::Value parameters = rt::Value::object();
  if (!_clanId.empty()) parameters.set("id", _clanId);
  _asyncOps->asyncOp("clan.user", parameters,
                     [self = rt::Weak<AsyncOpClanManager>(this), attempt](const rt::Value& answer) {
                       if (!self) return;
                       const rt::Value& user = answer["r"];
                       // An answer counts only when "r" is an object and neither the answer nor
                       // "r" carries an error; everything else goes to the retry.
                       const bool isUser = user.isObject() && !answer["_error"] && !user["error"];
                       isUser ? self->onUser(user) : self->onSyncFailed(attempt, answer);
                     });
}

void AsyncOpClanManager::onSyncFailed(int attempt, const rt::Value& answer) {
  // Only an "_error" leaves a line in the log. An answer with an error inside "r", or with no
  // object there, is retried silently.
  if (const rt::Value& error = answer["_error"]) {
    const LogLevel::Level level = answer["networkResult"] == 0 ? LogLevel::ERROR : LogLevel::DEBUG;
    const char* text = "Error during Clan User Sync - %s";
    level == LogLevel::ERROR ? _logger.error(text, error["message"]) : _logger.debug(text, error["message"]);
  }
  _system->setTimeout(*this, _backOff.nextBackOff(), [this, attempt] { sendSync(attempt + 1); });
}

void AsyncOpClanManager::onUser(const rt::Value& user) {
  // An answer without a user id keeps the old one. This comes before the clan is looked at,
  // because enter and setUserId below pass on what userId() gives.
  if (const std::string id = rt::toText(user["userId"]); user["userId"] && id != _userId) {
    _userId = id;
    dispatchEventWith(ClanManagerEvent::USER_ID_CHANGE, false, rt::Value::object({{"userId", id}}));
  }
  _bans = DataUtils::objectOr(user["bans"]);
  _invites = DataUtils::objectOr(user["invites"]);
  _requests = DataUtils::objectOr(user["requests"]);
  const std::string clanId = user["clanId"].text();
  // With "a" known, an empty id leaves "a", "b" enters "b", and "a" again only passes on the user
  // id.
  if (clanId.empty() && !_clanId.empty()) {
    leave();
  } else if (clanId != _clanId) {
    enter(clanId, user["clan"]);
    tellConnect();
  } else if (_clan) {
    _clan->setUserId(userId());
  }
  flush();
  // Cleared before SYNC_SUCCESS goes out, so that its listeners can get the clan from currentClan,
  // which gives nothing during a sync.
  _isSyncing = false;
  dispatchEventWith(ClanManagerEvent::SYNC_SUCCESS);
}

// ---- Questions

void AsyncOpClanManager::ask(std::string_view operation, const rt::Value& parameters, Success success,
                             Failure failure) {
  _asyncOps->asyncOp(operation, parameters,
                     [self = rt::Weak<AsyncOpClanManager>(this), success = std::move(success),
                      failure = std::move(failure)](const rt::Value& answer) {
                       // When the manager is gone neither callback is called. The callbacks of
                       // createWithData and search capture a bare this and rely on that check.
                       if (!self) return;
                       if (answer["_error"]) return failure(APIError("%s", answer["_error"]["message"]));
                       // The result is dereferenced at once, so mapErrorCode must never give null;
                       // for unknown numbers it makes a general APIError.
                       if (answer["error"]) return failure(*self->mapErrorCode(AsyncOpError(answer)));
                       success(answer["r"]);
                     });
}

void AsyncOpClanManager::createWithData(std::string_view name, const rt::Value& data, Success success,
                                        Failure failure) {
  if (_isSyncing) return failure(CurrentlySyncingError());
  if (name.empty()) return failure(InvalidIdError());
  if (_clan) return failure(AlreadyInClanError());
  rt::Value own = data.isObject() ? DataUtils::cloneData(data) : rt::Value::object();
  // A name inside the data wins over the argument, which only fills the gap.
  if (!own["name"]) own.set("name", name);
  ask(
      "clan.create", rt::Value::object({{"data", own}}),
      [this, success = std::move(success)](const rt::Value& created) {
        enter(created["id"].text(), created);
        flush();
        success(rt::Value::object({{"clan", _clan}}));
        // The success callback may have led to leaving the clan again, and then there is none to
        // tell of.
        if (_clan) tellConnect();
      },
      std::move(failure));
}

void AsyncOpClanManager::search(const rt::Value& filters, const rt::Value& ordering, int limit, int offset,
                                Success success, Failure failure) {
  ask(
      "clan.search",
      rt::Value::object({{"filters", filters}, {"ordering", ordering}, {"size", limit}, {"offset", offset}}),
      [this, success = std::move(success)](const rt::Value& found) {
        rt::Value clans = rt::Value::list();
        for (const rt::Value& each : found["clans"].items()) clans.push(build(each["id"].text(), each));
        success(rt::Value::object({{"clans", clans}}));
      },
      std::move(failure));
}

AsyncOpHelper::Error AsyncOpClanManager::mapErrorCode(const AsyncOpError& error) {
  // The server knows of a clan that this device may not know.
  if (error.code == ClanError::ALREADY_IN_CLAN) syncUser();
  const AsyncOpHelper::Error known = ClanError::mapErrorCode(error.code);
  return known ? known
               : std::make_shared<APIError>("Unexpected error: %s %s %s", error.codeString, error.cls,
                                            error.msg);
}

// ---- Between runs

void AsyncOpClanManager::recover(std::string_view, uint32_t storedVersion, const rt::Value& blob) {
  if (storedVersion < 1) return;
  _userId = blob["userId"].text();
  _bans = DataUtils::objectOr(blob["bans"]);
  _invites = DataUtils::objectOr(blob["invites"]);
  _requests = DataUtils::objectOr(blob["requests"]);
  // Who has lost their id has to ask for the clan, too.
  const std::string clanId = blob["clanId"].text();
  // Without a client id build would throw. As _clanId then stays empty, the sync that follows the
  // new client id sees a clan it doesn't know and enters it.
  if (!clanId.empty() && !_backend->clientId().empty()) enter(clanId, blob["clan"]);
}

rt::Value AsyncOpClanManager::persist(std::string_view) {
  rt::Value blob = rt::Value::object();
  for (const auto& [name, part] : {std::pair("bans", _bans), {"invites", _invites}, {"requests", _requests}})
    if (part.size() > 0) blob.set(name, part);
  if (!_userId.empty()) blob.set("userId", _userId);
  if (!_clanId.empty()) blob.set("clanId", _clanId);
  if (_clan) blob.set("clan", _clan->saved());
  return blob;
}

}  // namespace gs
