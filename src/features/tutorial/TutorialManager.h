#pragma once

#include <functional>
#include <optional>

#include "config/BuildConfig.h"
#include "config/ObjectDefDictionary.h"
#include "config/SessionFlagsVO.h"
#include "config/TutorialDef.h"
#include "features/tutorial/TutorialCommandManager.h"
#include "features/tutorial/TutorialView.h"
#include "runtime/core/Timers.h"

namespace match {

// The game's one teacher. Tutorials are data ("tutorialConfig"): when a level is asked for, the map is shown
// or another feature sends "tutorialEvent", the first one that fits is chosen, waits for its start and runs
// its steps' commands, each when the one before is done.
//
// A tutorial never holds anybody up. Twice a second it looks whether the player can do what it asks for: when
// a thing isn't there or lies under a popup, or nothing can be touched for long, it ends, and the game goes
// on without it.
class TutorialManager : public rt::EventDispatcher {
 public:
  // All of it lives longer.
  struct Services {
    rt::EventDispatcher& bus;
    rt::Timers& timers;
    rt::EventDispatcher& animations;
    Board& board;
    TutorialView& view;
    GameQuestions& questions;
    User& user;
    const SessionFlagsVO& flags;
    const BuildConfig& build;
    // That the map shows; 0 where there is none.
    std::function<int()> mapEpisode;
    std::function<bool()> isNetworkAvailable;
  };
  explicit TutorialManager(Services services);

  // It runs; chosen it may be before.
  bool active() const { return _active; }
  bool started() const { return _started; }
  // Of the level tutorial that runs, else 0.
  int currentTutorialLevel() const { return _currentTutorialLevel; }
  std::string getTutorialId() const { return _tutorial ? _tutorial->id : ""; }
  // How analysts know a step.
  int getTrackingId() const { return _tutorial ? _tutorial->numericId * 100 + _index : 0; }
  // It still lies ahead of the player.
  bool isTutorialAvailable(std::string_view id) const;
  bool levelTutorialActive(int level) const;

  // Only what the running step leaves open.
  bool maySwipe(const GameObject& first, const GameObject& second) const {
    return !_active || _services.view.canSwipeObjects(first, second);
  }

  // While the player is elsewhere, as in a login.
  void stopTutorial();
  void resumeTutorial();
  void complete();
  void reset();

  static constexpr std::string_view FTUE_LEVEL_1 = "FTUE_LEVEL_1", FTUE_LEVEL_2 = "FTUE_LEVEL_2";

 protected:
  void onCreated() override;

 private:
  class Ear;
  using Call = void (TutorialManager::*)();

  void listen();
  // ## Choosing one
  void checkAvailableTutorial(std::string_view type, std::string_view eventId = {});
  bool fits(const TutorialDef& tutorial, std::string_view type, std::string_view eventId) const;
  bool isDue(const TutorialDef& tutorial) const;
  int playersLevel() const;
  int tutorialLevelCompleted() const;
  void leaveMap();
  void trackStep() const;
  void onMap();
  void start(const rt::Ref<TutorialDef>& tutorial);
  void onStartTutorial(rt::Event& event);

  // ## Its steps
  // The place knows it before it can hear anything.
  void arm(rt::Ref<Ear>& ear, const TutorialTrigger& trigger, Call call);
  static void disarm(rt::Ref<Ear>& ear);
  void send(const TutorialTrigger& trigger);
  rt::EventDispatcher* sourceOf(std::string_view origin);
  void armStep();
  void disarmStep();
  void startTutorial();
  void runCurrentStep();
  void playIntro();
  void nextStep();
  void breakStep();

  // ## Its end
  void onTutorialSkip();
  void resetChosen();
  void look();
  void giveUp(const std::string& reason);
  // Why the player can't do what is asked for; empty when all is well.
  std::string obstacle() const;
  bool hasOpenMove() const;

  // ## What steps ask for
  void onSetBooster(rt::Event& event);
  void onFtueComplete();
  void onConnectToFacebook();

  Services _services;
  rt::Ref<TutorialCommandManager> _commands;
  rt::Ref<ObjectDefDictionary> _definitions;
  rt::Ref<TutorialDef> _tutorial;
  std::optional<TutorialStep> _step;
  int _index = 0;
  // Counts the tutorials, so that a step notices that its own has ended meanwhile.
  int _run = 0;
  bool _hasStepRun = false;
  rt::Ref<Ear> _startEar, _nextEar, _breakEar;
  bool _started = false, _active = false;
  int _currentTutorialLevel = 0;
  bool _areMapTutorialsAllowed = true;
  // Its popup is open.
  bool _isLevelOffered = false;
  bool _hasIntroPlayed = false;
  rt::Timer _watch;
  std::string _obstacle;
  // For how many seconds the step has held all touches.
  double _held = 0;
};

}  // namespace match
