#pragma once

#include <optional>
#include <vector>

#include "gs/connection/Connection.h"
#include "gs/connection/ExponentialBackOff.h"
#include "gs/core/DataUtils.h"
#include "gs/core/Logger.h"
#include "gs/di/Bootstrap.h"
#include "gs/persist/AbstractStore.h"
#include "gs/system/SystemServices.h"

namespace gs {

// The store of a game in a browser, which has no place of its own: it lies on the server, under the player's
// social id. It comes with the start's one request; what changes goes back as a difference, half a second
// later and one request at a time. What the server hasn't confirmed goes out again with the next change, or
// after a while without one. When that has failed for long it says so ("gsStorageFailure"), and when the
// server is back ("gsStorageAvailable").
//
// The server takes changes only from the window that was opened last. An older one tells with each of its own
// that it's in vain ("gsStoreTakenOver").
//
// Long names take room in each request, so those with a dot are kept under a few digits, and "k" tells which.
class RemoteStore : public AbstractStore, public Bootstrappable {
 public:
  static constexpr int DEFAULT_FLUSH_DELAY = 500;
  static constexpr int DEFAULT_CONFIRMATION_DELAY = 500;
  // The server's error for that.
  static constexpr std::string_view TAKEN_OVER = "The game is open in a newer window";

  RemoteStore(rt::Ref<Environment> environment, rt::Ref<SystemServices> system,
              rt::Ref<Connection> connection);

  // The callbacks hear when the server has it.
  void setValue(std::string_view key, const rt::Value& value, Done callback = {}) override;
  void delValue(std::string_view key, Done callback = {}) override;
  // Sends it at once, but can't wait until the server has it.
  bool commit() override;
  // So whatever must not be finished before that, such as a purchase, goes on here. On a device what was
  // saved is safe already.
  static void whenSafe(std::function<void()> done);

  std::string_view bootstrapKey() const override { return "p"; }
  rt::Value bootstrapRequest() override;
  void bootstrap(const rt::Value& answer) override;

  static const rt::Class& type();
  const rt::Class& classInfo() const override { return type(); }

 protected:
  std::string mapKey(std::string_view key, bool writeAccess) override;
  void didUpdateStore(std::string_view key) override;

 private:
  std::string createNewKey(std::string_view key);
  // As the server keeps it, and as we do.
  rt::Value whole();
  static Values packed(const rt::Value& store);
  rt::Value changes() { return DataUtils::getDelta(_storePersisted, whole()); }

  void sendAfter(double delay);
  void send();
  // Of what is sent `store` is confirmed by the answer; none for a mere question.
  void sendRequest(const rt::Value& payload, const rt::Value& store);
  void onAnswer(const rt::Value& outcome);
  bool processUpdateResponse(const rt::Value& answer, rt::Value sent);
  static void tell(const std::vector<Done>& callbacks);
  void rest();

  rt::Ref<SystemServices> _system;
  rt::Ref<Connection> _connection;
  const std::string _remoteKey;
  rt::Value _agentId, _storeVersion;
  double _pingPeriod = 0, _flushDelay = 0, _confirmationDelay = 0;

  // What the server has confirmed, and what is on its way to it.
  rt::Value _storePersisted, _storeForFlush;
  std::vector<Done> _waiting, _sent;
  SystemServices::TimerId _timer = 0;
  ExponentialBackOff _backOff;
  std::optional<double> _failingSince;
  bool _isAsking = false, _isFlushDue = false, _isConfirmationDue = false, _isWholeWanted = false;
  Logger _logger{"com.orvo.gs.store.RemoteStore"};
};

}  // namespace gs
