/*
 * Turns what the board reports into sprites, tweens and sounds, and holds the board back until the
 * motions that count have been seen. Calls such as explode() or fall() start their motion and
 * stretch `_until` through wait(); advance() moves the clock and the falls, and once the clock
 * reaches `_until`, finishStep() disposes the broken pieces, runs the queued calls and lets the
 * board go on. Grid rows count upwards from the bottom, while the screen's y runs down. Beams,
 * rings and stars take no part in the waiting and may outlast the step that began them.
 */
#include "ui/BoardShow.h"

#include <algorithm>
#include <cmath>

#include "assets/Sounds.h"
#include "model/Board.h"
#include "runtime/stage/Quad.h"
#include "runtime/stage/Shape.h"

namespace match {
namespace {

// Sweets gather speed like real ones, up to a pace that the eye can follow: in cells a second.
constexpr double GRAVITY = 40, TOP_SPEED = 12;
// In seconds. The board waits for the first three; a star flies without holding it up.
constexpr double SWAP_TIME = 0.2, BURST_TIME = 0.26, FLIGHT_TIME = 0.55, STAR_TIME = 0.7;

// The time to fall so many cells from rest. Top speed is reached after 12 * 12 / 80 = 1.8 cells,
// which take 0.3 s; from there the time grows evenly, so 3 cells take 0.3 + 1.2 / 12 = 0.4 s.
double fallTime(double cells) {
  const double reached = TOP_SPEED * TOP_SPEED / (2 * GRAVITY);
  return cells <= reached ? std::sqrt(2 * cells / GRAVITY)
                          : TOP_SPEED / GRAVITY + (cells - reached) / TOP_SPEED;
}

// The inverse of fallTime(): the cells covered after so many seconds, 1.8 at 0.3 s and 3 at 0.4 s.
// The two must change together, or a step would end before its pieces have landed or long after.
double fallen(double seconds) {
  const double rising = TOP_SPEED / GRAVITY;
  return seconds <= rising ? GRAVITY * seconds * seconds / 2
                           : TOP_SPEED * rising / 2 + (seconds - rising) * TOP_SPEED;
}

// Measures the way as moveFall() does, by rows alone; if one of them counted differently, the time
// waited would no longer fit the fall.
double lengthOf(const std::vector<rt::Point>& points) {
  double length = 0;
  // A slide counts as the row that it goes down.
  for (size_t i = 1; i < points.size(); ++i) length += std::abs(points[i].y - points[i - 1].y);
  return length;
}

// How a special's break is heard and seen: beams at these angles (in quarters of a half turn), so many cells
// wide, and a ring that reaches so many cells.
struct BreakLook {
  BreakType type;
  std::string_view sound;
  std::vector<int> beams;
  double width = 1;
  double ring = 0;
};
// Angle 0 lies along the row and 2 along the column; 1 and 3 are the diagonals. A type without an
// entry gets no beam, ring or extra sound from here.
const BreakLook BREAKS[] = {
    {BreakType::ROW, Sounds::SOUND_EXPLODE_ROW_COLUMN, {0}},
    {BreakType::COLUMN, Sounds::SOUND_EXPLODE_ROW_COLUMN, {2}},
    {BreakType::CROSS, Sounds::SOUND_EXPLODE_CROSS, {0, 2}},
    {BreakType::BIG_CROSS, Sounds::SOUND_EXPLODE_BIG_CROSS, {0, 2}, 3, 2},
    {BreakType::X, Sounds::SOUND_EXPLODE_X, {1, 3}},
    {BreakType::SMALL_X, Sounds::SOUND_EXPLODE_SMALL_X, {1, 3}, 0.5},
    {BreakType::BOMB_X, Sounds::SOUND_EXPLODE_EIGHT_DIRECTION, {0, 1, 2, 3}, 1, 3},
    {BreakType::EIGHT_DIRECTION, Sounds::SOUND_EXPLODE_EIGHT_DIRECTION, {0, 1, 2, 3}},
    {BreakType::BOMB, Sounds::SOUND_EXPLODE_BOMB, {}, 1, 2.5},
    {BreakType::BIG_BOMB, Sounds::SOUND_EXPLODE_DOUBLE_BOMB, {}, 1, 4},
    {BreakType::SMALL_BOMB, Sounds::SOUND_EXPLODE_SMALL_BOMB, {}, 1, 1.5},
    {BreakType::DOUBLE_RAINBOW, Sounds::SOUND_EXPLODE_DOUBLE_RAINBOW, {}, 1, 9},
};

}  // namespace

BoardShow::BoardShow(Shop& shop)
    : _shop(shop),
      _tiles(rt::make<rt::Container>()),
      _pieces(rt::make<rt::Container>()),
      _effects(rt::make<rt::Container>()),
      _mark(rt::make<rt::Image>(texture("piece_selector_0"))) {
  // The order of adding is the order of drawing: tiles, then pieces, then effects. The selection
  // mark lives among the effects, so it lies over the pieces and stays when boardReset() empties
  // their layer.
  for (const rt::Ref<rt::Container>& layer : {_tiles, _pieces, _effects}) {
    layer->setTouchable(false);
    addChild(layer);
  }
  _mark->setPivot(CELL / 2, CELL / 2);
  _mark->setVisible(false);
  _effects->addChild(_mark);
}

void BoardShow::onDispose() {
  if (_board) _board->dispose();
  rt::Container::onDispose();
}

// Row 0 is the lowest: on a board 9 rows high, cell (0, 0) has its middle 0.5 cells from the left
// and 8.5 from the top. Rows from the board's height upwards give a negative y, which is where
// pieces wait to fall in.
rt::Point BoardShow::centreOf(int x, int y) const {
  return {(x + 0.5) * CELL, ((_board ? _board->height() : 0) - y - 0.5) * CELL};
}

// Undoes centreOf(). Rounding down rather than towards zero keeps a point just left of the board
// in column -1 instead of column 0. Needs a board, and fills x and y even when the answer is
// false.
bool BoardShow::cellAt(rt::Point point, int& x, int& y) const {
  x = static_cast<int>(std::floor(point.x / CELL));
  y = _board->height() - 1 - static_cast<int>(std::floor(point.y / CELL));
  return _board->isOnBoard(x, y);
}

void BoardShow::select(const GameObject* piece) {
  _mark->setVisible(piece);
  if (!piece) return;
  const rt::Point place = centreOf(piece->xGrid(), piece->yGrid());
  _mark->setPosition(place.x, place.y);
  // Starts a little too large and settles, so that a new choice is noticed.
  _mark->setScale(1.15);
  _engine.pausable.tween(*_mark, 0.2).to("scale", 1).ease(rt::Ease::backOut);
}

// Null for a piece without a view, or with one that isn't an image; callers have to check.
rt::Image* BoardShow::spriteOf(const GameObject& piece) const {
  return dynamic_cast<rt::Image*>(piece.view.get());
}

// An empty place is still a cell of the board; a place outside the grid, or one held by an
// off-board object, is a hole.
bool BoardShow::isCell(int x, int y) const {
  if (!_board->isOnBoard(x, y)) return false;
  const GameObject* piece = _board->getObject(x, y);
  return !piece || !isOffBoard(piece->type());
}

// A tray of painted wood that follows the board's outline: the same shapes three times, each a little
// smaller.
void BoardShow::layTiles() {
  _tiles->removeChildren(0, -1, true);
  struct Layer {
    double grown, corner;
    uint32_t color;
  };
  // From the largest to the smallest, with every cell of one colour laid before the next colour
  // begins. What stays visible of the outer two are rims 3 and 6 units wide; finishing cell by
  // cell would paint a neighbour's outer rim over the inner colours.
  for (const Layer& layer : {Layer{14, 24, 0x8A4419}, Layer{11, 21, 0xD98A45}, Layer{5, 15, 0x5B2450}}) {
    // Round at the outline's corners; straight from each cell's middle to its neighbours'.
    auto joint = [&](int x, int y, double across, double down) {
      rt::Ref<rt::Quad> shape = rt::make<rt::Quad>(across, down, layer.color);
      const rt::Point middle = centreOf(x, y);
      // The shorter side tells the direction: a joint starts at the cell's middle along its way
      // and is centred across it. This relies on `size` being larger than CELL, as it is for each
      // layer here.
      shape->setPosition(middle.x - (across < down ? 0 : across / 2),
                         middle.y - (down < across ? 0 : down / 2));
      _tiles->addChild(shape);
    };
    const double size = CELL + 2 * layer.grown;
    for (int y = 0; y < _board->height(); ++y) {
      for (int x = 0; x < _board->width(); ++x) {
        if (!isCell(x, y)) continue;
        rt::Ref<rt::Shape> shape = rt::make<rt::Shape>(size, size, layer.corner);
        shape->setFill(layer.color);
        shape->setPosition(x * CELL - layer.grown, (_board->height() - 1 - y) * CELL - layer.grown);
        _tiles->addChild(shape);
        // Looking to the right and downwards is enough, since the neighbour on the left or above
        // has already made the joint between the two.
        if (isCell(x + 1, y)) joint(x, y, CELL, size);
        if (isCell(x, y - 1)) joint(x, y, size, CELL);
      }
    }
  }
  for (int y = 0; y < _board->height(); ++y) {
    for (int x = 0; x < _board->width(); ++x) {
      if (!isCell(x, y)) continue;
      rt::Ref<rt::Image> tile = rt::make<rt::Image>(texture((x + y) % 2 ? "dark_tile" : "light_tile"));
      tile->setPosition(x * CELL, (_board->height() - 1 - y) * CELL);
      _tiles->addChild(tile);
      // A collector is drawn with the tiles, at the lower edge of its cell, and so lies behind the
      // pieces.
      if (!_board->getObject(x, y, GameObjectType::COLLECTOR)) continue;
      rt::Ref<rt::Image> collector = rt::make<rt::Image>(texture("collector"));
      collector->setPosition(x * CELL, (_board->height() - y) * CELL - 14);
      collector->setAlpha(0.9);
      _tiles->addChild(collector);
    }
  }
  _tiles->flatten();
}

void BoardShow::boardBuilt() {
  layTiles();
  // Places in the list may be empty, and added() passes over pieces that have a view already.
  for (const rt::Ref<GameObject>& piece : _board->objects()) {
    if (piece) added(*piece);
  }
  // The clip leaves 20 units free at the sides and below but none above, so pieces waiting over
  // the top row stay unseen until they fall in.
  _pieces->setClip({-20, 0, _board->width() * CELL + 40, _board->height() * CELL + 20});
}

// Drops what was under way without finishing it: queued calls are not run, and broken pieces are
// released without the dispose() that finishStep() would give them. `_until` goes back to the
// present, so that an old wait can't hold up the next board.
void BoardShow::boardReset() {
  _busy = false;
  _until = _time;
  _falls.clear();
  _broken.clear();
  _done.clear();
  _pieces->removeChildren(0, -1, true);
  select(nullptr);
}

// Gives a piece its sprite once; other layers, and pieces without a texture name, get none. The
// sprite is placed by the piece's present grid position, so that has to be set before.
void BoardShow::added(GameObject& piece) {
  if (piece.layer() != Layer::PIECES || piece.view) return;
  const std::string name = piece.textureName();
  if (name.empty()) return;
  rt::Ref<rt::Image> sprite = rt::make<rt::Image>(texture(name));
  sprite->setPivot(CELL / 2, CELL / 2);
  const rt::Point place = centreOf(piece.xGrid(), piece.yGrid());
  sprite->setPosition(place.x, place.y);
  piece.view = sprite;
  _pieces->addChild(sprite);
  // A special appears in the middle of things and shows it.
  if (piece.type() == GameObjectType::MATCH_OBJECT || piece.yGrid() >= _board->height() || !_busy) return;
  sprite->setScale(0.4);
  _engine.pausable.tween(*sprite, 0.3).to("scale", 1).ease(rt::Ease::backOut);
}

void BoardShow::removed(GameObject& piece) {
  if (rt::Image* sprite = spriteOf(piece)) sprite->removeFromParent(true);
}

void BoardShow::changed(GameObject& piece) {
  if (rt::Image* sprite = spriteOf(piece)) sprite->setTexture(texture(piece.textureName()));
}

// The wait comes before the look for a sprite, so a piece without one takes the same time. The
// same holds in fall().
void BoardShow::addPosition(GameObject& piece, int x, int y) {
  wait(SWAP_TIME);
  rt::Image* sprite = spriteOf(piece);
  if (!sprite) return;
  const rt::Point place = centreOf(x, y);
  _engine.pausable.tween(*sprite, SWAP_TIME).to("x", place.x).to("y", place.y).ease(rt::Ease::sineInOut);
}

// Turns the path into points in cells. The first lies `distance` rows above the piece's grid
// position: a piece at row 8 with distance 2 starts at row 10.
void BoardShow::fall(GameObject& piece, const DropPath& path, int distance) {
  Fall fall;
  fall.sprite = spriteOf(piece);
  // Pieces out of one spawner come as a column, each a cell above the one before.
  fall.points.push_back({piece.xGrid() + 0.0, piece.yGrid() + 0.0 + distance});
  for (int i = 0; i < path.count; ++i) {
    const PathPoint& point = path.points[static_cast<size_t>(i)];
    // Out of a portal a piece comes from one row above the outlet, so that it is seen to slide in
    // rather than to appear there.
    if (point.fromPortalOutlet) fall.points.push_back({point.x + 0.0, point.y + 1.0});
    fall.points.push_back({point.x + 0.0, point.y + 0.0});
  }
  // The small extra keeps the end of the step behind the landing, even when the sums of the frame
  // times round differently.
  wait(fallTime(lengthOf(fall.points)) + 0.02);
  if (fall.sprite) _falls.push_back(std::move(fall));
}

// Finds the place anew from the whole time elapsed, by taking the legs off the distance one after
// another. With two legs of one cell each and 1.5 cells fallen, the first uses up 1 and the piece
// stands halfway down the second. A leg without height is passed at once, which also keeps the
// division below from meeting a zero.
void BoardShow::moveFall(Fall& fall, double seconds) {
  fall.elapsed += seconds;
  double left = fallen(fall.elapsed);
  rt::Point place = fall.points.back();
  bool landed = true;
  for (size_t i = 1; i < fall.points.size(); ++i) {
    const rt::Point from = fall.points[i - 1], to = fall.points[i];
    const double length = std::abs(to.y - from.y);
    if (left < length) {
      place = from + (to - from) * (left / length);
      landed = false;
      break;
    }
    left -= length;
  }
  const rt::Point centre = {(place.x + 0.5) * CELL, (_board->height() - place.y - 0.5) * CELL};
  fall.sprite->setPosition(centre.x, centre.y);
  const int x = static_cast<int>(std::lround(place.x)), y = static_cast<int>(std::lround(place.y));
  // Hidden while the nearest cell is a hole in the board. Rows above the board don't count as
  // holes; there the clip does the hiding.
  fall.sprite->setVisible(landed || y >= _board->height() || isCell(x, y));
  if (!landed) return;
  rt::Image& sprite = *fall.sprite;
  // An empty sprite is the sign by which advance() drops this fall.
  fall.sprite = nullptr;
  // The piece may have been removed on its way, and its sprite disposed with it, while the fall
  // still held on to it.
  if (sprite.isDisposed()) return;
  // Lands with a squash.
  sprite.setScaleY(0.86);
  sprite.setScaleX(1.08);
  _engine.pausable.tween(sprite, 0.22).to("scaleX", 1).to("scaleY", 1).ease(rt::Ease::backOut);
}

// One for each colour, since all that an emitter has sent out share its settings.
rt::ParticleSystem* BoardShow::emitter(std::string_view name, MatchColor color) {
  for (const Emitter& known : _emitters) {
    if (known.name == name && known.color == color) return known.system.get();
  }
  const rt::XmlElement* config = _shop.assets().getPex(name);
  // Without a configuration there is no emitter, and burst() goes on without these particles.
  if (!config) return nullptr;
  const rt::XmlElement* picture = config->child("texture");
  auto system = rt::make<rt::ParticleSystem>(config, picture ? texture(picture->attribute("name")) : nullptr);
  const uint32_t tint = name2Color(color);
  // Lifts each channel so that dark colours still glow: 0 becomes 0.45 and 255 becomes 1. The
  // multiplication comes before the division and is done in doubles, so nothing is cut off to
  // whole numbers.
  auto lighter = [tint](int shift) { return 0.45 + 0.55 * ((tint >> shift) & 255) / 255; };
  rt::ParticleSettings& settings = system->settings();
  for (rt::ParticleSettings::Color* part : {&settings.startColor, &settings.endColor}) {
    part->red = lighter(16);
    part->green = lighter(8);
    part->blue = lighter(0);
  }
  system->setTouchable(false);
  _effects->addChild(system);
  // The engine's frames drive the particles, not advance().
  _engine.frames.add(*system);
  _emitters.push_back({std::string(name), color, system});
  return system.get();
}

// Place and colour are copied now, so nothing is asked of the piece when the delay is over.
void BoardShow::burst(const GameObject& piece, double delay) {
  const rt::Point place = centreOf(piece.xGrid(), piece.yGrid());
  _engine.pausable.after(delay, *this, [this, place, color = piece.color()] {
    for (std::string_view name : {"starsRandomPS", "dotsPS"}) {
      if (rt::ParticleSystem* system = emitter(name, color)) system->start(0.03, place);
    }
  });
}

void BoardShow::showBreak(const GameObject& piece, double delay) {
  // A piece with layers left sounds its reduceSound if it has one; the last blow, or a piece
  // without that sound, takes explodeSound.
  Sounds::playSound(piece.explodeCount < piece.explodeNum && !piece.reduceSound.empty() ? piece.reduceSound
                                                                                        : piece.explodeSound,
                    delay, false);
  if (piece.morphType == BreakType::RAINBOW)
    Sounds::playSound(Sounds::SOUND_EXPLODE_RAINBOW, delay, false, true);
  for (const BreakLook& look : BREAKS) {
    if (look.type != piece.breakType) continue;
    Sounds::playSound(look.sound, delay);
    for (int angle : look.beams) beam(piece, delay, angle * M_PI / 4, look.width);
    if (look.ring > 0) ring(piece, delay, look.ring);
  }
}

// Light runs both ways from the piece that clears a line.
void BoardShow::beam(const GameObject& piece, double delay, double angle, double width) {
  rt::Ref<rt::Image> light = rt::make<rt::Image>(texture(std::string(toText(piece.color())) + "_stripe"));
  // Without a picture for this colour there is nothing to show, so it leaves before the light
  // joins the stage.
  if (!light->texture()) return;
  // A scale, not a length in units. On a 9 by 9 board the light gets 18 cells long, 9 to each
  // side, and so passes the board's edge along its row or column from wherever it starts.
  const double length = 2 * CELL * std::max(_board->width(), _board->height()) / light->height();
  light->setPivot(light->width() / 2, light->height() / 2);
  const rt::Point place = centreOf(piece.xGrid(), piece.yGrid());
  light->setPosition(place.x, place.y);
  // The picture stands upright.
  light->setRotation(angle + M_PI / 2);
  light->setScaleX(1.5 * width);
  light->setScaleY(0.05);
  light->setAlpha(0);
  _effects->addChild(light);
  // Unseen until its delay is over, then it shoots out to full length. The second tween begins
  // 0.18 s later, before the first has ended; they share no property, so they don't disturb each
  // other. The light is gone 0.43 s after the delay, later than the burst that the board waits
  // for.
  _engine.pausable.tween(*light, 0.25)
      .delay(delay)
      .to("scaleY", length)
      .ease(rt::Ease::quadOut)
      .onStart([light] { light->setAlpha(1); });
  _engine.pausable.tween(*light, 0.25).delay(delay + 0.18).to("scaleX", 0).to("alpha", 0).then([light] {
    light->removeFromParent(true);
  });
}

// Grows from a tenth to its full radius of `cells` cells and starts fading before it has got
// there. Like beam(), it asks for no wait.
void BoardShow::ring(const GameObject& piece, double delay, double cells) {
  rt::Ref<rt::Shape> wave = rt::Shape::circle(CELL * cells, CELL * 0.35, 0xFFFFFF, 0.8);
  wave->setBlendMode(rt::BlendMode::add);
  const rt::Point place = centreOf(piece.xGrid(), piece.yGrid());
  wave->setPosition(place.x, place.y);
  wave->setScale(0.1);
  wave->setAlpha(0);
  _effects->addChild(wave);
  _engine.pausable.tween(*wave, 0.35).delay(delay).to("scale", 1).ease(rt::Ease::quadOut).onStart([wave] {
    wave->setAlpha(1);
  });
  _engine.pausable.tween(*wave, 0.2).delay(delay + 0.2).to("alpha", 0).then([wave] {
    wave->removeFromParent(true);
  });
}

void BoardShow::explode(GameObject& piece) {
  // A negative offset counts as no delay.
  const double delay = std::max(piece.animationOffset, 0.0);
  wait(delay + BURST_TIME);
  showBreak(piece, delay);
  rt::Image* sprite = spriteOf(piece);
  // Blows are still left: the piece stays, and merely changes its picture, without waiting for the
  // delay.
  if (piece.explodeCount < piece.explodeNum) {
    changed(piece);
    return;
  }
  // Kept for finishStep(), which disposes it once the burst has been seen. This stands before the
  // check for a sprite, so that a piece without a picture is disposed as well.
  _broken.emplace_back(&piece);
  if (!sprite) return;
  burst(piece, delay);
  // Swells for 0.08 s and shrinks for the remaining 0.18 s, which together make BURST_TIME: the
  // piece vanishes just when its own wait runs out.
  _engine.pausable.tween(*sprite, 0.08).delay(delay).to("scale", 1.18).ease(rt::Ease::quadOut);
  _engine.pausable.tween(*sprite, BURST_TIME - 0.08)
      .delay(delay + 0.08)
      .to("scale", 0.2)
      .to("alpha", 0)
      .ease(rt::Ease::quadIn);
}

// Just a flyer with a target and a sprite has a motion here; anything else waits for BURST_TIME.
// `done` isn't called by a timer but queued for finishStep(), so it may come later than this
// piece's own time when others take longer.
void BoardShow::play(GameObject& piece, AnimationType type, GameObject* other, Call done) {
  double seconds = BURST_TIME;
  rt::Image* sprite = spriteOf(piece);
  if (type == AnimationType::FLYER_SPAWN && other && sprite) {
    seconds = FLIGHT_TIME;
    const rt::Point end = centreOf(other->xGrid(), other->yGrid());
    const rt::Point start = {sprite->x(), sprite->y()};
    // The middle of the way, pushed aside by 0.4 of its length and lifted by one cell. For a
    // flight 100 units to the right that is 40 units and a cell above the middle.
    const rt::Point bend =
        (start + end) * 0.5 + rt::Point{(end.y - start.y) * 0.4, (start.x - end.x) * 0.4 - CELL};
    // To the end of the list, so that it flies over the other pieces.
    _pieces->setChildIndex(*sprite, _pieces->childCount() - 1);
    _engine.pausable.tween(*sprite, seconds).bent(bend, end).ease(rt::Ease::sineInOut);
    _engine.pausable.tween(*sprite, 0.12).to("scaleX", 0.6).repeat(3).yoyo();
  }
  wait(seconds);
  if (done) _done.push_back(std::move(done));
}

// Runs by the engine's pausable clock and asks for no wait, so the board may take steps in the
// meantime.
void BoardShow::delayedCall(double seconds, rt::Object& owner, Call call) {
  _engine.pausable.after(seconds, owner, std::move(call));
}

// Comes from above the middle of the board and swings out to the side of its target. `landed` runs
// when the star arrives, whatever step the board is in by then.
void BoardShow::flyStar(GameObject& piece, Call landed) {
  rt::Ref<rt::Image> star = rt::make<rt::Image>(texture("yellow"));
  star->setPivot(CELL / 2, CELL / 2);
  const rt::Point end = centreOf(piece.xGrid(), piece.yGrid());
  const rt::Point start = {_board->width() * CELL / 2, -110};
  star->setPosition(start.x, start.y);
  star->setScale(0.3);
  _effects->addChild(star);
  _engine.pausable.tween(*star, STAR_TIME)
      .bent({start.x + (end.x < start.x ? -160 : 160), (start.y + end.y) / 2}, end)
      .ease(rt::Ease::quadIn)
      .owner(*this)
      .then([star, landed = std::move(landed)] {
        star->removeFromParent(true);
        landed();
      });
  _engine.pausable.tween(*star, STAR_TIME).to("scale", 0.9).to("rotation", 2 * M_PI);
}

void BoardShow::playSound(std::string_view key) {
  Sounds::playSound(key);
}

void BoardShow::shake(GameObject* piece) {
  rt::Image* sprite = piece ? spriteOf(*piece) : nullptr;
  if (!sprite) return;
  const rt::Point place = centreOf(piece->xGrid(), piece->yGrid());
  sprite->setX(place.x - 5);
  // Swings around the middle of the cell and is then put back there exactly, since the swing
  // itself runs between 5 units left and right of it.
  _engine.pausable.tween(*sprite, 0.05).to("x", place.x + 5).repeat(3).yoyo().then([sprite, place] {
    sprite->setX(place.x);
  });
}

// Holds the board for as long as a swap would take. Either piece may be null.
void BoardShow::refuse(GameObject* first, GameObject* second) {
  wait(SWAP_TIME);
  shake(first);
  shake(second);
}

// Asks for no wait, so the board stays free for a move while the two pieces pulse.
void BoardShow::hint(GameObject& first, GameObject& second) {
  for (GameObject* piece : {&first, &second}) {
    if (rt::Image* sprite = spriteOf(*piece)) {
      _engine.pausable.tween(*sprite, 0.25).to("scale", 1.12).ease(rt::Ease::sineInOut).repeat(3).yoyo();
    }
  }
}

// Disposals and the rest of each rule come in the order in which they were asked for, however long each was
// seen.
void BoardShow::finishStep() {
  // Cleared before the calls run, so that a wait() in one of them can set it again. `_finishing`
  // keeps isComplete() false in the meantime.
  _busy = false;
  _finishing = true;
  // Taken out of the members first, because the calls may break more pieces or queue more calls;
  // those belong to the next step.
  std::vector<rt::Ref<GameObject>> broken = std::move(_broken);
  std::vector<Call> done = std::move(_done);
  _broken.clear();
  _done.clear();
  for (const rt::Ref<GameObject>& piece : broken) piece->dispose();
  for (const Call& call : done) call();
  _finishing = false;
  // If a call has begun something new, such as a fall, the board hears nothing yet; the
  // finishStep() after that one tells it.
  if (!_busy && _board) _board->animationComplete();
}

// Falls move before the end of the step is looked at, so the last piece lands first. finishStep()
// has to stay outside the loop, as its calls may add to `_falls`. Even a wait of 0 ends here and
// not inside the call that asked for it.
void BoardShow::advance(double seconds) {
  _time += seconds;
  for (Fall& fall : _falls) moveFall(fall, seconds);
  std::erase_if(_falls, [](const Fall& fall) { return !fall.sprite; });
  if (_busy && _time >= _until) finishStep();
}

}  // namespace match
