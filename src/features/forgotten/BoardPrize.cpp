#include "features/forgotten/BoardPrize.h"

#include "config/TextManager.h"
#include "ui/UiKit.h"
#include "ui/widgets/BaseRewardElement.h"

namespace match {

rt::Ref<rt::Texture> BoardPrize::picture(const rt::Value& reward) {
  const AssetManager& assets = UiKit::instance().assets;
  const std::string& name = reward["asset"].text();
  const auto picture = assets.getTexture(name == "popup_costume_pomo" ? "pomo_costume_any" : name);
  return picture ? picture : assets.getTexture("add_rainbow_booster");
}

std::string BoardPrize::amount(const rt::Value& reward) {
  const int amount = reward["amount"].integer();
  return reward["type"].text() == "unlimited_lives" ? BaseRewardElement::duration(amount / 1000)
                                                    : std::to_string(amount);
}

std::string BoardPrize::description(const rt::Value& reward) {
  const std::string& key = reward["descriptionKey"].text();
  return TextManager().keyExists(key) ? TextManager().getText(key) : "";
}

}  // namespace match
