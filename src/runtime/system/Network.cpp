/*
 * Listens to the kernel's messages about links and addresses, and probes an address with a HEAD
 * request. update empties the socket without blocking and sends one CHANGED, however many messages
 * it found.
 */
#include "runtime/system/Network.h"

#include <linux/netlink.h>
#include <linux/rtnetlink.h>
#include <sys/socket.h>
#include <unistd.h>

namespace rt {

Network::Network(Http& http)
    : _http(http), _news(socket(AF_NETLINK, SOCK_RAW | SOCK_NONBLOCK | SOCK_CLOEXEC, NETLINK_ROUTE)) {
  sockaddr_nl where{};
  where.nl_family = AF_NETLINK;
  where.nl_groups = RTMGRP_LINK | RTMGRP_IPV4_IFADDR | RTMGRP_IPV6_IFADDR;
  // Without a socket CHANGED never comes, but probes work all the same.
  if (_news >= 0) bind(_news, reinterpret_cast<sockaddr*>(&where), sizeof where);
}

Network::~Network() {
  if (_news >= 0) close(_news);
}

void Network::probe(std::string_view url) {
  if (_isProbing) return;
  _isProbing = true;
  HttpRequest request;
  request.url = url;
  request.method = HttpRequest::Method::head;
  _http.send(std::move(request), *this, [this](const HttpAnswer& answer) {
    // Cleared before the event, so that a listener can start the next probe right away.
    _isProbing = false;
    dispatchEventWith(STATUS, false, answer.status > 0);
  });
}

void Network::update() {
  // A change comes as several messages; only that there was one matters.
  char message[4096];
  bool changed = false;
  while (_news >= 0 && recv(_news, message, sizeof message, 0) > 0) changed = true;
  if (changed) dispatchEventWith(CHANGED);
}

}  // namespace rt
