#pragma once

#include "controller/ai/GameAIController.h"
#include "runtime/stage/Container.h"
#include "runtime/text/TextField.h"
#include "ui/widgets/LoaderMeter.h"

namespace match {

class GameMainScreen;
class Singleton;

// For developers: the computer plays on the game's screen, as the session's flags tell it. Here lies how far
// it has come, with a button to stop it, and at the end what came of it all.
class AiRun : public rt::Container, public GameAIController::Road {
 public:
  AiRun(GameMainScreen& screen, Singleton& singleton);

  // Before each level: a soak goes on after "stop", which ends its level only.
  static void prepare(SessionFlagsVO& flags);
  // A level has been loaded.
  void start() { _controller->start(); }
  void requestLevel() { _controller->requestLevel(); }
  // A game is over. True when the run goes on by itself, so that the player is shown nothing.
  bool takesOver(bool isWon);

 protected:
  void onCreated() override;
  void onDispose() override;

 private:
  std::string currentLevel() const override;
  int getEpisodeLevelCount() const override;
  bool nextLevel() override;

  rt::Ref<rt::TextField> write(double y, double size, const std::string& text);
  void onAIFinishedOneGame();
  void showProgress();
  void showResults();
  void showMessage(const std::string& title, const std::string& body, const std::string& button);

  GameMainScreen& _screen;
  Singleton& _singleton;
  SessionFlagsVO& _flags;
  rt::Ref<GameAIController> _controller;
  rt::Ref<LoaderMeter> _aiProgress;
  rt::Ref<rt::TextField> _aiTextField, _aiLevelField;
};

}  // namespace match
