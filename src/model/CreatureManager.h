#pragma once

#include "model/Board.h"
#include "model/GameObject.h"
#include "model/IObjectiveManager.h"

namespace match {

// Brings a creature onto the board every few moves, while the level allows for one more.
class CreatureManager : public IObjectiveManager {
 public:
  void init() override;
  void reset() override;
  void continueFrom(const IObjectiveManager& other) override {
    _turns = static_cast<const CreatureManager&>(other)._turns;
  }

 protected:
  // `entry` names the creature in the level's data, `counted` among its caps.
  CreatureManager(Board& board, GameObjectType entry, GameObjectType counted)
      : _board(board), _entry(entry), _counted(counted) {}

  virtual void readEntry(const rt::Value& /*entry*/) {}
  virtual void spawn() = 0;
  // A plain piece that nobody else wants, on a cell that isn't marked `forbidden`; or none.
  rt::Ref<GameObject> pickPiece(std::string_view forbidden) const;
  // The piece is still what it was when the creature set out for it.
  static bool isWaiting(const GameObject& piece) { return !piece.isDisposed() && !piece.has(EXPLODED); }

  Board& _board;

 private:
  void onMoveDone();

  const GameObjectType _entry, _counted;
  int _spawnTurn = 0, _turns = 0;
};

}  // namespace match
