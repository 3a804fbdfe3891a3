#pragma once

#include <string>
#include <vector>

#include "runtime/core/Object.h"

namespace match {

class Singleton;

// Plays the game without a player, for machines that test: it loads each level in turn, or rests on each to
// see how smoothly it runs, and ends the game with a code. Words of the command line such as "enabled=true"
// say what; only developers' builds listen to them. All levels are opened and won in the data folder that it
// finds, so it wants one of its own.
class IntegrationTestManager : public rt::Object {
 public:
  static IntegrationTestManager& instance();

  // Others read these, to keep out of the way. All are off in a game that has a player.
  static inline bool INTEGRATION_TEST_ENABLED = false;
  static inline bool PASS_AGE_GATE = false;
  static inline bool BLOCK_POPUP_FLOW_MANAGER = false;

  static constexpr int DEFAULT_AGE = 30;
  // Such a build. No key of the device leads out of it.
  static constexpr bool INTEGRATION_TEST_DEBUG_ENABLED = false;
  // 0 is a good end.
  static constexpr int RETURN_CODE_ERROR = 1, RETURN_CODE_COUNT_LIMIT = 2;
  static constexpr std::string_view LOAD_ALL_LEVEL_TEST = "loadAllLevelTest",
                                    IDLE_FRAME_RATE_TEST = "idleFrameRateTest";

  // What isn't of the form name=value is somebody else's.
  void parseParameters(const std::vector<std::string>& params);
  // What a build that tests by itself begins with.
  void parseDebugParameters();
  // Levels for a night, which end well whatever comes.
  void parseDefinedParameters();
  void preSetup();
  // Waits until play begins in this game.
  void addListeners(Singleton& game);
  // Whatever was asked for is forgotten, for the next game of the same process.
  void end();

  // "1_1", say.
  std::string getCurrentLevel();
  void addLevelCount();
  void endCurrentTest(int returnCode = 0);

  void log(const std::string& text);
  void logWarning(const std::string& text) { log("Warning: " + text); }
  void logError(const std::string& text) { log("Error: " + text); }
  const std::string& text() const { return _log; }

 private:
  bool read(const std::string& name, const std::string& value);
  void init();
  void setup();
  void listen();
  void lockGraphicSetting() const;
  void onMapReady();
  void onLevelStarted();
  void onLevelCompleted();
  void trackFrameRate();
  void exit(int code);

  Singleton* _game = nullptr;
  std::string _testType, _startLevel, _level = "1_1", _log;
  int _levelsPerLaunch = 0, _levelsDone = 0, _tries = 0, _graphicSetting = 0;
  double _idleSecond = 0;
  bool _isContinued = false, _isDefined = false, _isTold = false;
};

}  // namespace match
