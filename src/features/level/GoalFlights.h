#pragma once

#include <map>
#include <string>

#include "features/level/GameMainScreen.h"
#include "view/ViewServices.h"

namespace match {

// What counts for a goal flies to its tile in the panel, and moves that a piece gives fly to the counter. The
// panel shows them when they land. Several of a kind in a row come one after the other: each takes longer
// than the one before, until one has landed.
class GoalFlights : public rt::Object {
 public:
  GoalFlights(GameMainScreen& screen, ViewServices& services) : _screen(screen), _services(services) {}

  // A level is about to be played: nothing is in the air.
  void begin() { _tweenDelayMultiplier.clear(); }

 protected:
  void onCreated() override;

 private:
  using Picture = rt::Ref<rt::DisplayObject>;
  struct Flight {
    std::string key;
    Picture picture;
    rt::Point end;
    double seconds;
    std::function<void()> landed;
  };

  void onCollectGoal(const BoardEvent& event);
  void onPlusMoves(const BoardEvent& event);
  Picture makePicture(const std::string& name, const GameObject& piece) const;
  // Where something in the panel lies, as the board counts.
  rt::Point placeOf(const rt::DisplayObject& goal, rt::Point offset = {}) const;
  double secondsFor(const std::string& key);
  void spriteToScoreAnimation(const Flight& flight);
  void popsicleToScoreAnimation(Flight flight, rt::Point cells);

  GameMainScreen& _screen;
  ViewServices& _services;
  // Flights of each kind since one has landed.
  std::map<std::string, int> _tweenDelayMultiplier;
};

}  // namespace match
