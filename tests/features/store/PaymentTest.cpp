// Real money: whatever happens on the way, what was paid is given once.

#include <sys/wait.h>

#include "app/NotificationType.h"
#include "features/store/StoreFixture.h"
#include "support/Complaints.h"
#include "support/RunningGame.h"
#include "support/SmallDisk.h"

namespace match {
namespace {

using Outcome = TestPurchaseService::Outcome;
using rt::Value;

constexpr const char* PACK = "com.orvo.velloran.bundleTier1";  // 80 coins, 2 breakers, a rainbow

// One run of the game, which can be ended from outside at any of its steps. Nothing is saved then.
struct OneRun : StoreFixture {
  static constexpr int ENDED = 1, DONE = 2;

  explicit OneRun(const std::string& place, int steps = -1) : StoreFixture(place), left(steps) {}
  void TestBody() override {}

  void step() {
    if (left-- == 0) _exit(ENDED);
  }
  void watch(rt::EventDispatcher& whom, std::initializer_list<std::string_view> events) {
    for (const std::string_view event : events) whom.on(event, *watcher, [this](rt::Event&) { step(); });
  }
  void buy(Outcome outcome) {
    // Ahead of the store, and behind it.
    const auto watchService = [this] {
      watch(*service, {PurchaseService::REQUESTED, PurchaseService::FULFILLED, PurchaseService::FAILED});
    };
    watchService();
    open();
    user->setLollipops(10);
    user->storeNow();
    watcher = rt::make<rt::EventDispatcher>();
    watchService();
    watch(*bus,
          {NotificationType::LOLLIPOPS_CHANGE, NotificationType::BOOSTERS_CHANGE, NotificationType::STORE_BUY,
           NotificationType::PURCHASE_SUCCESS, NotificationType::CURRENCY_PURCHASE_COMPLETED});
    // Between the balances.
    ledger->join("pregame_booster", {[this](std::string_view, double) { return step(), Value(1); },
                                     [this](std::string_view, const Value&) { step(); },
                                     [this](std::string_view, double, std::string_view) { step(); }});
    service->outcome = outcome;
    store->getStoreObjectBySku(PACK)->requestPayment();
    for (const double seconds : {1.0, 1.0, 60.0, 1.0}) {
      step();
      pass(seconds);
    }
  }

  int left;
  rt::Ref<rt::EventDispatcher> watcher = rt::make<rt::EventDispatcher>(), ahead = watcher;
};

// False when the run was over before that step.
bool endAt(int step, const std::string& place, Outcome outcome) {
  const pid_t child = fork();
  if (child == 0) {
    OneRun(place, step).buy(outcome);
    _exit(OneRun::DONE);
  }
  int status = 0;
  waitpid(child, &status, 0);
  EXPECT_TRUE(WIFEXITED(status) &&
              (WEXITSTATUS(status) == OneRun::ENDED || WEXITSTATUS(status) == OneRun::DONE));
  return WIFEXITED(status) && WEXITSTATUS(status) == OneRun::ENDED;
}

struct Payment : testing::TestWithParam<Outcome> {};

TEST_P(Payment, IsGivenOnceWhereverTheGameEnds) {
  bool isEnded = true;
  for (int step = 0; isEnded; ++step) {
    const rt::TestFolder folder;
    isEnded = endAt(step, folder.path(), GetParam());
    OneRun next(folder.path());
    next.open();
    // The service may say it again at any time.
    for (int time = 0; time < 2; ++time) {
      next.wait(2);
      const int paid = next.service->paidCount();
      ASSERT_EQ(next.user->lollipops(), 10 + 80 * paid) << "ended at step " << step;
      ASSERT_EQ(next.boosters->getBooster("booster", "single_block_breaker"), 2 * paid) << step;
      next.store->init();
    }
    ASSERT_LT(step, 100);
  }
}

INSTANTIATE_TEST_SUITE_P(Outcomes, Payment,
                         testing::Values(Outcome::PAID, Outcome::REFUSED, Outcome::CANCELLED, Outcome::LATE,
                                         Outcome::REFUSED_LATE, Outcome::TWICE, Outcome::AFTER_RESTART,
                                         Outcome::NEVER));

using StoreTest = StoreFixture;

// A pack holds something that nobody keeps yet, and more breakers than there is room for.
TEST_F(StoreTest, WhatCantBeGivenYetStaysOwed) {
  user->setLollipops(10);
  boosters->addBooster("booster", "whip_breaker", 998);
  open();
  const StoreManager::Item pack = store->getStoreObjectBySku("com.orvo.velloran.bundleTier3");
  EXPECT_FALSE(store->getStoreObjectByTypeSku("bundle", pack->sku)) << "it can't be sold either";
  pack->requestPayment();
  wait(2);
  EXPECT_EQ(user->lollipops(), 570);
  EXPECT_EQ(boosters->getBooster("booster", "color_breaker"), 2);
  double lives = 0;
  for (int run = 0; run < 3; ++run) {
    if (run == 1) boosters->addBooster("booster", "whip_breaker", -10);
    openAgain();
    ledger->join("unlimited_lives", {[&](std::string_view, double seconds) { return Value(lives + seconds); },
                                     [&](std::string_view, const Value& now) { lives = now.number(); },
                                     {}});
    open();
    EXPECT_EQ(lives, 2 * 3600);
    EXPECT_EQ(boosters->getBooster("booster", "whip_breaker"), run == 0 ? 998 : 990);
    EXPECT_EQ(user->lollipops(), 570);
  }
}

// Who never ends the game gets it there, too.
TEST_F(StoreTest, WhatIsOwedComesWithAMapOnceThereIsRoom) {
  open();
  boosters->addBooster("booster", "single_block_breaker", 998);
  store->getStoreObjectBySku(PACK)->requestPayment();
  wait(2);
  EXPECT_EQ(boosters->getBooster("booster", "single_block_breaker"), 998);
  boosters->addBooster("booster", "single_block_breaker", -10);
  for (int map = 0; map < 2; ++map) {
    bus->dispatchEventWith(NotificationType::MAP_ACTIVATED);
    EXPECT_EQ(boosters->getBooster("booster", "single_block_breaker"), 990);
  }
}

// What the player has read before paying holds, even if the game has got another catalogue meanwhile.
TEST_F(StoreTest, APromiseHolds) {
  open();
  StoreManager::Item pack = store->getStoreObjectBySku(PACK);
  user->setLollipops(10);
  for (const int promised : {300, 700})
    store->setupCustomStoreObjectFromCRMData(
        *pack, Value::object(
                   {{"coins", promised},
                    {"items", Value::list({Value::object({{"type", "rainbow"}, {"amount", 3}}),
                                           Value::object({{"type", "unlimited_bomb"}, {"amount", 60}})})}}));
  service->outcome = Outcome::AFTER_RESTART;
  pack->requestPayment();
  wait(2);
  store->restoreOriginalStoreData(PACK);
  EXPECT_EQ(pack->contents()["coins"].integer(), 80);
  openAgain();
  JSONParser::store("storeConfig", Value::object({{"data", Value::object({{"objects", Value::list()}})}}));
  open();
  EXPECT_EQ(user->lollipops(), 710);
  EXPECT_EQ(boosters->getBooster("pregame_booster", "rainbow"), 3);
  EXPECT_EQ(unlimited->getTimeLeft("unlimited_bomb"), 60);
  EXPECT_EQ(boosters->getBooster("booster", "single_block_breaker"), 0);
  EXPECT_EQ(store->lastPurchasedSku(), "") << "a promotion doesn't lead to a dearer store";
  EXPECT_TRUE(user->isPayer());
}

// The network is slow, so the player buys the same pack in the store meanwhile, or tries to.
TEST_F(StoreTest, ASaleThatIsPaidLateIsGivenWhole) {
  for (const Outcome second : {Outcome::PAID, Outcome::CANCELLED}) {
    open();
    user->setLollipops(0);
    boosters->setBoosters(Value::object(), Value::object());
    const StoreManager::Item pack = store->getStoreObjectBySku("com.orvo.velloran.currencyTier3");
    store->setupCustomStoreObjectFromCRMData(
        *pack,
        Value::object({{"coins", 900},
                       {"items", Value::list({Value::object({{"type", "row_breaker"}, {"amount", 3}})})}}));
    service->outcome = Outcome::LATE;
    pack->requestPayment();
    wait(20);
    store->restoreOriginalStoreData(pack->sku);
    service->outcome = second;
    pack->requestPayment();
    wait(60);
    EXPECT_EQ(user->lollipops(), second == Outcome::PAID ? 900 + 600 : 900);
    EXPECT_EQ(boosters->getBooster("booster", "row_breaker"), 3);
    service->outcome = Outcome::PAID;
    pack->requestPayment();
    wait(2);
    EXPECT_EQ(user->lollipops(), second == Outcome::PAID ? 900 + 600 + 600 : 900 + 600) << "that was all";
    openAgain();
  }
}

// Two offers of one product, whose answers come in any order, or with the next start.
TEST_F(StoreTest, EachAnswerBringsWhatItsRequestHasPromised) {
  const auto isPaid = [](Outcome outcome) {
    return outcome == Outcome::PAID || outcome == Outcome::LATE || outcome == Outcome::AFTER_RESTART;
  };
  for (const auto& [first, second] : {std::pair(900, 300), {300, 900}})
    for (const Outcome one : {Outcome::LATE, Outcome::REFUSED_LATE, Outcome::NEVER, Outcome::AFTER_RESTART})
      for (const Outcome other : {Outcome::PAID, Outcome::CANCELLED, Outcome::LATE})
        for (const bool isEnded : {false, true}) {
          open();
          user->setLollipops(0);
          const auto buy = [&](int coins, Outcome outcome) {
            const StoreManager::Item pack = store->getStoreObjectBySku(PACK);
            store->setupCustomStoreObjectFromCRMData(*pack, Value::object({{"coins", coins}}));
            service->outcome = outcome;
            pack->requestPayment();
          };
          buy(first, one);
          if (isEnded) {
            openAgain();
            open();
          } else {
            wait(20);
          }
          buy(second, other);
          wait(61);
          openAgain();
          open();
          // Where the game ends before the player has paid, nobody has.
          EXPECT_EQ(user->lollipops(), first * (!isEnded && isPaid(one)) + second * isPaid(other))
              << first << ' ' << static_cast<int>(one) << ' ' << static_cast<int>(other) << ' ' << isEnded;
          openAgain();
        }
}

TEST_F(StoreTest, NobodyPaysForAPromiseThatCantBeKept) {
  open();
  user->setLollipops(10);
  user->storeNow();
  const StoreManager::Item pack = store->getStoreObjectBySku(PACK);
  store->setupCustomStoreObjectFromCRMData(*pack, Value::object({{"coins", 900}}));
  Value end;
  bus->on(NotificationType::CURRENCY_PURCHASE_COMPLETED, *bus, [&](rt::Event& event) { end = event.data(); });
  {
    const rt::Complaints complaints;
    const rt::SmallDisk disk(10);
    pack->requestPayment();
  }
  EXPECT_TRUE(end["success"] == false && end["cancelled"] == false) << "nothing was charged";
  wait(20);
  EXPECT_EQ(service->paidCount(), 0);
  service->outcome = Outcome::AFTER_RESTART;
  pack->requestPayment();
  wait(2);
  openAgain();
  {
    // The game ends before there is room for what was given.
    const rt::Complaints complaints;
    const rt::SmallDisk disk(10);
    open();
    EXPECT_EQ(user->lollipops(), 910);
    int told = 0;
    service->on(PurchaseService::FULFILLED, *bus, [&](rt::Event&) { ++told; });
    service->sell({});
    pass();
    EXPECT_EQ(told, 1) << "it isn't ticked off before the disk has it";
    openAgain();
  }
  open();
  EXPECT_EQ(user->lollipops(), 910);
}

// They name no order, and the oldest have kept a single promise.
TEST_F(StoreTest, PromisesOfOlderReleasesHold) {
  const char* kept[] = {R"({"contents": {"coins": 300}, "custom": true})",
                        R"([{"contents": {"coins": 80}}, {"contents": {"coins": 300}, "custom": true}])"};
  for (const char* promise : kept) {
    open();
    user->setLollipops(0);
    store->payments().recover("", 0,
                              Value::object({{"promises", Value::object({{PACK, rt::parseJson(promise)}})}}));
    service->outcome = Outcome::PAID;
    store->getStoreObjectBySku(PACK)->requestPayment();
    wait(2);
    EXPECT_EQ(user->lollipops(), 80) << "what was asked for now";
    service->request(PACK);
    wait(2);
    EXPECT_EQ(user->lollipops(), 380);
    openAgain();
  }
}

// After the game was installed anew, the service tells of purchases that nobody here has asked for.
TEST_F(StoreTest, WhatWasBoughtElsewhereIsGivenAndToldWhole) {
  const Value catalogue = BootstrapConfig(system->content).getParsedObject("storeConfig");
  JSONParser::store("storeConfig", Value::object({{"data", Value::object({{"objects", Value::list()}})}}));
  open();
  user->setLollipops(10);
  service->request(PACK);
  wait(2);
  EXPECT_EQ(user->lollipops(), 10) << "nobody knows yet what it holds";
  JSONParser::store("storeConfig", catalogue);
  openAgain();
  open();
  wait(2);
  EXPECT_EQ(user->lollipops(), 90);
  user->setLollipops(10);
  Value told;
  bus->on(NotificationType::PURCHASE_SUCCESS, *bus,
          [&](rt::Event& event) { told = event.data()["contents"]; });
  std::string audit;
  gs::Current::debug().setDebug(gs::DebugFlags::LOGGING, Value::object({{"audit", gs::LogLevel::INFO}}));
  const rt::LogListener log([&](rt::LogLevel, std::string_view line) {
    if (const size_t at = line.find("fulfillment"); at != std::string::npos) audit += line.substr(at);
  });
  service->request(PACK);
  wait(2);
  EXPECT_EQ(user->lollipops(), 90);
  EXPECT_EQ(told["coins"], 80);
  EXPECT_EQ(audit, "fulfillment(bundle, 10, 1, 90)");
  gs::Current::debug().clear();
}

TEST(PaymentInGame, WhatWasPaidAtTheEndOfOneRunComesWithTheNext) {
  const rt::TestFolder folder;
  int coins = 0;
  for (int run = 0; run < 3; ++run) {
    const RunningGame game(folder.path(), "1_1");
    const Singleton& singleton = game.singleton();
    game.driver->wait(2);
    if (run == 0) {
      coins = singleton.user()->lollipops();
      singleton.purchaseService().outcome = Outcome::AFTER_RESTART;
      singleton.storeManager()->getStoreObjectBySku(PACK)->requestPayment();
      game.driver->wait(2);
    }
    EXPECT_EQ(singleton.user()->lollipops(), run == 0 ? coins : coins + 80);
  }
}

}  // namespace
}  // namespace match
