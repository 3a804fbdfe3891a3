#pragma once

#include <string>
#include <string_view>

#include "app/AbstractPersistableObject.h"
#include "features/GameQuestions.h"

namespace match {

class User;

// Messages from the server, kept here until the player takes them. The server forgets one only when it's on
// the disk. Friends can send lives and wishes; all else comes from those who run the game.
class SocialMessageStorage final : public AbstractPersistableObject<SocialMessageStorage> {
 public:
  static constexpr std::string_view KEY = "com.vessoria.match.controller.inbox.SocialMessageStorage";

  explicit SocialMessageStorage(User& user) : _user(user) {}

  // Asks the server, if there is one; `changed` follows when something has come.
  void populate(std::function<void()> changed);
  // By id.
  const rt::Value& requests() const { return _requests; }
  bool has(std::string_view id) const { return _requests.has(id); }
  bool remove(std::string_view id);

  rt::Value persist(std::string_view key) override;
  void recover(std::string_view key, uint32_t storedVersion, const rt::Value& blob) override;

 private:
  void take(const rt::Value& messages);

  User& _user;
  rt::Value _requests = rt::Value::object();
  bool _isAsking = false;
};

}  // namespace match
