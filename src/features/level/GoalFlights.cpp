/*
 * Lets a picture of a collected piece fly from its cell to the panel, where the goal's tile or the
 * counter of moves reacts on landing. Board events start it: a picture is laid over the piece, its
 * end is worked out in the board's coordinates, and a `Flight` carries both, with what happens on
 * landing, through the tweens. A popsicle swings first and then takes the same path. Flights share
 * a count for each key, which makes those in quick succession slower, so that they don't land at
 * once.
 */
#include "features/level/GoalFlights.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "app/display/DisplayUtils.h"
#include "model/GameObject.h"
#include "runtime/motion/Timeline.h"
#include "view/sprites/SodaSprite.h"

namespace match {
namespace {

using Type = GameObjectType;

// A flight takes 0.7 seconds at least and 1.5 at most, as `secondsFor` counts from 1 to 5.
constexpr double FLIGHT = 0.5, LONGER = 0.2;
constexpr int LONGEST = 5;

// Pieces that have many looks fly as the one that the panel shows.
constexpr Type SHOWN_AS_GOAL[] = {Type::BROWNIE_PLATE, Type::LAVA_CAKE,       Type::COLOR_PIE,
                                  Type::COLOR_PIE_5,   Type::CANDY_BUTTERFLY, Type::DIAGONAL_COLOR_SPLASHER,
                                  Type::SODA};

std::string pictureOf(const GameObject& piece, const std::string& target) {
  // A modifier goes before the type: a piece that carries one flies as the modifier, even a
  // popsicle.
  if (piece.modifier()) return piece.modifier()->textureName();
  if (piece.type() == Type::POPSICLE)
    return piece.fieldWidth() == piece.fieldHeight() ? "popsicle_square" : "popsicle_rectangle";
  const bool isShownAsGoal =
      std::find(std::begin(SHOWN_AS_GOAL), std::end(SHOWN_AS_GOAL), piece.type()) != std::end(SHOWN_AS_GOAL);
  return isShownAsGoal ? target : piece.textureName(true);
}

}  // namespace

void GoalFlights::onCreated() {
  BoardEvents& events = _screen.board().events;
  events.on<&GoalFlights::onCollectGoal>(BoardEventType::COLLECT_GOAL, *this);
  events.on<&GoalFlights::onPlusMoves>(BoardEventType::PLUS_MOVES, *this);
}

void GoalFlights::onCollectGoal(const BoardEvent& event) {
  const GameObject& piece = *event.object;
  const std::string name = pictureOf(piece, event.goal->getTargetTextureName());
  const rt::Ref<LevelPanel> panel = _screen.scoreElement();
  const rt::Ref<RecipeObjective> tile = panel ? panel->getObjective(*event.goal) : nullptr;
  // Without a panel, a tile for this goal or a picture's name, nothing flies.
  if (!tile || name.empty()) return;
  // Picture, size and type are taken from the piece now, since the delayed part runs later and
  // must not rely on the piece still being there.
  const Picture picture = makePicture(name, piece);
  const rt::Point cells{static_cast<double>(piece.fieldWidth()), static_cast<double>(piece.fieldHeight())};
  const bool isPopsicle = piece.type() == Type::POPSICLE;
  // It sets off when its piece is seen to break.
  _services.engine.pausable.after(std::max(piece.animationOffset, 0.0), *this, [=, this] {
    // The panel may have been replaced during the wait. The picture isn't on the board yet, so
    // there is nothing to remove.
    if (tile->isDisposed()) return;
    GameView& view = _screen.view();
    view.addEffect(picture);
    const Flight flight{name, picture, placeOf(*tile), secondsFor(name), [tile] { tile->animate(); }};
    if (isPopsicle) {
      popsicleToScoreAnimation(flight, cells);
    } else {
      // As large as its tile when it lands.
      const double scale = panel->scale() / view.container().parent()->scale();
      // The picture is scaled by the board's container too, so that scale is divided out: a panel
      // at 0.8 and a container at 1.6 give 0.5.
      _services.engine.pausable.tween(*picture, flight.seconds).to("scale", scale).ease(rt::Ease::quadIn);
      spriteToScoreAnimation(flight);
    }
  });
}

void GoalFlights::onPlusMoves(const BoardEvent& event) {
  const rt::Ref<LevelPanel> panel = _screen.scoreElement();
  if (!panel) return;
  const std::string key = event.object->textureName(true);
  const Picture picture = makePicture("plus2", *event.object);
  _screen.view().addEffect(picture);
  // The offset is on the panel only while the picture flies; landing takes the same number off
  // again.
  panel->limitOffset += event.number;
  rt::DisplayObject& counter = *panel->limitText();
  // Aims at a point 0.4 of the counter's width from its origin.
  const rt::Point end = placeOf(counter, {0.4 * counter.width(), 0});
  spriteToScoreAnimation({key, picture, end, secondsFor(key), [this, panel, moves = event.number] {
                            // Taken off before `updateUI`, so that the refresh sees the new
                            // offset. Only the bounce needs a panel that is still alive.
                            panel->limitOffset -= moves;
                            _screen.updateUI();
                            if (panel->isDisposed()) return;
                            rt::Tweens& tweens = _services.engine.plain;
                            tweens.tween(*panel->limitText(), 0.065).to("scaleY", 1.2);
                            // Starts when the first tween ends, so the counter stretches and falls
                            // back within 0.13 seconds.
                            tweens.tween(*panel->limitText(), 0.065).delay(0.065).to("scaleY", 1);
                          }});
}

// Covers the piece's cell.
GoalFlights::Picture GoalFlights::makePicture(const std::string& name, const GameObject& piece) const {
  // A plain bottle gets its picture by its colour, and `name` isn't used for it.
  const bool isBottle = piece.type() == Type::SODA && !piece.modifier();
  Picture picture;
  if (isBottle) {
    picture = SodaSprite::createSprite(_services.assets, piece.color()).whole;
  } else {
    picture = rt::make<rt::Image>(_services.texture(name));
  }
  const rt::Point centre = GameSprite::placeOf(piece);
  // The position is that of the corner, hence half a cell back from the centre.
  picture->setPosition(centre.x - GameSprite::HALF, centre.y - GameSprite::HALF);
  return picture;
}

rt::Point GoalFlights::placeOf(const rt::DisplayObject& goal, rt::Point offset) const {
  // Goes from the goal's own coordinates to those in which the picture flies. It's worked out
  // once, so the end doesn't follow a panel that moves later.
  return goal.matrixTo(&_screen.view().container()).apply(offset);
}

double GoalFlights::secondsFor(const std::string& key) {
  // A new key begins at 0: the first flight takes 0.7 seconds, the second 0.9, and from the fifth
  // on 1.5.
  int& inARow = _tweenDelayMultiplier[key];
  inARow = std::min(inARow + 1, LONGEST);
  return FLIGHT + inARow * LONGER;
}

// Straight up, in a slight bow: the board below is where the player looks.
void GoalFlights::spriteToScoreAnimation(const Flight& flight) {
  const rt::Point start{flight.picture->x(), flight.picture->y()};
  constexpr double BOW = 40;
  // From (300, 400) to (100, 0) the way leads through (160, 200), 40 to the left of the straight
  // line.
  const rt::Point middle{std::trunc((start.x + flight.end.x) / 2) - BOW,
                         std::trunc((start.y + flight.end.y) / 2)};
  _services.engine.pausable.tween(*flight.picture, flight.seconds)
      .through({middle, flight.end})
      .ease(rt::Ease::linear)
      .owner(*this)
      .then([this, flight] {
        // The first landing clears the count, so the next flight of that key takes 0.7 seconds
        // again, even if others are still in the air.
        _tweenDelayMultiplier.erase(flight.key);
        flight.picture->removeFromParent(true);
        flight.landed();
      });
}

// It wriggles free before it sets off, and turns upright.
void GoalFlights::popsicleToScoreAnimation(Flight flight, rt::Point cells) {
  constexpr double SWINGS[] = {-0.25, 0.25, -0.25, 0.25, -0.25, 0.25, 0};
  rt::DisplayObject& picture = *flight.picture;
  // Measured in its own coordinates, so turning and scaling don't change it; the pivot needs
  // exactly that.
  const rt::Rect drawn = picture.bounds(&picture);
  const bool isTurned = cells.x > cells.y;
  if (isTurned) picture.setRotation(std::numbers::pi / 2);
  if (cells.x != cells.y) {
    // Lengths follow the picture's own axes, which are swapped on a turned one. Cells of 1 by 2
    // and of 2 by 1 both give a scale of 2 each way. A square one skips this and keeps its scale.
    picture.setScaleX(isTurned ? 2 * cells.y : cells.y);
    picture.setScaleY(isTurned ? cells.x : 2 * cells.x);
  }
  // It swings about its middle. The position then stands for the middle too, so it's moved by half
  // the size below.
  picture.setPivot(drawn.width / 2, drawn.height / 2);
  // Read after turning and scaling, as it's the size seen on the board that counts.
  const rt::Point half{picture.width() / 2, picture.height() / 2};
  picture.setPosition(picture.x() + half.x, picture.y() + half.y);
  // A turned one lands upright, so its halves change places: lying 200 by 100, it starts 100 and
  // 50 further, but ends 50 and 100 further.
  flight.end = flight.end + (isTurned ? rt::Point{half.y, half.x} : half);

  const rt::Ref<rt::Timeline> wiggle = _services.engine.pausable.timeline(*this);
  // The angles are absolute and the last is 0, so a turned one also ends upright, after seven
  // swings of 0.1 seconds.
  for (const double angle : SWINGS)
    wiggle->tween(picture, 0.1).to("rotation", angle).ease(rt::Ease::quadInOut);
  wiggle->then([this, flight] {
    // Runs beside the flight and for just as long, in place of the scaling to the tile that other
    // pieces get.
    _services.engine.pausable.tween(*flight.picture, flight.seconds).to("scale", 1.2);
    spriteToScoreAnimation(flight);
  });
  wiggle->play();
}

}  // namespace match
