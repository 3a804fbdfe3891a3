#pragma once

#include <memory>
#include <string>
#include <vector>

#include "config/SessionFlagsVO.h"
#include "model/AbstractBoard.h"
#include "model/ColorRegulator.h"
#include "model/MatchCombo.h"
#include "model/types/Direction.h"
#include "runtime/core/EventDispatcher.h"

namespace rt {
class Timer;
class Timers;
}  // namespace rt

namespace match {

class BoardFactory;
class BoardMerger;
class BoardMoveMaker;
class BoardReducer;
class BoardSpawner;
class BoardSwapper;
class IObjectiveManager;
class LevelScreen;
class MetaGame;

// Whom a board lives among. All of it outlives the board; without timers there are no hints.
struct BoardSurroundings {
  rt::EventDispatcher& bus;
  BoardPresenter& presenter;
  RandomUtil& random;
  const BoardConfig& config;
  SessionFlagsVO& flags;
  MetaGame& game;
  rt::Timers* timers = nullptr;
};

// How a game that was played without a player ended.
struct AiGameResult {
  bool won = false;
  int movesLeft = 0;
  int goalsLeft = 0;
  int score = 0;
  int preBonusScore = 0;
  int shuffles = 0;
  int longestTurn = 0;       // in waves
  std::vector<int> missing;  // of each goal, when it was lost
  // The level went on by itself, and was given up.
  bool isEndless = false;
};

// The board in play. A swipe starts a turn; from then on the turn takes its next step each time that the
// presenter has shown the last one: swap, first reduce, then falling and reducing until nothing moves. Steps
// that show nothing go on at once. One board serves all levels of a run.
class Board : public AbstractBoard {
 public:
  // Counted moves from one sale banner to the next.
  static constexpr int FLASH_SALE_FREQUENCY = 4;

  explicit Board(const BoardSurroundings& surroundings);
  ~Board() override;

  // ---- Turn
  // False while anything moves, and unless a level is being played.
  bool interactable() const;
  void swipeObject(GameObject& first, GameObject& second, Direction swipeDirection = Direction::NONE);
  void swipeObjectWithBooster(GameObject& first, GameObject& second);
  MoveType thisMove() const { return _thisMove; }
  void setThisMove(MoveType state);
  // The presenter has shown everything: the board takes its step, then those who wait hear of it.
  void animationComplete() { send(BoardEventType::ANIMATION_COMPLETE); }
  bool reduce();
  bool merge();
  void resettle() { presenter().queueEmpty(); }
  void moveObjectTo(GameObject& object, int x, int y, bool animate = false);
  static bool isNeighbor(const GameObject& first, const GameObject& second);
  int matchTier() const { return _matchTier; }
  // How often something has broken in play so far, whatever set it off.
  int waves() const { return _waves; }
  int glazeBurstCascades() const { return _glazeBurstCascades; }

  // ---- Level
  bool loadLevel(LevelDef& level) override;
  void start();
  void onLevelEnd(bool won, int numFails, bool oomAdsActive, int noMoves);
  void clear() override;
  void reset() override;
  void resetForReplay() override;
  // Takes over the level that is played on another board, as it stands there, and goes on as that one would.
  // Nobody there notices.
  void continueFrom(const Board& other);
  // What stands here for a piece there; none for one that has left that board.
  GameObject* copyOf(const Board& other, const GameObject& piece) const;
  // Plays the loaded level to its end in one call and leaves it ready for the next game. Needs a presenter
  // that answers at once.
  void aiPlayOneGame();
  // Notes how the game went, and makes the level ready for the next one.
  void aiFinishOneGame();
  AiGameResult aiResult;

  // ---- Goals, score, colours
  int score() const;
  // Score thresholds that the score has reached.
  int getStars() const { return _currentThreshold; }
  void updateThreshold();
  void collectMatch(MatchType type);
  const std::vector<int>& matchCollector() const { return _matchCollector; }
  int getBoardCount(Layer layer, GameObjectType type, bool countAllExplodeLayer = true) const;
  // The weights from which new pieces take their colour now.
  ColorWeights getFinalColorSet(const ColorTable* table = nullptr) const;
  // Those that the level begins with.
  ColorWeights defaultColorSet() const;
  // For each object that lacks just one colour, that colour.
  std::vector<MatchColor> getLastColorList() const;
  // What "random" stands for in this level.
  MatchColor randomColor = MatchColor::NONE;
  bool checkIfContainColorFilledObjects() const;
  bool containColorFilledObjects() const { return _containColorFilledObjects; }
  // The goal that names a level, its kind of game and who presents it.
  static rt::Ref<LevelRequirementDef> gameObjectiveGoal(
      const std::vector<rt::Ref<LevelRequirementDef>>& goals);
  static std::string getRealGameType(const LevelDef* level);
  static std::string getCharacter(const LevelDef* level, bool inEpicFiestaMap = false);
  static bool isItemizedDisplay(const LevelDef& level);
  std::string getRealGameTypeFail() const;

  // ---- Shuffle and hints
  // The shuffle is being seen; the turn waits.
  bool shuffling = false;
  bool hintEnabled = true;
  // Hears the next SHUFFLE_ANIMATION_COMPLETE and lets the turn go on.
  void registerShuffleAnimationCompleteCallback();

  // ---- Parts
  rt::EventDispatcher& bus() const { return _surroundings.bus; }
  const SessionFlagsVO& flags() const { return _surroundings.flags; }
  MetaGame& game() const { return _surroundings.game; }
  MatchManager& rules() const { return *_matchManager; }
  BoardMoveMaker& moveMaker() const { return *_moveMaker; }
  BoardSwapper& swapper() const { return *_swapper; }
  // By the names that levels and pieces use: "drop_down", "milk", "button" …; none when there is no such
  // manager.
  IObjectiveManager* objectiveManager(std::string_view name) const;

  rt::Ref<GameObject> selectedObject1;
  rt::Ref<GameObject> selectedObject2;
  // Moves of this attempt that matched.
  int combinations = 0;
  bool boosterUsed = false;
  bool lastChanced = false;
  // Chosen for the next attempt: records with "type", "reward", "rewardOrigin", "ignoreTrack".
  std::vector<rt::Value> pregameBoosters;
  rt::Ref<ColorRegulator> vlrPIDController;
  // Places boosters before the first move, while it does.
  rt::Ref<rt::Object> placement;
  // Where it is played; none without a screen.
  LevelScreen* gms = nullptr;

 protected:
  void onDispose() override;

 private:
  // Turn
  void select(GameObject& first, GameObject& second);
  void clearSelection();
  void refuseSwipe(GameObject& first, GameObject& second);
  void enter(MoveType state);
  void enterSwap();
  void enterFirstReduce();
  void enterSwapBack();
  void enterSwapBlocked();
  void swapSelected();
  void onAnimationComplete();
  void takeStep();
  bool isTurnNew() const;

  // Level
  void fillBoard();
  void initManagers();
  rt::Object* doubleOf(const Board& other, rt::Object& listener);
  void resetManagers();
  void onPolicyAccepted();
  bool tapWhatIsReady();

  // Goals
  void checkGoalsValues();
  void standardizeGoalsValues();
  void countDownToSale();

  // Timers and shuffle
  void createTimers();
  void disposeTimers();
  void startTimers();
  void stopTimers();
  void restartTimer();
  void onHint();
  void onGlassSheen();
  void onAiMove();
  void endAiMoves();
  double fractionRandom() const;
  void onNoMove();
  void onShuffleAnimationComplete();
  void onBoosterStart() { boosterUsed = true; }

  BoardSurroundings _surroundings;
  std::vector<std::pair<std::string_view, rt::Ref<IObjectiveManager>>> _objectiveManagers;
  rt::Ref<MatchManager> _rules;
  std::unique_ptr<BoardReducer> _reducer;
  rt::Ref<BoardMerger> _merger;
  std::unique_ptr<BoardSwapper> _swapper;
  std::unique_ptr<BoardMoveMaker> _moveMaker;
  std::unique_ptr<BoardSpawner> _spawner;
  std::unique_ptr<BoardFactory> _factory;
  rt::Ref<rt::Timer> _hintTimer;
  rt::Ref<rt::Timer> _glassTimer;
  rt::Ref<rt::Timer> _aiTimer;

  MoveType _thisMove = MoveType::NONE;
  std::vector<rt::Ref<GameObject>> _shown;
  // The presenter finished while a shuffle was being seen; the turn goes on after it.
  bool _completionHeld = false;
  int _matchTier = 0;
  int _waves = 0;
  int _longestTurn = 0;
  // A turn was ended that would have gone on for ever.
  bool _isEndless = false;
  int _glazeBurstCascades = 0;
  int _currentThreshold = -1;
  std::vector<int> _matchCollector;
  bool _containColorFilledObjects = false;
  int _saleCountdown = -1;
  bool _saleShowing = false;
  // Guards against a second start of one attempt.
  int _startCounter = 0;
  int _shuffleCount = 0;
  // What the tuning service wants to hear at the level's end.
  rt::Value _dts;
};

}  // namespace match
