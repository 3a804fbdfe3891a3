#pragma once

#include <string>
#include <vector>

#include "logic/EndGameBonusUtil.h"
#include "model/Board.h"
#include "model/GameObject.h"
#include "model/MaxSpawnManager.h"
#include "runtime/core/EventDispatcher.h"
#include "runtime/core/Random.h"

namespace match {

enum class GameState : uint8_t {
  GAME_PLAYING,
  GAME_OVER,        // lost, or out of moves and waiting for the player's decision
  GAME_COMPLETE,    // all goals are met
  SHUFFLE_FAIL,     // no valid move, and no shuffle brings one
  PLACING_BOOSTERS  // no input yet
};
std::string_view toText(GameState state);

// The rules of the level in play: moves, score and goals, what follows a move, and how a level is won or
// lost. It hears the board and the app's bus, and lives as long as its board.
//
// Its four sides have a file each: MatchManager.cpp (state and moves), MatchScore.cpp (points and goals),
// MatchFlow.cpp (after a move, win and fail) and MatchBonuses.cpp (extra moves, continues, bonuses).
class MatchManager : public rt::Object {
 public:
  // As many moves, or turns of each candle, are there again after a continue.
  static constexpr int EXTRA_MOVES = 5;

  // A booster, or a costume's gift, that is to be placed on the board.
  struct Booster {
    GameObjectType type = GameObjectType::NONE;
    std::string source;
  };

  explicit MatchManager(Board& board);
  void init();
  void reset();
  // Of a copied board: the state, points and counts of the other one. A won level's bonus begins when the bus
  // says so.
  void continueFrom(const MatchManager& other);
  void resetState() { _gameState = GameState::GAME_PLAYING; }
  // Lets go of what was counted for events and tracking; a continue keeps it.
  void endAttempt();

  // ---- State, moves, score
  GameState gameState() const { return _gameState; }
  // A won level gives back the life that its first move took.
  void setGameState(GameState state);
  bool playing() const { return _gameState == GameState::GAME_PLAYING; }
  bool placingBooster() const { return _gameState == GameState::PLACING_BOOSTERS; }
  int move() const { return _move; }
  void setMove(int move);
  void silentMoveSet(int move) { _move = move; }
  bool moved() const { return _moved; }
  int moveLeft() const;
  // Gives moves back; a piece that gives them is named.
  void plusMoves(int moves, GameObject* object = nullptr);
  int score() const { return _score; }
  void setScore(int score);

  // ---- Goals
  void clearGoalsCurrent();
  std::vector<LevelRequirementDef*> unCompleteGoals() const;
  bool simpleCheckGameComplete() const;
  int getObjectivePercentage() const;
  LevelProgress progress() const;
  // What is left of the goals, for tracking: goal, cell and hits in digits.
  std::vector<std::string> getRemainingRequirementItems() const;
  int getBoardCount(Layer layer, GameObjectType type) const;
  // How much a match would bring for a goal; what the computer's moves are ranked by.
  double canMatchObjectOrTarget(const LevelRequirementDef& goal, const MatchCombo& match) const;
  bool UnderGlass(const GameObject& object) const { return UnderGlass(object.xGrid(), object.yGrid()); }
  bool UnderGlass(int x, int y) const;
  GameObject* GetGlass(const GameObject& object) const { return GetGlassAt(object.xGrid(), object.yGrid()); }
  GameObject* GetGlassAt(int x, int y) const;
  std::vector<GameObject*> GetGlasses(const GameObject& object) const;

  // ---- Win and fail
  // "move" and "candle", once for each candle that has burnt down.
  std::vector<std::string> getFailTypes() const;
  bool isCandleFail() const;
  void forceGameCompleteWithStars(int stars, bool addRandomScore = false);
  void forceGameComplete() { forceGameCompleteWithStars(3, true); }
  void forceGameFail();
  // Ends the bonus that follows a win at once; nothing before it has begun.
  void skipFanFare();

  MaxSpawnManager& maxSpawnManager() { return _maxSpawnManager; }

  int preBonusScore = -1;
  int preBonusMoves = -1;
  // The settle that is running follows a player's swipe.
  bool swiped = false;
  bool cheatWin = false;
  bool levelQuited = false;
  int numFails() const { return _numFails; }
  int numMovePurchased() const { return _numMovePurchased; }
  // Pieces counted for the running collection event in this attempt.
  int collectionEventObjectiveCollectAmount = 0;
  std::vector<Booster> currentBoosters;

 private:
  // Where the order of things after a move stands: it waits twice until what was done has been seen.
  enum class Wait : uint8_t { NONE, BEFORE_BELTS, BEFORE_FINISH };

  void onMatch(const BoardEvent& event);
  void onExplode(const BoardEvent& event);
  void onAddedExtraMovePoints(const BoardEvent& event);
  void onForceShowObjectScore(const BoardEvent& event);
  void updateMove();
  int getScoreWithObject(const GameObject& object) const;
  int getButterBonus(const GameObject& object) const;
  void updateScoreGoals();
  void updateScoreWithObject(GameObject& object);
  void countForGoals(GameObject& object);
  void countForTracking(const GameObject& object);
  bool isNearComplete() const;
  void chargeCollectionPerk(const GameObject& object);
  void countBreakAllGoals();

  void onMovePostComplete();
  void onAnimationComplete();
  void checkGameResult();
  void startAfterMoveOrder();
  void continueAfterMoveOrder();
  void continueOnceSeen(Wait next);
  void onValidCompleteOrderFinish();
  bool checkGameComplete();
  bool checkGameFail();
  void checkAvailableMoves();
  bool endCountedGame();
  void sendBeforeFailGame();
  void glazeBurst();
  void winLevel(int stars, int movesLeft);
  void endWonLevel(bool pausesBoard);
  void onGameOver() { setGameState(GameState::GAME_OVER); }
  void onShuffleFail();
  void onLevelFail(rt::Event& event);
  void onLevelEndFail();
  void onCompleteGame() { onLevelEnd(true); }
  void onLevelEnd(bool won);
  void onWatchedAd();

  void onPlusExtraMoves();
  void onPlusExtraMovesStreak() { extraMovesUtil(4); }
  void onPlusExtraMovesMOEL();
  void onPlusExtraCandleMoves();
  void onKeepPlaying1(rt::Event& event) { keepPlayingWithTier("tierOne", event.data()); }
  void onKeepPlaying2(rt::Event& event) { keepPlayingWithTier("tierTwo", event.data()); }
  void onKeepPlaying3(rt::Event& event) { keepPlayingWithTier("tierThree", event.data()); }
  void onKeepPlaying4(rt::Event& event) { keepPlayingWithTier("tierFour", event.data()); }
  void onKeepPlayingMariachi(rt::Event& event);
  void keepPlayingWithTier(std::string_view tier, const rt::Value& how);
  void processTier(const rt::Value& tier);
  void onKeepPlaying(const rt::Value& how);
  int continueMoves(const rt::Value& how);
  void reopen();
  void extraMovesUtil(int count, bool withDelay = true);
  void onPregameBonusStart();
  void onChefPomoBonus() { placePerkBonus(GameObjectType::RAINBOW, "chef", 1); }
  void onSummerBonus();
  void onMissterypomoBonus();
  void placePerkBonus(GameObjectType special, std::string_view costume, int count);
  void onEndGameBonusStart();

  Board& _board;
  MaxSpawnManager _maxSpawnManager;
  GameState _gameState = GameState::GAME_PLAYING;
  Wait _wait = Wait::NONE;
  int _move = 0;
  bool _moved = false;
  int _score = -1;
  // Grows with each match of a cascade.
  int _multiplier = 1;
  int _noMoves = 0;
  int _numFails = 0;
  int _numMovePurchased = 0;
  int _unlockedLevelId = 0;
  // What has been decided about this move holds until a continue.
  bool _gameResultChecked = false;
  bool _waitingValidMoveOrderFinish = false;
  bool _hasBonusBegun = false;
  bool _oomAdsMovesActive = false;
  double _currMovesDelay = 0;
  // What a continue tops the moves up to; a tier changes it for all later ones.
  int _desperateMoves = 5;
  // Broken obstacles by type, for the ones that the level's colours or tracking ask about; -1 for the others.
  std::vector<int> _trackingObstacles;
  // A game that is only counted takes nothing of the chance of the one that is played.
  rt::Random _offers{static_cast<uint64_t>(MathUtil::random(!_board.flags().isCounting()) * 0x1p53)};
};

}  // namespace match
