// Real clients with folders of their own meet in the server, over HTTP.

#include <gtest/gtest.h>

#include <chrono>
#include <thread>

#include "gs/Library.h"
#include "gs/id/DisplayManager.h"
#include "gs/inbox/Inbox.h"
#include "runtime/system/Http.h"
#include "server/door/HttpDoor.h"
#include "support/Complaints.h"

namespace gs {
namespace {

using rt::Value;

// One run of a player's game.
struct Player : Machine {
  // The constructor comes back once the server has given this game an id, so tests may call id()
  // right away. The folder holds what the game keeps, so a second Player in the same folder is the
  // same player again.
  Player(const std::string& folder, const std::string& url) : Machine(folder) {
    start(R"({"di": {}})", url);
    await([] { return !id().empty(); });
  }
  // In a browser, as one of the friends.
  Player(const std::string& url, int friendId) {
    const std::string account = "fb" + std::to_string(friendId);
    // For friend 11 this makes {"di": {}, "platform": "web", "socialId": "fb11"}, and the same
    // "fb11" goes along as the user of the http entry.
    start(rt::join(R"({"di": {}, "platform": "web", "socialId": ")", account, "\"}").c_str(), url, account);
    // A refused login would keep isStarted false for good, so the wait also ends when GS has given
    // up. Whoever makes such a Player has to look at isStarted afterwards.
    await([this] { return isStarted || !GS::isInitialized(); });
  }
  void start(const char* more, const std::string& url, const std::string& user = {}) {
    Value descriptor = Library::descriptor(more);
    // The url of the door is a bare base, so the game's path is added here. The user stays empty
    // for players with a folder.
    descriptor.set("http", Value::object({{"url", url + "/gs/velloran/"}, {"user", user}}));
    GS::init(descriptor, [this](bool success) { isStarted = success; });
  }
  // Runs the game by hand: up to 5000 rounds, each sleeping a millisecond before pass() lets
  // answers in. Callbacks that tests wait for arrive in here, so variables they capture must
  // outlive the call.
  void await(const std::function<bool()>& isDone) {
    for (int i = 0; i < 5000 && !isDone(); ++i) {
      std::this_thread::sleep_for(std::chrono::milliseconds(1));
      pass();
    }
    // Asks once more, so isDone must bear repeated calls. After a timeout the test is marked as
    // failed but goes on.
    EXPECT_TRUE(isDone());
  }
  template <class T>
  static T& get() {
    // The api is reached without naming a player, so it belongs to whichever game is running. The
    // tests here therefore end one Player before they start the next.
    return *GS::api().service<T>();
  }
  static std::string id() { return get<Backend>().clientId(); }

  bool isStarted = false;
};

// The order of the members matters: the server is made from the clock and the folder, and the door
// from the server. They go in reverse, so the door is gone before the server it refers to.
struct World {
  rt::TestFolder folder;
  rt::Clock clock;
  rt::Ref<GameServer> server;
  server::HttpDoor door{*server};
  explicit World(int port = 0, uint64_t seed = 1) : server(rt::make<GameServer>(clock, seed, folder.path())) {
    door.open(port);
  }
};

TEST(Server, OneWritesAndTheOtherReads) {
  const World world;
  const rt::TestFolder anas, bens;
  // Ben's game ends with this statement. It runs first because Ana needs his id as the address,
  // and his folder keeps the game for later.
  const std::string ben = Player(bens.path(), world.door.url()).id();
  std::string ana;
  {
    Player player(anas.path(), world.door.url());
    ana = player.id();
    // Reaches 2 only if both answers come: the new name adds 1, and the message adds 1 if it was
    // sent. A failed send leaves it at 1 and the wait runs out.
    int done = 0;
    player.get<DisplayManager>().changeDisplayName(
        "Ana Lee", [&](const Value&) { ++done; }, [](const APIError&) {});
    player.get<Inbox>().send(ben, "request_life", "Help!", {}, [&](bool success) { done += success; });
    player.await([&] { return done == 2; });
  }
  EXPECT_NE(ana, ben);
  Player player(bens.path(), world.door.url());
  EXPECT_EQ(player.id(), ben) << "it's the same game as before";
  Value message, name;
  player.get<Inbox>().list([&](const Value& messages) { message = messages[0]; });
  // The message is absent until the callback has filled it in, which is how the wait knows that
  // the list has come.
  player.await([&] { return !message.isAbsent(); });
  EXPECT_EQ(message["subject"], "Help!");
  EXPECT_EQ(message["fromId"], ana);
  player.get<DisplayManager>().getDisplayInfo(
      {ana}, [&](const Value& found) { name = found["info"][ana]["n"]; }, [](const APIError&) {});
  player.await([&] { return !name.isAbsent(); });
  EXPECT_EQ(name, "Ana Lee");
}

TEST(Server, FriendsSendEachOtherALifeAndOneComesBack) {
  const World world;
  world.server->write("friends.json", R"({"friends": [{"id": "11"}, {"id": "22"}]})");
  const rt::TestFolder anas, bens;
  // Logs in as the one, takes what lies in the mail, and sends the other a life.
  const auto play = [&](const std::string& folder, const char* me, const char* other) {
    Player player(folder, world.door.url());
    // Counts 1 after the login and 2 after the gift, so each wait also proves that its step
    // succeeded.
    int done = 0;
    Value letters;
    GS::api().socialConnect("facebook", me, [&](bool success) { done += success; });
    player.await([&] { return done == 1; });
    EXPECT_EQ(player.get<StateManager>().socialId(), std::string("fb") + me);
    player.get<Inbox>().list([&](const Value& found) { letters = found; }, true);
    player.await([&] { return !letters.isAbsent(); });
    player.get<Inbox>().send(other, "life", "Here!", {}, [&](bool success) { done += success; });
    player.await([&] { return done == 2; });
    // The sender is given only for exactly one letter; an empty mailbox and one with several both
    // give "".
    return letters.size() == 1 ? letters[0]["fromId"].text() : std::string();
  };
  // Ana finds nothing and sends a life, Ben finds hers from 11 and sends one back, and Ana then
  // finds his from 22. If her own gift or an old letter lay there too, the last line would give
  // "".
  EXPECT_EQ(play(anas.path(), "11", "22"), "");
  EXPECT_EQ(play(bens.path(), "22", "11"), "11");
  EXPECT_EQ(play(anas.path(), "11", "22"), "22");
}

// Each time in an empty folder.
TEST(Server, KeepsTheGameOfWhoPlaysInABrowser) {
  const World world;
  // Lists 11 and 22 as the known friends; the 33 at the end is left out on purpose.
  world.server->write("friends.json", R"({"friends": [{"id": "11"}, {"id": "22"}]})");
  struct Purse : rt::Object, Persistable {
    std::string_view persistableName() const override { return "test.Purse"; }
    uint32_t persistableVersion() const override { return 1; }
    void recover(std::string_view, uint32_t, const Value& blob) override { coins = blob.integer(); }
    Value persist(std::string_view) override { return coins; }
    int coins = 0;
  };
  const auto play = [&](int friendId, int won) {
    Player player(world.door.url(), friendId);
    if (!player.isStarted) return -1;
    const auto purse = rt::make<Purse>();
    // Coins are added right after this without a wait, so the saved amount must have been
    // recovered by the time the call returns. A later recover would overwrite what was won.
    const auto handle = GS::api().persistence().registerSource(*purse);
    bool isSaved = false;
    purse->coins += won;
    handle->persist([&](bool written) { isSaved = written; });
    player.await([&] { return isSaved; });
    return purse->coins;
  };
  // Friend 11 goes from 0 to 5, then 5 + 4 = 9 and 9 + 1 = 10, while 22 has 3 of its own in
  // between. The browser players bring no folder, so the sums can only come from the server.
  EXPECT_EQ(play(11, 5), 5);
  EXPECT_EQ(play(22, 3), 3);
  EXPECT_EQ(play(11, 4), 9);
  EXPECT_EQ(play(11, 1), 10);
  rt::Complaints complaints;
  EXPECT_EQ(play(33, 1), -1) << "nobody knows whose game that is";
}

TEST(Server, TwoGamesCompeteInOneGroup) {
  World world;
  // Held before the first player comes, so both ask at the same moment and meet in the same race.
  world.clock.hold(1768179600000);  // a Monday on which a race begins
  const rt::TestFolder anas, bens;
  // Sends one operation and waits for its "r". What comes back is the group's users, keyed by
  // client id.
  const auto ask = [](Player& player, const char* name, const char* params) {
    Value answer;
    GS::api().asyncOp(name, rt::parseJson(params), [&](const Value& result) { answer = result["r"]; });
    player.await([&] { return !answer.isAbsent(); });
    return answer["group"]["users"];
  };
  std::string ana;
  {
    Player player(anas.path(), world.door.url());
    ana = player.id();
    ask(player, "pvp.getGroup", R"({"eventId": "race_365"})");
    ask(player, "pvp.updateScore", R"({"eventId": "race_365", "clientScore": 4})");
  }
  Player player(bens.path(), world.door.url());
  ask(player, "pvp.getGroup", R"({"eventId": "race_365"})");
  // Ana's game has ended by now, so her 4 next to Ben's 5 must come from what the server remembers
  // of the group.
  const Value seen = ask(player, "pvp.updateScore", R"({"eventId": "race_365", "clientScore": 5})");
  EXPECT_EQ(seen[ana]["currentVal"], 4);
  EXPECT_EQ(seen[player.id()]["currentVal"], 5);
}

TEST(Server, WhoIsUnknownLogsInAgain) {
  const rt::TestFolder folder;
  auto world = std::make_unique<World>();
  Player player(folder.path(), world->door.url());
  const std::string id = player.id();
  const int port = world->door.port();
  // Has to be tried while the first world still holds the port.
  EXPECT_THROW(World second(port), std::runtime_error) << "there is somebody already";
  // The old world must go first. Assigning the new one directly would build it while the old one
  // still holds the port, and it would throw as above.
  world = nullptr;
  // The same port keeps the player's url valid, but the new world has an empty folder and doesn't
  // know the player's id.
  world = std::make_unique<World>(port, 2);
  Value messages;
  player.get<Inbox>().list([&](const Value& found) { messages = found; });
  player.await([&] { return !messages.isAbsent(); });
  EXPECT_TRUE(messages.isList());
  EXPECT_NE(player.id(), id);
  EXPECT_TRUE(world->server->knows(player.id()));
}

// Once a connection has been open for a while, an answer may wait until its first half is confirmed.
TEST(Server, AnswersAtOnce) {
  const World world;
  Machine machine;
  int late = 0;
  // One machine sends all forty requests in turn, so that a connection can grow old between them.
  for (int i = 0; i < 40; ++i) {
    bool isAnswered = false;
    const auto start = std::chrono::steady_clock::now();
    machine.system.http.send({.url = world.door.url() + "/get_server.php"}, *world.server,
                             [&](const rt::HttpAnswer&) { isAnswered = true; });
    for (int tries = 0; tries < 500 && !isAnswered; ++tries) {
      machine.system.http.wait(0.01);
      machine.pass();
    }
    late += std::chrono::steady_clock::now() - start > std::chrono::milliseconds(30);
  }
  // Leaves room for a busy computer. If every other answer had to wait, 20 of the 40 would be
  // late.
  EXPECT_LT(late, 15);
}

TEST(Server, OnlyTakesWhatItUnderstands) {
  const World world;
  Machine machine;
  const std::string known = world.server->login("");
  // gifts.json does exist, one folder above the promotions. The 404 for %2E%2E below thus means
  // that the way up is refused, not that the file is missing.
  for (const char* file : {"gifts.json", "promotions/a.png"}) world.server->write(file, "[]");
  // A nop passes without an id and with the one from the login, but an id that the server doesn't
  // know gets 403. The last body is 17 << 20 = 17825792 spaces, which is too much.
  const struct {
    const char* path;
    rt::HttpRequest request;
    int status;
  } cases[] = {
      {"/crossdomain.xml", {}, 200},
      {"/nothing", {}, 404},
      {"/promotions/a.png", {}, 200},
      {"/promotions/%2E%2E/gifts.json", {}, 404},
      {"/get_server.php?user_cd=a%26b", {}, 200},
      {"/gs/v/nop", {.body = "{}"}, 200},
      {"/gs/v/nop", {.body = "{\"_\": "}, 400},
      {"/gs/v/what", {.body = "{}"}, 404},
      {"/gs/v/nop", {.headers = {{"X-GS-ClientId", "../../x"}}, .body = "{}"}, 403},
      {"/gs/v/nop", {.headers = {{"X-GS-ClientId", known}}, .body = "{}"}, 200},
      {"/gs/v/nop", {.body = std::string(17 << 20, ' ')}, 413},
  };
  for (const auto& each : cases) {
    rt::HttpRequest request = each.request;
    request.url = world.door.url() + each.path;
    // The body decides the method: cases without one keep the request's default, the others are
    // posted as JSON.
    if (!request.body.empty()) {
      request.method = rt::HttpRequest::Method::post;
      request.headers.push_back({"Content-Type", "application/json"});
    }
    // Stays below zero until an answer comes, so a request without one shows up as a wrong status.
    int status = -1;
    machine.system.http.send(request, *world.server,
                             [&](const rt::HttpAnswer& answer) { status = answer.status; });
    for (int i = 0; i < 5000 && status < 0; ++i) {
      machine.system.http.wait(0.01);
      machine.pass();
    }
    EXPECT_EQ(status, each.status) << each.path;
  }
}

}  // namespace
}  // namespace gs
