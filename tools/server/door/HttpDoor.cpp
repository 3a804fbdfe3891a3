/*
 * Lets games and pages reach the GameServer over HTTP, on this machine only. The library listens
 * in a thread of its own and hands GET and POST requests to answer(), which chooses by the
 * beginning of the path: chat, games, files, promotions or else a page. Requests may come at the
 * same time, so `_gate` lets one at a time use the server. A status of 500 is set first and stays
 * unless the work gets through; pages and game answers also need finish() to succeed.
 */
#include "server/door/HttpDoor.h"

#include <httplib.h>

#include <chrono>
#include <memory>
#include <stdexcept>

#include "runtime/core/Failure.h"
#include "runtime/core/Json.h"
#include "runtime/core/Numbers.h"

namespace server {
namespace {

// 16 MiB, applied to the body as it arrives and again to what is unpacked from it.
constexpr size_t LARGEST_BODY = 16 << 20;
// "/gs/velloran/stu"; all else are pages.
constexpr std::string_view GAMES = "/gs/";
// "/crm/v2/velloran/v123/check" is the page "/crm/check" for that player.
constexpr std::string_view PROMOTIONS = "/crm/v2/", FILES = "/promotions/";
constexpr std::string_view CHAT = "/chat/";
// A poll stays open as long when there is nothing new; those who talk have other things to ask, too.
constexpr std::chrono::milliseconds CHAT_POLL(1000), CHAT_LOOK(20);
constexpr const char *CHAT_USER = "X-GS-UserId", *CHAT_SESSION = "X-GS-SessionId";
constexpr const char *CLIENT_ID = "X-GS-ClientId", *LAST_CLIENT_ID = "X-GS-Last-ClientId";
constexpr const char *USER = "X-GS-User", *PASSWORD = "X-GS-Password";
constexpr const char* JSON = "application/json";

// Undoes the coding of forms: "%41+b" becomes "A b".
std::string decoded(std::string_view text) {
  std::string plain;
  for (size_t i = 0; i < text.size(); ++i) {
    // A percent sign without two hex digits after it stays as it is, so "100%" comes through
    // unchanged and std::stoi gets nothing it cannot read.
    const bool isCode =
        text[i] == '%' && i + 2 < text.size() && std::isxdigit(text[i + 1]) && std::isxdigit(text[i + 2]);
    plain += isCode           ? static_cast<char>(std::stoi(std::string(text.substr(i + 1, 2)), nullptr, 16))
             : text[i] == '+' ? ' '
                              : text[i];
    if (isCode) i += 2;
  }
  return plain;
}

// A body is JSON or a form.
rt::Value read(const httplib::Request& request, const std::string& body) {
  // Compares the beginning only, since a charset may follow the type.
  const bool isJson = request.method == "POST" && request.get_header_value("Content-Type").starts_with(JSON);
  if (isJson) return rt::parseJson(body);
  rt::Value fields = rt::Value::object();
  for (const auto& [name, value] : request.params) {
    // The first value is stored as text, the second turns it into a list: "a=1&a=2" gives ["1",
    // "2"].
    rt::Value all = fields[name];
    // A name that comes again makes a list.
    if (all.isText()) all = rt::Value::list({all});
    if (all.isList()) all.push(value);
    fields.set(name, all.isList() ? all : rt::Value(value));
  }
  // Ends and equals signs that are not found become the size, so "a=1&b" gives "1" for a and an
  // empty text for b. Unlike above, a name that comes again replaces the earlier value, also one
  // from the address.
  for (size_t start = 0; start < body.size();) {
    const size_t end = std::min(body.find('&', start), body.size());
    const std::string field = body.substr(start, end - start);
    const size_t equals = std::min(field.find('='), field.size());
    fields.set(decoded(field.substr(0, equals)), decoded(field.substr(std::min(equals + 1, field.size()))));
    start = end + 1;
  }
  return fields;
}

}  // namespace

HttpDoor::HttpDoor(gs::GameServer& server) : _server(server), _http(std::make_unique<httplib::Server>()) {
  _http->set_payload_max_length(LARGEST_BODY);
  // As usual, but for a port that two servers would share.
  _http->set_socket_options([](socket_t socket) {
    const int yes = 1;
    setsockopt(socket, SOL_SOCKET, SO_REUSEADDR, &yes, sizeof yes);
  });
  // Head and body go out apart, and the second one would wait until the first is confirmed.
  _http->set_tcp_nodelay(true);
  _http->set_keep_alive_timeout(1);
  // The handlers keep `this`, so the door must stay where it is while the server runs.
  _http->Get(".*", [this](const httplib::Request& request, httplib::Response& response) {
    answer(request, {}, response);
  });
  _http->Post(".*", [this](const httplib::Request& request, httplib::Response& response,
                           const httplib::ContentReader& content) {
    std::string body;
    // Unpacked it may be far larger than what came.
    const bool isWhole = content([&body](const char* bytes, size_t size) {
      body.append(bytes, size);
      // False stops the reading. The request then never gets to answer(), and the response is left
      // to the library.
      return body.size() <= LARGEST_BODY;
    });
    if (isWhole) answer(request, body, response);
  });
}

// A thread that is still joinable when destroyed would end the program.
HttpDoor::~HttpDoor() {
  close();
}

void HttpDoor::open(int port) {
  // Port 0 takes any free one, and `_port` then holds what was given; a negative port or a failed
  // bind ends as -1. Binding happens here and not in the thread, so that the caller gets the
  // exception.
  _port = port > 0 && _http->bind_to_port("127.0.0.1", port) ? port
          : port == 0                                        ? _http->bind_to_any_port("127.0.0.1")
                                                             : -1;
  if (_port < 0) throw std::runtime_error("port " + std::to_string(port) + " is taken");
  // Returns once the server really runs; a close() straight after would otherwise find nothing to
  // stop.
  _thread = std::thread([this] { _http->listen_after_bind(); });
  while (!_http->is_running()) std::this_thread::yield();
}

void HttpDoor::close() {
  _http->stop();
  // Can be called again: after the first time there is nothing left to join.
  if (_thread.joinable()) _thread.join();
}

void HttpDoor::answer(const httplib::Request& request, const std::string& body, httplib::Response& response) {
  // Must come before the lock: a poll may wait for a second, and the others would have to wait
  // with it. tellChat() locks for itself.
  if (request.path.starts_with(CHAT)) return answerChat(request, body, response);
  std::lock_guard lock(_gate);
  response.status = 500;
  rt::Failure::guard("an answer", [&] {
    // Only a POST is a game's request; a GET below the same path is looked up as a page.
    if (request.method == "POST" && request.path.starts_with(GAMES))
      return answerGame(request, body, response);
    if (request.path.starts_with(FILES)) return answerFile(request.path, response);
    const rt::Value page = request.path.starts_with(PROMOTIONS)
                               ? answerPromotion(request.path, read(request, body))
                               : _server.page(request.path, read(request, body));
    if (!_server.finish()) return;
    // Whoever only wants to know whether anybody is there hears that, too.
    const bool isProbe = request.path.ends_with("/") || request.path == "/crossdomain.xml";
    // For a probe, a path that ends in a slash for instance, an absent page counts as 200 with an
    // empty body.
    response.status = page.isAbsent() && !isProbe ? 404 : 200;
    response.set_content(page.isAbsent() ? "" : rt::writeJson(page), JSON);
  });
}

rt::Value HttpDoor::answerPromotion(const std::string& path, rt::Value asked) {
  // Searches from the end: in "/crm/v2/velloran/v123/check" the last two slashes enclose "v123",
  // and the page is "/crm/check". If the slash before the client still belongs to the prefix, as
  // in "/crm/v2/v123/check", a part is missing and the result is absent.
  const size_t action = path.rfind('/'), client = path.rfind('/', action - 1);
  if (client < PROMOTIONS.size() || !asked.isObject()) return {};
  asked.set("client", path.substr(client + 1, action - client - 1));
  asked.set("server", url());
  return _server.page("/crm" + path.substr(action), asked);
}

void HttpDoor::answerChat(const httplib::Request& request, const std::string& body,
                          httplib::Response& response) {
  const auto end = std::chrono::steady_clock::now() + CHAT_POLL;
  response.status = 500;
  rt::Failure::guard("an answer", [&] {
    // Looks about every 20 milliseconds until there is an answer. The look after the time has run
    // out is told so and answers in any case, which ends the loop.
    while (!tellChat(request, body, response, std::chrono::steady_clock::now() >= end))
      std::this_thread::sleep_for(CHAT_LOOK);
  });
}

// False while there is nothing new, unless somebody has waited long enough.
bool HttpDoor::tellChat(const httplib::Request& request, const std::string& body, httplib::Response& response,
                        bool isLate) {
  // Held for a single look and free while the caller sleeps, so that somebody else can bring the
  // news a poll waits for.
  const std::lock_guard lock(_gate);
  rt::Value asked = read(request, body);
  if (!asked.isObject()) asked = rt::Value::object();
  // Set after reading, so that the headers win over fields of the same name in the request.
  asked.set("client", request.get_header_value(CHAT_USER));
  asked.set("session", request.get_header_value(CHAT_SESSION));
  rt::Value page = _server.page(request.path, asked);
  // True although nothing was answered: it ends the waiting and leaves the 500.
  if (!_server.finish()) return true;
  if (request.path.ends_with("/poll") && !page.has("m") && !page.has("e") && !isLate) return false;
  // The members of "_h" travel as headers and must not show up in the body as well.
  for (const auto& [name, value] : page["_h"].members()) response.set_header(name, value.text());
  page.remove("_h");
  // A refusal that games can read is a 201.
  response.status = page.isAbsent() ? 404 : page.has("e") ? 201 : 200;
  response.set_content(page.isAbsent() ? "" : rt::writeJson(page), JSON);
  return true;
}

void HttpDoor::answerFile(const std::string& path, httplib::Response& response) {
  // Without the leading slash the path is relative to the server's folder and still begins with
  // "promotions/".
  const std::string file = path.substr(1);
  const auto bytes = _server.folder().exists(file) ? _server.folder().read(file) : std::nullopt;
  response.status = bytes ? 200 : 404;
  response.set_content(bytes.value_or(""), "application/octet-stream");
}

// Who has an id goes by it; an unknown one has to log in.
void HttpDoor::answerGame(const httplib::Request& request, const std::string& body,
                          httplib::Response& response) {
  std::string client = request.get_header_value(CLIENT_ID);
  if (client.empty()) {
    const std::string user = request.get_header_value(USER);
    // A user's name decides the way in: with one, name and password count, without one the last id
    // that the game remembers.
    client = user.empty() ? _server.login(request.get_header_value(LAST_CLIENT_ID))
                          : _server.loginInPage(user, request.get_header_value(PASSWORD));
  } else if (!_server.knows(client)) {
    response.status = 403;
    return;
  }
  const rt::Value asked = read(request, body);
  // The last part of the path says what is asked: "stu" for "/gs/velloran/stu". A body that is no
  // object never gets to the server and becomes a 400.
  const rt::Value answer =
      asked.isObject() ? _server.answer(client, request.path.substr(request.path.rfind('/') + 1), asked)
                       : rt::Value();
  if (!_server.finish()) return;
  response.status = !asked.isObject() ? 400 : answer.isAbsent() ? 404 : 200;
  // Sent with every answer that gets this far, since a game that has just logged in learns its id
  // from it.
  response.set_header(CLIENT_ID, client);
  response.set_content(answer.isAbsent() ? "" : rt::writeJson(answer), JSON);
}

}  // namespace server
