/*
 * Shows the stars of a level where the number of tries decides how many can be won. The base's
 * init() calls showStars() here, which compares the stars already won with those the coming try
 * can earn. Stars that are neither won nor within reach appear broken.
 */
#include "features/level/popups/PlayLevelElementNoScore.h"

#include "features/Singleton.h"
#include "features/forgotten/EndOfContentManager.h"
#include "features/stars/ScoreRemovalShortReminderPopup.h"
#include "features/stars/StarManager.h"
#include "ui/layout/LayoutUse.h"

namespace match {

const rt::Class& PlayLevelElementNoScore::type() {
  using Me = PlayLevelElementNoScore;
  static const rt::Class& type =
      rt::Class::define<Me>("match.PlayLevelElementNoScore", PlayLevelElement::type())
          .fields<&Me::_playLevelBrokenStar1, &Me::_playLevelBrokenStar2, &Me::_starsBg, &Me::_ftwStars,
                  &Me::_ftwButton, &Me::_stwButton>();
  return type;
}
RT_CLASS(PlayLevelElementNoScore)
USES_LAYOUT(PlayLevelElementNoScore, "PlayLevelNoScorePopUpLayout", "decorating", "ingredient", "waffle",
            "popsicle", "generic_exit")

void PlayLevelElementNoScore::showStars() {
  const GameQuestions& questions = Singleton::instance().questions();
  const StarManager& stars = *Singleton::instance().starManager();
  // There the first try is all that counts.
  const bool isForOneTry =
      !_level || questions.inEpicFiestaMap() || questions.isFirstTryWinLevel(_level->numericId);
  const int attempts = isForOneTry ? 0 : stars.attemptsAt(*_level);
  // A forgotten level begins anew.
  const int won = isForOneTry || EndOfContentManager::isPlayed(_level->id()) ? 0 : stars.starsWonAt(*_level);
  // attempts counts the tries already made, so the coming one is attempts + 1.
  const int within = stars.getStarAmountEarned(attempts + 1);

  PlayLevelElement::showStars(won);
  // With none won and two within reach, only the last star is broken. With two won and one within
  // reach it is the same, since a star once won stays whole.
  _playLevelBrokenStar1->setVisible(won < 2 && within < 2);
  _playLevelBrokenStar2->setVisible(won < 3 && within < 3);
  _ftwStars->setVisible(won == 3);
  _ftwButton->setVisible(attempts == 0);
  // The second try has its sign only while no star has been won.
  _stwButton->setVisible(attempts == 1 && won == 0);
  ScoreRemovalShortReminderPopup::openBy(*_ftwButton);
  ScoreRemovalShortReminderPopup::openBy(*_stwButton);
}

}  // namespace match
