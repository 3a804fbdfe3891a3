/*
 * Keeps the player's competitions and the groups he was put into, answers callers from that store
 * at once, and asks the server as well. Questions about a group go through ask(), which files the
 * group it gets under its event and saves it; getEvents() has its own path with an age limit.
 * userId() guards the store: when the player's id changes it empties the groups, so methods that
 * read them call it first. Scores need both the event's settings, which hold the expression, and a
 * known group.
 */
#include "gs/pvp/AsyncOpPVPEventManager.h"

#include "gs/core/DataUtils.h"
#include "gs/di/Service.h"
#include "gs/expr/PlayerScore.h"

namespace gs {
namespace {

// In milliseconds, like the clock it is compared with: 600000 is ten minutes.
constexpr double STAYS_FRESH = 600000;
// How long a group is kept after the event's end when the event doesn't say so.
constexpr double RETENTION = 14 * 86400000.0;

// The entries of PVPErrors.def become the cases here, so a new error needs a line in that list and
// no change in this function. A code that isn't listed gives no error object.
AsyncOpHelper::Error errorOf(int code) {
  switch (code) {
#define PVP_ERROR(code, name, message) \
  case code:                           \
    return std::make_shared<pvp::name>();
#include "gs/pvp/PVPErrors.def"
#undef PVP_ERROR
    default:
      return nullptr;
  }
}

// The member of that name, made where there is none.
rt::Value childOf(rt::Value parent, std::string_view name) {
  // Values share the object they refer to, so what is set on the returned child is seen through
  // the parent too.
  if (!parent[name].isObject()) parent.set(name, rt::Value::object());
  return parent[name];
}

// ask() reads "eventId" back out of these parameters to file the answer, so a question about a
// group has to start from them.
rt::Value parametersFor(std::string_view eventId) {
  return rt::Value::object({{"eventId", eventId}});
}

}  // namespace

// The services are listed in the order in which the constructor takes them; a change to one has to
// be made in both.
const rt::Class& AsyncOpPVPEventManager::type() {
  static const rt::Class& type =
      service<AsyncOpPVPEventManager, Backend, AsyncOpManager, Configuration, DeviceOnlyPersistence,
              SystemServices, StateManager>("com.orvo.gs.pvp.AsyncOpPVPEventManager");
  return type;
}
RT_CLASS(AsyncOpPVPEventManager)

AsyncOpPVPEventManager::AsyncOpPVPEventManager(rt::Ref<Backend> backend, rt::Ref<AsyncOpManager> manager,
                                               rt::Ref<Configuration> configuration,
                                               rt::Ref<DeviceOnlyPersistence> persistence,
                                               rt::Ref<SystemServices> system, rt::Ref<StateManager> state)
    : _backend(std::move(backend)),
      _manager(std::move(manager)),
      _persistence(std::move(persistence)),
      _system(std::move(system)),
      _state(std::move(state)) {
  // The parameter has been moved from by now, so the member is used.
  _persistence->registerSource(*this);
  // The change is only noted here. The question goes out with the next getEvents(), which finds
  // the flag set.
  configuration->on(Configuration::CHANGE, *this, [this](rt::Event&) { _isConfigurationChanged = true; });
}

// While the server has given none, it's the same player as before.
std::string AsyncOpPVPEventManager::userId() {
  // The social id goes before the client id, so a player who gets a social id during play changes
  // from one to the other here.
  const std::string current = _state->socialId().value_or(_backend->clientId());
  if (current.empty() || current == _userId) return _userId;
  // From no id to "a" nothing is dropped and nobody is told; from "a" to "b" the groups go and the
  // event is sent.
  const bool isFirst = _userId.empty();
  _userId = current;
  if (isFirst) return _userId;
  // The new id and the empty store are in place before the event goes out. A listener that calls
  // userId() again therefore finds nothing changed and sets off no second event.
  _answers = rt::Value::object();
  dispatchEventWith(PvpEvent::USER_ID_CHANGED);
  _persistence->persist(*this);
  return _userId;
}

// ---- Questions

rt::Ref<AsyncOpHelper> AsyncOpPVPEventManager::helper(Success success, Failure failure) const {
  return rt::make<NumberedOpHelper<errorOf>>(_manager, std::move(success), std::move(failure), _system);
}

// The caller gets the events known so far even when the server is asked, and the newer ones only
// through the callback.
rt::Value AsyncOpPVPEventManager::getEvents(Success success, Failure failure) {
  const auto answer = helper(std::move(success), std::move(failure));
  const rt::Value events = rt::Value::object({{"events", _events.clone()}});
  // With a last refresh at 1000000, a call at 1500000 is fresh, since 900000 is less than that;
  // one at 1600000 is not, since 1000000 is no longer less.
  const bool isFresh = _system->epochMilliseconds() - STAYS_FRESH < _lastRefresh;
  if (_events.isObject() && !_isConfigurationChanged && isFresh) {
    // A clone, so that the callback and the caller don't hold the same object.
    answer->callSuccess(events.clone());
    return events;
  }
  // The weak reference lets the answer arrive after this manager is gone: it is then passed on
  // without being stored.
  answer->asyncOp("pvp.getEvents", rt::Value::object(),
                  [self = rt::Weak<AsyncOpPVPEventManager>(this)](const rt::Value& result) {
                    if (self) self->setEvents(result);
                    return result;
                  });
  return events;
}

// Without them no score could be told.
void AsyncOpPVPEventManager::setEvents(const rt::Value& answer) {
  if (!answer["events"].isObject()) return;
  _events = answer["events"].clone();
  // Cleared only with a usable answer. One without events returns above and leaves the flag as it
  // was, so a question that was due is still due.
  _isConfigurationChanged = false;
  _lastRefresh = _system->epochMilliseconds();
  _persistence->persist(*this);
}

// An answer without a group leaves the one that is known: without it no score could be reported. One to the
// player of before is none of this one's.
rt::Value AsyncOpPVPEventManager::ask(std::string_view operation, const rt::Value& parameters,
                                      Success success, Failure failure, bool orKnown) {
  // Copied into a string because the callback needs it after this call has returned.
  const std::string eventId = parameters["eventId"].text();
  helper(std::move(success), std::move(failure))
      ->asyncOp(operation, parameters,
                [self = rt::Weak<AsyncOpPVPEventManager>(this), eventId, orKnown,
                 asker = userId()](const rt::Value& answer) {
                  if (!self) return answer;
                  // Comes before the store is touched, so an empty group can't replace a known
                  // one. With `orKnown` the callback gets the stored answer in its place.
                  if (answer["group"].size() == 0) return orKnown ? self->known(eventId) : answer;
                  // The id may have changed between question and answer. The caller still hears
                  // the answer, but it isn't filed among the new player's groups.
                  if (self->userId() != asker) return answer;
                  // Just the group and the opponents are kept; the rest of the answer reaches the
                  // callback alone.
                  rt::Value kept = rt::Value::object({{"group", answer["group"].clone()}});
                  kept.set("opponents", answer["opponents"].clone());
                  self->_answers.set(eventId, kept);
                  self->_persistence->persist(*self);
                  return answer;
                });
  // Read after the question was put together, so a score that scoreParameters() has just noted is
  // already in it.
  return known(eventId);
}

// Asks the server nothing. userId() is called for its effect: it drops the groups if the player
// has changed.
rt::Value AsyncOpPVPEventManager::getCachedInfo(std::string_view eventId) {
  userId();
  return known(eventId);
}

rt::Value AsyncOpPVPEventManager::getGroup(std::string_view eventId, Success success, Failure failure) {
  return ask("pvp.getGroup", parametersFor(eventId), std::move(success), std::move(failure), true);
}

rt::Value AsyncOpPVPEventManager::fetchGroupInfo(std::string_view eventId, Success success, Failure failure) {
  rt::Value parameters = parametersFor(eventId);
  // The same operation as getGroup(), told not to join, so that looking at an event doesn't enter
  // the player.
  parameters.set("join", false);
  return ask("pvp.getGroup", parameters, std::move(success), std::move(failure));
}

rt::Value AsyncOpPVPEventManager::updateScore(std::string_view eventId, Success success, Failure failure) {
  return updateLevelScore(eventId, NO_LEVEL, std::move(success), std::move(failure));
}

rt::Value AsyncOpPVPEventManager::updateLevelScore(std::string_view eventId, int levelId, Success success,
                                                   Failure failure) {
  return ask("pvp.updateScore", scoreParameters(eventId, levelId), std::move(success), std::move(failure));
}

rt::Value AsyncOpPVPEventManager::claimReward(std::string_view eventId, Success success, Failure failure) {
  return ask("pvp.claimReward", scoreParameters(eventId), std::move(success), std::move(failure));
}

rt::Value AsyncOpPVPEventManager::calculateReward(std::string_view eventId, Success success,
                                                  Failure failure) {
  rt::Value parameters = scoreParameters(eventId);
  // Asks for the reward without acknowledging it; ackReward() does that later.
  parameters.set("ack", false);
  return ask("pvp.claimReward", parameters, std::move(success), std::move(failure));
}

rt::Value AsyncOpPVPEventManager::ackReward(std::string_view eventId, Success success, Failure failure) {
  return ask("pvp.ackReward", parametersFor(eventId), std::move(success), std::move(failure));
}

// ---- What is known

rt::Value AsyncOpPVPEventManager::known(std::string_view eventId) const {
  // A clone, so callers can change what they get without touching the store. An event without a
  // group still gives an object with its "eventId".
  rt::Value answer = DataUtils::objectOr(_answers[eventId].clone());
  answer.set("eventId", eventId);
  return answer;
}

// Gives the parameters with "clientScore" when the event has an expression and a group is known,
// and otherwise without it: the question is sent either way.
rt::Value AsyncOpPVPEventManager::scoreParameters(std::string_view eventId, int levelId) {
  // Has to come before the group is read: it may empty the store, and noteScore() writes under the
  // id it settles.
  userId();
  rt::Value parameters = parametersFor(eventId);
  if (levelId != NO_LEVEL) parameters.set("levelId", levelId);
  const std::string& expression = _events[eventId]["clientExpr"].text();
  const rt::Value& group = _answers[eventId]["group"];
  if (expression.empty() || !group.isObject()) return parameters;
  try {
    const rt::Value score = expr::playerScore(_system, expression, _state->userState());
    // Written into the stored group before the server has confirmed it, so the player sees the new
    // score at once. It is not saved here, but with the next persist.
    noteScore(group, score);
    parameters.set("clientScore", score);
  } catch (const std::exception& error) {
    // A faulty expression costs the score, not the question: the parameters go out without
    // "clientScore".
    _logger.error("Error calculating clientScore for event %s", eventId, error);
  }
  return parameters;
}

// The group shares its object with the store, so this changes the store although the method is
// const. A score of 120 for player "a" ends up as users.a.currentVal = 120, with missing levels
// made on the way.
void AsyncOpPVPEventManager::noteScore(const rt::Value& group, const rt::Value& score) const {
  childOf(childOf(group, "users"), _userId).set("currentVal", score);
}

void AsyncOpPVPEventManager::forgetExpired() {
  const double now = _system->epochMilliseconds();
  // Walks over a clone because entries are removed from the original on the way.
  for (const auto& [id, answer] : _answers.clone().members()) {
    const rt::Value& event = _events[id];
    const double expiry =
        event["expiresAt"] ? event["expiresAt"].number() : event["endTime"].number() + RETENTION;
    // An event that ended at 1000000000 and has no "expiresAt" keeps its group until 2209600000,
    // fourteen days later. A group whose event is no longer in the settings goes at once.
    if (event.isNone() || expiry < now) _answers.remove(id);
  }
}

// The events have to be restored before forgetExpired() runs: it looks up the end of each group's
// event in them and would otherwise drop them all.
void AsyncOpPVPEventManager::recover(std::string_view, uint32_t storedVersion, const rt::Value& blob) {
  _events = DataUtils::objectOr(blob["c"]);
  _answers = DataUtils::objectOr(blob["e"]);
  _userId = blob["u"].text();
  _lastRefresh = blob["l"].number();
  // Before version 2 the group itself was stored under the event's id; now it is wrapped as
  // {"group": ...}, which leaves room for the opponents.
  if (storedVersion < 2) {
    rt::Value answers = rt::Value::object();
    for (const auto& [id, group] : _answers.members()) answers.set(id, rt::Value::object({{"group", group}}));
    _answers = answers;
  }
  forgetExpired();
}

// The short keys are those that recover() reads. Empty parts are left out, and recover() starts
// them empty again.
rt::Value AsyncOpPVPEventManager::persist(std::string_view) {
  rt::Value record = rt::Value::object();
  if (_events.size() > 0) record.set("c", _events);
  if (_answers.size() > 0) record.set("e", _answers);
  if (!_userId.empty()) record.set("u", _userId);
  if (_lastRefresh > 0) record.set("l", _lastRefresh);
  return record;
}

}  // namespace gs
