/*
 * Plays the medal's figure over the board and gives the bonus at a cue within its animation.
 * Without collectors creditGoals() counts up part of the goals, otherwise addMoves() brings moves.
 * Both spread their work over delayed calls of the board's presenter, so it can go on after the
 * cue. When the figure is through, breakEverything() may run, and then `done` lets the level
 * continue; without a GameMainScreen `done` comes at once and there is no bonus.
 */
#include "features/medal/MedalBonus.h"

#include <algorithm>

#include "animation/DragonBoneObject.h"
#include "app/NotificationType.h"
#include "assets/ParticleName.h"
#include "assets/Sounds.h"
#include "config/GameConfig.h"
#include "config/ModelManager.h"
#include "features/Singleton.h"
#include "features/level/GameMainScreen.h"
#include "features/medal/MOELManager.h"
#include "view/effect/GameEffectManager.h"

namespace match {
namespace {

// In seconds: until the last piece sets off, how long each flies, and until the last move is there.
constexpr double GOALS = 1.5, FLIGHT = 0.5, MOVES = 2;
// How far the way of a piece is bent, at most.
constexpr double STRAY = 150;

// Rounds towards zero: 10 percent of 25 is 2, and of 9 it is 0, so small goals may get nothing.
int share(int of, double percent) {
  return static_cast<int>(of * percent / 100);
}

rt::Point middleOf(const Board& board) {
  const double cell = GameConfig::BLOCK_SIZE;
  return {board.width() * cell / 2, board.height() * cell / 2};
}

// Of a butterfly with a colour only a wing flies.
std::string pictureOf(const LevelRequirementDef& goal) {
  const bool isWing = goal.object_type == GameObjectType::CANDY_BUTTERFLY && isExistCertainColor(goal.color);
  return isWing ? rt::join("candy_butterfly_wing_", toText(goal.color)) : goal.getTargetTextureName();
}

void fly(const GameMainScreen& screen, const std::string& picture, const RecipeObjective& tile) {
  ViewServices& services = *Singleton::instance().viewServices();
  const auto piece = rt::make<rt::Image>(services.texture(picture));
  const rt::Point start = middleOf(screen.board());
  // The tile lives elsewhere on the screen, so its origin is brought into the coordinates of the
  // container in which the piece flies.
  const rt::Point end = tile.matrixTo(&screen.view().container()).apply({0, 0});
  // Called once for each axis and piece, so the pieces spread instead of following one line.
  const auto stray = [] { return MathUtil::randomBetween(-STRAY, STRAY); };
  piece->setPosition(start.x - GameSprite::HALF, start.y - GameSprite::HALF);
  screen.view().addEffect(piece);
  services.engine.pausable.tween(*piece, FLIGHT)
      .through({{(start.x + end.x) / 2 + stray(), (start.y + end.y) / 2 + stray()}, end})
      .ease(rt::Ease::linear)
      .then([piece = piece.get()] { piece->removeFromParent(true); });
}

// The goal counts by the board's own time, whatever is seen of it. Points would take thousands of flights.
void creditGoals(const Board& board, const GameMainScreen& screen) {
  const double percent = MOELManager::config()["layerBreaker"]["goalReducePercent"].number();
  for (const rt::Ref<LevelRequirementDef>& goal : board.goals) {
    const std::string picture = pictureOf(*goal);
    const rt::Ref<RecipeObjective> tile =
        goal->isItemizedGoal() ? screen.getObjectiveByTarget(goal->getTargetTextureName()) : nullptr;
    // Goals that aren't itemized end up here as well, and get no bonus.
    if (!tile) continue;
    const int count = share(goal->value, percent);
    for (int i = 0; i < count; ++i) {
      // With a count of 3 the pieces set off at 0, 0.5 and 1 seconds, and count at 0.5, 1 and 1.5.
      // A count of 0 never gets here, so nothing is divided by 0.
      const double start = i * GOALS / count;
      board.presenter().delayedCall(start, *tile, [&screen, picture, tile] { fly(screen, picture, *tile); });
      // One flight later, so the number changes as the piece arrives. It's a call of its own and
      // doesn't depend on the picture.
      board.presenter().delayedCall(start + FLIGHT, *tile, [goal, tile] {
        ++goal->current;
        tile->animate();
      });
    }
  }
}

void addMoves(Board& board, const GameMainScreen& screen) {
  if (!board.limit) return;
  const int extra =
      share(board.limit->value, MOELManager::config()["dropDownLevelBoosters"]["extraMovesPercent"].number());
  for (int i = 0; i < extra; ++i) {
    // Four moves come at 0, 0.5, 1 and 1.5 seconds.
    board.presenter().delayedCall(i * MOVES / extra, board, [&board, &screen] {
      // Sent before the counter is looked for, so the move is given even where there is nothing to
      // light up.
      board.bus().dispatchEventWith(NotificationType::PLUS_EXTRA_MOVES_MOEL);
      const rt::TextField* counter = screen.scoreElement() ? screen.scoreElement()->limitText() : nullptr;
      if (!counter) return;
      const auto light = rt::make<rt::Container>();
      const rt::Rect place = counter->bounds(&screen.view().container());
      light->setPosition(place.centre().x, place.centre().y);
      screen.view().addEffect(light);
      Singleton::instance().viewServices()->toolkit->addSpriteParticleBurst(
          AnimationToolkit::animId(), *light,
          {.emitter = ParticleName::simpleFlashPS,
           .texture = ParticleName::simple,
           .disposeContainer = true});
    });
  }
}

void breakEverything(const Board& board) {
  // A copy, because an explosion may change the board's list during the loop. The references keep
  // the pieces alive, and isDisposed() leaves out those that an earlier explosion took.
  const std::vector<rt::Ref<GameObject>> pieces(board.objects().begin(), board.objects().end());
  for (const rt::Ref<GameObject>& piece : pieces)
    if (piece && !piece->isDisposed() && piece->breakable()) piece->explode();
}

}  // namespace

void MedalBonus::give(Board& board, std::function<void()> done) {
  constexpr const char* NAME = "MOELIntro";
  constexpr double SCALE = 4;
  auto* screen = dynamic_cast<GameMainScreen*>(board.gms);
  if (!screen) return done();
  DragonBoneAnimationManager& figures = *DragonBoneAnimationManager::current();
  figures.queueEmbedSkeleton(NAME);
  figures.queueAtlas(NAME);
  const auto figure = rt::make<DragonBoneObject>("Armature");
  const rt::Point middle = middleOf(board);
  figure->setPosition(middle.x, middle.y);
  figure->setScale(SCALE);
  screen->view().addEffect(figure);
  rt::Armature& armature = *figure->armature();
  // One listener serves both sounds and the bonus: any text but "giveBonus" names a clip to play.
  armature.on("soundEvent", *figure, [&board, screen](rt::Event& event) {
    if (event.data().text() != "giveBonus") return Sounds::playSound(Sounds::keyOfClip(event.data().text()));
    if (board.collectors.empty())
      creditGoals(board, *screen);
    else
      addMoves(board, *screen);
  });
  // The listener holds the figure until it's removed. Breaking starts before done(), so it comes
  // ahead of the player's first move. The point is copied, for the effect comes after the figure
  // has gone.
  armature.once("complete", board, [&board, figure, middle, done](rt::Event&) {
    if (MOELManager::config()["layerBreaker"]["breakItem"].boolean()) breakEverything(board);
    figure->removeFromParent(true);
    done();
    Singleton::instance().viewServices()->gameEffectManager->MOELBackgroundEffect(middle.x, middle.y);
  });
  // Started last, when both listeners are in place, so that no cue is missed.
  figure->play("animtion0", 1);
}

}  // namespace match
