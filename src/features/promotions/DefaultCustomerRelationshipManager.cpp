#include "features/promotions/DefaultCustomerRelationshipManager.h"

#include <algorithm>

#include "app/device/OrvoMobile.h"
#include "features/promotions/DefaultCustomerRelationshipEvent.h"
#include "features/promotions/LinkTemplates.h"
#include "features/promotions/WaterfallCustomerRelationshipEvent.h"
#include "gs/core/DataUtils.h"
#include "gs/core/GSEvent.h"
#include "gs/core/URL.h"
#include "gs/di/Service.h"
#include "gs/expr/Engine.h"
#include "runtime/core/Json.h"
#include "runtime/core/Log.h"
#include "runtime/core/Numbers.h"
#include "runtime/system/Http.h"

namespace match::promotions {
namespace {

using Self = DefaultCustomerRelationshipManager;

constexpr int PROTOCOL = 2;
// In milliseconds.
constexpr double BETWEEN_FETCHES = 60000, FETCH_TIMEOUT = 30000, LONGEST_BREAK = 1800000;
constexpr std::string_view RESET = "CRM/RESET/", LINK = "CRM";

}  // namespace

const rt::Class& Self::type() {
  static const rt::Class& type =
      gs::service<Self, gs::Environment, gs::SystemServices, gs::Backend, gs::HttpManager, gs::StateManager,
                  gs::AsyncOpManager, gs::Analytics, gs::Configuration, PopupFactory>(
          "com.orvo.gs.crm.DefaultCustomerRelationshipManager");
  return type;
}
RT_CLASS(DefaultCustomerRelationshipManager)

Self::DefaultCustomerRelationshipManager(
    rt::Ref<gs::Environment> environment, rt::Ref<gs::SystemServices> system, rt::Ref<gs::Backend> backend,
    rt::Ref<gs::HttpManager> http, rt::Ref<gs::StateManager> state, rt::Ref<gs::AsyncOpManager> operations,
    rt::Ref<gs::Analytics> analytics, rt::Ref<gs::Configuration> configuration, rt::Ref<PopupFactory> popups)
    : _environment(std::move(environment)),
      _system(std::move(system)),
      _backend(std::move(backend)),
      _http(std::move(http)),
      _state(std::move(state)),
      _operations(std::move(operations)),
      _analytics(std::move(analytics)),
      _configuration(std::move(configuration)),
      _popups(std::move(popups)) {
  const rt::Value& id = _environment->startupInfo()["analytics"]["id"];
  if (id) _analyticsCd = rt::toText(id);
}

// ---- The server

void Self::onStartup() {
  _backend->on<&Self::init>(gs::GSEvent::CLIENT_ID_CHANGE, *this);
  if (!_backend->clientId().empty()) init();
}

void Self::init() {
  const rt::Value& descriptor = _environment->startupInfo();
  const std::string& server = descriptor["crm"]["url"].text();
  if (!gs::URL::isPrivate(server)) return _logger.error("The address for promotions is open to listeners");
  _baseUrl = rt::join(server, "/crm/v", PROTOCOL, '/', rt::toText(descriptor["gameId"]), '/',
                      _backend->clientId(), '/');
  _system->on<&Self::onActivate>(gs::SystemEvent::ACTIVATE, *this);
  _system->on<&Self::onDeactivate>(gs::SystemEvent::DEACTIVATE, *this);
  OrvoMobile::addEventListener<&Self::onDeeplink>(OrvoMobile::EVENT_OPEN_URL, *this);
  for (const std::string_view event : {gs::GSEvent::SOCIAL_CONNECT, gs::GSEvent::SOCIAL_DISCONNECT})
    _state->on<&Self::onAccountChange>(event, *this);
  _system->on<&Self::onAccountChange>(gs::GSEvent::GAME_LOCALE_CHANGED, *this);
  _system->setTimeout(*this, 0, [this] { onActivate(); });
}

void Self::onDeactivate() {
  _leftAt = _system->epochMilliseconds();
}

void Self::onActivate() {
  const double left = std::exchange(_leftAt, 0);
  if (left > 0 && _system->epochMilliseconds() - left >= LONGEST_BREAK) _records.beginSession();
  getInfo(false);
}

// What was offered was meant for somebody else.
void Self::onAccountChange() {
  _records.forget();
  getInfo(true);
}

void Self::getInfo(bool forced, const std::string& more) {
  const double now = _system->epochMilliseconds();
  if (!forced && now - _lastFetchCall <= BETWEEN_FETCHES) return;
  _lastFetchCall = now;
  std::string url = rt::join(_baseUrl, "check?ts=", now, "&v=", rt::percentEncode(_system->appVersion()),
                             "&l=", rt::percentEncode(_system->gameLocale()));
  const rt::Value& descriptor = _environment->startupInfo();
  for (const auto& [key, value] : descriptor["crm"]["check_call_url_overrides"].members())
    url += rt::join('&', key, '=', rt::toText(value));
  if (descriptor["height"] && descriptor["width"])
    url += rt::join("&height=", descriptor["height"].integer(), "&width=", descriptor["width"].integer());
  if (!more.empty()) url += '&' + more;
  const auto request = rt::make<gs::SimpleHttpRequest>(url);
  request->timeout = FETCH_TIMEOUT;
  const rt::Weak<Self> self(this);
  request->successCallback = [self, now](const gs::HttpResponse& response) {
    if (self) self->onReply(now, response.body);
  };
  request->errorCallback = [self](const gs::HttpError& error) {
    if (self) self->_logger.info("Error while fetching CRM info", error);
  };
  _http->load(request);
}

void Self::onReply(double sent, const std::string& body) {
  // One that was asked for later has been quicker.
  if (sent < _lastFetchComplete) return;
  _lastFetchComplete = sent;
  try {
    const rt::Value reply = rt::parseJson(body);
    _records.apply(reply);
    for (size_t i = 0; i < std::min(reply["analyticsEvents"].size(), PromotionRecords::MOST); ++i)
      _analytics->trackEvent(reply["analyticsEvents"][i]["type"].text(), reply["analyticsEvents"][i]["data"]);
  } catch (const std::exception& error) {
    rt::logWarning("promotions can't be read: ", error.what());
    _logger.info("Error extracting CRM response", error);
  }
  try {
    // What has begun comes first: there is room for so many only.
    PopupFactory::Files all, later;
    for (const auto& [id, event] : _records.events.members()) {
      const bool hasBegun = !(rt::toNumber(event["startTime"]) > _system->epochMilliseconds());
      const PopupFactory::Files files = _popups->getFilesForEvent(event);
      (hasBegun ? all : later).insert((hasBegun ? all : later).end(), files.begin(), files.end());
    }
    all.insert(all.end(), later.begin(), later.end());
    _popups->updateFileCache(all);
  } catch (const std::exception& error) {
    _logger.info("Error while fetching CRM popup files", error);
  }
}

void Self::fireAndForget(const char* page, const rt::Value& report) {
  _http->load(rt::make<gs::SimpleHttpRequest>(_baseUrl + page, rt::writeJson(report)));
}

// A link can ask for other promotions, or says which one has brought the player back.
void Self::onDeeplink(rt::Event& event) {
  const std::string& link = event.data().text();
  const size_t reset = link.find(RESET);
  if (reset != std::string::npos && reset + RESET.size() < link.size() && link[reset + RESET.size()] != '/') {
    const size_t start = reset + RESET.size();
    const std::string parameters = link.substr(start, link.find('/', start) - start);
    getInfo(true, LinkTemplates::encoded(LinkTemplates::decoded(parameters), "&="));
  } else if (link.find(LINK) != std::string::npos) {
    const size_t query = std::min(link.find('?'), link.size());
    const std::string_view rest = std::string_view(link).substr(std::min(query + 1, link.size()));
    const rt::Value fields = LinkTemplates::fields(rest.substr(0, rest.find('?')));
    _analytics->trackEvent("CRM_PROMO_REENGAGE",
                           rt::Value::object({{"campaign_id", fields["eventId"]},
                                              {"promo_type", fields["type"]},
                                              {"trigger_type", fields["trigger"]},
                                              {"source_application_cd", fields["sourceId"]},
                                              {"click_id", fields["clickId"]}}));
  }
}

// ---- What became of them

void Self::markSeen(const std::string& trigger, const std::string& id, const rt::Value& analytics) {
  fireAnalytics("CRM_PROMO_SEEN", trigger, id, analytics);
  const double now = _system->epochMilliseconds();
  _records.addSeen(trigger, id, now);
  const rt::Value event = _records.events[id], limits = event["limits"];
  if (!event["ts"] && !event["cooldown"] && !limits["total"] && !limits["session"] &&
      !limits["triggers"][trigger])
    return;
  rt::Value report = rt::Value::object({{"ts", now}, {"trigger", trigger}, {"id", id}});
  if (event["ts"]) report.set("hasTimer", true);
  fireAndForget("seen", report);
}

void Self::markComplete(const std::string& trigger, const std::string& id, const rt::Value& analytics,
                        const rt::Value& actionIds) {
  fireAnalytics("CRM_PROMO_COMPLETED", trigger, id, analytics);
  _records.addCompleted(id);
  const rt::Value event = _records.events[id];
  if (!event["completes"] && !event["actionIds"]) return;
  rt::Value report = rt::Value::object({{"trigger", trigger}, {"id", id}});
  if (actionIds.isList()) {
    report.set("actionIds", gs::expr::Engine::toText(actionIds));
    _records.addActions(actionIds);
  }
  fireAndForget("completed", report);
}

void Self::fireAnalytics(std::string_view type, const std::string& trigger, const std::string& id,
                         const rt::Value& analytics) {
  const rt::Value event = _records.events[id];
  rt::Value fields = rt::Value::object(
      {{"campaign_id", id}, {"promo_type", event["type"].text("undefined")}, {"trigger_type", trigger}});
  if (const rt::Value device = OrvoMobile::deviceInfo()["ziru"]) fields.set("ziru", device);
  for (const rt::Value& more : {_records.baseAppAnalyticsObj, event["analytics"], analytics})
    for (const auto& [key, value] : more.members()) fields.set(key, value);
  _analytics->trackEvent(type, fields);
}

// ---- The choice

rt::Value Self::checkForEvent(std::string_view trigger) {
  const Event event = innerCheckForEvent(std::string(trigger), false);
  return event ? rt::Value(event) : rt::Value(nullptr);
}

bool Self::isEventAvailable(std::string_view trigger) {
  return innerCheckForEvent(std::string(trigger), true) != nullptr;
}

std::vector<std::string> Self::getAvailableTriggers() const {
  std::vector<std::string> names;
  for (const auto& [name, trigger] : _records.triggers.members()) names.push_back(name);
  return names;
}

Self::Event Self::innerCheckForEvent(const std::string& trigger, bool isOnlyAsked) {
  if (!_records.triggers.has(trigger)) return {};
  _linked.clear();
  try {
    const Event event = getValidEvent(trigger, isOnlyAsked);
    if (!isOnlyAsked) _records.triggerCounts.set(trigger, _records.triggerCounts[trigger].number() + 1);
    return event;
  } catch (const std::exception& error) {
    _logger.warn("Error during checkForEvent(%s)", trigger, error);
    _underTest.clear();
    return {};
  }
}

Self::Event Self::getValidEvent(const std::string& trigger, bool isOnlyAsked) {
  if (!_underTest.insert(trigger).second) throw std::logic_error("The trigger leads back to itself");
  const std::string& type = _records.triggers[trigger]["type"].text();
  const Event event = type == "rand"  ? chooseAtRandom(trigger, isOnlyAsked)
                      : type == "seq" ? chooseNext(trigger, isOnlyAsked)
                      : type == "wat" ? chooseAll(trigger, isOnlyAsked)
                                      : Event();
  _underTest.erase(trigger);
  return event;
}

Self::Event Self::chooseAtRandom(const std::string& trigger, bool isOnlyAsked) {
  std::vector<std::pair<std::string, int32_t>> candidates;
  int32_t total = 0;
  for (const rt::Value& entry : _records.triggers[trigger]["events"].items()) {
    const std::string id = rt::toText(entry["id"]);
    if (candidates.size() >= PromotionRecords::MOST || !isEventValid(id, trigger) || !hasFiles(id)) continue;
    candidates.emplace_back(id, rt::toInt(rt::toNumber(entry["weight"])));
    total = rt::toInt(static_cast<double>(total) + candidates.back().second);
  }
  if (total <= 0) return {};
  int64_t drawn = _system->randomInt(0, total);
  for (const auto& [id, weight] : candidates)
    if ((drawn -= weight) < 0) return build(trigger, id, isOnlyAsked);
  return {};
}

Self::Event Self::chooseNext(const std::string& trigger, bool isOnlyAsked) {
  rt::Value ids = _records.triggers[trigger]["events"];
  for (size_t i = std::min(ids.size(), PromotionRecords::MOST); i > 0; --i) {
    const rt::Value first = ids[0];
    ids.removeAt(0);
    ids.push(first);
    const std::string id = rt::toText(first);
    if (isEventValid(id, trigger) && hasFiles(id)) return build(trigger, id, isOnlyAsked);
  }
  return {};
}

Self::Event Self::chooseAll(const std::string& trigger, bool isOnlyAsked) {
  std::deque<rt::Ref<Promotion>> promotions;
  const auto clickAnalytics = std::make_shared<rt::Value>(rt::Value::object());
  bool isAvailable = false;
  const rt::Value ids = _records.triggers[trigger]["events"].clone();
  for (size_t i = 0; i < std::min(ids.size(), PromotionRecords::MOST); ++i) {
    const std::string id = rt::toText(ids[i]);
    if (!isEventValid(id, trigger) || !hasFiles(id)) continue;
    const rt::Value prepared = prepareEvent(id, trigger);
    isAvailable = true;
    if (isOnlyAsked) continue;
    // The others are shown without it.
    try {
      if (const auto each = promotion(trigger, id, prepared, clickAnalytics)) promotions.push_back(each);
    } catch (const std::exception& error) {
      refuse(id, error);
    }
  }
  if (!isAvailable) return {};
  if (isOnlyAsked) return rt::make<ValidationEvent>();
  return rt::make<WaterfallCustomerRelationshipEvent>(trigger, std::move(promotions));
}

bool Self::isEventValid(const std::string& id, const std::string& trigger) {
  if (!_records.isValid(id, trigger, _system->epochMilliseconds(), _state->userState())) return false;
  const rt::Value event = _records.events[id], changes = event["overrides"][trigger];
  if (isOwned && isOwned(changes.isList() ? gs::DataUtils::applyDelta(event, changes) : event)) return false;
  const rt::Value linked = event["linkedTrigger"];
  if (!linked) return true;
  if (const auto known = _linked.find(linked.text()); known != _linked.end()) return known->second;
  return _linked[linked.text()] = _records.triggers.has(linked.text()) && getValidEvent(linked.text(), true);
}

bool Self::hasFiles(const std::string& id) {
  if (_popups->filesValid(_popups->getFilesForEvent(_records.events[id]))) return true;
  _records.events.remove(id);
  return false;
}

void Self::refuse(const std::string& id, const std::exception& error) const {
  rt::logWarning("promotion ", id, " can't be shown: ", error.what());
  _logger.warn("Error loading promo %s", id, error);
}

Self::Event Self::build(const std::string& trigger, const std::string& id, bool isOnlyAsked) {
  const rt::Value prepared = prepareEvent(id, trigger);
  try {
    if (isOnlyAsked)
      return _popups->filesValid(_popups->getFilesForEvent(prepared)) ? Event(rt::make<ValidationEvent>())
                                                                      : Event();
    const auto shown = promotion(trigger, id, prepared, std::make_shared<rt::Value>(rt::Value::object()));
    return shown ? Event(rt::make<DefaultCustomerRelationshipEvent>(shown, _operations)) : Event();
  } catch (const std::exception& error) {
    refuse(id, error);
    _records.events.remove(id);
    return {};
  }
}

rt::Ref<Promotion> Self::promotion(const std::string& trigger, const std::string& id,
                                   const rt::Value& prepared,
                                   const std::shared_ptr<rt::Value>& clickAnalytics) {
  const rt::Ref<Popup> popup = _popups->build(prepared);
  if (!popup) return {};
  const rt::Weak<Self> self(this);
  const Promotion::Reports reports{[self](const auto&... what) {
                                     if (self) self->markSeen(what...);
                                   },
                                   [self](const auto&... what) {
                                     if (self) self->markComplete(what...);
                                   },
                                   [self](const auto&... what) {
                                     if (self) self->fireAnalytics(what...);
                                   }};
  return rt::make<Promotion>(reports, _system, trigger, id, prepared, popup, clickAnalytics);
}

// ---- Ready to be shown

rt::Value Self::prepareEvent(const std::string& id, const std::string& trigger) {
  rt::Value cached = _records.events[id];
  // Its time runs from now on, until the server says something else.
  if (const rt::Value runTime = cached["runTime"]) {
    cached.set("ts", _system->epochMilliseconds() + rt::toNumber(runTime));
    cached.remove("runTime");
    if (cached["assignmentEndtime"]) cached.remove("endTime");
  }
  rt::Value event = gs::DataUtils::cloneData(cached);
  if (const rt::Value changes = event["overrides"][trigger]; changes.isList())
    event = gs::DataUtils::applyDelta(event, changes);
  event.remove("overrides");
  const std::string link = linkOf(event, id, trigger);
  if (rt::Value data = event["data"]; !link.empty()) data.set("link", link);
  return event;
}

// Into the other app, if the player has it.
std::string Self::linkOf(const rt::Value& event, const std::string& id, const std::string& trigger) const {
  const rt::Value& data = event["data"];
  if (!data["link"] && !data["deeplink"]) return {};
  const bool isInstalled =
      data["deeplink"] && data["appScheme"] && OrvoMobile::appInstalled(data["appScheme"].text());
  const auto social = _state->socialId();
  const rt::Value known = rt::Value::object({{"eventId", id},
                                             {"clientId", _backend->clientId()},
                                             {"deviceId", _system->deviceIdentifier()},
                                             {"socialId", social ? rt::Value(*social) : rt::Value(nullptr)},
                                             {"currentTime", _system->epochMilliseconds()},
                                             {"appVersion", _system->appVersion()},
                                             {"osVersion", _system->osVersion()},
                                             {"deviceModel", _system->deviceModel()},
                                             {"locale", _system->gameLocale()},
                                             {"store", _system->store()},
                                             {"state", _state->userState()},
                                             {"config", _configuration->data()},
                                             {"event", event},
                                             {"trigger", trigger},
                                             {"analyticsCd", _analyticsCd}});
  return LinkTemplates::filled(data[isInstalled ? "deeplink" : "link"].text(), known, _system);
}

}  // namespace match::promotions
