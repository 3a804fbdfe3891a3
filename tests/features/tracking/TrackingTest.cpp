#include <gtest/gtest.h>

#include "app/NotificationType.h"
#include "features/tracking/TrackingManager.h"
#include "runtime/core/Json.h"
#include "support/Complaints.h"

namespace match {
namespace {

using rt::Value;

// Writes down what it gets.
struct Notebook : ITracking {
  explicit Notebook(std::string& heard) : heard(heard) {}
  void init() override {
    if (isBroken) throw std::runtime_error("no analysts today");
  }
  void startSession() override { heard += "start "; }
  void endSession() override { heard += "end "; }
  void flush() override { heard += "flush "; }
  void trackEvent(std::string_view id, const Value& payload) override {
    heard += std::string(id) + rt::writeJson(payload) + " ";
  }
  void trackMTX(std::string_view productId, const Value& payload) override {
    heard += rt::join("MTX ", productId, rt::writeJson(payload), ' ');
  }
  std::string& heard;
  bool isBroken = false;
};

struct Tracking : testing::Test {
  Tracking() { clock.hold(); }
  std::string told() { return std::exchange(heard, {}); }

  std::string heard;
  rt::Clock clock;
  GameQuestions questions;
  rt::Ref<rt::EventDispatcher> bus = rt::make<rt::EventDispatcher>();
  rt::Ref<Notebook> analysts = rt::make<Notebook>(heard);
  rt::Ref<TrackingManager> tracking =
      rt::make<TrackingManager>(*bus, clock, questions, rt::Ref<ITracking>(analysts.get()));
};

TEST_F(Tracking, NothingIsSentBeforeItHasBegunOrWithoutAnalysts) {
  const auto sendAll = [&] {
    tracking->startSession();
    questions.trackEvent("ROUND_START", Value::object());
    questions.trackTimespan(TrackingManager::GAMESTART_PLAYENABLED);
    tracking->endSession();
  };
  sendAll();
  analysts->isBroken = true;
  rt::Complaints complaints;
  tracking->init();
  sendAll();
  EXPECT_EQ(told(), "");
  EXPECT_NE(complaints.find("no analysts today"), std::string::npos);
  // These have rules of their own.
  tracking->flush();
  tracking->privacyAccept();
  EXPECT_EQ(told(), R"(flush COMPLIANCE{"PrivacyPolicy":"OptIn"} )");

  tracking = rt::make<TrackingManager>(*bus, clock, questions, nullptr);
  tracking->init();
  EXPECT_FALSE(tracking->inited());
  sendAll();
  tracking->flush();
  tracking->privacyAccept();
}

TEST_F(Tracking, EventsGoThroughTheirBuilders) {
  tracking->init();
  Value seen;
  for (const auto id : {TrackingManager::GAME_START, TrackingManager::GAME_ITEMUNLOCK})
    tracking->setBuilder(id, [&](std::string_view id, const Value& payload) {
      seen = payload;
      tracking->push(id, payload);
    });
  Value record = Value::object({{"moves", 3}});
  tracking->trackEvent("ROUND_START", record);
  EXPECT_EQ(told(), R"(ROUND_START{"moves":3} )") << "nobody plans events";
  questions.activeEvents.answer(*bus, [] { return Value::list({"event_id:fiesta_7"}); });
  tracking->trackEvent("ROUND_START", record);
  EXPECT_EQ(told(), R"(ROUND_START{"moves":3,"event_qty":1,"events":["event_id:fiesta_7"]} )");
  record.set("moves", 4);
  EXPECT_EQ(seen["moves"].integer(), 3) << "the payload is a copy";
  tracking->trackEvent("ROUND_START");
  EXPECT_EQ(told(), "ROUND_START{} ");
  EXPECT_THROW(tracking->trackEvent("ROUND_END"), std::logic_error) << "nobody knows what it tells";

  tracking->initListeners();
  bus->dispatchEventWith(NotificationType::EPISODE_UNLOCKED);
  EXPECT_EQ(told(), "GAME_ITEMUNLOCK{} ");
  bus->dispatchEventWith(NotificationType::FAIL_GAME);
  EXPECT_EQ(tracking->lastEndType(), "lose");
  bus->dispatchEventWith(NotificationType::FAIL_GAME, false, Value::object({{"type", "quitButton"}}));
  EXPECT_EQ(tracking->lastEndType(), "quit");
}

TEST_F(Tracking, TimespansAreToldOnce) {
  tracking->init();
  const int start = clock.milliseconds();
  questions.trackTimespan("HitPlay_FirstScene");
  questions.startTimespanTrack("HitPlay_FirstScene");
  questions.startTimespanTrack("HitPlay_GameScene");
  clock.advance(2);
  questions.clearTimespanTrack("HitPlay_GameScene");
  for (int i = 0; i < 2; ++i) {
    questions.trackTimespan("HitPlay_FirstScene");
    questions.trackTimespan("HitPlay_GameScene");
  }
  EXPECT_EQ(told(), R"(APP_TIMESPAN{"item_id":"HitPlay_FirstScene","timespan":2000} )");
  questions.trackTimespan("GameStart_PlayEnabled");
  EXPECT_EQ(told(),
            rt::join(R"(APP_TIMESPAN{"item_id":"GameStart_PlayEnabled","timespan":)", start + 2000, "} "));
}

}  // namespace
}  // namespace match
