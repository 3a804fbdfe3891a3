#pragma once

#include <deque>
#include <functional>
#include <string>
#include <string_view>

#include "runtime/core/Object.h"
#include "runtime/system/System.h"

namespace match {

// Remembers what the player has last seen and pressed, so that a report of an error tells what led to it. The
// newest report lies in a file.
class CrashUploader final : public rt::Object {
 public:
  static constexpr size_t CRASH_UPLOADER_HISTORY_LENGTH = 5;
  static constexpr std::string_view FILE_NAME = "crash.log";
  // The newest first.
  using History = std::deque<std::string>;

  explicit CrashUploader(rt::System& system) : _system(system) {}

  void pushScreenId(const std::string& screenId);
  void pushPopupStringId(const std::string& popupId);
  void pushClickId(const std::string& popupId, const std::string& clickId, const std::string& sku = {});

  // The platform's own reports carry these too, where it makes any.
  std::function<void(std::string_view key, const std::string& value)> setCustomKey;

  // `stack` is that of an rt::Failure.
  void uploadErrorException(std::string stack);
  void uploadErrorCustomText(const std::string& text);

 private:
  void push(History& history, std::string entry);
  void tell(std::string_view key, const std::string& value) const;

  rt::System& _system;
  History _screens, _popups, _clicks;
};

}  // namespace match
