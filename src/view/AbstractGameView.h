#pragma once

#include <array>

#include "model/AbstractBoard.h"
#include "runtime/stage/Container.h"
#include "view/GameSprite.h"
#include "view/TilesBuilder.h"

namespace match {

// The display side of a board: a floor of tiles, and a layer of sprites for each layer of the board. Its
// space counts 68 units a cell from the board's upper left corner.
class AbstractGameView : public rt::Object {
 public:
  AbstractGameView(ViewServices& services, rt::Ref<rt::Container> container);

  rt::Container& container() const { return *_container; }
  virtual AbstractBoard* shownBoard() const = 0;

  // Builds the sprites of everything that stands on the board; the container stays hidden.
  virtual void init();
  void addObject(GameObject& object);
  void addObjects(const std::vector<rt::Ref<GameObject>>& objects);
  virtual void clear();
  void reset() { clear(); }
  void buildTiles();
  virtual void buildMask() {}
  virtual void initClipRect() {}

 protected:
  rt::Container& layer(Layer layer) const { return *_layers[static_cast<size_t>(layer)]; }

  ViewServices& _services;
  rt::Ref<rt::Container> _container, _tiles, _layerContainer;
  std::array<rt::Ref<rt::Container>, NUM_OF_LAYER> _layers;
  TilesBuilder _tilesBuilder;

 private:
  // `home` is the layer of the board on which the object lies.
  GameSprite& place(GameObject& object, Layer home);
};

}  // namespace match
