#include "app/NotificationType.h"
#include "features/boosters/UnlimitedBoosterManager.h"
#include "features/boosters/UserBoostersManager.h"
#include "features/profile/PlayerFixture.h"
#include "features/rewards/GrantLedger.h"

namespace match {
namespace {

TEST_F(PlayerFixture, AStockIsNeverExceededNorOverdrawn) {
  const auto boosters =
      rt::make<UserBoostersManager>(UserBoostersManager::Services{*bus, questions, *record, *user});
  std::string heard;
  bus->on(NotificationType::BOOSTERS_CHANGE, *bus, [&](rt::Event& event) {
    heard += event.data()["boost"].text() + (event.data()["purchased"].boolean() ? "+ " : " ");
  });
  EXPECT_TRUE(boosters->addBooster("booster", "row_breaker", 998));
  EXPECT_FALSE(boosters->addBooster("booster", "row_breaker", 2));
  EXPECT_TRUE(boosters->addBooster("booster", "row_breaker", 1, true));
  EXPECT_FALSE(boosters->addBooster("booster", "row_breaker", -1000));
  EXPECT_FALSE(boosters->addBooster("castle", "row_breaker", 1));
  EXPECT_FALSE(boosters->addBooster("pregame_booster", "rainbow", -1));
  user->adjustBooster("booster", "row_breaker", -1);
  EXPECT_EQ(boosters->getBooster("booster", "row_breaker"), 998);
  EXPECT_EQ(heard, "row_breaker+ row_breaker row_breaker ");
  questions.tutorialId.answer(*bus, [] { return std::string("first rainbow"); });
  for (int time = 0; time < 2; ++time) user->setTutorialBooster("pregame_booster", "rainbow", 2);
  EXPECT_EQ(boosters->getBooster("pregame_booster", "rainbow"), 2);

  // The services know all that came, also what was earned.
  heard.clear();
  const auto ledger = rt::make<GrantLedger>();
  boosters->joinLedger(*ledger);
  EXPECT_TRUE(ledger->pay("daily/1", rt::Value::object({{"pregame_booster:rainbow", 3}})));
  EXPECT_EQ(heard, "rainbow+ ");
  EXPECT_EQ(record->getConsumable("rainbow")["purchaseAmount"].integer(), 5);
}

TEST_F(PlayerFixture, AFreeBoosterCostsNothingUntilItsTimeIsUp) {
  const auto boosters =
      rt::make<UserBoostersManager>(UserBoostersManager::Services{*bus, questions, *record, *user});
  const auto unlimited =
      rt::make<UnlimitedBoosterManager>(UnlimitedBoosterManager::Services{*bus, timers, questions});
  std::string heard;
  for (const std::string_view name :
       {NotificationType::SHOW_PREVIOUS_BOOSTER, NotificationType::ON_UNLIMITED_BOOSTER_EXPIRED})
    bus->on(name, *bus, [&](rt::Event& event) { heard += event.data().text() + " "; });
  const rt::Value minute = rt::Value::object({{"boosterName", "unlimited_rainbow"}, {"amount", 60}});
  boosters->addBooster("pregame_booster", "rainbow", 3);
  for (int time = 0; time < 2; ++time)
    bus->dispatchEventWith(NotificationType::ON_UNLIMITED_BOOSTER_ACQUIRED, false, minute);
  EXPECT_EQ(unlimited->getTimeLeft("rainbow"), 120);
  EXPECT_TRUE(unlimited->isAnActiveUnlimitedBooster("rainbow"));
  EXPECT_FALSE(unlimited->isAnActiveUnlimitedBooster("unlimited_rainbow"));
  user->adjustBooster("pregame_booster", "rainbow", -1);
  user->adjustBooster("pregame_booster", "rainbow", 1);
  EXPECT_EQ(boosters->getBooster("pregame_booster", "rainbow"), 4) << "only using it is free";
  pass(119);
  EXPECT_EQ(heard, "");
  pass(2);
  EXPECT_EQ(heard, "rainbow unlimited_rainbow ");
  user->adjustBooster("pregame_booster", "rainbow", -1);
  EXPECT_EQ(boosters->getBooster("pregame_booster", "rainbow"), 3);

  // The clock is ahead for a moment, or while more time is given.
  constexpr double YEAR = 365 * 86400.0;
  bus->dispatchEventWith(NotificationType::ON_UNLIMITED_BOOSTER_ACQUIRED, false, minute);
  clock.shiftDeviceTime(YEAR);
  pass(1);
  EXPECT_FALSE(questions.isBoosterUnlimited("rainbow"));
  clock.shiftDeviceTime(-YEAR);
  pass(1);
  EXPECT_EQ(unlimited->getTimeLeft("rainbow"), 58);
  EXPECT_TRUE(questions.isBoosterUnlimited("rainbow"));
  clock.shiftDeviceTime(YEAR);
  pass(1);
  bus->dispatchEventWith(NotificationType::ON_UNLIMITED_BOOSTER_ACQUIRED, false, minute);
  const rt::Value kept = unlimited->persist("");
  clock.shiftDeviceTime(-YEAR);
  unlimited->recover("", 0, kept);
  pass(1);
  EXPECT_EQ(unlimited->getTimeLeft("rainbow"), 60);
  // Developers end it at once.
  bus->dispatchEventWith(NotificationType::ON_UNLIMITED_BOOSTER_EXPIRED, false, "unlimited_rainbow");
  EXPECT_FALSE(unlimited->isAnActiveUnlimitedBooster("rainbow"));
}

}  // namespace
}  // namespace match
