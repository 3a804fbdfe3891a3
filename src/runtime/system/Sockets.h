#pragma once

#include <memory>
#include <optional>
#include <string>
#include <string_view>

namespace rt {

// Sockets that never wait: whoever has one looks from time to time whether something has come. Addresses are
// IPv4, such as "127.0.0.1". A std::runtime_error says what the system refuses.

// Single messages, from and to anybody.
class DatagramSocket {
 public:
  struct Datagram {
    std::string bytes, address;
  };

  // Any free port for 0. Others that share the port each need an address of their own.
  explicit DatagramSocket(int port = 0, std::string_view address = "0.0.0.0");
  ~DatagramSocket();
  DatagramSocket(const DatagramSocket&) = delete;
  DatagramSocket& operator=(const DatagramSocket&) = delete;

  std::optional<Datagram> receive();
  void send(std::string_view bytes, const std::string& address, int port);

 private:
  int _socket;
};

// A line to one other program.
class StreamSocket {
 public:
  // Begins to call; whether anybody is there shows later.
  StreamSocket(const std::string& address, int port);
  ~StreamSocket();
  StreamSocket(const StreamSocket&) = delete;
  StreamSocket& operator=(const StreamSocket&) = delete;

  // What has come since, or the first of it where there is very much; sends on what still waits.
  std::string receive();
  void send(std::string_view bytes);
  bool isClosed() const { return _isClosed; }
  // Of this end.
  std::string address() const;
  int port() const;

 private:
  friend class ListeningSocket;
  explicit StreamSocket(int socket) : _socket(socket) {}
  void flush();

  int _socket;
  std::string _waiting;
  bool _isClosed = false;
};

// Where others call.
class ListeningSocket {
 public:
  // On any free port.
  explicit ListeningSocket(const std::string& address);
  ~ListeningSocket();
  ListeningSocket(const ListeningSocket&) = delete;
  ListeningSocket& operator=(const ListeningSocket&) = delete;

  int port() const;
  // None while nobody calls.
  std::unique_ptr<StreamSocket> accept();

 private:
  int _socket;
};

}  // namespace rt
