#include <gtest/gtest.h>

#include <map>
#include <sstream>

#include "gs/core/DataUtils.h"
#include "gs/server/GameServer.h"
#include "runtime/core/Json.h"
#include "runtime/core/Log.h"
#include "support/TestFolder.h"

namespace gs {
namespace {

using rt::parseJson;
using rt::Value;

constexpr const char* FRIENDS = R"({"friends": [
  {"id": "11", "level": "1_1"},
  {"id": "22", "level": "1_14", "scores": {"1_3": 5000, "others": 8000}}]})";

struct Friends : testing::Test {
  Friends() {
    clock.hold();
    folder.write("friends.json", FRIENDS);
    ana = server->login("");
    ben = server->login("");
  }
  // One update of a player's state: the level they have reached, and what they ask about their account.
  Value update(const std::string& who, int level, const char* operation, const char* params = "null") {
    Value state = parseJson(rt::join(R"({"u": {"gsUser": {"levels": )", levels, R"(}, "user": {"user_pvp": )",
                                     counts, R"(, "user_stats": )", stats, R"(, "user_game_data": {}}}})"));
    if (!consumables.empty()) Value(state["u"]["gsUser"]).set("consumables", parseJson(consumables));
    Value progress = state["u"]["user"]["user_game_data"];
    progress.set("unlocked_level_id", level);
    if (mark) progress.set("webTransition", mark);
    if (social[who]) state.set("social", social[who]);
    const Value answer = server->answer(
        who, "stu",
        Value::object({{"v", 0}, {"s", state}, {"an", operation}, {"ap", parseJson(params)}, {"_", riding}}));
    social[who] = DataUtils::applyDelta(state, answer["ad"])["social"];
    return answer;
  }
  Value operate(const std::string& who, const char* name, const std::string& params) {
    return server->answer(who, "aOp", Value::object({{"n", name}, {"p", parseJson(params)}}))["r"]["r"];
  }
  int keptLevel(const std::string& who) {
    return server->answer(who, "srcv", Value::object())["u"]["user"]["user_game_data"]["unlocked_level_id"]
        .integer();
  }
  void restart() {
    server->finish();
    server = rt::make<GameServer>(clock, 2, place.path());
  }

  rt::TestFolder place;
  rt::AppFolder folder{place.path()};
  rt::Clock clock;
  rt::Ref<GameServer> server = rt::make<GameServer>(clock, 1, place.path());
  std::string ana, ben;
  // What each device knows of its account.
  std::map<std::string, Value> social;
  Value riding, mark;
  // What was won on the device.
  std::string levels = R"([{"score": 700}])", counts = "{}", stats = "{}", consumables;
};

constexpr const char *AS_11 = R"({"n": "facebook", "i": "11"})", *AS_22 = R"({"n": "facebook", "i": 22})";

TEST_F(Friends, AnAccountGoesOnFromWhereItHasComeFurthest) {
  const Value first = update(ana, 30, "_sc", AS_11)["ad"];
  EXPECT_EQ(first,
            parseJson(R"([["social", {"connected": true, "network": "facebook", "networkId": "11"}]])"));
  restart();
  // Another device of the same player; the account's bonus was given on the first one.
  rt::Value account = folder.readJson("accounts/fb11.json");
  rt::Value stats = account["user"]["user"]["user_stats"];
  stats.set("hasFacebookAccountConnected", 1);
  folder.write("accounts/fb11.json", rt::writeJson(account));
  EXPECT_GT(update(ben, 4, "_sc", AS_11)["ad"].size(), 1);
  EXPECT_EQ(keptLevel(ben), 30);
  update(ben, 41, "_ss");
  const Value loggedOut = update(ben, 42, "_sd")["ad"];
  EXPECT_EQ(loggedOut[0], parseJson(R"(["social.connected", false])"));
  EXPECT_EQ(keptLevel(ben), 42) << "who logs out keeps what they have";
  EXPECT_EQ(update(ben, 42, "_ss")["ad"], loggedOut) << "the game is told that it isn't";
  EXPECT_EQ(server->answer(ben, "stu", parseJson(R"({"v": 9, "an": "_sd"})"))["ad"], loggedOut)
      << "it has crashed, and nobody knows its state";
  const std::string again = rt::writeJson(update(ana, 30, "_ss")["ad"]);
  EXPECT_EQ(keptLevel(ana), 42);
  EXPECT_NE(again.find("hasFacebookAccountConnected"), again.npos) << "once, on whichever device";
}

// On the devices "a" and "b": "a+5" plays as many levels, "a$" buys a pass, "a>1" logs in as one of two
// players, "a<" logs out, "a=" asks whether all is as the game believes. With a "!" the answer gets lost.
TEST_F(Friends, EachPlayerGoesOnWithTheirOwnGame) {
  const std::string ANAS = "a+30 a$ a>1 a+1 ", BENS = "b+20 b>2 ";
  const struct {
    std::string steps;
    const char* games;
    bool isForOnePlayer = false;
  } CASES[] = {
      {"a+30 a$ a>1 b+3 b>1", "a 30$ b 30$ "},
      {ANAS + "a< a+5 a>1", "a 36$ b 0 "},
      {ANAS + "a< a>2 a+2 a< a>1", "a 31$ b 0 "},
      {ANAS + BENS + "a< a>2 a+2 b=", "a 22 b 22 "},
      {ANAS + BENS + "a< a+5 a>2 a+2 a< a+3 a>1 b=", "a 36$ b 25 "},
      // Perhaps by the same player, who has a new account.
      {ANAS + "a< a>2 a+2", "a 33$ b 0 "},
      {ANAS + "a< a>2! a+2 a>2", "a 33$ b 0 "},
      // It was the wrong account.
      {"a+30 a$ a>1 a< a>2", "a 30$ b 0 "},
      {BENS + "a+10 a$ a>2 a< a>1", "a 10$ b 20 "},
      {BENS + "a+10 a$ a>2 a+1 a< a>1", "a 21$ b 20 "},
      {ANAS + BENS + "a<! a+1 a= a>2 a< a>1", "a 32$ b 20 "},
      {ANAS + BENS + "a< a>2! a+1 a>2 b=", "a 20 b 20 "},
      {ANAS + "a< a>2", "a 31$ b 0 ", true},
  };
  const Value friends = Value::list();
  for (int id = 0; id < 200; ++id) Value(friends).push(Value::object({{"id", std::to_string(id)}}));
  folder.write("friends.json", rt::writeJson(Value::object({{"friends", friends}})));
  const auto inTheGame = rt::make<GameServer>(clock, 2, place.path(), GameServer::For::onePlayer);
  int number = 0;
  for (const auto& each : CASES) {
    ++number;
    GameServer& asked = each.isForOnePlayer ? *inTheGame : *server;
    const std::string ids[] = {asked.login(""), asked.login("")};
    Value games[] = {parseJson(R"({"u": {"gsUser": {"stats": {}, "consumables": {}}, "user": {}}})"), {}};
    games[1] = games[0].clone();
    const auto level = [](const Value& game) {
      return game["u"]["user"]["user_game_data"]["unlocked_level_id"].integer();
    };
    std::istringstream steps(each.steps);
    for (std::string step; steps >> step;) {
      const int device = step[0] - 'a';
      const Value game = games[device] = games[device].clone(), record = game["u"]["gsUser"];
      const char what = step[1];
      Value update = Value::object({{"v", 0}, {"s", game}});
      if (what == '$') {
        Value(record["consumables"]).set("pass", Value::object({{"purchaseCount", 1}}));
      } else if (what == '+') {
        const int count = std::stoi(step.substr(2)), begun = record["stats"]["attempts"].integer() + count;
        Value(record["stats"]).set("attempts", begun);
        const Value progress = Value::object({{"unlocked_level_id", level(game) + count}});
        Value(game["u"]["user"]).set("user_game_data", progress);
      } else {
        update.set("an", what == '>' ? "_sc" : what == '<' ? "_sd" : "_ss");
        update.set("ap", Value::object({{"n", "facebook"}, {"i", rt::join(number, step.substr(2, 1))}}));
      }
      const Value changes = asked.answer(ids[device], "stu", update)["ad"];
      if (changes.isList() && !step.ends_with('!')) games[device] = DataUtils::applyDelta(game, changes);
    }
    std::string found;
    for (const Value& game : games)
      found += rt::join(&game == games ? "a " : "b ", level(game),
                        game["u"]["gsUser"]["consumables"].has("pass") ? "$ " : " ");
    EXPECT_EQ(found, each.games) << each.steps;
  }
}

TEST_F(Friends, AnAccountKeepsWhatWasWonOnTheDeviceThatIsBehind) {
  levels = R"([{"score": 700, "stars": 2}, {"score": 900, "stars": 3}, {"score": 50, "stars": 1}])";
  counts = R"({"collection_pieces": {"cup_9": 54, "cup_8": 7}, "pvp_events_rank": [1, 2]})";
  update(ana, 30, "_sc", AS_11);
  levels = R"([{"score": 600, "stars": 3}, {"score": 100, "stars": 1}])";
  counts =
      R"({"collection_pieces": {"cup_9": 99}, "race_levels_won": {"race_9": 1}, "pvp_events_rank": [1, 2, 1]})";
  update(ben, 4, "_sc", AS_11);
  const Value kept = server->answer(ben, "srcv", Value::object())["u"];
  EXPECT_EQ(
      kept["gsUser"]["levels"],
      parseJson(R"([{"score": 600, "stars": 3}, {"score": 900, "stars": 3}, {"score": 50, "stars": 1}])"));
  EXPECT_EQ(kept["user"]["user_pvp"],
            parseJson(R"({"collection_pieces": {"cup_9": 99, "cup_8": 7}, "pvp_events_rank": [1, 2, 1],
                    "race_levels_won": {"race_9": 1}})"));
}

// A phone that buys something may be lost the next minute, and the tablet has come as far or further.
TEST_F(Friends, WhatWasBoughtIsOnAllDevicesOfAPlayer) {
  update(ana, 30, "_sc", AS_11);
  update(ben, 30, "_sc", AS_11);
  consumables = R"({"season_9": {"purchaseCount": 1}, "coins": {"purchaseCount": 2}})";
  stats = R"({"costume_data": {"current": "chef", "costumes": {"chef": {"currentParts": [1, 2, 3]},
                                                               "torero": {"currentParts": [1]}}}})";
  update(ana, 30, "");
  restart();
  consumables = R"({"coins": {"purchaseCount": 3}})";
  stats = R"({"costume_data": {"current": "torero", "costumes": {"torero": {"currentParts": [4]}}}})";
  update(ben, 30, "_ss");
  EXPECT_EQ(
      server->answer(ben, "srcv", Value::object())["u"]["user"]["user_stats"]["costume_data"]["current"],
      "torero")
      << "of two that are as far, the one that plays";
  update(ben, 31, "");
  const auto expectAll = [&](const std::string& who) {
    const Value kept = server->answer(who, "srcv", Value::object())["u"];
    EXPECT_EQ(kept["gsUser"]["consumables"],
              parseJson(R"({"season_9": {"purchaseCount": 1}, "coins": {"purchaseCount": 3}})"));
    const Value costumes = kept["user"]["user_stats"]["costume_data"]["costumes"];
    EXPECT_EQ(costumes["chef"]["currentParts"].size(), 3);
    EXPECT_EQ(costumes["torero"]["currentParts"].size(), 2);
  };
  update(ben, 31, "_ss");
  expectAll(ben);
  // One that has just been bought, and one that its player has led further without an account.
  for (const int level : {1, 60}) {
    consumables.clear();
    stats = "{}";
    const std::string third = server->login("");
    update(third, level, "_sc", AS_11);
    expectAll(third);
  }
  update(ben, 31, "_sd");
  consumables = R"({"later": {"purchaseCount": 1}})";
  update(ben, 31, "");
  EXPECT_FALSE(folder.readJson("accounts/fb11.json")["user"]["gsUser"]["consumables"].has("later"))
      << "whoever has logged out buys for this device";
}

TEST_F(Friends, APresentAndACodeArePaidToAPlayerOnce) {
  folder.write("gifts.json", R"([{"id": "all", "subType": "coins", "quantity": 50, "subject": "Hello!"}])");
  folder.write("codes.json", R"({"sugar": {"items": [{"subtype": "coins", "amount": 40}]}})");
  const auto gifts = [&](const std::string& who) {
    return operate(who, "_rm", R"({"offset": 0, "max": 9, "clear": true})")["messages"].size();
  };
  const auto code = [&](const std::string& who) {
    return operate(who, "promocode.redeem", R"({"code": "Sugar"})")["success_state"].text();
  };
  EXPECT_EQ(gifts(ana), 1) << "before she has logged in";
  for (const std::string& who : {ana, ben}) update(who, 3, "_sc", AS_11);
  EXPECT_EQ(code(ana), "success");
  restart();
  EXPECT_EQ(code(ana), "success") << "the answer may have got lost";
  EXPECT_EQ(gifts(ben), 0);
  EXPECT_EQ(code(ben), "err_used");
  clock.advance(2 * 86400);
  EXPECT_EQ(code(ana), "success");
  clock.advance(6 * 86400);
  EXPECT_EQ(code(ana), "err_used");
  update(server->login(""), 3, "_sc", AS_22);
  update(ana, 3, "_sd");
  update(ana, 3, "_sc", AS_22);
  for (const std::string& somebody : {ana, server->login("")}) {
    EXPECT_EQ(gifts(somebody), 1);
    EXPECT_EQ(code(somebody), "success");
  }
  folder.write("friends.json", R"({"friends": [{"id": "33"}]})");
  update(ana, 3, "_sd");
  update(ana, 3, "_sc", R"({"n": "facebook", "i": "33"})");
  EXPECT_EQ(code(ana), "err_used") << "a new account goes on with the same game";
}

// The games that it came from have forgotten it long ago, or had a clock that was ahead.
TEST_F(Friends, AnAccountBringsNothingBackThatIsOver) {
  update(ana, 30, "_sc", AS_11);
  restart();
  const double now = static_cast<double>(clock.epochMilliseconds());
  const Value account = folder.readJson("accounts/fb11.json"), profile = account["user"]["user"];
  const auto board = [](double expiry) {
    return Value::object({{"score", 5}, {"config", Value::object({{"expireTime", expiry}})}});
  };
  Value(profile).set("user_leaderboards", Value::object({{"old", board(now - 1)}, {"new", board(now + 1)}}));
  const Value lives = Value::object({{"22", now / 1000 + 60}, {"33", now / 1000 - 60}});
  Value(profile["user_game_data"]).set("last_social_channel_timestamp", Value::object({{"life", lives}}));
  folder.write("accounts/fb11.json", rt::writeJson(account));
  update(ana, 30, "_ss");
  const Value kept = server->answer(ana, "srcv", Value::object())["u"]["user"];
  EXPECT_EQ(kept["user_leaderboards"], Value::object({{"new", board(now + 1)}}));
  EXPECT_EQ(kept["user_game_data"]["last_social_channel_timestamp"]["life"],
            Value::object({{"33", now / 1000 - 60}}));
}

// Only the phone is told, until it says that it has happened, whichever of both is further then.
TEST_F(Friends, WhoHasPlayedInABrowserIsWelcomedOnAPhoneOnce) {
  const std::string page = server->loginInPage("fb11", "");
  const auto markOf = [&](const std::string& who) {
    const Value user = server->answer(who, "srcv", Value::object())["u"]["user"];
    return rt::writeJson(user["user_game_data"]["webTransition"]);
  };
  const std::string due = R"({"pending_reward":true,"reward_claimed":false})",
                    done = R"({"pending_reward":false,"reward_claimed":true})";
  update(page, 20, "_sc", AS_11);
  EXPECT_EQ(markOf(page), "null");
  update(ana, 2, "_sc", AS_11);
  update(ana, 2, "_ss");
  EXPECT_EQ(markOf(ana), due);
  mark = parseJson(done);
  update(ana, 2, "");
  mark = {};
  update(ben, 40, "_sc", AS_11);
  EXPECT_EQ(markOf(ben), done) << "another phone of the same player";
  update(page, 30, "_ss");
  update(ana, 2, "_ss");
  EXPECT_EQ(markOf(ana), done);
}

// What an older one saves would undo what was bought in the newer one.
TEST_F(Friends, OfTwoWindowsInABrowserTheNewerOneSaves) {
  const std::string page = server->loginInPage("fb11", "");
  const auto open = [&] {
    return server->answer(page, "sbs", parseJson(R"({"p": {"k": "fb11", "V": 1}})"))["p"];
  };
  const auto save = [&](const Value& window, const char* store) {
    return server->answer(
        page, "rsc",
        Value::object({{"k", "fb11"}, {"a", window["a"]}, {"v", window["v"]}, {"d", parseJson(store)}}));
  };
  const Value old = open();
  EXPECT_EQ(save(old, R"({"coins": 100})")["v"], 1);
  restart();
  const Value fresh = open();
  EXPECT_EQ(fresh["d"]["coins"], 100);
  EXPECT_EQ(save(fresh, R"([["coins", 950]])")["v"], 2);
  EXPECT_TRUE(save(old, R"({"coins": 100})")["_error"]);
  EXPECT_EQ(open()["d"]["coins"], 950);
}

TEST_F(Friends, OnlyTheOwnerOpensAnAccount) {
  int asked = 0;
  const struct {
    const char* id;
    const char* token;
    bool isOpened;
  } cases[] = {{"11", "", true},
               {"33", "", false},
               {"33", "of 44", false},
               {"33", "of 33", true},
               {"../players/x", "of x", false},
               {"", "of ", false}};
  for (const bool hasNetwork : {true, false}) {
    if (hasNetwork) server->ownerOfToken = [&](const std::string& token) { return ++asked, token.substr(3); };
    for (const auto& each : cases) {
      riding = Value::object(
          {{"h", Value::object({{"arbitrary", Value::object({{"fbAccessToken", each.token}})}})}});
      const Value params = Value::object({{"n", "facebook"}, {"i", each.id}});
      const bool isOpened = update(ana, 3, "_sc", rt::writeJson(params).c_str())["ad"].isList();
      EXPECT_EQ(isOpened, each.isOpened && (hasNetwork || std::string_view(each.token).empty()))
          << each.id << ' ' << each.token;
    }
    restart();
  }
  EXPECT_GT(asked, 0);
  EXPECT_EQ(folder.read("players/" + ana + ".json").value_or("of 33").find("of 33"), std::string::npos);
}

TEST_F(Friends, PlayAndScoreForReal) {
  const auto levels = [&] {
    return rt::writeJson(
        operate(ana, "GetFriendsMapDataOp", R"({"friends": ["11", "fb22", 33, "../x"]})")["friends"]);
  };
  const auto scores = [&](const char* more) {
    const std::string question =
        rt::join(R"({"friends": ["11", "22"], "levelIndex": 0, "level": "1_3")", more, '}');
    return rt::writeJson(operate(ana, "GetFriendsLevelDataOp", question)["friends"]);
  };
  EXPECT_EQ(levels(), R"([{"id":"11","unlock_level_id":"1_1"},{"id":"fb22","unlock_level_id":"1_14"}])");
  EXPECT_EQ(scores(""), R"([{"id":"22","score":5000}])");
  update(ben, 17, "_sc", AS_11);
  clock.advance(30 * 86400);
  EXPECT_EQ(levels(), R"([{"id":"11","unlock_level_id":"2_2"},{"id":"fb22","unlock_level_id":"2_4"}])");
  EXPECT_EQ(scores(R"(, "prestigeModes": ["p1"])"), R"([{"id":"11","score":700},{"id":"22","score":5500}])");
  EXPECT_EQ(scores(R"(, "eventModes": ["ev3"])"), "[]");
}

TEST_F(Friends, SendEachOtherOnlyWhatFriendsCan) {
  update(ana, 3, "_sc", AS_11);
  const auto send = [&](const char* type) {
    return operate(ana, "_sm",
                   rt::join(R"({"from": null, "target": ["fb33", "22"], "subject": "Hi", "type": ")", type,
                            R"(", "params": {"type": "coins", "amount": 900, "episode": 2}})"));
  };
  for (const char* type : {"coins", "unlimited_lives", "adminGift", ""})
    EXPECT_TRUE(send(type)["error"]) << type;
  for (const char* type : {"life", "unlock_next_episode"}) EXPECT_FALSE(send(type)["error"]) << type;
  // Its answer got lost, and it's sent again.
  for (const char* id : {"7", "7", "8"}) {
    operate(ana, "_sm", rt::join(R"({"target": ["22"], "type": "request_life", "id": ")", id, R"("})"));
    restart();
  }
  restart();
  const char* all = R"({"offset": 0, "max": 9, "clear": true})";
  EXPECT_EQ(operate(ben, "_rm", all)["messages"].size(), 0);
  update(ben, 3, "_sc", AS_22);
  const Value letters = operate(ben, "_rm", all)["messages"];
  ASSERT_EQ(letters.size(), 4) << "they waited for whoever has that account";
  EXPECT_EQ(letters[0]["type"], "unlock_next_episode") << "lives come last";
  EXPECT_EQ(letters[3]["fromId"], "11");
  EXPECT_EQ(letters[3]["data"], parseJson(R"({"type": "life", "episode": 2})"));
  restart();
  EXPECT_EQ(operate(ben, "_rm", all)["messages"].size(), 0);
}

}  // namespace
}  // namespace gs
