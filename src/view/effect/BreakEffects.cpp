/*
 * Draws and sounds what a piece shows when it breaks, as short-lived pictures on the view's
 * effects layer. The constants hold each picture's start and its timed steps, and EffectPicture
 * plays them and takes them away again. createMatchEffectOnSprite() is the way in for a hit: it
 * settles the sound, adds the swirl of a rainbow or pinwheel, and hands over to playBreakType(),
 * which looks up the break in BREAKS and builds stripes, blast or wave from that row. The only
 * state of its own between calls is _swirls, which stops swirls from crowding.
 */
#include "view/effect/BreakEffects.h"

#include <cmath>
#include <numbers>

#include "animation/ShakeController.h"
#include "app/display/DisplayUtils.h"
#include "assets/ParticleName.h"
#include "assets/Sounds.h"
#include "model/Board.h"
#include "model/MetaGame.h"
#include "runtime/stage/Image.h"
#include "runtime/stage/MovieClip.h"
#include "view/GameView.h"

namespace match {
namespace {

using rt::Ease;
using Name = ParticleName;
using Manner = EffectPicture::Manner;

constexpr double PI = std::numbers::pi;

// ## The pictures
// Gone before the next piece falls through it.
const EffectPicture CIRCLE = {
    .texture = Name::circlePS,
    .scale = 0.2,
    .steps = {{0.05, 0.3, {{"scale", 1.1}}}, {0.12, 0.23, {{"alpha", 0}}, Ease::linear}}};

// Light that runs both ways from the piece, in its colour, and as fast as the hits.
const EffectPicture STRIPE = {
    .texture = "blue_stripe",
    .scale = 1.35,
    .scaleY = 0.02,
    .steps = {{0, 0.3, {{"scaleY", 1}}}, {0.3, 0.15, {{"scaleY", 1.5}, {"alpha", 0}}}}};
// SMALL_X shows a pair of these. They get no length, so they keep their size wherever the piece
// stands, while columnEffect() stretches its stripe to the board's edge.
const EffectPicture THIN_STRIPE = {.texture = Name::colorStripePS,
                                   .scale = 0.425,
                                   .scaleY = 0.01,
                                   .alpha = 0.9,
                                   .steps = {{0, 0.3, {{"scaleY", 0.65}}}, {0.2, 0.2, {{"alpha", 0}}}}};
// These leave it to one side, downward before they are turned.
const EffectPicture DIRECTED_STRIPE = {
    .texture = "blue_stripe",
    .scale = 1.35,
    .scaleY = 0.02,
    .pivot = 0,
    .steps = {{0, 0.4, {{"scaleY", 1}}}, {0.4, 0.4, {{"scaleY", 3}, {"alpha", 0}}}}};
// Unlike DIRECTED_STRIPE it isn't fitted to the distance to the edge, and its colour is a tint
// over one texture, not a texture for each colour.
const EffectPicture SODA_STRIPE = {
    .texture = "soda_stripe",
    .scale = 0.5,
    .scaleY = 0.02,
    .pivot = 0,
    .steps = {{0, 0.2, {{"scaleY", 1}}}, {0.2, 0.2, {{"scaleY", 3}, {"alpha", 0}}}}};

// A bomb glows up, and then bursts.
const EffectPicture BOMB_GLOW = {.texture = Name::whiteFlashPS,
                                 .scale = 0.05,
                                 .alpha = 0.7,
                                 .steps = {{0, 0.3, {{"scale", 0.55}, {"alpha", 1}, {"rotation", 2}}},
                                           {0.2, 0.4, {{"scale", 0.7}}},
                                           {0.6, 0.3, {{"scale", 0.1}}, Ease::backIn},
                                           {1, 0, {}}}};
const EffectPicture BOMB_STAR = {
    .texture = Name::starFlashPS,
    .scale = 0.05,
    .steps = {{0, 0.1, {{"scaleX", 0.9}, {"scaleY", 1.1}, {"rotation", -1}}},
              {0.1, 0.2, {{"alpha", 0}, {"scale", 0.1}, {"rotation", -4}}, Ease::cubicIn}}};
// Played on a container of several images, so these steps grow, turn and shrink them as one. The
// turning would last 1 second, but the empty step at the end of the list cuts it off at 0.5, since
// EffectPicture::play() takes the lifetime from the last entry.
const EffectPicture BOMB_SPARKS = {.texture = Name::whiteFlashPS,
                                   .scale = 0.05,
                                   .steps = {{0.05, 0.1, {{"scale", 0.5}}},
                                             {0, 1, {{"rotation", 4}}},
                                             {0.2, 0.3, {{"scale", 0.1}}, Ease::backIn},
                                             {0.5, 0, {}}}};
// Offsets inside the container, whose own scale shrinks them: at the peak of 0.5, a bomb of size 1
// has them 25 to the side and not 50.
constexpr rt::Point SPARKS[] = {{-50, -50}, {50, -50}, {0, 60}};
// Three layers that are shown at the same moment. Each list must end with the step that fades the
// layer out, because the last entry sets when it is removed: the first layer would turn for 2
// seconds, but goes at 0.41 + 0.45 = 0.86, times the pace.
const EffectPicture BANG[] = {
    {.texture = Name::bigBang0PS,
     .scale = 0.05,
     .alpha = 0.85,
     .steps = {{0, 2, {{"rotation", -1}}},
               {0, 0.4, {{"scale", 1.5}}},
               {0.41, 0.45, {{"scale", 1.7}, {"alpha", 0}}}}},
    {.texture = Name::bigBang2PS,
     .scale = 0.05,
     .steps = {{0, 0.4, {{"scale", 1.5}}},
               {0.3, 0.6, {{"scale", 1.3}}, Ease::sineIn},
               {0.5, 0.4, {{"alpha", 0}}}}},
    // Its light reaches the last piece that it breaks.
    {.texture = Name::bigBang1PS,
     .scale = 0.05,
     .alpha = 0.9,
     .steps = {{0, 0.4, {{"scale", 2}}}, {0.3, 0.4, {{"scale", 2.15}, {"alpha", 0}}}}}};
// The blast is seen with the first hits, and gone when new pieces fall through its place.
constexpr double BANG_DELAY = 0.15;

const EffectPicture BANG_RAYS = {.texture = Name::bigBang1PS,
                                 .scale = 0.05,
                                 .alpha = 0.85,
                                 .steps = {{0, 1, {{"rotation", -1}}},
                                           {0, 0.2, {{"scale", 0.4}}},
                                           {0.205, 0.225, {{"scale", 0.48}, {"alpha", 0}}}}};
// Unseen at first, it grows for a second and is gone at 1.2 + 0.16 = 1.36. doubleRainbowEffect()
// can swap the texture and keep this motion.
const EffectPicture WAVE = {.texture = Name::rainbowCirclePS,
                            .scale = 0.7,
                            .alpha = 0,
                            .steps = {{0, 0.05, {{"alpha", 0.96}}},
                                      {0, 1, {{"scale", 18}, {"rotation", 20}}, Ease::cubicOut},
                                      {1.2, 0.16, {{"alpha", 0}}}}};
// Two rainbows gather their strength, and the wave comes out of them.
constexpr double GATHERS = 0.3;
// It swells for as long as gather() waits and flares out as the wave starts, provided both are
// started together. Picture, light and timer share GATHERS, so a change to it keeps them in step.
const EffectPicture SWELL = {.texture = "rainbow",
                             .steps = {{0, GATHERS, {{"scale", 1.75}, {"rotation", PI}}, Ease::sineIn},
                                       {GATHERS, 0.12, {{"scale", 2.6}, {"alpha", 0}}}}};
const EffectPicture SWELL_LIGHT = {.texture = Name::whiteFlashPS,
                                   .scale = 0.05,
                                   .alpha = 0.2,
                                   .steps = {{0, GATHERS, {{"scale", 0.6}, {"alpha", 0.9}}, Ease::sineIn},
                                             {GATHERS, 0.15, {{"scale", 0.9}, {"alpha", 0}}}}};
// One full turn backwards. swirl() gives it a random first angle, and play() shifts the goal by
// the same angle, so it stays a whole turn.
const EffectPicture SWIRL = {
    .texture = Name::rainbowPS,
    .scale = 0.01,
    .steps = {{0, 0.45, {{"rotation", -2 * PI}, {"scale", 1}}}, {0.3, 0.15, {{"alpha", 0}}}}};
const EffectPicture SUCK_IN[] = {{.texture = Name::suckIn,
                                  .scale = 0.875,
                                  .alpha = 0,
                                  .steps = {{0, 0.05, {{"alpha", 0.5}}}, {0, 0.5, {{"scale", 0}}}}},
                                 {.texture = Name::suckIn,
                                  .alpha = 0,
                                  .steps = {{0.2, 0.05, {{"alpha", 0.75}}}, {0.2, 0.35, {{"scale", 0}}}}},
                                 {.texture = Name::suckIn,
                                  .scale = 1.25,
                                  .alpha = 0,
                                  .steps = {{0.3, 0.05, {{"alpha", 0.85}}}, {0.3, 0.2, {{"scale", 0}}}}}};
const EffectPicture COLOR_RING = {.texture = Name::colorChangerCirclePS,
                                  .alpha = 0,
                                  .steps = {{0, 0.2, {{"alpha", 1}}},
                                            {0, 1, {{"rotation", 2.5 * PI}}, Ease::linear},
                                            {0.8, 0.2, {{"alpha", 0}}}}};
const EffectPicture BUBBLE_POP = {
    .texture = Name::bubbleTake2, .scale = 0.5, .steps = {{0, 0.16, {{"scale", 0.7}, {"rotation", 0.4}}}}};
const EffectPicture POOF = {.texture = Name::poofCloudsPS,
                            .scale = 0.35,
                            .alpha = 0,
                            .steps = {{0, 1, {{"alpha", 1}, {"scale", 0.5}}},
                                      {0.6, 0.5, {{"alpha", 0}, {"scale", 0.65}}, Ease::linear}}};
// plusNumEffect() replaces this texture with the one for the count. The fade has the same delay
// and length as the one in BADGE_RAYS, so both vanish together at 1.61 seconds; change them as a
// pair.
const EffectPicture BADGE = {.texture = "collection_plus_1",
                             .scale = 0.8,
                             .steps = {{0.1, 0.21, {{"scaleX", 0.6}, {"scaleY", 2}}},
                                       {0.35, 0.21, {{"scaleX", 1.5}, {"scaleY", 0.5}}},
                                       {0.7, 0.21, {{"scaleX", 0.9}, {"scaleY", 1.3}}},
                                       {0.91, 0.14, {{"scale", 1}}},
                                       {0.91, 0.7, {{"alpha", 0}}}}};
const EffectPicture BADGE_RAYS = {.texture = "collection_rays",
                                  .scale = 2,
                                  .steps = {{0.1, 1.47, {{"scaleY", 2.5}}}, {0.91, 0.7, {{"alpha", 0}}}}};

// ## The breaks
// Stripes in eighths of a turn, from upright; a bomb's size and pace.
struct Break {
  BreakType type;
  Sounds::Key sound;
  // Empty for breaks without a line, and for those that get their own in the switch of
  // playBreakType().
  std::vector<int> stripes = {};
  // Multiplies the stripe's breadth alone; columnEffect() divides it out of the length again.
  double width = 1;
  // A bomb of 0 means no blast. The pace multiplies durations, so a smaller one is quicker: at 0.5
  // the glow of one second lasts half a second.
  double bomb = 0, pace = 0.5;
};
// A type without a row gets at most the plain circle. Stripes run both ways from the piece, so
// BOMB_X covers eight directions with four entries: 0 and 2 are upright and level, -1 and 1 the
// diagonals.
const Break BREAKS[] = {
    {BreakType::COLUMN, Sounds::SOUND_EXPLODE_ROW_COLUMN, {0}},
    {BreakType::ROW, Sounds::SOUND_EXPLODE_ROW_COLUMN, {2}},
    {BreakType::CROSS, Sounds::SOUND_EXPLODE_CROSS, {0, 2}},
    {BreakType::BIG_CROSS, Sounds::SOUND_EXPLODE_BIG_CROSS, {0, 2}, 3, 0.7},
    {BreakType::X, Sounds::SOUND_EXPLODE_X, {-1, 1}},
    {BreakType::SMALL_X, Sounds::SOUND_EXPLODE_SMALL_X},
    {BreakType::BOMB_X, Sounds::SOUND_EXPLODE_EIGHT_DIRECTION, {0, 2, -1, 1}, 1, 0.7},
    {BreakType::EIGHT_DIRECTION, Sounds::SOUND_EXPLODE_EIGHT_DIRECTION, {0, 2, -1, 1}},
    {BreakType::BIG_BOMB, Sounds::SOUND_EXPLODE_DOUBLE_BOMB, {}, 1, 1, 0.6},
    {BreakType::BOMB, Sounds::SOUND_EXPLODE_BOMB, {}, 1, 0.7},
    {BreakType::SMALL_BOMB, Sounds::SOUND_EXPLODE_SMALL_BOMB, {}, 1, 0.3, 0.4},
    {BreakType::DOUBLE_RAINBOW, Sounds::SOUND_EXPLODE_DOUBLE_RAINBOW},
    {BreakType::CHEESECAKE, Sounds::SOUND_EXPLODE_SMALL_BOMB},
    {BreakType::SODA, Sounds::SOUND_EXPLODE_SMALL_BOMB},
    {BreakType::GATE, {}},
};

// The pinwheel is drawn in white, the clouds in red.
struct Tint {
  MatchColor color;
  uint32_t pinwheel;
  // For the colour filter of the clouds. poofEffect() skips the filter when the hue is 0, so
  // brightness and contrast count only beside another hue.
  double hue, brightness, contrast;
};
// NONE has to stay the last row, because tintOf() uses it as its end mark.
constexpr Tint TINTS[] = {
    {MatchColor::RED, 0xFC0000, 0, 0, 0},        {MatchColor::GREEN, 0x07B646, 0.5, 0, 0},
    {MatchColor::BLUE, 0x00CEF7, 1.2, -0.1, 0},  {MatchColor::YELLOW, 0xFFE710, 0.29, 0.32, 0.1},
    {MatchColor::ORANGE, 0xFFF70D, 0.1, 0.1, 0}, {MatchColor::PURPLE, 0xA300AD, -0.5, 0, 0},
    {MatchColor::NONE, 0xFFFFFF, 0, 0, 0},
};
const Tint& tintOf(MatchColor color) {
  // A colour without a row runs on to NONE, so the result is always a valid row.
  const Tint* tint = TINTS;
  while (tint->color != color && tint->color != MatchColor::NONE) ++tint;
  return *tint;
}

rt::Point placeOf(const GameSprite& sprite) {
  return {sprite.x(), sprite.y()};
}

// A piece without a colour of its own has blue light.
std::string stripeOf(const GameObject& piece) {
  return isMatchColor(piece.color()) ? std::string(toText(piece.color())) + "_stripe" : "";
}

// How far a stripe's light is seen from its middle: its ends are faint.
constexpr double STRIPE_REACH = 270;

// From the piece's centre to the board's edge; an angle of 0 looks up.
double reachOf(const GameObject& piece, double angle) {
  // When the sine or cosine is smaller than this, the beam counts as parallel to that edge, and
  // the edge drops out of the minimum below with a distance of 1e9.
  constexpr double CELL = GameSprite::CELL, HARDLY = 0.01;
  const AbstractBoard& board = piece.board();
  const double right = std::sin(angle), up = std::cos(angle);
  // The half cell is there because the way starts at the cell's centre. Rows count upward, so a
  // piece in row 2 of a board 9 high has 9 - 2 - 0.5 = 6.5 cells above it.
  const double across = right > 0 ? board.width() - piece.xGrid() - 0.5 : piece.xGrid() + 0.5;
  const double along = up > 0 ? board.height() - piece.yGrid() - 0.5 : piece.yGrid() + 0.5;
  // A slanted beam ends at the edge it meets first. At PI / 4, with 2.5 cells to the right and 4.5
  // above, that is 2.5 / 0.707, about 3.5 cells.
  const double wide = std::abs(right) > HARDLY ? across / std::abs(right) : 1e9;
  const double tall = std::abs(up) > HARDLY ? along / std::abs(up) : 1e9;
  return std::min(wide, tall) * CELL;
}

// Exactly through the cells that it breaks.
double rotationOf(const GameObject& piece) {
  // The directed pictures hang downward, and the signs turn that into the grid's direction. A step
  // of (0, -1) gives atan2(0, 1) = 0 and stays as drawn; a step of (1, 0) gives -PI / 2 and points
  // right.
  const Direction way = direction(piece.data().text());
  return std::atan2(-stepX(way), -stepY(way));
}

}  // namespace

// The config switch silences the sounds of the break too, as the return comes before them. Without
// a model there is nothing to read, so the sprite must still have its piece when this is called.
void BreakEffects::createMatchEffectOnSprite(GameSprite& sprite) {
  GameObject* piece = sprite.model();
  if (!GameConfig::SPECIAL_PIECES_EFFECTS_ENABLED || !piece) return;
  // A piece that takes several hits plays its reduceSound until the last one: with an explodeNum
  // of 3, counts 1 and 2 play it and 3 plays explodeSound. A piece without a reduceSound plays
  // explodeSound on each hit.
  const bool isLastHit = piece->explodeCount >= piece->explodeNum || piece->reduceSound.empty();
  Sounds::playSound(isLastHit ? piece->explodeSound : piece->reduceSound);
  if (piece->type() == GameObjectType::DROP_DOWN_COLLECTIBLE) {
    DisplayUtils::resetPivot(sprite);
    DisplayUtils::movePivot(sprite, GameSprite::HALF, GameSprite::CELL);
    poofEffect(sprite);
  }
  // This goes by morphType and not by breakType, so a swirl can come on top of a break that has a
  // row in BREAKS.
  if (piece->morphType == BreakType::RAINBOW || piece->morphType == BreakType::PINWHEEL) {
    // Two of them have a sound of their own.
    const bool isDouble =
        piece->type() == GameObjectType::RAINBOW ||
        _services.engine.sounds->group("sounds").isPlaying(Sounds::SOUND_EXPLODE_DOUBLE_RAINBOW);
    // A double only drops this sound; the swirl is shown either way.
    if (!isDouble) Sounds::playSound(Sounds::SOUND_EXPLODE_RAINBOW, 0, false, true);
    piece->morphType == BreakType::RAINBOW ? rainbowEffect(sprite) : pinwheelEffect(sprite);
  }
  sprite.showEffect("break");
  playBreakType(sprite);
  // A piece on another kind of board gets no badge, and neither does one with a count of 0.
  if (const auto* board = dynamic_cast<const Board*>(&piece->board())) {
    if (const int count = board->game().collectionBadge(*piece)) plusNumEffect(sprite, count);
  }
}

// Plays the row for breakType in a fixed order: sound, stripes, blast, then the extras of single
// types. The circle closes each of them except GATE and DOUBLE_RAINBOW, which return before it.
// The sprite must have a model.
void BreakEffects::playBreakType(GameSprite& sprite) {
  const GameObject& piece = *sprite.model();
  const rt::Point place = placeOf(sprite);
  const Break* look = nullptr;
  for (const Break& each : BREAKS) {
    if (each.type == piece.breakType) look = &each;
  }
  if (!look) {
    const bool isSwirling = piece.morphType == BreakType::RAINBOW || piece.morphType == BreakType::PINWHEEL;
    // circleEffectOn is asked only here; a type that has a row shows its circle regardless of it.
    if (sprite.circleEffectOn && !isSwirling) CIRCLE.show(_services, place);
    return;
  }
  Sounds::playSound(look->sound);
  for (int eighths : look->stripes) columnEffect(sprite, eighths * PI / 4, look->width);
  if (look->bomb > 0) bombEffect(place, look->bomb, look->pace);
  switch (look->type) {
    case BreakType::GATE:
      return;
    case BreakType::DOUBLE_RAINBOW:
      // A rainbow first shakes the board and sends the wave 0.3 seconds later. Another piece with
      // this break sends it at once.
      return piece.type() == GameObjectType::RAINBOW ? gather(place) : doubleRainbowEffect(place);
    case BreakType::SMALL_X:
      for (int side : {-1, 1}) THIN_STRIPE.show(_services, place, {.rotation = side * PI / 4});
      break;
    case BreakType::CHEESECAKE:
      columnEffectFromObject(sprite);
      break;
    case BreakType::SODA:
      sodaEffectFromObject(sprite);
      break;
    default:
      break;
  }
  CIRCLE.show(_services, place);
}

void BreakEffects::columnEffect(GameSprite& sprite, double rotation, double radius) {
  // It grows both ways alike, and the board's edge cuts off what is too long.
  const double reach = std::max(reachOf(*sprite.model(), rotation), reachOf(*sprite.model(), rotation + PI));
  // EffectPicture multiplies the length by the scale, so the width is divided out here. With a
  // reach of 540 and a width of 3, the length is 540 / 810 and the stretch 3 * 540 / 810 = 2, the
  // same as for a width of 1.
  STRIPE.show(_services, placeOf(sprite),
              {.scale = radius, .length = reach / (STRIPE_REACH * radius), .rotation = rotation},
              stripeOf(*sprite.model()));
}

// The pivot of 0 puts the whole picture on one side of the piece, so twice STRIPE_REACH has to
// cover the way to the edge. reachOf() takes 0 as up while the picture hangs down, hence the added
// PI.
void BreakEffects::columnEffectFromObject(GameSprite& sprite) {
  const GameObject& piece = *sprite.model();
  const double rotation = rotationOf(piece);
  // Downward before it is turned, and as a whole.
  const double length = reachOf(piece, rotation + PI) / (2 * STRIPE_REACH);
  DIRECTED_STRIPE.show(_services, placeOf(sprite), {.length = length, .rotation = rotation}, stripeOf(piece));
}

void BreakEffects::sodaEffectFromObject(GameSprite& sprite) {
  const GameObject& piece = *sprite.model();
  // A sprite without a part of this name just skips the step.
  if (rt::DisplayObject* hat = sprite.find("soda_hat")) hat->setVisible(false);
  SODA_STRIPE.show(_services, placeOf(sprite),
                   {.rotation = rotationOf(piece), .color = name2Color(piece.color())});
}

// Glow, star and sparks start at once, and the BANG layers follow after 0.15 seconds times the
// pace: 0.075 for a BOMB at 0.5, 0.09 for a BIG_BOMB at 0.6. All parts share one manner, so they
// stay in step at any size and pace.
void BreakEffects::bombEffect(rt::Point place, double scale, double timeScale) {
  const Manner manner = {.scale = scale, .time = timeScale};
  BOMB_GLOW.show(_services, place, manner);
  BOMB_STAR.show(_services, place, manner);

  const auto sparks = rt::make<rt::Container>();
  for (rt::Point each : SPARKS) {
    const auto spark = rt::make<rt::Image>(_services.texture(BOMB_SPARKS.texture));
    spark->setPivot(spark->ownWidth() / 2, spark->ownHeight() / 2);
    spark->setPosition(each.x, each.y);
    // Sparks grow more slowly than the bomb: the factor is 0.575 for a size of 0.3 and 0.75 for a
    // size of 1. The container's scale comes on top.
    spark->setScale(_services.random.between(0.3, 0.55) * (0.5 + scale / 4));
    sparks->addChild(spark);
  }
  // The timer below is tied to this container, which must outlast it. It does at any pace, as it
  // stays for 0.5 seconds and the timer takes 0.15, both times the same pace.
  BOMB_SPARKS.play(_services, sparks, place, manner);
  // With the board go the sparks, and with them what they were to bring.
  _services.engine.pausable.after(BANG_DELAY * timeScale, *sparks, [this, place, manner] {
    for (const EffectPicture& part : BANG) part.show(_services, place, manner);
  });
}

void BreakEffects::doubleRainbowEffect(rt::Point place, std::string_view ring) {
  BANG_RAYS.show(_services, place);
  WAVE.show(_services, place, {}, ring);
}

void BreakEffects::swell(GameSprite& sprite) {
  SWELL_LIGHT.show(_services, placeOf(sprite));
  SWELL.show(_services, placeOf(sprite));
}

// The board trembles before it's swept.
void BreakEffects::gather(rt::Point place) {
  // The shake and the timer both hang on the view's container, so without a view no wave comes
  // either.
  if (!_services.view) return;
  rt::DisplayObject& board = _services.view->container();
  // The trembling lasts twice the wait, so it goes on for 0.3 seconds after the wave has started.
  rt::make<ShakeController>(_services.engine.pausable, board)->shake(2 * GATHERS, 10, 10, true);
  _services.engine.pausable.after(GATHERS, board, [this, place] { doubleRainbowEffect(place); });
}

// The piece turns one way and the swirl the other, since SWIRL's goal is negative.
void BreakEffects::rainbowEffect(GameSprite& sprite) {
  spin(sprite, 0.5, 1);
  swirl(sprite, {});
}

// This also works on a sprite that has lost its piece, which then gets the white of NONE.
void BreakEffects::pinwheelEffect(GameSprite& sprite) {
  spin(sprite, 0.75, -1);
  const MatchColor color = sprite.model() ? sprite.model()->color() : MatchColor::NONE;
  swirl(sprite, {.color = tintOf(color).pinwheel}, Name::pinwheelPS);
}

// One of them reaches over all cells around it. A whole board full would be a wallpaper.
void BreakEffects::swirl(GameSprite& sprite, Manner manner, std::string_view texture) {
  const rt::Point place = placeOf(sprite);
  // Pictures that have gone leave empty weak references. They are dropped first, because the loop
  // below reads each one without a check.
  std::erase_if(_swirls, [](const auto& swirl) { return !swirl; });
  for (const rt::Weak<rt::DisplayObject>& other : _swirls) {
    // A swirl two cells away still counts as near, and one three cells away doesn't. The piece
    // then keeps its spin but gets no swirl of its own.
    if ((place - rt::Point{other->x(), other->y()}).length() < 2.1 * GameSprite::CELL) return;
  }
  // This replaces any rotation in the manner that was passed in.
  manner.rotation = _services.random.between(0, 2 * PI);
  if (const auto shown = SWIRL.show(_services, place, manner, texture)) _swirls.emplace_back(shown);
}

void BreakEffects::spin(GameSprite& sprite, double seconds, double turns) {
  // Starting from 0 and going by whole turns, the sprite ends upright whatever its angle was
  // before.
  sprite.setRotation(0);
  _services.engine.pausable.tween(sprite, seconds).to("rotation", turns * 2 * PI).ease(Ease::sineInOut);
}

// The sprite shrinks to 0.375 while the rings close, then comes back to 0.75, not to full size,
// after 0.65 seconds in all. The second tween's delay is the length of the first; change them
// together, or both would pull at the scale at once.
void BreakEffects::DoSuckInEffect(GameSprite& sprite) {
  for (const EffectPicture& part : SUCK_IN)
    part.show(_services, placeOf(sprite), {.rotation = _services.random.between(1, 5)});
  rt::Tweens& tweens = _services.engine.pausable;
  tweens.tween(sprite, 0.45).to("scale", 0.375).ease(Ease::cubicOut);
  tweens.tween(sprite, 0.2).delay(0.45).to("scale", 0.75).ease(Ease::cubicIn);
}

void BreakEffects::changeColorEffect(GameSprite& sprite) {
  COLOR_RING.show(_services, placeOf(sprite));
}

void BreakEffects::placeBubbleEffect(rt::Point place) {
  BUBBLE_POP.show(_services, place);
}

// The sprite must still have its model, whose colour picks the tint.
void BreakEffects::poofEffect(GameSprite& sprite) {
  const rt::Ref<rt::DisplayObject> clouds = POOF.show(_services, placeOf(sprite));
  if (!clouds) return;
  // The rise takes 1 second and the clouds stay for 0.6 + 0.5 = 1.1, so it isn't cut short.
  _services.engine.pausable.tween(*clouds, 1).by("y", -35);
  const Tint& tint = tintOf(sprite.model()->color());
  // Red is the colour they are drawn in and needs no filter; NONE is left red as well.
  if (tint.hue == 0) return;
  const auto filter = rt::make<rt::ColorFilter>();
  filter->setHue(tint.hue);
  filter->setBrightness(tint.brightness);
  filter->setContrast(tint.contrast);
  clouds->setFilter(filter);
}

// The count becomes part of the texture's name, so 3 asks for collection_plus_3. If there is no
// such texture, show() draws no badge and only the rays are seen.
void BreakEffects::plusNumEffect(GameSprite& sprite, int count) {
  BADGE_RAYS.show(_services, placeOf(sprite));
  BADGE.show(_services, placeOf(sprite), {}, "collection_plus_" + std::to_string(count));
}

void BreakEffects::shine(GameSprite& sprite) {
  constexpr double RATE = 30;
  const auto clip = rt::make<rt::MovieClip>(_services.assets.getTextures("shine_00"), RATE);
  if (!_services.view || clip->frameCount() == 0) return;
  clip->setPivot(clip->ownWidth() / 2, clip->ownHeight() / 2);
  clip->setPosition(sprite.x(), sprite.y());
  // Played once, so that it completes and the listener below can take it off the stage.
  clip->setLooping(false);
  clip->on("complete", *clip, [&clip = *clip](rt::Event&) { clip.removeFromParent(true); });
  _services.view->addEffect(clip);
  // The clip is advanced by engine.frames and not by the pausable tweens that drive the other
  // pictures.
  _services.engine.frames.add(*clip);
}

}  // namespace match
