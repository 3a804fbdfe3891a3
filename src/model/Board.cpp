/*
 * Runs a turn as a chain of move types: a swipe sets the first one, entering it swaps, drops or
 * breaks pieces, and each ANIMATION_COMPLETE lets takeStep choose the next. A swap goes on to
 * FIRST_REDUCE, which either counts as a move or leads to SWAP_BACK; after a match, MERGE repeats
 * while pieces move, REDUCE follows when they rest, and MOVE_COMPLETE when nothing breaks either.
 * States that have nothing to show call setThisMove themselves, so several can pass within one
 * call. The selected pair, the match tier and the list of marked pieces carry over from step to
 * step.
 */
#include "model/Board.h"

#include <cstdlib>
#include <memory>

#include "app/NotificationType.h"
#include "logic/BoardMerger.h"
#include "logic/BoardMoveMaker.h"
#include "logic/BoardReducer.h"
#include "logic/BoardSpawner.h"
#include "logic/BoardSwapper.h"
#include "model/BoardConfig.h"
#include "model/BoardFactory.h"
#include "model/ButtonManager.h"
#include "model/CaterpillarManager.h"
#include "model/CollectibleManager.h"
#include "model/ConveyorBeltManager.h"
#include "model/GameObject.h"
#include "model/MatchManager.h"
#include "model/MetaGame.h"
#include "model/MilkManager.h"
#include "model/PlusFiveSecondsManager.h"
#include "model/SnakeManager.h"
#include "runtime/core/Timers.h"

namespace match {
namespace {

// No player sees a cascade of that length;
// a level with few colours and many specials can keep one going for ever.
constexpr int LONGEST_CASCADE = 300;
// New colours didn't help either, as where there is only one.
constexpr int ENDLESS_CASCADE = 2 * LONGEST_CASCADE;

}  // namespace

// Managers, rules and parts receive the board while it is still being built, so their constructors
// can't count on parts made further down.
Board::Board(const BoardSurroundings& surroundings)
    : AbstractBoard(surroundings.presenter, surroundings.random, surroundings.config),
      _surroundings(surroundings) {
  // First of all: whoever begins to wait in the step that follows waits for the next time.
  events.on<&Board::onAnimationComplete>(BoardEventType::ANIMATION_COMPLETE, *this);
  // The managers hear the board before the rules do:
  // a move's end clears their marks before anything follows it.
  _objectiveManagers.emplace_back("drop_down", rt::make<CollectibleManager>(*this));
  _objectiveManagers.emplace_back("plus_five_seconds", rt::make<PlusFiveSecondsManager>(*this));
  _objectiveManagers.emplace_back("button", rt::make<ButtonManager>(*this));
  _objectiveManagers.emplace_back("milk", rt::make<MilkManager>(*this));
  _objectiveManagers.emplace_back("conveyor_belt", rt::make<ConveyorBeltManager>(*this));
  _objectiveManagers.emplace_back("snake", rt::make<SnakeManager>(*this));
  _objectiveManagers.emplace_back("caterpillar", rt::make<CaterpillarManager>(*this));

  presenter().setBoard(this);
  events.on<&Board::onNoMove>(BoardEventType::NO_MOVE, *this);
  // The base class keeps only a bare pointer, while _rules owns the object. Until that pointer is
  // set isGameBoard() is false, also for the managers made above; when init runs, matchManager()
  // already answers.
  _rules = rt::make<MatchManager>(*this);
  _matchManager = _rules.get();
  _rules->init();
  events.on<&Board::updateThreshold>(BoardEventType::SCORE_CHANGE, *this);

  _reducer = std::make_unique<BoardReducer>(*this);
  _merger = rt::make<BoardMerger>(*this);
  _swapper = std::make_unique<BoardSwapper>(*this);
  _moveMaker = std::make_unique<BoardMoveMaker>(*this);
  _spawner = std::make_unique<BoardSpawner>(*this, *_merger);
  _factory = std::make_unique<BoardFactory>();
  bus().on<&Board::onBoosterStart>(NotificationType::BOOSTER_START, *this);
}

Board::~Board() = default;

// The base class is taken down while the rules and managers are still undisposed, and the
// presenter loses its board last.
void Board::onDispose() {
  clearSelection();
  endAiMoves();
  disposeTimers();
  AbstractBoard::onDispose();
  _rules->dispose();
  for (auto& [name, manager] : _objectiveManagers) manager->dispose();
  presenter().setBoard(nullptr);
}

IObjectiveManager* Board::objectiveManager(std::string_view name) const {
  for (const auto& [key, manager] : _objectiveManagers) {
    if (key == name) return manager.get();
  }
  return nullptr;
}

bool Board::interactable() const {
  return presenter().isComplete() && _rules->playing() && !shuffling;
}

// Counts steps along rows and columns, so diagonals are no neighbours: (3,4) and (4,4) give 1,
// (3,4) and (4,5) give 2, and a cell with itself gives 0.
bool Board::isNeighbor(const GameObject& first, const GameObject& second) {
  return std::abs(first.xGrid() - second.xGrid()) + std::abs(first.yGrid() - second.yGrid()) == 1;
}

void Board::select(GameObject& first, GameObject& second) {
  selectedObject1 = &first;
  selectedObject2 = &second;
}

void Board::clearSelection() {
  selectedObject1 = nullptr;
  selectedObject2 = nullptr;
}

// The order of the checks decides what the player sees. Pieces larger than one cell just lose the
// selection, god mode skips every rule below it, and glass, walls or blocking objects make the
// pair shake. Another forbidden swap is ignored, unless a caterpillar takes part: then it is shown
// as blocked.
void Board::swipeObject(GameObject& first, GameObject& second, Direction swipeDirection) {
  if (!interactable()) return;
  const bool isLarge = first.fieldWidth() > 1 || first.fieldHeight() > 1 || second.fieldWidth() > 1 ||
                       second.fieldHeight() > 1;
  const bool isHole = config().GOD_MODE_ENABLED && (first.empty() || second.empty());
  if (isLarge || isHole) return clearSelection();
  if (config().GOD_MODE_ENABLED) {
    select(first, second);
    return setThisMove(MoveType::SWAP);
  }
  if (_rules->UnderGlass(first) || _rules->UnderGlass(second) ||
      _swapper->blockedByWall(first, second, swipeDirection) || _swapper->blockedByObject(first, second)) {
    return refuseSwipe(first, second);
  }
  const bool isAllowed = _swapper->canSwap(first, second, swipeDirection);
  const bool isCreature =
      first.type() == GameObjectType::CATERPILLAR || second.type() == GameObjectType::CATERPILLAR;
  if (!isAllowed && !isCreature) return;
  select(first, second);
  setThisMove(isAllowed ? MoveType::SWAP : MoveType::SWAP_BLOCKED);
}

// Shows why the two don't move: they shake, and glass over a piece that can't move anyway shines.
void Board::refuseSwipe(GameObject& first, GameObject& second) {
  clearSelection();
  // Only a piece that is interactable is selected and will shake; the other selection stays null,
  // which enterSwapBlocked passes on.
  for (GameObject* object : {&first, &second}) {
    if (object->interactable()) {
      (object == &first ? selectedObject1 : selectedObject2) = object;
    } else if (config().GLASS_SWAP_EFFECTS_ENABLED && _rules->UnderGlass(*object)) {
      presenter().shine(*_rules->GetGlass(*object));
    }
  }
  setThisMove(MoveType::SWAP_BLOCKED);
}

// This path bypasses FIRST_REDUCE: the swap is never taken back, no move is counted and
// MOVE_INCREMENT isn't sent.
void Board::swipeObjectWithBooster(GameObject& first, GameObject& second) {
  if (!interactable() || !_swapper->canSwap(first, second)) return;
  select(first, second);
  setThisMove(MoveType::SWAP_BOOSTER);
}

// Listeners to CHANGE still find the previous state in thisMove(). Entering a state may call this
// again, so the state can be a later one on return: a MERGE in which nothing moves and nothing
// breaks runs through REDUCE to MOVE_COMPLETE and raises the turn step by 3.
void Board::setThisMove(MoveType state) {
  ++_turnStep;
  send(BoardEventType::CHANGE);
  _thisMove = state;
  enter(state);
}

void Board::enter(MoveType state) {
  switch (state) {
    case MoveType::SWAP:
      return enterSwap();
    case MoveType::FIRST_REDUCE:
      return enterFirstReduce();
    case MoveType::SWAP_BACK:
      return enterSwapBack();
    case MoveType::SWAP_BLOCKED:
      return enterSwapBlocked();
    case MoveType::SWAP_BOOSTER:
      ++_swaps;
      bus().dispatchEventWith(NotificationType::SWAP);
      swapSelected();
      return clearSelection();
    case MoveType::MERGE:
      if (!merge()) setThisMove(MoveType::REDUCE);
      return;
    case MoveType::REDUCE:
      // The tier counts the breaks since the last MOVE_COMPLETE. From 300 to 599 colours are
      // changed before each further break; at 600 the turn ends without trying another.
      if (_matchTier >= LONGEST_CASCADE) _moveMaker->removeMatchesByChangeColor();
      _isEndless |= _matchTier >= ENDLESS_CASCADE;
      if (_matchTier >= ENDLESS_CASCADE || !reduce()) return setThisMove(MoveType::MOVE_COMPLETE);
      clearSelection();
      if (_rules->gameState() == GameState::GAME_COMPLETE) ++_glazeBurstCascades;
      return;
    case MoveType::MOVE_COMPLETE:
      // Reset before the event goes out, so that its listeners and the next turn start from tier
      // 0.
      _matchTier = 0;
      boosterUsed = false;
      return send(BoardEventType::MOVE_POST_COMPLETE);
    case MoveType::NONE:
      return;
  }
}

// The pair stays selected afterwards: the first reduce needs to know it, and SWAP_BACK exchanges
// the same two again.
void Board::enterSwap() {
  _rules->swiped = true;
  ++_swaps;
  bus().dispatchEventWith(NotificationType::SWAP);
  swapSelected();
}

void Board::swapSelected() {
  if (selectedObject1 && selectedObject2) _swapper->swap(*selectedObject1, *selectedObject2);
}

// A move is counted only once something has broken. The regulator calculates while the pair is
// still selected, and the move number is raised before MOVE_INCREMENT, so listeners read the new
// one.
void Board::enterFirstReduce() {
  if (!reduce()) return setThisMove(MoveType::SWAP_BACK);
  if (vlrPIDController) vlrPIDController->calculate(*this);
  clearSelection();
  _rules->setMove(_rules->move() + 1);
  ++combinations;
  send(BoardEventType::MOVE_INCREMENT);
  countDownToSale();
}

void Board::enterSwapBack() {
  // In god mode the swap stands even though nothing matched.
  if (config().GOD_MODE_ENABLED) return;
  _rules->swiped = false;
  bus().dispatchEventWith(NotificationType::SWAP_BACK);
  swapSelected();
  clearSelection();
}

void Board::enterSwapBlocked() {
  _rules->swiped = true;
  bus().dispatchEventWith(NotificationType::SWAP_BLOCKED);
  // These references hold the pieces while the selection is emptied; either may be null.
  rt::Ref<GameObject> first = selectedObject1, second = selectedObject2;
  clearSelection();
  presenter().refuse(first.get(), second.get());
}

// Half a selection is treated as none. When nothing breaks, no counter changes. The tier rises
// before the event, so the first break of a turn reports 1; breaks after play has ended raise the
// tier but not the waves.
bool Board::reduce() {
  const bool isPair = selectedObject1 && selectedObject2;
  if (!_reducer->reduce(isPair ? selectedObject1.get() : nullptr, isPair ? selectedObject2.get() : nullptr))
    return false;
  ++_matchTier;
  if (_rules->playing()) ++_waves;
  if (!flags().aiManyMode) bus().dispatchEventWith(NotificationType::BLOCKS_MATCH, false, _matchTier);
  return true;
}

bool Board::merge() {
  // Both spawn passes run in every call, since |= doesn't short-circuit. The second merge pass
  // runs only if the first merge and the first spawn moved nothing.
  bool moved = _merger->merge(1);
  moved |= _spawner->spawn(1);
  if (!moved) moved = _merger->merge(2);
  moved |= _spawner->spawn(2);
  return moved;
}

void Board::moveObjectTo(GameObject& object, int x, int y, bool animate) {
  // Holds the piece while it stands in no slot, as the board's reference may be the last one. The
  // old slot must be emptied before setCell overwrites the coordinates that find it.
  rt::Ref<GameObject> keep(&object);
  setObject(object.xGrid(), object.yGrid(), Layer::PIECES, nullptr);
  object.setCell(x, y);
  setObject(x, y, Layer::PIECES, keep);
  if (animate) presenter().addPosition(object, x, y);
}

void Board::onAnimationComplete() {
  if (paused) return;
  if (shuffling) {
    // Remembered rather than dropped, because the turn has to take this step once the shuffle has
    // been seen.
    _completionHeld = true;
  } else {
    takeStep();
  }
}

// Its first step since the board has rested: what comes of it is certain now. A regulator shifts the colours
// with the first break.
bool Board::isTurnNew() const {
  if (!_rules->playing() || flags().isCounting()) return false;
  // Asked before the step is taken, so this is the state just shown. With a regulator the turn
  // begins after the first break, without one already after the swap.
  return _thisMove == (vlrPIDController ? MoveType::FIRST_REDUCE : MoveType::SWAP) ||
         _thisMove == MoveType::SWAP_BOOSTER || _thisMove == MoveType::MOVE_COMPLETE;
}

void Board::takeStep() {
  if (isTurnNew()) game().turnBegins(*this);
  // What was marked in the step that has just been seen;
  // whoever is marked from here on belongs to the next one.
  std::swap(_marked, _shown);
  // The swap above handed the emptied list to _marked, so this one holds just the pieces of the
  // step that was shown.
  for (const rt::Ref<GameObject>& object : _shown) object->onAnimationComplete();
  _shown.clear();

  switch (_thisMove) {
    case MoveType::SWAP:
      setThisMove(MoveType::FIRST_REDUCE);
      break;
    case MoveType::SWAP_BACK:
    case MoveType::SWAP_BLOCKED:
      setThisMove(MoveType::MOVE_COMPLETE);
      break;
    case MoveType::SWAP_BOOSTER:
      setThisMove(MoveType::REDUCE);
      break;
    default:
      // After a break or a fall pieces may have room to move, so falling is tried before the next
      // reduce.
      setThisMove(MoveType::MERGE);
  }
  restartTimer();
}

}  // namespace match
