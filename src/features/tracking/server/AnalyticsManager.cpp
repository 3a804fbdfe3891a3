/*
 * Checks and completes what the game tells and hands it to the loaders, which do the sending.
 * init() asks the server for its settings; until finishInit() runs, the tracking calls park
 * themselves through isHeld() and are replayed afterwards. Events and payments need a session that
 * has started, and an event with a payment id is turned into a payment on its way. Events gather
 * in the loaders' queue until the limit is reached. The operations that type() registers reach the
 * newest instance through sharedInstance().
 */
#include "features/tracking/server/AnalyticsManager.h"

#include <algorithm>

#include "app/StringUtil.h"
#include "gs/core/URL.h"
#include "runtime/core/Class.h"
#include "runtime/core/Failure.h"
#include "runtime/core/Json.h"
#include "runtime/core/Log.h"
#include "runtime/system/Http.h"

namespace match {
namespace {

constexpr int MOST_TRIES = 3;
constexpr double BEFORE_NEXT_TRY = 5;
// In case the server never says what it wants.
constexpr size_t MOST_EARLY = 500;

// The instance made last. A destructor clears it only if it still points to that instance, so an
// older one that goes doesn't unset a newer one.
AnalyticsManager* current = nullptr;

AnalyticsManager& sharedInstance() {
  if (!current) throw std::logic_error("nobody brings figures to the analysts");
  return *current;
}

}  // namespace

const rt::Class& AnalyticsManager::type() {
  static const rt::Class& type =
      rt::Class::define<AnalyticsManager>("Analytics.AnalyticsManager", rt::Object::type())
          .operation("sharedInstance", [](const rt::Value::List&) { return rt::Value(&sharedInstance()); })
          .operation("trackEvent",
                     [](const rt::Value::List& arguments) {
                       sharedInstance().trackEvent(arguments.at(0).text(), arguments.at(1));
                       return rt::Value();
                     })
          .operation("getSessionId",
                     [](const rt::Value::List&) { return rt::Value(sharedInstance().getSessionId()); });
  return type;
}
RT_CLASS(AnalyticsManager)

AnalyticsManager::AnalyticsManager(rt::System& system, rt::Timers& timers, const std::string& url)
    : _system(system), _timers(timers), _loaders(rt::make<AnalyticsLoaders>(system, timers.clock())) {
  if (!gs::URL::isPrivate(url))
    throw std::invalid_argument("the analysts' server has an address that others can listen to");
  // For "https" the "://" is at 5, so the host begins at 8 and the protocol is the first 5
  // characters. The closing slash lets a script's name follow baseUrl() directly.
  const size_t host = url.find("://") + 3;
  _protocol = url.substr(0, host - 3);
  _host = url.substr(host) + (url.ends_with('/') ? "" : "/");
  current = this;
}

AnalyticsManager::~AnalyticsManager() {
  if (current == this) current = nullptr;
}

double AnalyticsManager::now() const {
  // A positive _time stands in for the clock until it is set to 0 again; that is how finishInit()
  // replays calls at their own time.
  return static_cast<double>(_time > 0 ? _time : _timers.clock().epochMilliseconds()) / 1000;
}

// The analysts' server puts events in order by it, also those of one frame.
double AnalyticsManager::nextEventTime() {
  const auto time = static_cast<int64_t>(now() * 1000 + 0.5);
  // Two events at 5000 get 5000 and 5001. A clock that falls back by a second or more is believed:
  // at 4001 after 5001 the difference is 1000, and 4001 is taken as it is.
  const bool isTaken = time <= _lastEventTime && _lastEventTime - time < 1000;
  _lastEventTime = isTaken ? _lastEventTime + 1 : time;
  return static_cast<double>(_lastEventTime) / 1000;
}

// ---- The start

void AnalyticsManager::init(std::string_view appId, std::string_view appVersion, const rt::Value& device) {
  // The checks come before any member changes, so a refused init() leaves the instance as it was.
  if (appId.empty()) throw std::invalid_argument("AnalyticsManager - Application ID is empty");
  if (appVersion.empty()) throw std::invalid_argument("AnalyticsManager - Application version is empty");
  if (!device.isObject()) throw std::invalid_argument("Dictionary can´t be null");
  _appId = appId;
  _appVersion = appVersion;
  _bundleId = device["bundleId"].text();
  // The callback holds the loaders weakly: they hold the helper, so a strong hold from the
  // helper's side would keep both alive for good.
  _helper =
      PlatformHelperFactory::getPlatformHelper(device, _system,
                                               [loaders = rt::Weak<AnalyticsLoaders>(_loaders)](
                                                   const std::string& productId, const rt::Value& payment) {
                                                 if (loaders) loaders->recordTransaction(productId, payment);
                                               });
  _loaders->setPlatformHelper(*_helper);
  askForServers(1);
}

// An answer that can't be read may be better the next time. Whatever comes of it, tracking begins.
void AnalyticsManager::askForServers(int tries) {
  _system.http.send({.url = baseUrl() + "get_server.php?application_cd=" + rt::percentEncode(_appId),
                     .largest = AnalyticsLoaders::LARGEST_ANSWER},
                    *this, [this, tries](const rt::HttpAnswer& answer) {
                      const bool hasAnswered = answer.error == rt::HttpAnswer::none && answer.status < 400;
                      const rt::Value body = hasAnswered ? rt::parseJson(answer.body) : rt::Value();
                      // Settings are read before finishInit(), because the calls it replays are
                      // already checked against them.
                      if (body.isObject()) readSettings(body["data"]);
                      // No answer or a failing status ends the asking at once, with the defaults.
                      // Only an answer that isn't a JSON object is asked for again, up to the
                      // third try, after which the defaults hold too.
                      if (!hasAnswered || body.isObject() || tries >= MOST_TRIES) return finishInit();
                      _timers.after(BEFORE_NEXT_TRY, *this, [this, tries] { askForServers(tries + 1); });
                    });
}

void AnalyticsManager::readSettings(const rt::Value& data) {
  if (!data["max_hooks_cache"].isNone()) {
    // Both limits follow one number: this one decides when the queue is sent, the loaders' one
    // sizes the batches that are sent again. Without it both stay at 5.
    _cacheLimit = rt::toInt(rt::toNumber(data["max_hooks_cache"]));
    _loaders->setMaxEvents(_cacheLimit);
  }
  _isDenied = data["deny_app"] == "true";
  for (const std::string_view id : StringUtil::split(data["denied_hooks"].text(), ','))
    if (!id.empty()) _deniedIds.emplace(id);
}

void AnalyticsManager::finishInit() {
  // Set before the loop, so that replayed calls pass isHeld() instead of being parked again, and a
  // second call does nothing.
  if (std::exchange(_isInitFinished, true)) return;
  const int64_t time = _time;
  for (const auto& [then, call] : std::exchange(_early, {})) {
    _time = then;
    rt::Failure::guard("what came before the analysts' server", call);
  }
  _time = time;
}

bool AnalyticsManager::isHeld(std::function<void()> call) {
  if (!_helper)
    throw std::logic_error("AnalyticsManager - Object has not been initialized, call init() function first");
  // A result of true tells the caller to stop. While the settings are awaited the call is parked,
  // or lost once 500 wait; afterwards the result is true only for a denied app, whose calls are
  // dropped.
  if (!_isInitFinished && _early.size() < MOST_EARLY) _early.emplace_back(_time, std::move(call));
  return !_isInitFinished || _isDenied;
}

// ---- Sessions

void AnalyticsManager::startSession() {
  if (isHeld([this] { startSession(); })) return;
  _isSessionStarted = true;
  // Set before the event below goes out, so listeners that ask getSessionId() get the new id.
  _sessionStart = static_cast<int32_t>(now());
  rt::Value facts = _helper->getAllAtributes();
  facts.set("appVersion", _appVersion);
  facts.set("library_cd", VERSION);
  if (const std::string source = _helper->getSource(); !source.empty()) facts.set("source", source);
  facts.set("bundle_id", _bundleId);
  facts.set("timezone", _timers.clock().zoneOffset() / 60.0);
  facts.set("orig_id", _helper->getRealUserId());
  const rt::Value request = rt::Value::object({{"appId", _appId},
                                               {"currentTime", _sessionStart},
                                               {"url", baseUrl()},
                                               {"userId", _helper->getRealUserId()},
                                               {"sessionType", "start"},
                                               {"library_cd", VERSION}});
  dispatchEventWith(AnalyticsEvent::EVENT_SESSION_ID_AVAILABLE, false, _sessionStart);
  _loaders->startSessionLoader(request, facts);
  // startSessionLoader() decides whether the session is resumed, so this can't be asked earlier. A
  // resumed session doesn't tell the player's attributes again.
  if (!_loaders->getSessionRecord()) trackEvent("USER_DATA", _helper->getAllAtributes());
}

void AnalyticsManager::endSession() {
  // Before init() this does nothing, where isHeld() would throw. The session flag is asked last,
  // since a parked startSession() hasn't set it yet.
  if (!_helper || isHeld([this] { endSession(); }) || !_isSessionStarted) return;
  const auto time = static_cast<int32_t>(now());
  _loaders->endSessionLoader(rt::Value::object({{"sessionType", "end"},
                                                {"userId", _helper->getUserId()},
                                                {"appId", _appId},
                                                {"currentTime", time},
                                                {"sessionTime", _sessionStart}}),
                             rt::Value::object({{"event_unix_tm", time}, {"sessionType", "end"}}));
}

// ---- Events

void AnalyticsManager::requireSession(const char* message) const {
  if (!_isSessionStarted) throw std::logic_error(message);
}

bool AnalyticsManager::isWanted(std::string_view id, const rt::Value& values) {
  requireSession("AnalyticsManager - Session has not been initalized, call startSession()");
  if (id.empty()) throw std::invalid_argument("AnalyticsManager - Event name is empty");
  // Denied ids are dropped before the payment ids are looked at, so a denied payment id books
  // nothing.
  if (_deniedIds.contains(id)) return false;
  if (id != "MTX_TXT" && id != "MTX_TXN") return true;
  rt::Value payment = values.clone();
  payment.remove("product_id");
  // The payment goes out here, so the caller gets false and adds no event for it.
  trackMTX(values["product_id"].text(), payment);
  return false;
}

void AnalyticsManager::trackEvent(std::string_view id, const rt::Value& values) {
  // The id is copied into a string, because the text behind the view may be gone by the time a
  // parked call runs.
  if (isHeld([this, id = std::string(id), values] { trackEvent(id, values); }) || !isWanted(id, values))
    return;
  rt::Value event = values.isObject() ? values.clone() : rt::Value::object();
  event.set("event_unix_tm", nextEventTime());
  event.set("appVersion", _appVersion);
  _loaders->addEvent({std::string(id), event});
  // USER_DATA takes along whatever waits. Otherwise, at a limit of 5, the fifth event sends all
  // five; a limit of 0 or less sends each event at once.
  if (id == "USER_DATA" || static_cast<int>(_loaders->getEventsTracked().size()) >= _cacheLimit)
    _loaders->innerTrackEvent();
}

void AnalyticsManager::trackCumulativeEvent(std::string_view id, const rt::Value& values,
                                            std::string_view keyList, std::string_view cumulativeList) {
  const auto again = [this, id = std::string(id), values, keys = std::string(keyList),
                      sums = std::string(cumulativeList)] { trackCumulativeEvent(id, values, keys, sums); };
  if (isHeld(again) || !isWanted(id, values)) return;
  const std::vector<std::string_view> keys = StringUtil::split(keyList, ',');
  const auto isSame = [&](const Events& waiting) {
    // A key must be present on both sides with the same text. An empty key list leaves the id as
    // the only condition.
    return waiting.id == id && std::all_of(keys.begin(), keys.end(), [&](std::string_view key) {
             return key.empty() || (waiting.values.has(key) && values.has(key) &&
                                    rt::toText(waiting.values[key]) == rt::toText(values[key]));
           });
  };
  std::vector<Events>& queue = _loaders->getEventsTracked();
  const auto waiting = std::find_if(queue.begin(), queue.end(), isSame);
  if (waiting == queue.end()) {
    rt::Value event = values.isObject() ? values.clone() : rt::Value::object();
    event.set("event_unix_tm", nextEventTime());
    _loaders->addEvent({std::string(id), event});
  } else {
    const auto number = [](const rt::Value& value) {
      return value.isNone() ? 0 : rt::toInt(rt::toNumber(value));
    };
    // A waiting 3 and a new 4 give 7, and a missing member counts as 0. Everything else, the time
    // too, stays as the waiting event had it.
    for (const std::string_view key : StringUtil::split(cumulativeList, ','))
      if (!key.empty()) waiting->values.set(key, number(waiting->values[key]) + number(values[key]));
  }
  if (static_cast<int>(queue.size()) == _cacheLimit) _loaders->innerTrackEvent();
}

void AnalyticsManager::trackMTX(std::string_view productId, const rt::Value& values) {
  if (isHeld([this, productId = std::string(productId), values] { trackMTX(productId, values); })) return;
  requireSession("AnalyticsManager - Session has not been initalized, call satrtSession() function first");
  if (productId.empty()) throw std::invalid_argument("AnalyticsManager - productId is empty");
  rt::Value payment = values.isObject() ? values.clone() : rt::Value::object();
  payment.set("quantity", std::max(rt::toInt(rt::toNumber(payment["quantity"])), 1));
  // trackMTXLoader() takes this member out again and uses it as the time of the request.
  payment.set("currentTime", static_cast<int32_t>(now()));
  _loaders->trackMTXLoader(std::string(productId), payment);
}

}  // namespace match
