/*
 * Runs the competitions of one type: keeps an instance for each event id, picks the one that is on
 * and sees an ended one through to its prize. Lists, groups and results come in from
 * PVPDataManager. onFinalReward() moves the rank and queues what is owed; takeNotice() later pays
 * from the queues and returns one notice at a time. A result is acknowledged to the server only
 * when no final prize of it is waiting. The queues and the answered events pass through persist()
 * and recover(), and init() makes instances of the recovered ones.
 */
#include "features/competitions/PVPEventManager.h"

#include <algorithm>

#include "app/NotificationType.h"
#include "config/ModelManager.h"
#include "config/TimeFormat.h"
#include "features/competitions/PVPTracking.h"
#include "features/rewards/RewardUtil.h"
#include "runtime/core/Log.h"

namespace match {
namespace {

// The server forgets competitions after two weeks.
constexpr size_t MOST_REMEMBERED = 50;

// A prize on the way goes by its place among all of them; the list has those that were reached.
int tierOf(const rt::Value& rewards, size_t index) {
  // An entry without "place" goes by its index in the list. Adding 1 keeps tier 0 free for the
  // final prize, which takeFinal() claims under the same event: place 2 is tier 3.
  return rewards[index]["place"].integer(static_cast<int>(index)) + 1;
}

// Merges by content, so that a notice shows 2 and 3 of the same thing as one entry of 5. Timed
// rewards add up their time in the same way.
void add(RewardsManager::Rewards& all, const RewardsManager::Rewards& more) {
  for (const RewardDef& reward : more) {
    const auto same = std::find_if(all.begin(), all.end(),
                                   [&](const RewardDef& each) { return each.content == reward.content; });
    if (same == all.end()) {
      all.push_back(reward);
    } else {
      same->amount += reward.amount;
      same->time += reward.time;
    }
  }
}

}  // namespace

PVPEventManager::PVPEventManager(const FeatureServices& services, PVPDataManager& data, const Names& names)
    : _services(services),
      _data(data),
      _player{services.user, services.clock, services.questions, data},
      _names(names) {}

void PVPEventManager::init() {
  const rt::Value& config = ModelManager::instance().data(ModelManager::PVP_CONFIG);
  _player.skipPhaseOne = config["skipPhaseOne"].boolean();
  // _known is what recover() has read, so recovering has to come before init().
  for (const auto& [id, known] : _known.members()) {
    const auto model = _models.emplace(id, makeInstance(id, known["definition"])).first->second;
    model->updateEventGroup(known["group"]);
  }
  // Now the instances stand for these. persist() starts from _known, so anything left here would
  // be written again even after its event was answered.
  _known = {};
  joinMap();
  setEnabled(config[_names.enabled].boolean());
  updateEventManager();
}

void PVPEventManager::setEnabled(bool enabled) {
  _enabled = enabled;
  // The data manager asks the server only for types that have an owner, so one that has never been
  // enabled causes no requests.
  if (enabled) _data.join(_names.type, *this);
}

// ---- Which one runs

PVPEventInstance* PVPEventManager::find(const std::string& eventId) const {
  const auto found = _models.find(eventId);
  return found == _models.end() ? nullptr : found->second.get();
}

PVPEventInstance* PVPEventManager::currentEventInstance() const {
  return find(_currentId);
}

int PVPEventManager::currentEventTimeLeft() const {
  const PVPEventInstance* current = currentEventInstance();
  return current ? current->timeLeftInSecond() : 0;
}

void PVPEventManager::updateManager() {
  // Forgetting what was asked lets askForResults() ask again for results that haven't come. Each
  // new list of events gets here through onEvents().
  _asked.clear();
  updateEventManager();
}

void PVPEventManager::updateEventManager() {
  // Cleared first, so that there is no current event when the type is off or nothing below fits.
  // Otherwise the first fitting one in the order of _models wins.
  _currentId.clear();
  if (!_enabled) return;
  for (const auto& [id, model] : _models) {
    if (!isListed(id) || !model->isValid() || !model->isCustomRequirementValid() || !model->isActive())
      continue;
    _currentId = id;
    break;
  }
  askForResults();
}

void PVPEventManager::askForResults() {
  if (!_enabled) return;
  // Walks a copy, so that the loop holds even if _models changes during a request.
  for (const auto& [id, model] : Models(_models)) {
    const bool isOver = model->isValid() && model->isExpired() && model->isCustomRequirementValid();
    // The insertion comes last in the condition: an id is noted only when its result is really
    // wanted, and is then asked for once until updateManager() clears the set.
    if (isOver && !isAnswered(id) && _asked.insert(id).second) _data.claimPVPReward(id);
  }
}

bool PVPEventManager::isAnswered(const std::string& eventId) const {
  return std::find(_expiredEvents.begin(), _expiredEvents.end(), eventId) != _expiredEvents.end();
}

// ---- What the server says

void PVPEventManager::onEvents(const rt::Value& events) {
  const std::string before = _currentId;
  std::vector<std::string> changed;
  // Begins an empty set, so events that are missing from this answer drop out of the list.
  _listed.emplace();
  for (const auto& [id, definition] : events.members()) {
    _listed->insert(id);
    if (PVPEventInstance* model = find(id); !model)
      _models.emplace(id, makeInstance(id, definition));
    else if (model->updateDefinition(definition))
      changed.push_back(id);
    if (_acknowledged.erase(id) > 0) _data.ackPVPReward(id);
  }
  updateManager();
  // The badge goes only if there was a current event before and updateManager() has found no
  // active one to follow it.
  if (!before.empty() && !currentEventActive())
    _services.bus.dispatchEventWith(NotificationType::REMOVE_BADGE_REQUEST, false,
                                    rt::Value::object({{"badgeType", badgeType()}}));
  if (!changed.empty()) store();
  // Told last, when the current event is chosen and the changes are stored, so that listeners read
  // the new state.
  for (const std::string& id : changed) _services.bus.dispatchEventWith(_names.groupUpdated, false, id);
}

// The server can forget it. It's told again when it next lists the event: it may be away, or not have listed
// this one yet.
void PVPEventManager::acknowledge(const std::string& eventId) {
  // Noted and stored before it is sent, so that it can be repeated even after a restart.
  _acknowledged.insert(eventId);
  store();
  _data.ackPVPReward(eventId);
}

// The result of one that has ended comes with its group.
bool PVPEventManager::wantsGroup(const std::string& eventId) const {
  const PVPEventInstance* model = find(eventId);
  // An unknown or running event always wants its group. An ended one wants it only while it has
  // neither group nor answer, because askForResults() passes over events without a group.
  return !model || !model->isExpired() || (!model->isValid() && !isAnswered(eventId));
}

void PVPEventManager::onGroup(const std::string& eventId, const rt::Value& group) {
  PVPEventInstance* model = find(eventId);
  if (!model) return;
  _fresh.insert(eventId);
  if (model->updateEventGroup(group)) {
    store();
    _services.bus.dispatchEventWith(_names.groupUpdated, false, eventId);
  }
  // It may have missed what was played without it.
  const int progress = model->progress();
  if (!model->isActive() || progress <= model->reportedProgress()) return;
  // If the server has heard of 12 and the profile says 15, the score is sent again. Should the
  // next group still say 12, 15 isn't repeated, but 16 would be.
  if (std::exchange(_repeatedScores[eventId], progress) != progress) _data.updatePVPScore(eventId);
}

void PVPEventManager::onIntermediateRewards(const std::string& eventId, const rt::Value& rewards) {
  if (!find(eventId)) return;
  for (size_t i = 0; i < rewards.size(); ++i) {
    // One unclaimed prize is enough to keep the whole list, as pay() skips the claimed ones. If
    // all are claimed, nothing is queued.
    if (_services.rewards.isClaimed({std::string(_names.prizes), eventId, tierOf(rewards, i)})) continue;
    _eventsIntermediateRewards.set(eventId, rewards.clone());
    return store();
  }
}

void PVPEventManager::onFinalReward(const std::string& eventId, const rt::Value& reward) {
  PVPEventInstance* model = find(eventId);
  if (!model) return;
  if (isAnswered(eventId)) {
    // The server still offers a result that was dealt with, so it is told once more. While a prize
    // waits, takeFinal() will do that after paying.
    if (!_eventsFinalReward.has(eventId)) acknowledge(eventId);
    return;
  }
  // A refused result isn't remembered as answered, so it is asked for again after the next
  // updateManager().
  if (!model->isPlace(reward["position"]))
    return rt::logWarning("no result of ", eventId, ": ", reward["position"], " in ", model->bandId());
  // Has to come before settle(), which may store through acknowledge(). A state saved with the
  // rank moved but the event unanswered would move the rank a second time.
  _expiredEvents.push_back(eventId);
  if (_expiredEvents.size() > MOST_REMEMBERED) _expiredEvents.erase(_expiredEvents.begin());
  // Who hasn't qualified gets neither prize nor change of rank.
  if (model->localPhase() == 2) settle(*model, reward["position"].integer());
  store();
}

// ---- How it has ended

void PVPEventManager::settle(PVPEventInstance& model, int position) {
  const std::string& id = model.eventId();
  const rt::Value bonus = model.getBonus(position);
  // A place with prizes pays nothing to a player without progress.
  const bool isPaid = bonus.size() > 0 && model.madeProgress();
  if (isPaid) _eventsFinalReward.set(id, rt::Value::object({{"position", position}, {"bonus", bonus}}));
  if (showsFinalRanking()) _finalRankings.insert(id);
  // Before syncStats(), so that the new rank is part of what is synced.
  const std::string_view result = moveRank(model, position);
  _services.user.syncStats();
  trackResult(model, result, result == "promoted" ? getCurrentRank() : 0);
  // A queued prize is acknowledged by takeFinal() once it is claimed.
  if (!isPaid) acknowledge(id);
}

std::string_view PVPEventManager::moveRank(const PVPEventInstance& model, int position) {
  if (model.canRankUp(position)) {
    // Counts from the band of this event, not from the player's current rank: band 3 leads to 4.
    // The highest band stays where it is and still reports "promoted".
    setCurrentRank(std::min(model.band() + 1, MAX_RANK));
    // The rank rises even without progress, but then no notice is queued.
    if (model.madeProgress()) _eventsRankChanged.set(model.eventId(), getCurrentRank());
    return "promoted";
  }
  if (!model.canRankDown(position)) return "same_rank";
  setCurrentRank(std::max(model.band() - 1, 1));
  return "demoted";
}

int PVPEventManager::getCurrentRank() const {
  const rt::Value& ranks = _services.user.user_pvp.pvp_events_rank;
  // The list is a history whose last entry counts; an empty one means rank 1.
  return ranks.size() > 0 ? ranks[ranks.size() - 1].integer() : 1;
}

void PVPEventManager::setCurrentRank(int rank) {
  rt::Value& ranks = _services.user.user_pvp.pvp_events_rank;
  // Only a change is added: after 1, 2 another 2 leaves the list alone, and a 3 makes it 1, 2, 3.
  if (ranks.size() == 0 || ranks[ranks.size() - 1].integer() != rank) ranks.push(rank);
}

// ---- Prizes

rt::Value PVPEventManager::sumByType(const rt::Value& rewards) {
  rt::Value sum = rt::Value::object();
  for (const rt::Value& reward : rewards.items()) {
    const std::string& type = reward["type"].text();
    // Two rewards of one type with 50 and 20 become a single entry of 70.
    sum.set(type, sum[type].number() + reward["amount"].number());
  }
  return sum;
}

std::optional<PVPNotice> PVPEventManager::takeNotice() {
  // The order matters: a final prize is looked at only when there is no notice of prizes on the
  // way, and a new rank only when neither has one.
  std::optional<PVPNotice> notice = takeIntermediate();
  if (!notice) notice = takeFinal();
  return notice ? notice : takeRankUp();
}

bool PVPEventManager::pay(const std::string& eventId, int tier, const rt::Value& promised,
                          RewardsManager::Rewards& won) const {
  RewardsManager& manager = _services.rewards;
  const Occasion occasion{std::string(_names.prizes), eventId, tier};
  const RewardsManager::Rewards rewards = manager.generateRewardsArray(promised);
  // True means that nothing is owed any more, also when this call has paid nothing; the caller may
  // then drop the entry.
  if (rewards.empty() || manager.isClaimed(occasion)) return true;
  add(won, RewardUtil::claimRewards(manager, occasion, rewards, rt::join(_names.prizes, '_'),
                                    RewardUtil::TRACK_EVENT_BONUS, _names.prizes));
  // Asked again after claiming. False keeps the entry queued for another try.
  return manager.isClaimed(occasion);
}

// Each of them is an occasion of its own, since more may come later.
std::optional<PVPNotice> PVPEventManager::takeIntermediate() {
  if (_player.skipPhaseOne) return {};
  for (const auto& [id, rewards] : rt::Value(_eventsIntermediateRewards.clone()).members()) {
    PVPNotice notice{.kind = PVPNotice::Kind::ON_THE_WAY};
    bool areAllPaid = true;
    for (size_t i = 0; i < rewards.size(); ++i)
      areAllPaid &= pay(id, tierOf(rewards, i), sumByType(rt::Value::list({rewards[i]})), notice.rewards);
    // A list with an unpaid prize stays whole; the next round passes over its claimed tiers.
    if (areAllPaid) _eventsIntermediateRewards.remove(id);
    store();
    if (!notice.rewards.empty()) return notice;
  }
  return {};
}

std::optional<PVPNotice> PVPEventManager::takeFinal() {
  for (const auto& [id, result] : rt::Value(_eventsFinalReward.clone()).members()) {
    PVPNotice notice{.kind = PVPNotice::Kind::FINAL, .position = result["position"].integer()};
    // A prize that can't be claimed now stays queued and doesn't hold up those of other events.
    if (!pay(id, 0, sumByType(result["bonus"]), notice.rewards)) continue;
    _eventsFinalReward.remove(id);
    // Stores too, so the removal above needs no store() of its own.
    acknowledge(id);
    if (!notice.rewards.empty()) return notice;
  }
  return {};
}

std::optional<PVPNotice> PVPEventManager::takeRankUp() {
  if (_eventsRankChanged.size() == 0) return {};
  // The pair is copied, because the entry is removed before its rank is used.
  const auto [id, rank] = _eventsRankChanged.members().front();
  _eventsRankChanged.remove(id);
  store();
  return PVPNotice{.kind = PVPNotice::Kind::RANK_UP, .rank = rank.integer()};
}

// ---- Progress

// Every win makes the ranking worth another look.
void PVPEventManager::levelWon(const LevelDef&, int, int) {
  if (currentEventActive()) _shown[_currentId].leaderboard = false;
}

void PVPEventManager::score(int amount) {
  // The caller has to make sure that there is a current event; it is used here without a check.
  PVPEventInstance& model = *currentEventInstance();
  const PVPTracking tracking(_services, model);
  // Has to come before count(): a tracked score below 1 marks the start of taking part.
  if (trackedScore(model) < 1) tracking.start(_names.task);
  model.count(amount);
  // The server goes by the count in the profile, so that is synced before the score is announced.
  _services.user.syncStats();
  _data.updatePVPScore(_currentId);
  store();
  if (const int score = trackedScore(model); score > 0) tracking.update(_names.prizes, score);
}

void PVPEventManager::trackResult(const PVPEventInstance& model, std::string_view result, int newRank) {
  const PVPTracking tracking(_services, model);
  const int score = trackedScore(model);
  // The same score isn't tracked twice in a row, while the rank is reported each time, with 0
  // unless the player was promoted.
  if (std::exchange(_lastTrackedScore, score) != score) tracking.update(_names.task, score, result);
  tracking.rank(_names.task, newRank);
}

// ---- What is kept

rt::Value PVPEventManager::persist(std::string_view) {
  // Until init() has run, recovered events exist only in _known; starting from it keeps them if
  // something is saved before that.
  rt::Value known = _known.isObject() ? _known.clone() : rt::Value::object(), expired = rt::Value::list(),
            acknowledged = rt::Value::list();
  const auto now = static_cast<double>(_services.clock.epochMilliseconds());
  // Keeps only listed events with a group that are unanswered and not past "expiresAt". Without
  // that field the default of now + 1 lets them through.
  for (const auto& [id, model] : _models)
    if (isListed(id) && model->isValid() && !isAnswered(id) &&
        model->definition()["expiresAt"].number(now + 1) > now)
      known.set(id, rt::Value::object({{"definition", model->definition()}, {"group", model->group()}}));
  for (const std::string& id : _expiredEvents) expired.push(id);
  for (const std::string& id : _acknowledged) acknowledged.push(id);
  return rt::Value::object({{"_eventsIntermediateRewards", _eventsIntermediateRewards},
                            {"_eventsFinalReward", _eventsFinalReward},
                            {"_eventsRankChanged", _eventsRankChanged},
                            {"expiredEvents", expired},
                            {"acknowledged", acknowledged},
                            {"_lastEventId", _lastEventId},
                            {"known", known}});
}

void PVPEventManager::recover(std::string_view, uint32_t, const rt::Value& blob) {
  const auto take = [&](const char* name, rt::Value& value) {
    // A field that is missing or no object leaves the value as it was.
    if (blob[name].isObject()) value = blob[name].clone();
  };
  take("_eventsIntermediateRewards", _eventsIntermediateRewards);
  take("_eventsFinalReward", _eventsFinalReward);
  take("_eventsRankChanged", _eventsRankChanged);
  // Works on the three queues just read, so it has to follow them.
  readOlder();
  take("known", _known);
  for (const rt::Value& id : blob["expiredEvents"].items()) _expiredEvents.push_back(id.text());
  for (const rt::Value& id : blob["acknowledged"].items()) _acknowledged.insert(id.text());
  if (blob["_lastEventId"]) _lastEventId = blob["_lastEventId"].text();
}

// Older releases have kept all of it by the player, and new ranks also after they were shown.
void PVPEventManager::readOlder() {
  const auto replace = [](rt::Value& kept, const auto& isOlder, const auto& read) {
    for (const auto& [id, entry] : rt::Value(kept.clone()).members()) {
      if (!isOlder(entry)) continue;
      // The older form has the player's id between event and value. The first entry's value is
      // taken, and an empty entry is dropped.
      const rt::Value waiting = entry.size() > 0 ? read(entry.members().front().second) : rt::Value();
      kept.remove(id);
      if (waiting) kept.set(id, waiting);
    }
  };
  const auto isObject = [](const rt::Value& entry) { return entry.isObject(); };
  replace(_eventsIntermediateRewards, isObject, [](const rt::Value& rewards) { return rewards; });
  // Both forms are objects here, so the missing "position" gives the older one away.
  replace(
      _eventsFinalReward, [](const rt::Value& result) { return !result.has("position"); },
      [](const rt::Value& result) { return result; });
  // A rank is now a plain number, so an object is older: one with rank 4 that hasn't been shown
  // becomes 4, and a shown one goes.
  replace(_eventsRankChanged, isObject,
          [](const rt::Value& change) { return change["hasPopupShown"] ? rt::Value() : change["rank"]; });
}

}  // namespace match
