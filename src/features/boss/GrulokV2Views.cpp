// What players see of the bandit boss on the main map and in levels, and who makes him.

#include "controller/GameController.h"
#include "features/Singleton.h"
#include "features/ads/StarsAdPopup.h"
#include "features/boss/GrulokPhaseOneStarsCollectPopup.h"
#include "features/boss/GrulokV2Button.h"
#include "features/boss/GrulokV2Phase1Popup.h"
#include "features/boss/GrulokV2Phase2InProgressPopup.h"
#include "features/boss/GrulokV2Phase2Popup.h"
#include "features/competitions/PVPDataManager.h"
#include "features/events/FeatureServices.h"
#include "features/events/GeneralEventManager.h"
#include "features/events/LiveFeatures.h"
#include "features/map/BadgeLayoutGroup.h"
#include "features/map/MapScreen.h"

namespace match {

bool GrulokV2Context::popupFlowShow(const rt::Value& row) {
  return _view->showPopup(row["params"]["type"].text());
}

void GrulokV2Context::addBadge(BadgeLayoutGroup& column) {
  if (enabled()) column.addBadge(rt::make<GrulokV2Button>(), BadgeLayoutGroup::GRULOK_BADGE);
}

void GrulokV2Context::onMapShown(MapScreen& map) {
  const int stars = enabled() ? _view->takeStars() : 0;
  if (stars == 0) return;
  BadgeLayoutGroup& column = map.badgesLayoutGroup();
  column.showBadgeFirst(BadgeLayoutGroup::GRULOK_BADGE);
  auto* badge = dynamic_cast<GrulokV2Button*>(column.getBadge(BadgeLayoutGroup::GRULOK_BADGE));
  const std::optional<rt::Point> start = map.getCurrentLevelButton();
  if (badge && start)
    rt::make<GrulokPhaseOneStarsCollectPopup>(stars, *start, badge)->displayPopUp();
  else if (badge)
    badge->updateProgressAfterAnimation();
}

// When the season has nothing to offer.
void GrulokV2Context::offerStars() {
  _services.questions.offerStarForAd.answer(*this, [this](const GameQuestions::Then& next) {
    const int stars = Singleton::instance().gameController()->board().getStars();
    return canShowADPopup(stars) && StarsAdPopup::offer("GrulokStarsAdPopup", stars, next);
  });
}

namespace live {

void boss(Singleton& game) {
  const FeatureServices services(game);
  LiveFeatures& features = game.features();
  auto& context = features.add(rt::make<GrulokV2Context>(services, *features.find<GeneralEventManager>(),
                                                         *features.find<PVPDataManager>(),
                                                         [&game] { return game.networkAvailable(); }));
  services.keep(context);

  using Popup = GrulokV2View::Popup;
  context.view().open = [](Popup popup) {
    if (popup < Popup::PHASE_TWO_INTRO)
      rt::make<GrulokV2Phase1Popup>(popup)->displayPopUp();
    else
      rt::make<GrulokV2Phase2Popup>(popup)->displayPopUp();
  };
  context.view().giveUp = [](const GameQuestions::Then& leave) {
    rt::make<GrulokV2Phase2InProgressPopup>(leave)->displayPopUp();
  };
}

}  // namespace live

}  // namespace match
