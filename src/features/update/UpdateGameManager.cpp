#include "features/update/UpdateGameManager.h"

#include <algorithm>

#include "app/GameCommand.h"
#include "app/NotificationType.h"
#include "app/StringUtil.h"
#include "app/device/PlatformUtil.h"
#include "config/GameConfig.h"
#include "config/RemoteConfig.h"
#include "features/Singleton.h"
#include "features/map/popups/PopupFlowManagerV2.h"
#include "features/update/UpdateGamePopUp.h"
#include "runtime/page/Page.h"
#include "runtime/system/Links.h"

namespace match {

const rt::Class& UpdateGameManager::type() {
  static const rt::Class& type =
      rt::Class::define<UpdateGameManager>("com.vessoria.match.controller.UpdateGameManager",
                                           rt::Object::type())
          .operation(PopupFlowManagerV2::FLOW_SHOW, [](const rt::Value::List&) { return popupFlowShow(); });
  return type;
}
RT_CLASS(UpdateGameManager)

UpdateGameManager::UpdateGameManager(rt::EventDispatcher& bus, GameQuestions& questions) : _bus(bus) {
  questions.isUpdateOffered.answer(*this, [this] { return _active; });
}

bool UpdateGameManager::popupFlowShow() {
  constexpr PopupFlowManagerV2::Name SHOWN = "UpdateGameManagerShown";
  Singleton& singleton = Singleton::instance();
  // While it is open, new configs wait for their turn.
  if (singleton.popupFlowManager()->getFlag(SHOWN) || singleton.updateGameManager()->active()) return false;
  singleton.popupFlowManager()->setFlag(SHOWN, true);
  return singleton.updateGameManager()->checkIfNeedToShowPopup();
}

bool UpdateGameManager::checkIfNeedToShowPopup() {
  const std::string_view platform = getPlatform();
  const rt::Value wanted = platform.empty() ? rt::Value() : RemoteConfig::page("versions")[platform];
  const bool isForced = versionSmallerThan(GameConfig::VERSION, wanted["required"].text());
  const bool isOld = isForced || versionSmallerThan(GameConfig::VERSION, wanted["optional"].text());
  // Without a page to go to, nobody would get past a forced one.
  _active = isOld && !updatePage().empty();
  if (!_active) return false;
  GameCommandDispatcher::instance().executeCommandFromString(NotificationType::DEACTIVATE_TUTORIAL);
  _bus.dispatchEventWith(NotificationType::CLOSE_POPUPS);
  const auto popup = rt::make<UpdateGamePopUp>(isForced);
  popup->closeCallback([self = rt::Weak<UpdateGameManager>(this)] {
    if (self) self->_active = false;
  });
  popup->displayPopUp();
  return true;
}

std::string_view UpdateGameManager::getPlatform() {
  if (PlatformUtil::isAndroid()) return PlatformUtil::ANDROID;
  if (PlatformUtil::isiOS()) return PlatformUtil::IOS;
  return Singleton::instance().build().MOBILE_BUILD ? "" : "web";
}

std::string UpdateGameManager::getUpdateUrl() {
  const bool isiOS = PlatformUtil::isiOS();
  return StringUtil::replace(isiOS ? GameConfig::STORE_PAGE_IOS : GameConfig::STORE_PAGE_ANDROID,
                             {isiOS ? GameConfig::ITUNES_APP_ID : GameConfig::APP_ID});
}

std::string UpdateGameManager::updatePage() {
  if (Singleton::instance().build().MOBILE_BUILD) return getUpdateUrl();
  return GameConfig::FB_APP_URL.empty() ? "" : GameConfig::FB_APP_URL + GameConfig::FB_APP_NS + "/";
}

// The store's own links open its app. In a browser the page around the game is loaded anew.
void UpdateGameManager::openUpdatePage() {
  const std::string page = updatePage();
  if (page.empty()) return;
  if (rt::Page::current)
    rt::Page::current->call("window.top.location.replace", {page});
  else
    UiKit::instance().engine.system.links.open(page, {"itms-apps"});
}

int UpdateGameManager::compareVersions(std::string_view one, std::string_view other) {
  const std::vector<std::string_view> ones = StringUtil::split(one, '.'),
                                      others = StringUtil::split(other, '.');
  for (size_t i = 0; i < std::max(ones.size(), others.size()); ++i) {
    const auto number = [i](const std::vector<std::string_view>& parts) {
      return i < parts.size() ? rt::leadingNumber(parts[i]) : std::optional<double>(0);
    };
    const std::optional<double> left = number(ones), right = number(others);
    if (left && right && *left != *right) return *left > *right ? 1 : -1;
  }
  return 0;
}

}  // namespace match
