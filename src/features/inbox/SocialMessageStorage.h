#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "app/AbstractPersistableObject.h"
#include "features/GameQuestions.h"

namespace match {

class GrantLedger;
class User;

// Messages from the server, kept here until the player takes them. The server forgets one only when it's on
// the disk. Friends can send lives and wishes; all else comes from those who run the game. However many lives
// wait, there is a place for everything else. Several may play on this device: each finds their own, whoever
// was here when it came.
class SocialMessageStorage final : public AbstractPersistableObject<SocialMessageStorage> {
 public:
  static constexpr std::string_view KEY = "com.vessoria.match.controller.inbox.SocialMessageStorage";

  SocialMessageStorage(User& user, GrantLedger& ledger) : _user(user), _ledger(ledger) {}

  // Asks the server, if there is one; `changed` follows when something has come.
  void populate(std::function<void()> changed);
  // The player's own, by id.
  rt::Value requests() const;
  bool has(std::string_view id) const { return _requests.has(id) && isOwn(_requests[id]); }
  bool remove(std::string_view id);

  rt::Value persist(std::string_view key) override;
  void recover(std::string_view key, uint32_t storedVersion, const rt::Value& blob) override;

 private:
  bool isOwn(const rt::Value& message) const;
  // How many more there may be, lives or other things.
  int roomFor(bool areLives) const;
  void take(const rt::Value& messages);
  // False when there is no place for it yet.
  bool takeOne(const std::string& id, const rt::Value& message);
  void remember(std::string_view id);

  User& _user;
  GrantLedger& _ledger;
  rt::Value _requests = rt::Value::object();
  // The last ones that have gone. The server may bring one again when it hasn't heard of it.
  std::vector<std::string> _finished;
  bool _isAsking = false;
};

}  // namespace match
