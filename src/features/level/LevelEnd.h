#pragma once

#include "features/GameQuestions.h"
#include "features/level/popups/LevelFailedPopup.h"
#include "ui/popup/DynamicPopUp.h"

namespace match {

class GameMainScreen;
class Singleton;

// Every road out of a level, and what the player sees on it. Won, there may be something to claim before the
// stars. Out of moves or left, it is lost, unless the player thinks better of it.
class LevelEnd : public rt::Object {
 public:
  LevelEnd(GameMainScreen& screen, Singleton& singleton);

  // A level is about to be played.
  void begin() { _isCelebrated = _isLeaving = false; }

 protected:
  void onCreated() override;
  void onDispose() override;

 private:
  bool isComputersAffair(bool isWon) const;
  void onLevelComplete() { _questions.consumeMedal(); }
  void onFriendPassComplete();
  void celebrate(size_t step);
  void showLevelCompletePopup();

  void onBeforeLevelFail(rt::Event& event);
  void trackLoss(const rt::Value& loss) const;
  bool isOutOfMoves() const;
  void offerMoreMoves(bool hasVideo);
  bool offerFriends(bool hasVideo);
  void sellMoves(bool hasVideo);
  void lose();
  void onLevelFail(rt::Event& event);

  bool isWon() const;
  void onConfirmQuit();
  void onYes();
  void askOnceMore(bool isOutOfMoves, const GameQuestions::Then& leave);
  void leaveLevel();

  void onReplayLevel();
  void onNextLevel() { askForLevel(0); }
  void askForLevel(double wait);

  GameMainScreen& _screen;
  Singleton& _singleton;
  rt::EventDispatcher& _bus;
  rt::Tweens& _tweens;
  const GameQuestions& _questions;
  rt::Ref<DynamicPopUp> _confirmQuitPopup;
  rt::Ref<LevelFailedPopup> _levelFailedPopup;
  // The stars come once for a won level, however often they are asked for.
  bool _isCelebrated = false;
  // Coins have fallen into the chest before them.
  bool _isChestShown = false;
  // The player is on the way out, with an offer in between.
  bool _isLeaving = false;
};

}  // namespace match
