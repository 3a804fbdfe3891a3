#pragma once

#include <string_view>

#include "runtime/core/EventDispatcher.h"

namespace gs {

// Names of what the library tells the game.
struct GSEvent {
  using Name = std::string_view;
  static constexpr Name CONFIG_CHANGE = "gsConfigChange";
  static constexpr Name CLIENT_ID_CHANGE = "gsClientIdChange";
  static constexpr Name STORAGE_LOW = "gsStorageLow";
  static constexpr Name STORAGE_FAILURE = "gsStorageFailure";
  static constexpr Name STORAGE_AVAILABLE = "gsStorageAvailable";
  static constexpr Name STORAGE_INITIALIZED = "gsStorageInitialized";
  static constexpr Name SOCIAL_CONNECT = "gsSocialConnect";
  static constexpr Name SOCIAL_DISCONNECT = "gsSocialDisconnect";
  static constexpr Name STORE_DEACTIVATED = "gsStoreDeactivated";
  static constexpr Name STORE_REACTIVATED = "gsStoreReactivated";
  static constexpr Name STORE_TAKEN_OVER = "gsStoreTakenOver";
  static constexpr Name GAME_LOCALE_CHANGED = "gameLocaleChanged";
  // These two the game tells the library.
  static constexpr Name MAP_READY = "mapReady";
  static constexpr Name PLAY_SCREEN = "playScreen";
};

// The player's state changed, or came back from the server.
class GSStateEvent : public rt::Event {
 public:
  using Name = std::string_view;
  static constexpr Name CHANGE = "gsStateChange";
  static constexpr Name RECOVERED = "gsStateRecovered";
  // Nothing waits for the server any more.
  static constexpr Name SYNCED = "gsStateSynced-internal";

  explicit GSStateEvent(Name type, const rt::Value& data = {}) : rt::Event(type, false, data) {}
  bool isSocialConnected() const { return static_cast<bool>(data()["isSocialConnected"]); }
  const rt::Value& recoveredState() const { return data()["recoveredState"]; }
};

// Types of what the server pushes; each is sent under its own type with the server's data.
struct GSServerEvent {
  using Name = std::string_view;
  static constexpr Name FB_TRANS_COMPLETE = "ORVO_FB_TRANS_COMPLETE";
  static constexpr Name CLAN_CONNECT = "ORVO_CLAN_CONNECT";
  static constexpr Name CLAN_CHANGE = "ORVO_CLAN_CHANGE";
  static constexpr Name CLAN_DISCONNECT = "ORVO_CLAN_DISCONNECT";
  static constexpr Name CLAN_USER_CHANGE = "ORVO_CLAN_USER_CHANGE";
};

}  // namespace gs
