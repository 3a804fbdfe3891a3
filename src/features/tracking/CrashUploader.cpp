#include "features/tracking/CrashUploader.h"

#include <algorithm>

#include "config/GameConfig.h"
#include "features/profile/User.h"
#include "runtime/core/Log.h"
#include "runtime/system/Device.h"

namespace match {
namespace {

std::string level() {
  const User* user = User::current();
  return rt::join(", lvl: ", user ? user->currentLevelId() : 0);
}

std::string listed(std::string_view title, const CrashUploader::History& history) {
  std::string lines;
  for (const std::string& entry : history) lines += rt::join(title, entry, '\n');
  return lines;
}

}  // namespace

void CrashUploader::pushScreenId(const std::string& screenId) {
  tell("screenID", screenId);
  push(_screens, screenId + level());
}

void CrashUploader::pushPopupStringId(const std::string& popupId) {
  tell("lastPopup", popupId);
  push(_popups, popupId + level());
}

void CrashUploader::pushClickId(const std::string& popupId, const std::string& clickId,
                                const std::string& sku) {
  const std::string click = rt::join("popup: ", popupId, ", click_cd: ", clickId, level(),
                                     sku.empty() ? std::string() : ", sku: " + sku);
  push(_clicks, click);
  tell("lastClick", click);
}

void CrashUploader::push(History& history, std::string entry) {
  history.push_front(std::move(entry));
  if (history.size() > CRASH_UPLOADER_HISTORY_LENGTH) history.pop_back();
}

void CrashUploader::tell(std::string_view key, const std::string& value) const {
  if (setCustomKey) setCustomKey(key, value);
}

void CrashUploader::uploadErrorException(std::string stack) {
  std::replace(stack.begin(), stack.end(), '\t', ' ');
  uploadErrorCustomText(stack);
}

void CrashUploader::uploadErrorCustomText(const std::string& text) {
  const rt::Device& device = _system.device;
  _system.data.writeLater(FILE_NAME,
                          rt::join("Version: ", GameConfig::VERSION, "\nOS: ", device.system(),
                                   "\nManufacturer: ", device.maker(), "\nModel: ", device.model(), '\n',
                                   listed("Screen: ", _screens), listed("Popup: ", _popups),
                                   listed("Click: ", _clicks), text, '\n'),
                          *this);
}

}  // namespace match
