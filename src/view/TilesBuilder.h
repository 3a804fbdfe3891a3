#pragma once

#include "model/AbstractBoard.h"
#include "runtime/stage/Container.h"
#include "view/ViewServices.h"

namespace match {

// The floor of a board: light and dark tiles with a rim that follows the board's outline. And the mask above
// the pieces: the background again wherever the board has a hole, so that what falls through a hole isn't
// seen.
class TilesBuilder {
 public:
  TilesBuilder(ViewServices& services, rt::Container& tiles) : _services(services), _tiles(tiles) {}

  void buildTiles(const AbstractBoard& board);
  // In the space of `view`, which must stand where it is to stand on the stage.
  rt::Ref<rt::Container> buildMask(const AbstractBoard& board, const rt::DisplayObject& view);

 private:
  ViewServices& _services;
  rt::Container& _tiles;
};

}  // namespace match
