/*
 * Builds the table from which the injector learns which class serves which key. It is laid in
 * layers, and a later layer replaces what an earlier one has set for the same key: first the
 * defaults, then the changes for the platform, then what the descriptor's addresses switch on or
 * off, then the state managers, and last the descriptor's own "di". The order of the steps is
 * therefore their order of precedence.
 */
#include "gs/ServiceMap.h"

#include "gs/core/APIError.h"
#include "gs/ops/StateManager.h"

namespace gs {
namespace {

// The service is the name of a class or another key of the same table, which then decides.
struct Entry {
  const char* key;
  const char* service;
};

// Named once because two tables use it: by default it serves Persistence, on the web
// MandatoryPersistence.
constexpr const char* DEVICE = "com.orvo.gs.persist.DelayedStorePersistence";

// The defaults, which hold for a platform that is neither "web" nor "desktop".
// DeviceOnlyPersistence and MandatoryPersistence point to the key Persistence, so they follow
// whatever that is set to: when the web table sets Persistence to NullPersistence,
// DeviceOnlyPersistence goes with it, while MandatoryPersistence has an entry of its own there.
// The privacy and CRM services start with their Null classes until the descriptor brings an
// address.
constexpr Entry SERVICES[] = {
    {"com.orvo.gs.Client", "com.orvo.gs.ConcreteAPI"},
    {"com.orvo.gs.achievements.Achievements", "com.orvo.gs.achievements.DefaultAchievements"},
    {"com.orvo.gs.analytics.Analytics", "com.orvo.gs.analytics.ExternalAnalytics"},
    {"com.orvo.gs.async.AsyncOpManager", "com.orvo.gs.async.DefaultAsyncOpManager"},
    {"com.orvo.gs.backend.Backend", "com.orvo.gs.backend.HttpBackend"},
    {"com.orvo.gs.bootstrap.Bootstrap", "com.orvo.gs.bootstrap.NullBootstrap"},
    {"com.orvo.gs.cache.CacheManager", "com.orvo.gs.cache.LocalCacheManager"},
    {"com.orvo.gs.ccpa.CCPAService", "com.orvo.gs.ccpa.NullCCPAService"},
    {"com.orvo.gs.chat.ChatManager", "com.orvo.gs.chat.DefaultChatManager"},
    {"com.orvo.gs.clan.ClanManager", "com.orvo.gs.clan.AsyncOpClanManager"},
    {"com.orvo.gs.companion.CompanionMessagesNotifier",
     "com.orvo.gs.companion.DefaultCompanionMessagesNotifier"},
    {"com.orvo.gs.companion.CompanionService", "com.orvo.gs.companion.NullCompanionService"},
    {"com.orvo.gs.companion.CompanionTimeoutService", "com.orvo.gs.companion.DefaultCompanionTimeoutService"},
    {"com.orvo.gs.configuration.Configuration", "com.orvo.gs.configuration.DefaultConfiguration"},
    {"com.orvo.gs.connection.Connection", "com.orvo.gs.connection.BackendConnection"},
    {"com.orvo.gs.crm.CustomerRelationshipManager", "com.orvo.gs.crm.NullCustomerRelationshipManager"},
    {"com.orvo.gs.currency.Wallet", "com.orvo.gs.currency.PersistableWallet"},
    {"com.orvo.gs.display.DisplayManager", "com.orvo.gs.display.AsyncOpDisplayManager"},
    {"com.orvo.gs.dlc.DLC", "com.orvo.gs.dlc.DefaultDLC"},
    {"com.orvo.gs.environment.Environment", "com.orvo.gs.environment.DefaultEnvironment"},
    {"com.orvo.gs.events.ServerEvents", "com.orvo.gs.events.OOBServerEvents"},
    {"com.orvo.gs.file.FileSystem", "com.orvo.gs.file.AIRFileSystem"},
    {"com.orvo.gs.gifting.Gifting", "com.orvo.gs.gifting.DefaultGifting"},
    {"com.orvo.gs.http.HttpManager", "com.orvo.gs.http.DefaultHttpManager"},
    {"com.orvo.gs.id.IdentityManager", "com.orvo.gs.id.AsyncOpIdentityManager"},
    {"com.orvo.gs.idmapper.IdMapper", "com.orvo.gs.idmapper.AsyncOpIdMapper"},
    {"com.orvo.gs.inbox.Inbox", "com.orvo.gs.inbox.DefaultInbox"},
    {"com.orvo.gs.leaderboard.LeaderboardManager", "com.orvo.gs.leaderboard.AsyncOpLeaderboardManager"},
    {"com.orvo.gs.log.LogManager", "com.orvo.gs.log.DefaultLogManager"},
    {"com.orvo.gs.metrics.MetricsService", "com.orvo.gs.metrics.NullMetricsService"},
    {"com.orvo.gs.oob.OOBManager", "com.orvo.gs.oob.SimpleOOBManager"},
    {"com.orvo.gs.persist.DeviceOnlyPersistence", "com.orvo.gs.persist.Persistence"},
    {"com.orvo.gs.persist.MandatoryPersistence", "com.orvo.gs.persist.Persistence"},
    {"com.orvo.gs.persist.Persistence", DEVICE},
    {"com.orvo.gs.pvp.PVPEventManager", "com.orvo.gs.pvp.AsyncOpPVPEventManager"},
    {"com.orvo.gs.quests.QuestManager", "com.orvo.gs.quests.DefaultQuestManager"},
    {"com.orvo.gs.rating.Rating", "com.orvo.gs.rating.DefaultRating"},
    {"com.orvo.gs.servertime.ServerTime", "com.orvo.gs.servertime.DefaultServerTime"},
    {"com.orvo.gs.services.ClientInformation", "com.orvo.gs.services.ClientInformationService"},
    {"com.orvo.gs.services.ServerInformation", "com.orvo.gs.services.ServerInformationService"},
    {"com.orvo.gs.store.Store", "com.orvo.gs.store.FileStore"},
    {"com.orvo.gs.system.SystemServices", "com.orvo.gs.system.FlashSystemServices"},
    {"com.orvo.gs.trading.Trading", "com.orvo.gs.trading.DefaultTrading"},
    {"com.orvo.gs.watchdog.WatchDog", "com.orvo.gs.watchdog.DefaultWatchDog"},
    {"com.orvo.gs.worker.Worker", "*com.orvo.gs.worker.TimerWorker"},
};

// Just the store differs here; persistence stays as in the defaults and works on top of this one.
constexpr Entry DESKTOP[] = {{"com.orvo.gs.store.Store", "com.orvo.gs.store.SharedObjectStore"}};

// Nothing is kept on the device there, but what must be kept is kept on the server.
constexpr Entry WEB[] = {
    {"com.orvo.gs.persist.Persistence", "com.orvo.gs.persist.NullPersistence"},
    {"com.orvo.gs.persist.MandatoryPersistence", DEVICE},
    {"com.orvo.gs.bootstrap.Bootstrap", "com.orvo.gs.bootstrap.ServerBootstrap"},
    {"com.orvo.gs.store.Store", "com.orvo.gs.store.RemoteStore"},
};

// The array's length is taken from its type, so a table can grow without a count to keep in step.
// Keys that the table doesn't name stay as they were.
template <size_t N>
void lay(rt::Value& map, const Entry (&entries)[N]) {
  for (const Entry& each : entries) map.set(each.key, each.service);
}

// Both keys lead to the manager that runs, unless both kinds are wanted: two of them would share one record.
void addStateManagers(rt::Value& map, const rt::Value& descriptor, bool isWeb) {
  const int version = descriptor["version"].integer();
  // Whatever isn't 1 or 2 ends here, which lets the choices below take "not 1" to mean 2.
  if (version != 1 && version != 2) throw APIError("API descriptor 'version' parameter not specified.");
  map.set(StateManager::KEY_V1,
          isWeb ? "com.orvo.gs.state.WebLegacyStateManager" : "com.orvo.gs.state.DefaultStateManager");
  map.set(StateManager::KEY_V2,
          isWeb ? "com.orvo.gs.state.WebStateManager" : "com.orvo.gs.state.DeviceStateManager");
  // The general key points to the key of the version, not to a class, so it follows when "di"
  // replaces the class under that key.
  map.set(StateManager::KEY, version == 1 ? StateManager::KEY_V1 : StateManager::KEY_V2);
  // With version 2 and no "enableModernState", KEY leads to KEY_V2 and its class, while KEY_V1 is
  // turned to KEY and ends at the same manager. With version 1 the roles are swapped. With the
  // flag, KEY_V1 and KEY_V2 keep the classes set above, so this must come after them.
  if (!descriptor["enableModernState"]) {
    map.set(version == 1 ? StateManager::KEY_V2 : StateManager::KEY_V1, StateManager::KEY);
  }
}

}  // namespace

// Works on a fresh object for each call, so instances with different descriptors don't share a
// table.
rt::Value serviceMapFor(const rt::Value& descriptor) {
  rt::Value map = rt::Value::object();
  lay(map, SERVICES);
  const bool isWeb = descriptor["platform"] == "web";
  if (isWeb) lay(map, WEB);
  if (descriptor["platform"] == "desktop") lay(map, DESKTOP);
  // Without servers the game plays on in full.
  if (!descriptor["http"]["url"]) map.set("com.orvo.gs.backend.Backend", "com.orvo.gs.backend.LocalBackend");
  if (descriptor["privacy"]["url"])
    map.set("com.orvo.gs.ccpa.CCPAService", "com.orvo.gs.ccpa.DefaultCCPAService");
  if (descriptor["crm"]["url"]) {
    map.set("com.orvo.gs.crm.CustomerRelationshipManager",
            "com.orvo.gs.crm.DefaultCustomerRelationshipManager");
    // The defaults have no entry for this key, so there is a popup factory just when the CRM has
    // an address or "di" names one.
    map.set("com.orvo.gs.popup.PopupFactory", "com.orvo.gs.popup.CachingPopupFactory");
  }
  // An unfit version raises its error here, on every platform, before "di" is looked at; a state
  // manager named in "di" doesn't replace the version.
  addStateManagers(map, descriptor, isWeb);
  // Last, so that a game can replace any entry made above, the state managers included, or add
  // keys of its own.
  for (const auto& [key, service] : descriptor["di"].members()) map.set(key, service);
  return map;
}

}  // namespace gs
