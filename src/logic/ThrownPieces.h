#pragma once

#include "model/GameObject.h"

namespace match {

// Pieces that something on the board throws about: each flies to a piece and takes its place.
struct ThrownPieces {
  // `record` says what is made; it starts from the cell of `source`.
  static void throwOnto(GameObject& source, const rt::Ref<GameObject>& target, ObjectRecord record);
  // Up to so many plain pieces that nobody else has claimed, but for those of a colour.
  static std::vector<rt::Ref<GameObject>> pickTargets(GameObject& source, int count,
                                                      MatchColor avoided = MatchColor::NONE);
  // What a level asks for: a type, "all_breakers" or "rand_line_breaker". Nothing stands for a plain piece.
  static ObjectRecord draw(AbstractBoard& board, const std::string& type, MatchColor color,
                           const rt::Value& data);
};

}  // namespace match
