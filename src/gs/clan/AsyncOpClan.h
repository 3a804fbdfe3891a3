/*
 * Holds one clan's record for one player and answers what depends on it, such as membership, from
 * the record, the player's id and the clock. AsyncOpClanManager builds these objects from server
 * answers or from its stored state. For the clan the player is in, it then hands on server changes
 * through applyChange and the user id through setUserId, and stores what saved gives. Search
 * results are built the same way, but the manager keeps no hold on them, so it makes none of those
 * calls on them.
 */
#pragma once

#include <optional>

#include "gs/clan/ClanManager.h"
#include "gs/connection/ExponentialBackOff.h"

namespace gs {

class AsyncOpClan : public Clan {
 public:
  static constexpr int MAX_RETRIES = 5;

  // Without both "d" and "v" in the record it fetches them at once.
  AsyncOpClan(ClanManager& manager, rt::Ref<AsyncOpManager> asyncOps, rt::Ref<SystemServices> system,
              std::string userId, std::string id, const rt::Value& record);

  const std::string& id() const override { return _id; }
  // Worked out from the record on each call, so it follows the record and the user id with no flag
  // to keep in step.
  bool connected() const override { return rules().isMember(_userId); }
  const rt::Value& record() const override { return _record; }

  void join(const rt::Value& data, Success success, Failure failure) override;
  void leave(Success success, Failure failure) override;
  void accept(const std::string& player, const rt::Value& data, Success success, Failure failure) override;
  void invite(const std::string& player, const rt::Value& data, Success success, Failure failure) override;
  void uninvite(const std::string& player, Success success, Failure failure) override;
  void decline(const std::string& player, Success success, Failure failure) override;
  void promote(const std::string& player, int rank, Success success, Failure failure) override;
  void demote(const std::string& player, int rank, Success success, Failure failure) override;
  void kick(const std::string& player, Success success, Failure failure) override;
  void ban(const std::string& player, double duration, const rt::Value& data, Success success,
           Failure failure) override;
  void unban(const std::string& player, Success success, Failure failure) override;
  void update(const std::string& player, const rt::Value& data, Success success, Failure failure) override;
  void updateData(const rt::Value& data, Success success, Failure failure) override;
  void change(const rt::Value& fields, Success success, Failure failure) override;

  // ## For the manager
  void setUserId(const std::string& userId);
  void applyChange(const rt::Value& delta, int version);
  // Goes into the manager's stored state as "clan" and comes back as the constructor's record in a
  // later run, so the two must keep to one form.
  rt::Value saved() const;

 protected:
  void onCreated() override;

 private:
  ClanRules rules() const { return {_record, _userId, _system->epochMilliseconds()}; }
  // Sends the operation when there is no reason against it.
  void ask(std::string_view operation, ClanReason::Code against, rt::Value parameters, Success success,
           Failure failure);

  void fetch(int version);
  void sendFetch(int version);
  void onFetched(int version, const rt::Value& result);
  void retryFetch(int version);
  void endFetch();
  // False when the delta doesn't fit.
  bool take(const rt::Value& changes, int version);

  // Weak because the manager holds its current clan by a strong reference; a strong one back would
  // keep both alive for good.
  rt::Weak<ClanManager> _manager;
  rt::Ref<AsyncOpManager> _asyncOps;
  rt::Ref<SystemServices> _system;
  std::string _userId;
  // Fixed for life: for another clan the manager builds a new object.
  const std::string _id;
  rt::Value _record;
  int _version = -1;
  bool _isFetching = false;
  int _retries = 0;
  std::optional<ExponentialBackOff> _backOff;
  Logger _logger{"com.orvo.gs.clan.AsyncOpClan"};
};

}  // namespace gs
