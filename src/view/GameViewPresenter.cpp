// How the board's rules are seen.

#include <algorithm>
#include <cmath>

#include "animation/ShakeController.h"
#include "assets/Sounds.h"
#include "logic/BoardMerger.h"
#include "model/BoardConfig.h"
#include "model/GameObjectUtil.h"
#include "model/MatchManager.h"
#include "runtime/core/Failure.h"
#include "runtime/text/TextField.h"
#include "view/AnimationDropUtil.h"
#include "view/AnimationManager.h"
#include "view/GameView.h"
#include "view/effect/EndGameBonusEffect.h"
#include "view/effect/GameEffectManager.h"
#include "view/sprites/CandyButterflySprite.h"

namespace match {
namespace {

constexpr double CELL = GameSprite::CELL, HALF = GameSprite::HALF;

rt::Point centreOf(const GameObject& piece) {
  return {GameObjectUtil::fromXGridToX(piece.xGrid()),
          GameObjectUtil::fromYGridToY(piece.yGrid(), piece.board())};
}

bool isOutlet(const PathPoint& point) {
  return point.fromPortalOutlet;
}

// What has fallen so many rows already goes on at full speed.
MoveManner fallingManner(double rows) {
  return {.delay = AnimationDropUtil::getDropAccTime(rows),
          .ease = rows > 0 ? MoveEase::DROP_LINEAR : MoveEase::DROP_ACC};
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
  const PathPoint *point = path.points.data(), *const end = point + path.count;
  if (std::any_of(point, end, isOutlet)) return fallThroughPortals(piece, path, distance);
  MoveManner manner = fallingManner(distance);
  manner.startEventType = NotificationType::BLOCKS_FALL;
  manner.completeEventType = NotificationType::BLOCKS_LAND;
  for (; point != end; ++point) Animation::addPosition(*sprite, {point->x, point->y}, manner);
}

// A look-alike sinks into each inlet, and the piece itself comes out of the last outlet.
void GameView::fallThroughPortals(GameObject& piece, const DropPath& path, int distance) {
  const double floor = _board->height() * CELL;
  auto topOf = [&](int y) { return floor - (y + 1) * CELL; };
  const PathPoint *at = path.points.data(), *const end = at + path.count;
  Animation::Cell start = {piece.xGrid(), piece.yGrid()};
  double rows = distance;
  for (bool comesOut = false, isLast = false; !isLast; comesOut = true) {
    const PathPoint* next = std::find_if(at + comesOut, end, isOutlet);
    isLast = next == end;
    std::vector<Animation::Cell> way;
    for (const PathPoint* point = at; point != next; ++point) way.push_back({point->x, point->y});
    double bottom = floor;
    if (!isLast) {
      const Animation::Cell inlet = way.empty() ? start : way.back();
      bottom = topOf(inlet.y) + CELL;
      way.push_back({inlet.x, inlet.y - 1});
    }

    MoveManner manner = fallingManner(rows);
    (isLast ? manner.completeEventType : manner.startEventType) =
        isLast ? NotificationType::BLOCKS_LAND : NotificationType::BLOCKS_FALL;
    if (GameSprite* sprite = isLast ? GameSprite::of(&piece) : addCopy(piece)) {
      sprite->setPosition(GameObjectUtil::fromXGridToX(start.x),
                          GameObjectUtil::fromYGridToY(start.y, *_board));
      showBetween(*sprite, comesOut ? topOf(at->y) : -floor, bottom);
      for (Animation::Cell cell : way) Animation::addPosition(*sprite, cell, manner);
    }
    rows += start.y - way.back().y;
    if (isLast) return;
    at = next;
    start = {next->x, next->y + 1};
  }
}

GameSprite* GameView::addCopy(const GameObject& piece) {
  const rt::Ref<GameObject> copy = piece.clone();
  _copies.push_back(copy);
  addObject(*copy);
  return GameSprite::of(copy.get());
}

// The edges stand still while the sprite moves past them.
void GameView::showBetween(GameSprite& sprite, double top, double bottom) {
  const auto window = rt::make<rt::Container>();
  window->setClip({0, top, _board->width() * CELL, bottom - top});
  sprite.parent()->addChild(window);
  window->addChild(&sprite);
  _windows.push_back(window);
}

void GameView::explode(GameObject& piece) {
  await();
  const bool isLast = piece.explodeCount >= piece.explodeNum;
  if (isLast) _broken.emplace_back(&piece);
  GameSprite* sprite = GameSprite::of(&piece);
  if (sprite) isLast ? sprite->finalExplodeAnimation() : sprite->noneAnimation();
}

void GameView::play(GameObject& piece, AnimationType type, GameObject* other, Call done) {
  await();
  const int number = ++_requests;
  const rt::Ref<GameSprite> sprite = GameSprite::of(&piece);
  _endings.push_back({number, std::move(done), !sprite});
  if (!sprite) return;
  auto seen = [view = rt::Weak<GameView>(this), number] {
    if (view) view->onSeen(number);
  };
  const bool wasTelling = std::exchange(_isTelling, true);
  auto* butterfly = dynamic_cast<CandyButterflySprite*>(sprite.get());
  if (type == AnimationType::FLYER_SPAWN && butterfly && other) {
    butterfly->doFlyAnimationTo(piece, *other, seen);
  } else {
    const rt::Ref<Animation> request = Animation::create(type);
    request->endPoint = centreOf(other ? *other : piece);
    request->onComplete = seen;
    sprite->setAnimation(request);
  }
  _isTelling = wasTelling;
}

void GameView::onSeen(int number) {
  for (Ending& ending : _endings) ending.isSeen |= ending.number == number;
  tell(_endings, false);
}

// In the order of the requests, however long each has taken to be seen.
void GameView::tell(std::deque<Ending>& endings, bool all) {
  if (_isTelling) return;
  _isTelling = true;
  while (!endings.empty() && (all || endings.front().isSeen)) {
    const Call done = std::move(endings.front().done);
    endings.pop_front();
    if (done) rt::Failure::guard("the end of a request", done);
  }
  _isTelling = false;
}

// Everything has been seen. Rules that go on now may ask for more, and the queue then reports again.
void GameView::onPreComplete() {
  for (const rt::Ref<GameObject>& copy : std::exchange(_copies, {})) copy->dispose();
  for (const rt::Ref<rt::Container>& window : std::exchange(_windows, {})) {
    while (window->parent() && window->childCount() > 0) window->parent()->addChild(window->childAt(0));
    window->removeFromParent(true);
  }
  for (const rt::Ref<GameObject>& piece : std::exchange(_broken, {})) piece->dispose();
  _due = std::exchange(_endings, {});
  tell(_due, true);
}

void GameView::onComplete() {
  if (std::exchange(_isAwaited, false) && _board) _board->animationComplete();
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
  _delayedCalls.push_back(_services.engine.pausable.after(seconds, owner, std::move(call)));
}

void GameView::flyStar(GameObject& piece, Call landed) {
  _stars->start(GameSprite::of(&piece), starsHome(), std::move(landed));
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
  delayedCall(delay, piece, [this, &piece] { _services.gameEffectManager->shine({&piece}); });
}

// A wall that holds shakes a little.
void GameView::wiggle(GameObject& piece) {
  constexpr double PASS = 0.12;
  Sounds::playSound(Sounds::SOUND_STONE_WALL_HIT);
  GameSprite* sprite = GameSprite::of(&piece);
  if (!sprite) return;
  const double home = centreOf(piece).x;
  const double reach = 1 + _services.random.between(0, 10);
  rt::Tweens& tweens = _services.engine.plain;
  tweens.tween(*sprite, PASS)
      .delay(PASS)
      .to("x", home + (_services.random.unit() < 0.5 ? -reach : reach))
      .ease(rt::Ease::expoInOut)
      .repeat(2);
  tweens.tween(*sprite, PASS).delay(4 * PASS).to("x", home).ease(rt::Ease::expoInOut);
}

void GameView::playEffect(GameObject& piece, std::string_view effect) {
  GameEffectManager& effects = *_services.gameEffectManager;
  GameSprite* sprite = GameSprite::of(&piece);
  if (effect == "smokeExplodeEffect") effects.smokeExplodeEffect(piece);
  if (effect == "rainbowEffect" && sprite) effects.rainbowEffect(*sprite);
}

void GameView::slideOut(GameObject& piece, int x, int y) {
  await();
  if (GameSprite* sprite = addCopy(piece)) Animation::addPosition(*sprite, {x, y});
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
  if (count > 0) floatUp(sum * (1.0 / count), match.matches.back()->color(), std::to_string(points), 0, 0);
}

void GameView::showObjectScore(GameObject& piece, std::string_view text, int fontSize) {
  if (const GameSprite* sprite = GameSprite::of(&piece))
    floatUp({sprite->x(), sprite->y()}, piece.color(), std::string(text), fontSize, piece.animationOffset);
}

void GameView::floatUp(rt::Point centre, MatchColor color, const std::string& text, int fontSize,
                       double delay) {
  const int x = static_cast<int>(centre.x - HALF), y = static_cast<int>(centre.y - HALF);
  auto show = [=, this] {
    _services.gameEffectManager->showFloatUpText(*_effects, x, y, name2Color(color), text, fontSize);
  };
  delay > 0 ? delayedCall(delay, *this, show) : show();
}

// ---- What stands on the board

void GameView::added(GameObject& piece) {
  if (!GameSprite::of(&piece)) addObject(piece);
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

void GameView::boardReset() {
  _services.animationManager->reset();
  _isAwaited = false;
  _broken.clear();
  _endings.clear();
  _due.clear();
  for (rt::Tween& call : _delayedCalls) call.kill();
  _delayedCalls.clear();
  _stars->release();
  _services.gameEffectManager->clearParticlesPool();
  _hint.clear();
  for (const rt::Ref<GameObject>& copy : std::exchange(_copies, {})) copy->dispose();
  _windows.clear();
  clear();
}

}  // namespace match
