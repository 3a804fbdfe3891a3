#pragma once

#include <string>
#include <vector>

#include "logic/BoardMerger.h"
#include "model/Board.h"
#include "model/ObjectRecord.h"

namespace match {

class CollectibleManager;

// Refills the board: new pieces enter above each spawner and fall to the free cells below. What comes is a
// forced piece, one rolled from a spawn table under the spawn caps, or a plain one.
class BoardSpawner {
 public:
  BoardSpawner(Board& board, BoardMerger& merger);

  // Whether anything came.
  bool spawn(int pass);

 private:
  // A level's spawn table, read once. An entry counts from its share of the goals on, and the latest one that
  // describes the same thing holds.
  class Table {
   public:
    void read(const rt::Value& stored);
    bool isFrom(const rt::Value& stored) const { return _stored.isSame(stored); }
    ObjectRecord roll(Board& board);

   private:
    struct Entry {
      ObjectRecord record;
      std::string sameAs;
      double percent = 0;
      double goal = 0;
    };
    void choose(double progress);

    rt::Value _stored;
    std::vector<Entry> _entries;
    double _tier = -1;
    std::vector<const Entry*> _candidates;
    std::vector<double> _weights;
  };

  // One way in. Without a name it uses the board's tables.
  struct Spawner {
    int x = 0, y = 0;
    bool isNamed = false;
    bool takesCollectibles = true;
    rt::Ref<GameObject> object;
    Table table;
    ColorTable colors;
  };

  void findSpawners();
  bool spawnFrom(Spawner& spawner, BoardMerger::Style style);
  rt::Ref<GameObject> choose(Spawner& spawner, int x, int y, bool isLast);
  rt::Ref<GameObject> spawnNormalObject(int x, int y);
  rt::Ref<GameObject> spawnObjectFromSpawner(Spawner& spawner, int x, int y);
  rt::Ref<GameObject> make(ObjectRecord record, int x, int y);
  bool isWon() const;

  Board& _board;
  BoardMerger& _merger;
  CollectibleManager* _collectibles;
  std::vector<Spawner> _spawners;
  std::vector<rt::Ref<GameObject>> _known;
  int _knownWidth = 0;
  int _knownHeight = 0;
  Table _table;
};

}  // namespace match
