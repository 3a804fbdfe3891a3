#pragma once

#include "features/social/AbstractSocialObject.h"

namespace match {

// Friends of the player who don't have the game yet.
class InvitableFriends final : public AbstractSocialObject {
 public:
  using AbstractSocialObject::AbstractSocialObject;

  bool empty() const override { return _invitable_friends.size() == 0; }
  // A list of {id, name, photoUrl}.
  const rt::Value& getInvitableFriends() const { return _invitable_friends; }

  std::string_view persistableName() const override { return "com.vessoria.match.social.InvitableFriends"; }
  rt::Value persist(std::string_view key) override;
  void recover(std::string_view key, uint32_t storedVersion, const rt::Value& blob) override;

 protected:
  void ask(Answer success, Answer failure) override;
  void take(const rt::Value& friends) override;
  void clear() override { _invitable_friends = rt::Value::list(); }

 private:
  rt::Value _invitable_friends = rt::Value::list();
};

}  // namespace match
