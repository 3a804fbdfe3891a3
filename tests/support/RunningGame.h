#pragma once

#include <gtest/gtest.h>

#include <functional>
#include <initializer_list>
#include <memory>
#include <string>

#include "app/NotificationType.h"
#include "app/device/TestPhone.h"
#include "config/GameConfig.h"
#include "controller/GameController.h"
#include "features/account/AccountDeleter.h"
#include "features/lives/LifeManager.h"
#include "features/profile/User.h"
#include "features/start/Application.h"
#include "features/web/TestPage.h"
#include "logic/BoardMoveMaker.h"
#include "model/GameObjectUtil.h"
#include "model/MatchManager.h"
#include "runtime/engine/Driver.h"
#include "ui/popup/VSPopUpManager.h"

namespace match {

// One start of the whole game, as a player sees it who knows it already. With a level it begins there,
// without one it waits on the title. `phone` is the record of a phone that is played, or "web" for a browser.
struct RunningGame {
  static constexpr BuildConfig UNTAUGHT{.TUTORIAL_ENABLED = false, .CONSENT_ENABLED = false};

  // `prepare` is called when the configs are there and nobody has read them yet.
  explicit RunningGame(const std::string& data, const std::string& level = {}, int seed = 7,
                       const std::string& content = {}, const BuildConfig& build = UNTAUGHT,
                       const std::string& phone = {},
                       const std::function<void(rt::Engine& engine)>& prepare = {}) {
    rt::Engine::Settings settings;
    settings.places = {content, data};
    settings.isSimulated = true;
    engine = std::make_unique<rt::Engine>(settings);
    EXPECT_TRUE(phone.empty() || (phone == "web" ? TestPage::open(engine->system, engine->timers)
                                                 : TestPhone::install(engine->system, engine->clock, phone)));
    app = rt::make<Application>(*engine, Application::Options{.build = build, .level = level, .seed = seed});
    if (prepare) prepare(*engine);
    driver = std::make_unique<rt::Driver>(*engine, bus());
    bus().on(NotificationType::START_GAME, *app, [this](rt::Event&) { _hasBegun = false, _end = {}; });
    // Before that the banner takes every touch.
    bus().on(NotificationType::START_GAME_SLIDER_END, *app, [this](rt::Event&) { _hasBegun = true; });
    for (const NotificationType::Name end : {NotificationType::COMPLETE_GAME, NotificationType::FAIL_GAME})
      bus().on(end, *app, [this, end](rt::Event&) { _end = end; });
    // Out of moves, the level is over.
    bus().on(NotificationType::PRE_FAIL_POPUP, *app, [this](rt::Event&) {
      if (!wantsMoreMoves) VSPopUpManager::getCurrentPopUp()->closePopUp();
    });
    for (int i = 0; i < 100 && !app->game().startupComplete(); ++i) driver->wait(0.1);
    EXPECT_TRUE(app->game().startupComplete());
    // Most tests aren't about lives; `infiniteWipe` brings the usual ones.
    singleton().lifeManager()->infiniteCustomStart(LifeManager::InfiniteType::GIFT,
                                                   std::chrono::hours(10000));
    // Nor about chests on the map, or what comes before hard levels.
    GameConfig::DAILY_REWARDS_ENABLED = GameConfig::HARD_WAGER_ENABLED = false;
    if (!level.empty()) awaitMove();
  }
  ~RunningGame() {
    if (!engine) return;
    engine->end();
    app = nullptr;
    for (const std::string& file : engine->system.data.list())
      EXPECT_TRUE(AccountDeleter::isOurs(engine->system, file)) << file << " would outlive its player";
    EXPECT_EQ(engine->stage->childCount(), 0) << rt::Driver::tree(*engine->stage);
  }

  Singleton& singleton() const { return app->singleton(); }
  rt::EventDispatcher& bus() const { return singleton().bus(); }
  Board& board() const { return singleton().gameController()->board(); }
  std::string level() const {
    const bool isPlayed = singleton().gameController() && board().level();
    return isPlayed ? board().level()->id() : "";
  }
  // The name of the one that is open; empty without any.
  static std::string popup() {
    const BaseGamePopup* current = VSPopUpManager::getCurrentPopUp();
    return current ? current->getPopupName() : "";
  }
  void play(std::initializer_list<std::string> steps) const {
    for (const std::string& step : steps) driver->step(step);
  }
  // From the title or the map into the player's level.
  bool goOn() const {
    if (!singleton().inited()) play({"wait 1", "tap _genericButton"});
    play({"wait 1", "send requestStartGame", "wait 1", "tap _playButton", "wait 1"});
    return awaitMove();
  }
  // False when the level has ended, or the player can't do anything for a minute.
  bool awaitMove() const {
    const auto canMove = [this] { return _hasBegun && board().interactable(); };
    for (int i = 0; i < 600 && !canMove(); ++i) driver->wait(0.1);
    return canMove();
  }
  void swipe(const GameObject& from, const GameObject& to) const {
    const rt::Point start = placeOf(from), end = placeOf(to);
    driver->step(rt::join("swipe ", start.x, " ", start.y, " ", end.x, " ", end.y));
  }
  // "completeGame" or "failGame"; empty when the level goes on for a minute and a half.
  std::string_view awaitEnd() const {
    for (int i = 0; i < 900 && _end.empty(); ++i) driver->wait(0.1);
    return _end;
  }

  // The next move is the last one, and too little. False when no more are offered.
  bool runOut() const {
    MatchManager& rules = board().rules();
    rules.setMove(board().limit->value - 1);
    const BoardMoveMaker::Move move = board().moveMaker().getRandomMove();
    if (move) swipe(*move.first, *move.second);
    for (int i = 0; i < 600 && popup() != "PreFailSlider"; ++i) driver->wait(0.1);
    driver->wait(2);
    return popup() == "PreFailSlider";
  }

  bool wantsMoreMoves = false;
  std::unique_ptr<rt::Engine> engine;
  rt::Ref<Application> app;
  std::unique_ptr<rt::Driver> driver;

 private:
  rt::Point placeOf(const GameObject& piece) const {
    return singleton().gameController()->view().container().localToGlobal(
        {GameObjectUtil::fromXGridToX(piece.xGrid()),
         GameObjectUtil::fromYGridToY(piece.yGrid(), piece.board())});
  }

  bool _hasBegun = false;
  NotificationType::Name _end;
};

}  // namespace match
