#pragma once

#include "gs/clan/Clan.h"

namespace gs {

struct ClanManagerEvent {
  // With the new one as "clan", or with the "clanId" that was left.
  static constexpr std::string_view CONNECT = "connect", DISCONNECT = "disconnect";
  // With the new "userId".
  static constexpr std::string_view USER_ID_CHANGE = "user_id_change";
  static constexpr std::string_view SYNC_START = "sync_start", SYNC_FAIL = "sync_fail",
                                    SYNC_SUCCESS = "sync_success";
};

// Which clan the player is in, and how they find one or found one. The server is asked at the start, and
// whenever it tells of something that doesn't fit.
class ClanManager : public rt::EventDispatcher {
 public:
  static constexpr std::string_view KEY = "com.orvo.gs.clan.ClanManager";
  using Success = AsyncOpHelper::Success;
  using Failure = AsyncOpHelper::Failure;

  virtual bool syncing() const = 0;
  // By which clans know the player.
  virtual std::string userId() const = 0;
  virtual rt::Value bans() const = 0;
  virtual rt::Value invites() const = 0;
  virtual rt::Value requests() const = 0;
  // None during a sync.
  virtual rt::Ref<Clan> currentClan() const = 0;

  // Brings the new one as "clan".
  void create(std::string_view name, Success success, Failure failure) {
    createWithData(name, rt::Value::object(), std::move(success), std::move(failure));
  }
  virtual void createWithData(std::string_view name, const rt::Value& data, Success success,
                              Failure failure) = 0;
  // Brings a list of "clans", each a Clan of its own. What filters and orders say is up to the server.
  virtual void search(const rt::Value& filters, const rt::Value& ordering, int limit, int offset,
                      Success success, Failure failure) = 0;
  virtual void syncUser() = 0;

  // ## For clans
  virtual AsyncOpHelper::Error mapErrorCode(const AsyncOpError& error) = 0;
  // Keeps what has changed.
  virtual void flush() = 0;
};

}  // namespace gs
