#include "features/map/popups/ConfigPopupManager.h"

#include "app/SimpleRequirement.h"
#include "config/ConfigDefs.h"
#include "config/GameConfig.h"
#include "config/ModelManager.h"
#include "config/TimeFormat.h"
#include "features/Singleton.h"
#include "features/map/popups/PopupFlowManagerV2.h"
#include "features/profile/User.h"

namespace match {

using Flow = PopupFlowManagerV2;

const rt::Class& ConfigPopupManager::type() {
  static const rt::Class& type = rt::Class::define<ConfigPopupManager>(
                                     "com.vessoria.match.ui.popup.ConfigPopupManager", rt::Object::type())
                                     .operation(Flow::FLOW_SHOW, [](const rt::Value::List& arguments) {
                                       return !arguments.empty() && popupFlowShow(arguments[0]);
                                     });
  return type;
}
RT_CLASS(ConfigPopupManager)

bool ConfigPopupManager::mayShow(Name name, const PopupDef& popup) const {
  if (popup.start_condition.size() == 0) return false;
  SimpleRequirement requirement;
  fillRecord(requirement, popup.start_condition);
  if (!RequirementChecker::canStart(requirement)) return false;
  if (popup.one_time_show == 1 && _singleton.user()->user_stats.popups_shown[name]) return false;
  return popup.need_internet != 1 || _singleton.networkAvailable();
}

// The same popup is shown again each time.
BaseGamePopup* ConfigPopupManager::popupOf(const std::string& className) {
  rt::Ref<BaseGamePopup>& popup = _popups[className];
  if (!popup) {
    const rt::Class* known = rt::Class::find("com.vessoria.match.ui.popup." + className);
    if (known) popup = dynamic_cast<BaseGamePopup*>(known->create().get());
  }
  return popup.get();
}

bool ConfigPopupManager::isAskedBySystem(Name name) const {
  return name == RATE_POPUP && GameConfig::INGAME_RATING_SYSTEM && GameConfig::REQUIRED_IOS_RATINGS;
}

bool ConfigPopupManager::showPopup(Name name, BaseGamePopup::Callback callback,
                                   BaseGamePopup::TweenMotion tweenMotion, BaseGamePopup::Overlay overlay,
                                   bool pause) {
  const rt::Value& entries = ModelManager::instance().data(ModelManager::POPUPS_DICTIONARY)[name];
  for (const auto& [place, entry] : entries.members()) {
    const auto* definition = entry.instance<PopupDef>();
    BaseGamePopup* popup =
        definition && mayShow(name, *definition) ? popupOf(definition->class_name) : nullptr;
    if (!popup) continue;
    // Nobody can say yet what they think of it.
    if (isAskedBySystem(name) && GameConfig::FIRST_LAUNCH) return true;
    if (isAskedBySystem(name))
      _singleton.questions().showSystemRating();
    else
      popup->withPriority().displayPopUp(std::move(callback), std::move(tweenMotion), std::move(overlay),
                                         pause);
    if (definition->one_time_show != 1) return true;
    User& user = *_singleton.user();
    user.user_stats.popups_shown.set(name, TimeFormat::timestamp(_singleton.engine().clock));
    user.syncStats();
    return true;
  }
  return false;
}

bool ConfigPopupManager::popupFlowShow(const rt::Value& popupData) {
  Singleton& singleton = Singleton::instance();
  Flow& flow = *singleton.popupFlowManager();
  const std::string& type = popupData["params"]["type"].text();
  const bool mayRate = type == "rateApp" && singleton.user()->isAdult() && singleton.build().RATINGS_ENABLE;
  const bool mayHaunt = type == "halloweenPopup" && GameConfig::HALLOWEEN_MODE;
  const Flow::Name flag = mayRate ? "RateOurAppShown" : "HalloweenPopupShown";
  if ((!mayRate && !mayHaunt) || flow.getFlag(flag)) return false;
  if (!singleton.configPopupManager()->showPopup(mayRate ? RATE_POPUP : HALLOWEEN_POPUP)) return false;
  flow.setFlag(flag, true);
  return true;
}

}  // namespace match
