#include "features/season/SeasonPassMilestoneLayout.h"

#include "app/display/DisplayUtils.h"
#include "features/Singleton.h"
#include "features/costumes/popups/CostumePicture.h"
#include "features/season/SeasonPassArt.h"
#include "features/season/SeasonPassVisualManager.h"
#include "ui/layout/LayoutUse.h"
#include "view/ViewServices.h"

namespace match {
namespace {

// In seconds, after the season's screen has come.
constexpr double FADES_AT = 6, FADES_IN = 1;
constexpr double PICTURE = 78, COSTUME = 104, PIECE = 50;
// What lay in a chest swings before it, so far to either side.
constexpr double SWING = 0.3, SWINGS_IN = 0.75;
constexpr double STAMPS_IN = 0.5;

}  // namespace

const rt::Class& SeasonPassMilestoneLayout::type() {
  using Me = SeasonPassMilestoneLayout;
  static const rt::Class& type =
      rt::Class::define<Me>("match.SeasonPassMilestoneLayout", BaseUiElement::type())
          .fields<&Me::_chainLevelTxt, &Me::_levelBackground, &Me::_line_season_pass, &Me::_rewardModelFree,
                  &Me::_rewardModelPayer, &Me::_rewards_path_seasonpass, &Me::_locked_rewards_path_seasonpass,
                  &Me::_line>();
  return type;
}
RT_CLASS(SeasonPassMilestoneLayout)
USES_LAYOUT(SeasonPassMilestoneLayout, "SeasonPassMilestoneLayout", "levelLockedBg", "levelUnlockedBg",
            "levelBonusBg", "levelBonusUnlockedGlow", "claim", "glow", "claimed", "amount", "picture",
            "piece", "lock", "golden")

SeasonPassMilestoneLayout::SeasonPassMilestoneLayout(const SeasonReward* free, const SeasonReward& payer,
                                                     bool isFirstBonus)
    : _season(SeasonPassVisualManager::current()->season()),
      _free(free),
      _payer(payer),
      _isFirstBonus(isFirstBonus) {}

void SeasonPassMilestoneLayout::onCreated() {
  BaseUiElement::onCreated();
  buildLayout("SeasonPassMilestoneLayout");
  const rt::Point middle = _line->bounds(this).centre();
  _layoutSprite->setPosition(_layoutSprite->x() - middle.x + WIDTH / 2,
                             _layoutSprite->y() - middle.y + HEIGHT / 2);
  _chainLevelTxt->setText(std::to_string(_payer.level));
  _rewardModelPayer->on("triggered", *this,
                        [](rt::Event&) { SeasonPassVisualManager::current()->showActivatePopup(); });
  _line->setVisible(false);
  update();
}

bool SeasonPassMilestoneLayout::isBonus() const {
  return _payer.requiredStars > _season.freeSeasonRewards().back().requiredStars;
}

bool SeasonPassMilestoneLayout::isReached() const {
  return _season.state().amountStars >= _payer.requiredStars;
}

void SeasonPassMilestoneLayout::update(bool heldBack) {
  const bool isReached = this->isReached() && !heldBack;
  _levelBackground->child("levelLockedBg")->setVisible(!isBonus() && !isReached);
  _levelBackground->child("levelUnlockedBg")->setVisible(!isBonus() && isReached);
  _levelBackground->child("levelBonusBg")->setVisible(isBonus());
  _levelBackground->child("levelBonusUnlockedGlow")->setVisible(isBonus() && isReached);
  _rewards_path_seasonpass->setVisible(isReached);
  _locked_rewards_path_seasonpass->setVisible(!isReached);
  _line_season_pass->setVisible(_isFirstBonus);
  // It stands beside the next two rows.
  _line_season_pass->child("golden")->setVisible(_payer.level + 2 <=
                                                 _season.payerSeasonRewards().back().level);
  _rewardModelFree->setVisible(_free != nullptr);
  if (_free) showReward(*_rewardModelFree, *_free, heldBack);
  showReward(*_rewardModelPayer, _payer, heldBack);
  _rewardModelPayer->child("lock")->setVisible(!_season.hasBoughtSeasonPass());
  _rewardModelPayer->setEnabled(_season.isPassForSale());
  _rewardModelPayer->setAlphaWhenDisabled(1);
}

void SeasonPassMilestoneLayout::showReward(rt::Container& cell, const SeasonReward& reward,
                                           bool heldBack) const {
  rt::DisplayObject& tick = *cell.child("claimed");
  // Hidden until now: it was just taken.
  if (_season.isClaimed(reward) && !tick.isVisible()) celebrate(cell, tick);
  tick.setVisible(_season.isClaimed(reward));
  for (const char* mark : {"claim", "glow"})
    cell.child(mark)->setVisible(_season.canBeRewarded(reward) && !heldBack);
  auto& amount = *cell.child<rt::TextField>("amount");
  amount.setVisible(!reward.isCostume());
  amount.setText('+' + SeasonPassArt::getAmountText(reward.rewardName, reward.getAmount()));
  showPicture(cell, reward);
}

void SeasonPassMilestoneLayout::celebrate(rt::Container& cell, rt::DisplayObject& tick) {
  const double scale = tick.scale();
  tick.setScale(3 * scale);
  UiKit::tweens().tween(tick, STAMPS_IN).to("scale", scale).ease(rt::Ease::backOut);
  const rt::Point middle{cell.child("glow")->x(), cell.child("glow")->y()};
  Singleton::instance().viewServices()->toolkit->addParticleEffect(
      cell, {.color = {1, 0.6, 0.4, 0.9}, .place = middle, .spread = {20, 20}, .startSize = 18});
}

void SeasonPassMilestoneLayout::showPicture(rt::Container& cell, const SeasonReward& reward) const {
  auto& piece = *cell.child<rt::Image>("piece");
  const std::string& found = _season.state().chests[std::to_string(reward.index)].text();
  piece.setVisible(!found.empty());
  if (reward.isCostume()) {
    // It has taken the place of the picture for good.
    rt::DisplayObject* place = cell.find("picture");
    if (!place) return;
    place->setHeight(COSTUME);
    // No number stands below it.
    place->setY(cell.child("glow")->y());
    CostumePicture::put(*place, reward.rewardAsset);
    return;
  }
  const std::string texture = found.empty()
                                  ? SeasonPassArt::getTextureName(reward.rewardName, reward.rewardAsset)
                                  : std::string(SeasonPassArt::OPEN_CHEST);
  DisplayUtils::showInBox(PICTURE, *cell.child<rt::Image>("picture"), _assetManager.getTexture(texture));
  if (found.empty()) return;
  DisplayUtils::showInBox(PIECE, piece, _assetManager.getTexture(found));
  piece.setRotation(-SWING);
  UiKit::tweens().tween(piece, SWINGS_IN).to("rotation", SWING).ease(rt::Ease::quadInOut).repeat(-1).yoyo();
}

void SeasonPassMilestoneLayout::setLineVisible(bool visible) {
  _line->setVisible(visible);
}

void SeasonPassMilestoneLayout::animatedLine(bool fadeOut) {
  fade(*_line, fadeOut ? 1 : 0, fadeOut ? 0 : 1);
}

void SeasonPassMilestoneLayout::animatedMilestoneEnabled() {
  fade(*_rewards_path_seasonpass, 0, 1);
  fade(*_locked_rewards_path_seasonpass, 1, 0);
}

void SeasonPassMilestoneLayout::fade(rt::DisplayObject& object, double from, double to) const {
  object.setVisible(true);
  object.setAlpha(from);
  UiKit::tweens().tween(object, FADES_IN).to("alpha", to).delay(FADES_AT);
}

}  // namespace match
