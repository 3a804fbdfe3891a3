#pragma once

#include "features/competitions/PVPEventOwner.h"
#include "runtime/core/Object.h"
#include "runtime/core/Timers.h"

namespace match {

class GrulokV2Context;
class PVPDataManager;

// The boss's side of the server: tells the group of the player's stars and hears of the others', again and
// again while it runs, and brings the place that the player has reached there. That moves the rank, which
// says how many stars the next visit asks for.
class GrulokV2GSSync final : public rt::Object, public PVPEventOwner {
 public:
  static constexpr int MAX_RANK = 10;

  GrulokV2GSSync(GrulokV2Context& context, PVPDataManager& client, std::function<bool()> isOnline)
      : _context(context), _client(client), _isOnline(std::move(isOnline)) {}

  // The server knows the visit's group.
  bool gsEnabled() const;
  // As far as this device knows: another one of the player may have brought some.
  int ownStars() const;
  void updateGSScore(int stars);
  // Asks for the group as it stands; false when nobody can answer.
  bool refresh();
  void requestFinalPosition();
  void stop();

  void onEvents(const rt::Value& events) override;
  bool wantsGroup(const std::string& eventId) const override;
  void onGroup(const std::string& eventId, const rt::Value& group) override;
  void onFinalReward(const std::string& eventId, const rt::Value& reward) override;
  void onFailure(const std::function<void()>& again) override;

 private:
  void startRefresh();
  void repeatScore(int told);
  void retry();

  GrulokV2Context& _context;
  PVPDataManager& _client;
  const std::function<bool()> _isOnline;
  rt::Value _events;  // absent until the server has told of them
  rt::Timers::Id _refresh{}, _retry{};
  // The first that has failed brings the others after it.
  std::function<void()> _failedCall;
  int _retries = 0;
  // What the server was told again since it had missed it.
  int _repeatedScore = 0;
};

}  // namespace match
