#pragma once

#include <vector>

#include "logic/BoardGrid.h"
#include "model/AbstractBoard.h"
#include "model/GameObject.h"
#include "model/MatchCombo.h"

namespace match {

// Reads the pieces layer: which groups match and as what, whether a piece takes part in a match, and whether
// two swapped pieces combine. It changes nothing but the match type noted on matched pieces.
//
// All pieces of one colour that touch make a group, and a group makes at most one match: the best of all the
// lines and squares in it, with the pieces of every one of them.
class BoardMatcher {
 public:
  explicit BoardMatcher(AbstractBoard& board) : _board(board) {}

  // One for each matching group, bottom row first.
  std::vector<rt::Ref<MatchCombo>> getAllMatchesOnBoard() const;
  rt::Ref<MatchCombo> getMatchOnObject(const GameObject& object) const;
  bool hasMatchesOnBoard() const;
  // Whether it lies in a line of three or a square of its colour.
  bool hasMatchOnObject(const GameObject* object) const;
  // A neighbour whose colour the level fixed has the object's colour; the second counts "random" as fixed.
  bool sameColorAsNearDefinedObject(const GameObject& object) const;
  bool sameColorAsNearNotAnyObject(const GameObject& object) const;

  // What two kinds make when swapped; NONE when they don't combine.
  static MatchType getCombination(GameObjectType first, GameObjectType second, bool butterflies);
  // The combination of a swapped pair, or none. A rainbow takes its partner's colour here.
  rt::Ref<MatchCombo> getSwappedObjectsMatch(GameObject& first, GameObject& second) const;

 private:
  // Places on the grid, in the order in which they were found;
  // `seen` says for each place whether it is among them.
  struct Places {
    std::vector<int> list;
    std::vector<uint8_t> seen;

    void reset(int size);
    void add(int place);
  };

  void findGroup(int start) const;
  std::vector<int> findMatchingGroups() const;
  rt::Ref<MatchCombo> matchOfGroup() const;
  MatchType matchOfPiece(int place) const;
  bool hasNeighbour(const GameObject& object, bool (*isFixed)(MatchColor)) const;

  AbstractBoard& _board;
  // Kept from call to call, since every step of a turn searches.
  mutable BoardGrid _grid;
  mutable Places _group, _matched;
  mutable std::vector<uint8_t> _visited;
};

}  // namespace match
