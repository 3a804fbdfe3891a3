// Extra moves, continues, the boosters before the first move and the bonus after the last.

#include <algorithm>

#include "app/NotificationType.h"
#include "logic/ObjectBreakerUtil.h"
#include "logic/PregameBonusUtil.h"
#include "model/BoardConfig.h"
#include "model/CollectionPerk.h"
#include "model/GameObjectFactory.h"
#include "model/GameObjectUtil.h"
#include "model/MatchManager.h"
#include "model/MetaGame.h"
#include "model/OutOfMovesAds.h"

namespace match {
namespace {

constexpr double MOVE_INTERVAL = 0.3;
constexpr int CHEAT_WIN_RANDOM_SCORE_WINDOW = 1000;

}  // namespace

// Lets a game that was already judged go on: with the check flag lowered, its result can be
// decided anew.
void MatchManager::reopen() {
  _gameResultChecked = false;
  setGameState(GameState::GAME_PLAYING);
}

// The moves tick in one by one; a second grant goes on where the first one ends.
void MatchManager::extraMovesUtil(int count, bool withDelay) {
  reopen();
  if (!withDelay) _currMovesDelay = 0;
  if (_board.limit) {
    for (int i = 0; i < count; ++i) {
      // The moves come one tick apart after any delay still standing: 3 moves with a delay of 1.5
      // arrive at 1.5, 1.8 and 2.1 seconds.
      _board.presenter().delayedCall(MOVE_INTERVAL * i + _currMovesDelay, *this, [this] {
        _board.presenter().playSound("sound_piece_landing");
        // Asked again because the tick comes later, when the board may no longer have a limit.
        if (_board.limit) ++_board.limit->value;
        _board.send(BoardEventType::MOVE);
      });
    }
  }
  _currMovesDelay = _currMovesDelay == 0 ? MOVE_INTERVAL * std::max(count, 0) : 0;
}

void MatchManager::onPlusExtraMoves() {
  extraMovesUtil(EXTRA_MOVES + _board.game().extraMovesPerk());
}

// Gives a single move at once, without the ticking and without reopening the game.
void MatchManager::onPlusExtraMovesMOEL() {
  if (_board.limit) ++_board.limit->value;
  _board.send(BoardEventType::MOVE);
}

// Adds EXTRA_MOVES to the turns each piece has left, whereas `onKeepPlaying` only raises low
// candles to that number.
void MatchManager::onPlusExtraCandleMoves() {
  reopen();
  for (GameObjectType type : {GameObjectType::CANDLE, GameObjectType::COOKIE_BOX}) {
    for (GameObject* piece : GameObjectUtil::findAll(type, _board))
      piece->setTurnsLeft(piece->turnsLeft() + EXTRA_MOVES);
  }
}

// The tier goes first because it sets `_desperateMoves`, which `continueMoves` may read while the
// game is being resumed.
void MatchManager::keepPlayingWithTier(std::string_view tier, const rt::Value& how) {
  processTier(_board.config().desperationTiers[tier]);
  onKeepPlaying(how);
}

void MatchManager::processTier(const rt::Value& tier) {
  std::vector<GameObjectType> specials;
  for (const rt::Value& gift : tier.items()) {
    const std::string& kind = gift["bonusType"].text();
    const int amount = gift["amount"].integer();
    if (kind == "booster") _board.game().addBooster(gift["type"].text(), amount);
    if (kind == "moves") _desperateMoves = amount;
    // A negative amount must become 0 before the cast, which would otherwise turn it into an
    // enormous count.
    if (kind == "breaker")
      specials.insert(specials.end(), static_cast<size_t>(std::max(amount, 0)),
                      gameObjectType(gift["type"].text()));
  }
  // The specials are gathered from all gifts first, so that one draw finds cells for the whole
  // tier.
  if (specials.empty()) return;
  const auto picks =
      ObjectBreakerUtil::customGetRandomOnNextReduce(_board, nullptr, static_cast<int>(specials.size()));
  // If the board offers fewer pieces than there are specials, the rest are not placed.
  for (size_t i = 0; i < picks.size() && i < specials.size(); ++i) {
    // A pick that has exploded is passed over, and its special is not moved to another cell.
    if (picks[i]->has(EXPLODED)) continue;
    _board.morphObject(
        *picks[i], GameObjectFactory::createModel(specials[i], picks[i]->xGrid(), picks[i]->yGrid(), _board));
  }
}

// Gives the number of moves the player should go on with, not how many to add: `onKeepPlaying`
// subtracts what is left, so 5 with 2 remaining grants 3. Continues by ad or by `fromFb` return
// early and are not added to `_numMovePurchased`.
int MatchManager::continueMoves(const rt::Value& how) {
  OutOfMovesAds* ads = _board.game().outOfMovesAds();
  if (how["fromAd"] && ads) {
    _oomAdsMovesActive = true;
    return ads->getOOMRewardMoves();
  }
  if (how["fromFb"]) {
    _numFails = std::max(_numFails - 1, 0);
    return _board.config().FB_CONNECT_OOM_MOVES_GIVEN;
  }
  _oomAdsMovesActive = false;
  const int moves = how["fromMariachi"] ? _board.game().eventContinueMoves() : _desperateMoves;
  _numMovePurchased += moves;
  return moves;
}

void MatchManager::onKeepPlaying(const rt::Value& how) {
  reopen();
  if (ColorRegulator* regulator = _board.vlrPIDController.get(); regulator && regulator->enabled) {
    regulator->enabled = false;
    regulator->reset(_board);
  }
  // With EXTRA_MOVES or more left, `continueMoves` isn't called at all, so neither the purchase
  // count nor the ad flag changes.
  if (moveLeft() < EXTRA_MOVES) extraMovesUtil(continueMoves(how) - moveLeft(), false);
  for (GameObject* candle : GameObjectUtil::findAll(GameObjectType::CANDLE, _board)) {
    if (candle->turnsLeft() < EXTRA_MOVES) candle->setTurnsLeft(EXTRA_MOVES);
  }
  // Comes after the moves and candles are dealt with, and may change the game state that the next
  // line reads.
  checkAvailableMoves();
  // Nothing moves on a board that no shuffle can help, so that nobody else would end it.
  if (_gameState == GameState::SHUFFLE_FAIL) checkGameFail();
}

// The purchase is reported last, so `eventContinueMoves` is read before the event hears of it.
void MatchManager::onKeepPlayingMariachi(rt::Event& event) {
  onKeepPlaying(event.data());
  _board.game().eventContinueBought();
}

void MatchManager::onPregameBonusStart() {
  setGameState(GameState::PLACING_BOOSTERS);
  PregameBonusUtil::spawn(currentBoosters, _board);
}

void MatchManager::onSummerBonus() {
  const CollectionPerk* perk = _board.game().collectionPerk();
  placePerkBonus(GameObjectType::ROW_BREAKER, "pomociwave", perk ? perk->jumps() : 0);
}

void MatchManager::onMissterypomoBonus() {
  const CollectionPerk* perk = _board.game().collectionPerk();
  placePerkBonus(GameObjectType::GENERIC_X_BREAKER, "missterypomo", perk ? perk->jumps() : 0);
}

// Replaces the current boosters with `count` copies of one special in its costume. `count` must
// not be negative, as it is cast to an unsigned size. With 0, as when there is no perk, the event
// is still tracked and `spawn` gets an empty list.
void MatchManager::placePerkBonus(GameObjectType special, std::string_view costume, int count) {
  currentBoosters.assign(static_cast<size_t>(count), {special, std::string(costume)});
  const std::string item = "perk_" + std::string(costume) + '_' + std::string(toText(special));
  _board.game().trackEvent("GAME_BONUS", rt::Value::object({{"item_id", item}, {"item_qty", count}}));
  PregameBonusUtil::spawn(currentBoosters, _board);
}

void MatchManager::onEndGameBonusStart() {
  // Stops listening first, so that a repeated event does not start the bonus a second time.
  _board.bus().off<&MatchManager::onEndGameBonusStart>(NotificationType::END_GAME_BONUS_START, *this);
  _hasBonusBegun = true;
  using Kind = EndGameBonusUtil::Kind;
  using GoalType = LevelRequirementDef::Type;
  Kind kind = Kind::NONE;
  switch (Board::gameObjectiveGoal(_board.goals)->type) {
    case GoalType::BREAK:
    case GoalType::BREAK_MODIFIER:
      kind = Kind::LINE_BREAKER;
      break;
    case GoalType::BREAK_ALL:
      kind = Kind::X_BREAKER;
      break;
    case GoalType::COLLECT:
      kind = Kind::DIAMOND;
      break;
    // Other goals keep NONE, which is still handed to `spawn`.
    default:
      break;
  }
  EndGameBonusUtil::spawn(kind, _board);
}

// Works only once the end bonus has begun. The pause it sets also makes a second call return at
// once.
void MatchManager::skipFanFare() {
  if (!_hasBonusBegun || _board.paused) return;
  _board.send(BoardEventType::MOVE_POST_COMPLETE);
  // Cleared after the event, so that anything its listeners put in the queue goes too.
  _board.explodeQueue.clear();
  _board.paused = true;
}

void MatchManager::forceGameCompleteWithStars(int stars, bool addRandomScore) {
  const LevelDef* level = _board.level();
  if (!level) return;
  _multiplier = 1;
  setGameState(GameState::GAME_COMPLETE);
  cheatWin = true;
  // Two stars read index 1. Zero stars wrap round to a huge unsigned number, which fails the size
  // test below and gives a score of 0.
  const auto place = static_cast<size_t>(stars - 1);
  int score = place < level->scores.size() ? level->scores[place] : 0;
  if (addRandomScore) score += _offers.below(CHEAT_WIN_RANDOM_SCORE_WINDOW);
  setScore(score);
  preBonusScore = score;
  preBonusMoves = 0;
  _gameResultChecked = false;
  _unlockedLevelId = _board.game().unlockedLevelId();
  winLevel(stars, 0);
  endWonLevel(false);
}

void MatchManager::forceGameFail() {
  setGameState(GameState::GAME_OVER);
  // Puts the moves at the level's limit plus those bought before the result is checked: a limit of
  // 20 with 5 bought gives 25.
  if (_board.level()) setMove(_board.level()->limit + _numMovePurchased);
  checkGameResult();
}

}  // namespace match
