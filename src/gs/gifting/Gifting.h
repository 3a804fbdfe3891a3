#pragma once

#include <functional>

#include "gs/services/AsyncOpManager.h"

namespace gs {

// Gifts within a group of players: one asks for something, another gives it, and the first accepts. Every
// failure is a false `ok`; callbacks hear once, on a later turn.
class Gifting : public rt::Object {
 public:
  static constexpr std::string_view KEY = "com.orvo.gs.gifting.Gifting";
  using Done = std::function<void(bool ok)>;
  // With null when it has failed.
  using Brought = std::function<void(bool ok, const rt::Value& what)>;

  // Brings the request's id.
  virtual void request(std::string_view groupId, std::string_view type, const rt::Value& params = {},
                       Brought callback = {}) = 0;
  virtual void fulfill(std::string_view groupId, std::string_view requestId, Done callback = {}) = 0;
  // Brings what was given.
  virtual void accept(std::string_view groupId, std::string_view requestId, Brought callback = {}) = 0;
  // All that the group has asked for. An APIError without a callback.
  virtual void getItems(std::string_view groupId, Brought callback) = 0;
};

class DefaultGifting : public Gifting {
 public:
  static const rt::Class& type();
  const rt::Class& classInfo() const override { return type(); }

  explicit DefaultGifting(rt::Ref<AsyncOpManager> asyncOpManager)
      : _asyncOpManager(std::move(asyncOpManager)) {}

  void request(std::string_view groupId, std::string_view type, const rt::Value& params = {},
               Brought callback = {}) override;
  void fulfill(std::string_view groupId, std::string_view requestId, Done callback = {}) override;
  void accept(std::string_view groupId, std::string_view requestId, Brought callback = {}) override;
  void getItems(std::string_view groupId, Brought callback) override;

 private:
  rt::Ref<AsyncOpManager> _asyncOpManager;
};

}  // namespace gs
