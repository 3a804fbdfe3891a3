#pragma once

#include "app/device/FacebookWebClient.h"

namespace match {

// Plays the network from a record: the "session" that is there at the start, the one that a "login" brings,
// and "answers" by their path. Without them nobody gets in, and every question fails.
class ScriptedWebClient final : public FacebookWebClient {
 public:
  explicit ScriptedWebClient(rt::Value script = {}) : _script(std::move(script)) {}

  void init(std::string_view, Answer session) override { answer(std::move(session), _script["session"]); }
  void login(const rt::Rect&, Answer session) override { answer(std::move(session), _script["login"]); }
  void logout(Answer done) override { answer(std::move(done), {}); }
  void api(std::string_view path, const rt::Value& params, std::string_view method, Answer answer) override;

 private:
  void answer(Answer callback, const rt::Value& value);

  const rt::Value _script;
};

}  // namespace match
