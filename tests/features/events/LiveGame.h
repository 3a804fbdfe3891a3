#pragma once

#include "config/ModelManager.h"
#include "config/RemoteConfig.h"
#include "config/TimeFormat.h"
#include "features/Singleton.h"
#include "features/events/GeneralEventManager.h"
#include "features/events/LiveFeatures.h"
#include "features/profile/GSUser.h"
#include "gs/GS.h"
#include "gs/core/GSEvent.h"
#include "runtime/core/Json.h"
#include "support/BatteryDies.h"
#include "support/RunningGame.h"
#include "support/TestFolder.h"

namespace match {

// A start of the game with one event in the calendar and nothing else, on the map.
struct LiveGame {
  struct Plan {
    ModelManager::Name config;
    // JSON: an event, or a whole config that knows no list of them. "eventStartServerTime",
    // "eventExpireServerTime" and "endTime" count from now on, in hours.
    std::string entry;
  };
  // When tests begin, in seconds since 1970.
  static constexpr int NOON = 1767268800, HOUR = 3600;

  // So many red pieces, for 30 coins and a costume's part.
  static Plan collection(int goal) {
    return {ModelManager::COLLECTION_EVENT_CONFIG,
            rt::join(R"({"eventType": "collectionEvent", "eventStartServerTime": -24,
                         "eventExpireServerTime": 24, "gameObjectType": "red",
                         "rewards": {"coins": 30, "costume": "torero_1"}, "amountToCollect": )",
                     goal, "}")};
  }

  // The way is open up to that level, from the first start on.
  static void open(const std::string& data, const std::string& level) {
    const RunningGame run(data, level);
    run.singleton().gsUser()->ftueComplete();
  }

  explicit LiveGame(const std::string& data, const std::vector<Plan>& plans = {}, double hoursLater = 0)
      : run(data, {}, 7, {}, RunningGame::UNTAUGHT, {},
            [&](rt::Engine& engine) { prepare(engine, plans, hoursLater); }) {
    run.play({"wait 1"});
    // From the fourth start on the title goes on by itself.
    if (!run.singleton().inited()) run.play({"tap _genericButton"});
    run.play({"wait 4"});
  }
  void later(double hours) const {
    run.engine->clock.hold(run.engine->clock.epochMilliseconds() + static_cast<int64_t>(hours * HOUR * 1000));
    run.driver->wait(1.5);
  }
  // What the server changes in the configs that ship, as JSON: {"gameConfig": [["data.maxLives", 6]]}.
  static void configure(const std::string& changes) {
    gs::Client& client = gs::GS::api();
    rt::Value config = client.config();
    config.set("deltaConfigs", rt::parseJson(changes));
    RemoteConfig::current = {};
    client.dispatchEventWith(gs::GSEvent::CONFIG_CHANGE);
  }
  template <class Feature>
  Feature& find() const {
    return *run.singleton().features().template find<Feature>();
  }
  User& user() const { return *run.singleton().user(); }
  // From the offer of the level to its end, with so many of the collected pieces, after so many hours.
  void win(int collected = 0, double hours = 0) const {
    run.play({"tap _playButton", "wait 1"});
    ASSERT_TRUE(run.awaitMove());
    if (hours > 0) later(hours);
    MatchManager& rules = run.board().rules();
    rules.collectionEventObjectiveCollectAmount = collected;
    rules.forceGameCompleteWithStars(1, false);
    ASSERT_EQ(run.awaitEnd(), NotificationType::COMPLETE_GAME);
    run.play({"wait 4"});
  }

  // The level in play, with a bonus. `copy` is what the next start finds if the game ends in that turn.
  void winWithBonus(const std::string& data, const std::string& copy) const {
    ASSERT_TRUE(run.awaitMove());
    Board& board = run.board();
    for (const rt::Ref<LevelRequirementDef>& goal : board.goals) goal->current = goal->value;
    const BoardMoveMaker::Move move = board.moveMaker().getRandomMove();
    ASSERT_TRUE(move);
    run.swipe(*move.first, *move.second);
    for (int i = 0; i < 50 && !user().openWin().isObject(); ++i) run.driver->wait(0.02);
    ASSERT_TRUE(board.rules().playing());
    run.singleton().saveNow();
    batteryDies(data, copy);
    ASSERT_EQ(run.awaitEnd(), NotificationType::COMPLETE_GAME);
  }

  RunningGame run;

 private:
  static void prepare(rt::Engine& engine, const std::vector<Plan>& plans, double hoursLater) {
    engine.clock.hold(engine.clock.epochMilliseconds() + static_cast<int64_t>(hoursLater * HOUR * 1000));
    GameConfig::DAILY_REWARDS_ENABLED = false;
    ModelManager::instance().getModel(ModelManager::SEASON_PASS_CONFIG)->setObjects(rt::Value::object());
    for (const ModelManager::Name config :
         {ModelManager::COLLECTION_EVENT_CONFIG, ModelManager::PINATA_PARTY_CONFIG,
          ModelManager::MARIACHI_CONFIG, ModelManager::STREAK_REWARD_CONFIG,
          ModelManager::LEVEL_PROGRESSION_EVENT_CONFIG, ModelManager::EPIC_FIESTA_CONFIG,
          ModelManager::WANTED_BANDITOS_CONFIG, ModelManager::FTW_EVENT_CONFIG,
          ModelManager::GRULOK_V2_CONFIG})
      setList(config, rt::Value::list());
    for (const Plan& plan : plans) {
      rt::Value entry = rt::parseJson(plan.entry);
      for (const char* time : {"eventStartServerTime", "eventExpireServerTime", "endTime"})
        if (entry.has(time)) entry.set(time, NOON + entry[time].number() * HOUR);
      if (!entry.has("eventType")) {
        ModelManager::instance().getModel(plan.config)->setObjects(entry);
        continue;
      }
      rt::Value list = ModelManager::instance().data(plan.config)["eventList"].clone();
      list.push(entry);
      setList(plan.config, list);
    }
    GameConfig::GRULOK_V2_EVENT_ENABLED =
        ModelManager::instance().data(ModelManager::GRULOK_V2_CONFIG)["enabled"].boolean();
  }
  static void setList(ModelManager::Name config, const rt::Value& list) {
    // Whatever else stands there holds.
    rt::Value objects = ModelManager::instance().data(config).clone();
    objects.set("eventList", list);
    objects.set("nukeList", rt::Value::list());
    ModelManager::instance().getModel(config)->setObjects(objects);
  }
};

}  // namespace match
