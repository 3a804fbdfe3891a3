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
  if (reward["type"].text() == "unlimited_lives") return BaseRewardElement::duration(amount / 1000);
  const std::string& told = reward["description"].text();
  return told.empty() ? std::to_string(amount) : told;
}

std::string BoardPrize::description(const rt::Value& reward) {
  const TextManager texts;
  const std::string &key = reward["descriptionKey"].text(), &kind = reward["subtype"].text();
  if (texts.keyExists(key)) return texts.getText(key);
  return kind == "currency"          ? texts.getText("store_display_name_coins")
         : kind == "unlimited_lives" ? texts.getText(kind)
                                     : "";
}

}  // namespace match
