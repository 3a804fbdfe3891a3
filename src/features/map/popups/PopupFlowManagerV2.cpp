#include "features/map/popups/PopupFlowManagerV2.h"

#include <algorithm>
#include <stdexcept>

#include "app/NotificationType.h"
#include "config/ModelManager.h"
#include "features/harness/IntegrationTestManager.h"
#include "features/profile/User.h"
#include "gs/system/PlatformUtils.h"
#include "model/level/LevelDef.h"
#include "runtime/core/Failure.h"

namespace match {
namespace {

using Type = NotificationType;

bool contains(const rt::Value& list, std::string_view name) {
  const auto& items = list.items();
  return std::any_of(items.begin(), items.end(), [&](const rt::Value& item) { return item.text() == name; });
}

}  // namespace

PopupFlowManagerV2::PopupFlowManagerV2(rt::EventDispatcher& bus, GameQuestions& questions, const User& user)
    : _bus(bus), _questions(questions), _user(user) {
  questions.setPopupFlowState.answer(*this, [this](Name state) { setScreenState(state); });
  questions.raisePopupFlowFlag.answer(*this, [this](Name flag) { setFlag(flag, true); });
  questions.lowerPopupFlowFlag.answer(*this, [this](Name flag) { setFlag(flag, false); });
  questions.clearShownPopup.answer(*this, [this] { setFlag(SHOWING_POPUP, false); });
}

void PopupFlowManagerV2::init() {
  const rt::Value& config = ModelManager::instance().data(ModelManager::POPUPFLOW_CONFIG);
  if (!config.isObject()) throw std::runtime_error("popupFlowConfig not found!");
  _maxPopups = config["maxPopups"].integer();
  _popupList = PopupQueue::read(config["popups"]);
  for (Entry& entry : _popupList) {
    entry.config.set("fromConfig", true);
    for (const auto& [flag, value] : entry.config["flags"].members()) setFlag(flag, value);
  }
  _bus.on<&PopupFlowManagerV2::onMapReady>(Type::MAP_READY_TWO, *this);
  for (const Type::Name closed : {Type::CLOSE_POPUP, Type::PERK_BADGE_HIDDEN, Type::SHOW_MAIN_MAP})
    _bus.on<&PopupFlowManagerV2::onPopupClosed>(closed, *this);
  _bus.on<&PopupFlowManagerV2::onCRMPopupClosed>(Type::CLOSE_CRM_POPUP, *this);
  // There may be a new version to tell of.
  _bus.on(Type::GS_CONFIG_CHANGE, *this, [this](rt::Event&) { setFlag("UpdateGameManagerShown", false); });
}

rt::Value PopupFlowManagerV2::getFlag(Name key) const {
  const auto found = _flags.find(key);
  return found == _flags.end() ? rt::Value() : found->second;
}

void PopupFlowManagerV2::addPopup(rt::Ref<BaseGamePopup> popup, BaseGamePopup::Callback actionCallback,
                                  double priority) {
  if (!popup) return;
  const std::string key = popup->classInfo().name();
  _addedPopups.push_back({key, priority, {}, std::move(popup), std::move(actionCallback)});
  popupFlow();
}

void PopupFlowManagerV2::popupFlow(bool resetPopupCount) {
  if (_queue.isAsking() || getFlag(SHOWING_POPUP)) return;
  if (IntegrationTestManager::BLOCK_POPUP_FLOW_MANAGER) return;
  if (resetPopupCount) _showCount = 0;
  _queue.add(_popupList);
  _queue.add(std::exchange(_addedPopups, {}));
  _queue.showNext([this](const Entry& entry) { return show(entry); });
}

// Whether it has taken the screen.
bool PopupFlowManagerV2::show(const Entry& entry) {
  if (_showCount >= _maxPopups && !entry.config["mustShow"].boolean()) return false;
  if (entry.popup) {
    entry.popup->displayPopUp(entry.actionCallback);
    return true;
  }
  if (!isEligible(entry.config) || !PopupQueue::showByClass(entry.config)) return false;
  ++_showCount;
  setFlag(SHOWING_POPUP, true);
  return true;
}

bool PopupFlowManagerV2::isEligible(const rt::Value& entry) const {
  const auto allows = [&](const char* key) { return entry[key].boolean(); };
  if (!contains(entry["screenState"], _screenState)) return false;
  if (contains(entry["excludedPlaforms"], gs::PlatformUtils::getPlatform())) return false;
  if (!allows("immediateShow") && (!UiKit::instance().popups->isEmpty() || _questions.isPromotionOpen()))
    return false;
  if (getFlag(DOORS_SHUT)) return false;
  if (!allows("ignoreAnimations") && (getFlag(ANIMATING_UNLOCK) || _questions.isCollectionAnimating() ||
                                      _questions.areGrulokStarsAnimating()))
    return false;
  if (!allows("ignoreTutorials") && _questions.isTutorialRunning()) return false;
  if (!allows("ignoreFTUE") && !_user.ftue_completed()) return false;
  if (!allows("showInEpicFiesta") && _questions.inEpicFiestaMap()) return false;
  return !LevelDef::inGrulok();
}

void PopupFlowManagerV2::onMapReady() {
  _bus.on<&PopupFlowManagerV2::onCRMPopupClosed>(Type::CLOSE_CRM_POPUP, *this);
  _screenState = MAP;
  const bool isArrival = !getFlag(RENEWS_MAP);
  setFlag(RENEWS_MAP, false);
  popupFlow(isArrival);
}

void PopupFlowManagerV2::onPopupClosed() {
  if (_screenState != MAP) return;
  setFlag(SHOWING_POPUP, false);
  popupFlow();
}

// Only the first one after each arrival on the map.
void PopupFlowManagerV2::onCRMPopupClosed() {
  _bus.off<&PopupFlowManagerV2::onCRMPopupClosed>(Type::CLOSE_CRM_POPUP, *this);
  onPopupClosed();
}

}  // namespace match
