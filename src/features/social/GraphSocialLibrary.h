#pragma once

#include "features/social/ISocialLibrary.h"

namespace match {

// What all kits of the friends' network have in common: a question is a path, such as "me/permissions", and
// every answer says by its form whether it's a good one.
class GraphSocialLibrary : public ISocialLibrary {
 public:
  void getRequests(Answer success, Answer failure) override;
  void getRequest(std::string_view id, Answer success, Answer failure) override;
  void deleteRequest(std::string_view id, Answer success, Answer failure) override;
  void deleteRequests(const Texts& ids) override;
  void getUser(const Texts& fields, Answer success, Answer failure) override;
  void getPermissions(Answer success, Answer failure) override;
  void getFriends(Answer success, Answer failure) override;
  void getInvitableFriends(Answer success, Answer failure) override;

 protected:
  // What they say differently.
  struct Dialect {
    std::string_view deletes, invitableFields;
  };
  explicit GraphSocialLibrary(const Dialect& dialect) : _dialect(dialect) {}

  // Plain questions have neither parameters nor a method.
  virtual void api(std::string_view path, Answer answer, const rt::Value& parameters,
                   std::string_view method) = 0;

  static void run(const Answer& callback, const rt::Value& value) {
    if (callback) callback(value);
  }
  // One of them hears what the network means, without its wrapping.
  static Answer sorted(Answer success, Answer failure);

 private:
  void ask(std::string_view path, Answer success, Answer failure, const rt::Value& parameters = {},
           std::string_view method = {});
  void askForFriends(std::string_view path, std::string_view fields, Answer success, Answer failure);

  const Dialect _dialect;
};

}  // namespace match
