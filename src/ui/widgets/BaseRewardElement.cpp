/*
 * Builds a reward tile from a layout and then picks a picture and a count by the reward's name.
 * The constructor does all of it in one go: it starts with the reward's own name as the picture
 * and "x amount" as the count, and the branches replace what differs. `duration` serves the
 * rewards counted in seconds.
 */
#include "ui/widgets/BaseRewardElement.h"

#include "assets/Layouts.h"
#include "config/TextManager.h"
#include "config/TimeFormat.h"
#include "runtime/core/Log.h"
#include "runtime/core/Numbers.h"

namespace match {
namespace {

constexpr int HOUR = 3600;

bool isTimed(std::string_view reward) {
  return reward == "unlimited_rainbow" || reward == "unlimited_plus_moves" || reward == "unlimited_bomb";
}

}  // namespace

const rt::Class& BaseRewardElement::type() {
  static const rt::Class& type =
      rt::Class::define<BaseRewardElement>("com.vessoria.match.ui.elements.BaseRewardElement",
                                           BaseUiElement::type())
          .constructor<std::string, int, std::string>()
          .fields<&BaseRewardElement::_rewardGlow, &BaseRewardElement::_rewardBg,
                  &BaseRewardElement::_rewardTexture, &BaseRewardElement::_redCross,
                  &BaseRewardElement::_rewardCount>();
  return type;
}
RT_CLASS(BaseRewardElement)

std::string BaseRewardElement::duration(int seconds) {
  if (seconds <= HOUR) return TimeFormat::formatTimeShowOnly(seconds, TimeFormat::MINUTES);
  // Rounds to a tenth of an hour: 5000 seconds give 13.9, rounded 14, so 1.4. The factor 10.0
  // makes this a floating-point calculation; whole numbers would lose the fraction.
  const double hours = rt::rounded(10.0 * seconds / HOUR) / 10;
  return rt::join(rt::numberText(hours), " ", TextManager().getText("hhs"));
}

BaseRewardElement::BaseRewardElement(std::string rewardName, int rewardAmount, std::string rewardAsset) {
  // This has to come first, because the lines below use the images and the text field, and nothing
  // else here assigns them.
  buildLayout(Layouts::GAME_EVENT_REWARD_LAYOUT_NAME);
  for (const auto& extra : {_redCross, _rewardGlow, _rewardBg}) extra->setVisible(false);
  std::string picture = rewardName, count = rt::join("x ", rewardAmount);
  if (rewardName == "coins") {
    picture = "generic_coin";
  } else if (rewardName == "unlimited_lives") {
    picture = "generic_heart_unlimited";
    // From milliseconds: 7200000 gives 7200 seconds and thus "2 hs".
    count = rt::numberText(rewardAmount / 1000.0 / HOUR) + " hs";
  } else if (isTimed(rewardName)) {
    count = duration(rewardAmount);
  } else if (rewardName == "costume") {
    picture = "pomo_costume_any";
    _rewardCount->setVisible(false);
  } else if (!rewardAsset.empty()) {
    // Reached just by names that no branch above knows, so the special rewards ignore
    // `rewardAsset`.
    picture = std::move(rewardAsset);
  }
  _rewardTexture->setTexture(_assetManager.getTexture(picture));
  _rewardCount->setText(count);
}

}  // namespace match
