/*
 * The common ground of the tower's screens: it finds the features they share, lays the night and
 * sky behind them, and turns a pool into a row of tiles. displayAsScreen() makes the backdrop, and
 * showSky() later adds the picture to it. fillPool() takes its order from inOrder() and its tiles
 * from tileOf().
 */
#include "features/tower/MysteryTowerPopup.h"

#include <algorithm>

#include "app/display/DisplayUtils.h"
#include "assets/Layouts.h"
#include "features/Singleton.h"
#include "features/events/LiveFeatures.h"
#include "features/tower/MysteryTowerPurchaseAssistant.h"
#include "features/tower/MysteryTowerSounds.h"
#include "model/types/BoosterType.h"
#include "runtime/stage/Image.h"
#include "runtime/stage/Quad.h"
#include "ui/widgets/BaseRewardElement.h"

namespace match {
namespace {

constexpr const char* COSTUMES = "PomoCostumes";
// It is stretched to the stage.
constexpr double NIGHT_SIZE = 100;

template <class Feature>
Feature& part() {
  // There is no check for a missing feature, so all three have to be registered before such a
  // popup is built.
  return *Singleton::instance().features().find<Feature>();
}

}  // namespace

const rt::Class& MysteryTowerPopup::type() {
  static const rt::Class& type =
      rt::Class::define<MysteryTowerPopup>("match.MysteryTowerPopup", EventPopup::type());
  return type;
}
RT_CLASS(MysteryTowerPopup)

MysteryTowerPopup::MysteryTowerPopup()
    : EventPopup("event_tower", {}),
      _tower(part<MysteryTowerManager>()),
      _shop(part<MysteryTowerPurchaseAssistant>()),
      _sounds(part<MysteryTowerSounds>()) {}

void MysteryTowerPopup::displayAsScreen() {
  static constexpr uint32_t NIGHT = 0x1a2262;
  _androidBackButtonEnabled = false;
  displayPopUp({}, {}, [] {
    // A container rather than the bare quad, so that showSky() has something to add the picture
    // to.
    const auto night = rt::make<rt::Container>();
    night->addChild(rt::make<rt::Quad>(NIGHT_SIZE, NIGHT_SIZE, uint32_t(NIGHT)));
    return night;
  });
}

void MysteryTowerPopup::showSky() const {
  auto* night = dynamic_cast<rt::Container*>(UiKit::instance().popups->overlayOf(*this));
  // The quad is the first child; a second one means that the sky is already there, as after a
  // refresh.
  if (!night || night->childCount() > 1) return;
  const auto sky = rt::make<rt::Image>(_assetManager.getTexture("tower_sky"));
  sky->setWidth(NIGHT_SIZE);
  sky->setHeight(NIGHT_SIZE);
  night->addChild(sky);
}

rt::Ref<BaseRewardElement> MysteryTowerPopup::tileOf(std::string_view name, const rt::Value& worth) {
  const bool isPlain = !worth.has("rewardType");
  const auto tile = rt::make<BaseRewardElement>(
      std::string(name), isPlain ? worth.integer() : worth["rewardAmount"].integer(),
      std::string(isPlain ? BoosterType::getStoreItemTextureName(name) : worth["rewardAsset"].text()));
  tile->_rewardBg->setVisible(true);
  // The worth is divided by 1000 for the text: 1800000 is passed on as 1800.
  if (name == "unlimited_lives")
    tile->_rewardCount->setText(BaseRewardElement::duration(worth.integer() / 1000));
  return tile;
}

std::vector<rt::Value::Member> MysteryTowerPopup::inOrder(const rt::Value& pool) {
  std::vector<rt::Value::Member> entries(pool.members().begin(), pool.members().end());
  // Whole rewards go to the front and are then reversed, while the others keep their order. With B
  // and C whole, the pool a, B, C, d becomes C, B, a, d.
  const auto others = std::stable_partition(entries.begin(), entries.end(),
                                            [](const auto& entry) { return entry.second.has("rewardType"); });
  std::reverse(entries.begin(), others);
  return entries;
}

void MysteryTowerPopup::fillPool(rt::ScrollContainer& row, const rt::Value& pool) {
  row.setVerticalPolicy(rt::ScrollPolicy::off);
  row.parent()->find("poolIsEmpty")->setVisible(pool.members().empty());
  // Tiles are added to what the row holds, so it should come here empty.
  for (const auto& [name, worth] : inOrder(pool)) {
    const auto tile = tileOf(name, worth);
    tile->setScale(0.7);
    tile->setUsingOriginalSizeFunction(true);
    row.addChild(tile);
  }
}

void MysteryTowerPopup::dressPomo(rt::Container& place) const {
  if (!Layouts::has(COSTUMES) || _tower.costumeReward().empty()) return;
  const rt::Ref<rt::DisplayObject> pomo = UiKit::instance().load(COSTUMES).object;
  if (const auto* all = dynamic_cast<rt::Container&>(*pomo).find("_costumesContainer"))
    DisplayUtils::showOnly(dynamic_cast<const rt::Container&>(*all), _tower.costumeReward());
  // With the pivot in the middle, the figure is centred on the origin of its place.
  pomo->setPivot(pomo->width() / 2, pomo->height() / 2);
  // What was there goes first, or a refresh would stack a second figure on it.
  place.removeChildren(0, -1, true);
  place.addChild(pomo);
}

}  // namespace match
