/*
 * Starts the online services in a simulated engine and checks what they are told, what they keep
 * and how their operations run. The fixture puts the engine into the global places, and
 * `startServices` makes a fresh start and returns a copy of the descriptor with the outcome added.
 * As gs::GS is global too, it is reset before each of those starts and once more at the end.
 * Answers come while frames run, so a test that waits for one has to run the frames itself.
 */
#include <gtest/gtest.h>

#include <thread>

#include "app/device/PlatformUtil.h"
#include "config/GameConfig.h"
#include "features/profile/GSAsyncQueue.h"
#include "features/profile/GSUser.h"
#include "features/start/InitGameServices.h"
#include "features/tracking/TrackingConfig.h"
#include "gs/GS.h"
#include "gs/ops/AsyncOp.h"
#include "gs/ops/SyncOp.h"
#include "gs/system/Runtime.h"
#include "runtime/core/Class.h"
#include "runtime/core/Json.h"
#include "runtime/system/Device.h"
#include "support/Complaints.h"
#include "support/TestFolder.h"

namespace match {
namespace {

using rt::Value;

struct Services : testing::Test {
  Services() {
    // The engine comes first, because the embedded configs are read from its content and the
    // globals below point into it.
    engine = std::make_unique<rt::Engine>(
        rt::Engine::Settings{.places = {.data = folder.path()}, .isSimulated = true});
    embedded = std::make_unique<BootstrapConfig>(engine->system.content);
    NativePlatform::current = {&engine->system, &engine->timers};
    gs::Runtime::current = rt::make<gs::Runtime>(engine->timers, engine->system, *engine->window);
  }
  ~Services() override {
    // The globals are cleared here, while the engine they point to still exists: members are
    // destroyed only after this body.
    gs::GS::reset();
    gs::Runtime::current = nullptr;
    OrvoMobile::end();
    NativePlatform::current = {};
  }
  // How it went, and what the services were told.
  Value startServices(const BuildConfig& build = {}) {
    // A test may start several times. Without the reset the services of the last start would still
    // be there.
    gs::GS::reset();
    std::string outcome;
    auto services = rt::make<InitGameServices>(
        *engine, *embedded, build, [&](bool success) { outcome = success ? "started" : "alone"; });
    services->execute();
    // `execute` only begins the start. The outcome must still be empty when it returns and has to
    // come within the five frames below; otherwise it stays empty and the callers' checks fail.
    EXPECT_EQ(outcome, "") << "later";
    for (int i = 0; i < 5; ++i) engine->frame(0.1);
    // A clone, because the outcome is added to it and the services' own descriptor should not
    // carry that.
    Value told = services->descriptor().clone();
    told.set("outcome", outcome);
    return told;
  }

  // Destroyed in reverse order: the configs, then the engine, then the folder it works in.
  rt::TestFolder folder;
  std::unique_ptr<rt::Engine> engine;
  std::unique_ptr<BootstrapConfig> embedded;
};

TEST_F(Services, TheServicesLearnWhereTheyRun) {
  const std::string vendor = GameConfig::VENDOR;
  // The space is there to be taken out: the desktop's identifier becomes "DT:" and then "0a:1b2c".
  // On Android the services are told a single space for both the identifier and the model.
  engine->system.device.set("hardwareAddress", "0a:1b 2c");
  engine->system.device.set("languages", Value::list({"fr-FR"}));
  struct Case {
    const char *maker, *vendor, *store, *identifier, *model;
  };
  for (const Case& each : {Case{"Linux", "", "emulator", "DT:0a:1b2c", "DESKTOP"},
                           Case{"Android", "AMAZON", "amazon", " ", " "}}) {
    engine->system.device.set("maker", each.maker);
    GameConfig::VENDOR = each.vendor;
    const Value told = startServices();
    EXPECT_EQ(told["store"].text(), each.store);
    EXPECT_EQ(told["deviceIdentifier"].text(), each.identifier);
    EXPECT_EQ(told["deviceModel"].text(), each.model);
    EXPECT_EQ(told["locale"].text(), "fr-FR");
    EXPECT_EQ(told["outcome"].text(), "started");
    EXPECT_EQ(told["analytics"]["id"].text(), TrackingConfig::appId());
    EXPECT_FALSE(told.has("reset"));
  }
  GameConfig::VENDOR = vendor;

  BuildConfig web;
  // Neither mobile nor with a server, the start ends with `false`, and the reason is found among
  // the complaints.
  web.MOBILE_BUILD = false;
  rt::Complaints complaints;
  EXPECT_EQ(startServices(web)["outcome"].text(), "alone") << "nobody knows whose game it is";
  EXPECT_NE(complaints.find("who the player is"), std::string::npos);
}

TEST_F(Services, WhoAsksToBeForgottenIsForgottenOnce) {
  startServices();
  GSUser::setIdentifier("purchasedAt", "7");
  // The next start resets the services, so the identifier has to be on the disk by then.
  gs::GS::api().persistence().saveNow();
  // A plain start comes first and keeps the identifier. That shows it is the marker below, and not
  // the restart, that makes the services forget.
  EXPECT_EQ(startServices()["outcome"].text(), "started");
  EXPECT_EQ(GSUser::getIdentifier("purchasedAt"), "7");
  engine->system.data.write(InitGameServices::RESET_MARKER, "1");
  const char* personal[] = {"gs-persist.dat", "events.log.1", "crash.log"};
  for (const char* file : personal) engine->system.data.write(file, "old");
  EXPECT_TRUE(startServices()["reset"].boolean());
  EXPECT_EQ(GSUser::getIdentifier("purchasedAt"), "");
  for (const char* file : personal) EXPECT_FALSE(engine->system.data.exists(file)) << file;
  // The marker is used up by the start that obeyed it, so the next one is an ordinary start again.
  EXPECT_FALSE(startServices().has("reset"));
}

// What the game answers itself isn't taken for the server's word when that is back.
TEST_F(Services, GoesOnWithoutItsServer) {
  // A clone, so that the embedded descriptor stays as it is. The changed one is written to the
  // data folder, and `online` reads it from there.
  Value descriptor = embedded->getParsedObject("GSDescriptor_live").clone();
  descriptor.set("http", Value::object({{"url", "http://127.0.0.1:1/"}}));
  descriptor.set(
      "di", Value::object({{"com.orvo.gs.bootstrap.Bootstrap", "com.orvo.gs.bootstrap.ServerBootstrap"}}));
  engine->system.data.write(BootstrapConfig::fileOf("GSDescriptor_live"), rt::writeJson(descriptor));
  const BootstrapConfig online(engine->system.data);
  const BuildConfig build;
  rt::Complaints complaints;
  std::string outcome;
  auto services = rt::make<InitGameServices>(*engine, online, build,
                                             [&](bool success) { outcome = success ? "started" : "alone"; });
  services->execute();
  // The network takes its own time.
  for (int i = 0; i < 3000 && outcome.empty(); ++i) {
    engine->frame(0.1);
    std::this_thread::sleep_for(std::chrono::milliseconds(1));
  }
  EXPECT_EQ(outcome, "started");
  EXPECT_TRUE(GSUser::syncOp("AppStart", Value::object({{"ts", 1}})));
  EXPECT_FALSE(services->descriptor()["http"]["url"]);
}

TEST_F(Services, EveryOperationOfTheDescriptorExists) {
  const Value descriptor = embedded->getParsedObject("GSDescriptor_live");
  // The counts keep the loops below honest, since they would pass on an empty list without
  // checking anything. Whoever adds an operation to the descriptor has to raise them.
  EXPECT_EQ(descriptor["syncOps"].size(), 18u);
  EXPECT_EQ(descriptor["asyncOps"].size(), 6u);
  for (const auto& [name, spec] : descriptor["syncOps"].members()) {
    const rt::Class* type = rt::Class::find(spec["class"].text());
    ASSERT_TRUE(type) << name;
    EXPECT_TRUE(dynamic_cast<gs::SyncOp*>(type->create().get())) << name;
  }
  for (const auto& [name, spec] : descriptor["asyncOps"].members()) {
    const rt::Class* type = rt::Class::find(spec["class"].text());
    ASSERT_TRUE(type) << name;
    // `operation` is a plain pointer into `made`, which therefore has to live as long as it is
    // used.
    const auto made = type->create();
    auto* operation = dynamic_cast<gs::AsyncOp*>(made.get());
    ASSERT_TRUE(operation) << name;
    // Each asynchronous operation hands its argument back under "answer", here the 7.
    EXPECT_EQ(rt::writeJson(operation->execute(7)), R"({"answer":7})");
  }
}

// One at a time and in order, whatever becomes of each.
TEST_F(Services, QuestionsToTheServerWaitForEachOther) {
  startServices();
  GameQuestions questions;
  std::string heard, steps;
  questions.trackEvent.answer(
      *engine->stage, [&](std::string_view, const Value& data) { steps += data["item_id"].text() + " "; });
  auto queue = rt::make<GSAsyncQueue>(engine->timers, questions);
  // `name` is captured by value, as the parameter of `note` is long gone when the answer comes.
  auto note = [&](const char* name) { return [&heard, name](const Value&) { heard += name; }; };
  queue->add("socialSync", nullptr, note("a"));
  queue->add("GetFriendsMapDataOp", Value::object({{"friends", Value::list()}}), note("b"));
  queue->add("socialDisconnect", nullptr, note("c"));
  EXPECT_TRUE(queue->running());
  // Nothing has been answered yet, although three questions are queued: the answers come with the
  // frames.
  EXPECT_EQ(heard, "");
  for (int i = 0; i < 2000 && queue->running(); ++i) engine->frame(0.1);
  EXPECT_EQ(heard, "abc");
  EXPECT_EQ(steps, "GSAsyncCommand GSAsyncCommand GSAsyncCommand ");
  // Nobody is there to be asked.
  gs::GS::reset();
  // Without services the callback runs inside `add`, with an empty answer, so no frame is needed
  // before the check.
  queue->add("socialSync", nullptr, [&](const Value& answer) { heard += answer ? "yes" : "no"; });
  EXPECT_EQ(heard, "abcno");
}

}  // namespace
}  // namespace match
