#pragma once

#include <string>

#include "app/Record.h"
#include "features/social/AbstractSocialObject.h"

namespace match {

// The player, as the friends' network knows them. What it doesn't tell is empty.
class Me final : public AbstractSocialObject {
 public:
  using AbstractSocialObject::AbstractSocialObject;

  bool empty() const override { return fbUid.empty(); }

  std::string fbUid, firstName, lastName, email, gender, photoUrl;
  // JSON: {"min": 21}
  std::string ageRange;

  static std::span<const Field<Me>> fields();
  std::string_view persistableName() const override { return "com.vessoria.match.social.Me"; }
  rt::Value persist(std::string_view /*key*/) override { return recordObject(*this); }
  void recover(std::string_view /*key*/, uint32_t /*storedVersion*/, const rt::Value& blob) override {
    fillRecord(*this, blob);
  }

 protected:
  void ask(Answer success, Answer failure) override;
  void take(const rt::Value& user) override;
  void clear() override { take({}); }
};

}  // namespace match
