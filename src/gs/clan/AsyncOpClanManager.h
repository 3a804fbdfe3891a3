/*
 * Keeps which clan the player is in, along with their bans, invites and requests, and brings all
 * of it in line with the server. Server events and sync answers change this state, flush hands it
 * to persistence, and recover restores it in a later run. While a sync runs currentClan gives
 * nothing, so callers wait for the event that ends the sync before they ask for the clan.
 */
#pragma once

#include "gs/backend/Backend.h"
#include "gs/clan/AsyncOpClan.h"
#include "gs/di/Injector.h"
#include "gs/persist/Persistence.h"
#include "gs/services/PromotionServices.h"

namespace gs {

class AsyncOpClanManager : public ClanManager, public Persistable, public Lifecycle {
 public:
  static constexpr int MAX_USER_SYNC_RETRIES = 10;

  static const rt::Class& type();
  const rt::Class& classInfo() const override { return type(); }

  AsyncOpClanManager(rt::Ref<Backend> backend, rt::Ref<ServerEvents> events, rt::Ref<AsyncOpManager> asyncOps,
                     rt::Ref<MandatoryPersistence> persistence, rt::Ref<SystemServices> system);

  void onStartup() override;

  bool syncing() const override { return _isSyncing; }
  // The client id stands in until a sync or the stored state has brought a user id.
  std::string userId() const override { return _userId.empty() ? _backend->clientId() : _userId; }
  rt::Value bans() const override { return _bans; }
  rt::Value invites() const override { return _invites; }
  rt::Value requests() const override { return _requests; }
  // _clan stays set during a sync and still takes server changes; it is only hidden, since the
  // answer may replace it.
  rt::Ref<Clan> currentClan() const override { return _isSyncing ? nullptr : rt::Ref<Clan>(_clan); }

  void createWithData(std::string_view name, const rt::Value& data, Success success,
                      Failure failure) override;
  void search(const rt::Value& filters, const rt::Value& ordering, int limit, int offset, Success success,
              Failure failure) override;
  void syncUser() override;
  AsyncOpHelper::Error mapErrorCode(const AsyncOpError& error) override;
  void flush() override { _persistence->persist(*this); }

  std::string_view persistableName() const override { return "com.orvo.gs.clan.AsyncOpClanManager"; }
  uint32_t persistableVersion() const override { return 1; }
  void recover(std::string_view key, uint32_t storedVersion, const rt::Value& blob) override;
  rt::Value persist(std::string_view key) override;

 protected:
  void onCreated() override;

 private:
  rt::Ref<AsyncOpClan> build(const std::string& id, const rt::Value& record);
  void enter(const std::string& id, const rt::Value& record);
  void leave();
  void tellConnect();

  void sendSync(int attempt);
  void onUser(const rt::Value& user);
  void onSyncFailed(int attempt, const rt::Value& answer);
  // Hands on what was brought, or the reason why nothing was.
  void ask(std::string_view operation, const rt::Value& parameters, Success success, Failure failure);
  void onChange(const rt::Value& change);

  rt::Ref<Backend> _backend;
  rt::Ref<ServerEvents> _events;
  rt::Ref<AsyncOpManager> _asyncOps;
  rt::Ref<Persistence> _persistence;
  rt::Ref<SystemServices> _system;
  std::string _userId, _clanId;
  // Set together with _clanId and emptied together with it, so either both stand for a clan or
  // neither does.
  rt::Ref<AsyncOpClan> _clan;
  bool _isSyncing = false;
  // Must stay declared behind _system: members are built in this order, and the constructor passes
  // that member on to it.
  ExponentialBackOff _backOff;
  rt::Value _bans = rt::Value::object(), _invites = rt::Value::object(), _requests = rt::Value::object();
  Logger _logger{"com.orvo.gs.clan.AsyncOpClanManager"};
};

}  // namespace gs
