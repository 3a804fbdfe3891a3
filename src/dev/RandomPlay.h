#pragma once

#include <string>

#include "features/Singleton.h"
#include "runtime/core/Random.h"
#include "runtime/engine/Driver.h"

namespace match {

// Plays like a small child: swipes and taps anywhere, leaves the game and comes back, turns the screen. What
// it finds is a crash, or a game that no longer answers.
class RandomPlay : public rt::Object {
 public:
  RandomPlay(rt::Engine& engine, Singleton& singleton, int seed);

  // Of the game's time. False as soon as a turn, or the way back to one, takes too long.
  bool play(double seconds);
  // What happened, for people.
  std::string report() const;

 private:
  // The longest time that something took, and the time since it began.
  struct Longest {
    double now = 0, ever = 0;
    void count(bool goesOn, double seconds);
  };

  void act();
  void tapAnything();
  void swipe();
  void leave();
  void look(double seconds);
  bool climbs();

  rt::Engine& _engine;
  Singleton& _singleton;
  rt::Driver _driver;
  rt::Random _random;
  int _begun = 0, _won = 0, _lost = 0, _floor = 0;
  Longest _turn, _withoutMove;
  double _memoryAtStart = 0;
  double _played = 0;
};

}  // namespace match
