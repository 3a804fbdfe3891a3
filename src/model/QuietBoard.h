#pragma once

#include "app/NotificationType.h"
#include "config/SessionFlagsVO.h"
#include "model/Board.h"
#include "model/BoardConfig.h"
#include "model/InstantPresenter.h"
#include "model/MetaGame.h"

namespace match {

// A board that is played without pictures, with all that it lives among. `Game` is what the rules ask about
// lives, events and the like.
template <class Game = MetaGame>
struct QuietBoard {
  QuietBoard(const BoardConfig& settings, const SessionFlagsVO& run, int seed)
      : random(seed), config(settings), flags(run) {}
  ~QuietBoard() { board->dispose(); }

  // Of the level that has just been won on another board: what its player is about to see.
  void playBonusOf(const Board& won) {
    random = won.random();
    board->continueFrom(won);
    bus->dispatchEventWith(NotificationType::END_GAME_BONUS_START);
    presenter->settle();
  }

  // Of the turn that begins on another board, and of the bonus, if it wins.
  void playTurnOf(const Board& other) {
    random = other.random();
    board->continueFrom(other);
    board->animationComplete();
    presenter->settle();
  }

  rt::Ref<rt::EventDispatcher> bus = rt::make<rt::EventDispatcher>();
  rt::Ref<InstantPresenter> presenter = rt::make<InstantPresenter>();
  RandomUtil random;
  BoardConfig config;
  SessionFlagsVO flags;
  Game game;
  rt::Ref<Board> board = rt::make<Board>(BoardSurroundings{*bus, *presenter, random, config, flags, game});
};

}  // namespace match
