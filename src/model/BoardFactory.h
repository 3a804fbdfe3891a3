#pragma once

#include <vector>

#include "model/ObjectRecord.h"
#include "model/level/LevelDef.h"

namespace match {

class AbstractBoard;
class Board;

// Builds a board from a level's definition, and writes a board back into one.
class BoardFactory {
 public:
  void create(AbstractBoard& board, const LevelDef& level);
  static void save(const AbstractBoard& board, LevelDef& level, bool dataStyle = false);
  static rt::Ref<LevelDef> saveCopy(const AbstractBoard& board, const LevelDef& level,
                                    bool dataStyle = false);
  // Whether a cell's neighbours leave room for a booster's piece.
  static bool canMapPregameBooster(const LevelDef& level, int x, int y);

 private:
  // The pieces layer's records by cell key, as this game uses them.
  using Records = std::vector<ObjectRecord>;

  static Records readLayer(const AbstractBoard& board, const rt::Value& layer);
  static void fillLayer(AbstractBoard& board, Layer layer, const Records& records);
  static void mapPregameBoosters(Board& board, const LevelDef& level, const Records& pieces);
  static void drawCollectibleSpots(Board& board, const LevelDef& level, Records& pieces);
};

}  // namespace match
