#pragma once

#include <cstdint>
#include <functional>
#include <memory>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "runtime/core/Object.h"
#include "runtime/core/Value.h"

namespace rt {

struct HttpRequest {
  enum class Method { get, post, head };
  using Headers = std::vector<std::pair<std::string, std::string>>;

  std::string url;
  Method method = Method::get;
  Headers headers;
  std::string body;
  // How long nothing may move before it is given up; 0 is the service's own limit. In all it may take six
  // times as long, and a second more for every 10,000 bytes: a server that trickles holds nobody up.
  double idleSeconds = 0;
  // An answer that grows beyond this many bytes, unpacked, is broken off.
  size_t largest = 64 << 20;
};

// How a request ended. Any status counts as an answer; `error` tells of those that got none, or not all of
// it.
struct HttpAnswer {
  // What callers have always been told by number.
  enum Error { none = 0, refused = 1, unreachable = 2032, brokenOff = 2036 };

  int status = 0;
  // Names in lower case; a header that comes several times is joined with ", ".
  HttpRequest::Headers headers;
  // Unpacked, whatever encoding it travelled in.
  std::string body;
  int error = none;
  std::string message;

  const std::string& header(std::string_view name) const;
};

// Talks to servers on a thread of its own, with many requests at once. Each request has one outcome, on the
// game's thread and never inside the call, and none once it was cancelled or its owner has gone. Only http
// and https are spoken.
class Http {
 public:
  using Id = uint64_t;
  using Done = std::function<void(const HttpAnswer&)>;

  Http();
  // Breaks off what is still under way.
  ~Http();

  Id send(HttpRequest request, Object& owner, Done done = {});
  void cancel(Id id);
  // Hands out the answers that have come; once a frame.
  void update();
  // Returns when an answer has come or nobody is asked any more, but not later than that.
  void wait(double seconds);

 private:
  struct Worker;
  std::unique_ptr<Worker> _worker;
  double _idleSeconds = 10;
};

// Text as part of an address: all but letters, digits and - _ . ~ becomes %XX.
std::string percentEncode(std::string_view text);
// The members of an object as a web form sends them: "name=Ann+Lee&score=12".
std::string formBody(const Value& fields);

}  // namespace rt
