#pragma once

#include <functional>
#include <string_view>

#include "runtime/core/Geometry.h"
#include "runtime/core/Value.h"

namespace match {

// The friends' network as web pages reach it. A session is a record of its "accessToken" and
// "expirationDate", in milliseconds since 1970. Answers come once, and never within the call.
class FacebookWebClient : public rt::Object {
 public:
  using Answer = std::function<void(const rt::Value& answer)>;

  // The session that is there already, or nothing.
  virtual void init(std::string_view applicationId, Answer session) = 0;
  // `place` is where the network's page may lie, in points of the stage.
  virtual void login(const rt::Rect& place, Answer session) = 0;
  virtual void logout(Answer done) = 0;
  // A record with an "error" when it has failed.
  virtual void api(std::string_view path, const rt::Value& params, std::string_view method,
                   Answer answer) = 0;
};

}  // namespace match
