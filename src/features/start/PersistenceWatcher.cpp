#include "features/start/PersistenceWatcher.h"

#include "app/device/PlatformUtil.h"
#include "config/TextManager.h"
#include "features/Singleton.h"
#include "features/update/UpdateGameManager.h"
#include "gs/core/GSEvent.h"
#include "runtime/core/Class.h"
#include "ui/popup/DynamicPopUp.h"

namespace match {
namespace {

constexpr std::string_view LOW_STORAGE_POPUP = "lowStoragePopup";

// Phones have a dialog of their own for what concerns the phone; then there is no popup.
rt::Ref<BaseGamePopup> tell(std::string_view title, const std::string& body,
                            const std::vector<std::string>& buttons, OrvoMobile::Answer answer = {}) {
  const TextManager texts;
  std::vector<std::string> labels;
  for (const std::string& key : buttons) labels.push_back(texts.getText(key));
  if (PlatformUtil::isPhone()) {
    OrvoMobile::showNativePopup(texts.getText(title), texts.getText(body), labels, std::move(answer));
    return nullptr;
  }
  const auto popup = rt::make<DynamicPopUp>(DynamicPopUp::Message{
      .title = texts.getText(title), .body = texts.getText(body), .buttons = {{labels.back()}}});
  popup->displayPopUp();
  return popup;
}

}  // namespace

const rt::Class& PersistenceWatcher::type() {
  static const rt::Class& type = rt::Class::define<PersistenceWatcher>(
                                     "com.vessoria.match.controller.PersistenceWatcher", rt::Object::type())
                                     .operation("popupFlowShow", [](const rt::Value::List& arguments) {
                                       return rt::Value(!arguments.empty() && popupFlowShow(arguments[0]));
                                     });
  return type;
}
RT_CLASS(PersistenceWatcher)

PersistenceWatcher::PersistenceWatcher(gs::Client& client) {
  // A store that can't write any more is out of room as far as the player is concerned.
  for (const auto event : {gs::GSEvent::STORAGE_LOW, gs::GSEvent::STORAGE_FAILURE})
    client.on<&PersistenceWatcher::onLowStorage>(event, *this);
  for (const auto event : {gs::GSEvent::STORAGE_AVAILABLE, gs::GSEvent::STORE_REACTIVATED})
    client.on<&PersistenceWatcher::onStorageAvailable>(event, *this);
  client.on<&PersistenceWatcher::onTakenOver>(gs::GSEvent::STORE_TAKEN_OVER, *this);
}

// Whoever wants to play here gets the page anew, with all that the other window has saved.
void PersistenceWatcher::onTakenOver() {
  if (_takenOver) return;
  const TextManager texts;
  const auto popup = rt::make<DynamicPopUp>(
      DynamicPopUp::Message{.title = texts.getText("newer_window_title"),
                            .body = texts.getText("newer_window_body"),
                            .buttons = {{.text = texts.getText("newer_window_button"),
                                         .onTrigger = [] { UpdateGameManager::openUpdatePage(); }}}});
  _takenOver = popup.get();
  popup->displayPopUp();
}

void PersistenceWatcher::onStorageAvailable() {
  _lowStorage = false;
  if (_warning) _warning->closePopUp();
  // A server comes and goes: each time is news, and its end only to those who have heard of it.
  if (TextManager::isWeb && !std::exchange(_eventHandled, false)) return;
  showStorageAvailablePopup();
}

bool PersistenceWatcher::popupFlowShow(const rt::Value& popupData) {
  PersistenceWatcher* watcher = Singleton::instance().persistenceWatcher();
  if (popupData["params"]["type"].text() != LOW_STORAGE_POPUP || !watcher) return false;
  if (!watcher->_lowStorage || watcher->_eventHandled) return false;
  watcher->showLowStoragePopup();
  return true;
}

void PersistenceWatcher::showLowStoragePopup() {
  if (std::exchange(_eventHandled, true)) return;
  if (PlatformUtil::isiOS() && !PlatformUtil::isiOS8()) {
    tell("low_memory_title", "low_memory_ios", {"ok"});
    return;
  }
  _warning = tell("low_memory_title", "low_memory_other", {"settings", "ok"}, [](const rt::Value& button) {
    if (button.integer() == 0) OrvoMobile::launchSettingsApp();
  });
}

void PersistenceWatcher::showStorageAvailablePopup() {
  tell("dynamic_title_success", "low_memory_resolved", {"play"});
}

}  // namespace match
