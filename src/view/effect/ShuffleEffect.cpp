/*
 * Plays the shuffle as a jar that rises, catches the sprites, is shaken and throws them to their
 * places. The constructor lists the pieces and start() lays out every step as a timer, so the
 * steps rely on those times and don't wait for one another. Sprites move from their parent into
 * the jar, then into the scene, and land() brings them home. All ways out meet in end(), which
 * clears the scene and, if the board is still held, unlocks it and tells the others.
 */
#include "view/effect/ShuffleEffect.h"

#include <algorithm>

#include "app/NotificationType.h"
#include "app/display/TweenEffects.h"
#include "assets/Sounds.h"
#include "logic/BoardMoveMaker.h"
#include "view/GameView.h"

namespace match {
namespace {

// Within the jar, from the upper left corner of its glass.
constexpr rt::Point BACKGROUND = {23, -17}, LID = {18, -70}, OPEN_LID = {-42, -94};
constexpr double OPEN_ANGLE = -0.8;
constexpr double MOUTH = -76;
constexpr rt::Rect BELLY = {42, 70, 198, 232};
constexpr double SIZE_INSIDE = 0.7;

constexpr double TRIP = 0.3;
// Seconds per piece: the first sets how long catching takes as a whole, the second is the gap
// between throws.
constexpr double CATCH_STAGGER = 0.004, THROW_STAGGER = 0.003;

// One toss of the shaken jar, as it turns about its floor.
struct Toss {
  // The angle is absolute, while `drop` is added to the height at which the jar stood before the
  // shaking.
  double seconds, angle, drop;
  rt::Ease ease = rt::Ease::sineIn;
};
// The times add up to 0.035 + 7 * 0.07 + 0.0525 = 0.5775 s, after which start() opens the lid.
// Change both together. The last toss brings the jar back upright.
constexpr Toss TOSSES[] = {{0.035, 0.3, 60},  {0.07, -0.3, -60}, {0.07, 0.3, 60},
                           {0.07, -0.3, -60}, {0.07, 0.3, 60},   {0.07, -0.3, -60},
                           {0.07, 0.3, 60},   {0.07, -0.3, -60}, {0.0525, 0, 0, rt::Ease::sineInOut}};

}  // namespace

ShuffleEffect::ShuffleEffect(ViewServices& services, Board& board) : _services(services), _board(&board) {
  // The list must not grow or shrink after this, for the timers keep references to its elements.
  for (GameObject* piece : board.moveMaker().getShuffleObjects()) _shuffleObjects.push_back({piece, {}});
}

void ShuffleEffect::start() {
  // Works once: a second call finds the scene, and after the end the board is no longer held.
  if (!_board || _scene) return;
  _board->shuffling = true;
  _board->events.on<&ShuffleEffect::onBoardReset>(BoardEventType::RESET, *this);
  Sounds::playSound(Sounds::SOUND_PIECES_SHUFFLING);
  buildJar();

  // For 81 pieces `filled` is 0.324 and `shaken` 0.924. The last catch begins by 0.524 s and takes
  // 0.3 s, so all lie in the jar when the shaking starts, and the end comes at 2.2515 s.
  const double filled = CATCH_STAGGER * static_cast<double>(_shuffleObjects.size());
  const double shaken = 0.6 + filled;
  at(0.1, &ShuffleEffect::squash);
  at(0.2, &ShuffleEffect::flyIn);
  at(0.225, &ShuffleEffect::openLid);
  at(0.4 + filled, &ShuffleEffect::closeLid);
  at(shaken, &ShuffleEffect::shake);
  at(shaken + 0.5775, &ShuffleEffect::openLid);
  at(shaken + 0.6575, &ShuffleEffect::flyOut);
  at(shaken + 1.0575, &ShuffleEffect::closeLid);
  at(shaken + 1.0775, &ShuffleEffect::leave);
  at(shaken + 1.3275, &ShuffleEffect::end);
}

void ShuffleEffect::at(double seconds, void (ShuffleEffect::*step)()) {
  // The timers belong to this effect, so that a release ends the steps still to come.
  _services.engine.pausable.after(seconds, *this, [this, step] { (this->*step)(); });
}

void ShuffleEffect::buildJar() {
  const auto glass = rt::make<rt::Image>(_services.texture("jarMainPS"));
  const auto background = rt::make<rt::Image>(_services.texture("jarBackgroundPS"));
  background->setPosition(BACKGROUND.x, BACKGROUND.y);
  _lid = rt::make<rt::Image>(_services.texture("jarLidPS"));
  _lid->setPosition(LID.x, LID.y);
  _inside = rt::make<rt::Container>();
  // The background has to stay the first child, since shake() tumbles everything after it. The
  // glass is added to the jar later than _inside and so covers the sweets.
  _inside->addChild(background);
  _jar = rt::make<rt::Container>();
  _jar->addChild(_inside);
  _jar->addChild(glass);
  _jar->addChild(_lid);

  // It stands in the middle of the board, whose size is all that it goes by.
  const double across = _board->width() * GameSprite::CELL, down = _board->height() * GameSprite::CELL;
  // LID.y is negative, so this adds the part of the lid that stands above the glass.
  const double height = glass->height() - LID.y;
  _jar->setPivot(glass->width() / 2, glass->height());
  // The pivot is at the floor. With a board 600 high and a jar of 400, the floor goes from 1040,
  // wholly below the board, to 500, which leaves 100 above and below.
  _jar->setPosition(across / 2, down + 40 + height);
  _jar->setAlpha(0);
  _services.engine.pausable.tween(*_jar, 0.2)
      .to("alpha", 1)
      .to("y", (down + height) / 2)
      .ease(rt::Ease::cubicIn);

  _scene = rt::make<rt::Container>();
  _scene->addChild(_jar);
  _services.view->addEffect(_scene);
}

void ShuffleEffect::squash() {
  TweenEffects::bounceHorizontal(_services.engine.pausable, *_jar,
                                 {.time = 0.4, .strength = 0.1, .repeat = 2, .decrease = 0.6});
}

void ShuffleEffect::openLid() {
  _services.engine.pausable.tween(*_lid, 0.12)
      .to("rotation", OPEN_ANGLE)
      .to("x", OPEN_LID.x)
      .to("y", OPEN_LID.y);
}

void ShuffleEffect::closeLid() {
  _services.engine.pausable.tween(*_lid, 0.12).to("rotation", 0).to("x", LID.x).to("y", LID.y);
}

// In no order.
void ShuffleEffect::flyIn() {
  const double latest = CATCH_STAGGER * static_cast<double>(_shuffleObjects.size());
  for (Sweet& sweet : _shuffleObjects) {
    _services.engine.pausable.after(_services.random.between(0, latest), *this,
                                    [this, &sweet] { catchSweet(sweet); });
  }
}

void ShuffleEffect::catchSweet(Sweet& sweet) {
  const rt::Ref<GameSprite> sprite = GameSprite::of(sweet.piece.get());
  // A piece may have lost its sprite since the list was made; it is then left out.
  if (!sprite || !sprite->parent()) return;
  sprite->cleanUp();
  sweet.home = sprite->parent();
  // Converted before the change of parent, so that the sprite doesn't jump when it joins the jar.
  const rt::Point start = sprite->parent()->matrixTo(_inside.get()).apply({sprite->x(), sprite->y()});
  _inside->addChild(sprite);
  sprite->setPosition(start.x, start.y);
  _services.engine.pausable.tween(*sprite, TRIP)
      .through({{start.x, start.y - 100}, {_jar->pivotX(), MOUTH}, restingPlace()});
  _services.engine.pausable.tween(*sprite, TRIP)
      .to("scale", SIZE_INSIDE)
      .to("rotation", _services.random.between(-M_PI, M_PI));
}

// Sweets are heavy: few of them lie near the top.
rt::Point ShuffleEffect::restingPlace() {
  rt::Random& random = _services.random;
  // The greater of two even draws: only a quarter of the sweets end up in the upper half.
  const double depth = std::max(random.unit(), random.unit());
  return {random.between(BELLY.x, BELLY.right()), BELLY.y + BELLY.height * depth};
}

void ShuffleEffect::shake() {
  const rt::Ref<rt::Timeline> motion = _services.engine.pausable.timeline(*this);
  const double y = _jar->y();
  for (const Toss& toss : TOSSES)
    motion->tween(*_jar, toss.seconds).to("rotation", toss.angle).to("y", y + toss.drop).ease(toss.ease);
  motion->play();
  // The first one is the glass behind them.
  for (int i = 1; i < _inside->childCount(); ++i) tumble(*_inside->childAt(i));
}

void ShuffleEffect::tumble(rt::DisplayObject& sprite) {
  const rt::Ref<rt::Timeline> motion = _services.engine.pausable.timeline(*this);
  for (int i = 0; i < 4; ++i) {
    const rt::Point place = restingPlace();
    motion->tween(sprite, 0.14).to("x", place.x).to("y", place.y).ease(rt::Ease::sineInOut);
  }
  motion->play();
}

void ShuffleEffect::flyOut() {
  // A board of any size is done before the jar has gone.
  const double stagger = std::min(THROW_STAGGER, 0.3 / static_cast<double>(_shuffleObjects.size()));
  double delay = 0;
  for (Sweet& sweet : _shuffleObjects) {
    _services.engine.pausable.after(delay, *this, [this, &sweet] { throwSweet(sweet); });
    delay += stagger;
  }
}

void ShuffleEffect::throwSweet(Sweet& sweet) {
  const rt::Ref<GameSprite> sprite = GameSprite::of(sweet.piece.get());
  // A sweet that was never caught isn't in the jar and gets no flight; end() still puts it in
  // place.
  if (!sprite || sprite->parent() != _inside.get()) return;
  const rt::Point start = _inside->matrixTo(_scene.get()).apply({sprite->x(), sprite->y()});
  // Put just beneath the jar in the scene, so it comes out from behind it.
  _scene->addChildAt(sprite, _scene->childIndex(*_jar));
  sprite->setPosition(start.x, start.y);
  const rt::Point end = GameSprite::placeOf(*sweet.piece);
  _services.engine.pausable.tween(*sprite, TRIP)
      .through({{start.x, start.y - 350}, end})
      .owner(*this)
      .then([this, &sweet] { land(sweet); });
  _services.engine.pausable.tween(*sprite, TRIP).to("scale", 1).to("rotation", 0);
}

// Exactly where it belongs, however its flight went.
void ShuffleEffect::land(Sweet& sweet) {
  const rt::Ref<GameSprite> sprite = GameSprite::of(sweet.piece.get());
  if (!sprite) return;
  // Covers sweets in flight as well as those still in the jar, as the jar is part of the scene.
  // One that has been moved elsewhere keeps its parent.
  if (sweet.home && _scene->contains(*sprite)) sweet.home->addChild(sprite);
  sprite->cleanUp();
  const rt::Point place = GameSprite::placeOf(*sweet.piece);
  sprite->setPosition(place.x, place.y);
  sprite->setScale(1);
  sprite->setRotation(0);
}

void ShuffleEffect::leave() {
  _services.engine.pausable.tween(*_jar, 0.25).by("y", -60).to("alpha", 0);
}

void ShuffleEffect::end() {
  // The scene marks a run in progress: without it, a second call, such as the one from
  // onDispose(), does nothing.
  if (!_scene) return;
  const rt::Ref<ShuffleEffect> keep(this);
  // Every sweet must be home before the next line, which disposes the scene with all that is still
  // in it.
  for (Sweet& sweet : _shuffleObjects) land(sweet);
  _scene->removeFromParent(true);
  _scene = nullptr;
  if (_board) _services.bus.dispatchEventWith(NotificationType::SHUFFLE_ANIMATION_COMPLETE);
  // Somebody on the bus may have left the level.
  const rt::Ref<Board> board = _board.get();
  if (!board) return;
  // Let go before the board is told, so a reset that its listeners cause finds nothing to do in
  // onBoardReset(). The lock is off by then too, and they can act on the board.
  _board = nullptr;
  board->shuffling = false;
  board->send(BoardEventType::SHUFFLE_ANIMATION_COMPLETE);
}

void ShuffleEffect::onBoardReset() {
  if (!_board) return;
  _board->shuffling = false;
  // Dropped before end(), which then clears the scene but sends neither message: a shuffle that
  // was cut short isn't reported as complete.
  _board = nullptr;
  release();
  end();
}

void ShuffleEffect::onDispose() {
  // Disposal in the middle of a run still brings the sprites home, and unlocks the board if it is
  // there.
  end();
  rt::Object::onDispose();
}

}  // namespace match
