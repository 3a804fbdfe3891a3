/*
 * Keeps one competition's definition and group and answers from them whether it runs, how far the
 * player has come and what a place pays. The two are replaced only through updateDefinition() and
 * updateEventGroup(), whose result tells the caller whether there is anything to store and
 * announce. The player's progress is the profile's counter less the start noted in the group, so
 * it moves before the server answers.
 */
#include "features/competitions/PVPEventInstance.h"

#include <algorithm>
#include <cmath>

#include "config/TimeFormat.h"

namespace match {
namespace {

int progressOf(const rt::Value& member) {
  return rt::toInt(member["currentVal"].number() - member["initialVal"].number());
}

}  // namespace

PVPEventInstance::PVPEventInstance(std::string eventId, const rt::Value& definition, const PVPPlayer& player)
    : _player(player),
      _eventId(std::move(eventId)),
      _definition(definition.clone()),
      _key(PVPDataManager::counterKey(definition)) {}

bool PVPEventInstance::updateDefinition(const rt::Value& definition) {
  if (!definition.isObject() || definition == _definition) return false;
  _definition = definition.clone();
  // The key is worked out from the definition and has to change with it, or count() would go on in
  // the old counter.
  _key = PVPDataManager::counterKey(definition);
  return true;
}

bool PVPEventInstance::updateEventGroup(const rt::Value& group) {
  if (!group.isObject()) return false;
  const std::string id = playerId();
  const rt::Value told = group.clone();
  if (const rt::Value& known = users()[id]; known.isObject()) {
    rt::Value me = told["users"][id];
    if (!me.isObject()) return false;
    // With a counter of 25 and a known start of 10 the player has 15; a start of 20 from the
    // server would cut that to 5, so the lower one stays.
    if (me["initialVal"].number() > known["initialVal"].number()) me.set("initialVal", known["initialVal"]);
  }
  if (told == _group) return false;
  _group = told;
  return true;
}

int PVPEventInstance::band() const {
  constexpr std::string_view PREFIX = "rank_";
  const std::string& id = bandId();
  return id.starts_with(PREFIX) ? rt::toInt(rt::toNumber(id.substr(PREFIX.size()))) : 0;
}

bool PVPEventInstance::isActive() const {
  const auto now = static_cast<double>(TimeFormat::timestamp(_player.clock));
  // The start belongs to the event and the end doesn't: from 5000 to 9000 milliseconds it is
  // active in seconds 5 to 8 and expired at 9.
  return startTime() / TimeFormat::MILLI_IN_SECOND <= now && !isExpired();
}

bool PVPEventInstance::isExpired() const {
  return endTime() / TimeFormat::MILLI_IN_SECOND <= static_cast<double>(TimeFormat::timestamp(_player.clock));
}

int PVPEventInstance::timeLeftInSecond() const {
  const auto now = static_cast<double>(TimeFormat::timestamp(_player.clock));
  return rt::toInt(endTime() / TimeFormat::MILLI_IN_SECOND - now);
}

int PVPEventInstance::progress() const {
  const rt::Value& me = users()[playerId()];
  return me.isObject() ? counted() - me["initialVal"].integer() : 0;
}

int PVPEventInstance::reportedProgress() const {
  // Takes the server's "currentVal" where progress() takes the profile's counter.
  // PVPEventManager::onGroup() compares the two to find scores that were not heard.
  return progressOf(users()[playerId()]);
}

bool PVPEventInstance::isPlace(const rt::Value& position) const {
  return isPosition(position) && position.number() < static_cast<double>(users().size()) &&
         positions().isList() && users().has(playerId());
}

bool PVPEventInstance::isPosition(const rt::Value& position) {
  // A missing position becomes -1 and is refused, as is a fraction such as 2.5.
  const double place = position.number(-1);
  return place >= 0 && place == std::floor(place);
}

void PVPEventInstance::count(int amount) {
  // Raises the profile's total, from which progress() subtracts the start. Syncing is left to the
  // caller.
  counts().set(_key, counted() + amount);
}

rt::Value PVPEventInstance::getBonus(int position) const {
  const rt::Value& rewards = positions()[position]["rewards"];
  return rewards.isList() ? rewards : rt::Value::list();
}

PVPEventInstance::Rank PVPEventInstance::rankOf(const std::string& clientId, const rt::Value& member) const {
  Rank rank{.clientId = clientId,
            .name = member["display"]["name"].text(),
            .image = member["display"]["image"].text(),
            .progress = progressOf(member),
            .currentUser = clientId == playerId()};
  if (!rank.currentUser || !_player.questions.isSocialConnected()) return rank;
  const rt::Value me = _player.questions.socialUser();
  if (me["firstName"]) rank.name = me["firstName"].text();
  if (me["photoUrl"]) rank.image = me["photoUrl"].text();
  return rank;
}

void PVPEventInstance::sort(std::vector<Rank*>& ranks) {
  std::stable_sort(ranks.begin(), ranks.end(),
                   [](const Rank* a, const Rank* b) { return a->progress > b->progress; });
  for (size_t i = 0; i < ranks.size(); ++i) {
    const bool isShared = i > 0 && ranks[i]->progress == ranks[i - 1]->progress;
    // Progress of 9, 7, 7 and 4 gives the places 0, 1, 1 and 3.
    ranks[i]->place = isShared ? ranks[i - 1]->place : static_cast<int>(i);
  }
}

int PVPEventInstance::treasureFrame(int place) const {
  return positions()[place]["frame"].integer(-1);
}

}  // namespace match
