#pragma once

#include "features/events/FeatureServices.h"

namespace match {

// Tells the analysts how a player gets on in one fiesta. It counts from the start of each run of the game.
class EpicFiestaTrackingManager final : public rt::Object {
 public:
  // `eventData` is what the event keeps: "levels", and "currentLevel" from 1 on.
  EpicFiestaTrackingManager(const FeatureServices& services, bool isNew, rt::Value eventData);

  void onEventLevelWin();
  // A level was lost or left, and the row begins anew.
  void onEventLevelLost();
  // After the last win.
  void onEventComplete();

 protected:
  void onCreated() override;

 private:
  void track(std::string_view event, const rt::Value& more = {}) const;
  void trackClick(const char* item) const;
  rt::Value level() const { return _eventData["levels"][size_t(_currentLevelsWon)]; }

  const FeatureServices _services;
  const rt::Value _eventData;
  bool _newEvent;
  // The one that was won or lost last, by numeric id.
  rt::Value _currentLevel;
  int _currentLevelsWon, _currentLevelsLost = 0, _currentLevelsToWin = 0;
};

}  // namespace match
