#include "features/promotions/Promotion.h"

#include <limits>

#include "gs/core/DataUtils.h"
#include "runtime/core/Log.h"
#include "runtime/core/Numbers.h"

namespace match::promotions {
namespace {

constexpr int LETTERS = 16;

}  // namespace

Promotion::Promotion(Reports reports, rt::Ref<gs::SystemServices> system, std::string trigger, std::string id,
                     const rt::Value& record, rt::Ref<Popup> popup, std::shared_ptr<rt::Value> clickAnalytics)
    : trigger(std::move(trigger)),
      id(std::move(id)),
      popup(std::move(popup)),
      _reports(std::move(reports)),
      _system(std::move(system)),
      _record(gs::DataUtils::cloneData(record)),
      _clickAnalytics(std::move(clickAnalytics)),
      _link(_record["data"]["link"].text()) {
  if (!_record["data"].isObject()) _record.set("data", rt::Value::object());
}

void Promotion::seeWhenShown() {
  if (!popup->hasDisplayObject()) return;
  popup->displayObject()->once("addedToStage", *this, [this](rt::Event&) {
    renewClickId();
    seen();
  });
}

void Promotion::renewClickId() {
  const std::string clickId = rt::join(_system->epochMilliseconds(), '-', _system->randomString(LETTERS));
  *_clickAnalytics = rt::Value::object({{"click_id", clickId}});
  rt::Value data = _record["data"];
  const std::string& link = data["link"].text();
  if (!link.empty())
    data.set("link", rt::join(link, link.find('?') == std::string::npos ? '?' : '&', "click_id=", clickId));
}

void Promotion::seen() {
  _reports.seen(trigger, id, *_clickAnalytics);
}

void Promotion::clicked(const std::string& button) {
  if (isOfMore() && !PopupEvent::isClosing(button)) {
    const rt::Value clickId = (*_clickAnalytics)["click_id"], own = data()[button]["analytics"];
    *_clickAnalytics = own.isObject() ? own.clone() : rt::Value::object();
    _clickAnalytics->set("click_id", clickId);
  }
  rt::Value analytics = _clickAnalytics->clone();
  analytics.set("button_id", type() == "map_badge" ? "open_popup" : button);
  tell(CLICKED, analytics);
}

void Promotion::tell(std::string_view event, const rt::Value& analytics) const {
  _reports.tell(event, trigger, id, analytics);
}

std::string Promotion::completionId() const {
  if (type() == "sale") return "comp_sale";
  if (type() != "deep_link" || data()["type"] != "web_url") return {};
  return !_link.empty() && data()["deeplink"] == _link ? "comp_reeng" : "comp_install";
}

void Promotion::complete() {
  rt::Value analytics = _clickAnalytics->clone();
  if (const std::string completion = completionId(); !completion.empty())
    analytics.set("comp_id", completion);
  _reports.completed(trigger, id, analytics, _record["actionIds"]);
}

double Promotion::expireAt() const {
  return _record["ts"].isNone() ? std::numeric_limits<double>::quiet_NaN() : rt::toNumber(_record["ts"]);
}

double Promotion::timeLeft() const {
  return rt::rounded((expireAt() - _system->epochMilliseconds()) / 1000);
}

}  // namespace match::promotions
