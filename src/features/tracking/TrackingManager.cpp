/*
 * Takes events from the whole game, has the builder registered for each id complete the record,
 * and hands the result to the tracking library. trackEvent() finds the builder, and the builder
 * calls push(), which sends. Most sending waits for _inited, which is set once init() has started
 * the library, so events told earlier are dropped. Beside that it keeps the start times of running
 * timespans and the way the last level ended, which the builder of the end-of-game record reads
 * back.
 */
#include "features/tracking/TrackingManager.h"

#include <algorithm>

#include "app/Logging.h"
#include "app/NotificationType.h"
#include "config/DevelopersBuild.h"
#include "features/forgotten/EndOfContentManager.h"
#include "features/profile/User.h"
#include "features/tracking/AnalyticsValidator.h"
#include "model/level/LevelDictionary.h"
#include "runtime/core/Failure.h"
#include "runtime/core/Log.h"

namespace match {
namespace {

using Name = TrackingManager::Name;

// These also tell which timed events run.
constexpr Name WITH_EVENTS[] = {TrackingManager::GAME_BONUS,    TrackingManager::GAME_END,
                                TrackingManager::GAME_ITEMBUY,  TrackingManager::GAME_POWERUP,
                                TrackingManager::GAME_STOREBUY, TrackingManager::GAME_START};

}  // namespace

TrackingManager::TrackingManager(rt::EventDispatcher& bus, const rt::Clock& clock, GameQuestions& questions,
                                 rt::Ref<ITracking> trackingLib)
    : _bus(bus), _clock(clock), _questions(questions), _trackingLib(std::move(trackingLib)) {
  // trackTimespan() makes a complete record, so this builder passes it straight on. The map of
  // builders keeps a view of the id, not its text, so ids must be constants that outlive the
  // tracker.
  setBuilder(APP_TIMESPAN, [this](Name id, const rt::Value& payload) { push(id, payload); });
  // Other code can track through GameQuestions without knowing this class.
  questions.trackEvent.answer(*this, [this](Name id, const rt::Value& values) { trackEvent(id, values); });
  questions.startTimespanTrack.answer(*this, [this](Name name) { startTimespanTrack(name); });
  questions.trackTimespan.answer(*this, [this](Name name) { trackTimespan(name); });
  questions.clearTimespanTrack.answer(*this, [this](Name name) { clearTimespanTrack(name); });
}

void TrackingManager::init() {
  _inited = false;
  if (!_trackingLib) return;
  rt::Failure::guard("the start of tracking", [this] {
    _trackingLib->init();
    // Stands after the library's init() so that a start that throws leaves the flag false and the
    // tracker quiet.
    _inited = true;
  });
}

void TrackingManager::initListeners() {
  _bus.on<&TrackingManager::onFailGame>(NotificationType::FAIL_GAME, *this);
  _bus.on<&TrackingManager::onEpisodeUnlocked>(NotificationType::EPISODE_UNLOCKED, *this);
}

void TrackingManager::trackEvent(Name id, rt::Value values) {
  const bool tellsEvents =
      std::find(std::begin(WITH_EVENTS), std::end(WITH_EVENTS), id) != std::end(WITH_EVENTS);
  // This comes before the check of _inited, so the caller's record gets the running events even
  // when nothing is sent.
  if (const rt::Value events = tellsEvents && values.isObject() ? _questions.activeEvents() : rt::Value();
      events.isList()) {
    // Into the caller's own record: who uses it again tells them again.
    values.set("event_qty", static_cast<int>(events.size()));
    values.set("events", events);
  }
  if (!_inited) return;
  const auto builder = _builders.find(id);
  // Thrown outside the guard below, so a forgotten builder reaches the caller instead of being
  // treated as a faulty record.
  if (builder == _builders.end())
    throw std::logic_error(rt::join("nobody knows what the event ", id, " tells"));
  rt::Value payload;
  // The members move into a new object, so what the builder adds stays out of the caller's record.
  // Without an object the builder receives an empty value, by which gameItemunlock() knows that
  // the sender told nothing.
  if (values.isObject()) {
    payload = rt::Value::object();
    for (const auto& [key, value] : values.members()) payload.set(key, value);
  }
  // Whoever tells of something goes on whatever the record lacks.
  rt::Failure::guard("a record for the analysts", [&] { builder->second(id, payload); });
}

void TrackingManager::push(Name id, const rt::Value& payload) {
  // In developers' builds a record that breaks the rules is logged and still sent. The validator
  // is built once, at the first push.
  if (DevelopersBuild::IS_ONE) {
    static AnalyticsValidator validator;
    try {
      validator.validate(id, payload);
    } catch (const DataForTrackingErrorException& faults) {
      rt::logWarning("the record ", id, " breaks the analysts' rules:\n", faults.what());
    }
  }
  if (_inited) _trackingLib->trackEvent(id, payload.isObject() ? payload : rt::Value::object());
}

void TrackingManager::trackMTX(std::string_view productId, const rt::Value& record) {
  Logging::trace("revenue of", productId);
  if (_inited) _trackingLib->trackMTX(productId, record);
}

void TrackingManager::privacyAccept() {
  // Asks for the library and not for _inited, so the consent is passed on even if init() hasn't
  // succeeded. It goes past the builders and the validator.
  if (_trackingLib) _trackingLib->trackEvent(COMPLIANCE, rt::Value::object({{PRIVACY_POLICY, OPT_IN}}));
}

void TrackingManager::startSession(bool isInBackground) {
  if (!_inited) return;
  // The session is opened first so that the balance falls into it.
  _trackingLib->startSession();
  if (!isInBackground) trackEvent(GAME_BALANCE);
}

void TrackingManager::endSession() {
  if (_inited) _trackingLib->endSession();
}

void TrackingManager::flush() {
  if (_trackingLib) _trackingLib->flush();
}

void TrackingManager::startTimespanTrack(Name name) {
  // Starting a name again replaces its old time. The key is a string of its own because a Name is
  // only a view.
  _timespans.insert_or_assign(std::string(name), _clock.milliseconds());
}

void TrackingManager::clearTimespanTrack(Name name) {
  if (const auto found = _timespans.find(name); found != _timespans.end()) _timespans.erase(found);
}

// Ending a span removes it, so a second call without a new start tells nothing. Begun at 1200 and
// ended at 4700, it tells 3500; GAMESTART_PLAYENABLED at 4700 tells 4700, as it counts from 0 and
// can be told repeatedly.
void TrackingManager::trackTimespan(Name name) {
  int start = 0;
  if (name != GAMESTART_PLAYENABLED) {
    const auto found = _timespans.find(name);
    if (found == _timespans.end()) return;
    start = found->second;
    _timespans.erase(found);
  }
  trackEvent(APP_TIMESPAN, rt::Value::object({{ITEM_ID, name}, {"timespan", _clock.milliseconds() - start}}));
}

std::string TrackingManager::roomId() const {
  User* user = User::current();
  if (!user) return "0";
  // The end of the content is asked about before the fiesta's map, so the "fl_" form wins if both
  // hold.
  if (const std::string level = user->currentLevel(); EndOfContentManager::isPlayed(level))
    return "fl_" + level;
  return _questions.inEpicFiestaMap() ? "EF" + user->unlockedLevel() : user->currentLevel();
}

std::string TrackingManager::getRoomVer(std::string_view levelId) {
  const rt::Ref<LevelDef> level = LevelDictionary::find(levelId);
  // A level that the dictionary doesn't find gets twelve zeros, so the field is never empty for
  // want of a level.
  return level ? level->version : std::string(12, '0');
}

void TrackingManager::onFailGame(rt::Event& event) {
  // Has to arrive before GAME_END is tracked, since roundEnd() reads the result. Both names are
  // constants, so the stored view stays valid.
  _endType = event.data()["type"].text() == "quitButton" ? QUIT : LOSE;
}

}  // namespace match
