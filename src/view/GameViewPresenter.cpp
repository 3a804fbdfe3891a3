// How the board's rules are seen.

#include <algorithm>
#include <cmath>

#include "animation/ShakeController.h"
#include "app/display/TweenEffects.h"
#include "assets/Sounds.h"
#include "logic/BoardMerger.h"
#include "model/BoardConfig.h"
#include "model/GameObjectUtil.h"
#include "model/LevelScreen.h"
#include "model/MatchManager.h"
#include "runtime/core/Failure.h"
#include "runtime/text/TextField.h"
#include "view/AnimationDropUtil.h"
#include "view/AnimationManager.h"
#include "view/GameView.h"
#include "view/effect/CompanionEffect.h"
#include "view/effect/EndGameBonusEffect.h"
#include "view/effect/GameEffectManager.h"
#include "view/sprites/CandyButterflySprite.h"

namespace match {
namespace {

constexpr double CELL = GameSprite::CELL, HALF = GameSprite::HALF;

rt::Point centreOf(int x, int y, const AbstractBoard& board) {
  return {GameObjectUtil::fromXGridToX(x), GameObjectUtil::fromYGridToY(y, board)};
}

rt::Point centreOf(const GameObject& piece) {
  return centreOf(piece.xGrid(), piece.yGrid(), piece.board());
}

// The lock of a gate, which may lie between two cells.
rt::Point lockOf(const GameObject& gate) {
  return centreOf(gate) + rt::Point{(gate.fieldWidth() - 1) * CELL / 2, 0};
}

// An outlet in a hole isn't on the way itself: whoever has come out of it has leapt to a cell below.
bool isLeap(const PathPoint& from, const PathPoint& to) {
  const int down = from.y - to.y;
  return to.fromPortalOutlet || down < 1 || std::abs(to.x - from.x) > down;
}

// Hardly more than a breath of it: it is to be read above a piece of the same colour.
uint32_t lighter(uint32_t color) {
  return color ? 0xC0C0C0 + (color >> 2 & 0x3F3F3F) : 0;
}

// Until the sprite has gone the whole way that it was given.
double secondsOfWay(const GameSprite& sprite) {
  const Animation& way = *sprite.animation();
  const AbstractBoard& board = sprite.model()->board();
  double seconds = way.manner.delay;
  rt::Point at = {sprite.x(), sprite.y()};
  bool gathersSpeed = way.manner.ease == MoveEase::DROP_ACC;
  for (const Animation::Cell& cell : way.positions) {
    const rt::Point next = centreOf(cell.x, cell.y, board);
    const double cells = (next - at).length() / CELL;
    seconds +=
        gathersSpeed ? AnimationDropUtil::getDropAccTime(cells) : AnimationDropUtil::getDropLinearTime(cells);
    gathersSpeed = false;
    at = next;
  }
  return seconds;
}

}  // namespace

// ---- The turn

void GameView::await() {
  _isAwaited = true;
  // Whatever becomes of the sprites, the queue will report.
  _services.animationManager->queueAnimation(nullptr);
}

void GameView::queueEmpty() {
  await();
}

void GameView::addPosition(GameObject& piece, int x, int y) {
  await();
  endHint();
  if (GameSprite* sprite = GameSprite::of(&piece)) Animation::addPosition(*sprite, {x, y});
}

void GameView::fall(GameObject& piece, const DropPath& path, int distance) {
  await();
  GameSprite* sprite = GameSprite::of(&piece);
  if (!sprite) return;
  // New pieces wait a row higher than they need to, and would come late.
  if (piece.yGrid() > _board->height()) sprite->setY(centreOf(piece.xGrid(), _board->height(), *_board).y);
  // What comes later out of the same spawner is at full speed already.
  MoveManner manner = {.delay = AnimationDropUtil::getDropAccTime(distance),
                       .ease = distance > 0 ? MoveEase::DROP_LINEAR : MoveEase::DROP_ACC,
                       .startEventType = NotificationType::BLOCKS_FALL,
                       .completeEventType = NotificationType::BLOCKS_LAND};
  PathPoint from = {static_cast<int8_t>(piece.xGrid()), static_cast<int8_t>(piece.yGrid())};
  for (int i = 0; i < path.count; ++i) {
    const PathPoint& to = path.points[static_cast<size_t>(i)];
    if (isLeap(from, to)) manner = passPortal(*sprite, from, to, manner);
    Animation::addPosition(*sprite, {to.x, to.y}, manner);
    from = to;
  }
}

// A look-alike goes the sprite's way so far and sinks into the inlet. Then the sprite itself comes out of the
// outlet, in the manner that is returned.
MoveManner GameView::passPortal(GameSprite& sprite, const PathPoint& inlet, const PathPoint& outlet,
                                const MoveManner& manner) {
  GameSprite& sinking = addCopy(*sprite.model());
  sinking.setPosition(sprite.x(), sprite.y());
  if (const rt::Ref<Animation> way = sprite.animation()) {
    sprite.setAnimation(nullptr);
    sinking.setAnimation(way);
  }
  Animation::addPosition(sinking, {inlet.x, inlet.y - 1}, manner);
  sinking.animation()->manner.completeEventType = {};

  const double floor = _board->height() * CELL;
  auto topOf = [&](int y) { return floor - (y + 1) * CELL; };
  // It may have come out of another portal just before.
  const rt::Rect* seen = sprite.parent() ? sprite.parent()->clip() : nullptr;
  showBetween(sinking, seen ? seen->y : 0, topOf(inlet.y) + CELL);
  const rt::Point above = centreOf(outlet.x, outlet.y + 1, *_board);
  sprite.setPosition(above.x, above.y);
  showBetween(sprite, topOf(outlet.y), floor);
  return {.delay = secondsOfWay(sinking),
          .ease = MoveEase::DROP_LINEAR,
          .completeEventType = NotificationType::BLOCKS_LAND};
}

GameSprite& GameView::addCopy(const GameObject& piece) {
  const rt::Ref<GameObject> copy = piece.clone();
  _copies.push_back(copy);
  addObject(*copy);
  GameSprite& sprite = *GameSprite::of(copy.get());
  // Not from within a portal.
  sprite.killSparkle();
  return sprite;
}

// The edges stand still while the sprite moves past them.
void GameView::showBetween(GameSprite& sprite, double top, double bottom) {
  const auto window = rt::make<rt::Container>();
  window->setClip({0, top, _board->width() * CELL, bottom - top});
  window->addChild(&sprite);
  layer(Layer::PIECES).addChild(window);
  _windows.push_back(window);
}

void GameView::explode(GameObject& piece) {
  await();
  const bool isLast = piece.explodeCount >= piece.explodeNum;
  if (isLast) _broken.emplace_back(&piece);
  // The last hit sounds with its burst.
  if (!isLast && !piece.reduceSound.empty())
    delayedCall(std::max(piece.animationOffset, 0.0), piece,
                [sound = piece.reduceSound] { Sounds::playSound(sound); });
  GameSprite* sprite = GameSprite::of(&piece);
  if (sprite) isLast ? sprite->finalExplodeAnimation() : sprite->noneAnimation();
}

void GameView::play(GameObject& piece, AnimationType type, GameObject* other, Call done, double seconds) {
  await();
  if (seconds <= 0) seconds = usualSeconds(type);
  const int number = _endings.add(piece, seconds, std::move(done));
  const rt::Ref<GameSprite> sprite = GameSprite::of(&piece);
  if (!sprite) return _endings.markSeen(number);
  auto seen = [view = rt::Weak<GameView>(this), number] {
    if (view) view->onSeen(number);
  };
  const bool wasTelling = std::exchange(_isTelling, true);
  rt::Failure::guard("a request", [&] {
    auto* butterfly = dynamic_cast<CandyButterflySprite*>(sprite.get());
    if (type == AnimationType::FLYER_SPAWN && butterfly && other)
      return butterfly->doFlyAnimationTo(piece, *other, seen);
    const rt::Ref<Animation> request = Animation::create(type);
    request->setLength(seconds);
    request->other = other;
    request->endPoint =
        type == AnimationType::KEY_FLY && other ? lockOf(*other) : centreOf(other ? *other : piece);
    request->onComplete = seen;
    sprite->setAnimation(request);
  });
  _isTelling = wasTelling;
}

void GameView::wait(double seconds, GameObject& piece, Call done) {
  await();
  const int number = _endings.add(piece, seconds, std::move(done));
  _services.animationManager->hold(std::max(piece.animationOffset, 0.0) + seconds,
                                   [this, number] { onSeen(number); });
}

void GameView::breakModifier(GameObject& piece, GameObjectType type, bool isLast) {
  await();
  GameSprite* sprite = GameSprite::of(&piece);
  if (!sprite) return;
  const rt::Ref<Animation> request = Animation::create(AnimationType::BREAK_MODIFIER);
  request->modifierType = type;
  request->alpha = isLast ? 0 : 1;
  request->noRemove = !isLast;
  request->onComplete = [sprite = rt::Weak<GameSprite>(sprite)] {
    if (sprite) sprite->refreshMod();
  };
  sprite->setAnimation(request);
}

void GameView::onSeen(int number) {
  _endings.markSeen(number);
  tellEndings();
}

void GameView::tellEndings() {
  if (_isTelling) return;
  _isTelling = true;
  while (const auto done = _endings.takeNext()) {
    if (*done) rt::Failure::guard("the end of a request", *done);
  }
  _isTelling = false;
}

// Everything has been seen. Rules that go on now may ask for more, and the queue then reports again.
void GameView::onPreComplete() {
  for (const rt::Ref<GameObject>& copy : std::exchange(_copies, {})) copy->dispose();
  for (const rt::Ref<rt::Container>& window : std::exchange(_windows, {})) {
    while (window->childCount() > 0) layer(Layer::PIECES).addChild(window->childAt(0));
    window->removeFromParent(true);
  }
  for (const rt::Ref<GameObject>& piece : std::exchange(_broken, {})) piece->dispose();
  _endings.markAllSeen();
  tellEndings();
  if (_endings.isEmpty()) _endings.restart();
}

void GameView::onComplete() {
  if (std::exchange(_isAwaited, false) && _board) _board->animationComplete();
  // The next turn may begin before another frame.
  if (_board && _board->interactable()) _pace.reset();
}

// Short steps, so that nothing comes later than it would at the usual pace.
void GameView::onEnterFrame(rt::Event& event) {
  constexpr double STEP = 1 / 60.0;
  if (_board && std::exchange(_hasNewHole, false)) {
    buildTiles();
    buildMask();
  }
  if (!_board || _services.engine.pausable.isPaused()) return;
  const double seconds = std::min(event.data().number(), rt::longestStep);
  for (double more = (_pace.next(*_board, seconds) - 1) * seconds; more > 0; more -= STEP) {
    _services.animationManager->advance(std::min(more, STEP));
    // Until it is over, and not into the time of whatever comes next.
    if (!_board || !BoardPace::isRunning(*_board)) return;
  }
}

// The game plays by itself, and nobody wants to see it: all goes by in one frame, the bonus too.
void GameView::settle() {
  constexpr double STEP = 0.05, LONGEST = 600;
  const auto isWaiting = [](const rt::Tween& call) { return call.isActive(); };
  for (double passed = 0; _board && passed < LONGEST; passed += STEP) {
    const bool isBusy = std::any_of(_delayedCalls.begin(), _delayedCalls.end(), isWaiting);
    if (isComplete() && !isBusy && !BoardPace::isBonus(*_board)) return;
    _services.animationManager->advance(STEP);
  }
}

bool GameView::colorSplashersComplete() const {
  return _services.animationManager->colorSplashersComplete();
}

void GameView::refuse(GameObject* first, GameObject* second) {
  await();
  if (!_board->config().GLASS_SWAP_EFFECTS_ENABLED) return;
  for (const GameObject* piece : {first, second}) {
    if (GameSprite* sprite = GameSprite::of(piece))
      rt::make<ShakeController>(_services.engine.plain, *sprite)->shake(0.5, 8, 8, true);
  }
}

// ---- Beside the turn

void GameView::delayedCall(double seconds, rt::Object& owner, Call call) {
  std::erase_if(_delayedCalls, [](const rt::Tween& call) { return !call.isActive(); });
  // The first move doesn't wait for whatever still lies over the board.
  rt::Tweens& tweens = _board && _board->placement ? _services.engine.plain : _services.engine.pausable;
  _delayedCalls.push_back(tweens.after(seconds, owner, std::move(call)));
}

void GameView::flyStar(GameObject& piece, Call landed) {
  _stars->start(GameSprite::of(&piece), starsHome(), std::move(landed));
}

void GameView::hop(std::string_view who, GameObject& piece, Call landed) {
  if (!_services.makeCompanion) return flyStar(piece, std::move(landed));
  _companion->hop(who, GameSprite::of(&piece), [this, sprite = rt::Weak(GameSprite::of(&piece)), landed] {
    if (sprite) _stars->burst({sprite->x(), sprite->y()});
    landed();
  });
}

// Boosters come from the level's character, if it is there, and everything else from the moves left.
rt::Point GameView::starsHome() const {
  const rt::Stage& stage = *_services.engine.stage;
  const rt::DisplayObject* home = nullptr;
  if (_board->rules().placingBooster()) home = stage.find("score_element_doile_image_instance_head");
  if (!home) home = stage.find(_board->config().SCORE_REMOVAL_ENABLED ? "_moves" : "score_element_limit");
  if (!home) return {};
  const auto* text = dynamic_cast<const rt::TextField*>(home);
  const rt::Rect bounds = text ? text->textBounds() : home->bounds(home);
  return home->matrixTo(_container.get()).apply(bounds.centre());
}

void GameView::playSound(std::string_view key) {
  // A piece that flies off may cut short the one before it; all else sounds together.
  Sounds::playSound(key, 0, key != Sounds::SOUND_PIECE_FLYING, true);
}

void GameView::playVoice(std::string_view key) {
  Sounds::playVO(key, 0, false);
}

void GameView::shine(GameObject& piece, double delay) {
  delayedCall(delay, piece, [this, &piece] {
    GameSprite* sprite = GameSprite::of(&piece);
    if (sprite && !sprite->showEffect("shine")) _services.gameEffectManager->shine({&piece});
  });
}

// A wall that holds shakes a little. What the sprite shows moves, and not the sprite, which may have to fall.
void GameView::wiggle(GameObject& piece) {
  constexpr double PASS = 0.12;
  Sounds::playSound(Sounds::SOUND_STONE_WALL_HIT);
  const GameSprite* sprite = GameSprite::of(&piece);
  rt::Container* picture = sprite ? sprite->spriteContainer() : nullptr;
  if (!picture) return;
  const double reach = 1 + _services.random.between(0, 10);
  rt::Tweens& tweens = _services.engine.pausable;
  tweens.tween(*picture, PASS)
      .delay(PASS)
      .to("x", HALF + (_services.random.unit() < 0.5 ? -reach : reach))
      .ease(rt::Ease::expoInOut)
      .repeat(2);
  tweens.tween(*picture, PASS).delay(4 * PASS).to("x", HALF).ease(rt::Ease::expoInOut);
}

void GameView::playEffect(GameObject& piece, std::string_view effect) {
  GameEffectManager& effects = *_services.gameEffectManager;
  GameSprite* sprite = GameSprite::of(&piece);
  if (sprite && sprite->showEffect(effect)) return;
  if (effect == "smokeExplodeEffect") effects.smokeExplodeEffect(piece);
  if (!sprite) return;
  if (effect == "suckInEffect") effects.DoSuckInEffect(*sprite);
  if (effect == "swell") effects.swell(*sprite);
  if (effect == "bump" && sprite->spriteContainer())
    TweenEffects::bounce(_services.engine.pausable, *sprite->spriteContainer(),
                         {.time = 0.1, .scaleFactor = sprite->spriteContainer()->scale()});
  if (effect != "rainbowEffect") return;
  Sounds::playSound(Sounds::SOUND_EXPLODE_RAINBOW, 0, false, true);
  effects.rainbowEffect(*sprite);
}

void GameView::slideOut(GameObject& piece, int x, int y) {
  await();
  Animation::addPosition(addCopy(piece), {x, y});
}

void GameView::hint(GameObject& first, GameObject& second) {
  constexpr double REACH = 8.5;
  endHint();
  const double x = REACH * (second.xGrid() - first.xGrid()), y = REACH * (first.yGrid() - second.yGrid());
  nudge(first, x, y);
  nudge(second, -x, -y);
}

// Twice, and back again. What the sprite shows moves, and not the sprite, which others may want to move.
void GameView::nudge(const GameObject& piece, double x, double y) {
  constexpr double LEG = 0.25;
  const GameSprite* sprite = GameSprite::of(&piece);
  if (!sprite) return;
  for (rt::Container* part : {sprite->spriteContainer(), sprite->modContainer(), sprite->textContainer()}) {
    if (!part) continue;
    const rt::Ref<rt::Timeline> timeline = _services.engine.plain.timeline(*part);
    timeline->tween(*part, LEG).to("x", part->x() + x).to("y", part->y() + y);
    timeline->tween(*part, LEG).to("x", part->x()).to("y", part->y());
    timeline->repeat(1).play();
    _hint.push_back(timeline);
  }
}

// The player has seen it, or knows better.
void GameView::endHint() {
  for (const rt::Ref<rt::Timeline>& timeline : std::exchange(_hint, {})) {
    if (timeline->isPlaying()) timeline->jumpToEnd();
  }
}

void GameView::showMatchScore(const MatchCombo& match, int points) {
  rt::Point sum;
  int count = 0;
  for (const rt::Ref<GameObject>& piece : match.matches) {
    const GameSprite* sprite = GameSprite::of(piece.get());
    if (!sprite) continue;
    sum = sum + rt::Point{sprite->x(), sprite->y()};
    ++count;
  }
  if (count == 0) return;
  // A good one is seen to be one, and leaves the view of its special free.
  const int size = 26 + std::min(points / 100, 10);
  const rt::Point centre = sum * (1.0 / count) - rt::Point{0, count > 3 ? 0.6 * CELL : 0};
  floatUp(centre, match.matches.back()->color(), std::to_string(points), size, 0);
}

void GameView::showObjectScore(GameObject& piece, std::string_view text, int fontSize) {
  constexpr int SMALL = 18;
  if (const GameSprite* sprite = GameSprite::of(&piece))
    floatUp({sprite->x(), sprite->y()}, piece.color(), std::string(text), fontSize ? fontSize : SMALL,
            std::max(piece.animationOffset, 0.0));
}

// Out of the hole that the piece leaves.
void GameView::floatUp(rt::Point centre, MatchColor color, const std::string& text, int fontSize,
                       double delay) {
  constexpr double POP = 0.1;
  const int x = static_cast<int>(centre.x - HALF), y = static_cast<int>(centre.y - HALF);
  auto show = [=, this] {
    _services.gameEffectManager->showFloatUpText(*_effects, x, y, lighter(name2Color(color)), text, fontSize);
  };
  delayedCall(delay + POP, *this, show);
}

// ---- What stands on the board

void GameView::added(GameObject& piece) {
  // Of several that came into one cell in one go, only the last one is left.
  if (!piece.isDisposed() && !GameSprite::of(&piece)) addObject(piece);
  // Broken steel, an open gate.
  _hasNewHole |= isOffBoard(piece.type()) && _container->isVisible();
}

void GameView::removed(GameObject& piece) {
  const rt::Ref<GameSprite> sprite = GameSprite::of(&piece);
  if (!sprite) return;
  sprite->killSparkle();
  sprite->removeFromParent(true);
  sprite->setModel(nullptr);
}

void GameView::changed(GameObject& piece) {
  GameSprite* sprite = GameSprite::of(&piece);
  if (!sprite) return;
  const rt::Point place = {sprite->x(), sprite->y()};
  sprite->update();
  // One that is on its way stays there.
  if (sprite->animation()) sprite->setPosition(place.x, place.y);
}

void GameView::boardBuilt() {
  init();
}

void GameView::levelLoaded() {
  if (_board->gms) _board->gms->showLevelStart();
}

void GameView::boardReset() {
  _services.animationManager->reset();
  _isAwaited = false;
  _pace.reset();
  // Others may hold them for longer than there is a board.
  for (const rt::Ref<GameObject>& piece : std::exchange(_broken, {})) piece->dispose();
  _endings.clear();
  for (rt::Tween& call : _delayedCalls) call.kill();
  _delayedCalls.clear();
  _stars->release();
  _companion->release();
  _services.gameEffectManager->clearParticlesPool();
  _hint.clear();
  for (const rt::Ref<GameObject>& copy : std::exchange(_copies, {})) copy->dispose();
  _windows.clear();
  clear();
}

}  // namespace match
