#pragma once

#include <string>
#include <string_view>

#include "runtime/core/Value.h"

namespace match::promotions {

// What the server has last offered, and what the player has seen and done of it since the game began. All
// lists and maps come from outside, so they are bounded.
class PromotionRecords {
 public:
  // Promotions, and triggers, of an answer; no server has so many.
  static constexpr size_t MOST = 5000;

  // Throws for what is no answer; what came before that stands.
  void apply(const rt::Value& reply);
  // Nothing is offered until the next answer.
  void forget();

  void addSeen(std::string_view trigger, std::string_view id, double now);
  void addCompleted(std::string_view id);
  void addActions(const rt::Value& ids);

  // The player has come back to the game after a while: what may be seen so often in a session may be again.
  void beginSession();

  // Whether it may be shown: its times, counts and the player's state, which is asked for only when needed.
  bool isValid(std::string_view id, std::string_view trigger, double now, const rt::Value& state) const;

  // By their ids and names. A promotion's own record may change until the next answer.
  rt::Value events = rt::Value::object(), triggers = rt::Value::object();
  // Goes with everything that analysts are told.
  rt::Value baseAppAnalyticsObj = rt::Value::object();
  // How often each trigger was really asked.
  rt::Value triggerCounts = rt::Value::object();

 private:
  bool isWithinLimits(std::string_view id, std::string_view trigger, const rt::Value& limits) const;
  bool meets(const rt::Value& limitations, double now, const rt::Value& state) const;

  // Views in all, when the last one was, and completions: the server knows them too.
  rt::Value _userTotal = rt::Value::object(), _userCooldowns = rt::Value::object(),
            _userCompletes = rt::Value::object();
  // Of this session, and of this run alone.
  rt::Value _userSession = rt::Value::object(), _userTriggers = rt::Value::object(),
            _userCompletedActions = rt::Value::list();
};

}  // namespace match::promotions
