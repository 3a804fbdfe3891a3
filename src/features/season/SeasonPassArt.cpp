#include "features/season/SeasonPassArt.h"

#include <algorithm>

#include "config/ModelManager.h"
#include "config/TextManager.h"
#include "config/TimeFormat.h"
#include "features/costumes/popups/CostumePicture.h"
#include "features/season/SeasonPassVisualManager.h"
#include "model/types/BoosterType.h"
#include "runtime/text/TextField.h"
#include "ui/UiKit.h"

namespace match {

rt::Ref<rt::Image> SeasonPassArt::setSeasonObject(rt::Container& container, std::string_view look) {
  const rt::Value& config = SeasonPassVisualManager::current()->season().config();
  const rt::Rect place = container.child("placeholder")->bounds();
  const auto image = rt::make<rt::Image>(UiKit::instance().assets.getTexture(config[look].text()));
  image->setPivot(image->width() / 2, image->height() / 2);
  image->setScale(place.height / image->height());
  image->setPosition(place.centre().x, place.centre().y);
  container.addChild(image);
  return image;
}

rt::Ref<rt::Container> SeasonPassArt::setSeasonObjectFillBar(rt::Container& container, bool before) {
  const SeasonPassManager& season = SeasonPassVisualManager::current()->season();
  const bool isForPayers = season.hasBoughtSeasonPass() && season.state().areFreeRewardsCompleted;
  const double part = restoredPart(season, before);
  const auto whole = rt::make<rt::Container>();
  const auto rest = setSeasonObject(container, isForPayers ? "objectFreeName" : "objectFailName");
  const auto restored = setSeasonObject(container, isForPayers ? "objectCompletedName" : "objectFreeName");
  for (const rt::Ref<rt::Image>& image : {rest, restored}) {
    const double width = image->width() / image->scaleX(), height = image->height() / image->scaleY();
    const bool isRest = image == rest;
    image->setClip({isRest ? part * width : 0, 0, (isRest ? 1 - part : part) * width, height});
    whole->addChild(image);
  }
  container.addChild(whole);
  return whole;
}

double SeasonPassArt::restoredPart(const SeasonPassManager& season, bool before) {
  const SeasonState& state = season.state();
  if (state.areLevelBonusCompleted && !before) return 1;
  const int lastFree = season.freeSeasonRewards().back().level;
  const bool isForPayers = season.hasBoughtSeasonPass() && state.areFreeRewardsCompleted;
  const int parts =
      isForPayers ? static_cast<int>(season.seasonMilestones().size()) - lastFree - 1 : lastFree;
  const int done = isForPayers                     ? season.currentLevel() - lastFree - 1
                   : state.areFreeRewardsCompleted ? season.currentLevel()
                                                   : season.currentLevel() - 1;
  return parts > 0 ? std::clamp(double(done - (before ? 1 : 0)) / parts, 0.0, 1.0) : 0;
}

std::string SeasonPassArt::getTextureName(std::string_view rewardName, std::string_view rewardAsset) {
  if (!rewardAsset.empty()) return std::string(rewardAsset);
  if (rewardName == "random_piece_chest") return "map_chest_2";
  const std::string_view known = BoosterType::getStoreItemTextureName(rewardName);
  return std::string(known.empty() ? rewardName : known);
}

std::string SeasonPassArt::getAmountText(std::string_view rewardName, int amount) {
  const bool isLives = rewardName == "unlimited_lives";
  if (!isLives && BoosterType::boosterKind(rewardName) != rewardName) return std::to_string(amount);
  const int seconds = isLives ? amount / TimeFormat::MILLI_IN_SECOND : amount;
  return TimeFormat::formatTimeShowOnly(
      seconds, seconds < TimeFormat::HOUR_IN_SECOND ? TimeFormat::MINUTES : TimeFormat::HOURS);
}

void SeasonPassArt::setStoreRewards(const rt::Container& rewards) {
  const rt::Value& list = ModelManager::instance().data(ModelManager::STORE_SEASON_PASS_CONFIG)["rewards"];
  for (int i = 0; i < rewards.childCount(); ++i) {
    auto& spot = dynamic_cast<rt::Container&>(*rewards.childAt(i));
    const rt::Value& reward = list[i];
    spot.setVisible(reward.isObject());
    if (!reward.isObject()) continue;
    const std::string &name = reward["rewardName"].text(), &asset = reward["rewardAsset"].text();
    if (name == "costume")
      CostumePicture::put(*spot.child("placeholder"), asset);
    else
      CostumePicture::putImage(*spot.child("placeholder"), getTextureName(name, asset));
    spot.child<rt::TextField>("text")->setText(TextManager().getText(reward["text"].text()));
  }
}

}  // namespace match
