#pragma once

#include "controller/boosters/AbstractBooster.h"
#include "model/MetaGame.h"

namespace match {

// Runs the boosters of a level, one at a time. The tray below the board asks for them by game commands,
// "booster -type row_breaker" and "cancel_booster", and takes one from the player when it hears on the bus
// that it was used.
class BoosterManager : public rt::Object {
 public:
  BoosterManager(ViewServices& services, Board& board, MetaGame& game, rt::Container& container);

  // Nothing for an id that is no booster of a level.
  void start(std::string_view boosterType);
  // Without telling that it was used, or wasn't.
  void cancel();
  // None when the player holds none.
  AbstractBooster* currentBooster() const { return _current.get(); }
  // It does its work, and can't be put back.
  bool activated() const { return _current && _current->activated; }

 protected:
  void onCreated() override;
  void onDispose() override;

 private:
  void onStart(rt::Event& event);
  void onComplete();
  void onCancel();
  void setCurrent(rt::Ref<AbstractBooster> booster);

  ViewServices& _services;
  Board& _board;
  MetaGame& _game;
  // Apart from the one that reads swipes.
  rt::Ref<GestureManager> _gestures;
  rt::Ref<AbstractBooster> _current;
};

}  // namespace match
