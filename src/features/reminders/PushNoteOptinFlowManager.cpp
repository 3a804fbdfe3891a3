#include "features/reminders/PushNoteOptinFlowManager.h"

#include <algorithm>

#include "app/MathUtil.h"
#include "app/NotificationType.h"
#include "app/device/OrvoMobile.h"
#include "config/GameConfig.h"
#include "config/ModelManager.h"
#include "config/TimeFormat.h"
#include "features/Singleton.h"
#include "features/map/popups/PopupFlowManagerV2.h"
#include "features/profile/User.h"
#include "features/reminders/LocalNotificationsManager.h"

namespace match {
namespace {

constexpr const char* OPT_IN_PROMPT_KEYS[] = {"opt_in_prompt_1", "opt_in_prompt_2", "opt_in_prompt_3",
                                              "opt_in_prompt_4"};
enum Text { NONE = -1, LIVES, EVENTS, LEVELS, FRIENDS };

}  // namespace

const rt::Class& PushNoteOptinFlowManager::type() {
  static const rt::Class& type =
      rt::Class::define<PushNoteOptinFlowManager>(std::string(KEY), rt::Object::type())
          .operation(PopupFlowManagerV2::FLOW_SHOW, [](const rt::Value::List&) { return popupFlowShow(); });
  return type;
}
RT_CLASS(PushNoteOptinFlowManager)

std::span<const Field<PushNoteOptinFlowManager>> PushNoteOptinFlowManager::fields() {
  using Me = PushNoteOptinFlowManager;
  static constexpr Field<Me> all[] = {field<&Me::_oolAppearanceCount>("oolAppearanceCount"),
                                      field<&Me::_connectedToFacebook>("connectedToFacebook"),
                                      field<&Me::_eventExpired>("eventExpired"),
                                      field<&Me::_lastLevelCompleted>("lastLevelCompleted"),
                                      field<&Me::_lastLevelShown>("lastLevelShown"),
                                      field<&Me::_lastPromptShown>("lastPromptShown"),
                                      field<&Me::_lastTimeShown>("lastTimeShown"),
                                      field<&Me::_declineCount>("declineCount"),
                                      field<&Me::_levelsShownList>("levelsShownList")};
  return all;
}

void PushNoteOptinFlowManager::onCreated() {
  _services.questions.countOutOfLives.answer(*this,
                                             [this] { setOolAppearanceCount(_oolAppearanceCount + 1); });
  _services.bus.on(NotificationType::APP_VERSION_CHANGED, *this, [this](rt::Event&) { setDeclineCount(0); });
}

bool PushNoteOptinFlowManager::popupFlowShow() {
  Singleton& singleton = Singleton::instance();
  // Who agrees to nothing isn't asked for this either.
  if (!singleton.build().CONSENT_ENABLED) return false;
  return singleton.pushNoteOptinFlowManager()->showPopup();
}

// Who has answered the device can change that only in its settings.
bool PushNoteOptinFlowManager::mayAsk() const {
  using Status = NotificationsPermissionStatus;
  if (!GameConfig::PUSH_NOTE_OPTIN_ENABLED || _declineCount >= DECLINE_THRESHOLD) return false;
  if (!LocalNotificationsManager::maySendTo(_services.user)) return false;
  // They have turned them off in the settings.
  if (_services.questions.areNotificationsDisabled()) return false;
  if (!OrvoMobile::deviceInfo()["deviceToken"].text().empty()) return false;
  const int status = OrvoMobile::notificationsPermissionStatus();
  return status == Status::NOT_DETERMINED || status == Status::DENIED;
}

bool PushNoteOptinFlowManager::showPopup() {
  const int text = mayAsk() ? dueText() : NONE;
  if (text != NONE) {
    _isShown = true;
    _lastPromptShown = OPT_IN_PROMPT_KEYS[text];
    _lastTimeShown = TimeFormat::timestamp(_services.clock);
    _services.ask(_lastPromptShown);
  }
  store();
  return text != NONE;
}

int PushNoteOptinFlowManager::dueText() {
  _lastLevelCompleted = _services.user.currentLevelId();
  const int threshold =
      ModelManager::instance().data(ModelManager::PUSH_NOTE_OPTIN_FLOW_CONFIG)["oolThreshold"].integer();
  if (_oolAppearanceCount >= threshold) {
    _oolAppearanceCount = 0;
    return LIVES;
  }
  if (_isShown) return NONE;
  if (std::exchange(_connectedToFacebook, false)) return FRIENDS;
  if (_services.user.isCurrentLevelLastLevel()) return LEVELS;
  if (std::exchange(_eventExpired, false)) return EVENTS;
  return dueTextByLevelOrTime();
}

int PushNoteOptinFlowManager::dueTextByLevelOrTime() {
  const rt::Value& config = ModelManager::instance().data(ModelManager::PUSH_NOTE_OPTIN_FLOW_CONFIG);
  const int level = _lastLevelCompleted;
  const rt::Value::List& levels = config["levelArray"].items();
  for (const rt::Value& entry : levels) {
    const int threshold = entry.integer();
    std::vector<int>& shown = _levelsShownList;
    if (level < threshold || std::find(shown.begin(), shown.end(), threshold) != shown.end()) continue;
    shown.push_back(threshold);
    _lastLevelShown = level;
    return randomText();
  }
  if (!levels.empty() && level > levels.back().integer() &&
      level - _lastLevelShown >= config["levelInterval"].integer()) {
    _lastLevelShown = level;
    return randomText();
  }
  const double passed = TimeFormat::timestamp(_services.clock) - _lastTimeShown;
  return passed >= config["timeInterval"].integer() ? randomText() : NONE;
}

// Never the same one twice running.
int PushNoteOptinFlowManager::randomText() const {
  std::vector<int> texts = {EVENTS, LEVELS};
  if (_services.user.unlockedLevelId() >= LEVEL_TEXT_THRESHOLD) texts.push_back(FRIENDS);
  std::erase_if(texts, [this](int text) { return OPT_IN_PROMPT_KEYS[text] == _lastPromptShown; });
  return MathUtil::randomSelect(texts, false);
}

}  // namespace match
