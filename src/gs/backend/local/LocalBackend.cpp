/*
 * Answers requests from a GameServer in the same process, yet in the manner of a distant one:
 * sendRequest puts each on a timer of 0, then deliver logs in, asks the server and hands the
 * record to the delegate. The timer ids in _requests let cancelRequest stop a request until
 * deliver has taken it out.
 */
#include "gs/backend/local/LocalBackend.h"

#include "gs/connection/Connection.h"
#include "gs/core/DataUtils.h"
#include "gs/di/Service.h"

namespace gs {

const rt::Class& LocalBackend::type() {
  static const rt::Class& type =
      service<LocalBackend, Environment, SystemServices, DeviceOnlyPersistence, Runtime>(
          "com.orvo.gs.backend.LocalBackend");
  return type;
}
RT_CLASS(LocalBackend)

LocalBackend::LocalBackend(rt::Ref<Environment> environment, rt::Ref<SystemServices> system,
                           rt::Ref<DeviceOnlyPersistence> persistence, rt::Ref<Runtime> runtime)
    : KnownBackend(std::move(persistence)),
      _system(std::move(system)),
      _clock(runtime->timers.clock()),
      _server(rt::make<GameServer>(_clock, static_cast<uint64_t>(_system->randomInt()),
                                   runtime->system.data.pathOf(FOLDER), GameServer::For::onePlayer)) {
  _server->suppose("friends", environment->startupInfo()["friends"]);
}

void LocalBackend::sendRequest(const BackendRequest& request) {
  _requests[request.id] = _system->setTimeout(*this, 0, [this, request] { deliver(request); });
}

void LocalBackend::cancelRequest(uint32_t id) {
  auto found = _requests.find(id);
  if (found == _requests.end()) return;
  _system->clearTimeout(found->second);
  _requests.erase(found);
}

void LocalBackend::deliver(const BackendRequest& request) {
  _requests.erase(request.id);
  // Comes before answer, which asks the server under clientId(); in a first run that would still
  // be empty. An id that comes back unchanged isn't stored or announced again.
  if (const std::string id = _server->login(clientId()); id != clientId()) takeClientId(id);
  rt::Value record = answer(request.name, request.params);
  // A record with a _networkResult of its own keeps it, and its status too, so an override of
  // answer can play a failed trip.
  if (!record.has("_networkResult")) {
    record.set("_networkResult", NetworkResult::SUCCESS);
    record.set("_statusCode", 200);
  }
  // A clock that is moved by hand would run ahead of the disk.
  if (_clock.isHeld()) _server->finish();
  if (delegate()) delegate()->onResponse(request.id, record);
}

// Both sides own what they have, as if it had gone over the net.
rt::Value LocalBackend::answer(const std::string& name, const rt::Value& params) {
  const rt::Value record = _server->answer(clientId(), name, DataUtils::cloneData(params)).clone();
  return record.isObject() ? record : rt::Value::object({{"_error", "There is no " + name}});
}

}  // namespace gs
