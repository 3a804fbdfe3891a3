#include "features/competitions/PVPDataManager.h"

#include <algorithm>

#include "app/Logging.h"
#include "app/NotificationType.h"
#include "config/GameConfig.h"
#include "config/ModelManager.h"
#include "gs/GS.h"
#include "gs/id/IdentityManager.h"
#include "gs/pvp/PVPEventManager.h"
#include "model/level/UserUtil.h"
#include "runtime/core/Json.h"

namespace match {
namespace {

using Manager = gs::PVPEventManager;

// Where the profile counts for a type of competition; the server's expressions name the place by this path.
struct Counter {
  std::string_view type, path;
  rt::Value& (*counts)(User& user);
  rt::Value& (*ranks)(User& user);
};

rt::Value& pvpRanks(User& user) {
  return user.user_pvp.pvp_events_rank;
}

constexpr Counter COUNTERS[] = {
    {PVPDataManager::COLLECTION, "user.user_pvp.collection_pieces.",
     [](User& user) -> rt::Value& { return user.user_pvp.collection_pieces; }, pvpRanks},
    {PVPDataManager::RACE, "user.user_pvp.race_levels_won.",
     [](User& user) -> rt::Value& { return user.user_pvp.race_levels_won; }, pvpRanks},
    {PVPDataManager::GRULOK, "user.user_collaborative.grulok_stars.",
     [](User& user) -> rt::Value& { return user.user_collaborative.grulok_stars; },
     [](User& user) -> rt::Value& { return user.user_collaborative.grulokRank; }}};

const Counter* counterOf(const rt::Value& definition) {
  const auto* found = std::find_if(std::begin(COUNTERS), std::end(COUNTERS),
                                   [&](const Counter& each) { return definition["type"] == each.type; });
  return found == std::end(COUNTERS) || !definition["clientExpr"] ? nullptr : found;
}

void trace(const std::string& message) {
  Logging::trace("[PVPDataManager] ", message);
}

void onError(const gs::APIError& error) {
  trace(rt::join("api call failed because: Error ", gs::ErrorUtils::errorId(error), ", ", error.what()));
}

}  // namespace

void PVPDataManager::init() {
  if (std::exchange(_inited, true)) return;
  _enabled = ModelManager::instance().data(ModelManager::PVP_CONFIG)["pvpEnabled"].boolean();
  rt::EventDispatcher& bus = _services.bus;
  bus.on(NotificationType::GS_CONFIG_CHANGE, *this, [this](rt::Event&) { getPVPEvents(); });
  bus.on(NotificationType::GS_STATE_CHANGED, *this, [this](rt::Event&) {
    refreshGroups();
    sendDisplay();
  });
  bus.on(NotificationType::NETWORK_STATUS_CHANGED, *this, [this](rt::Event& event) {
    if (event.data().boolean()) getPVPEvents();
  });
}

// ---- Requests

bool PVPDataManager::mayAsk(std::string_view type) const {
  const bool isOn = type == GRULOK ? GameConfig::COLLABORATIVE_ENABLED : _enabled;
  return isOn && _owners.contains(type) && GameConfig::ENABLE_GS && gs::GS::isInitialized() &&
         _services.isOnline();
}

void PVPDataManager::getPVPEvents() {
  const bool isWanted =
      std::any_of(_owners.begin(), _owners.end(), [this](const auto& entry) { return mayAsk(entry.first); });
  if (!isWanted || std::exchange(_isGettingEvents, true)) return;
  const rt::Weak<PVPDataManager> self(this);
  gs::GS::api().service<Manager>()->getEvents(
      [self](const rt::Value& answer) {
        if (!self) return;
        self->_isGettingEvents = false;
        self->onAnswer(answer);
      },
      [self](const gs::APIError& error) {
        if (!self) return;
        self->_isGettingEvents = false;
        onError(error);
        for (const auto& [type, owner] : std::map(self->_owners))
          if (self->mayAsk(type))
            owner->onFailure([self] {
              if (self) self->getPVPEvents();
            });
      });
}

struct PVPDataManager::Request {
  std::string_view name;
  rt::Value (Manager::*call)(std::string_view, Manager::Success, Manager::Failure);
  // A new score matters while an older one is on its way.
  bool mayOverlap = false;
  bool isToldOnFailure = false;
};
const PVPDataManager::Request PVPDataManager::GROUP{"group", &Manager::getGroup, false, true},
    PVPDataManager::SCORE{"score", &Manager::updateScore, true, true},
    PVPDataManager::REWARD{"reward", &Manager::calculateReward},
    PVPDataManager::ACKNOWLEDGEMENT{"ack", &Manager::ackReward};

void PVPDataManager::getPVPGroup(const std::string& eventId) {
  ask(eventId, GROUP);
}

void PVPDataManager::updatePVPScore(const std::string& eventId) {
  ask(eventId, SCORE);
}

void PVPDataManager::claimPVPReward(const std::string& eventId) {
  ask(eventId, REWARD);
}

void PVPDataManager::ackPVPReward(const std::string& eventId) {
  ask(eventId, ACKNOWLEDGEMENT);
}

void PVPDataManager::ask(const std::string& eventId, const Request& request) {
  const auto type = _types.find(eventId);
  if (type == _types.end() || !mayAsk(type->second)) return;
  const std::string key = rt::join(request.name, ' ', eventId);
  if (!_underWay.insert(key).second && !request.mayOverlap) return;
  const rt::Weak<PVPDataManager> self(this);
  const auto success = [self, key](const rt::Value& answer) {
    if (!self) return;
    self->_underWay.erase(key);
    self->onAnswer(answer);
  };
  const auto failure = [self, key, eventId, &request](const gs::APIError& error) {
    if (!self) return;
    // A prize that another device of the player has taken is never asked for again.
    if (!dynamic_cast<const gs::pvp::FinalRewardAlreadyAckedError*>(&error)) self->_underWay.erase(key);
    onError(error);
    if (request.isToldOnFailure)
      self->_owners.at(self->_types[eventId])->onFailure([self, eventId, &request] {
        if (self) self->ask(eventId, request);
      });
  };
  ((*gs::GS::api().service<Manager>()).*request.call)(eventId, success, failure);
}

void PVPDataManager::refreshGroups() {
  for (const std::string& id : std::vector(_eventIds)) {
    const auto owner = _owners.find(_types[id]);
    if (owner != _owners.end() && owner->second->wantsGroup(id)) getPVPGroup(id);
  }
}

// A picture and a name for the other players, as friends know them.
void PVPDataManager::sendDisplay() const {
  if (!gs::GS::isInitialized() || !_services.questions.isSocialConnected()) return;
  const rt::Value me = _services.questions.socialUser();
  const auto identity = gs::GS::api().service<gs::IdentityManager>();
  const auto done = [](const rt::Value&) {};
  const std::string name = me["firstName"].text(), picture = me["photoUrl"].text();
  if (!name.empty() && name != identity->displayName()) identity->changeDisplayName(name, done, onError);
  if (!picture.empty() && picture != identity->displayImage())
    identity->changeDisplayImage(picture, done, onError);
}

// ---- Answers

void PVPDataManager::onAnswer(const rt::Value& answer) {
  trace(rt::writeJson(answer));
  if (answer["events"].isObject()) onEvents(answer["events"]);
  const std::string& eventId = answer["eventId"].text();
  if (eventId.empty()) return;
  tellOwner(eventId, answer);
  if (isNews(eventId, answer))
    _services.bus.dispatchEventWith(NotificationType::PVP_EVENT_UPDATE, false,
                                    rt::Value::object({{"finalReward", !answer["reward"].isNone()}}));
}

void PVPDataManager::onEvents(const rt::Value& events) {
  prepareCounters(events);
  std::map<std::string, rt::Value, std::less<>> byType;
  for (const auto& [id, definition] : events.members()) {
    const std::string& type = definition["type"].text();
    _types[id] = type;
    byType[type].set(id, definition);
  }
  for (const auto& [type, owner] : std::map(_owners)) {
    if (!mayAsk(type)) continue;
    const rt::Value& own = byType[type];
    rt::Failure::guard("the owner of a competition",
                       [&] { owner->onEvents(own.isObject() ? own : rt::Value::object()); });
  }
  _eventIds.clear();
  for (const auto& [id, definition] : events.members())
    if (isOpen(id, definition)) _eventIds.push_back(id);
  refreshGroups();
}

// Scores are read from these; a count that isn't there has none.
void PVPDataManager::prepareCounters(const rt::Value& events) {
  bool hasChanged = false;
  for (const auto& [id, definition] : events.members()) {
    const Counter* counter = counterOf(definition);
    if (!counter || !mayAsk(counter->type)) continue;
    rt::Value& counts = counter->counts(_services.user);
    rt::Value& ranks = counter->ranks(_services.user);
    const std::string key = counterKey(definition);
    if (!counts[key].isNumber()) {
      counts.set(key, 0);
      hasChanged = true;
    }
    if (ranks.size() == 0) {
      ranks = rt::Value::list({1});
      hasChanged = true;
    }
  }
  if (hasChanged) _services.user.syncStats();
}

void PVPDataManager::tellOwner(const std::string& eventId, const rt::Value& answer) {
  const auto owner = _owners.find(_types[eventId]);
  if (owner == _owners.end()) return;
  rt::Failure::guard("the owner of a competition", [&] {
    if (!answer["group"].isNone()) owner->second->onGroup(eventId, answer["group"]);
    if (answer["rewards"].isList() && answer["rewards"].size() > 0)
      owner->second->onIntermediateRewards(eventId, answer["rewards"]);
    if (!answer["reward"].isNone()) owner->second->onFinalReward(eventId, answer["reward"]);
  });
}

// Whoever hears of news may ask again, and mustn't be told the same for it.
bool PVPDataManager::isNews(const std::string& eventId, const rt::Value& answer) {
  rt::Value& told = _told[eventId];
  bool isNews = false;
  for (const char* part : {"group", "rewards", "reward"}) {
    if (answer[part].isNone() || answer[part] == told[part]) continue;
    told.set(part, answer[part].clone());
    isNews = true;
  }
  return isNews;
}

// ---- What is known

std::string PVPDataManager::userId() const {
  return gs::GS::isInitialized() ? gs::GS::api().service<Manager>()->userId() : "";
}

std::string PVPDataManager::counterKey(const rt::Value& definition) {
  std::string key = definition["clientExpr"].text();
  const Counter* counter = counterOf(definition);
  const size_t place = counter ? key.find(counter->path) : std::string::npos;
  if (place != std::string::npos) key.erase(place, counter->path.size());
  return key;
}

bool PVPDataManager::isOpen(const std::string& eventId, const rt::Value& definition) const {
  const User& user = _services.user;
  if (definition["minLevel"].integer() >= user.unlockedLevelIdPure()) return false;
  if (definition["type"] != RACE) return true;
  const int start = user.user_pvp.race_event_id == eventId ? user.user_pvp.race_lvl_start : 0;
  const int last = UserUtil::getEpisodeInfo(GameConfig::MAX_EPISODES).maxLevelNumericId;
  return start <= last - definition["levelBeforeEOC"].integer();
}

}  // namespace match
