/*
 * Brings a new caterpillar onto the board in the stead of a chosen piece or an empty cell.
 * readEntry sets the colour weights, pickPlace finds the cell and spawn builds the caterpillar,
 * which takes over only when its animation is done. Until then the place is marked and keeps its
 * cell.
 */
#include "model/CaterpillarManager.h"

#include "model/GameObjectFactory.h"
#include "model/GameObjectUtil.h"
#include "model/MatchManager.h"
#include "model/pieces/CaterpillarObject.h"

namespace match {
namespace {

constexpr std::string_view FORBIDDEN = "no_caterpillar";

}  // namespace

void CaterpillarManager::readEntry(const rt::Value& entry) {
  ColorWeights colors;
  for (MatchColor color : MATCH_COLORS) colors.set(color, entry[toText(color)].number());
  // Weights that add up to nothing fall back on the board's default colours.
  _colors = colors.total() > 0 ? colors : _board.defaultColorSet();
}

rt::Ref<GameObject> CaterpillarManager::pickPlace() const {
  std::vector<rt::Ref<GameObject>> places;
  // The picked piece is one candidate beside the allowed empty cells: with four such cells the
  // list holds five.
  if (const rt::Ref<GameObject> piece = pickPiece(FORBIDDEN)) places.push_back(piece);
  for (int x = 0; x < _board.width(); ++x) {
    for (int y = 0; y < _board.height(); ++y) {
      if (_board.getObject(x, y) || _board.getObject(x, y, GameObjectType::DISPLAY_CASE)) continue;
      // Keeps the cell until the caterpillar is there.
      const rt::Ref<GameObject> brick =
          GameObjectFactory::createModel(GameObjectType::INVISIBLE_BRICK, x, y, _board);
      if (!GameObjectUtil::hasTileSpecifier(*brick, FORBIDDEN)) places.push_back(brick);
    }
  }
  return places.empty() ? nullptr : places[_board.random().select(places.size())];
}

void CaterpillarManager::spawn() {
  const rt::Ref<GameObject> place = pickPlace();
  if (!place) return;
  ObjectRecord record;
  record.type = GameObjectType::CATERPILLAR;
  record.xGrid = place->xGrid();
  record.yGrid = place->yGrid();
  record.color = selectColor(_colors, _board.random());
  const rt::Ref<GameObject> made = GameObjectFactory::createModel(record, _board);
  static_cast<CaterpillarObject&>(*made).passThisMoveComplete = true;

  // A brick from pickPlace isn't on the board yet, while a picked piece already is.
  if (!_board.getObject(place->xGrid(), place->yGrid())) _board.addObject(place);
  place->mark(REPLACED);
  place->mark(TAG_CATERPILLAR);
  _board.presenter().added(*made);
  _board.presenter().play(*made, AnimationType::SPAWN, place.get(), [this, made, place] {
    // If the place stopped waiting meanwhile, the caterpillar is disposed and not counted as a
    // spawn.
    if (!isWaiting(*place)) return made->dispose();
    _board.rules().maxSpawnManager().addMaxSpawnNumber(made->type());
    _board.morphObject(*place, made);
  });
}

}  // namespace match
