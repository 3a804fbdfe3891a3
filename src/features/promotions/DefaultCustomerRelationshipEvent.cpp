#include "features/promotions/DefaultCustomerRelationshipEvent.h"

#include <algorithm>

#include "app/Logging.h"

namespace match::promotions {
namespace {

using CrmEvent = DefaultCustomerRelationshipEvent;

constexpr const char *SUCCESS = "success", *USED = "err_used", *INVALID = "err_invalid",
                     *NO_ANSWER = "err_connection";

rt::Value outcome(const char* id, const rt::Value& answer) {
  const auto given = [&answer](const char* key) {
    return answer[key].isNone() ? rt::Value(nullptr) : answer[key];
  };
  return rt::Value::object({{"type", "promo_code"},
                            {"id", id},
                            {"code", given("code")},
                            {"group", given("group")},
                            {"items", given("items")}});
}

bool isValid(const rt::Value& items) {
  const auto& all = items.items();
  return items.isList() && std::all_of(all.begin(), all.end(), [](const rt::Value& item) {
           return item["amount"].isNumber() && item["amount"].number() == item["amount"].integer() &&
                  item.has("subtype");
         });
}

}  // namespace

void CrmEvent::onCreated() {
  _promotion->seeWhenShown();
  Popup& popup = *_promotion->popup;
  if (!popup.hasDisplayObject()) return;
  popup.on<&CrmEvent::onClick>(PopupEvent::BUTTON_CLICK, *this);
  popup.on<&CrmEvent::onClick>(PopupEvent::TRANSITION_BUTTON_CLICK, *this);
}

void CrmEvent::seen() {
  _promotion->renewClickId();
  _promotion->seen();
}

void CrmEvent::onClick(rt::Event& event) {
  const std::string button = event.data()["id"].text();
  if (type() == "deep_link" && takesCode() && !PopupEvent::isClosing(button)) {
    redeem();
  } else {
    Popup& popup = *_promotion->popup;
    popup.off<&CrmEvent::onClick>(PopupEvent::BUTTON_CLICK, *this);
    popup.off<&CrmEvent::onClick>(PopupEvent::TRANSITION_BUTTON_CLICK, *this);
    if (takesCode()) handOn();
  }
  _promotion->clicked(button);
}

// ---- Codes

void CrmEvent::tellRedeeming(std::string_view event, rt::Value analytics) const {
  analytics.set("level_cd", 1);
  analytics.set("item_id", "redeem");
  analytics.set("item_type", "redeem:code");
  _promotion->tell(event, analytics);
}

void CrmEvent::redeem() {
  tellRedeeming("APP_ITEMLOAD_START", rt::Value::object());
  Popup& popup = *_promotion->popup;
  popup.removeAsset("ok");
  popup.swapAsset("loading");
  const rt::Value code = popup.getText("code");
  if (!code) {
    popup.swapAsset("err_action_btn");
    return show(INVALID);
  }
  // It may be used up by then, so the answer counts even if the popup has been closed meanwhile.
  _operations->asyncOp("promocode.redeem", rt::Value::object({{"code", code}, {"type", data()["type"]}}),
                       [self = rt::Ref<CrmEvent>(this)](const rt::Value& answer) { self->onAnswer(answer); });
}

void CrmEvent::onAnswer(const rt::Value& answer) {
  const rt::Value& result = answer["r"];
  const bool isAnswered = !answer["_error"], hasItems = isValid(result["items"]);
  if (isAnswered && !hasItems) Logging::logger().error("Error while validating promo code items");
  std::string state = !isAnswered ? NO_ANSWER : hasItems ? result["success_state"].text() : INVALID;
  const bool isRedeemed = state == SUCCESS;
  const rt::Value code = outcome(isRedeemed ? "ok" : "cancel", result);
  if (isAnswered) data().set("promo_code_args", code);
  if (isRedeemed) dispatchEventWith(CODE_REDEEMED, false, code);
  if (code["isUsed"]) state = USED;
  if (state != SUCCESS) _promotion->popup->swapAsset("err_action_btn");
  tellRedeeming("APP_ITEMLOAD_END", rt::Value::object({{"response", state == SUCCESS ? "y" : "n"}}));
  show(state);
}

void CrmEvent::show(std::string_view state) {
  _promotion->popup->removeAsset("message");
  _promotion->popup->swapAsset(state);
}

void CrmEvent::handOn() {
  const rt::Value known = data()["promo_code_args"], result = known ? known : outcome("cancel", {});
  data().set("items", result["items"]);
  _promotion->popup->dispatchEventWith(PopupEvent::BUTTON_CLICK, false, result);
}

}  // namespace match::promotions
