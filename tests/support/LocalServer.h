/*
 * Serves HTTP over loopback with one listening thread and one thread for each connection. serve()
 * accepts clients and hands them to talk(), which gathers bytes until isWhole() holds, asks the
 * handler, sends the reply and closes. Waits go through waitFor(), which watches `_isEnding`, so
 * the destructor can stop them. Handlers run on the client threads, so several may run at once.
 */
#pragma once

#include <netinet/in.h>
#include <poll.h>
#include <sys/socket.h>
#include <unistd.h>

#include <atomic>
#include <chrono>
#include <functional>
#include <list>
#include <mutex>
#include <string>
#include <thread>

namespace rt {

// An HTTP server on this machine whose every byte the test chooses. It runs on threads of its own; the
// handler gets the request as it came, head and body, and gives the raw answer. "" leaves the client waiting.
class LocalServer {
 public:
  using Handler = std::function<std::string(const std::string& request)>;

  // One that drips sends a byte every 20 ms.
  explicit LocalServer(Handler handler, bool drips = false)
      : _handler(std::move(handler)), _drips(drips), _socket(socket(AF_INET, SOCK_STREAM, 0)) {
    sockaddr_in place{};
    place.sin_family = AF_INET;
    place.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
    // The port is 0 in the zeroed address, so the system picks a free one, which getsockname()
    // then reads back for url().
    bind(_socket, reinterpret_cast<sockaddr*>(&place), sizeof place);
    listen(_socket, 64);
    socklen_t length = sizeof place;
    getsockname(_socket, reinterpret_cast<sockaddr*>(&place), &length);
    _port = ntohs(place.sin_port);
    _listener = std::thread([this] { serve(); });
  }
  ~LocalServer() {
    // The listener is joined first because it alone adds to `_clients`; after that the list can't
    // grow while its threads are joined.
    _isEnding = true;
    _listener.join();
    for (std::thread& thread : _clients) thread.join();
    close(_socket);
  }

  std::string url(const std::string& path) const {
    return "http://127.0.0.1:" + std::to_string(_port) + path;
  }

  static std::string answer(int status, const std::string& body, const std::string& headers = "") {
    return "HTTP/1.1 " + std::to_string(status) +
           " Text\r\nConnection: close\r\nContent-Length: " + std::to_string(body.size()) + "\r\n" + headers +
           "\r\n" + body;
  }

 private:
  bool waitFor(int handle) const {
    while (!_isEnding) {
      pollfd watched{handle, POLLIN, 0};
      if (poll(&watched, 1, 20) > 0) return true;
    }
    return false;
  }

  void serve() {
    while (waitFor(_socket)) {
      int client = accept(_socket, nullptr, nullptr);
      if (client >= 0) _clients.emplace_back([this, client] { talk(client); });
    }
  }

  void talk(int client) {
    std::string request;
    char bytes[4096];
    while (!isWhole(request) && waitFor(client)) {
      ssize_t got = recv(client, bytes, sizeof bytes, 0);
      if (got <= 0) break;
      request.append(bytes, static_cast<size_t>(got));
    }
    std::string reply = isWhole(request) ? _handler(request) : "";
    if (reply.empty()) {
      // Holds the connection open in silence until the client sends more or hangs up, or the
      // server ends.
      waitFor(client);
    } else {
      for (size_t sent = 0; sent < reply.size() && !_isEnding;) {
        if (_drips) std::this_thread::sleep_for(std::chrono::milliseconds(20));
        // With MSG_NOSIGNAL a client that has gone makes send() fail, instead of raising a SIGPIPE
        // that would end the test program.
        ssize_t step = send(client, reply.data() + sent, _drips ? 1 : reply.size() - sent, MSG_NOSIGNAL);
        if (step <= 0) break;
        sent += static_cast<size_t>(step);
      }
    }
    close(client);
  }

  static bool isWhole(const std::string& request) {
    size_t head = request.find("\r\n\r\n");
    if (head == std::string::npos) return false;
    // Without the header npos isn't below `head`, and the body counts as 0. With `head` at 60 and
    // a length of 5, the request is whole at 69 bytes.
    size_t length = request.find("Content-Length: ");
    size_t body = length < head ? std::stoul(request.substr(length + 16)) : 0;
    return request.size() >= head + 4 + body;
  }

  Handler _handler;
  bool _drips;
  int _socket;
  int _port = 0;
  std::atomic<bool> _isEnding = false;
  std::list<std::thread> _clients;
  std::thread _listener;
};

}  // namespace rt
