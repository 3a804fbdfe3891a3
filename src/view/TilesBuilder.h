#pragma once

#include <string>

#include "model/AbstractBoard.h"
#include "runtime/stage/Container.h"
#include "view/ViewServices.h"

namespace match {

// The floor of a board: light and dark tiles with a rim that follows the board's outline. And the mask above
// the pieces: the background again wherever the board has a hole, so that what falls through a hole isn't
// seen.
class TilesBuilder {
 public:
  // How far the rim reaches beyond the cells, in units of the board. Its shadow goes a little further.
  static constexpr double RIM = 13;

  TilesBuilder(ViewServices& services, rt::Container& tiles) : _services(services), _tiles(tiles) {}

  // Tells the board where they lie.
  void buildTiles(AbstractBoard& board);
  // In the board's space, to be clipped to the board. Wherever it stands or moves, the background in it joins
  // the one behind the board.
  rt::Ref<rt::Container> buildMask(const AbstractBoard& board);

 private:
  // The stretches of the rim around a cell; with `inside` only those that lie over holes of the board.
  void addEdges(const AbstractBoard& board, int x, int y, bool inside, rt::Container& edges);
  rt::Ref<rt::Image> add(const std::string& texture, rt::Container& to);

  ViewServices& _services;
  rt::Container& _tiles;
};

}  // namespace match
