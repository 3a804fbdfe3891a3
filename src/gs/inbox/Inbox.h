#pragma once

#include <functional>

#include "gs/ops/StateManager.h"
#include "gs/services/AsyncOpManager.h"

namespace gs {

// Messages from player to player, which wait on the server. Lists of ids are one text or a list of texts; all
// else raises an error.
class Inbox : public rt::Object {
 public:
  static constexpr std::string_view KEY = "com.orvo.gs.inbox.Inbox";
  using Done = std::function<void(bool success)>;
  // None when they couldn't be fetched.
  using Listed = std::function<void(const rt::Value& messages)>;

  // Whoever sends one again, as its answer got lost, gives it the same `id`: then it comes once.
  virtual void send(const rt::Value& target, std::string_view type, std::string_view subject,
                    const rt::Value& params, Done callback = {}, std::string_view id = {}) = 0;
  // With `clear` the server forgets what it hands out. Without `max` all of them.
  virtual void list(Listed callback, bool clear = false, int offset = 0, int max = 0) = 0;
  virtual void del(const rt::Value& ids, Done callback = {}) = 0;
};

class DefaultInbox : public Inbox {
 public:
  static const rt::Class& type();
  const rt::Class& classInfo() const override { return type(); }

  DefaultInbox(rt::Ref<AsyncOpManager> client, rt::Ref<StateManager> state)
      : _client(std::move(client)), _state(std::move(state)) {}

  void send(const rt::Value& target, std::string_view type, std::string_view subject, const rt::Value& params,
            Done callback = {}, std::string_view id = {}) override;
  void list(Listed callback, bool clear = false, int offset = 0, int max = 0) override;
  void del(const rt::Value& ids, Done callback = {}) override;

 private:
  rt::Ref<AsyncOpManager> _client;
  rt::Ref<StateManager> _state;
};

}  // namespace gs
