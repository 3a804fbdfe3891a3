#include "features/pinata/PinataPartyInstance.h"

#include <algorithm>

namespace match {
namespace {

constexpr std::string_view ANY = "any";

// What "any" stands for, as popups show it.
constexpr std::string_view ALL_BOOSTERS[] = {"add_rainbow_booster",  "add_bomb_booster", "plus_extra_moves",
                                             "single_block_breaker", "row_breaker",      "column_breaker",
                                             "color_breaker",        "whip_breaker",     "swap_anywhere",
                                             "shuffle_booster",      "bonus_detonator",  "rainbow",
                                             "generic_bomb_breaker"};

rt::Value boostersOf(const rt::Value& entry) {
  const rt::Value& boosters = entry["boostersToUse"];
  if (boosters.text() != ANY) return boosters;
  rt::Value all = rt::Value::list();
  for (const std::string_view booster : ALL_BOOSTERS) all.push(booster);
  return all;
}

// A list of {type, quantity} or {costume}, as all other rewards are written.
rt::Value rewardsOf(const rt::Value& list) {
  rt::Value rewards = rt::Value::object();
  for (const rt::Value& reward : list.items()) {
    if (const rt::Value& costume = reward["costume"])
      rewards.set("costume", costume);
    else
      rewards.set(reward["type"].text(), reward["quantity"]);
  }
  return rewards;
}

}  // namespace

PinataPartyInstance::PinataPartyInstance(const FeatureServices& services, rt::Value entry)
    : EventInstance(services, std::move(entry)) {
  _eventKey = "pinata_party_";
}

std::span<const Field<PinataPartyInstance>> PinataPartyInstance::fields() {
  static constexpr Field<PinataPartyInstance> all[] = {field<&PinataPartyInstance::amountUsed>("amountUsed")};
  return all;
}

// Until it's over: what is complete was claimed.
bool PinataPartyInstance::owes(const rt::Value& entry) {
  const int goal = entry["amountToUse"].integer();
  return goal > 0 && entry["amountUsed"].integer() >= goal && entry["instanceState"].text() == STATE_RUNNING;
}

void PinataPartyInstance::read(const rt::Value& entry) {
  EventInstance::read(entry);
  fillRecord(*this, entry);
}

void PinataPartyInstance::updateEventData(const rt::Value& entry, bool dispatch) {
  amountToUse = fieldValue<int>(entry["amountToUse"]);
  pinataType = fieldValue<std::string>(entry["pinataType"]);
  if (data["boostersToUse"].text() == ANY) _anyBooster = true;
  const rt::Value boosters = boostersOf(entry);
  boostersToUse = fieldValue<std::vector<std::string>>(boosters);
  keep("amountToUse", entry["amountToUse"]);
  keep("boostersToUse", boosters);
  keep("pinataType", entry["pinataType"]);
  EventInstance::updateEventData(entry, dispatch);
  rewards = rewardsOf(entry["rewards"]);
}

// The popup may come again to show what has changed.
void PinataPartyInstance::onBoosterUsed(std::string_view id) {
  const bool isWanted = std::find(boostersToUse.begin(), boostersToUse.end(), id) != boostersToUse.end();
  if (!isWanted && !_anyBooster) return;
  shown.set("event_on", false);
  if (amountUsed >= amountToUse) return;
  ++amountUsed;
  ++amountChange;
  keep("amountUsed", amountUsed);
  updateTimeStamp();
}

}  // namespace match
