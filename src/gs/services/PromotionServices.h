#pragma once

#include <functional>
#include <string>
#include <string_view>
#include <vector>

#include "runtime/core/EventDispatcher.h"

namespace gs {

// Whether the player has allowed ads, as the law of some places asks.
class CCPAService : public rt::Object {
 public:
  static constexpr std::string_view KEY = "com.orvo.gs.ccpa.CCPAService";
  virtual bool showAds() const = 0;
  // Under which the player is known to advertisers.
  virtual std::vector<std::string> ids() const = 0;
  virtual void setIds(const std::vector<std::string>& ids) = 0;
};

// The server's promotions: what to show at a moment of the game, named by its trigger.
class CustomerRelationshipManager : public rt::EventDispatcher {
 public:
  static constexpr std::string_view KEY = "com.orvo.gs.crm.CustomerRelationshipManager";
  // Null for nothing.
  virtual rt::Value checkForEvent(std::string_view trigger) = 0;
  // Asking may turn to the next one, and begin the time of a sale.
  virtual bool isEventAvailable(std::string_view trigger) = 0;
  virtual std::vector<std::string> getAvailableTriggers() const = 0;

  // By a promotion's record: whoever has what it sells is offered the others.
  std::function<bool(const rt::Value& event)> isOwned;
};

struct MTXTrackingData;

// Tells the game's analytics what the library notices, and the publisher what was paid for with real money.
class Analytics : public rt::Object {
 public:
  static constexpr std::string_view KEY = "com.orvo.gs.analytics.Analytics";
  virtual void trackEvent(std::string_view name, const rt::Value& params) = 0;
  virtual void trackMTX(const MTXTrackingData& record) = 0;
};

// What the server pushes to this player: each event under its own type (see GSServerEvent).
class ServerEvents : public rt::EventDispatcher {
 public:
  static constexpr std::string_view KEY = "com.orvo.gs.events.ServerEvents";
};

}  // namespace gs
