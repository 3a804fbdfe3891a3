/*
 * Puts panel, board and menus on the stage and runs one level after another. open() fetches the
 * background and then calls playLevel(), which loads the board, lays it out and starts it after a
 * short fade. From there the bus leads on: a win or a loss ends in nextLevel(), which fades the
 * board out and opens the same level or another. The scene counts its own pauses, because the
 * pausable tweens belong to the engine and must be given back as they were found.
 */
#include "features/level/PlayScene.h"

#include <algorithm>

#include "app/NotificationType.h"
#include "app/NotificationsManager.h"
#include "assets/Sounds.h"
#include "config/TextManager.h"
#include "model/MatchManager.h"
#include "model/level/LevelDictionary.h"
#include "model/level/LevelLoader.h"
#include "model/level/UserUtil.h"
#include "runtime/core/Log.h"
#include "ui/buttons/VSButton.h"
#include "view/AnimationManager.h"
#include "view/LevelBackground.h"
#include "view/effect/GameEffectManager.h"

namespace match {
namespace {

constexpr double MARGIN = 14;

// The scores of the stars stand in the episode's own file.
rt::Ref<LevelDef> load(int episode, int game) {
  LevelLoader::loadDefaultByEpisode(episode);
  LevelLoader::loadLevel(episode, game);
  // Both loads have to come first, as the level is then looked up in the dictionary by its id.
  return LevelDictionary::find(LevelDef::id(episode, game));
}

}  // namespace

const std::vector<std::string> PlayScene::SCENES = {"common", "popup", "game", "particle", "background_0"};

// Nothing is built here: services, controller and listeners come in onCreated().
PlayScene::PlayScene(Singleton& singleton, int seed) : _singleton(singleton), _seed(seed) {
  setName("play");
}

void PlayScene::onCreated() {
  // Comes before assets() is asked for below.
  _singleton.init();
  _services = rt::make<ViewServices>(_engine, _bus, _singleton.assets());
  _controller = rt::make<GameController>(*_services, _game, _seed);
  _services->animationManager->init();
  _services->gameEffectManager->init();

  _background = rt::make<rt::Image>();
  _background->setTouchable(false);
  // Nothing shines through it. Mixing the whole screen would cost more than all the rest.
  _background->setBlendMode(rt::BlendMode::none);
  // Children are drawn in the order they are added: background, panel, board, words, and the
  // settings button on top.
  addChild(_background);
  _boardHolder = rt::make<rt::Container>();
  _boardHolder->setName("board");
  _controller->setContainer(_boardHolder.get());
  _hud = rt::make<Hud>(*_services);
  addChild(_hud);
  // Stars fly out of the panel.
  addChild(_boardHolder);
  addChild(_hud->words());

  _settingsButton = rt::make<VSButton>(_singleton.assets().getTexture("settingsmenu_settings"));
  _settingsButton->setName("settings");
  _settingsButton->on<&PlayScene::onSettingsTrigger>("triggered", *this);
  addChild(_settingsButton);
  _settingsMenu = rt::make<SettingsMenu>(SettingsMenu::Corner::bottomRight, _settingsButton.get());
  _settingsMenu->setShowSettingsButton(false);
  _settingsMenu->on<&PlayScene::onSettingsMenuTrigger>("triggered", *this);
  const TextManager texts;
  // To quit here means to open the same level anew.
  _confirmQuitPopup = rt::make<DynamicPopUp>(DynamicPopUp::Message{
      .title = texts.getText("quit_game_confirm_title"),
      .body = texts.getText("quit_game_confirm_body"),
      .buttons = {{texts.getText("quit_game_button"), LabelButton::RED, [this] { open(_episode, _level); }},
                  {texts.getText("keep_playing")}},
      .textureName = "mainimagerect_quit_game"});

  // Popups that are open lie where the screen has put things.
  NotificationsManager::instance().on<&PlayScene::layOut>("resize", *this);
  _engine.stage->on<&PlayScene::onKeyDown>("keyDown", *this);
  _bus.on<&PlayScene::onConfirmQuit>(NotificationType::CONFIRM_QUIT, *this);
  _bus.on<&PlayScene::onPauseGame>(NotificationType::PAUSE_GAME, *this);
  _bus.on<&PlayScene::onResumeGame>(NotificationType::RESUME_GAME, *this);
  _engine.stage->on<&PlayScene::onEnterFrame>("enterFrame", *this);
  _bus.on<&PlayScene::onGlazeBurst>(NotificationType::GLAZE_BURST, *this);
  _bus.on<&PlayScene::onBeforeFailGame>(NotificationType::BEFORE_FAIL_GAME, *this);
  _bus.on<&PlayScene::onCompleteGame>(NotificationType::COMPLETE_GAME, *this);
  _bus.on<&PlayScene::onFailGame>(NotificationType::FAIL_GAME, *this);
  // The board's own events don't pass over the bus, so this one is listened for on the board.
  board().events.on<&PlayScene::onShuffling>(BoardEventType::SHUFFLING, *this);
}

void PlayScene::onDispose() {
  // The popups are not added as children of the scene, so they are disposed of by hand. They are
  // null if onCreated() has not run.
  for (BaseGamePopup* popup : {static_cast<BaseGamePopup*>(_settingsMenu.get()),
                               static_cast<BaseGamePopup*>(_confirmQuitPopup.get())}) {
    if (popup) popup->dispose();
  }
  while (_pauses > 0) onResumeGame();
  // The controller works with the services, so it goes before them.
  if (_controller) _controller->dispose();
  if (_services) _services->dispose();
  rt::Container::onDispose();
}

void PlayScene::goOn() {
  User& user = *_singleton.user();
  // After the last level has been won the road begins again at episode 1, game 1. Otherwise it
  // goes on at the level unlocked so far.
  user.setCurrentLevel(user.hasWonLastLevel() ? LevelDef::id(1, 1) : user.unlockedLevel());
  openChosen();
}

void PlayScene::openChosen() {
  const int id = _singleton.user()->currentLevelId();
  open(UserUtil::levelIDtoEp(id), UserUtil::levelIDtoGame(id));
}

void PlayScene::open(int episode, int game) {
  // The level is needed here just for the name of its background. The callback takes the two
  // numbers and looks the level up again when the picture has come.
  const rt::Ref<LevelDef> level = load(episode, game);
  _singleton.load({LevelBackground::getBackgroundName(level.get(), true)}, *this,
                  [this, episode, game] { playLevel(episode, game); });
}

void PlayScene::playLevel(int episode, int game) {
  const rt::Ref<LevelDef> level = load(episode, game);
  // _episode, _level and the board are still as they were, so the scene stays with the level it
  // had.
  if (!level) {
    rt::logError("there is no level ", episode, "_", game);
    return;
  }
  _episode = episode;
  _level = game;
  _singleton.user()->setCurrentLevel(level->id());
  _engine.pausable.killAll();
  // That has ended all pauses too.
  for (int i = 0; i < _pauses; ++i) _engine.pausable.pause();
  // The last level's end may be about to open another one.
  _engine.plain.killTweensOf(*_boardHolder);
  _services->animationManager->reset();
  _controller->seedLevel();
  // A level the board refuses ends here, before layout, fade or start.
  if (!board().loadLevel(*level)) return;
  // A swipe before the level has begun would be a move for nothing.
  board().rules().setGameState(GameState::PLACING_BOOSTERS);
  // Needs the loaded board, since scale and place come from its width and height.
  layOut();
  _hud->show(board());
  showPlayer();
  _bus.dispatchEventWith(NotificationType::START_GAME_MUSIC);
  // The fade takes 0.3 seconds and the start comes at 0.35, when the board is fully seen. The
  // start is on the pausable tweens, so a pause holds it back while the fade runs on.
  _boardHolder->setAlpha(0);
  _engine.plain.tween(*_boardHolder, 0.3).to("alpha", 1);
  _engine.pausable.after(0.35, *this, [this] {
    // The bonus is sent out before the board starts.
    _bus.dispatchEventWith(NotificationType::DISPATCH_PREGAME_BONUS);
    board().start();
  });
}

void PlayScene::layOutBackground() {
  _background->setTexture(LevelBackground::getBG(*_services, board().level()));
  LevelBackground::fit(*_background, _engine.stage->stageWidth(), _engine.stage->stageHeight());
}

// The larger side of every board takes the room of nine cells, where the stage has that room.
void PlayScene::layOut() {
  layOutBackground();
  const double width = _engine.stage->stageWidth(), height = _engine.stage->stageHeight();
  _hud->setPosition((width - Hud::WIDTH) / 2, MARGIN);
  _settingsButton->setPosition(width - _settingsButton->width() - MARGIN / 2,
                               height - _settingsButton->height() - MARGIN / 2);
  // The view's container has a scale of its own inside the holder, so it is part of a cell's size
  // here.
  const double cell = GameSprite::CELL * view().container().scale();
  const double across = board().width() * cell, down = board().height() * cell;
  // A resize can come before a level is loaded. The board has no width then, and the divisions
  // below must not be reached.
  if (across <= 0) return;
  const double top = Hud::HEIGHT + 3 * MARGIN;
  // Without SCALE_BOARDS the first limit below is 1, whatever the board measures.
  const double side =
      GameConfig::SCALE_BOARDS ? std::max(board().width(), board().height()) : GameConfig::BOARD_BASE_SIZE;
  // The tightest of three limits wins. With a base of 9, a board of 7 by 6 would be scaled by 9 /
  // 7, about 1.29, unless the stage is too narrow for it with a rim on both sides, or too low for
  // it with two margins.
  const double scale = std::min({GameConfig::BOARD_BASE_SIZE / side, width / (across + 2 * TilesBuilder::RIM),
                                 (height - top - 2 * MARGIN) / down});
  _boardHolder->setScale(scale);
  // Rounded down, so that the corner of the board lies on whole units of the stage.
  _boardHolder->setPosition(std::floor((width - across * scale) / 2),
                            std::floor(top + (height - top - down * scale) / 2));
  // Comes after the holder has its new scale and place.
  view().initClipRect();
  view().container().setVisible(true);
}

void PlayScene::onEnterFrame() {
  // Frames also pass before the first level is there. Later each frame moves the counting score in
  // the panel one step on.
  if (board().level()) _hud->refresh(board());
}

void PlayScene::onGlazeBurst() {
  Sounds::playSound(Sounds::SOUND_LEVEL_WIN);
  call("sweet_success", board().height() / 2.0);
  // Both bursts below share this list. They start at a fifth and four fifths of the width, so at
  // 1.8 and 7.2 cells on a board of nine.
  std::vector<rt::Ref<rt::ParticleSystem>> confetti;
  const double width = board().width() * GameSprite::CELL, y = board().height() * GameSprite::CELL * 0.4;
  GameEffectManager& effects = *_services->gameEffectManager;
  effects.confettiEffect(&view().effects(), confetti, {.green = 0.6, .blue = 0.7, .x = 0.2 * width, .y = y});
  effects.confettiEffect(&view().effects(), confetti, {.green = 0.8, .blue = 0.3, .x = 0.8 * width, .y = y});
  // The bonus waits 0.7 seconds while the words are still in the air. A pause stops this wait.
  _engine.pausable.after(0.7, *this,
                         [this] { _bus.dispatchEventWith(NotificationType::END_GAME_BONUS_START); });
}

void PlayScene::onBeforeFailGame() {
  call("out_of_moves", board().height() / 2.0);
  _engine.pausable.after(1.2, *this, [this] {
    // Somebody may have gone on.
    if (!board().rules().playing()) _bus.dispatchEventWith(NotificationType::FAIL_GAME);
  });
}

// y counts in cells from the top of the board, so 4.5 is the middle of nine rows. The words lie in
// the scene's space, and the matrix takes the point there through the scales of view and holder.
void PlayScene::call(std::string_view key, double y) {
  const rt::Point place = {board().width() * GameSprite::CELL / 2, y * GameSprite::CELL};
  _hud->call(TextManager().getText(key), view().container().matrixTo(this).apply(place));
}

void PlayScene::onShuffling(const BoardEvent& event) {
  // Registered before the effect starts, so its end can't come too early to be noticed.
  board().registerShuffleAnimationCompleteCallback();
  // Above the jar.
  if (event.number) call("no_matches", -0.3);
  // Kept in a member, as the effect has to live on after this call.
  _shuffle = rt::make<ShuffleEffect>(*_services, board());
  _shuffle->start();
}

void PlayScene::showPlayer() {
  User& user = *_singleton.user();
  // What the panel shows as coins is the user's lollipops().
  _hud->showPlayer(user.getLevelStars(_episode, _level), user.lollipops());
}

void PlayScene::onCompleteGame() {
  // Read again, so that stars and coins gained by this win are seen before the board fades.
  showPlayer();
  nextLevel(true);
}

void PlayScene::onFailGame() {
  nextLevel(false);
}

void PlayScene::nextLevel(bool won) {
  // The next level opens 1.2 seconds after the end. The tween hangs on the board holder, so
  // playLevel() can kill it if another level is opened first. A loss repeats the level, a win
  // takes the one that nextLevel() has chosen, and with none left goOn() decides.
  _engine.plain.tween(*_boardHolder, 0.4).delay(0.8).to("alpha", 0).owner(*this).then([this, won] {
    if (!won) return open(_episode, _level);
    if (!_singleton.user()->nextLevel()) return goOn();
    openChosen();
  });
}

void PlayScene::onSettingsTrigger() {
  if (board().interactable()) _settingsMenu->togglePopUp();
}

void PlayScene::onSettingsMenuTrigger(rt::Event& event) {
  const auto* button = dynamic_cast<const rt::DisplayObject*>(event.target());
  // The menu sends "triggered" for its other buttons too, so the name picks out the exit.
  if (!button || button->name() != SettingsMenu::EXIT) return;
  // The question is handed over as the callback of closing, so menu and question don't compete for
  // the screen.
  _settingsMenu->closePopUp([this] { _bus.dispatchEventWith(NotificationType::CONFIRM_QUIT); });
}

void PlayScene::onConfirmQuit() {
  _confirmQuitPopup->displayPopUp();
}

// The back key closes what is open, or asks whether to leave.
void PlayScene::onKeyDown(rt::Event& event) {
  auto* key = dynamic_cast<rt::KeyEvent*>(&event);
  if (!key || key->key() != "Back") return;
  // The key is used up even if nothing below responds, which keeps the platform from acting on it.
  key->preventDefault();
  if (BaseGamePopup* popup = VSPopUpManager::getCurrentPopUp()) {
    // A popup that does not allow the back key stays open, and no question is put on top of it.
    if (popup->androidBackButtonEnabled()) popup->nativeBackButtonClosePopup();
  } else if (board().interactable()) {
    _bus.dispatchEventWith(NotificationType::CONFIRM_QUIT);
  }
}

void PlayScene::onPauseGame() {
  // The count lets playLevel() restore the pauses after killAll(), and onDispose() undo them.
  ++_pauses;
  _engine.pausable.pause();
}

void PlayScene::onResumeGame() {
  // A resume without a pause of this scene is ignored, so it can't lift one that somebody else has
  // set.
  if (_pauses == 0) return;
  --_pauses;
  _engine.pausable.resume();
}

}  // namespace match
