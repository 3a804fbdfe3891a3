// Another game's players meet in the server.

#include <gtest/gtest.h>

#include <fstream>

#include "client/script/Script.h"
#include "server/door/HttpDoor.h"
#include "support/TestFolder.h"

namespace client {
namespace {

// A server in the test's own process with its door open, a folder for the world and one for each
// of two players. The order of the members matters: the server needs clock and world, the door
// needs the server, and in the end they go in reverse.
struct Meadow : testing::Test {
  Meadow() {
    // The members are built before this body runs, so the server exists already; its files have to
    // be there before the door opens and requests can come. The copy keeps the tests from changing
    // the world in the sources.
    std::filesystem::copy("tools/server/world", world.path(), std::filesystem::copy_options::recursive);
    server->onNews = [this](const std::string& line) { news += line + '\n'; };
    door.open();
  }
  // All that was written down.
  std::string play(const std::string& folder, const std::vector<std::string>& lines) const {
    // Each call starts a new script. What a player keeps from one call to the next lies in the
    // folder and on the server, and the tests look up $found and the like anew.
    std::string written;
    Script script(
        door.url(), folder, [&](const std::string& line) { written += line + '\n'; }, 0.02);
    // A line with ! in front holds a command that has to be refused, and succeeds if it is. A
    // failed line doesn't stop the rest, and what was written so far comes with the complaint.
    for (const std::string& line : lines) EXPECT_TRUE(script.run(line)) << line << '\n' << written;
    return written;
  }

  rt::TestFolder world, anas, bens;
  rt::Clock clock;
  std::string news;
  rt::Ref<gs::GameServer> server = rt::make<gs::GameServer>(clock, 1, world.path());
  server::HttpDoor door{*server};
};

// Ana's script has ended before Ben's begins, so he meets what the server has kept. With
// joinPermission 1 his joining is a mere request: the clan's gifts and chat stay closed to him,
// while the trade opens to its number. The refused commands leave no line in the news, which is
// compared whole and in order.
TEST_F(Meadow, TwoPlayersFoundAClanTalkTradeAndEndAQuest) {
  play(anas.path(), {"name Ana", "clan = clan.create Sheep {\"joinPermission\": 1}",
                     "trade.put 123456789012 tree", "wish = gift.request $clan.id bell",
                     "chat.connect $clan.id", "chat.say \"Anybody there?\"", "hear there?", "quest.check",
                     "quest.activate apples", "set apples 12", "quest.check", "quest.reward apples", "sync"});
  play(bens.path(), {"name Ben", "found = clan.search sheep", "clan.join $found[0].id",
                     "! gift.list $found[0].id", "! chat.connect $found[0].id", "trade.claim 123456789012"});
  EXPECT_EQ(news, R"(Ana has founded the clan "Sheep"
Ana offers "tree"
Ana wishes for "bell"
Ana: Anybody there?
Ana has ended the quest "apples"
Ben asks to join the clan "Sheep"
Ben takes "tree" from Ana
)");
}

TEST_F(Meadow, MembersComeRiseAndGo) {
  const std::string find = "found = clan.search Sheep";
  play(anas.path(), {R"(clan.create Sheep {"joinPermission": 1})"});
  const std::string told =
      play(bens.path(), {find, "clan.join $found[0].id", "! clan.join $found[0].id", "clan.user"});
  // The id is the ten characters behind the last "userId":", which is itself ten characters long.
  // The last one counts because clan.user, asked by Ben, came at the end.
  const std::string ben = told.substr(told.rfind("\"userId\":\"") + 10, 10);
  // Ana can raise Ben to rank 2 but not to 3, and she can't leave while he is a member. Once he
  // has gone she can, and then a search no longer finds the clan.
  play(anas.path(), {"clan.user", "clan.accept " + ben, "! clan.accept " + ben, "clan.promote " + ben + " 2",
                     "! clan.promote " + ben + " 3", R"(clan.change {"motto": "Baa"})", "! clan.leave", find,
                     "gift.request $found[0].id bell"});
  // The wish goes from Ana's request through Ben's gift to her acceptance. After that the list is
  // empty, so taking its first entry fails.
  const std::string list = "wishes = gift.list $found[0].id", first = "wish = first $wishes";
  play(bens.path(), {find, list, first, "gift.fulfill $found[0].id $wish"});
  play(anas.path(), {find, list, first, "gift.accept $found[0].id $wish", list, "! " + first});
  play(bens.path(), {"clan.user", R"(clan.updateData {"sheep": 3})", R"(clan.update "" {"hat": 1})",
                     "! clan.create Goats"});
  const std::string seen = play(anas.path(), {"clan.user", "clan", "clan.ban " + ben + " 60000",
                                              "clan.unban " + ben, "clan.invite " + ben, "clan"});
  EXPECT_NE(seen.find(R"("rank":2)"), seen.npos) << seen;
  // The 3 sheep from clan.updateData are gone, because clan.update has put the hat in place of all
  // earlier data.
  EXPECT_NE(seen.find(R"("data":{"hat":1})"), seen.npos) << seen;
  play(bens.path(), {find, "clan.join $found[0].id", "clan.leave", "! clan"});
  play(anas.path(), {"clan.leave", find, "! first $found"});
}

// The other way to keep a state, what the device alone keeps, and what only devices can fetch.
TEST_F(Meadow, AGameMayChangeItsStateInPlace) {
  // Spending 9 of 5 coins is refused and takes nothing, so that spending 2 afterwards leaves 3.
  const std::string told =
      play(anas.path(),
           {R"(start {"version": 2})", "name Ana", "quest.check", "quest.activate apples", "change apples 12",
            "quest.check", "quest.reward apples", "sync", "wallet.add coins 5 soft", "! wallet.spend coins 9",
            "wallet.spend coins 2", "wallet coins", "pack.start farm"});
  EXPECT_EQ(news, "Ana has ended the quest \"apples\"\n");
  EXPECT_NE(told.find("wallet 3\ndevice: start [\"farm\",null,1,false]\npack.start\n"), told.npos) << told;
}

TEST_F(Meadow, OthersNeverSeeWhatOpensAnAccount) {
  const std::string own = play(anas.path(), {"clan.create Sheep", "chat.connect meadow", "chat.say Hi",
                                             "hear Hi", "trade.put 123456789012 tree", "id"});
  // The id was asked for last, so it follows the last opening quote. If the cut were wrong, the
  // search at the end would find nothing and pass for no reason; therefore the server has to know
  // the id first.
  const std::string id = own.substr(own.rfind(" \"") + 2, 10);
  ASSERT_TRUE(server->knows(id)) << id;
  const std::string seen = play(
      bens.path(), {"clan.search Sheep", "chat.connect meadow", "hear Hi", "trade.list", "chat.read 0 9"});
  // Ben must have received the message, or the missing id would prove nothing.
  EXPECT_NE(seen.find(": Hi"), seen.npos);
  EXPECT_EQ(seen.find(id), seen.npos) << seen;
}

// The quest wants 3 cows and games.json has 3 for the farm, so it can be rewarded. idmapper.add is
// refused before login 11 and works after it, and a second delete finds nothing to delete.
TEST_F(Meadow, AchievementsRatingsAndIdsHaveAnswers) {
  server->write("friends.json", R"({"friends": [{"id": "11"}]})");
  server->write("games.json", R"({"farm": {"cows": 3}})");
  server->write("config.json", R"({"achievements": {"rewards": [{"type": "wool"}], "tasks": {
    "1": {"id": "1", "parentId": "none", "type": "xpromo", "game": "farm"}}},
    "__gs": {"quests": {"cows": {"unlock": {"eval": "installed"}, "xPromoGameId": "farm",
                                 "completion": {"all": {"eval": "cows", "target": 3}}}}}})");
  play(anas.path(),
       {"name Ana", "achievements.check", "achievements.collect 1", "achievements.chest false",
        "! achievements.chest true", "rating.vote s1 up", "rating.votes [\"s1\"]", "! idmapper.add x",
        "quest.check", "quest.activate cows", "quest.check", "quest.reward cows", "login 11",
        "idmapper.add x", "idmapper.own", "idmapper.delete x", "! idmapper.delete x"});
}

}  // namespace
}  // namespace client
