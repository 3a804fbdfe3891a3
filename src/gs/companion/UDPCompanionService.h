#pragma once

#include <memory>

#include "gs/backend/Backend.h"
#include "gs/companion/CompanionServices.h"
#include "gs/companion/CompanionUtils.h"
#include "gs/core/Logger.h"
#include "gs/di/Injector.h"
#include "gs/services/Configuration.h"
#include "gs/services/MetricsService.h"
#include "gs/system/Environment.h"
#include "gs/system/SystemServices.h"
#include "runtime/system/Sockets.h"

namespace gs {

// Lets a tool find the running game, read its settings and lay changes over them. It answers whoever asks,
// but calls back only the machine from which it was asked to. What belongs to the screen, others show: they
// hear of it by these events.
class UDPCompanionService : public CompanionService, public PriorityService {
 public:
  // With the message.
  static constexpr std::string_view BROADCAST_RECEIVE = "broadcastReceive", DATA_RECEIVE = "dataReceive";
  static constexpr std::string_view CONNECT = "connect", DISCONNECT = "disconnect";
  static const rt::Class& type();
  const rt::Class& classInfo() const override { return type(); }

  UDPCompanionService(rt::Ref<Environment> environment, rt::Ref<SystemServices> system,
                      rt::Ref<Configuration> config, rt::Ref<MetricsService> metrics,
                      rt::Ref<CompanionTimeoutService> timeout, rt::Ref<Backend> backend,
                      rt::Ref<CompanionMessagesNotifier> notifier);

  // What the game says of itself when it's asked.
  const rt::Value& manifest() const { return _manifest; }
  // Nothing happens while no tool is connected.
  void send(const rt::Value& message);

 protected:
  void onCreated() override;
  void onDispose() override;

 private:
  void bind();
  void look();
  void receiveBroadcasts();
  void receive(const rt::DatagramSocket::Datagram& datagram);
  void connect(const std::string& sender, const rt::Value& message);
  void readTool();
  void disconnect();
  void handle(const std::string& text);
  void answer(const rt::Value& message);
  rt::Value selection(const rt::Value& message) const;

  rt::Ref<SystemServices> _system;
  rt::Ref<Configuration> _config;
  rt::Ref<MetricsService> _metrics;
  rt::Ref<CompanionTimeoutService> _timeout;
  rt::Ref<CompanionMessagesNotifier> _notifier;
  rt::Value _manifest;
  std::unique_ptr<rt::DatagramSocket> _receiver;
  std::unique_ptr<rt::StreamSocket> _tool;
  std::string _toolAddress;
  int _toolPort = 0;
  SocketDataReader _reader;
  Logger _logger{"com.orvo.gs.companion.UDPCompanionService"};
  Logger _receiverLogger{"com.orvo.gs.companion.BroadcastReceiver"};
};

}  // namespace gs
