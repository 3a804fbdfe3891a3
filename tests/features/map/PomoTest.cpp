// The companion as the map and the board know it: what it wears, and the gifts that it brings.

#include "features/map/Pomo.h"

#include <gtest/gtest.h>

#include "config/GameConfig.h"
#include "features/map/MapElement.h"
#include "support/RunningGame.h"
#include "support/TestFolder.h"

namespace match {
namespace {

// Streaks are switched on for these tests and off again after each, since the setting is global.
struct Companion : testing::Test {
  Companion() { GameConfig::STREAKS_ENABLED = true; }
  ~Companion() override { GameConfig::STREAKS_ENABLED = false; }

  int countOf(GameObjectType type) const {
    int count = 0;
    // Cells of the board can be empty, so the pointer is tested first. The comparison then adds 1
    // or 0.
    for (const rt::Ref<GameObject>& piece : run.board().objects()) count += piece && piece->type() == type;
    return count;
  }

  rt::TestFolder folder;
  RunningGame run{folder.path(), "1_1"};
};

TEST_F(Companion, BringsGiftsToTheBoard) {
  run.bus().dispatchEventWith(NotificationType::DISPATCH_CHEFPOMO_BONUS);
  run.driver->wait(1);
  EXPECT_EQ(countOf(GameObjectType::RAINBOW), 0);
  // The companion's costumes are looked for on the stage as a sign that it is there at all.
  EXPECT_NE(run.engine->stage->find("Costumes"), nullptr) << "it is on its way";
  run.driver->wait(4);
  EXPECT_EQ(countOf(GameObjectType::RAINBOW), 1);
  EXPECT_EQ(run.engine->stage->find("Costumes"), nullptr);

  // Whoever leaves the level takes it along.
  run.bus().dispatchEventWith(NotificationType::DISPATCH_CHEFPOMO_BONUS);
  run.driver->wait(1);
  // The board is reset one second into the walk, before the gift is laid down. The count of 1 at
  // the end is still the first gift.
  run.singleton().gameController()->view().boardReset();
  run.driver->wait(4);
  EXPECT_EQ(run.engine->stage->find("Costumes"), nullptr);
  EXPECT_EQ(countOf(GameObjectType::RAINBOW), 1);
}

TEST_F(Companion, WearsOneHat) {
  int tier = 0;
  std::string costume;
  GameQuestions& questions = run.singleton().questions();
  // Both answers read the variables by reference, so the loop changes what the game is told
  // without answering anew.
  questions.streakTier.answer(*run.app, [&] { return tier; });
  questions.equippedCostume.answer(*run.app, [&] { return costume; });
  const struct {
    std::string map;
    int tier;
    // A streak's hat goes before the costume's: tier 1 with Chef shows the streak's, tier 0 the
    // costume's own. The fiesta has its own hat whatever is worn, and its mustache gives way to a
    // costume. On the other event's map the streak's hat is left out.
    std::string costume, seen;
  } cases[] = {
      {"", 0, "", ""},
      {"", 2, "", "_pomoSombrero2 "},
      {"", 5, "", "_pomoSombrero3 "},
      {"", 0, "Chef", "Sombrero "},
      {"", 1, "Chef", "_pomoSombrero1 "},
      {"epicFiestaEvent", 2, "", "_pomoSombreroFiesta _pomoMustache "},
      {"epicFiestaEvent", 2, "Chef", "_pomoSombreroFiesta "},
      {"grulokEvent", 2, "Chef", "Sombrero "},
  };
  for (const auto& each : cases) {
    tier = each.tier;
    costume = each.costume;
    const auto pomo = rt::make<Pomo>(each.map);
    run.bus().dispatchEventWith(NotificationType::COSTUME_UPDATE);
    std::string seen;
    for (const char* name :
         {"_pomoSombrero1", "_pomoSombrero2", "_pomoSombrero3", "_pomoSombreroFiesta", "_pomoMustache"})
      if (pomo->find(name)->isVisible()) seen += std::string(name) + ' ';
    // A child's own flag says nothing of its parent's, so the costume and the hat inside it are
    // both asked.
    const auto& chef = dynamic_cast<rt::Container&>(*pomo->find("Chef"));
    if (chef.isVisible() && chef.child("Sombrero")->isVisible()) seen += "Sombrero ";
    EXPECT_EQ(seen, each.seen) << each.map << each.tier << each.costume;
  }
}

TEST_F(Companion, LetsTheMapGoOnAfterANewHat) {
  run.singleton().questions().streakTier.answer(*run.app, [] { return 2; });
  const auto pomo = rt::make<Pomo>();
  run.engine->stage->addChild(pomo);
  int resumed = 0;
  run.bus().on(NotificationType::RESUME_POMO, *pomo, [&](rt::Event&) { ++resumed; });
  run.bus().dispatchEventWith(NotificationType::SOMBRERO_UP_CLOSED);
  // The companion first still wears the hat of the tier below, 1, and changes to that of tier 2
  // within the next second. The map waits for this, so it must be told to go on exactly once.
  run.driver->wait(1);
  EXPECT_TRUE(pomo->find("_pomoSombrero1")->isVisible());
  run.driver->wait(1);
  EXPECT_TRUE(pomo->find("_pomoSombrero2")->isVisible());
  EXPECT_EQ(resumed, 1);
  pomo->removeFromParent(true);
}

}  // namespace
}  // namespace match
