#pragma once

#include "features/GameQuestions.h"

namespace match {

class User;

// Whether ads may be chosen by what the player does: only if they let it be, and never with children.
class CCPAController {
 public:
  // Whoever shows ads hears of a change by `questions`.
  CCPAController(User& user, const GameQuestions& questions);

  bool IsSellingData() const;
  // Keeps the choice.
  void SaveChanges(bool sellData);

 private:
  User& _user;
  const GameQuestions& _questions;
  bool _sellingData;
};

}  // namespace match
