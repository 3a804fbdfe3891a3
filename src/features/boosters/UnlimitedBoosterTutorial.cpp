/*
 * Decides whether the hint about free boosters is due, and shows it. isDue() reads the manager's
 * mark, and onCreated() sets it, so building the element is what uses up the one showing.
 */
#include "features/boosters/UnlimitedBoosterTutorial.h"

#include <algorithm>

#include "config/TextManager.h"
#include "features/Singleton.h"
#include "features/boosters/UnlimitedBoosterManager.h"
#include "features/profile/User.h"
#include "ui/layout/LayoutUse.h"

namespace match {

const rt::Class& UnlimitedBoosterTutorial::type() {
  using Me = UnlimitedBoosterTutorial;
  static const rt::Class& type =
      rt::Class::define<Me>("match.UnlimitedBoosterTutorial", BaseUiElement::type())
          .fields<&Me::_tutorialText, &Me::_tutorialButton>();
  return type;
}
RT_CLASS(UnlimitedBoosterTutorial)
USES_LAYOUT(UnlimitedBoosterTutorial, "GenericTutorialElement")

bool UnlimitedBoosterTutorial::isDue(const LevelDef& level) {
  const Singleton& singleton = Singleton::instance();
  const UnlimitedBoosterManager& boosters = *singleton.unlimitedBoosterManager();
  const rt::Value::List& offered = level.pregame_boosters.items();
  // Level 24 itself is enough. The level lists boosters by their ordinary ids, so the manager is
  // asked with isAnActiveUnlimitedBooster(); isBoosterActive() would want the unlimited ids.
  return !boosters.tutorialSeen() && singleton.user()->unlockedLevelId() >= MIN_LEVEL &&
         std::any_of(offered.begin(), offered.end(), [&](const rt::Value& booster) {
           return boosters.isAnActiveUnlimitedBooster(booster.text());
         });
}

void UnlimitedBoosterTutorial::onCreated() {
  BaseUiElement::onCreated();
  buildLayout("GenericTutorialElement");
  _tutorialText->setText(TextManager().getText("utb_ftue_1"));
  _tutorialButton->on("triggered", *this, [this](rt::Event& event) {
    // Keeps the tap from handlers further up, which would otherwise take it as meant for them.
    event.stopPropagation();
    removeFromParent(true);
  });
  // Marked as soon as it is built, not at the tap, so a player who leaves without tapping isn't
  // told again.
  Singleton::instance().unlimitedBoosterManager()->tutorialSeenSetViewed();
}

}  // namespace match
