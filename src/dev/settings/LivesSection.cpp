/*
 * Sets the number of lives and starts, ends or wipes unlimited ones, each by a direct call to
 * LifeManager. The buttons hold the manager by reference, so it must live as long as the rows.
 */
#include "dev/settings/Sections.h"
#include "features/lives/LifeManager.h"

namespace match {

FieldTable::Rows livesRows(Singleton& game) {
  LifeManager& lives = *game.lifeManager();
  return {
      {TableField::button("0 Hearts", [&lives] { lives.setLivesToZero(); }),
       TableField::button("1 Heart", [&lives] { lives.setNumLife(1); }),
       TableField::button("5 Hearts", [&lives] { lives.setNumLife(5); })},
      {TableField::button("Start UL Event", [&lives] { lives.startUnlimitedLivesEvent(); }),
       TableField::button("Expire UL", [&lives] { lives.endUnlimitedLivesEvent(); }),
       TableField::button("Reset Infinite", [&lives] { lives.infiniteWipe(); })},
  };
}

}  // namespace match
