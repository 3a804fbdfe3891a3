#pragma once

#include "app/GameCommand.h"
#include "features/GameQuestions.h"
#include "model/Board.h"

namespace match {

class User;

// What a tutorial's steps can do to the game itself:
//
//   pauseGame, resumeGame                              the board's turn stands still
//   dispatchEvent -type notification -name tap         on the game's bus, or on the "board"; may have "-data"
//   playSound -name sound_gem_drag -delay 0.5
//
// It also writes down how far the player has come with tutorials.
class TutorialCommandManager : public rt::Object {
 public:
  static constexpr std::string_view NOTIFICATION = "notification", BOARD = "board";

  TutorialCommandManager(rt::EventDispatcher& bus, Board& board, GameQuestions& questions, User& user)
      : _bus(bus), _board(board), _questions(questions), _user(user) {}

  void executeCommandFromString(std::string_view text) { _commands.executeCommandFromString(text); }
  // Ends the tutorial's own hold on the board; the turn goes on where it stood. A level that was won
  // meanwhile stays at rest and is told of now.
  void resumeGame();
  // By its name. What is nothing without a piece isn't sent.
  void sendToBoard(std::string_view event);

 protected:
  void onCreated() override;

 private:
  void pauseGame();
  void onDispatchEvent(rt::Event& event);
  static void onPlaySound(const rt::Value& param);
  void onWin();
  void onTutorialLevelComplete(rt::Event& event);

  GameCommandDispatcher& _commands = GameCommandDispatcher::instance();
  rt::EventDispatcher& _bus;
  Board& _board;
  GameQuestions& _questions;
  User& _user;
  bool _holdsBoard = false;
  // The rules don't tell of a win on a board that is held.
  bool _isWinUntold = false;
};

}  // namespace match
