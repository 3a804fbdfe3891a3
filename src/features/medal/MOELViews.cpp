// What players see of the medal on the map, and what it does in a level.

#include "app/NotificationType.h"
#include "assets/FolderAssetLoader.h"
#include "assets/Layouts.h"
#include "features/Singleton.h"
#include "features/events/views/EventBadge.h"
#include "features/map/BadgeLayoutGroup.h"
#include "features/medal/MOELManager.h"
#include "features/medal/MOELPopup.h"
#include "features/medal/MedalBonus.h"
#include "features/profile/User.h"
#include "ui/layout/LayoutUse.h"

namespace match {
namespace {

// A countdown with two pictures, of which update() shows the grey one while the medal rests and
// the other one when it can be used.
class MOELMapBadgeButton final : public EventBadge {
 public:
  MOELMapBadgeButton() : EventBadge(BadgeLayoutGroup::MOEL_BADGE) {}
  static const rt::Class& type() {
    using Me = MOELMapBadgeButton;
    static const rt::Class& type = rt::Class::define<Me>("match.MOELMapBadgeButton", EventBadge::type())
                                       .fields<&Me::_timer, &Me::_moel, &Me::_moelGray>();
    return type;
  }
  const rt::Class& classInfo() const override { return type(); }

 protected:
  void onCreated() override {
    EventBadge::onCreated();
    buildLayout(Layouts::MOEL_MAP_BADGE);
    countDown(*_timer, [] {
      MOELManager& medal = *MOELManager::current();
      // Without the check an ended medal would give a negative time.
      return medal.isAvailable() ? medal.remainingTime() : 0;
    });
    UiKit::instance().bus.on<&MOELMapBadgeButton::update>(NotificationType::SECOND_PASSED, *this);
    // Otherwise the layout's own choice of pictures would stay until the next second has passed.
    update();
  }
  rt::Ref<BaseGamePopup> makePopup() override { return rt::make<MOELPopup>(); }

 private:
  void update() {
    const bool isResting = MOELManager::current()->isOnCooldown();
    _moel->setVisible(!isResting);
    _moelGray->setVisible(isResting);
  }

  rt::Ref<rt::TextField> _timer;
  rt::Ref<rt::DisplayObject> _moel, _moelGray;
};
RT_CLASS(MOELMapBadgeButton)
USES_LAYOUT(MOELMapBadgeButton, "MOELMapBadge")

}  // namespace

// Until it was used for the first time. Map and popup flow both ask.
bool MOELManager::showPopup(std::function<void()>) {
  // _isSeenHere holds until updateManager() clears it, so between two such calls the popup comes
  // at most once.
  if (_isSeenHere || !isAvailable() || !isAboveMinLevel() || !_inTutorial || isHeldBack()) return false;
  _isSeen = _isSeenHere = true;
  rt::make<MOELPopup>()->displayPopUp();
  return true;
}

void MOELManager::addBadge(BadgeLayoutGroup& column) {
  // In the tutorial the badge waits until the popup has come in this run, so _isSeen outlives
  // _isSeenHere. The epic fiesta map only lifts the minimum level, not the other conditions.
  const bool isKnown = !_inTutorial || (_isSeen && !isHeldBack());
  if (isAvailable() && isKnown && (isAboveMinLevel() || _services.questions.inEpicFiestaMap()))
    column.addBadge(rt::make<MOELMapBadgeButton>(), BadgeLayoutGroup::MOEL_BADGE);
}

// Where a level explains something itself, there is nothing else.
bool MOELManager::apply(Board& board, const GameQuestions::Then& done) {
  const GameQuestions& questions = _services.questions;
  // On false `done` is never called, so the caller has to go on by itself.
  if (!_isWorn || !isAvailable() || questions.hasLevelTutorial(_services.user.currentLevelId())) return false;
  // Set before the scenes load, so that endLevel() counts the medal even if the player leaves
  // before the bonus comes.
  _isApplied = true;
  FolderAssetLoader& loader = *UiKit::instance().loader;
  loader.enqueuePermanentScenes({"event_medal"});
  // The board is held by reference and must still exist when the scenes are there; `done` is
  // copied.
  loader.loadScenes(board, [&board, done] { MedalBonus::give(board, done); });
  return true;
}

}  // namespace match
