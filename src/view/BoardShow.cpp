/*
 * Shows a board and tells it when what it did has been seen. The board's events (added, fall,
 * explode, play and the like) start tweens or falls at once and ask through wait for the time that
 * they take, while broken pieces and callbacks are put by in _broken and _done. Each frame advance
 * moves the falls by its own clock, and once _until is reached finishStep disposes of the broken
 * pieces, runs the callbacks and reports animationComplete. Sprites hang on the pieces' view, so
 * spriteOf leads from a piece to its picture. Grid rows count upwards and screen rows downwards,
 * which centreOf and cellAt convert.
 */
#include "view/BoardShow.h"

#include <algorithm>
#include <cmath>

#include "model/Board.h"
#include "runtime/stage/Quad.h"
#include "runtime/stage/Shape.h"
#include "view/Pictures.h"

namespace match {
namespace {

// Sweets gather speed like real ones, up to a pace that the eye can follow: in cells a second.
constexpr double GRAVITY = 40, TOP_SPEED = 12;
// In seconds. The burst includes a swell of 0.08 before the piece shrinks, so it can't be made
// shorter than that.
constexpr double SWAP_TIME = 0.2, BURST_TIME = 0.26, FLIGHT_TIME = 0.55, STAR_TIME = 0.7;

double fallTime(double cells) {
  const double reached = TOP_SPEED * TOP_SPEED / (2 * GRAVITY);
  return cells <= reached ? std::sqrt(2 * cells / GRAVITY) : TOP_SPEED / GRAVITY + (cells - reached) / TOP_SPEED;
}

// The inverse of fallTime, and it must stay so: fall waits by the one and moveFall moves by the
// other. After 0.5 seconds a piece has come 1.8 + 0.2 * 12 = 4.2 cells.
double fallen(double seconds) {
  const double rising = TOP_SPEED / GRAVITY;
  return seconds <= rising ? GRAVITY * seconds * seconds / 2
                           : TOP_SPEED * rising / 2 + (seconds - rising) * TOP_SPEED;
}

// Measured in rows just as moveFall measures each leg, so that the time waited for fits the way
// that is shown.
double lengthOf(const std::vector<rt::Point>& points) {
  double length = 0;
  // A slide counts as the row that it goes down.
  for (size_t i = 1; i < points.size(); ++i) length += std::abs(points[i].y - points[i - 1].y);
  return length;
}

// The model's sound keys and the clips that are played for them. A key that isn't listed stays
// silent.
constexpr std::pair<std::string_view, std::string_view> CLIPS[] = {
    {"sound_create_row_column", "matchbonus_create_rowcolumn"},
    {"sound_create_x", "matchbonus_create_x"},
    {"sound_create_bomb", "matchbonus_create_ice_cream"},
    {"sound_create_rainbow", "matchbonus_create_rainbow"},
    {"sound_piece_flying", "piece_flying"},
    {"sound_piece_landing", "piece_landing"},
};

}  // namespace

// The layers are added from the bottom up: tiles, pieces, effects. The mark lies among the
// effects, so it is drawn over the pieces and stays when boardReset empties their layer.
BoardShow::BoardShow(rt::Engine& engine, Goods& goods)
    : _engine(engine),
      _goods(&goods),
      _tiles(rt::make<rt::Container>()),
      _pieces(rt::make<rt::Container>()),
      _effects(rt::make<rt::Container>()),
      _mark(rt::make<rt::Image>(goods.texture("piece_selector_0"))) {
  for (const rt::Ref<rt::Container>& layer : {_tiles, _pieces, _effects}) {
    layer->setTouchable(false);
    addChild(layer);
  }
  _mark->setPivot(CELL / 2, CELL / 2);
  _mark->setVisible(false);
  _effects->addChild(_mark);
}

void BoardShow::onDispose() {
  // The board goes first, while the layers that show its pieces are still there.
  if (_board) _board->dispose();
  rt::Container::onDispose();
}

// Row 0 is the lowest: on a board nine rows high, cell (0, 0) has its middle 8.5 cells below the
// top edge. Without a board the height counts as 0.
rt::Point BoardShow::centreOf(int x, int y) const {
  return {(x + 0.5) * CELL, ((_board ? _board->height() : 0) - y - 0.5) * CELL};
}

// Undoes centreOf for any point within a cell. x and y are written even when the result is false,
// so they hold a cell only after true.
bool BoardShow::cellAt(rt::Point point, int& x, int& y) const {
  // Rounded down rather than cut off: a point just left of the board has to become -1, not column
  // 0.
  x = static_cast<int>(std::floor(point.x / CELL));
  y = _board->height() - 1 - static_cast<int>(std::floor(point.y / CELL));
  return _board->isOnBoard(x, y);
}

// Moves the one mark to the piece and lets it settle from a little too large; null hides it.
void BoardShow::select(const GameObject* piece) {
  _mark->setVisible(piece);
  if (!piece) return;
  const rt::Point place = centreOf(piece->xGrid(), piece->yGrid());
  _mark->setPosition(place.x, place.y);
  _mark->setScale(1.15);
  _engine.pausable.tween(*_mark, 0.2).to("scale", 1).ease(rt::Ease::backOut);
}

// Null for a piece that got no picture, such as one that pictureOf has no name for. Callers have
// to check.
rt::Image* BoardShow::spriteOf(const GameObject& piece) const {
  return dynamic_cast<rt::Image*>(piece.view.get());
}

// Whether the tray has a floor here. A place without a piece is still a cell; holes are those of
// type EMPTY or INVISIBLE_BRICK and all that lies off the board, so neighbours may be asked for
// without a check.
bool BoardShow::isCell(int x, int y) const {
  if (!_board->isOnBoard(x, y)) return false;
  const GameObject* piece = _board->getObject(x, y);
  return !piece || (piece->type() != GameObjectType::EMPTY && piece->type() != GameObjectType::INVISIBLE_BRICK);
}

// A tray of painted wood that follows the board's outline: the same shapes three times, each a little smaller.
void BoardShow::layTiles() {
  _tiles->removeChildren(0, -1, true);
  struct Layer {
    double grown, corner;
    uint32_t color;
  };
  // One layer is laid for the whole board before the next, or the wide rim of one cell would cover
  // the inner colour of its neighbour.
  for (const Layer& layer : {Layer{14, 24, 0x8A4419}, Layer{11, 21, 0xD98A45}, Layer{5, 15, 0x5B2450}}) {
    // Round at the outline's corners; straight from each cell's middle to its neighbours'.
    auto joint = [&](int x, int y, double across, double down) {
      // The shorter side runs from this cell's middle to the next one's, and the longer one is
      // centred on the line between them. This fills the notches that two round corners leave
      // where cells meet.
      rt::Ref<rt::Quad> shape = rt::make<rt::Quad>(across, down, layer.color);
      const rt::Point middle = centreOf(x, y);
      shape->setPosition(middle.x - (across < down ? 0 : across / 2), middle.y - (down < across ? 0 : down / 2));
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
        // Looking right and down only is enough: each pair of neighbours is met once.
        if (isCell(x + 1, y)) joint(x, y, CELL, size);
        if (isCell(x, y - 1)) joint(x, y, size, CELL);
      }
    }
  }
  for (int y = 0; y < _board->height(); ++y) {
    for (int x = 0; x < _board->width(); ++x) {
      if (!isCell(x, y)) continue;
      rt::Ref<rt::Image> tile = rt::make<rt::Image>(_goods->texture((x + y) % 2 ? "dark_tile" : "light_tile"));
      tile->setPosition(x * CELL, (_board->height() - 1 - y) * CELL);
      _tiles->addChild(tile);
      if (!_board->getObject(x, y, GameObjectType::COLLECTOR)) continue;
      rt::Ref<rt::Image> collector = rt::make<rt::Image>(_goods->texture("collector"));
      collector->setPosition(x * CELL, (_board->height() - y) * CELL - 14);
      collector->setAlpha(0.9);
      _tiles->addChild(collector);
    }
  }
  _tiles->flatten();
}

void BoardShow::boardBuilt() {
  layTiles();
  for (const rt::Ref<GameObject>& piece : _board->objects()) {
    if (piece) added(*piece);
  }
  // Cut off exactly at the top edge, so that pieces waiting above the board are not seen before
  // they fall in. The other sides leave 20 to spare for pieces that swell or shake.
  _pieces->setClip({-20, 0, _board->width() * CELL + 40, _board->height() * CELL + 20});
}

// Ends the step without finishing it: the callbacks in _done are dropped, not called, and the
// pieces in _broken are let go without being disposed of here.
void BoardShow::boardReset() {
  _busy = false;
  _until = _time;
  _falls.clear();
  _broken.clear();
  _done.clear();
  _pieces->removeChildren(0, -1, true);
  select(nullptr);
}

// Gives a piece its sprite, once: a piece that has a view is left alone, and so are other layers
// than PIECES.
void BoardShow::added(GameObject& piece) {
  if (piece.layer() != Layer::PIECES || piece.view) return;
  const std::string name = pictureOf(piece);
  if (name.empty()) return;
  rt::Ref<rt::Image> sprite = rt::make<rt::Image>(_goods->texture(name));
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
  if (rt::Image* sprite = spriteOf(piece)) sprite->setTexture(_goods->texture(pictureOf(piece)));
}

// The wait comes before the check for a sprite, so a swap takes its time even for a piece that
// can't be seen.
void BoardShow::addPosition(GameObject& piece, int x, int y) {
  wait(SWAP_TIME);
  rt::Image* sprite = spriteOf(piece);
  if (!sprite) return;
  const rt::Point place = centreOf(x, y);
  _engine.pausable.tween(*sprite, SWAP_TIME).to("x", place.x).to("y", place.y).ease(rt::Ease::sineInOut);
}

// Turns a drop into points in grid cells and puts it on the list that advance works through. A
// piece without a sprite adds only its time.
void BoardShow::fall(GameObject& piece, const DropPath& path, int distance) {
  Fall fall;
  fall.sprite = spriteOf(piece);
  // Pieces out of one spawner come as a column, each a cell above the one before.
  fall.points.push_back({piece.xGrid() + 0.0, piece.yGrid() + 0.0 + distance});
  for (int i = 0; i < path.count; ++i) {
    const PathPoint& point = path.points[static_cast<size_t>(i)];
    // Out of a portal a piece comes from the row above the outlet, so its last leg there leads
    // downwards into the cell.
    if (point.fromPortalOutlet) fall.points.push_back({point.x + 0.0, point.y + 1.0});
    fall.points.push_back({point.x + 0.0, point.y + 0.0});
  }
  // The little extra lets the last frame of the fall come before the step ends.
  wait(fallTime(lengthOf(fall.points)) + 0.02);
  if (fall.sprite) _falls.push_back(std::move(fall));
}

// Spends the distance fallen so far leg by leg. From (3, 8) by (3, 5) to (2, 4), 0.45 seconds make
// 3.6 rows: 3 for the first leg, and 0.6 of the second, which gives (2.4, 4.4).
void BoardShow::moveFall(Fall& fall, double seconds) {
  fall.elapsed += seconds;
  double left = fallen(fall.elapsed);
  rt::Point place = fall.points.back();
  bool landed = true;
  for (size_t i = 1; i < fall.points.size(); ++i) {
    const rt::Point from = fall.points[i - 1], to = fall.points[i];
    const double length = std::abs(to.y - from.y);
    // A leg without height is never entered, as left is not below 0, so the division has no zero
    // to meet.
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
  // Hidden while it passes a hole in the board, and in any case seen again once it has landed.
  fall.sprite->setVisible(landed || y >= _board->height() || isCell(x, y));
  if (!landed) return;
  rt::Image& sprite = *fall.sprite;
  // A fall without a sprite is over; advance takes it off the list.
  fall.sprite = nullptr;
  if (sprite.isDisposed()) return;
  // Lands with a squash.
  sprite.setScaleY(0.86);
  sprite.setScaleX(1.08);
  _engine.pausable.tween(sprite, 0.22).to("scaleX", 1).to("scaleY", 1).ease(rt::Ease::backOut);
}

// One system for each name, made when first asked for and shared by all bursts after that. Null if
// there is no such configuration.
rt::ParticleSystem* BoardShow::emitter(std::string_view name) {
  for (const auto& [known, system] : _emitters) {
    if (known == name) return system.get();
  }
  const rt::XmlElement* config = _goods->particles(name);
  if (!config) return nullptr;
  const rt::XmlElement* texture = config->child("texture");
  auto system = rt::make<rt::ParticleSystem>(config, texture ? _goods->texture(texture->attribute("name")) : nullptr);
  system->setTouchable(false);
  _effects->addChild(system);
  _engine.frames.add(*system);
  _emitters.emplace_back(name, system);
  return system.get();
}

// The place is worked out now and not after the delay, when the piece may be gone.
void BoardShow::burst(const GameObject& piece, double delay) {
  const rt::Point place = centreOf(piece.xGrid(), piece.yGrid());
  _engine.pausable.after(delay, *this, [this, place] {
    for (const char* name : {"starsrandomps", "dotsps"}) {
      if (rt::ParticleSystem* system = emitter(name)) system->start(0.03, place);
    }
  });
}

// Light runs along a row or column from the piece that clears it.
void BoardShow::beam(const GameObject& piece, double delay, bool across) {
  // Twice the longer side, as the beam is centred on the piece: on a board of 9 by 7 it reaches 9
  // cells each way, enough from any cell.
  const double length = 2 * CELL * std::max(_board->width(), _board->height());
  rt::Ref<rt::Shape> light = rt::make<rt::Shape>(length, CELL * 0.62, CELL * 0.31);
  const uint32_t color = name2Color(piece.color());
  light->setFill(color);
  light->setLine(6, 0xFFFFFF, 0.9);
  light->setBlendMode(rt::BlendMode::add);
  light->setPivot(length / 2, CELL * 0.31);
  const rt::Point place = centreOf(piece.xGrid(), piece.yGrid());
  light->setPosition(place.x, place.y);
  light->setRotation(across ? 0 : M_PI / 2);
  light->setScaleX(0.05);
  // Unseen until its turn comes, or a stub of light would lie there during the delay.
  light->setVisible(false);
  _effects->addChild(light);
  _engine.pausable.tween(*light, 0.2).delay(delay).to("scaleX", 1).ease(rt::Ease::quadOut).onStart([light] {
    light->setVisible(true);
  });
  // Starts to fade before it is fully grown, and is gone 0.37 seconds after the delay. That is
  // longer than a burst, so a beam may outlast the step.
  _engine.pausable.tween(*light, 0.25)
      .delay(delay + 0.12)
      .to("scaleY", 0)
      .to("alpha", 0)
      .then([light] { light->removeFromParent(true); });
}

// Pieces go off one after the other by their animationOffset, of which a negative one counts as
// none. The step lasts until the latest has burst.
void BoardShow::explode(GameObject& piece) {
  const double delay = std::max(piece.animationOffset, 0.0);
  wait(delay + BURST_TIME);
  rt::Image* sprite = spriteOf(piece);
  // It takes more hits than it has had: only its picture changes, and it stays on the board.
  if (piece.explodeCount < piece.explodeNum) {
    changed(piece);
    return;
  }
  // Kept here until finishStep disposes of it, so the sprite lasts as long as its tweens.
  _broken.emplace_back(&piece);
  if (!sprite) return;
  burst(piece, delay);
  const bool isRow = piece.type() == GameObjectType::ROW_BREAKER || piece.breakType == BreakType::CROSS;
  const bool isColumn = piece.type() == GameObjectType::COLUMN_BREAKER || piece.breakType == BreakType::CROSS;
  if (isRow) beam(piece, delay, true);
  if (isColumn) beam(piece, delay, false);
  _engine.pausable.tween(*sprite, 0.08).delay(delay).to("scale", 1.18).ease(rt::Ease::quadOut);
  _engine.pausable.tween(*sprite, BURST_TIME - 0.08).delay(delay + 0.08).to("scale", 0.2).to("alpha", 0).ease(rt::Ease::quadIn);
}

// Only a flyer with a target and a sprite is shown in a way of its own; anything else just takes
// the time of a burst. Either way done runs in finishStep, not when the tween ends.
void BoardShow::play(GameObject& piece, AnimationType type, GameObject* other, Call done) {
  double seconds = BURST_TIME;
  rt::Image* sprite = spriteOf(piece);
  if (type == AnimationType::FLYER_SPAWN && other && sprite) {
    seconds = FLIGHT_TIME;
    const rt::Point end = centreOf(other->xGrid(), other->yGrid());
    const rt::Point start = {sprite->x(), sprite->y()};
    // The curve bends away from the middle of the way by 0.4 of its length, at a right angle, and
    // a cell further up. A flight of 100 to the right bends at 50 across and 40 plus a cell up.
    const rt::Point bend = (start + end) * 0.5 + rt::Point{(end.y - start.y) * 0.4, (start.x - end.x) * 0.4 - CELL};
    _pieces->setChildIndex(*sprite, _pieces->childCount() - 1);
    _engine.pausable.tween(*sprite, seconds).bent(bend, end).ease(rt::Ease::sineInOut);
    _engine.pausable.tween(*sprite, 0.12).to("scaleX", 0.6).repeat(3).yoyo();
  }
  wait(seconds);
  if (done) _done.push_back(std::move(done));
}

void BoardShow::delayedCall(double seconds, rt::Object& owner, Call call) {
  _engine.pausable.after(seconds, owner, std::move(call));
}

// Holds up no step, as it doesn't wait. landed is called without a check, so it has to be
// something that can be called.
void BoardShow::flyStar(GameObject& piece, Call landed) {
  rt::Ref<rt::Image> star = rt::make<rt::Image>(_goods->texture("yellow"));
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
  for (const auto& [known, clip] : CLIPS) {
    if (known == key) _goods->play(clip);
  }
}

void BoardShow::shake(GameObject* piece) {
  rt::Image* sprite = piece ? spriteOf(*piece) : nullptr;
  if (!sprite) return;
  const rt::Point place = centreOf(piece->xGrid(), piece->yGrid());
  sprite->setX(place.x - 5);
  // The swing goes from 5 left of the middle to 5 right of it, so the end has to put the sprite
  // back.
  _engine.pausable.tween(*sprite, 0.05).to("x", place.x + 5).repeat(3).yoyo().then([sprite, place] { sprite->setX(place.x); });
}

void BoardShow::refuse(GameObject* first, GameObject* second) {
  wait(SWAP_TIME);
  _goods->play("gem_drag_fail");
  shake(first);
  shake(second);
}

void BoardShow::hint(GameObject& first, GameObject& second) {
  for (GameObject* piece : {&first, &second}) {
    if (rt::Image* sprite = spriteOf(*piece)) {
      _engine.pausable.tween(*sprite, 0.25).to("scale", 1.12).ease(rt::Ease::sineInOut).repeat(3).yoyo();
    }
  }
}

// Disposals and the rest of each rule come in the order in which they were asked for, however long each was seen.
void BoardShow::finishStep() {
  // Cleared before anything is called, so that below it tells whether a callback has begun another
  // step.
  _busy = false;
  // Taken out of the members first: a callback may break pieces or ask for more, and that belongs
  // to the next step.
  std::vector<rt::Ref<GameObject>> broken = std::move(_broken);
  std::vector<Call> done = std::move(_done);
  _broken.clear();
  _done.clear();
  for (const rt::Ref<GameObject>& piece : broken) piece->dispose();
  for (const Call& call : done) call();
  // If a callback has started something new, the board hears of the end only when that is over
  // too.
  if (!_busy && _board) _board->animationComplete();
}

void BoardShow::advance(double seconds) {
  _time += seconds;
  // Falls move before the step may end, so pieces are in place when the board goes on.
  for (Fall& fall : _falls) moveFall(fall, seconds);
  std::erase_if(_falls, [](const Fall& fall) { return !fall.sprite; });
  if (_busy && _time >= _until) finishStep();
}

}  // namespace match
