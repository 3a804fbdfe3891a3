#pragma once

#include <string>

#include "model/Board.h"
#include "model/GameObject.h"
#include "model/MatchManager.h"

namespace match {

// All that makes two games alike: moves left, score, and the colour and kind of every piece.
inline std::string boardText(const Board& board) {
  std::string text =
      "moves " + std::to_string(board.rules().moveLeft()) + " score " + std::to_string(board.score());
  for (int y = board.height() - 1; y >= 0; --y) {
    text += '\n';
    for (int x = 0; x < board.width(); ++x) {
      const GameObject* piece = board.getObject(x, y);
      text += piece ? std::string(toText(piece->color())).substr(0, 1) +
                          std::string(toText(piece->type())).substr(0, 3)
                    : "....";
      text += ' ';
    }
  }
  return text;
}

}  // namespace match
