/*
 * Moves quests from state to state by judging the requirements in the settings against the
 * player's state. changeState() decides whether a move is allowed and marks the records dirty;
 * update() then hands them on. With version 1 the work is done on a clone of the records, with
 * version 2 on the state itself, and quests() hides the difference. onStartup() has to run first,
 * as it takes that clone and adds missing records. A quest tied to another game is judged by that
 * game's state, which is fetched and kept by game id.
 */
#include "gs/quests/DefaultQuestManager.h"

#include <algorithm>

#include "gs/core/APIError.h"
#include "gs/core/DataUtils.h"
#include "gs/core/GSEvent.h"
#include "gs/di/Service.h"
#include "gs/quests/recurrence/Recurrence.h"
#include "runtime/core/Json.h"
#include "runtime/core/Numbers.h"

namespace gs {
namespace {

// Where a quest's record keeps its evaluated variables: those taken from this game's state, and
// those from the other game's.
constexpr const char *VARS = "vars", *XPROMO_VARS = "xPromoVars";
// The clock that schedules go by.
constexpr const char* TIMEZONE = "America/Los_Angeles";

int stateOf(const rt::Value& record) {
  return record[QuestState::STATE_STR].integer();
}

// A quest starts locked, and runUnlockRequirementsCheck() takes it from there.
rt::Value newRecord() {
  return rt::Value::object({{std::string(QuestState::STATE_STR), QuestState::LOCKED}});
}

// By their keys; those of a list are its places.
rt::Value completionOf(const rt::Value& quest) {
  // A list of two requirements comes out with the keys "0" and "1", so that both forms can be
  // walked as members.
  const rt::Value& requirements = quest["completion"];
  if (!requirements.isList()) return requirements;
  rt::Value byKey = rt::Value::object();
  for (size_t i = 0; i < requirements.size(); ++i) byKey.set(std::to_string(i), requirements[i]);
  return byKey;
}

// Numbers and texts count as the same when they read the same, so 3 equals "3" and a mere change
// of type in the settings doesn't open the reward again. A missing version equals only another
// missing one.
bool isSameVersion(const rt::Value& one, const rt::Value& other) {
  if (one.isNone() || other.isNone()) return one.isNone() && other.isNone();
  return one == other || (!one.isObject() && !one.isList() && rt::toText(one) == rt::toText(other));
}

}  // namespace

// The services are listed in the constructor's order, which has to stay the same in both.
const rt::Class& DefaultQuestManager::type() {
  static const rt::Class& type =
      service<DefaultQuestManager, SystemServices, Configuration, StateManager, AsyncOpManager, Environment,
              Persistence>("com.orvo.gs.quests.DefaultQuestManager");
  return type;
}
RT_CLASS(DefaultQuestManager)

DefaultQuestManager::DefaultQuestManager(rt::Ref<SystemServices> system, rt::Ref<Configuration> configuration,
                                         rt::Ref<StateManager> state, rt::Ref<AsyncOpManager> asyncOps,
                                         rt::Ref<Environment> environment, rt::Ref<Persistence> persistence)
    : _system(std::move(system)),
      _configuration(std::move(configuration)),
      _state(std::move(state)),
      _asyncOps(std::move(asyncOps)),
      _persistence(std::move(persistence)),
      _version(environment->startupInfo()["version"].integer()),
      _requirements(_system) {
  // Lets definitions be looked up before onStartup(), which reads them once more.
  readDefinitions();
}

// Both events fetch the states of the other games again, so progress made there shows when the
// player comes to one of these screens.
void DefaultQuestManager::onCreated() {
  for (const GSEvent::Name each : {GSEvent::MAP_READY, GSEvent::PLAY_SCREEN})
    _system->on(each, *this, [this](rt::Event&) { updateXpromoUserStates(); });
  _persistence->registerSource(*this);
}

// The copy comes first because with version 1 quests() is that copy. The listeners come last, so
// the update made here doesn't call them.
void DefaultQuestManager::onStartup() {
  copyQuests();
  readDefinitions();
  for (const auto& [id, definition] : _definitions.members()) {
    // Quests with a record keep it, and with it the player's progress.
    if (quests().has(id)) continue;
    quests().set(id, newRecord());
    isDirty = true;
    validateSubquests(id);
  }
  update();
  _configuration->on(Configuration::CHANGE, *this, [this](rt::Event&) { reconfigureQuests(); });
  _state->on(GSStateEvent::CHANGE, *this, [this](rt::Event&) { copyQuests(); });
}

// ---- What is kept

const rt::Value& DefaultQuestManager::userState() const {
  const rt::Value& state = _state->userState();
  // Thrown rather than returning none, so that no quest is judged or written before there is a
  // state.
  if (state.isNone()) throw APIError("state object has not been created yet");
  return state;
}

// Returns the object that changes are to be made on. With version 2 it is made in the player's
// state if it isn't there, so even a lookup can add an empty "quests".
rt::Value DefaultQuestManager::quests() {
  if (_version == 1) return _copy;
  rt::Value state = userState();
  if (!state["quests"].isObject()) state.set("quests", rt::Value::object());
  return state["quests"];
}

// Replaces the copy as a whole. A record taken from the old copy is then no longer the one in use,
// so look it up again after anything that may change the state.
void DefaultQuestManager::copyQuests() {
  if (_version != 1) return;
  const rt::Value& quests = userState()["quests"];
  _copy = DataUtils::objectOr(quests).clone();
}

void DefaultQuestManager::readDefinitions() {
  // Cloned, so definitions stay as they are until this is called again. Without a usable object
  // they become none, which reconfigureQuests() takes as a sign that there are no quests at all.
  const rt::Value& definitions = _configuration->data()["__gs"]["quests"];
  _definitions = definitions.isObject() ? definitions.clone() : rt::Value();
}

// Hands over what changeState() and others have marked, and does nothing when nothing is marked.
// Methods that move quests call it at their end, so several moves go out together.
void DefaultQuestManager::update() {
  // The flag is cleared before the call, so an update() from within it finds nothing to do, and a
  // change made meanwhile marks the records again.
  if (!std::exchange(isDirty, false)) return;
  if (_version != 1 && _version != 2) throw APIError("Unknown version: %s", _version);
  // Version 1 sends the whole copy as an operation. With version 2 the records are already part of
  // the state, which only has to be told.
  _version == 1 ? _state->syncOp("UpdateQuestsOp", _copy) : _state->update();
}

void DefaultQuestManager::recover(std::string_view, uint32_t, const rt::Value& blob) {
  const rt::Value& cache = blob["questRecurrenceCache"];
  _questRecurrenceCache = DataUtils::objectOr(cache);
}

// Just the recurrence dates are saved here; the quests' records travel with the player's state.
rt::Value DefaultQuestManager::persist(std::string_view) {
  return rt::Value::object({{"questRecurrenceCache", _questRecurrenceCache}});
}

rt::Value DefaultQuestManager::getQuestConfig(Id id) const {
  if (_definitions.isNone()) {
    _logger.warn("Error in reading quest config data - quest data possibly changed for quest: %s", id);
  }
  return DataUtils::orNull(definition(id));
}

rt::Value DefaultQuestManager::getQuestState(Id id) {
  return DataUtils::orNull(quests()[id]);
}

rt::Value DefaultQuestManager::getQuestStates(int state) {
  rt::Value found = rt::Value::object();
  for (const auto& [id, record] : quests().members())
    if (stateOf(record) == state) found.set(id, record);
  return found;
}

// ---- From state to state

bool DefaultQuestManager::changeState(Id id, int newState, bool force) {
  // The record shares its object with quests(), so setting the state on it below changes the kept
  // one.
  rt::Value record = quests()[id];
  if (record.isNone()) return false;
  const int state = stateOf(record);
  // With `force` the state it comes from doesn't matter, not even when it is the new one already.
  const auto isOneOf = [&](std::initializer_list<int> states) {
    return force || std::ranges::find(states, state) != states.end();
  };
  // A locked quest can't go straight to in progress, and rewards follow only on completion. The
  // remaining states, such as locked or expired, can be reached from any other state. A refused
  // move changes nothing and sends no event.
  const bool isAllowed =
      newState == QuestState::IN_PROGRESS ? isOneOf({QuestState::AVAILABLE, QuestState::ABLE_TO_COMPLETE})
      : newState == QuestState::COMPLETED ? isOneOf({QuestState::IN_PROGRESS, QuestState::ABLE_TO_COMPLETE})
      : newState == QuestState::REWARDS_GRANTED ? isOneOf({QuestState::COMPLETED})
                                                : state != newState;
  if (!isAllowed) return false;
  record.set(QuestState::STATE_STR, newState);
  // Only marked here: the caller has to call update(), or the move waits for the next one.
  isDirty = true;
  dispatchEventWith(QuestEvent::QUEST_STATE_CHANGED, false, nullptr);
  return true;
}

// The order decides. A quest that meets its completion and its expiration in the same pass is
// completed first, and the expiry check, which looks only at quests in progress, then passes it
// by.
void DefaultQuestManager::runChecks() {
  runCompletionRequirementsCheck();
  runExpireRequirementsCheck();
  runUnlockRequirementsCheck();
  runRevertCompletionCheck();
}

void DefaultQuestManager::check(int state, const std::function<void(const std::string& id)>& act) {
  // Collected beforehand, since `act` changes the very states by which they are chosen.
  const rt::Value found = getQuestStates(state);
  // Whoever hears of one of them may have moved another.
  for (const auto& [id, record] : found.members())
    if (stateOf(quests()[id]) == state) act(id);
  update();
}

void DefaultQuestManager::runUnlockRequirementsCheck() {
  check(QuestState::LOCKED, [this](const std::string& id) {
    if (checkUnlockedRequirements(id)) changeState(id, QuestState::AVAILABLE);
  });
}

void DefaultQuestManager::runCompletionRequirementsCheck() {
  check(QuestState::IN_PROGRESS, [this](const std::string& id) {
    // A manual quest stops one step short and waits for completeManualQuest(); the others are
    // completed at once.
    if (checkCompletionRequirements(id))
      changeState(id, isManual(id) ? QuestState::ABLE_TO_COMPLETE : QuestState::COMPLETED);
  });
}

void DefaultQuestManager::runExpireRequirementsCheck() {
  check(QuestState::IN_PROGRESS, [this](const std::string& id) {
    if (checkExpireRequirements(id)) expire(id);
  });
}

void DefaultQuestManager::runRevertCompletionCheck() {
  check(QuestState::ABLE_TO_COMPLETE, [this](const std::string& id) {
    // Takes a manual quest back when its requirements no longer hold, for instance when the items
    // it asks for were spent before the player claimed it.
    if (isManual(id) && !checkCompletionRequirements(id)) changeState(id, QuestState::IN_PROGRESS);
  });
}

// Those that haven't ended yet go with it.
void DefaultQuestManager::expire(const std::string& id) {
  // A quest that has expired already refuses the move, which also ends the recursion when
  // subquests refer to each other in a circle.
  if (!changeState(id, QuestState::EXPIRED)) return;
  for (const rt::Value& each : definition(id)["subquests"].items()) {
    const rt::Value record = quests()[each.text()];
    // Relies on the numeric order of the states: those above in progress are left as they are.
    if (record.isObject() && stateOf(record) <= QuestState::IN_PROGRESS) expire(each.text());
  }
}

// True means that the quest has started or, when another game judges it, that the question is on
// its way. The state changes only when the answer comes.
bool DefaultQuestManager::activateQuest(Id id) {
  const rt::Value record = quests()[id];
  const int state = stateOf(record);
  if (state != QuestState::AVAILABLE && state != QuestState::ABLE_TO_COMPLETE) return false;
  // Evaluated at the start, so the variables hold the values from which progress is counted.
  evalLocals(id, userState(), VARS);
  const std::string gameId = definition(id)["xPromoGameId"].text();
  if (gameId.empty()) {
    changeState(id, QuestState::IN_PROGRESS);
    update();
    return true;
  }
  // The id is copied into a string since the view may not last until the answer. The quest starts
  // whether or not the state was learned; changeState() checks again, as the quest may have moved
  // meanwhile.
  xPromoUserStateOp(gameId, [this, id = std::string(id)](bool) {
    evalLocals(id, getCompletionUState(id), XPROMO_VARS);
    changeState(id, QuestState::IN_PROGRESS);
    update();
  });
  return true;
}

bool DefaultQuestManager::completeManualQuest(Id id) {
  // The move comes last because it is the one with an effect. It is allowed from in progress too,
  // so the player needn't wait for the next check.
  const bool isDone =
      isManual(id) && checkCompletionRequirements(id) && changeState(id, QuestState::COMPLETED);
  update();
  return isDone;
}

// Works from any state, a locked one included, and looks at no requirements. It fails only when
// the quest has no record.
bool DefaultQuestManager::forceComplete(Id id) {
  const bool isDone = changeState(id, QuestState::COMPLETED, true);
  update();
  return isDone;
}

bool DefaultQuestManager::isCompleted(Id id) {
  const int state = stateOf(quests()[id]);
  return state == QuestState::COMPLETED || state == QuestState::REWARDS_GRANTED;
}

void DefaultQuestManager::resetQuest(Id id) {
  reset(std::string(id));
  update();
}

// A quest that is locked already stops here together with its subquests, which also ends a circle
// of them.
void DefaultQuestManager::reset(const std::string& id) {
  const rt::Value quest = definition(id);
  if (quest.isNone() || !changeState(id, QuestState::LOCKED)) return;
  // The old variables are replaced, so the quest doesn't count from where it stood before.
  evalLocals(id, userState(), VARS);
  if (quest["xPromoGameId"]) evalLocals(id, getCompletionUState(id), XPROMO_VARS);
  for (const rt::Value& each : quest["subquests"].items()) reset(each.text());
}

// ---- Rewards

// Whoever gets it can count on it: the quest has given it only when it is there.
rt::Value DefaultQuestManager::getReward(Id id) {
  const rt::Value quest = definition(id);
  rt::Value record = quests()[id];
  // Completed is the one state that yields a reward, so a second call gets null.
  if (quest.isNone() || stateOf(record) != QuestState::COMPLETED) return nullptr;
  try {
    const rt::Value reward = buildReward(quest);
    // Kept to be compared with the settings later: when they have another version, reconfigure()
    // makes the reward available again.
    record.set("rewardsVersion", DataUtils::orNull(quest["rewardsVersion"]));
    changeState(id, QuestState::REWARDS_GRANTED);
    update();
    return reward;
  } catch (const std::exception& error) {
    _logger.warn("rewards and/or rewardsVersion have not been defined in quest config for quest %s.", id,
                 error);
    // Something failed after the move, such as the update. The quest goes back to completed so the
    // reward can be asked for again; this needs force, as the ordinary rules don't allow that way.
    if (stateOf(record) == QuestState::REWARDS_GRANTED) changeState(id, QuestState::COMPLETED, true);
    return nullptr;
  }
}

// A reward with a "source" is read from the player's state. When nothing is found there, or there
// is no source, the entry in the settings counts.
rt::Value DefaultQuestManager::buildReward(const rt::Value& quest) const {
  rt::Value rewards = rt::Value::object();
  for (const auto& [key, entry] : quest["rewards"].members()) {
    const rt::Value& source = entry["source"];
    if (rt::Value own = source ? DataUtils::getProperty(userState(), source.text()) : rt::Value()) {
      // Only the second way changes the state in place.
      if (_version == 1) own = own.clone();
      // Old entries have the number under "value": {"value": 5} becomes {"amount": 5}.
      if (own["value"]) {
        _logger.warn("Old format in custom reward source was detected: %s", rt::writeJson(own));
        own.set("amount", own["value"]);
        own.remove("value");
      }
      rewards.set(key, own);
      continue;
    }
    // An entry with both names isn't old, and its "amount" counts.
    const bool isOld = entry.has("value") && !entry.has("amount");
    if (isOld) _logger.warn("Old format in reward was detected: %s", rt::writeJson(entry));
    rewards.set(key, rt::Value::object({{"type", DataUtils::orNull(entry["type"])},
                                        {"amount", DataUtils::orNull(entry[isOld ? "value" : "amount"])},
                                        {"data", DataUtils::orNull(entry["data"])}}));
  }
  return rewards;
}

// ---- What a quest asks for

bool DefaultQuestManager::checkUnlockedRequirements(const std::string& id) {
  const rt::Value quest = definition(id);
  const rt::Value &unlock = quest["unlock"], &rule = quest["recurrence"];
  // With neither condition a quest doesn't unlock by itself. With both, both have to hold.
  if (!unlock && !rule) return false;
  if (unlock && !_requirements.ParseAndEvalReq(unlock, userState(), rt::Value::object(), SessionStore))
    return false;
  return !rule || isWithinRecurrence(id, rule);
}

bool DefaultQuestManager::isWithinRecurrence(const std::string& id, const rt::Value& rule) {
  using namespace recurrence;
  // The dates are worked out once and saved. From then on the rule isn't read again until
  // removeRecurrenceCacheEntry() drops the entry.
  if (!_questRecurrenceCache.has(id)) {
    rt::Value dates = rt::Value::list();
    for (const CalendarDate& date : Recurrence::getDates(RecurrencePattern(rule)))
      dates.push(date.universal());
    rt::Value entry = rt::Value::object({{"dates", dates}});
    // Kept with the dates because the check below reads nothing but the entry.
    if (rule["duration"].isText()) entry.set("duration", rule["duration"]);
    _questRecurrenceCache.set(id, entry);
    _persistence->persist(*this);
  }
  const rt::Value& entry = _questRecurrenceCache[id];
  RecurrenceEvaluator::Dates dates;
  for (const rt::Value& date : entry["dates"].items())
    dates.push_back(CalendarDate::atUniversal(static_cast<int64_t>(date.number())));
  std::optional<Duration> duration;
  if (entry["duration"]) duration.emplace(entry["duration"].text());
  return Recurrence::inRecurrence(_system->epochMilliseconds(), dates, TIMEZONE, duration);
}

void DefaultQuestManager::removeRecurrenceCacheEntry(Id id) {
  if (_questRecurrenceCache.remove(id)) _persistence->persist(*this);
}

bool DefaultQuestManager::isManual(Id id) const {
  const rt::Value& manual = definition(id)["manualcomplete"];
  return manual == "true" || manual == "True";
}

// The state by which completion is judged. For another game it is none until that game's state has
// been learned.
rt::Value DefaultQuestManager::getCompletionUState(Id id) const {
  const std::string gameId = definition(id)["xPromoGameId"].text();
  return gameId.empty() ? userState() : _xPromoUserStates[gameId];
}

bool DefaultQuestManager::checkCompletionRequirements(Id id) {
  const rt::Value requirements = completionOf(definition(id)), record = quests()[id],
                  state = getCompletionUState(id);
  // While the other game's state is unknown the quest counts as not complete, rather than being
  // judged by this game's.
  if (requirements.isNone() || record.isNone() || state.isNone()) return false;
  // Variables from the other game go first, since the requirements are judged against that game's
  // state.
  const rt::Value& own = record.has(XPROMO_VARS) ? record[XPROMO_VARS] : record[VARS];
  const rt::Value locals = DataUtils::objectOr(own);
  const auto isMet = [&](const rt::Value& each) {
    return _requirements.ParseAndEvalReq(each, state, locals, SessionStore);
  };
  // An empty set of requirements is met, while a missing one was turned down above.
  return std::ranges::all_of(requirements.members(), [&](const auto& each) { return isMet(each.second); });
}

// It may look at other quests.
bool DefaultQuestManager::checkExpireRequirements(Id id) {
  const rt::Value requirement = definition(id)["expiration"], record = quests()[id];
  if (requirement.isNone()) return false;
  const rt::Value locals = DataUtils::objectOr(record[VARS]);
  return _requirements.ParseAndEvalReq(requirement, quests(), locals, SessionStore);
}

// Evaluates the definition's "vars" against `state` and stores them in the record under `into`.
// The new set replaces the old one, so variables that are gone from the settings go from the
// record too.
void DefaultQuestManager::evalLocals(Id id, const rt::Value& state, const char* into, bool keeps) {
  const rt::Value wanted = definition(id)["vars"];
  rt::Value record = quests()[id];
  if (wanted.isNone() || record.isNone()) return;
  const rt::Value before = record[into];
  // One time for the whole set, so variables that use "ts" agree with each other.
  const rt::Value locals = rt::Value::object({{"ts", _system->epochMilliseconds()}});
  rt::Value values = rt::Value::object();
  for (const auto& [name, definition] : wanted.members()) {
    const rt::Value value = _requirements.evaluate(rt::toText(definition["value"]), state, locals);
    // With `keeps`, a variable stored as 10 stays 10 though it would now come out as 15, so a
    // change of settings doesn't move a running quest's goal. "forceReconfig" lets the 15 through.
    const bool stays = keeps && !before[name].isNone() && !definition["forceReconfig"];
    if (stays || !value.isNone()) values.set(name, stays ? before[name] : value);
  }
  record.set(into, values);
}

// Null when the quest is unknown or has no record, an empty object when it asks for nothing.
rt::Value DefaultQuestManager::getProgress(Id id) {
  const rt::Value quest = definition(id), record = quests()[id];
  if (quest.isNone()) return nullptr;
  rt::Value progress = rt::Value::object();
  const rt::Value requirements = completionOf(quest);
  if (requirements.isNone()) return progress;
  if (record.isNone()) return nullptr;
  const bool isElsewhere = static_cast<bool>(quest["xPromoGameId"]);
  const rt::Value globals = getCompletionUState(id), locals = record[isElsewhere ? XPROMO_VARS : VARS];
  const int state = stateOf(record);
  for (const auto& [key, requirement] : requirements.members()) {
    const std::string expression =
        rt::toText(requirement["progress"] ? requirement["progress"] : requirement["eval"]);
    double done = 0;
    // Not evaluated any more: what was collected may have been spent since, and a completed quest
    // would fall below 100.
    if (isCompleted(id)) {
      done = 100;
    } else if (state == QuestState::IN_PROGRESS || state == QuestState::ABLE_TO_COMPLETE) {
      // Left out of the answer rather than shown as 0, as there is nothing to measure it by.
      if (!requirement["progress"] && !requirement["eval"]) continue;
      try {
        // Whether the other game is installed is told from its state alone: knowing one counts as
        // 100.
        done = expression == QuestRequirements::INSTALLED
                   ? (isElsewhere && !globals.isNone() ? 100 : 0)
                   : _requirements.progressOf(requirement, expression, globals, locals);
      } catch (const std::exception& error) {
        _logger.warn("The progress of quest %s", id, error);
        // A requirement that can't be evaluated is missing from the answer, and the others are
        // still told.
        continue;
      }
    }
    // Without a label in the settings, 40 gives "40% done.".
    const char* unit = requirement["label"].isNone() ? "% done." : "";
    progress.set(key, rt::Value::object({{"progress", done}, {"label", rt::numberText(done) + unit}}));
  }
  return progress;
}

// In milliseconds: an end at 5000 asked for at 3000 gives 2000. It is -1 without an end, and an
// end that has passed gives a negative number too.
double DefaultQuestManager::getTimeToExpiration(Id id) {
  const rt::Value end = quests()[id][VARS]["expiresAt"];
  return end ? rt::toNumber(end) - _system->epochMilliseconds() : -1;
}

// ---- Changed settings

void DefaultQuestManager::reconfigureQuests() {
  readDefinitions();
  // Runs before the loop below, so that records without a definition are gone by then.
  notifyRemovedQuests();
  rt::Value again = rt::Value::list();
  for (const auto& [id, definition] : rt::Value(_definitions).members()) {
    // A fault in one of them is none of the others'.
    try {
      if (reconfigure(id)) again.push(id);
    } catch (const std::exception& error) {
      _logger.error("The settings of quest %s", id, error);
    }
  }
  // Sent once with all the ids, after the loop, when the quests are back in the completed state
  // and their rewards can be fetched.
  if (again.size() > 0) dispatchEventWith(QuestEvent::REWARDS_CONFIG_CHANGE, false, again);
  if (rt::Value state = userState(); _definitions.isNone() && _version != 1) state.remove("quests");
  isDirty = true;
  update();
}

// Works in three passes: collect, tell, remove. Listeners still find the records while they are
// told, and nothing is removed from the object being walked.
void DefaultQuestManager::notifyRemovedQuests() {
  rt::Value removed = rt::Value::object();
  for (const auto& [id, record] : quests().members())
    if (!_definitions.has(id)) removed.set(id, record);
  for (const auto& [id, record] : removed.members())
    dispatchEventWith(QuestEvent::QUEST_REMOVED, false, rt::Value::object({{"id", id}, {"quest", record}}));
  for (const auto& [id, record] : removed.members()) quests().remove(id);
}

bool DefaultQuestManager::reconfigure(const std::string& id) {
  // The state is read before a missing record is made, so a quest new in the settings isn't taken
  // for a running one below.
  const rt::Value record = quests()[id], quest = definition(id);
  const int state = stateOf(record);
  // The reward has changed since it was given, so the quest is completed again and getReward()
  // will give the new one. True puts it on the list of REWARDS_CONFIG_CHANGE.
  if (state == QuestState::REWARDS_GRANTED &&
      !isSameVersion(record["rewardsVersion"], quest["rewardsVersion"]))
    return changeState(id, QuestState::COMPLETED, true);
  if (record.isNone()) quests().set(id, newRecord());
  validateSubquests(id);
  if (state != QuestState::IN_PROGRESS) return false;
  if (const std::string gameId = quest["xPromoGameId"].text(); !gameId.empty()) {
    // Taken out of progress while the question is on its way, so the checks don't judge it by old
    // variables. It returns to progress when the state is known.
    changeState(id, QuestState::AVAILABLE);
    xPromoUserStateOp(gameId, [this, id](bool isKnown) {
      if (!isKnown) return;
      evalLocals(id, getCompletionUState(id), XPROMO_VARS, true);
      changeState(id, QuestState::IN_PROGRESS);
      update();
    });
  }
  // Variables that have a value keep it, so a running quest mainly gains those that are new in the
  // settings.
  evalLocals(id, userState(), VARS, true);
  return false;
}

void DefaultQuestManager::validateSubquests(Id id) const {
  for (const rt::Value& each : definition(id)["subquests"].items())
    if (!_definitions.has(each.text()))
      _logger.warn("Error. Subquest %s was not defined in the quest config.", each);
}

// ---- Quests that another game judges

void DefaultQuestManager::xPromoUserStateOp(const std::string& gameId, Answered answered) {
  // Without a game id there is nothing to ask, and `answered` isn't called.
  if (gameId.empty() || !answered) return;
  _asyncOps->asyncOp("quests.userState", rt::Value::object({{"gid", gameId}}),
                     [self = rt::Weak<DefaultQuestManager>(this), gameId,
                      answered = std::move(answered)](const rt::Value& answer) {
                       // The callbacks made here capture the manager itself, so they may only run
                       // while it exists.
                       if (!self) return;
                       const rt::Value& state = answer["r"]["userState"];
                       const bool isKnown = !answer["_error"] && !state.isNone();
                       // After a failed answer the state learned earlier stays in use.
                       if (isKnown) self->_xPromoUserStates.set(gameId, state);
                       answered(isKnown);
                     });
}

void DefaultQuestManager::updateXpromoUserStates() {
  try {
    // Used as a set: two running quests of one game make one question.
    rt::Value games = rt::Value::object();
    for (const auto& [id, quest] : _definitions.members())
      if (quest["xPromoGameId"] && stateOf(quests()[id]) == QuestState::IN_PROGRESS)
        games.set(quest["xPromoGameId"].text(), true);
    for (const auto& [gameId, isWanted] : games.members()) xPromoUserStateOp(gameId, [](bool) {});
    if (!_definitions.isNone()) {
      for (const auto& [gameId, state] : rt::Value(_xPromoUserStates).members())
        if (!games.has(gameId)) _xPromoUserStates.remove(gameId);
    }
    _logger.info("Successful xpromo user state update");
  } catch (const std::exception& error) {
    _logger.warn("Error ocurred on xpromo user state update: %s", error);
  }
}

}  // namespace gs
