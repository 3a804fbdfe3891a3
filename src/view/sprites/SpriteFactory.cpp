/*
 * Turns a model's kind into the sprite class that draws it and makes that sprite the model's view.
 * Kinds are looked up in a constant table of maker functions; one without a row gets a
 * MatchSprite, which draws a single picture named by the model. If the model already had a sprite,
 * that one is cut loose and removed first, so an object has one view at a time. The factory itself
 * keeps no state.
 */
#include "view/sprites/SpriteFactory.h"

#include <algorithm>
#include <iterator>

#include "view/sprites/BlockerSprites.h"
#include "view/sprites/BoardCellSprites.h"
#include "view/sprites/ButtonSprites.h"
#include "view/sprites/CandyButterflySprite.h"
#include "view/sprites/CheesecakeSprite.h"
#include "view/sprites/ColorFilledSprites.h"
#include "view/sprites/ColorMiniBombSprite.h"
#include "view/sprites/CreatureSprites.h"
#include "view/sprites/CupcakeSprite.h"
#include "view/sprites/DiagonalColorSplasherSprite.h"
#include "view/sprites/DirectionBreakerBombSprite.h"
#include "view/sprites/FieldSprites.h"
#include "view/sprites/GlassSprite.h"
#include "view/sprites/MatchExploderSprite.h"
#include "view/sprites/MilkSprites.h"
#include "view/sprites/PinwheelSprite.h"
#include "view/sprites/SodaSprite.h"
#include "view/sprites/WallSprite.h"

namespace match {
namespace {

using Kind = GameObjectType;

// Gives each class a maker with the same signature, so that a plain function pointer in the table
// can stand for its constructor. A class listed there must therefore be constructible from the
// services and the model.
template <class Sprite>
rt::Ref<GameSprite> make(ViewServices& services, GameObject* model) {
  return rt::make<Sprite>(services, model);
}

// Only kinds that need something other than MatchSprite have to be listed, and several may share a
// class, as both portals do. The search takes the first match, so a second row for a kind would
// have no effect. EMPTY has its row because the fallback would go looking for a picture.
constexpr struct {
  Kind kind;
  rt::Ref<GameSprite> (*make)(ViewServices& services, GameObject* model);
} SPRITES[] = {
    {Kind::EMPTY, make<GameSprite>},
    {Kind::INVISIBLE_BRICK, make<InvisibleBrickSprite>},
    {Kind::SPAWNER, make<SpawnerSprite>},
    {Kind::TILE_SPECIFIER, make<TileSpecifierSprite>},
    {Kind::CANDY_BUTTERFLY, make<CandyButterflySprite>},
    {Kind::CHEESECAKE, make<CheesecakeSprite>},
    {Kind::MATCH_EXPLODER, make<MatchExploderSprite>},
    {Kind::COLOR_MINI_BOMB, make<ColorMiniBombSprite>},
    {Kind::CANDLE, make<CountdownSprite>},
    {Kind::COOKIE_BOX, make<CountdownSprite>},
    {Kind::COLOR_PIE, make<ColorPieSprite>},
    {Kind::COLOR_PIE_5, make<ColorPieSprite>},
    {Kind::CANDY_CORN, make<CandyCornSprite>},
    {Kind::DIAGONAL_COLOR_SPLASHER, make<DiagonalColorSplasherSprite>},
    {Kind::DIRECTION_BREAKER_BOMB, make<DirectionBreakerBombSprite>},
    {Kind::PESO, make<PesoSprite>},
    {Kind::BUTTON, make<ButtonSprite>},
    {Kind::BUTTON_TILE, make<ButtonTileSprite>},
    {Kind::BROWNIE_PLATE, make<FieldSprite>},
    {Kind::LAVA_CAKE, make<LavaCakeSprite>},
    {Kind::GATE, make<GateSprite>},
    {Kind::ROCK_CANDY, make<RockCandySprite>},
    {Kind::FALLING_ROCK_CANDY, make<CupcakeSprite>},
    {Kind::PEBBLE, make<PebbleSprite>},
    {Kind::TAFFY, make<TaffySprite>},
    {Kind::SODA, make<SodaSprite>},
    {Kind::MILK, make<MilkSprite>},
    {Kind::MILK_GENERATOR, make<MilkGeneratorSprite>},
    {Kind::GLASS, make<GlassSprite>},
    {Kind::POPSICLE, make<PopsicleSprite>},
    {Kind::POPSICLE_COVER, make<PopsicleCoverSprite>},
    {Kind::CUTTINGBOARD, make<WallSprite>},
    {Kind::COLORWALL, make<WallSprite>},
    {Kind::COLLECTOR, make<CollectorSprite>},
    {Kind::PORTAL_INLET, make<PortalSprite>},
    {Kind::PORTAL_OUTLET, make<PortalSprite>},
    {Kind::COLOR_CHANGER, make<ColorChangerSprite>},
    {Kind::BUBBLE_MAKER, make<BubbleMakerSprite>},
    {Kind::CATERPILLAR, make<CaterpillarSprite>},
    {Kind::SNAKE, make<SnakeSprite>},
    {Kind::PINWHEEL, make<PinwheelSprite>},
    {Kind::CONVEYOR_BELT, make<ConveyorBeltSprite>},
    {Kind::OBJECT_SPINNER, make<ObjectSpinnerSprite>},
};

}  // namespace

rt::Ref<GameSprite> SpriteFactory::createSprite(ViewServices& services, GameObject* model) {
  // A null model is allowed: it counts as NONE, which has no row, and yields a MatchSprite that is
  // linked to nothing.
  const Kind kind = model ? model->type() : Kind::NONE;
  const auto* own = std::find_if(std::begin(SPRITES), std::end(SPRITES),
                                 [kind](const auto& each) { return each.kind == kind; });
  const rt::Ref<GameSprite> sprite =
      own == std::end(SPRITES) ? make<MatchSprite>(services, model) : own->make(services, model);
  // A finger means the piece on it.
  if (kind == Kind::BUTTER || kind == Kind::POPSICLE_COVER) sprite->setTouchable(false);
  if (!model) return sprite;
  // The former sprite loses its model before it is removed, so it no longer refers to an object
  // that now belongs to another sprite.
  if (const rt::Ref<GameSprite> former = GameSprite::of(model)) {
    former->setModel(nullptr);
    former->removeFromParent(true);
  }
  // From here on the model holds a reference to its sprite, besides the one returned to the
  // caller.
  model->view = sprite;
  return sprite;
}

}  // namespace match
