// What the player is told of a gift.

#include "features/promotions/GiftReceivedFromCRMPopup.h"
#include "runtime/core/Json.h"
#include "runtime/stage/Image.h"
#include "support/RunningGame.h"
#include "support/TestFolder.h"

namespace match {
namespace {

// Each gift is shown in a group with as many places as it has things, and the texts are read from
// the places in order.
TEST(GiftPopup, ShowsEachThingAndHowMuch) {
  const rt::TestFolder folder;
  const RunningGame run(folder.path());
  run.play({"wait 1", "tap _genericButton", "wait 2"});
  // A gift may be one object or a list. Bombs and energy are counted in seconds and lives in
  // hours: 5400 seconds read "1 h " with the half hour dropped, 1800 read "30 min", and 0.5 hours
  // read "30 min" too.
  const struct {
    const char* gift;
    const char* group;
    const char* texts;
  } cases[] = {
      {R"({"subtype": "row_breaker", "amount": 2})", "container_1", "+2|"},
      {R"([{"subtype": "coins", "amount": 50}, {"subtype": "unlimited_bomb", "amount": 5400},
           {"subtype": "unlimited_bomb", "amount": 1800}, {"subtype": "unlimited_lives", "amount": 2},
           {"subtype": "unlimited_lives", "amount": 0.5}])",
       "container_5", "+50|1 h |30 min|2h|30 min|"},
      {R"([{"subtype": "infinite_global_energy", "amount": 7200}, {"subtype": "costume_chef", "amount": 1}])",
       "container_2", "2 h |+1|"},
      // Nothing has a picture for it, and the popup no more than six places.
      {R"([{"subtype": "x", "amount": 1}, {"amount": 2}, {"amount": 3}, {"amount": 4}, {"amount": 5}, {"amount": 6},
           {"amount": 7}])",
       "container_6", "+1|+2|+3|+4|+5|+6|"},
  };
  for (const auto& [gift, group, texts] : cases) {
    ASSERT_TRUE(run.singleton().questions().showAdReward(rt::parseJson(gift)));
    run.play({"wait 1"});
    // The cast of a missing group gives null, which the next line catches before anything is read
    // from it.
    const auto* shown = dynamic_cast<rt::Container*>(run.engine->stage->find(group));
    ASSERT_TRUE(shown && shown->isVisible()) << group;
    std::string seen;
    for (int i = 0; i < shown->childCount(); ++i) {
      const auto& slot = dynamic_cast<rt::Container&>(*shown->childAt(i));
      seen += dynamic_cast<rt::TextField&>(*slot.find("text")).text() + '|';
      // Only the things of the last case go without a picture; their places still show the amount.
      EXPECT_EQ(slot.find("item")->isVisible(), std::string_view(group) != "container_6");
    }
    EXPECT_EQ(seen, texts);
    // The single gift is closed with the back key and the others with the button, so both ways are
    // tried.
    run.play({std::string_view(group) == "container_1" ? "key BACK" : "tap _greenBtn", "wait 1"});
    EXPECT_FALSE(run.engine->stage->find(group));
  }
}

}  // namespace
}  // namespace match
