#include "runtime/system/Sockets.h"

#include <arpa/inet.h>
#include <fcntl.h>
#include <netinet/in.h>
#include <sys/socket.h>
#include <unistd.h>

#include <cerrno>
#include <cstring>
#include <memory>
#include <stdexcept>

namespace rt {
namespace {

// Of UDP.
constexpr size_t LARGEST_DATAGRAM = 65536;
// Whoever sends without end doesn't hold up the program.
constexpr size_t MOST_AT_ONCE = 1 << 20;

[[noreturn]] void fail() {
  throw std::runtime_error(std::strerror(errno));
}

sockaddr_in placeOf(const std::string& address, int port) {
  sockaddr_in place{};
  place.sin_family = AF_INET;
  place.sin_port = htons(static_cast<uint16_t>(port));
  if (port < 0 || port > 0xFFFF || inet_pton(AF_INET, address.c_str(), &place.sin_addr) != 1)
    throw std::runtime_error("no address: " + address);
  return place;
}

std::string nameOf(const sockaddr_in& place) {
  char name[INET_ADDRSTRLEN] = {};
  inet_ntop(AF_INET, &place.sin_addr, name, sizeof name);
  return name;
}

const sockaddr* any(const sockaddr_in& place) {
  return reinterpret_cast<const sockaddr*>(&place);
}

int openSocket(int kind) {
  const int made = socket(AF_INET, kind | SOCK_NONBLOCK | SOCK_CLOEXEC, 0);
  if (made < 0) fail();
  return made;
}

sockaddr_in endOf(int socket) {
  sockaddr_in place{};
  socklen_t length = sizeof place;
  getsockname(socket, reinterpret_cast<sockaddr*>(&place), &length);
  return place;
}

bool isOnlyEarly() {
  return errno == EAGAIN || errno == EWOULDBLOCK || errno == EINTR || errno == EINPROGRESS ||
         errno == ENOTCONN;
}

}  // namespace

DatagramSocket::DatagramSocket(int port, std::string_view address) : _socket(openSocket(SOCK_DGRAM)) {
  const int yes = 1;
  setsockopt(_socket, SOL_SOCKET, SO_REUSEADDR, &yes, sizeof yes);
  try {
    const sockaddr_in place = placeOf(std::string(address), port);
    if (bind(_socket, any(place), sizeof place) != 0) fail();
  } catch (...) {
    close(_socket);
    throw;
  }
}

DatagramSocket::~DatagramSocket() {
  close(_socket);
}

std::optional<DatagramSocket::Datagram> DatagramSocket::receive() {
  std::string bytes(LARGEST_DATAGRAM, '\0');
  sockaddr_in sender{};
  socklen_t length = sizeof sender;
  const ssize_t size =
      recvfrom(_socket, bytes.data(), bytes.size(), 0, reinterpret_cast<sockaddr*>(&sender), &length);
  if (size < 0 && !isOnlyEarly()) fail();
  if (size < 0) return {};
  bytes.resize(static_cast<size_t>(size));
  return Datagram{std::move(bytes), nameOf(sender)};
}

void DatagramSocket::send(std::string_view bytes, const std::string& address, int port) {
  const sockaddr_in place = placeOf(address, port);
  if (sendto(_socket, bytes.data(), bytes.size(), 0, any(place), sizeof place) < 0) fail();
}

StreamSocket::StreamSocket(const std::string& address, int port) : _socket(openSocket(SOCK_STREAM)) {
  try {
    const sockaddr_in place = placeOf(address, port);
    if (connect(_socket, any(place), sizeof place) != 0 && !isOnlyEarly()) fail();
  } catch (...) {
    close(_socket);
    throw;
  }
}

StreamSocket::~StreamSocket() {
  close(_socket);
}

std::string StreamSocket::receive() {
  flush();
  std::string bytes;
  char part[16384];
  while (!_isClosed && bytes.size() < MOST_AT_ONCE) {
    const ssize_t size = recv(_socket, part, sizeof part, 0);
    if (size < 0 && isOnlyEarly()) break;
    if (size <= 0) _isClosed = true;
    if (size > 0) bytes.append(part, static_cast<size_t>(size));
  }
  return bytes;
}

void StreamSocket::send(std::string_view bytes) {
  _waiting += bytes;
  flush();
}

void StreamSocket::flush() {
  while (!_isClosed && !_waiting.empty()) {
    const ssize_t size = ::send(_socket, _waiting.data(), _waiting.size(), MSG_NOSIGNAL);
    if (size < 0 && isOnlyEarly()) return;
    if (size < 0) {
      _isClosed = true;
      return;
    }
    _waiting.erase(0, static_cast<size_t>(size));
  }
}

std::string StreamSocket::address() const {
  return nameOf(endOf(_socket));
}

int StreamSocket::port() const {
  return ntohs(endOf(_socket).sin_port);
}

ListeningSocket::ListeningSocket(const std::string& address) : _socket(openSocket(SOCK_STREAM)) {
  try {
    const sockaddr_in place = placeOf(address, 0);
    if (bind(_socket, any(place), sizeof place) != 0 || listen(_socket, 1) != 0) fail();
  } catch (...) {
    close(_socket);
    throw;
  }
}

ListeningSocket::~ListeningSocket() {
  close(_socket);
}

int ListeningSocket::port() const {
  return ntohs(endOf(_socket).sin_port);
}

std::unique_ptr<StreamSocket> ListeningSocket::accept() {
  const int caller = accept4(_socket, nullptr, nullptr, SOCK_NONBLOCK | SOCK_CLOEXEC);
  if (caller < 0 && !isOnlyEarly()) fail();
  return caller < 0 ? nullptr : std::unique_ptr<StreamSocket>(new StreamSocket(caller));
}

}  // namespace rt
