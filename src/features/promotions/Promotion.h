#pragma once

#include <functional>
#include <memory>

#include "features/promotions/Popup.h"
#include "gs/system/SystemServices.h"

namespace match::promotions {

// One promotion, ready to be shown: its record, its popup, and what the analysts hear of its clicks.
class Promotion : public rt::Object {
 public:
  // Whom it tells what has become of it.
  struct Reports {
    std::function<void(const std::string& trigger, const std::string& id, const rt::Value& analytics)> seen;
    std::function<void(const std::string& trigger, const std::string& id, const rt::Value& analytics,
                       const rt::Value& actionIds)>
        completed;
    std::function<void(std::string_view event, const std::string& trigger, const std::string& id,
                       const rt::Value& analytics)>
        tell;
  };
  static constexpr std::string_view CLICKED = "CRM_PROMO_CLICKED";

  // Promotions that are shown one after the other share what is told of their clicks.
  Promotion(Reports reports, rt::Ref<gs::SystemServices> system, std::string trigger, std::string id,
            const rt::Value& record, rt::Ref<Popup> popup, std::shared_ptr<rt::Value> clickAnalytics);

  // Of this view: links and clicks bear its number.
  void renewClickId();
  void seen();
  void clicked(const std::string& button);
  void complete();
  void tell(std::string_view event, const rt::Value& analytics) const;
  // Once, when it's first seen.
  void seeWhenShown();

  double expireAt() const;
  double timeLeft() const;
  bool isOfMore() const { return type().starts_with("more_"); }
  int completes() const { return _record["completes"].integer(); }
  const std::string& type() const { return _record["type"].text(); }
  rt::Value data() const { return _record["data"]; }

  const std::string trigger, id;
  const rt::Ref<Popup> popup;

 private:
  // What a completion counts as.
  std::string completionId() const;

  const Reports _reports;
  rt::Ref<gs::SystemServices> _system;
  rt::Value _record;
  std::shared_ptr<rt::Value> _clickAnalytics;
  // Before a click's number was added.
  std::string _link;
};

}  // namespace match::promotions
