#include "features/level/popups/LevelFailedNoScoreElement.h"

#include "features/Singleton.h"
#include "features/stars/StarManager.h"
#include "model/MatchManager.h"
#include "ui/layout/LayoutUse.h"

namespace match {

const rt::Class& LevelFailedNoScoreElement::type() {
  using Me = LevelFailedNoScoreElement;
  static const rt::Class& type =
      rt::Class::define<Me>("match.LevelFailedNoScoreElement", LevelFailedElement::type())
          .fields<&Me::_stw>();
  return type;
}
RT_CLASS(LevelFailedNoScoreElement)
USES_LAYOUT(LevelFailedNoScoreElement, "LevelFailedPopUpNoScore", "generic_exit")

// Who left before the first move hasn't tried.
void LevelFailedNoScoreElement::init(bool refresh) {
  LevelFailedElement::init(refresh);
  const StarManager& stars = *Singleton::instance().starManager();
  _stw->setVisible(_level && _board.rules().moved() && !stars.isWon(*_level) &&
                   stars.starsAtStake(*_level) == 2);
}

}  // namespace match
