#include "features/social/InvitableFriends.h"

#include "features/social/SocialManager.h"
#include "features/social/SocialUtil.h"
#include "runtime/core/Numbers.h"

namespace match {

void InvitableFriends::ask(Answer success, Answer failure) {
  SocialManager* manager = SocialManager::current();
  if (!manager) return failure({});
  manager->getInvitableFriends(std::move(success), std::move(failure));
}

void InvitableFriends::take(const rt::Value& friends) {
  if (friends.size() == 0) return;
  clear();
  for (const rt::Value& each : friends.items())
    _invitable_friends.push(rt::Value::object({{"id", rt::toText(each["id"])},
                                               {"name", each["name"].text()},
                                               {"photoUrl", SocialUtil::photoUrl(each["picture"])}}));
}

rt::Value InvitableFriends::persist(std::string_view) {
  return rt::Value::object({{"invitable_friends", _invitable_friends}});
}

void InvitableFriends::recover(std::string_view, uint32_t, const rt::Value& blob) {
  if (blob["invitable_friends"].isList()) _invitable_friends = blob["invitable_friends"];
}

}  // namespace match
