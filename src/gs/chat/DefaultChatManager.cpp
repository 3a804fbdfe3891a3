/*
 * Keeps one chat session at a time going over HTTP by long polling. connect() asks for a session,
 * whose id comes with an answer and then goes along as a header; answers that allow it start the
 * next poll, and failed polls and sends bring one after a back-off. An outgoing message waits in
 * _pendingMessages until its send is answered, moves to _failedMessages when that fails in a
 * running session, and goes out again with the next poll of its topic. Both lists are persisted.
 * _session changes whenever a session ends, so that late answers can be told from current ones.
 */
#include "gs/chat/DefaultChatManager.h"

#include <cmath>

#include "gs/core/DataUtils.h"
#include "gs/core/GSEvent.h"
#include "gs/core/URL.h"
#include "gs/di/Service.h"
#include "runtime/core/Json.h"
#include "runtime/core/Numbers.h"
#include "runtime/core/Text.h"
#include "runtime/system/Http.h"

namespace gs {
namespace {

constexpr const char *GAME_ID = "X-GS-GameId", *USER_ID = "X-GS-UserId", *SESSION_ID = "X-GS-SessionId";
constexpr std::string_view SESSION_ID_LOWER = "x-gs-sessionid";
// Indexed by Kind, whose values start at 1, hence the empty first entry. The order must follow the
// enum: POLL is 5 and gives "poll".
constexpr const char* PATHS[] = {"", "connect", "disconnect", "send", "get", "poll"};

// Of that topic, made where there is none.
rt::Value listOf(rt::Value lists, std::string_view topic) {
  // The parameter is a handle to the caller's object, so a list set here shows up there, and
  // pushing to the returned list changes what is stored.
  if (!lists[topic].isList()) lists.set(topic, rt::Value::list());
  return lists[topic];
}

// Takes these very messages out; those of each topic go into the other lists, if there are any.
void take(const rt::Value& messages, const rt::Value& from, const rt::Value& into = {}) {
  for (const auto& [topic, waiting] : rt::Value(from).members()) {
    rt::Value list = waiting;
    for (const rt::Value& message : messages.items()) {
      // Backwards, so that removing an entry doesn't shift those still to be looked at.
      for (size_t i = list.size(); i-- > 0;) {
        if (!list[i].isSame(message)) continue;
        list.removeAt(i);
        if (into.isObject()) listOf(into, topic).push(message);
      }
    }
  }
}

// The session opens the player's chat: that is nothing for logs.
std::string loggable(const HttpResponse& response, const rt::Value& answer) {
  if (!answer.has("_h")) return response.body;
  rt::Value shown = answer.clone();
  shown.set("_h", "***");
  return rt::writeJson(shown);
}

}  // namespace

const rt::Class& DefaultChatManager::type() {
  static const rt::Class& type =
      service<DefaultChatManager, Environment, Configuration, SystemServices, DisplayManager, Persistence,
              Backend, StateManager, HttpManager>("com.orvo.gs.chat.DefaultChatManager");
  return type;
}
RT_CLASS(DefaultChatManager)

DefaultChatManager::DefaultChatManager(rt::Ref<Environment> environment, rt::Ref<Configuration> configuration,
                                       rt::Ref<SystemServices> system, rt::Ref<DisplayManager> display,
                                       rt::Ref<Persistence> persistence, rt::Ref<Backend> backend,
                                       rt::Ref<StateManager> state, rt::Ref<HttpManager> http)
    : _configuration(std::move(configuration)),
      _system(std::move(system)),
      _display(std::move(display)),
      _persistence(std::move(persistence)),
      _backend(std::move(backend)),
      _state(std::move(state)),
      _http(std::move(http)),
      _backOff(_system) {
  const rt::Value& descriptor = environment->startupInfo();
  _startupUrl = descriptor["chat"]["url"].text();
  // The chat's own game id goes before the general one.
  const rt::Value& gameId =
      descriptor["chat"]["gameId"] ? descriptor["chat"]["gameId"] : descriptor["gameId"];
  if (!gameId) throw APIError("Missing gameId in API descriptor");
  _gameId = rt::toText(gameId);
  _headers.set(GAME_ID, _gameId);
}

void DefaultChatManager::onCreated() {
  resolveUrl();
  _configuration->on(Configuration::CHANGE, *this, [this](rt::Event&) { resolveUrl(); });
  _persistence->registerSource(*this);
}

void DefaultChatManager::resolveUrl() {
  _url = _configuration->data()["__gs"]["chat"]["url"].text(_startupUrl);
  // A setting that is there but empty doesn't count either. The closing slash lets sendRequest()
  // append a path directly; an address that stays empty is reported there.
  if (_url.empty()) _url = _startupUrl;
  if (!_url.empty() && !_url.ends_with('/')) _url += '/';
  _logger.debug("Chat URL: %s", _url);
}

// ---- Coming and going

std::string DefaultChatManager::ownId(bool isSocialConnected) const {
  const StateManager::Text social = isSocialConnected ? _state->socialId() : StateManager::Text();
  return social.value_or(_backend->clientId());
}

void DefaultChatManager::onStateChange(rt::Event& event) {
  const std::string id = ownId(static_cast<bool>(event.data()["isSocialConnected"]));
  // The user header is set only in connect(), so the farewell still goes out under the id that
  // opened the session.
  if (id != _userId) disconnect();
  _userId = id;
}

// True says only that the request was made: isConnected() turns true once an answer brings a
// session id. Without a social id, the client's id serves as the user's.
bool DefaultChatManager::connect(std::string_view topic, int lastMessage) {
  if (isConnected()) return false;
  _userId = ownId(true);
  _headers.set(USER_ID, _userId);
  _state->on<&DefaultChatManager::onStateChange>(GSStateEvent::CHANGE, *this);
  _topic = topic;
  _lastMessage = lastMessage;
  listOf(_pendingMessages, _topic);
  listOf(_failedMessages, _topic);
  sendRequest(CONNECT, rt::Value::object({{"d", topic}, {"l", lastMessage}}));
  return true;
}

void DefaultChatManager::disconnect() {
  if (!isConnected()) return;
  // The request has to go first: endSession() drops the session header and raises _session, so the
  // answer to this request already counts as late.
  sendRequest(DISCONNECT);
  endSession();
}

// Ends the session on this side only. Raising _session makes the requests sent so far late, see
// isOver(). The event comes last, when isConnected() is already false. _topic stays, so send()
// still accepts messages.
void DefaultChatManager::endSession() {
  _state->off<&DefaultChatManager::onStateChange>(GSStateEvent::CHANGE, *this);
  _system->clearTimeout(std::exchange(_retry, 0));
  _sessionId.clear();
  ++_session;
  _headers.remove(SESSION_ID);
  _backOff.reset();
  ChatEvent event(ChatEvent::DISCONNECTED);
  dispatchEvent(event);
}

// ---- Requests and answers

void DefaultChatManager::sendRequest(Kind kind, rt::Value request) {
  // A retry polls. What else is sent meanwhile doesn't make up for that.
  if (kind != SEND && kind != GET) _system->clearTimeout(std::exchange(_retry, 0));
  request.set("t", static_cast<int>(kind));
  _logger.debug("sendRequest(%s)", rt::writeJson(request));
  const Sent sent{kind, request, _session};
  if (!URL::isPrivate(_url)) {
    // Fails in a later turn, so that the caller has returned before the error event is dispatched.
    _system->setTimeout(*this, 0, [this, sent] {
      _url.empty() ? fail(sent, "The chat server has no address", ChatError::ERROR)
                   : fail(sent, "The chat server's address is open to listeners", ChatError::SECURITY_ERROR);
    });
    return;
  }
  const auto load = rt::make<SimpleHttpRequest>(_url + PATHS[kind], rt::writeJson(request));
  // A copy, since endSession() takes the session id out of _headers while this request may still
  // be on its way.
  load->headers = _headers.clone();
  load->timeout = kind == POLL || kind == SEND || kind == GET ? LONG_POLL_IDLE_TIMEOUT : 0;
  const rt::Weak<DefaultChatManager> self(this);
  load->successCallback = [self, sent](const HttpResponse& response) {
    if (self) self->onAnswer(sent, response);
  };
  load->httpStatusCallback = [self](int status) {
    if (self) self->_logger.debug("onHttpStatus(%s)", status);
  };
  load->errorCallback = [self, sent](const HttpError& error) {
    if (self) self->onError(sent, error);
  };
  _http->load(load);
}

void DefaultChatManager::onAnswer(const Sent& sent, const HttpResponse& response) {
  const rt::Value answer = rt::parseJson(response.body);
  _logger.debug("Response(%d): %s", response.code, loggable(response, answer));
  if (answer.isNone()) _logger.info("Bad response from server: Couldn't parse as JSON '%s'", response.body);
  // What is late for the last session is nothing for this one.
  if (!isOver(sent)) takeSession(response, answer);
  if (response.code != 200) {
    _logger.info("Chat server error: %s - %s", response.code, loggable(response, answer));
    // A number in "c" is used as a ChatError code as it stands, so the enum's order is part of the
    // protocol: 9 is UNKNOWN_SESSION and makes fail() end the session. Without it, a status of 503
    // becomes HTTP_ERROR.
    const int code = answer["c"].integer();
    return fail(sent, sprintf("%s - %s", response.code, answer["e"].text("Unknown")),
                code ? code : ChatError::HTTP_ERROR);
  }
  if (answer.isNone()) {
    _logger.info("Bad response JSON from chat server: %s", response.body);
    return fail(sent, "Bad response JSON from chat server", ChatError::BAD_JSON);
  }
  // Before the check for a late answer: the messages are confirmed even if the session has ended
  // since, and mustn't be sent again.
  if (sent.kind == SEND) {
    take(sent.request["m"], _pendingMessages);
    _persistence->persist(*this);
  }
  if (isOver(sent)) return;
  receive(answer);
  // A listener may have disconnected during receive(), so the session is looked at again. Only "c"
  // or "x" in "r" leads to the next poll; other answers end here.
  if (!isConnected() || isOver(sent) || (answer["r"] != "c" && answer["r"] != "x")) return;
  _backOff.reset();
  poll();
}

void DefaultChatManager::takeSession(const HttpResponse& response, const rt::Value& answer) {
  std::string id = response.headers[SESSION_ID_LOWER].text();
  // The body's "_h" is only asked when the response shows no headers at all.
  if (response.headers.size() == 0) {
    for (const auto& [name, value] : answer["_h"].members())
      if (rt::lowerCase(name) == SESSION_ID_LOWER) id = rt::toText(value);
  }
  if (id.empty()) return;
  _sessionId = id;
  _headers.set(SESSION_ID, id);
}

void DefaultChatManager::receive(const rt::Value& answer) {
  if (!answer["m"].isList()) return;
  ChatEvent event(ChatEvent::RECEIVED);
  for (const rt::Value& message : answer["m"].items()) event.messages.emplace_back(message);
  event.lastMessage = answer["l"].integer();
  dispatchEvent(event);
  // After the event, so a listener can still compare getLastMessage() with the new index. An older
  // answer doesn't move it back: at 40, one with "l" 12 leaves 40.
  if (answer["l"].isNumber()) _lastMessage = std::max(_lastMessage, event.lastMessage);
}

void DefaultChatManager::onError(const Sent& sent, const HttpError& error) {
  const std::string status = std::isnan(error.code) || error.code == 0 ? "" : rt::numberText(error.code);
  if (const auto* broken = dynamic_cast<const IOHttpError*>(&error)) {
    _logger.info("onIoError(%s, %d)", broken->eventText, broken->errorId);
    const std::string& text = broken->eventText;
    return fail(sent,
                broken->errorId == rt::HttpAnswer::unreachable ? sprintf("Server unreachable (%s)", text)
                : status.empty()                               ? text
                                                               : sprintf("HTTP %s: %s", status, text),
                ChatError::IO_ERROR);
  }
  if (const auto* refused = dynamic_cast<const SecurityHttpError*>(&error)) {
    _logger.info("onSecurityError(%s, %d)", refused->eventText, refused->errorId);
    return fail(sent, sprintf("%s - %s", status.empty() ? "0" : status, refused->eventText),
                ChatError::SECURITY_ERROR);
  }
  _logger.debug("Unknown http error");
  // Nobody has said anything for a while.
  if (sent.kind == POLL && dynamic_cast<const TimeoutHttpError*>(&error)) {
    // Polls again at once, without back-off or error event.
    if (isConnected() && !isOver(sent)) poll();
    return;
  }
  fail(sent, sprintf("%s - %s", status.empty() ? "0" : status, error.what()), ChatError::HTTP_ERROR);
}

// Chooses what happens next by code and kind, then tells the listeners. An unknown session ends
// without a farewell, an unreadable answer or a bad clan or user disconnects, and a send refused
// as a bad request goes to giveUp(). Other failed polls and sends lead to a later poll.
void DefaultChatManager::fail(const Sent& sent, const std::string& message, int code) {
  // Such a poll was given up with its session.
  if (isOver(sent) && sent.kind == POLL) return;
  if (isConnected() && !isOver(sent) && sent.kind != DISCONNECT) {
    if (code == ChatError::UNKNOWN_SESSION) {
      endSession();
    } else if (code == ChatError::BAD_JSON || code == ChatError::BAD_CLAN_OR_USER) {
      disconnect();
    } else if (sent.kind == SEND && code == ChatError::BAD_REQUEST) {
      giveUp(sent.request["m"]);
    } else if (sent.kind == POLL || sent.kind == SEND) {
      if (sent.kind == SEND) {
        take(sent.request["m"], _pendingMessages, _failedMessages);
        _persistence->persist(*this);
      }
      // One timer serves all failures: a later one replaces the earlier.
      _system->clearTimeout(_retry);
      _retry = _system->setTimeout(*this, _backOff.nextBackOff(), [this] {
        _retry = 0;
        poll();
      });
    }
  }
  // Comes after the handling above, so where that ends the session, listeners hear of DISCONNECTED
  // first.
  ChatEvent event(ChatEvent::ERROR);
  event.error = message;
  event.errorCode = code;
  dispatchEvent(event);
}

// ---- Messages

// What the server doesn't take for what it says would be refused for ever. Among several that may be any.
void DefaultChatManager::giveUp(const rt::Value& messages) {
  if (messages.size() == 1) {
    take(messages, _pendingMessages);
    return _persistence->persist(*this);
  }
  // Each goes alone now and is still pending. Of three, one that is refused again ends up in the
  // branch above and is dropped, while the other two can be confirmed.
  for (const rt::Value& each : messages.items()) sendMessages(rt::Value::list({each}));
}

// Opens the next poll, then sends what failed for the current topic in one request. Failed
// messages of other topics wait until theirs is connected.
void DefaultChatManager::poll() {
  sendRequest(POLL);
  // A new list, because take() empties the stored one while going through this.
  const rt::Value again = rt::Value(listOf(_failedMessages, _topic).items());
  if (again.size() == 0) return;
  take(again, _failedMessages, _pendingMessages);
  _persistence->persist(*this);
  sendMessages(again);
}

void DefaultChatManager::sendMessages(const rt::Value& messages) {
  sendRequest(SEND, rt::Value::object({{"m", messages}}));
}

void DefaultChatManager::getMessages(int start, int count) {
  sendRequest(GET, rt::Value::object({{"i", start}, {"c", count}}));
}

ChatMessage DefaultChatManager::createMessage(int tag, std::string_view body, std::string_view userTag,
                                              const rt::Value& userData) const {
  ChatMessage message;
  message.timestamp = _system->epochMilliseconds();
  message.tag = tag;
  message.body = body;
  message.source = _userId;
  message.name = _display->displayName().value_or("");
  message.dest = _gameId + '.' + _topic;
  message.userTag = userTag;
  message.userData = userData;
  return message;
}

// On the disk before it leaves: what was said is said, even if the app ends now.
void DefaultChatManager::send(const ChatMessage& message) {
  if (_topic.empty()) throw APIError("There is no topic yet to send a message to");
  // The same value goes into the queue and into the request, so that take() finds it there once
  // the answer comes.
  const rt::Value json = message.asJSONValue();
  listOf(_pendingMessages, _topic).push(json);
  _persistence->persist(*this);
  _persistence->saveNow();
  sendMessages(rt::Value::list({json}));
}

void DefaultChatManager::requestGift(std::string_view itemId, std::string_view requestId) {
  ChatMessage message = createMessage(ChatMessage::GIFT_REQUEST, "");
  message.item = itemId;
  message.request = requestId;
  send(message);
}

// ---- Between runs

void DefaultChatManager::recover(std::string_view, uint32_t, const rt::Value& blob) {
  _pendingMessages = DataUtils::objectOr(blob["pendingMessages"]);
  _failedMessages = DataUtils::objectOr(blob["failedMessages"]);
  // How the sends went that were pending at the end of the last run isn't known, so they count as
  // failed and go with the next poll of their topic. One whose answer got lost goes out twice. The
  // list is copied because take() shortens it meanwhile.
  for (const auto& [topic, waiting] : rt::Value(_pendingMessages).members())
    take(rt::Value(waiting.items()), _pendingMessages, _failedMessages);
}

rt::Value DefaultChatManager::persist(std::string_view) {
  return rt::Value::object({{"pendingMessages", _pendingMessages}, {"failedMessages", _failedMessages}});
}

}  // namespace gs
