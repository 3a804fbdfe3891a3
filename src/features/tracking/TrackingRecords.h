#pragma once

#include <functional>
#include <map>
#include <string>
#include <string_view>
#include <vector>

#include "features/tracking/CrashUploader.h"
#include "features/tracking/TrackingManager.h"
#include "runtime/system/Device.h"

namespace match {

class Board;
class VersionChangeNotifier;

// Knows what each event tells. A table says for each what it takes of what its sender knows, and which facts
// about the player, their place in the game and the device it adds; what only one event tells is worked out
// beside it.
class TrackingRecords final : public rt::Object {
 public:
  struct Services {
    rt::EventDispatcher& bus;
    const rt::Device& device;
    GameQuestions& questions;
    TrackingManager& tracking;
    CrashUploader& crashes;
    // What isn't there yet is none.
    std::function<const Board*()> board;
    std::function<const VersionChangeNotifier*()> versions;
    // The ScreenID of the one that is shown.
    std::function<std::string_view()> screen;
  };
  explicit TrackingRecords(const Services& services) : _services(services) {}

  // Those popups are told of whose names hold one of these, whatever the capitals.
  static bool isPopupTracked(std::string_view name);

  // How often the chosen level has been played.
  static int attempts();

 protected:
  void onCreated() override;

 private:
  using Name = TrackingManager::Name;
  struct Event;
  static const std::vector<Event> EVENTS;

  void build(const Event& event, const rt::Value& told);
  void addFacts(unsigned facts, rt::Value& payload) const;
  // Each completes a payload; false when it isn't told after all.
  using Completion = bool (TrackingRecords::*)(rt::Value& payload, const rt::Value& told);
  bool roundEnd(rt::Value& payload, const rt::Value& told);
  bool gamePowerup(rt::Value& payload, const rt::Value& told);
  bool gameBalance(rt::Value& payload, const rt::Value& told);
  bool gameBonusready(rt::Value& payload, const rt::Value& told);
  bool gameItemunlock(rt::Value& payload, const rt::Value& told);
  bool appPopupShowed(rt::Value& payload, const rt::Value& told);
  bool appPopupClicked(rt::Value& payload, const rt::Value& told);
  bool sessionData(rt::Value& payload, const rt::Value& told);
  bool socialConnect(rt::Value& payload, const rt::Value& told);
  bool socialConnectApple(rt::Value& payload, const rt::Value& told);
  bool socialSendgift(rt::Value& payload, const rt::Value& told);

  void addGoals(const Board& board, rt::Value& payload) const;
  void addMatches(const Board& board, rt::Value& payload) const;
  void addEnergy(rt::Value& payload) const;
  rt::Value room() const;
  void onPlay();

  const Services _services;
  // By kind, since the last level ended.
  std::map<std::string, int> _boostersUsed{{"ingame", 0}, {"postgame", 0}, {"pregame", 0}};
  // Nobody knows what the player owns before play begins; whoever wanted to hear of it hears then.
  bool _hasBegun = false, _owesBalance = false;
};

}  // namespace match
