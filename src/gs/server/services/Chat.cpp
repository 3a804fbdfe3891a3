#include <algorithm>

#include "gs/core/DataUtils.h"
#include "gs/server/Clans.h"
#include "gs/server/People.h"
#include "gs/server/SocialAccounts.h"
#include "runtime/core/Json.h"
#include "runtime/core/Numbers.h"
#include "runtime/system/Files.h"

// Talk by topics, each a file, "chats/TOPIC.json". The topic of a clan is its id, and its members' own.
// Messages are known by their number; the file has lost those before "first".

namespace gs::server {
namespace {

constexpr size_t MOST_KEPT = 1000, MOST_TOLD = 100, MOST_SESSIONS = 1000;
constexpr size_t LONGEST_MESSAGE = 2000, LONGEST_TOPIC = 64;
constexpr int SESSION_LENGTH = 24;

// What tells a message from others. Names may have changed since.
constexpr const char* SAID[] = {"s", "ts", "t", "b", "i", "r"};

enum ChatReason { BAD_REQUEST = 7, UNKNOWN_SESSION = 9, BAD_CLAN_OR_USER = 10 };

rt::Value refuse(ChatReason reason, const char* text) {
  return rt::Value::object({{"e", text}, {"c", static_cast<int>(reason)}});
}

std::string topicFile(const std::string& topic) {
  return rt::join("chats/", rt::fileNameOf(topic), ".json");
}

// A game that is connected to its friends says only its social id, which is no secret: that does for the
// developers' friends.
rt::Value playerOf(Call& call) {
  const std::string id = call.body["client"].text();
  if (const rt::Value player = call.server.player(id)) return player;
  if (SocialAccounts(call.server).testFriend(SocialAccounts::idOf(id)).isNone()) return {};
  return People(call.server).findByAccount(id);
}

struct Chat {
  Chat(GameServer& server, std::string topic) : server(server), topic(std::move(topic)) {
    const std::string file = topicFile(this->topic);
    if (server.folder().exists(file)) record = server.folder().readJson(file);
    if (!record["messages"].isList())
      record = rt::Value::object({{"first", 0}, {"messages", rt::Value::list()}});
  }

  int first() const { return record["first"].integer(); }
  int last() const { return first() + static_cast<int>(record["messages"].size()) - 1; }
  // Whatever was sent again, since nobody had confirmed it, is there already.
  bool has(const rt::Value& message) const {
    return std::ranges::any_of(record["messages"].items(), [&](const rt::Value& each) {
      return std::ranges::all_of(SAID, [&](const char* part) { return each[part] == message[part]; });
    });
  }
  void add(const rt::Value& message) {
    rt::Value messages = record["messages"];
    messages.push(message);
    if (messages.size() <= MOST_KEPT) return;
    messages.removeAt(0);
    record.set("first", first() + 1);
  }
  void keep() const { server.write(topicFile(topic), rt::writeJson(record, 1)); }
  rt::Value tell(int from, size_t most) const {
    rt::Value told = rt::Value::list();
    for (int i = std::max(from, first()); i <= last() && told.size() < most; ++i)
      told.push(record["messages"][i - first()]);
    return told;
  }

  GameServer& server;
  const std::string topic;
  rt::Value record;
};

// What a clan talks about is its members' own.
bool mayTalk(GameServer& server, const std::string& topic, const rt::Value& player) {
  const rt::Value clan = Clans(server).find(topic);
  return clan.isNone() || clan["d"]["players"].has(People(server).idOf(player));
}

// Absent also for somebody who has left since.
rt::Value sessionOf(Call& call) {
  const rt::Value session = call.server.memory()["chats"][call.body["session"].text()];
  const rt::Value player = call.server.player(session["player"].text());
  const bool isOpen = !player.isNone() && mayTalk(call.server, session["topic"].text(), player);
  return isOpen ? session : rt::Value();
}

// What is new to that session; whoever isn't told anything asks again.
rt::Value news(const Chat& chat, rt::Value session) {
  const int from = session["last"].integer() + 1;
  const rt::Value messages =
      chat.tell(std::max(from, chat.last() - static_cast<int>(MOST_TOLD) + 1), MOST_TOLD);
  session.set("last", chat.last());
  return rt::Value::object({{"m", messages}, {"l", chat.last()}, {"r", "c"}});
}

}  // namespace

rt::Value openChat(Call& call) {
  const std::string topic = call.body["d"].text();
  const rt::Value player = playerOf(call);
  if (player.isNone()) return refuse(BAD_CLAN_OR_USER, "Nobody is known by that id");
  if (topic.empty() || topic.size() > LONGEST_TOPIC || !mayTalk(call.server, topic, player))
    return refuse(BAD_CLAN_OR_USER, "Only members talk there");
  rt::Value sessions = DataUtils::objectOr(call.server.memory()["chats"]);
  if (sessions.size() >= MOST_SESSIONS) sessions.remove(sessions.members()[0].first);
  std::string id;
  for (int i = 0; i < SESSION_LENGTH; ++i) id += static_cast<char>('a' + call.server.random().below(26));
  const rt::Value session =
      rt::Value::object({{"player", player["id"]}, {"topic", topic}, {"last", call.body["l"].integer(-1)}});
  sessions.set(id, session);
  call.server.memory().set("chats", sessions);
  rt::Value answer = news(Chat(call.server, topic), session);
  answer.set("_h", rt::Value::object({{"X-GS-SessionId", id}}));
  return answer;
}

rt::Value closeChat(Call& call) {
  rt::Value sessions = call.server.memory()["chats"];
  if (sessions.isObject()) sessions.remove(call.body["session"].text());
  return rt::Value::object();
}

// Whoever has the session is the sender, under the id and name by which others know them.
rt::Value hearChat(Call& call) {
  const rt::Value session = sessionOf(call), player = call.server.player(session["player"].text());
  if (session.isNone()) return refuse(UNKNOWN_SESSION, "There is no such session");
  const People people(call.server);
  Chat chat(call.server, session["topic"].text());
  bool isWrong = false;
  for (const rt::Value& each : call.body["m"].items()) {
    // The others needn't wait for it.
    if (!each.isObject() || rt::writeJson(each).size() > LONGEST_MESSAGE) {
      isWrong = true;
      continue;
    }
    rt::Value message = each.clone();
    message.set("s", people.idOf(player));
    message.set("n", people.nameOf(player));
    if (chat.has(message)) continue;
    chat.add(message);
    call.server.say(people.nameOf(player), ": ", message["b"]);
  }
  chat.keep();
  return isWrong ? refuse(BAD_REQUEST, "That is too long") : rt::Value::object();
}

rt::Value readChat(Call& call) {
  const rt::Value session = sessionOf(call);
  if (session.isNone()) return refuse(UNKNOWN_SESSION, "There is no such session");
  const Chat chat(call.server, session["topic"].text());
  const size_t count =
      static_cast<size_t>(std::clamp(call.body["c"].integer(), 0, static_cast<int>(MOST_TOLD)));
  return rt::Value::object({{"m", chat.tell(call.body["i"].integer(), count)}, {"l", chat.last()}});
}

rt::Value followChat(Call& call) {
  const rt::Value session = sessionOf(call);
  if (session.isNone()) return refuse(UNKNOWN_SESSION, "There is no such session");
  const Chat chat(call.server, session["topic"].text());
  if (chat.last() > session["last"].integer()) return news(chat, session);
  return rt::Value::object({{"r", "c"}});
}

}  // namespace gs::server
