#include "features/promotions/PromotionRecords.h"

#include <algorithm>
#include <stdexcept>

#include "features/promotions/limits/DefaultEvaluator.h"
#include "runtime/core/Log.h"
#include "runtime/core/Numbers.h"

namespace match::promotions {
namespace {

// Of one promotion; each is compiled anew whenever it's asked for.
constexpr size_t MOST_LIMITATIONS = 200;

double numberIn(const rt::Value& counts, std::string_view key) {
  return counts[key].number();
}

void addOne(rt::Value counts, std::string_view key) {
  counts.set(key, numberIn(counts, key) + 1);
}

// A record that lies within another.
rt::Value partOf(rt::Value& all, std::string_view key) {
  if (!all[key].isObject()) all.set(key, rt::Value::object());
  return all[key];
}

rt::Value fewOf(const rt::Value& all) {
  rt::Value few = rt::Value::object();
  for (const auto& [key, value] : all.members()) {
    if (few.size() >= PromotionRecords::MOST) {
      rt::logWarning("of ", all.size(), " promotions or triggers only ", few.size(), " count");
      break;
    }
    if (value.isObject()) few.set(key, value);
  }
  return few;
}

// Neither side forgets what the other knows. Of what isn't offered any more the server may have counted a
// lot.
void mergeAndTakeMax(rt::Value local, const rt::Value& server, const rt::Value& offered) {
  for (const auto& [key, value] : server.members()) {
    const double number = rt::toNumber(value);
    if (number > numberIn(local, key) &&
        (local.has(key) || offered.has(key) || local.size() < PromotionRecords::MOST))
      local.set(key, number);
  }
}

bool contains(const rt::Value& list, const rt::Value& id) {
  const auto& all = list.items();
  return std::any_of(all.begin(), all.end(), [&](const rt::Value& each) {
    return rt::toInt(rt::toNumber(each)) == rt::toInt(rt::toNumber(id));
  });
}

}  // namespace

void PromotionRecords::apply(const rt::Value& reply) {
  const rt::Value& user = reply["user"];
  if (!user.isObject()) throw std::invalid_argument("There is no user in it");
  events = fewOf(reply["events"]);
  mergeAndTakeMax(_userTotal, user["total"], events);
  mergeAndTakeMax(_userCooldowns, user["cooldowns"], events);
  mergeAndTakeMax(_userCompletes, user["completes"], events);
  triggers = fewOf(reply["triggers"]);
  baseAppAnalyticsObj = reply["analytics"].isObject() ? reply["analytics"] : rt::Value::object();
}

void PromotionRecords::forget() {
  events = rt::Value::object();
  triggers = rt::Value::object();
}

void PromotionRecords::addSeen(std::string_view trigger, std::string_view id, double now) {
  _userCooldowns.set(id, now);
  addOne(_userTotal, id);
  addOne(_userSession, id);
  addOne(partOf(_userTriggers, trigger), id);
}

void PromotionRecords::addCompleted(std::string_view id) {
  addOne(_userCompletes, id);
}

void PromotionRecords::addActions(const rt::Value& ids) {
  for (const rt::Value& id : ids.items()) _userCompletedActions.push(rt::toInt(rt::toNumber(id)));
}

void PromotionRecords::beginSession() {
  _userSession = rt::Value::object();
}

// ---- Validity

bool PromotionRecords::isValid(std::string_view id, std::string_view trigger, double now,
                               const rt::Value& state) const {
  const rt::Value event = events[id];
  if (event.isNone()) return false;
  const auto number = [&event](const char* key) { return rt::toNumber(event[key]); };
  if (event["startTime"] && number("startTime") > now) return false;
  for (const char* end : {"endTime", "ts"})
    if (event[end] && number(end) < now) return false;
  const auto& actions = event["actionIds"].items();
  if (std::any_of(actions.begin(), actions.end(),
                  [this](const rt::Value& action) { return contains(_userCompletedActions, action); }))
    return false;
  if (number("completes") > 0 && numberIn(_userCompletes, id) >= number("completes")) return false;
  if (event["cooldown"] && numberIn(_userCooldowns, id) + number("cooldown") > now) return false;
  if (!isWithinLimits(id, trigger, event["limits"])) return false;
  const rt::Value& delay = event["delay"][trigger];
  if (delay && numberIn(triggerCounts, trigger) < rt::toNumber(delay)) return false;
  return meets(event["clientLimitations"], now, state);
}

bool PromotionRecords::isWithinLimits(std::string_view id, std::string_view trigger,
                                      const rt::Value& limits) const {
  const auto isReached = [id](const rt::Value& limit, const rt::Value& counts) {
    return limit && numberIn(counts, id) >= rt::toNumber(limit);
  };
  return !isReached(limits["total"], _userTotal) && !isReached(limits["session"], _userSession) &&
         !isReached(limits["triggers"][trigger], _userTriggers[trigger]);
}

bool PromotionRecords::meets(const rt::Value& limitations, double now, const rt::Value& state) const {
  if (limitations.size() == 0) return true;
  if (limitations.size() > MOST_LIMITATIONS) return false;
  const rt::Value data = rt::Value::object(
      {{"cooldowns", _userCooldowns},
       {"promosCompleted", _userCompletes},
       {"promosSeen",
        rt::Value::object({{"session", _userSession}, {"total", _userTotal}, {"triggers", _userTriggers}})},
       {"state", state},
       {"currentTime", now},
       {"triggersSeen", triggerCounts},
       {"usedActionIds", _userCompletedActions}});
  const auto& all = limitations.items();
  return std::all_of(all.begin(), all.end(), [&data](const rt::Value& each) {
    return limits::DefaultEvaluator(rt::toText(each), data).evaluateBoolean();
  });
}

}  // namespace match::promotions
