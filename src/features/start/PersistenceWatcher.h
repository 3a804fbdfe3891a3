#pragma once

#include <string>
#include <vector>

#include "gs/Client.h"

namespace match {

class BaseGamePopup;

// Tells the player when the device has no room left for what they achieve: once, on the map. That there is
// room again they hear at once. In a browser it's the server that can't be reached, and told each time; there
// they also hear that the game goes on in a newer window.
class PersistenceWatcher : public rt::Object {
 public:
  static const rt::Class& type();
  const rt::Class& classInfo() const override { return type(); }

  explicit PersistenceWatcher(gs::Client& client);

  // The map asks whether something is to be shown; true when it was.
  static bool popupFlowShow(const rt::Value& popupData);
  void showLowStoragePopup();
  void showStorageAvailablePopup();
  bool isOutOfStorage() const { return _lowStorage; }

 private:
  void onLowStorage() { _lowStorage = true; }
  void onStorageAvailable();
  void onTakenOver();

  bool _lowStorage = false, _eventHandled = false;
  rt::Weak<BaseGamePopup> _warning;
  rt::Weak<rt::Object> _takenOver;
};

}  // namespace match
