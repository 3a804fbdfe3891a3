/*
 * Holds one clan's record with its version and forwards what players do as operations. Those go
 * through ask(), which refuses on the spot what the rules forbid; their success doesn't touch the
 * record here. After construction the record changes only in take(), fed by applyChange() with
 * single steps and by onFetched() with the answers to a fetch. A gap in versions or a delta that
 * doesn't fit leads to a fetch, with -1 for the whole, and while one is running, other changes are
 * ignored.
 */
#include "gs/clan/AsyncOpClan.h"

#include "gs/clan/ClanError.h"
#include "gs/core/DataUtils.h"

namespace gs {
namespace {

using namespace clan;

constexpr int FETCH_WAIT = 1000;

// The manager knows the server's reasons.
class ClanOpHelper final : public AsyncOpHelper {
 public:
  ClanOpHelper(rt::Weak<ClanManager> clans, rt::Ref<AsyncOpManager> asyncOps, Success success,
               Failure failure, rt::Ref<SystemServices> system)
      : AsyncOpHelper(std::move(asyncOps), std::move(success), std::move(failure), std::move(system)),
        _clans(std::move(clans)) {}

 protected:
  // The manager may be gone before the answer comes; the base class's mapping then has to do.
  Error mapErrorCode(const AsyncOpError& error) const override {
    return _clans ? _clans->mapErrorCode(error) : AsyncOpHelper::mapErrorCode(error);
  }

 private:
  rt::Weak<ClanManager> _clans;
};

}  // namespace

AsyncOpClan::AsyncOpClan(ClanManager& manager, rt::Ref<AsyncOpManager> asyncOps,
                         rt::Ref<SystemServices> system, std::string userId, std::string id,
                         const rt::Value& record)
    : _manager(&manager),
      _asyncOps(std::move(asyncOps)),
      _system(std::move(system)),
      _userId(std::move(userId)),
      _id(std::move(id)) {
  // Takes only what saved() writes once there is a record. Otherwise _record stays absent and
  // onCreated() fetches the whole clan.
  if (!record["d"].isObject() || !record["v"].isNumber()) return;
  _record = record["d"].clone();
  _version = record["v"].integer();
}

void AsyncOpClan::onCreated() {
  if (_record.isAbsent()) fetch(-1);
}

// ---- What players do

void AsyncOpClan::ask(std::string_view operation, ClanReason::Code against, rt::Value parameters,
                      Success success, Failure failure) {
  const auto asking =
      rt::make<ClanOpHelper>(_manager, _asyncOps, std::move(success), std::move(failure), _system);
  // A reason against it reaches the caller's failure callback without a request to the server.
  if (against != ClanReason::NONE) return asking->callFailure(ClanError::mapErrorCode(against));
  parameters.set("id", _id);
  asking->asyncOp(operation, parameters);
}

void AsyncOpClan::join(const rt::Value& data, Success success, Failure failure) {
  ask("clan.join", rules().join(), rt::Value::object({{"data", data}}), std::move(success),
      std::move(failure));
}

void AsyncOpClan::leave(Success success, Failure failure) {
  ask("clan.leave", rules().leave(), rt::Value::object({}), std::move(success), std::move(failure));
}

void AsyncOpClan::accept(const std::string& player, const rt::Value& data, Success success, Failure failure) {
  ask("clan.accept", rules().accept(player), rt::Value::object({{"player", player}, {"data", data}}),
      std::move(success), std::move(failure));
}

void AsyncOpClan::invite(const std::string& player, const rt::Value& data, Success success, Failure failure) {
  ask("clan.invite", rules().invite(player), rt::Value::object({{"player", player}, {"data", data}}),
      std::move(success), std::move(failure));
}

void AsyncOpClan::uninvite(const std::string& player, Success success, Failure failure) {
  ask("clan.uninvite", rules().uninvite(player), rt::Value::object({{"player", player}}), std::move(success),
      std::move(failure));
}

void AsyncOpClan::decline(const std::string& player, Success success, Failure failure) {
  ask("clan.decline", rules().decline(player), rt::Value::object({{"player", player}}), std::move(success),
      std::move(failure));
}

void AsyncOpClan::promote(const std::string& player, int rank, Success success, Failure failure) {
  ask("clan.promote", rules().promote(player, rank), rt::Value::object({{"player", player}, {"rank", rank}}),
      std::move(success), std::move(failure));
}

void AsyncOpClan::demote(const std::string& player, int rank, Success success, Failure failure) {
  ask("clan.demote", rules().demote(player, rank), rt::Value::object({{"player", player}, {"rank", rank}}),
      std::move(success), std::move(failure));
}

void AsyncOpClan::kick(const std::string& player, Success success, Failure failure) {
  ask("clan.kick", rules().kick(player), rt::Value::object({{"player", player}}), std::move(success),
      std::move(failure));
}

void AsyncOpClan::ban(const std::string& player, double duration, const rt::Value& data, Success success,
                      Failure failure) {
  ask("clan.ban", rules().ban(player),
      rt::Value::object({{"player", player}, {"duration", duration}, {"data", data}}), std::move(success),
      std::move(failure));
}

void AsyncOpClan::unban(const std::string& player, Success success, Failure failure) {
  ask("clan.unban", rules().unban(player), rt::Value::object({{"player", player}}), std::move(success),
      std::move(failure));
}

void AsyncOpClan::update(const std::string& player, const rt::Value& data, Success success, Failure failure) {
  // An empty player means the user's own entry; the rules are asked about the same id that is
  // sent.
  const std::string& whom = player.empty() ? _userId : player;
  ask("clan.updatePlayer", rules().update(whom), rt::Value::object({{"player", whom}, {"data", data}}),
      std::move(success), std::move(failure));
}

void AsyncOpClan::updateData(const rt::Value& data, Success success, Failure failure) {
  // Sends only the difference from the data held here, not the whole.
  ask("clan.updateData", rules().updateData(),
      rt::Value::object({{"delta", DataUtils::getDelta(this->data(), data)}}), std::move(success),
      std::move(failure));
}

void AsyncOpClan::change(const rt::Value& fields, Success success, Failure failure) {
  ask("clan.updateClan", rules().change(fields), rt::Value::object({{"data", fields}}), std::move(success),
      std::move(failure));
}

// ---- Following the server

void AsyncOpClan::setUserId(const std::string& userId) {
  // The new id is in place before listeners hear of it, and setting the same one again is silent.
  if (std::exchange(_userId, userId) != userId) dispatchEventWith(ClanEvent::ON_CHANGE);
}

rt::Value AsyncOpClan::saved() const {
  rt::Value record = rt::Value::object({{"v", _version}});
  // Without "d" the constructor takes the record for missing, and the clan is fetched anew.
  if (!_record.isAbsent()) record.set("d", _record);
  return record;
}

// At version 5, a change to 5 or less is old and dropped, 6 is applied, and 8 means that steps are
// missing, so what came after 5 is fetched. A change dropped during a fetch that didn't bring it
// shows up as such a gap with a later one.
void AsyncOpClan::applyChange(const rt::Value& delta, int version) {
  if (_isFetching || version <= _version) return;
  if (version > _version + 1) return fetch(_version);
  if (!take(delta, version)) fetch(-1);
}

// A list is a delta to the current record, an object replaces it whole. False means that the
// version stands and listeners heard nothing, so the caller has to fetch.
bool AsyncOpClan::take(const rt::Value& changes, int version) {
  if (!changes.isList() && !changes.isObject()) return false;
  try {
    _record = changes.isList() ? DataUtils::applyDelta(_record, changes) : changes.clone();
  } catch (const std::exception& error) {
    _logger.warn("Changes of clan %s don't fit", _id, error);
    return false;
  }
  // Only now, so that a delta that failed still counts as missing.
  _version = version;
  if (_manager) _manager->flush();
  dispatchEventWith(ClanEvent::ON_CHANGE);
  return true;
}

// Runs one fetch at a time. _isFetching holds through all its retries until endFetch(); the count
// of retries and the back-off start afresh here.
void AsyncOpClan::fetch(int version) {
  if (_isFetching) return;
  _isFetching = true;
  _retries = 0;
  _backOff.emplace(_system, FETCH_WAIT);
  sendFetch(version);
}

void AsyncOpClan::sendFetch(int version) {
  const rt::Weak<AsyncOpClan> self(this);
  ask(
      "clan.fetch", ClanReason::NONE, rt::Value::object({{"v", version}}),
      [self, version](const rt::Value& result) {
        if (self) self->onFetched(version, result);
      },
      [self, version](const APIError&) {
        if (self) self->retryFetch(version);
      });
}

void AsyncOpClan::onFetched(int version, const rt::Value& result) {
  const rt::Value& changes = result["d"];
  // Nothing new is an answer, too.
  if (changes.isNone()) return endFetch();
  // A delta that doesn't fit is followed at once by a request for the whole, which doesn't count
  // as a retry; only when the whole fails is there a wait.
  if (take(changes, result["v"].integer())) return endFetch();
  // The whole of it always fits.
  version < 0 ? retryFetch(version) : sendFetch(-1);
}

// Asks for the same version again after a wait. After MAX_RETRIES it gives up silently and keeps
// the record as it was; a later change that leaves a gap can start a new fetch.
void AsyncOpClan::retryFetch(int version) {
  if (_retries == MAX_RETRIES) return endFetch();
  ++_retries;
  _system->setTimeout(*this, _backOff->nextBackOff(), [this, version] { sendFetch(version); });
}

void AsyncOpClan::endFetch() {
  _isFetching = false;
}

}  // namespace gs
