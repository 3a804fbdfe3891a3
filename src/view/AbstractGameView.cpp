/*
 * Shows a board as sprites. `init` empties the view, then walks the board's layers in index order
 * and hands its objects to `place`, which gets a sprite from the factory and hangs it into a stage
 * layer. Objects that join later take the same path, so the same layer rules hold for them. `init`
 * also throws away the floor tiles and doesn't build new ones, so `buildTiles` has to come after
 * it.
 */
#include "view/AbstractGameView.h"

#include "runtime/system/Device.h"
#include "runtime/text/TextField.h"
#include "view/sprites/DisplayCaseBaseSprite.h"
#include "view/sprites/SpriteFactory.h"

namespace match {
namespace {

using Type = GameObjectType;

constexpr double TABLET_SCALE = 0.93;

// Most objects are shown on their own layer.
Layer shownLayer(Type type, Layer home) {
  // The raised pieces need a home below the topmost layer, for the result is used unchecked as an
  // index: a home of 2 gives 3.
  switch (type) {
    case Type::BUTTON_TILE:
      return Layer::UNDER;
    case Type::BUTTON:
      return Layer::GLASS;
    case Type::STEEL:
    case Type::MILK_GENERATOR:
      return static_cast<Layer>(static_cast<int>(home) + 1);
    default:
      return home;
  }
}

// Tells a designer what shuffles and boosters may not do with a piece.
void addEditorMarks(GameSprite& sprite, const GameObject& piece) {
  constexpr struct {
    Specifier specifier;
    const char* text;
    const char* name;
    double y;
  } MARKS[] = {{NO_SHUFFLE_SPECIFIER, "NO S", "SPECIFIER:No-shuffle", 0},
               {NO_REPLACE_SPECIFIER, "NO R", "SPECIFIER:No-replace", 15}};
  // A piece may carry both marks; the second is set 15 units lower so that they don't cover each
  // other.
  if (piece.type() != Type::MATCH_OBJECT) return;
  for (const auto& mark : MARKS) {
    if (!piece.hasSpecifier(mark.specifier)) continue;
    const auto text = rt::make<rt::TextField>(200, 100, mark.text, "Verdana", 18, 0, true);
    text->setHAlign("left");
    text->setVAlign("top");
    text->setName(mark.name);
    text->setY(mark.y);
    sprite.addChild(text);
  }
}

}  // namespace

AbstractGameView::AbstractGameView(ViewServices& services, rt::Ref<rt::Container> container)
    : _services(services),
      _container(std::move(container)),
      _tiles(rt::make<rt::Container>()),
      _layerContainer(rt::make<rt::Container>()),
      _tilesBuilder(services, *_tiles) {
  // The tiles go in before the layers, and so lie beneath the sprites.
  _container->addChild(_tiles);
  _layerContainer->setName("tile_container");
  for (rt::Ref<rt::Container>& layer : _layers) {
    layer = rt::make<rt::Container>();
    _layerContainer->addChild(layer);
  }
  _container->addChild(_layerContainer);
  // Scaled at the outermost container, tiles and sprites shrink together: a cell of 68 units then
  // measures 63.24.
  _container->setScale(services.engine.system.device.system().starts_with("iPadOS") ? TABLET_SCALE : 1);
}

void AbstractGameView::init() {
  // This comes before the check for a board, so without one the view ends up empty and hidden.
  clear();
  const AbstractBoard* board = shownBoard();
  if (!board) return;
  std::vector<GameSprite*> buttons;
  for (int i = 0; i < NUM_OF_LAYER; ++i) {
    const auto home = static_cast<Layer>(i);
    for (const rt::Ref<GameObject>& object : board->layer(home)) {
      if (!object) continue;
      GameSprite& sprite = place(*object, home);
      if (object->type() == Type::BUTTON) buttons.push_back(&sprite);
      if (!board->isGameBoard()) {
        addEditorMarks(sprite, *object);
      } else if (object->type() == Type::DISPLAY_CASE) {
        // The base is a second sprite for the same object, and lies on the floor whatever the
        // object's own layer is.
        layer(Layer::FLOOR).addChild(rt::make<DisplayCaseBaseSprite>(_services, object.get()));
      }
    }
  }
  // Above the glass, which came later.
  for (GameSprite* button : buttons) layer(Layer::GLASS).addChild(button);
}

GameSprite& AbstractGameView::place(GameObject& object, Layer home) {
  const rt::Ref<GameSprite> sprite = SpriteFactory::createSprite(_services, &object);
  layer(shownLayer(object.type(), home)).addChild(sprite);
  // The reference outlives the local one because the layer now holds the sprite; it is good until
  // the layer is emptied.
  return *sprite;
}

void AbstractGameView::addObject(GameObject& object) {
  place(object, object.layer());
}

void AbstractGameView::addObjects(const std::vector<rt::Ref<GameObject>>& objects) {
  for (const rt::Ref<GameObject>& object : objects) addObject(*object);
}

void AbstractGameView::clear() {
  _container->setVisible(false);
  _tiles->removeChildren(0, -1, true);
  for (const rt::Ref<rt::Container>& layer : _layers) layer->removeChildren(0, -1, true);
}

void AbstractGameView::buildTiles() {
  // Emptied first, so that a second call replaces the tiles instead of stacking them.
  _tiles->removeChildren(0, -1, true);
  if (AbstractBoard* board = shownBoard()) _tilesBuilder.buildTiles(*board);
}

}  // namespace match
