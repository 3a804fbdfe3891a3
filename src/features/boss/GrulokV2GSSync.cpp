/*
 * Keeps the group's stars and the player's final place in step with the server. The player's stars
 * are stored in the user's record and then reported; an answer about the group is summed without
 * the player, handed to the context, and compared with the stored stars in case the server has
 * fewer. A final place moves the rank, reaches the context and is then acknowledged. One timer
 * refreshes the group and another repeats a failed call, until stop cancels both.
 */
#include "features/boss/GrulokV2GSSync.h"

#include <algorithm>

#include "config/GameConfig.h"
#include "config/ModelManager.h"
#include "features/boss/GrulokV2Context.h"
#include "features/competitions/PVPDataManager.h"
#include "features/competitions/PVPEventInstance.h"

namespace match {
namespace {

constexpr int TIME_TO_UPDATE_GROUP = 180000, TIME_TO_RETRY_FAILED_CALLS = 600000, MAX_RETRIES = 3;

// Settings are in milliseconds, the result in seconds: a missing, zero or negative setting falls
// back to the usual value, so 180000 gives 180.
double secondsOf(const char* setting, int usual) {
  const int milliseconds = ModelManager::instance().data(ModelManager::GAME_CONFIG)[setting].integer();
  return (milliseconds > 0 ? milliseconds : usual) / 1000.0;
}

}  // namespace

bool GrulokV2GSSync::gsEnabled() const {
  return _events.has(_context.eventIdGS());
}

// ---- The group

int GrulokV2GSSync::ownStars() const {
  const std::string& id = _context.eventIdGS();
  return id.empty() ? 0 : _context.services().user.user_collaborative.grulok_stars[id].integer();
}

void GrulokV2GSSync::updateGSScore(int stars) {
  // Stored first, because the call to the server names only the event and not the number of stars.
  User& user = _context.services().user;
  user.user_collaborative.grulok_stars.set(_context.eventIdGS(), stars);
  user.syncStats();
  _client.updatePVPScore(_context.eventIdGS());
}

bool GrulokV2GSSync::refresh() {
  // False means offline, or that the events are known and this one isn't among them. While none
  // are known it asks for them and answers true.
  if (!_isOnline()) return false;
  // With the events come their groups.
  _events.isNone() ? _client.getPVPEvents() : _client.getPVPGroup(_context.eventIdGS());
  return _events.isNone() || gsEnabled();
}

void GrulokV2GSSync::startRefresh() {
  rt::Timers& timers = _context.services().timers;
  // onGroup comes here with each accepted answer before the duel, so the old timer has to go or
  // they would pile up. The wait begins anew each time.
  timers.cancel(std::exchange(_refresh, {}));
  // With the player's own stars, as long as they count.
  _refresh = timers.every(secondsOf("timeToUpdateGroup", TIME_TO_UPDATE_GROUP), *this, [this] {
    _context.stateMachine().phaseOne.isOver() ? void(refresh())
                                              : _client.updatePVPScore(_context.eventIdGS());
  });
}

void GrulokV2GSSync::stop() {
  rt::Timers& timers = _context.services().timers;
  timers.cancel(std::exchange(_refresh, {}));
  timers.cancel(std::exchange(_retry, {}));
}

void GrulokV2GSSync::onEvents(const rt::Value& events) {
  // Stored before the context is told, as gsEnabled looks the event up here.
  _events = events;
  _context.checkPVPEventFinished();
}

// Who asks for a group joins it.
bool GrulokV2GSSync::wantsGroup(const std::string&) const {
  return GameConfig::GRULOK_V2_EVENT_ENABLED;
}

// An answer to whom the player was before a login has them among the others.
void GrulokV2GSSync::onGroup(const std::string& eventId, const rt::Value& group) {
  const std::string self = _client.userId();
  if (eventId != _context.eventIdGS() || !group["users"].has(self)) return;
  int stars = 0;
  // With 5 stars for the player and 7 and 4 for two others, this gives 11; the player's own are
  // counted by ownStars.
  for (const auto& [id, player] : group["users"].members())
    if (id != self) stars += player["currentVal"].integer();
  if (!_context.stateMachine().isInDuel()) startRefresh();
  _context.updateGroup(stars);
  repeatScore(group["users"][self]["currentVal"].integer());
}

// The game may have ended before the last stars were told.
void GrulokV2GSSync::repeatScore(int told) {
  const std::string& id = _context.eventIdGS();
  const int stars = ownStars();
  if (told >= stars || _context.phaseOneTimeLimit() < _context.now()) return;
  // The same number isn't repeated twice running: if 9 were told and 12 are stored, 12 is sent
  // once, and further answers of 9 send nothing until the stored number changes.
  if (std::exchange(_repeatedScore, stars) != stars) _client.updatePVPScore(id);
}

// ---- The player's place

void GrulokV2GSSync::requestFinalPosition() {
  _client.claimPVPReward(_context.eventIdGS());
}

// It comes until it's acknowledged, and moves the rank once.
void GrulokV2GSSync::onFinalReward(const std::string& eventId, const rt::Value& reward) {
  const rt::Value& moves = _events[eventId]["pvp"];
  // Returning here skips the acknowledgement too, so the reward can come again once the event is
  // known.
  if (!PVPEventInstance::isPosition(reward["position"]) || !moves.isObject()) return;
  User& user = _context.services().user;
  rt::Value &ranks = user.user_collaborative.grulokRank,
            &ranked = user.user_collaborative.grulok_events_ranked;
  // Each entry is an object with an event's id as its key and the position as its value. If the id
  // is there, the rank has been moved already and only the steps after this block are repeated.
  const bool isKnown = std::any_of(ranked.items().begin(), ranked.items().end(),
                                   [&](const rt::Value& each) { return each.has(eventId); });
  if (!isKnown) {
    const int position = reward["position"].integer();
    // The last entry is the present rank, or 1 if there is none. A move appends to the list and
    // stays between 1 and MAX_RANK, so a fall from 1 appends another 1.
    const int rank = ranks.size() > 0 ? ranks[ranks.size() - 1].integer() : 1;
    ranked.push(rt::Value::object({{eventId, position}}));
    if (position < moves["rank_up_num"].integer())
      ranks.push(std::min(rank + 1, MAX_RANK));
    else if (position > moves["rank_down_num"].integer())
      ranks.push(std::max(rank - 1, 1));
    user.syncStats();
  }
  _context.rankUpdated(eventId);
  _client.ackPVPReward(eventId);
}

// ---- What didn't get through

void GrulokV2GSSync::onFailure(const std::function<void()>& again) {
  if (!_failedCall) _failedCall = again;
  // Until the limit is reached, each failure starts the wait afresh; after that no new timer is
  // set.
  if (_retries == MAX_RETRIES) return;
  ++_retries;
  rt::Timers& timers = _context.services().timers;
  timers.cancel(std::exchange(_retry, {}));
  _retry = timers.every(secondsOf("timeToRetryFailedCalls", TIME_TO_RETRY_FAILED_CALLS), *this,
                        [this] { retry(); });
}

// When the network comes back, everything is asked for anyway.
void GrulokV2GSSync::retry() {
  // Offline the timer runs on and tries again after another interval. Online it's cancelled before
  // the call, so only a new failure can start it again.
  if (!_isOnline()) return;
  _context.services().timers.cancel(std::exchange(_retry, {}));
  _failedCall();
}

}  // namespace match
