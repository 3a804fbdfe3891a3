#include "features/map/popups/PopupFlowManagerV2.h"

#include <algorithm>
#include <stdexcept>

#include "app/NotificationType.h"
#include "config/ModelManager.h"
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
  for (const auto& [key, popup] : config["popups"].members()) {
    rt::Value entry = popup.clone();
    entry.set("key", key);
    entry.set("fromConfig", true);
    for (const auto& [flag, value] : entry["flags"].members()) setFlag(flag, value);
    _popupList.push_back({key, entry["priority"].number(), entry, nullptr, {}});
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

void PopupFlowManagerV2::enqueue(const Entry& entry) {
  const auto isSame = [&](const Entry& other) { return other.key == entry.key; };
  if (std::none_of(_queue.begin(), _queue.end(), isSame)) _queue.push_back(entry);
}

void PopupFlowManagerV2::popupFlow(bool resetPopupCount) {
  // A popup that is asked may bring others.
  if (_isWalking || getFlag(SHOWING_POPUP)) return;
  if (resetPopupCount) _showCount = 0;
  for (const std::vector<Entry>* entries : {&_popupList, &_addedPopups}) {
    for (const Entry& entry : *entries) enqueue(entry);
  }
  _addedPopups.clear();
  std::stable_sort(_queue.begin(), _queue.end(),
                   [](const Entry& a, const Entry& b) { return a.priority < b.priority; });
  _isWalking = true;
  bool isShown = false;
  while (!isShown && !_queue.empty()) {
    const Entry next = std::move(_queue.front());
    _queue.erase(_queue.begin());
    rt::Failure::guard("a popup of the map", [&] { isShown = show(next); });
  }
  _isWalking = false;
}

// Whether it has taken the screen.
bool PopupFlowManagerV2::show(const Entry& entry) {
  if (_showCount >= _maxPopups && !entry.config["mustShow"].boolean()) return false;
  if (entry.popup) {
    entry.popup->displayPopUp(entry.actionCallback);
    return true;
  }
  const rt::Class* hook = rt::Class::find(entry.config["class_name"].text());
  if (!hook || !isEligible(entry.config) || !hook->run(FLOW_SHOW, {entry.config}).boolean()) return false;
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
  if (!allows("ignoreAnimations") && (getFlag(ANIMATING_UNLOCK) || _questions.isCollectionAnimating() ||
                                      _questions.areGrulokStarsAnimating()))
    return false;
  if (!allows("ignoreTutorials") && _questions.isTutorialRunning()) return false;
  if (!allows("ignoreFTUE") && !_user.ftue_completed()) return false;
  if (_user.unlockedLevelIdPure() < entry["minLevel"].integer()) return false;
  if (!allows("showInEpicFiesta") && _questions.inEpicFiestaMap()) return false;
  return !LevelDef::inGrulok();
}

void PopupFlowManagerV2::onMapReady() {
  _bus.on<&PopupFlowManagerV2::onCRMPopupClosed>(Type::CLOSE_CRM_POPUP, *this);
  _screenState = MAP;
  popupFlow(true);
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
