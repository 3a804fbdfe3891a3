#pragma once

#include <optional>

#include "controller/GameController.h"
#include "features/level/BoostElement.h"
#include "features/level/panel/LevelPanel.h"
#include "features/screens/BaseUiScreen.h"
#include "features/settings/SettingsMenu.h"
#include "model/LevelScreen.h"
#include "runtime/stage/Image.h"

namespace match {

class AiRun;
class GoalFlights;
class LevelEnd;
class LevelFeedback;
class Singleton;

// The screen on which levels are played: the board, the panel above it and the boosters below. It begins with
// the level that the player has chosen; `startLevel` plays a further one on the same screen.
//
// What there is once is made in `onCreated`: the places for board and background, and three helpers that hear
// the board. They bring the level's end (LevelEnd), cheer (LevelFeedback) and let things fly to the panel
// (GoalFlights). What belongs to one level is made in `handOver`.
class GameMainScreen : public BaseUiScreen, public LevelScreen {
 public:
  GameMainScreen();
  ~GameMainScreen() override;
  static const rt::Class& type();
  const rt::Class& classInfo() const override { return type(); }
  // The scene with the friend who presents the level.
  static std::string getCharacterName(const LevelDef* level);
  // That on the map's road, unless another map is open; ready to be played.
  static rt::Ref<LevelDef> chosenLevel(Singleton& singleton);

  void startLevel();
  // Somebody asks for the level while this screen is shown.
  void startAnew();
  void updateUI();
  Board& board() const { return _gameController.board(); }
  GameView& view() const { return _gameController.view(); }

  // None unless the computer plays.
  AiRun* aiRun() const { return _aiRun.get(); }

  // ## What stands around the board; none before a level is there.
  LevelPanel* scoreElement() const { return _scoreElement.get(); }
  BoostElement* boostElement() const { return _boostElement.get(); }
  RecipeObjective* getObjectiveByTarget(std::string_view target) const;
  std::optional<rt::Point> getBoosterLocation(std::string_view booster) const override;

  // Darkens everything while something happens over the board.
  void addOverlay();
  void removeOverlay();

  void showLevelStart() override;

 protected:
  Scenes getLoadingScenes() const override;
  Scenes getSoundLoadingScenes() const override { return {"game_sounds", "voice_sounds"}; }
  void draw() override;
  void onCreated() override;
  void onDispose() override;

 private:
  // ## The level
  void handOver();
  void leave();
  void onStartGameSliderEnd();
  void letComputerPlay();
  void addDevButtons();

  // ## What stands around the board
  void createLayout();
  void createScoreElement();
  void createBoostElement();
  void layOut();
  void layoutGameContainer(double width, double height);
  void onSettingsTrigger();
  void onSettingsMenuTrigger(rt::Event& event);

  Singleton& _singleton;
  rt::Engine& _engine;
  rt::EventDispatcher& _bus;
  GameController& _gameController;
  rt::Ref<LevelDef> _level;
  bool _assetsLoaded = false;

  rt::Ref<rt::Container> _container = rt::make<rt::Container>();
  rt::Ref<rt::Image> _background = rt::make<rt::Image>();
  rt::Ref<LevelEnd> _end;
  rt::Ref<LevelFeedback> _feedback;
  rt::Ref<GoalFlights> _flights;
  rt::Ref<AiRun> _aiRun;

  rt::Ref<Layout> _layout;
  rt::Ref<LevelPanel> _scoreElement;
  rt::Ref<BoostElement> _boostElement;
  rt::Ref<SettingsMenu> _settingsMenu;
  rt::Ref<rt::Quad> _overlay;
  rt::Ref<rt::DisplayObject> _gameScreenDevHUD;
};

}  // namespace match
