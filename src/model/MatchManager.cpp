/*
 * Keeps the state, moves and score of the level in play and connects the manager to its two
 * sources of events, the board's own and the app's bus. An attempt begins with reset(), or is
 * taken over from a copied board by continueFrom(). Moves used are held in _move, and updateMove()
 * mirrors them into the board's limit and the MOVE goals. moveLeft() reads the limit and not
 * _move, so a changed _move shows there after the next updateMove().
 */
#include "model/MatchManager.h"

#include "app/NotificationType.h"
#include "model/BoardConfig.h"
#include "model/MetaGame.h"

namespace match {

// The names stand in the order of the enum and are found by its number, so a new state needs its
// name at the same place. SHUFFLE_FAIL reads "directFail".
std::string_view toText(GameState state) {
  constexpr std::string_view NAMES[] = {"gamePlaying", "gameOver", "gameComplete", "directFail",
                                        "placingBoosters"};
  return NAMES[static_cast<int>(state)];
}

MatchManager::MatchManager(Board& board) : _board(board) {
  using Type = BoardEventType;
  BoardEvents& events = board.events;
  events.on<&MatchManager::onMatch>(Type::MATCH, *this);
  events.on<&MatchManager::onExplode>(Type::EXPLODE, *this);
  events.on<&MatchManager::onExplode>(Type::MODIFIER_EXPLODE, *this);
  events.on<&MatchManager::onGameOver>(Type::GAME_OVER, *this);
  events.on<&MatchManager::onShuffleFail>(Type::SHUFFLE_FAIL, *this);
  events.on<&MatchManager::onMovePostComplete>(Type::MOVE_POST_COMPLETE, *this);
  events.on<&MatchManager::onAddedExtraMovePoints>(Type::ADDED_EXTRA_MOVE_POINTS, *this);
  events.on<&MatchManager::onForceShowObjectScore>(Type::FORCE_SHOW_OBJECT_SCORE, *this);

  rt::EventDispatcher& bus = board.bus();
  // FAIL_GAME has two listeners here: onLevelFail sets the state and reports a quit or a loss,
  // onLevelEndFail counts the lost attempt and closes the level.
  bus.on<&MatchManager::onLevelFail>(NotificationType::FAIL_GAME, *this);
  bus.on<&MatchManager::onPlusExtraMoves>(NotificationType::PLUS_EXTRA_MOVES, *this);
  bus.on<&MatchManager::onPlusExtraMovesStreak>(NotificationType::PLUS_EXTRA_MOVES_STREAK, *this);
  bus.on<&MatchManager::onPlusExtraCandleMoves>(NotificationType::PLUS_EXTRA_CANDLE_MOVES, *this);
  bus.on<&MatchManager::onPlusExtraMovesMOEL>(NotificationType::PLUS_EXTRA_MOVES_MOEL, *this);
  bus.on<&MatchManager::onKeepPlaying1>(NotificationType::KEEP_PLAYING, *this);
  bus.on<&MatchManager::onKeepPlaying2>(NotificationType::KEEP_PLAYING_2, *this);
  bus.on<&MatchManager::onKeepPlaying3>(NotificationType::KEEP_PLAYING_3, *this);
  bus.on<&MatchManager::onKeepPlaying4>(NotificationType::KEEP_PLAYING_4, *this);
  bus.on<&MatchManager::onKeepPlayingMariachi>(NotificationType::KEEP_PLAYING_MARIACHI, *this);
  bus.on<&MatchManager::onCompleteGame>(NotificationType::COMPLETE_GAME, *this);
  bus.on<&MatchManager::onLevelEndFail>(NotificationType::FAIL_GAME, *this);
  bus.on<&MatchManager::onPregameBonusStart>(NotificationType::DISPATCH_PREGAME_BONUS, *this);
  bus.on<&MatchManager::onChefPomoBonus>(NotificationType::DISPATCH_CHEFPOMO_BONUS, *this);
  bus.on<&MatchManager::onSummerBonus>(NotificationType::DISPATCH_SUMMER_BONUS, *this);
  bus.on<&MatchManager::onMissterypomoBonus>(NotificationType::DISPATCH_MISSTERYPOMO_BONUS, *this);
  bus.on<&MatchManager::onWatchedAd>(NotificationType::STAR_FROM_AD, *this);
}

void MatchManager::init() {
  _maxSpawnManager.init(nullptr);
}

void MatchManager::reset() {
  preBonusScore = 0;
  // The score starts at -1, so the first reset differs from it and sends SCORE_CHANGE even for 0.
  setScore(0);
  _move = 0;
  _moved = false;
  _multiplier = 1;
  _noMoves = 0;
  _numMovePurchased = 0;
  _gameState = GameState::GAME_PLAYING;
  _gameResultChecked = false;
  _waitingValidMoveOrderFinish = false;
  _hasBonusBegun = false;
  _wait = Wait::NONE;
  levelQuited = false;
  swiped = false;
  cheatWin = false;
  // Counts what lies on the board now, so the pieces must be in place before reset() is called.
  countBreakAllGoals();
  _maxSpawnManager.init(_board.level());
}

void MatchManager::continueFrom(const MatchManager& other) {
  // Fields are assigned directly, not through the setters, so that copying sends no SCORE_CHANGE
  // and gives no life back a second time.
  _maxSpawnManager = other._maxSpawnManager;
  _gameState = other._gameState;
  _move = other._move;
  _moved = other._moved;
  _score = other._score;
  _multiplier = other._multiplier;
  _gameResultChecked = other._gameResultChecked;
  _waitingValidMoveOrderFinish = other._waitingValidMoveOrderFinish;
  _wait = other._wait;
  swiped = other.swiped;
  _trackingObstacles = other._trackingObstacles;
  preBonusScore = other.preBonusScore;
  preBonusMoves = other.preBonusMoves;
  collectionEventObjectiveCollectAmount = other.collectionEventObjectiveCollectAmount;
  // The other manager's subscription from glazeBurst() does not come along with its fields, so a
  // won copy needs its own.
  if (_gameState == GameState::GAME_COMPLETE)
    _board.bus().on<&MatchManager::onEndGameBonusStart>(NotificationType::END_GAME_BONUS_START, *this);
}

void MatchManager::setGameState(GameState state) {
  // Compared before the state is overwritten: setting GAME_COMPLETE twice returns one life, and a
  // level won without a move returns none.
  const bool isWon = state == GameState::GAME_COMPLETE && _gameState != state;
  _gameState = state;
  if (isWon && _moved) _board.game().lifeReturned();
}

void MatchManager::setMove(int move) {
  _move = move;
  if (!_moved && _gameState != GameState::GAME_COMPLETE) {
    _moved = true;
    _board.game().firstMoveMade(!_board.flags().aiMode);
  }
  // The limit and goals are brought up to date before MOVE is sent, so its listeners read the new
  // count.
  updateMove();
  _board.send(BoardEventType::MOVE);
}

void MatchManager::updateMove() {
  if (_board.limit) _board.limit->current = _move;
  for (const rt::Ref<LevelRequirementDef>& goal : _board.goals) {
    if (goal->type == LevelRequirementDef::Type::MOVE) goal->current = _move;
  }
}

// With a limit of 25 and 22 moves used it gives 3; a board without a limit gives 0.
int MatchManager::moveLeft() const {
  return _board.limit ? _board.limit->value - _board.limit->current : 0;
}

void MatchManager::plusMoves(int moves, GameObject* object) {
  if (!playing()) return;
  // Moves are given back by lowering the count of used ones, not by raising the limit: at move 20
  // of 25, a gift of 5 makes it move 15 with 10 left.
  _move -= moves;
  if (object) _board.events.send({.type = BoardEventType::PLUS_MOVES, .object = object, .number = moves});
  updateMove();
}

void MatchManager::setScore(int score) {
  if (score == _score) return;
  _score = score;
  _board.send(BoardEventType::SCORE_CHANGE);
}

}  // namespace match
