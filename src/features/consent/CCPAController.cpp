/*
 * Holds the player's choice about their data and stores it with the user; the age is asked anew
 * with each query.
 */
#include "features/consent/CCPAController.h"

#include "features/profile/User.h"

namespace match {

CCPAController::CCPAController(User& user, const GameQuestions& questions)
    : _user(user), _questions(questions), _sellingData(user.getCCPAAccepted()) {}

bool CCPAController::IsSellingData() const {
  return _sellingData && _user.isAdult();
}

void CCPAController::SaveChanges(bool sellData) {
  _sellingData = sellData;
  _user.setCCPAAccepted(sellData);
  // Comes last, so that whoever hears of it finds the new choice.
  _questions.dataChoiceChanged();
}

}  // namespace match
