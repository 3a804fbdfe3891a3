#include "features/promotions/GiftReceivedFromCRMPopup.h"

#include <algorithm>
#include <cmath>

#include "app/display/DisplayUtils.h"
#include "assets/Layouts.h"
#include "config/TextManager.h"
#include "config/TimeFormat.h"
#include "features/GameQuestions.h"
#include "features/Singleton.h"
#include "features/rewards/RewardsManager.h"
#include "model/types/BoosterType.h"
#include "ui/layout/LayoutUse.h"

namespace match {
namespace {

constexpr std::string_view UNLIMITED = "unlimited_lives", ENERGY = "global_energy",
                           FREE_ENERGY = "infinite_global_energy";

std::string pictureOf(const rt::Value& reward) {
  if (reward["powerup"]) return std::string(BoosterType::getStoreItemTextureName(reward["powerup"].text()));
  const std::string& type = reward["subtype"].text();
  if (type == "coins") return "generic_coin";
  if (type == UNLIMITED) return "generic_heart_unlimited";
  if (type == ENERGY) return "costume_charge_icon";
  if (type == FREE_ENERGY) return "costume_charge_icon_infinite";
  if (type.find("costume") == std::string::npos)
    return std::string(BoosterType::getStoreItemTextureName(type));
  const auto& draw = Singleton::instance().rewardManager()->drawCostume;
  return draw ? draw(type.substr(type.find('_') + 1)).picture : "";
}

std::string amountOf(const rt::Value& reward) {
  const TextManager texts;
  const std::string& type = reward["subtype"].text();
  const int amount = reward["amount"].integer();
  if (type == UNLIMITED) {
    const double hours = reward["amount"].number();
    return hours == amount ? rt::join(amount, texts.getText("hhs"))
                           : rt::join(std::lround(hours * 60), ' ', texts.getText("mins"));
  }
  if (BoosterType::boosterKind(type) != type && type != FREE_ENERGY) return rt::join('+', amount);
  if (amount >= TimeFormat::HOUR_IN_SECOND)
    return rt::join(amount / TimeFormat::HOUR_IN_SECOND, ' ', texts.getText("hhs"), ' ');
  return rt::join(amount / 60, ' ', texts.getText("mins"));
}

}  // namespace

const rt::Class& GiftReceivedFromCRMPopup::type() {
  using Me = GiftReceivedFromCRMPopup;
  static const rt::Class& type =
      rt::Class::define<Me>("com.vessoria.match.ui.popup.GiftReceivedFromCRMPopup", BaseGamePopup::type())
          .fields<&Me::_title, &Me::_greenBtn, &Me::_generic_exit>();
  return type;
}
RT_CLASS(GiftReceivedFromCRMPopup)
USES_LAYOUT(GiftReceivedFromCRMPopup, "CRMGiftRewardConfirmLayout", "greenText", "container_1", "container_2",
            "container_3", "container_4", "container_5", "container_6", "item", "text")

void GiftReceivedFromCRMPopup::join(rt::Object& ads, GameQuestions& questions) {
  questions.showAdReward.answer(ads, [](const rt::Value& reward) {
    rt::make<GiftReceivedFromCRMPopup>(reward)->displayPopUp();
    return true;
  });
}

void GiftReceivedFromCRMPopup::init(bool refresh) {
  buildLayout(Layouts::CRM_GIFT_RECEIVED_LAYOUT);
  for (rt::DisplayObject* button : {static_cast<rt::DisplayObject*>(_greenBtn.get()),
                                    static_cast<rt::DisplayObject*>(_generic_exit.get())})
    button->on("triggered", *this, [this](rt::Event&) { closePopUp(); });
  const TextManager texts;
  _title->setText(texts.getText("progression_event_rewards_title"));
  _greenBtn->find<rt::TextField>("greenText")->setText(texts.getText("levellimit_title"));

  const rt::Value rewards = _data.isList() ? _data : rt::Value::list({_data});
  const size_t count = std::min(rewards.size(), MAX_CONTAINERS);
  for (size_t i = 1; i <= MAX_CONTAINERS; ++i) {
    auto* group = _layoutSprite->find<rt::Container>(rt::join("container_", i));
    group->setVisible(i == count);
    for (size_t place = 0; i == count && place < count; ++place)
      fill(*dynamic_cast<rt::Container*>(group->childAt(static_cast<int>(place))), rewards[place]);
  }
  BaseGamePopup::init(refresh);
}

void GiftReceivedFromCRMPopup::fill(rt::Container& slot, const rt::Value& reward) const {
  auto* picture = slot.find<rt::Image>("item");
  const rt::Ref<rt::Texture> texture = _assetManager.getTexture(pictureOf(reward));
  picture->setVisible(static_cast<bool>(texture));
  if (texture) DisplayUtils::showInBox(picture->width(), *picture, texture);
  slot.find<rt::TextField>("text")->setText(amountOf(reward));
}

}  // namespace match
