/*
 * Runs a GameServer inside the test on a folder of its own and checks its answers and the files it
 * leaves there. A game's requests go in through answer(), those of chat, figures and promotions
 * through page(), while files such as config.json are written straight into the folder. A restart
 * puts a second server on the same folder, so what is still known afterwards has come from the
 * files. finish() is called before the server's own files are read.
 */
#include "gs/server/GameServer.h"

#include <gtest/gtest.h>

#include <sstream>

#include "runtime/core/Json.h"
#include "support/Complaints.h"
#include "support/TestFolder.h"

namespace gs {
namespace {

using rt::parseJson;
using rt::Value;

struct Server : testing::Test {
  Server() { clock.hold(); }
  // As when the program starts again.
  void restart() {
    // The old server is still there while make() builds the new one, so it has to finish first or
    // the new one could miss what was not yet written.
    server->finish();
    server = rt::make<GameServer>(clock, 2, folder.path());
  }
  void write(const char* file, const char* text) { world.write(file, text); }
  // What a game's request brings along, one of them or all.
  Value hear(const std::string& id, const char* key, const char* said = "null") {
    // With the default "null" the key is left out of the request, as from a game with nothing to
    // confirm; otherwise the parsed text goes along under it.
    Value asked = Value::object();
    if (std::string_view(said) != "null") asked.set(key, parseJson(said));
    return server->answer(id, "nop", Value::object({{"_", asked}}))["_"][key];
  }
  Value operate(const std::string& id, const char* name, const char* params) {
    // An operation that went through gives its result, where an "error" number may still tell of a
    // refusal. Otherwise the text under "m" comes back, which is why some tests ask isText().
    const Value body = Value::object({{"n", name}, {"p", parseJson(params)}});
    const Value answer = server->answer(id, "aOp", body);
    return answer["s"] ? answer["r"]["r"] : answer["m"];
  }

  // The order matters: members are made from top to bottom, world and server need the folder's
  // path, and the logins need the server.
  rt::TestFolder folder;
  rt::AppFolder world{folder.path()};
  rt::Clock clock;
  rt::Ref<GameServer> server = rt::make<GameServer>(clock, 1, folder.path());
  const std::string ana = server->login(""), ben = server->login("v1");
};

// A config first travels whole under "c", with a version in "v" that the game sends back as "a"
// once it has it. Later changes come as differences in "d" from the version named in "b".
TEST_F(Server, TellsOfChangesInItsConfigOnly) {
  EXPECT_FALSE(hear(ana, "c"));
  write("config.json", R"({"a": 1, "b": {"c": [1, 2]}})");
  const Value first = hear(ana, "c");
  EXPECT_EQ(first["c"], parseJson(R"({"a": 1, "b": {"c": [1, 2]}})"));
  EXPECT_EQ(hear(ana, "c")["v"], first["v"]) << "until the game has confirmed it";
  const std::string confirm = R"({"a": )" + std::to_string(first["v"].integer()) + "}";
  EXPECT_EQ(hear(ana, "c", confirm.c_str())["a"], first["v"]);
  EXPECT_FALSE(hear(ana, "c"));

  write("config.json", "{\"a\": 2, ");
  EXPECT_FALSE(hear(ana, "c")) << "while somebody still writes it";
  write("config.json", R"({"a": 2, "b": {"c": [1, 2]}})");
  const Value change = hear(ana, "c");
  EXPECT_EQ(change["b"], first["v"]);
  EXPECT_EQ(change["d"], parseJson(R"([["a", 2]])"));
  restart();
  EXPECT_EQ(hear(ana, "c")["c"]["a"], 2) << "it has forgotten what the game knows";
  world.remove("config.json");
  EXPECT_EQ(hear(ana, "c")["c"], Value::object());
  EXPECT_FALSE(hear(ben, "c")) << "who never had any";
}

// An update names in "v" the version it starts from and in "sn" how many steps it adds: 1 and 2
// make 3. The next one starts from 1 again, so the server must still hold that state too; 1 and 3
// make 4, which the update after the restart builds on.
TEST_F(Server, KeepsTheStateAndTheOneBefore) {
  const auto update = [&](const char* change) { return server->answer(ana, "stu", parseJson(change)); };
  const auto level = [&] { return server->answer(ana, "srcv", Value::object())["u"]["level"].integer(); };
  update(R"({"v": 1, "sn": 0, "s": {"u": {"level": 1}}})");
  update(R"({"v": 1, "sn": 2, "sd": [["u.level", 2]]})");
  EXPECT_EQ(level(), 2);
  // Its answer got lost.
  update(R"({"v": 1, "sn": 3, "sd": [["u.level", 3]]})");
  EXPECT_EQ(level(), 3);
  restart();
  EXPECT_FALSE(update(R"({"v": 4, "sn": 1, "sd": [["u.level", 4]]})").has("cmd"));
  EXPECT_EQ(level(), 4);
  // The server has no version 9. Version 5 is the current one, 4 and 1, but the path "u.x[" is
  // malformed. Either way it asks for the whole state.
  for (const char* wrong : {R"({"v": 9, "sn": 1, "sd": []})", R"({"v": 5, "sn": 1, "sd": [["u.x[", 1]]})"})
    EXPECT_EQ(update(wrong)["cmd"], "get") << "it never heard of that one";
}

TEST_F(Server, BringsGiftsAndMailUntilTheyAreSafe) {
  write("gifts.json", (R"([{"id": "all", "subType": "coins", "quantity": 50, "subject": "Hello!"},
                           {"id": "wrong", "subType": "coin", "quantity": 50},
                           {"id": "ben", "to": [")" +
                       ben + R"("], "subType": "life", "quantity": 1}])")
                          .c_str());
  const auto ids = [&](const std::string& who) {
    std::string all;
    const Value found = operate(who, "_rm", R"({"offset": 0, "max": 9})");
    for (const Value& each : found["messages"].items())
      all += (each["type"] == "adminGift" ? each["id"] : each["subject"]).text() + ' ';
    return all;
  };
  {
    const rt::Complaints complaints;
    EXPECT_EQ(ids(ana), "all ") << "without what no game would take";
  }
  EXPECT_EQ(ids(ben), "all ben ");
  operate(ana, "id.name", R"({"n": "Ana"})");
  const std::string letter = R"({"from": "v7", "target": [")" + ben +
                             R"(", "v8", "../x"], "type": "request_life", "subject": "Help!"})";
  operate(ana, "_sm", letter.c_str());
  EXPECT_EQ(operate(ana, "_sm", R"({"target": [], "type": "adminGift"})")["error"], 1)
      << "only the game gives";
  const std::string deep = R"({"type": "life", "target": [")" + ben + R"("], "params": {"a": )" +
                           std::string(500, '[') + std::string(500, ']') + "}}";
  operate(ana, "_sm", deep.c_str());
  restart();
  EXPECT_EQ(ids(ben), "all ben Help! ") << "without what nobody could read";
  // Offset 2 skips both gifts and leaves the letter. "clear" takes away just what was returned, so
  // the gift "ben" is still there at the end, while _dm removes "all" for Ben and not for Ana.
  const Value received = operate(ben, "_rm", R"({"offset": 2, "max": 9, "clear": true})")["messages"][0];
  EXPECT_EQ(received["fromId"], ana) << "whatever the letter says";
  EXPECT_EQ(operate(ben, "id.display", (R"({"ids": [")" + ana + R"("]})").c_str())["d"][ana]["n"], "Ana");
  operate(ben, "_dm", R"({"ids": ["all"]})");
  restart();
  EXPECT_EQ(ids(ben), "ben ");
  EXPECT_EQ(ids(ana), "all ");
}

TEST_F(Server, RepeatsNewsUntilTheyAreHeard) {
  // News are numbered from 1 in the order they are told, and "a" names the last one heard: 1 drops
  // "x", 2 drops "y" as well.
  server->tell(server->player(ana), "x", Value::object({{"k", 1}}));
  server->tell(server->player(ana), "y", {});
  EXPECT_EQ(hear(ana, "e")["q"].size(), 2);
  EXPECT_EQ(hear(ana, "e", R"({"a": 1})")["q"][0]["t"], "y");
  restart();
  EXPECT_EQ(hear(ana, "e")["q"].size(), 1);
  EXPECT_FALSE(hear(ana, "e", R"({"a": 2})"));

  // "s" is the number of the first entry sent, and the answer gives the next one expected. Entries
  // 0 and 1 make 2; the second batch starts at 1, so its "two" is known already and "three" makes
  // 3.
  EXPECT_EQ(hear(ana, "l",
                 R"({"s": 0, "e": [{"l": 1, "n": "a", "f": "one"}, {"l": 1, "n": "a", "f": "two"}]})")["s"],
            2);
  EXPECT_EQ(hear(ana, "l",
                 R"({"s": 1, "e": [{"l": 1, "n": "a", "f": "two"}, {"l": 1, "n": "a", "f": "three"}]})")["s"],
            3);
  hear(ana, "h", R"({"arbitrary": {"deviceToken": "secret", "level": "7"}})");
  server->finish();
  const std::string log = world.read("players/" + ana + ".log").value_or("");
  EXPECT_LT(log.find("one"), log.find("two"));
  EXPECT_EQ(log.find("two"), log.rfind("two"));
  EXPECT_NE(log.find("three"), std::string::npos);
  // A missing file reads as "secret" and fails too, so the check cannot pass merely because
  // nothing was written.
  EXPECT_EQ(world.read("players/" + ana + ".json").value_or("secret").find("secret"), std::string::npos);
}

TEST_F(Server, LetsOnlyMembersTalkInAClan) {
  const auto chat = [&](const char* page, const Value& body) { return server->page(page, body); };
  EXPECT_EQ(operate(ana, "clan.create", R"({"data": {}})")["error"], 14) << "it needs a name";
  const std::string clan = operate(ana, "clan.create", R"({"data": {"name": "A"}})")["id"].text();
  // The comma is always written, so more must hold at least one field, without the braces around
  // it.
  const auto act = [&](const std::string& who, const char* name, const std::string& more) {
    return operate(who, name, (R"({"id": ")" + clan + "\", " + more + '}').c_str());
  };
  const std::string them = operate(ben, "clan.user", "{}")["userId"].text();
  const Value asked = Value::object({{"client", ben}, {"d", clan}, {"l", -1}});
  EXPECT_EQ(chat("/chat/connect", asked)["c"], 10);
  act(ben, "clan.join", R"("data": {})");
  const Value session = chat("/chat/connect", asked)["_h"]["X-GS-SessionId"];
  // Two wishes in one moment, the first of them twice, and what is no message.
  Value said =
      parseJson(R"({"m": [{"ts": 1, "t": 2, "b": "", "r": "g1"}, {"ts": 1, "t": 2, "b": "", "r": "g2"},
                                   {"ts": 1, "t": 2, "b": "", "r": "g1"}, "x"], "c": 9})");
  said.set("session", session);
  EXPECT_EQ(chat("/chat/send", said)["c"], 7);
  const Value heard = chat("/chat/get", said)["m"];
  // "g1" and "g2" differ in "r" alone and both count, the second "g1" is the same message again,
  // and "x" is no object. The messages name no sender; the server finds Ben by the session.
  EXPECT_EQ(heard.size(), 2);
  EXPECT_EQ(heard[1]["s"], them);
  // Somebody else has changed the same thing meanwhile.
  EXPECT_TRUE(act(ben, "clan.updateData", R"("delta": [["sheep.x[", 1]])").isText());
  EXPECT_TRUE(act(ben, "clan.updatePlayer", "\"data\": \"" + std::string(5000, 'x') + '"').isText());
  // The session was opened while Ben was a member and is used again unchanged, so having one must
  // not be enough once he is out.
  act(ana, "clan.kick", "\"player\": \"" + them + '"');
  for (const char* page : {"/chat/send", "/chat/get", "/chat/poll"})
    EXPECT_EQ(chat(page, said)["c"], 9) << page;
}

TEST_F(Server, ListsFiguresInOrderAndOnce) {
  // The user's name looks like a path and has to become a single folder name, with its slash
  // written as %2F.
  const auto send = [&](std::initializer_list<std::pair<const char*, const char*>> fields) {
    Value body = Value::object({{"user_cd", "../me"}});
    for (const auto& [name, text] : fields) body.set(name, text);
    server->page("/process_queue.php", body);
    server->finish();
  };
  const char* start = R"(json_val={"sessionType":"start","event_unix_tm":100})";
  const char* offline = R"(json_val={"sessionType":"start","event_unix_tm":100,"offline":1})";
  const char* win = R"(event_cd=WIN&json_val={"event_unix_tm":150.5,"x":"a&b=c"})";
  const char* end = R"(json_val={"sessionType":"end","event_unix_tm":150})";
  // The end arrives before the start. The same win comes as number 1 and later as number 2, and
  // number 1 returns with another event, so sameness must go by content and not by number.
  send({{"sessions[100]", end}, {"events[100][1]", win}});
  send({{"sessions[100]", start},
        {"events[100][2]", win},
        {"events[100][1]", R"(event_cd=OLD&json_val={"event_unix_tm":110})"}});
  send({{"sessions[100]", offline}, {"sessions[../x]", start}});
  ASSERT_EQ(world.list("figures/..%2Fme"), std::vector<std::string>{"100.jsonl"});
  std::istringstream lines(world.read("figures/..%2Fme/100.jsonl").value_or(""));
  std::string events;
  for (std::string line; std::getline(lines, line);) events += parseJson(line)["event"].text() + ' ';
  // The times 100, 110 and 150.5 give the order, but the end stands last although its own time is
  // 150. The offline start adds no second SESSION_START.
  EXPECT_EQ(events, "SESSION_START OLD WIN SESSION_END ");
}

TEST_F(Server, RemembersHowFarAPromotionHasCome) {
  write("promotions.json",
        R"({"events": {"sale": {"runTime": 1000, "popup": {"assets": [{"url": "a.png"}]}}}})");
  const auto ask = [&](const char* page, const char* body) {
    Value asked = parseJson(body);
    asked.set("client", ana);
    asked.set("server", "http://me");
    return server->page(page, asked);
  };
  const Value offer = ask("/crm/check", "{}")["events"]["sale"];
  EXPECT_EQ(offer["popup"]["assets"][0]["url"], "http://me/promotions/a.png");
  EXPECT_EQ(offer["runTime"], 1000);
  for (const char* seen : {R"({"id": "sale", "ts": 5000})", R"({"id": "sale", "ts": 9000})"})
    ask("/crm/seen", seen);
  ask("/crm/completed", R"({"id": "sale"})");
  restart();
  const Value later = ask("/crm/check", "{}");
  // Seen at 5000 and at 9000 counts 2, and the cooldown keeps the later time. The sale itself runs
  // from the first sight, so it ends at 5000 + 1000 = 6000.
  EXPECT_EQ(later["user"],
            parseJson(R"({"total": {"sale": 2}, "cooldowns": {"sale": 9000}, "completes": {"sale": 1}})"));
  EXPECT_EQ(later["events"]["sale"]["ts"], 6000) << "its time goes on";
  EXPECT_FALSE(later["events"]["sale"].has("runTime"));
}

TEST_F(Server, ProvesAnAddressByItsCode) {
  const auto reason = [&](const char* name, const char* params) {
    return operate(ana, name, params)["error"].integer();
  };
  EXPECT_EQ(reason("id.sendAuthCode", R"({"e": "ana"})"), 9);
  const std::string id = operate(ana, "id.sendAuthCode", R"({"e": "ana@x.org"})")["id"].text();
  EXPECT_EQ(reason("id.login", R"({"e": "ana@x.org"})"), 3);
  server->finish();
  // The code is the six characters that follow "is " in the letter, a file named after the id that
  // sendAuthCode returned.
  const std::string letter = world.read("letters/" + id + ".txt").value_or("");
  const std::string code = letter.substr(letter.find("is ") + 3, 6);
  EXPECT_EQ(reason("id.authorize", R"({"e": "ana@x.org", "c": "1"})"), 7);
  // Neither the wrong try before nor the restart may spoil the code.
  restart();
  const Value proved =
      operate(ana, "id.authorize", (R"({"e": "ana@x.org", "a": true, "c": ")" + code + "\"}").c_str());
  EXPECT_TRUE(proved["aa"].has(id)) << rt::writeJson(proved);
  EXPECT_EQ(operate(ana, "id.login", R"({"e": "ana@x.org"})")["a"], id);
}

}  // namespace
}  // namespace gs
