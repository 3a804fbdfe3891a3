#pragma once

#include <functional>
#include <string>
#include <string_view>
#include <vector>

#include "ui/popup/BaseGamePopup.h"

namespace match {

// Popups that come by themselves, one at a time, the one with the lowest priority first. Most of them are
// rows of a config, each with the KEY of a LiveFeature or the name of a class with a static operation. Its
// "popupFlowShow" is given the row, shows its popup if that is due, and says whether it did.
class PopupQueue {
 public:
  static constexpr std::string_view FLOW_SHOW = "popupFlowShow";

  struct Entry {
    std::string key;
    double priority;
    // Either what the config says, or a popup that somebody has brought.
    rt::Value config;
    rt::Ref<BaseGamePopup> popup;
    BaseGamePopup::Callback actionCallback;
  };
  // Shows it, or says that it isn't due.
  using Show = std::function<bool(const Entry& entry)>;

  // A config's "popups", as entries with their keys.
  static std::vector<Entry> read(const rt::Value& popups);
  static bool showByClass(const rt::Value& config);

  // One of that key that waits already keeps its place.
  void add(const std::vector<Entry>& entries);
  // Asks one after the other until one is shown; those after it go on waiting. False when none was.
  bool showNext(const Show& show);
  // A popup that is asked may bring others: that isn't the time for the next one.
  bool isAsking() const { return _isAsking; }

 private:
  // The next one stands first.
  std::vector<Entry> _waiting;
  bool _isAsking = false;
};

}  // namespace match
