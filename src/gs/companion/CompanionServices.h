#pragma once

#include <string_view>

#include "runtime/core/EventDispatcher.h"

namespace gs {

// The link to a developers' tool beside the game. It has nothing to ask for; see UDPCompanionService.
class CompanionService : public rt::EventDispatcher {
 public:
  static constexpr std::string_view KEY = "com.orvo.gs.companion.CompanionService";
};

class NullCompanionService : public CompanionService {
 public:
  static const rt::Class& type();
  const rt::Class& classInfo() const override { return type(); }
};

// Hears what the tool says.
class CompanionDataReceiver {
 public:
  virtual ~CompanionDataReceiver() = default;
  virtual void onCompanionDataReceived(std::string_view messageType, const rt::Value& data) = 0;
};

// Knows who wants to hear which messages. Receivers take themselves off before they go.
class CompanionMessagesNotifier : public rt::Object {
 public:
  static constexpr std::string_view KEY = "com.orvo.gs.companion.CompanionMessagesNotifier";

  // Once, however often it's asked.
  virtual void registerReceiver(CompanionDataReceiver& receiver, std::string_view messageType) = 0;
  virtual void unregister(CompanionDataReceiver& receiver, std::string_view messageType) = 0;
  virtual void notify(std::string_view messageType, const rt::Value& data) = 0;
};

// Sends "timeout" when no tool has connected for a while after the start.
class CompanionTimeoutService : public rt::EventDispatcher {
 public:
  static constexpr std::string_view KEY = "com.orvo.gs.companion.CompanionTimeoutService";
  static constexpr std::string_view TIMEOUT = "timeout";

  virtual void cancelTimeout() = 0;
};

}  // namespace gs
