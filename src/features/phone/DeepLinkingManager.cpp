#include "features/phone/DeepLinkingManager.h"

#include "app/NotificationType.h"
#include "app/StringUtil.h"
#include "app/device/PlatformUtil.h"
#include "config/ExperimentManager.h"
#include "config/RemoteConfig.h"
#include "features/Singleton.h"
#include "features/map/popups/PopupFlowManagerV2.h"
#include "features/phone/DeltaInfoPopup.h"
#include "features/profile/User.h"
#include "features/store/popups/StorePopupAlt.h"
#include "runtime/core/Json.h"

namespace match {
namespace {

using Flow = PopupFlowManagerV2;

// Where in a link the word stands that decides.
constexpr size_t WORD = 5;
constexpr std::pair<std::string_view, DeepLinkingManager::Name> EFFECTS[] = {
    {"shop", DeepLinkingManager::DEEP_LINKING_SHOP},
    {"event", DeepLinkingManager::DEEP_LINKING_EVENT},
    {"deltaInfoDev", DeepLinkingManager::DEEP_LINKING_DEV_DELTA}};
constexpr Flow::Name SHOP_SHOWN = "dlShopShown", DELTA_SHOWN = "dlDeltaInfoDevShown";

}  // namespace

const rt::Class& DeepLinkingManager::type() {
  static const rt::Class& type =
      rt::Class::define<DeepLinkingManager>("com.vessoria.match.controller.DeepLinkingManager",
                                            rt::Object::type())
          .operation(Flow::FLOW_SHOW, [](const rt::Value::List&) { return popupFlowShow(); });
  return type;
}
RT_CLASS(DeepLinkingManager)

DeepLinkingManager::DeepLinkingManager() {
  _instance = this;
}

DeepLinkingManager::~DeepLinkingManager() {
  if (_instance == this) _instance = nullptr;
}

void DeepLinkingManager::setupListener() {
  OrvoMobile::addEventListener<&DeepLinkingManager::onOpenURL>(OrvoMobile::EVENT_OPEN_URL, *this);
  Singleton::instance().bus().on<&DeepLinkingManager::onMapReady>(NotificationType::MAP_READY_TWO, *this);
}

void DeepLinkingManager::onOpenURL(rt::Event& event) {
  const std::vector<std::string_view> words = StringUtil::split(event.data().text(), '/');
  for (const auto& [word, effect] : EFFECTS)
    if (words.size() > WORD && words[WORD] == word) _effect = effect;
}

// As if the player had tapped the button.
void DeepLinkingManager::onMapReady() {
  if (_effect != DEEP_LINKING_EVENT) return;
  clear();
  const rt::Value button = Singleton::instance().questions().socialPanelTab("event");
  if (auto* events = button.instance<rt::EventDispatcher>()) events->dispatchEventWith("triggered");
}

bool DeepLinkingManager::popupFlowShow() {
  const Singleton& singleton = Singleton::instance();
  Flow& flow = *singleton.popupFlowManager();
  if (!_instance || !PlatformUtil::isiOS()) return false;
  if (_instance->_effect == DEEP_LINKING_SHOP && !flow.getFlag(SHOP_SHOWN) && singleton.user()->isAdult()) {
    flow.setFlag(SHOP_SHOWN, true);
    StorePopupAlt::displayStorePopup();
    _instance->clear();
    return true;
  }
  return _instance->_effect == DEEP_LINKING_DEV_DELTA && !flow.getFlag(DELTA_SHOWN) && deltaInfoPopup();
}

bool DeepLinkingManager::deltaInfoPopup() {
  const rt::Value& deltas = RemoteConfig::page("deltaConfigs");
  if (!deltas.isObject()) return false;
  const std::string line = std::string(26, '-') + '\n';
  std::string text;
  if (const rt::Value experiments = ExperimentManager::instance().getServerExperiments())
    text = "----- Experiment Variation -----\n" + rt::writeJson(experiments) + '\n';
  text += line;
  for (const auto& [name, delta] : deltas.members())
    text += name + ":\n" + rt::writeJson(rt::Value::object({{"delta", delta}})) + '\n' + line;
  Singleton::instance().popupFlowManager()->setFlag(DELTA_SHOWN, true);
  DeltaInfoPopup::show(text);
  return true;
}

}  // namespace match
