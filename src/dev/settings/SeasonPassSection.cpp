/*
 * Adds stars to the season pass, tells how many the next level needs and ends the event. Without a
 * season pass manager there are no rows.
 */
#include "dev/settings/Sections.h"
#include "features/events/LiveFeatures.h"
#include "features/season/SeasonPassManager.h"

namespace match {

FieldTable::Rows seasonPassRows(Singleton& game) {
  auto* season = game.features().find<SeasonPassManager>();
  if (!season) return {};
  // Shared because typing replaces the whole value, and Add has to see the replacement.
  const auto stars = std::make_shared<rt::Value>();
  return {
      {TableField::number(
           "Stars", [stars] { return *stars; }, [stars](const rt::Value& typed) { *stars = typed; }),
       TableField::button("Add", [season, stars] { season->onAddStars(stars->integer()); })},
      {TableField::note([season] { return "Stars For Next Level: " + season->cheatStarsForNextLevel(); })},
      {TableField::note("Event"), TableField::button("Expire", [season] { season->cheatExpireEvent(); })},
  };
}

}  // namespace match
