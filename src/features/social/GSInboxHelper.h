#pragma once

#include <functional>
#include <string>
#include <string_view>

#include "app/AbstractPersistableObject.h"
#include "runtime/core/Timers.h"

namespace match {

// Sends letters to other players. Each is kept, and sent again, also by the next run, until the server says
// that it has come. A letter may arrive without its answer, so it has an id by which the server knows a
// repeat. The log has which gifts were sent and taken.
class GSInboxHelper final : public AbstractPersistableObject<GSInboxHelper> {
 public:
  static constexpr std::string_view KEY = "com.vessoria.match.social.GSInboxHelper";

  struct Services {
    rt::Timers& timers;
    // The player's own id among friends; empty while they aren't connected.
    std::function<std::string()> socialId;
    // To the server. The callback hears whether it has come, once.
    std::function<void(const rt::Value& letter, std::function<void(bool hasCome)>)> post;
  };
  explicit GSInboxHelper(Services services) : _services(std::move(services)) {}

  // `recipients` is an id of the friends' network or a list of them.
  void send(const rt::Value& recipients, std::string_view type, std::string_view subject,
            const rt::Value& data);
  // What waits goes out now: the player has connected, or the network is back.
  void sendWaiting();
  // What the player had of it before, and has now.
  static void claimGift(std::string_view type, std::string_view sender, int balanceBefore, int balanceAfter);

  static std::span<const Field<GSInboxHelper>> fields();

 private:
  // In seconds. The wait doubles while nothing arrives.
  static constexpr double SHORTEST_WAIT = 20, LONGEST_WAIT = 320;

  void sendNext();
  void onAnswer(const std::string& id, bool hasCome);

  const Services _services;
  // The next one first: {id, from, to, type, subject, data}.
  rt::Value::List _letters;
  bool _isUnderWay = false;
  double _wait = SHORTEST_WAIT;
  rt::Timers::Id _next = 0;
};

}  // namespace match
