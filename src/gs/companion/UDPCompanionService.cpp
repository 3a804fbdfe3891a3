#include "gs/companion/UDPCompanionService.h"

#include <memory>

#include "gs/di/Service.h"
#include "runtime/core/Json.h"

namespace gs {
namespace {

using Command = CompanionCommand;

// In milliseconds; a developer doesn't notice.
constexpr double BETWEEN_LOOKS = 50;
// At one look. Others may send as many as they like.
constexpr int MOST_DATAGRAMS = 20;

rt::Value messageIn(const std::string& text) {
  rt::ParseError error;
  rt::Value message = rt::parseJson(text, &error);
  if (!message.isObject()) throw std::runtime_error("is no message: " + error.message);
  return message;
}

}  // namespace

const rt::Class& UDPCompanionService::type() {
  static const rt::Class& type =
      service<UDPCompanionService, Environment, SystemServices, Configuration, MetricsService,
              CompanionTimeoutService, Backend, CompanionMessagesNotifier>(
          "com.orvo.gs.companion.UDPCompanionService");
  return type;
}
RT_CLASS(UDPCompanionService)

UDPCompanionService::UDPCompanionService(rt::Ref<Environment> environment, rt::Ref<SystemServices> system,
                                         rt::Ref<Configuration> config, rt::Ref<MetricsService> metrics,
                                         rt::Ref<CompanionTimeoutService> timeout, rt::Ref<Backend> backend,
                                         rt::Ref<CompanionMessagesNotifier> notifier)
    : _system(std::move(system)),
      _config(std::move(config)),
      _metrics(std::move(metrics)),
      _timeout(std::move(timeout)),
      _notifier(std::move(notifier)),
      _manifest(rt::Value::object({{"id", "gs"},
                                   {"gameId", environment->startupInfo()["gameId"]},
                                   {"version", _system->appVersion()},
                                   {"device", _system->deviceIdentifier()},
                                   {"deviceModel", _system->deviceModel()},
                                   {"clientId", backend->clientId()}})) {}

void UDPCompanionService::onCreated() {
  CompanionService::onCreated();
  _system->on(SystemEvent::EXITING, *this, [this](rt::Event&) { _receiver = nullptr; });
  bind();
  look();
}

void UDPCompanionService::onDispose() {
  _tool = nullptr;
  _receiver = nullptr;
  CompanionService::onDispose();
}

void UDPCompanionService::bind() {
  try {
    _receiver = std::make_unique<rt::DatagramSocket>(CompanionUtils::PORT);
  } catch (const std::exception& error) {
    _receiverLogger.warn("Error binding UDP socket", error);
  }
}

void UDPCompanionService::look() {
  if (_receiver) receiveBroadcasts();
  if (_tool) readTool();
  _system->setTimeout(*this, BETWEEN_LOOKS, [this] { look(); });
}

// ---- Being found

void UDPCompanionService::receiveBroadcasts() {
  try {
    for (int i = 0; i < MOST_DATAGRAMS && _receiver; ++i) {
      const auto datagram = _receiver->receive();
      if (!datagram) return;
      receive(*datagram);
    }
  } catch (const std::exception& error) {
    _receiverLogger.warn("Error receiving data on UDP socket", error);
  }
}

void UDPCompanionService::receive(const rt::DatagramSocket::Datagram& datagram) {
  const rt::Value message = messageIn(SocketDataReader::unframe(datagram.bytes));
  if (!CompanionUtils::fromCompanionApp(message)) return;
  if (CompanionUtils::isAnnounceMsg(message)) {
    try {
      rt::DatagramSocket().send(SocketDataReader::frame(_manifest), datagram.address, CompanionUtils::PORT);
    } catch (const std::exception& error) {
      _receiverLogger.warn("Error sending data on UDP socket", error);
    }
  }
  _logger.info("handling broadcast msg with id: %s", message["id"]);
  dispatchEventWith(BROADCAST_RECEIVE, false, message);
  if (message["id"] == Command::CONNECT) connect(datagram.address, message);
}

// ---- The line to the tool

void UDPCompanionService::connect(const std::string& sender, const rt::Value& message) {
  if (message["ip"] != sender) {
    _logger.warn("%s wants a connection to %s, which hasn't asked for it", sender, message["ip"]);
    return;
  }
  if (_tool) disconnect();
  _timeout->cancelTimeout();
  _toolAddress = sender;
  _toolPort = message["port"].integer();
  _tool = std::make_unique<rt::StreamSocket>(_toolAddress, _toolPort);
  _metrics->start();
  _logger.debug("Connection from %s:%d", _tool->address(), _tool->port());
  dispatchEventWith(CONNECT);
}

void UDPCompanionService::disconnect() {
  _reader.reset();
  _tool = nullptr;
  _metrics->stop();
  _metrics->clear();
  dispatchEventWith(DISCONNECT);
}

void UDPCompanionService::readTool() {
  const std::string bytes = _tool->receive();
  try {
    _reader.read(bytes, [this](const std::string& text) {
      try {
        handle(text);
      } catch (const std::exception& error) {
        _logger.warn("Error processing client socket data", error);
      }
    });
  } catch (const std::exception& error) {
    _logger.warn("Error receiving client socket data", error);
    return disconnect();
  }
  if (_tool && _tool->isClosed()) disconnect();
}

void UDPCompanionService::send(const rt::Value& message) {
  if (!_tool) return;
  _tool->send(SocketDataReader::frame(message));
  _logger.debug("Sent message to %s:%d", _toolAddress, _toolPort);
}

// ---- What the tool wants

void UDPCompanionService::handle(const std::string& text) {
  const rt::Value message = messageIn(text);
  if (message["id"]) {
    _notifier->notify(message["id"].text(), message);
    answer(message);
  }
  dispatchEventWith(DATA_RECEIVE, false, message);
  _logger.info("Socket data from %s:%d", _toolAddress, _toolPort);
}

void UDPCompanionService::answer(const rt::Value& message) {
  const std::string& id = message["id"].text();
  if (id == Command::READ_CONFIGURATION || id == Command::RESET_CONFIGURATION)
    return send(rt::Value::object({{"id", Command::CONFIGURATION}, {"config", selection(message)}}));
  if (id == Command::READ_METRICS)
    return send(rt::Value::object({{"id", Command::METRICS}, {"metrics", _metrics->summary()}}));
  if (id == Command::PING) return send(rt::Value::object({{"id", Command::PONG}}));
  if (id != Command::UPDATE_CONFIGURATION && id != Command::SHOW_STATS)
    _logger.warn("Unknown command %s", message["id"]);
}

rt::Value UDPCompanionService::selection(const rt::Value& message) const {
  const rt::Value& keyPaths = message["keyPaths"];
  return keyPaths.isObject() ? CompanionUtils::getConfigFromKeyPaths(_config->data(), keyPaths)
                             : _config->data();
}

}  // namespace gs
