#pragma once

#include <functional>
#include <string>
#include <string_view>

#include "config/SessionFlagsVO.h"
#include "controller/ai/AiResults.h"
#include "runtime/core/EventDispatcher.h"
#include "runtime/core/Timers.h"

namespace match {

// Lets the computer play on the game's own screen: one level many times to see how hard it is, all levels one
// after the other to see that each loads or can be won, or through the whole game until somebody stops it.
// The session's flags say which; the screen that shows the board makes one of these and calls `start`
// whenever it has loaded a level.
//
// It tells the screen on itself: FINISHED_ONE_GAME after a step of the run, which is over once the index has
// reached the number of games; and READY_FOR_LEVEL when the current level is to be opened again.
class GameAIController : public rt::EventDispatcher {
 public:
  static constexpr std::string_view FINISHED_ONE_GAME = "aiFinishedOneGame";
  static constexpr std::string_view READY_FOR_LEVEL = "aiReadyForLevel";
  static constexpr int ManyGames = 100;

  // The player's place on the map, as far as a run needs it.
  struct Road {
    virtual ~Road() = default;
    // Such as "1_5".
    virtual std::string currentLevel() const = 0;
    virtual int getEpisodeLevelCount() const = 0;
    // False when there is none.
    virtual bool nextLevel() = 0;
  };

  GameAIController(Board& board, SessionFlagsVO& flags, Road& road, rt::Timers& timers);

  // The next game or level of the run.
  void start();
  // A whole game in one go.
  void playOneGame();
  void notifyReadyWithDelay(int milliseconds);
  // The current level, for whoever asks for it during a run: it comes once, and not in the middle of a game.
  void requestLevel();
  // A level that was played for the run is over.
  void advanceLevel(bool isWon);
  // The same level again, watched and counted.
  void replay();
  // Ends the run.
  void cancelAI();
  // There is no file of the results yet; the log has them all.
  void exportCSV() {}

  int getNumGames() const { return _numGames; }
  int getGameIndex() const { return _gameIndex; }
  const AiResults& aiGameResults() const { return _aiGameResults; }
  // The last game in one line.
  const std::string& resultDesc() const { return _resultDesc; }

  // ---- Shared by all of them, for as long as the game runs
  // Won and lost games of the level that was played last.
  static int getAINumWon() { return _won; }
  static int getAINumLost() { return _lost; }
  static void resetNums() { _won = _lost = 0; }

  // A long run goes from level to level with map and popups, and gives a level up that it can't win.
  // The device says how much memory is in use, in bytes. Both are asked until the next start.
  static void startSoak(const rt::Clock& clock, std::function<double()> memoryUsed);
  static void addSoakHistory(std::string_view line);
  static void incrementSoakLoss() { ++_soakLosses; }
  static void wipeSoakLoss() { _soakLosses = 0; }
  static void incrementSoakLevels() { ++_soakLevels; }
  static void incrementSoakLoop() { ++_soakLoops; }
  static bool shouldMoveOn();
  static void outputPartialSoakResults();
  static void outputSoakResults();

 private:
  void showNextLevel();
  void onGameFinished();
  void later(int milliseconds, rt::Timers::Call call);

  Board& _board;
  SessionFlagsVO& _flags;
  Road& _road;
  rt::Timers& _timers;
  rt::Timers::Id _pending = 0;
  int _numGames = ManyGames;
  int _gameIndex = 0;
  AiResults _aiGameResults;
  std::string _resultDesc;

  static inline int _won = 0, _lost = 0;
  static inline std::string _lastLevel;
  static inline int _soakLosses = 0, _soakLevels = 0, _soakLoops = 0;
};

}  // namespace match
