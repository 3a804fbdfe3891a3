#include "features/social/Me.h"

#include "features/social/SocialManager.h"
#include "features/social/SocialUtil.h"

namespace match {

std::span<const Field<Me>> Me::fields() {
  static constexpr Field<Me> ALL[] = {field<&Me::fbUid>("fbUid"),       field<&Me::firstName>("firstName"),
                                      field<&Me::lastName>("lastName"), field<&Me::email>("email"),
                                      field<&Me::gender>("gender"),     field<&Me::photoUrl>("photoUrl"),
                                      field<&Me::ageRange>("ageRange")};
  return ALL;
}

void Me::ask(Answer success, Answer failure) {
  SocialManager* manager = SocialManager::current();
  if (!manager) return failure({});
  manager->getUser({"id", "first_name", "last_name", "email", "gender", "age_range", "picture"},
                   std::move(success), std::move(failure));
}

void Me::take(const rt::Value& user) {
  const auto textOf = [&user](const char* fact) {
    return user[fact].isNone() ? std::string() : rt::toText(user[fact]);
  };
  fbUid = textOf("id");
  firstName = textOf("first_name");
  lastName = textOf("last_name");
  email = textOf("email");
  gender = textOf("gender");
  photoUrl = SocialUtil::photoUrl(user["picture"]);
  ageRange = user["age_range"].isNone() ? "" : rt::writeJson(user["age_range"]);
}

}  // namespace match
