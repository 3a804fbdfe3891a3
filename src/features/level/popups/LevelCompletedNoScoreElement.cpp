#include "features/level/popups/LevelCompletedNoScoreElement.h"

#include "features/Singleton.h"
#include "features/stars/ScoreRemovalShortReminderPopup.h"
#include "features/stars/StarManager.h"
#include "ui/layout/LayoutUse.h"

namespace match {

const rt::Class& LevelCompletedNoScoreElement::type() {
  using Me = LevelCompletedNoScoreElement;
  static const rt::Class& type =
      rt::Class::define<Me>("match.LevelCompletedNoScoreElement", typeWithoutScore())
          .fields<&Me::_tries, &Me::_ftw, &Me::_stw, &Me::_completeIcon>();
  return type;
}
RT_CLASS(LevelCompletedNoScoreElement)
USES_LAYOUT(LevelCompletedNoScoreElement, "LevelCompletedNoScoreLayout", "guest", "cheer", "cheerText",
            "cheerLight", "confetti")

int LevelCompletedNoScoreElement::stars() const {
  const StarManager& manager = *Singleton::instance().starManager();
  return _level && manager.attemptsAt(*_level) > 0 ? manager.starsAtStake(*_level) : 1;
}

void LevelCompletedNoScoreElement::initResult() {
  const int count = stars();
  _tries->setVisible(count > 1);
  _ftw->setVisible(count == 3);
  _stw->setVisible(count == 2);
  _completeIcon->setVisible(count == 1);
  ScoreRemovalShortReminderPopup::openBy(*_ftw);
  ScoreRemovalShortReminderPopup::openBy(*_stw);
}

}  // namespace match
