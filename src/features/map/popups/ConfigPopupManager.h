#pragma once

#include <map>
#include <string>
#include <string_view>

#include "ui/popup/BaseGamePopup.h"

namespace match {

struct PopupDef;
class Singleton;

// Opens popups by the names that "popupsConfig" has for them. Each name has a list of entries, and the first
// one that may come now says which class it is.
class ConfigPopupManager : public rt::Object {
 public:
  using Name = std::string_view;
  static constexpr Name LIKE_POPUP = "like_app", RATE_POPUP = "rate_app", OFFER_POPUP = "offer_unlimited",
                        HALLOWEEN_POPUP = "halloween_popup_2020";

  explicit ConfigPopupManager(Singleton& singleton) : _singleton(singleton) {}
  static const rt::Class& type();
  const rt::Class& classInfo() const override { return type(); }

  // False when no entry may come now. The rest is for the popup's `displayPopUp`.
  bool showPopup(Name name, BaseGamePopup::Callback callback = {},
                 BaseGamePopup::TweenMotion tweenMotion = {}, BaseGamePopup::Overlay overlay = {},
                 bool pause = true);
  // "rateApp" and "halloweenPopup" come by themselves, once in each run.
  static bool popupFlowShow(const rt::Value& popupData);

 private:
  bool mayShow(Name name, const PopupDef& popup) const;
  BaseGamePopup* popupOf(const std::string& className);
  bool isAskedBySystem(Name name) const;

  Singleton& _singleton;
  std::map<std::string, rt::Ref<BaseGamePopup>, std::less<>> _popups;
};

}  // namespace match
