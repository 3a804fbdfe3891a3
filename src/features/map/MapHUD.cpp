/*
 * Builds the strip along the top of the map and opens a popup or the coin store when one of its
 * counters is tapped. build throws away what it made before and lays out banners and counters for
 * the present stage size, so it can be called again. The counters are kept in _counters for lookup
 * and for shrinking the row. Taps all go through onButtonTriggered, which decides by the kind of
 * the element.
 */
#include "features/map/MapHUD.h"

#include <algorithm>
#include <cmath>

#include "app/device/PlatformUtil.h"
#include "config/GameConfig.h"
#include "features/Singleton.h"
#include "features/costumes/CostumeManager.h"
#include "features/costumes/popups/GlobalEnergyNeedMoreEnergyPopUp.h"
#include "features/inbox/MailPopUp.h"
#include "features/lives/LifeManager.h"
#include "features/lives/popups/OutOfLivesPopUp.h"
#include "features/profile/User.h"
#include "runtime/stage/Image.h"
#include "ui/layout/LayoutUtils.h"
#include "ui/popup/NetworkUnavailablePopup.h"

namespace match {
namespace {

// At most so wide is the stage that the awning was drawn for.
constexpr double AWNING_WIDTH = 720;
constexpr int PAIRS_OF_STRIPES = 5;

}  // namespace

void MapHUD::build() {
  removeChildren(0, -1, true);
  _counters.clear();
  setScale(LayoutUtils::lowStageScale());
  // Children are laid out in the scaled space of this container, so lengths of the stage are
  // divided by the scale, which has to be set before.
  const double width = LayoutUtils::stageWidth() / scale();
  const double notch = NotchUtil::Y_OFFSET() / LayoutUtils::contentScaleFactor() / scale();
  // A wide window gets more stripes, not wider ones.
  const double pairs =
      std::max<double>(PAIRS_OF_STRIPES, std::round(PAIRS_OF_STRIPES * width / AWNING_WIDTH));
  // One banner spans five pairs. A width of 1440 gives 10 pairs and two banners of 720; 900 gives
  // 6 pairs and banners of 750, the second running over the edge; 640 stays at 5 and one banner.
  const double length = width * PAIRS_OF_STRIPES / pairs;
  // The 1 taken off keeps a rounding error from adding a banner at the very edge.
  for (double x = 0; x < width - 1; x += length) {
    const auto banner = rt::make<rt::Image>(UiKit::instance().assets.getTexture("generic_map_banner"));
    banner->setScale(length / banner->width());
    // After the scaling, so that the notch adds to the height alone and the stripes keep their
    // width.
    banner->setHeight(banner->height() + notch);
    banner->setX(x);
    banner->setTouchable(false);
    addChild(banner);
  }

  LayoutUtils::Objects row;
  const CostumeManager* costumes = CostumeManager::current();
  using Type = HUDElement::Type;
  for (const auto& [type, name] : {std::pair(Type::LIFE, "_lifeElement"),
                                   {Type::ENERGY, "_energyElement"},
                                   {Type::COIN, "_currencyElement"},
                                   {Type::MAIL, "_mailElement"}}) {
    // The side panel has the mail where there is one.
    if (type == Type::MAIL && GameConfig::SOCIAL_PANEL_ENABLED) continue;
    if (type == Type::ENERGY && !(costumes && costumes->energy().globalEnergyEnabled())) continue;
    const auto element = rt::make<HUDElement>(type);
    element->setName(name);
    element->setPivotX(element->width() / 2);
    element->setY(notch);
    element->on("triggered", *this,
                [this, element = element.get()](rt::Event&) { onButtonTriggered(*element); });
    // Its place stays free then.
    if (type == Type::MAIL) element->setVisible(Singleton::instance().user()->isAdult());
    addChild(element);
    _counters.push_back(element);
    row.push_back(element.get());
  }
  // Four of them are too many for their size.
  double all = 0;
  // If the counters take 840 where 672 are free, each is scaled by 0.8 and together they just fit.
  for (const rt::Ref<HUDElement>& counter : _counters) all += counter->width();
  const double room = 0.96 * width;
  for (size_t i = 0; all > room && i < _counters.size(); ++i) {
    HUDElement& counter = *_counters[i];
    // Its picture looks out on the left.
    counter.setPivotX(counter.bounds(&counter).centre().x);
    counter.setScale(counter.scale() * room / all);
  }
  LayoutUtils::hCenterDisplayObjects(row, static_cast<int>(width));
}

// Also null for a counter that build left out, such as mail beside the side panel or energy while
// it is off.
HUDElement* MapHUD::counter(HUDElement::Type type) const {
  for (const rt::Ref<HUDElement>& element : _counters) {
    if (element->kind() == type) return element.get();
  }
  return nullptr;
}

// Without a costume nobody needs any, and who has all of it may want coins.
bool MapHUD::showEnergy() {
  const CostumeManager* costumes = CostumeManager::current();
  if (!costumes || !costumes->getEquipedCostume()) return true;
  // Full energy returns false, and the tap goes on to the coin store; true ends it.
  if (costumes->energy().amountEnergy() >= costumes->energy().maxEnergy()) return false;
  rt::make<GlobalEnergyNeedMoreEnergyPopUp>()->displayPopUp();
  return true;
}

void MapHUD::onButtonTriggered(HUDElement& element) {
  Singleton& singleton = Singleton::instance();
  const GameQuestions& questions = singleton.questions();
  // A tap counts only without a running tutorial, on an enabled element and with no popup open.
  if (questions.isTutorialRunning() || !element.isEnabled() || !UiKit::instance().popups->isEmpty()) return;
  // Has to come first: energy that showEnergy declines matches neither mail nor life below and so
  // ends at the coins.
  if (element.kind() == HUDElement::Type::ENERGY && showEnergy()) return;
  if (element.kind() == HUDElement::Type::MAIL)
    rt::make<MailPopUp>()->displayPopUp();
  else if (element.kind() == HUDElement::Type::LIFE)
    rt::make<OutOfLivesPopUp>(OutOfLivesPopUp::Origin::MAP)->displayPopUp();
  else if (singleton.networkAvailable())
    questions.openCoinStore(0);
  else
    rt::make<NetworkUnavailablePopup>()->displayPopUp();
}

}  // namespace match
