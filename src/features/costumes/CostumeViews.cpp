// What players see of their costumes, on the map and in a level.

#include "app/NotificationType.h"
#include "config/ModelManager.h"
#include "config/TimeFormat.h"
#include "controller/GameController.h"
#include "features/Singleton.h"
#include "features/collection/CollectionEventManager.h"
#include "features/competitions/PVPCollectionEventManager.h"
#include "features/costumes/CollectingPerk.h"
#include "features/costumes/CostumeManager.h"
#include "features/costumes/CostumeSummaryElement.h"
#include "features/costumes/GenericCollectionSlider.h"
#include "features/costumes/PerkBadge.h"
#include "features/costumes/popups/CostumeFullPagePopup.h"
#include "features/costumes/popups/CostumeNoChargePopup.h"
#include "features/costumes/popups/CostumeRepeatPartPopUp.h"
#include "features/costumes/popups/CostumesPopUp.h"
#include "features/costumes/popups/PerkPopup.h"
#include "features/events/FeatureServices.h"
#include "features/events/GeneralEventManager.h"
#include "features/events/LiveFeatures.h"
#include "features/level/GameMainScreen.h"
#include "features/screens/ScreenID.h"
#include "features/screens/UIManager.h"
#include "ui/layout/LayoutUtils.h"

namespace match {
namespace {

// Who wears it doesn't care for charges.
constexpr std::string_view NEVER_EMPTY = "golden";

}  // namespace

CostumeManager* CostumeManager::current() {
  CostumeManager* manager = Singleton::instance().features().find<CostumeManager>();
  return manager && manager->enabled() ? manager : nullptr;
}

// ---- On the map

bool CostumeManager::popupFlowShow(const rt::Value& row) {
  if (!enabled()) return false;
  if (row["params"]["type"].text() != "ShowPerk") return showNews();
  Perk* perk = wornPerk();
  return perk && showPerk(*perk, {});
}

bool CostumeManager::showNews() {
  if (!minLevelCompleted()) return false;
  if (canShowFTUEPopUp()) {
    rt::make<CostumesPopUp>(true)->displayPopUp();
    return true;
  }
  const rt::Value& page = ModelManager::instance().data(ModelManager::COSTUME_CONFIG)["fullPagePopup"];
  const auto now = static_cast<double>(TimeFormat::timestamp(_services.timers.clock()));
  const Costume* promoted = getCostume(page["id"].text());
  if (!_isFullPageShown && promoted && !promoted->isComplete() && now >= page["popupStartTime"].number() &&
      now < page["popupEndTime"].number()) {
    _isFullPageShown = true;
    rt::make<CostumeFullPagePopup>(promoted->data())->displayPopUp();
    return true;
  }
  if (showOutOfEnergy()) return true;
  if (_lastEarned.isNone()) return false;
  const rt::Value earned = _lastEarned;
  setLastEarnedSeen();
  if (earned["charge"].number() > 0)
    rt::make<CostumeRepeatPartPopUp>(earned)->displayPopUp({}, BaseGamePopup::NoTween);
  else
    rt::make<CostumeWinPopUp>(earned)->displayPopUp({}, BaseGamePopup::NoTween);
  return true;
}

bool CostumeManager::showOutOfEnergy() {
  Costume* worn = getEquipedCostume();
  if (!worn) return false;
  Costume* empty = nullptr;
  if (_energy->globalEnergyEnabled()) {
    if (hasEnoughEnergy(*worn) || std::exchange(_isEmptinessTold, true)) return false;
    empty = worn;
  } else {
    const rt::Value& config = ModelManager::instance().data(ModelManager::COSTUME_CONFIG);
    if (!config["chargable"] || !config["showNoMoreChargesPopup"] || _emptyCostume.empty() ||
        worn->id == NEVER_EMPTY)
      return false;
    empty = getCostume(std::exchange(_emptyCostume, {}));
    store();
  }
  if (empty) rt::make<CostumeNoChargePopup>(*empty)->displayPopUp();
  return empty;
}

rt::Ref<BaseUiElement> CostumeManager::summary() {
  return hasPerkToShow() ? rt::make<CostumeSummaryElement>() : nullptr;
}

// ---- In a level

void CostumeManager::joinScreens(Singleton& game) {
  showPerk = [this](Perk& perk, std::function<void()> seen) {
    if (!perk.hasPerkToShow()) return false;
    giftSeen(perk);
    rt::make<PerkPopup>(perk, std::move(seen))->displayPopUp();
    return true;
  };
  GameQuestions& questions = _services.questions;
  questions.showPregamePerk.answer(*this, [this] {
    Perk* perk = wornPerk();
    if (perk && (perk->trigger() == PerkTrigger::BOARD || perk->trigger() == PerkTrigger::EXTRA_MOVES))
      showPerk(*perk, {});
  });
  questions.showLifePerk.answer(*this, [this] {
    Perk* perk = wornPerk();
    return perk && perk->trigger() == PerkTrigger::LOSS && showPerk(*perk, {}) ? PerkPopup::TIMEOUT : 0.0;
  });
  questions.showLevelBadges.answer(*this, [this, &game] { addBadges(game); });
  for (const NotificationType::Name update :
       {NotificationType::CHEF_POMO_UPDATE, NotificationType::SUMMER_COLLECTION_UPDATE,
        NotificationType::MISSTERYPOMO_COLLECTION_UPDATE})
    _services.bus.on(update, *this, [this](rt::Event& event) {
      if (_slider) _slider->updateBadge(event.data()["color"].text());
    });
}

void CostumeManager::showPerkBadge(Perk& perk) {
  if (!_badge) return;
  perk.setHasPerkToShow(false);
  _badge->updateCount(perk);
}

// Whenever the screen has been laid out, at its right edge.
void CostumeManager::addBadges(Singleton& game) {
  if (_slider) _slider->removeFromParent(true);
  if (_badge) _badge->removeFromParent(true);
  GameMainScreen* screen = game.uiManager()->rootScreen()->gameScreen();
  const LevelDef* level = _services.board()->level();
  const Costume* worn = getEquipedCostume();
  if (!worn || !screen || !level || !hasEnoughEnergy(*worn)) return;
  const auto add = [screen](EdgeBadge& badge, double y) {
    badge.setScale(LayoutUtils::lowStageScale());
    badge.setPosition(LayoutUtils::stageWidth() - badge.scale() * badge.width(), y);
    badge.lockPosition();
    screen->addChild(&badge);
  };
  const auto badge = rt::make<PerkBadge>();
  add(*badge, LayoutUtils::stageHeight() / 2);
  _badge = badge.get();
  if (!collectingPerk()) return;
  const auto slider = rt::make<GenericCollectionSlider>(worn->id, CollectingPerk::colorsOf(*level));
  add(*slider, 0);
  _slider = slider.get();
  for (const std::string& color : collectingPerk()->fullColors()) slider->updateBadge(color);
}

namespace live {
namespace {

CollectionEventManager* collection(const Singleton& game) {
  return game.features().find<CollectionEventManager>();
}

PVPCollectionEventManager* competition(const Singleton& game) {
  return game.features().find<PVPCollectionEventManager>();
}

}  // namespace

void costumes(Singleton& game) {
  const FeatureServices services(game);
  CostumeManager& manager = game.features().add(rt::make<CostumeManager>(CostumeManager::Services{
      services.bus, services.timers, services.questions, services.user, services.ledger, *game.lifeManager(),
      [&game] { return game.gameController() ? &game.gameController()->board() : nullptr; },
      [&game] { return game.uiManager()->activeScreenID() == ScreenID::GAME_MAIN_SCREEN; },
      [&game] {
        const auto* events = game.features().find<GeneralEventManager>();
        return events && events->hasAnEventCostumeReward();
      },
      [&game](int amount) {
        if (collection(game)->currentEventInstance()) return collection(game)->addItemCount(amount);
        competition(game)->addItemToCollection(amount);
      },
      [&game]() -> std::string {
        const CollectionEventInstance* event =
            collection(game) ? collection(game)->currentEventInstance() : nullptr;
        if (event) return CollectionEventManager::getTextureName(event->objectTexture());
        const PVPCollectionEventInstance* contest =
            competition(game) ? competition(game)->currentEventInstance() : nullptr;
        return contest ? contest->collectionItemTextureName() : "";
      }}));
  services.keep(manager);
  services.keep(manager.energy());
  services.rewards.drawCostume = [&manager](const std::string& text) {
    return manager.getCostumeReward(text);
  };
  manager.joinScreens(game);
}

}  // namespace live

}  // namespace match
