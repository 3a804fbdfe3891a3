#pragma once

#include <memory>
#include <mutex>
#include <string>
#include <thread>

#include "gs/server/GameServer.h"

namespace httplib {
class Server;
struct Request;
struct Response;
}  // namespace httplib

namespace server {

// The game server's door for other programs on this machine: it speaks HTTP on 127.0.0.1 and nowhere else. An
// answer leaves when everything that it promises is on the disk.
class HttpDoor {
 public:
  explicit HttpDoor(gs::GameServer& server);
  ~HttpDoor();

  // Port 0 is any free one. Throws a std::runtime_error when the port is taken.
  void open(int port = 0);
  int port() const { return _port; }
  // "http://127.0.0.1:7080"
  std::string url() const { return "http://127.0.0.1:" + std::to_string(_port); }
  // Until somebody closes it.
  void wait() { _thread.join(); }
  void close();

 private:
  void answer(const httplib::Request& request, const std::string& body, httplib::Response& response);
  rt::Value answerPromotion(const std::string& path, rt::Value asked);
  void answerChat(const httplib::Request& request, const std::string& body, httplib::Response& response);
  bool tellChat(const httplib::Request& request, const std::string& body, httplib::Response& response,
                bool isLate);
  void answerFile(const std::string& path, httplib::Response& response);
  void answerGame(const httplib::Request& request, const std::string& body, httplib::Response& response);

  gs::GameServer& _server;
  std::unique_ptr<httplib::Server> _http;
  int _port = 0;
  std::thread _thread;
  // The server's values belong to one thread at a time.
  std::mutex _gate;
};

}  // namespace server
