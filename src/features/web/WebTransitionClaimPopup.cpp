/*
 * Shows the promised gifts and has them paid when the player presses the button. `init` builds the
 * layout, shows the row made for that number of gifts and lets `fill` set the picture and text of
 * each slot. `onExit` closes the popup and passes the same list to
 * `WebTransitionManager::claimRewards`, so that what was shown is what is paid.
 */
#include "features/web/WebTransitionClaimPopup.h"

#include "app/display/DisplayUtils.h"
#include "assets/Layouts.h"
#include "config/TimeFormat.h"
#include "features/web/WebTransitionManager.h"
#include "runtime/core/Log.h"
#include "ui/layout/LayoutUse.h"

namespace match {
namespace {

// In place of a picture for what will only be seen when it's won.
constexpr std::string_view SURPRISE = "puzzle_icon";

// A costume has no text, a reward without a time shows its count, such as "x3", and a timed one
// shows its time.
std::string amountOf(const RewardDef& reward) {
  if (reward.type == "costume") return {};
  if (reward.time.count() == 0) return rt::join('x', reward.amount);
  // 45 minutes are shown in minutes; exactly one hour is already shown in hours.
  const bool isShort = reward.time < std::chrono::hours(1);
  return TimeFormat::formatTimeShowOnly(reward.quantity(), isShort ? TimeFormat::MINUTES : TimeFormat::HOURS);
}

}  // namespace

const rt::Class& WebTransitionClaimPopup::type() {
  using Me = WebTransitionClaimPopup;
  static const rt::Class& type =
      rt::Class::define<Me>("com.vessoria.match.ui.popup.WebTransitionClaimPopup", BaseGamePopup::type())
          .fields<&Me::_okBtn, &Me::_rewards>();
  return type;
}
RT_CLASS(WebTransitionClaimPopup)
USES_LAYOUT(WebTransitionClaimPopup, "WebTransitionClaimPopup", "reward_1", "reward_2", "reward_3",
            "reward_4", "asset", "amount")

void WebTransitionClaimPopup::init(bool refresh) {
  // Has to come first, as the lines below use the button and the rows of the layout.
  buildLayout(Layouts::WEB_TRANSITION_CLAIM_POPUP);
  _okBtn->on("triggered", *this, [this](rt::Event&) { onExit(); });
  // Three gifts show "reward_3", the row with three places. With a number that has no row, the
  // filling is skipped.
  const std::string row = rt::join("reward_", _promised.size());
  DisplayUtils::showOnly(*_rewards, row);
  if (const auto* places = _rewards->child<rt::Container>(row)) {
    // The row needs a container for each gift: the child is used without a test, and the cast
    // throws for another kind.
    for (size_t i = 0; i < _promised.size(); ++i)
      fill(dynamic_cast<rt::Container&>(*places->childAt(static_cast<int>(i))), _promised[i]);
  }
  BaseGamePopup::init(refresh);
}

void WebTransitionClaimPopup::fill(rt::Container& slot, const RewardDef& reward) const {
  auto& picture = dynamic_cast<rt::Image&>(*slot.find("asset"));
  // Without a texture the picture stays as the layout has it, and the amount is still set.
  if (const rt::Ref<rt::Texture> texture = _assetManager.getTexture(reward.imageName))
    DisplayUtils::showInBox(picture.width(), picture, texture);
  if (reward.imageName == SURPRISE) picture.setColor(0);
  dynamic_cast<rt::TextField&>(*slot.find("amount")).setText(amountOf(reward));
}

void WebTransitionClaimPopup::onExit() {
  // The callback has its own copy of the gifts, so it doesn't need the popup when it runs.
  closePopUp([promised = _promised] { WebTransitionManager::claimRewards(promised); });
}

}  // namespace match
