#pragma once

#include "controller/GameController.h"
#include "features/Singleton.h"
#include "features/level/Hud.h"
#include "features/level/WholeGame.h"
#include "features/settings/SettingsMenu.h"
#include "ui/popup/DynamicPopUp.h"
#include "view/effect/ShuffleEffect.h"

namespace match {

// One level after the other, on a plain screen with moves, goals and score. The singleton must have loaded
// the scenes that it names.
class PlayScene : public rt::Container {
 public:
  static const std::vector<std::string> SCENES;

  PlayScene(Singleton& singleton, int seed);

  // Goes on at the first level that isn't won yet; after the last one it all begins again.
  void goOn();
  // Fetches the level's background first, so it begins a little later.
  void open(int episode, int game);
  void playLevel(int episode, int game);
  Board& board() const { return _controller->board(); }
  GameView& view() const { return _controller->view(); }

 protected:
  void onCreated() override;
  void onDispose() override;

 private:
  void layOut();
  void layOutBackground();
  void onEnterFrame();
  void onGlazeBurst();
  void onBeforeFailGame();
  void onShuffling(const BoardEvent& event);
  void onCompleteGame();
  void onFailGame();
  // Words over the board, for a moment, so many cells below its upper edge.
  void call(std::string_view key, double y);
  void showPlayer();
  void nextLevel(bool won);
  void openChosen();

  void onSettingsTrigger();
  void onSettingsMenuTrigger(rt::Event& event);
  void onConfirmQuit();
  void onKeyDown(rt::Event& event);
  void onPauseGame();
  void onResumeGame();

  Singleton& _singleton;
  rt::Engine& _engine = _singleton.engine();
  rt::EventDispatcher& _bus = _singleton.bus();
  int _seed;
  WholeGame _game{_singleton};
  rt::Ref<ViewServices> _services;
  rt::Ref<GameController> _controller;
  rt::Ref<rt::Image> _background;
  rt::Ref<rt::Container> _boardHolder;
  rt::Ref<Hud> _hud;
  rt::Ref<ShuffleEffect> _shuffle;
  rt::Ref<rt::Button> _settingsButton;
  rt::Ref<SettingsMenu> _settingsMenu;
  rt::Ref<DynamicPopUp> _confirmQuitPopup;
  // Whoever has paused the game and not let it go on yet.
  int _pauses = 0;
  int _episode = 1;
  int _level = 1;
};

}  // namespace match
