#pragma once

#include "gs/backend/Backend.h"
#include "gs/chat/ChatManager.h"
#include "gs/connection/ExponentialBackOff.h"
#include "gs/core/Logger.h"
#include "gs/http/HttpManager.h"
#include "gs/id/DisplayManager.h"
#include "gs/ops/StateManager.h"
#include "gs/persist/Persistence.h"
#include "gs/services/Configuration.h"
#include "gs/system/Environment.h"

namespace gs {

// Speaks HTTP with a server of its own, whose address the server's settings ("__gs.chat.url") or the
// descriptor ("chat.url") has. New messages come as answers to a poll, which the server leaves open for a
// while.
class DefaultChatManager : public ChatManager, public Persistable {
 public:
  static constexpr double LONG_POLL_IDLE_TIMEOUT = 90000;
  enum Kind { CONNECT = 1, DISCONNECT, SEND, GET, POLL, BATCH_SEND };

  static const rt::Class& type();
  const rt::Class& classInfo() const override { return type(); }

  DefaultChatManager(rt::Ref<Environment> environment, rt::Ref<Configuration> configuration,
                     rt::Ref<SystemServices> system, rt::Ref<DisplayManager> display,
                     rt::Ref<Persistence> persistence, rt::Ref<Backend> backend, rt::Ref<StateManager> state,
                     rt::Ref<HttpManager> http);

  bool connect(std::string_view topic, int lastMessage = -1) override;
  bool isConnected() const override { return !_sessionId.empty(); }
  int getLastMessage() const override { return _lastMessage; }
  void disconnect() override;
  void getMessages(int start, int count) override;
  ChatMessage createMessage(int tag, std::string_view body, std::string_view userTag = {},
                            const rt::Value& userData = {}) const override;
  void send(const ChatMessage& message) override;
  void requestGift(std::string_view itemId, std::string_view requestId) override;

  std::string_view persistableName() const override { return "com.orvo.gs.chat.DefaultChatManager"; }
  uint32_t persistableVersion() const override { return 1; }
  void recover(std::string_view key, uint32_t storedVersion, const rt::Value& blob) override;
  rt::Value persist(std::string_view key) override;

 protected:
  void onCreated() override;

 private:
  // One request, and during which session it was sent.
  struct Sent {
    Kind kind;
    rt::Value request;
    int session;
  };

  void resolveUrl();
  std::string ownId(bool isSocialConnected) const;
  void onStateChange(rt::Event& event);

  void sendRequest(Kind kind, rt::Value request = rt::Value::object());
  void onAnswer(const Sent& sent, const HttpResponse& response);
  void onError(const Sent& sent, const HttpError& error);
  void takeSession(const HttpResponse& response, const rt::Value& answer);
  void receive(const rt::Value& answer);
  void fail(const Sent& sent, const std::string& message, int code);
  void giveUp(const rt::Value& messages);
  void poll();
  void endSession();
  void sendMessages(const rt::Value& messages);
  bool isOver(const Sent& sent) const { return sent.session != _session; }

  rt::Ref<Configuration> _configuration;
  rt::Ref<SystemServices> _system;
  rt::Ref<DisplayManager> _display;
  rt::Ref<Persistence> _persistence;
  rt::Ref<Backend> _backend;
  rt::Ref<StateManager> _state;
  rt::Ref<HttpManager> _http;
  std::string _url, _startupUrl, _gameId;
  std::string _userId, _topic, _sessionId;
  int _lastMessage = -1;
  // Counts them.
  int _session = 0;
  SystemServices::TimerId _retry = 0;
  ExponentialBackOff _backOff;
  rt::Value _headers = rt::Value::object();
  // By topic, as they travel: those that the server hasn't confirmed, and those that go with the next poll.
  rt::Value _pendingMessages = rt::Value::object(), _failedMessages = rt::Value::object();
  Logger _logger{"com.orvo.gs.chat.DefaultChatManager"};
};

}  // namespace gs
