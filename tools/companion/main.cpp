// Finds a running game, reads its settings and lays changes over them.

#include <chrono>
#include <cstdio>
#include <memory>
#include <string>
#include <thread>
#include <vector>

#include "gs/companion/CompanionUtils.h"
#include "runtime/core/Json.h"
#include "runtime/system/Sockets.h"

namespace {

using Command = gs::CompanionCommand;
using rt::Value;

constexpr const char* USAGE = R"(usage: companion [--game ADDRESS --me ADDRESS] COMMAND

Talks to a game that developers have built and started with --companion, on this machine or another one.

  find                  what the game says of itself
  read [PATH…]          the settings that the server has for the game, or some of them: deltaConfigs.gameConfig
  update JSON [keep]    lays changes over them: {"deltaConfigs": {"gameConfig": [["data.maxLives", 9]]}};
                        with "keep" they stay when the game has ended
  reset                 takes them off again
  stats [off | left top]  shows how well the game runs, or hides it
  metrics               what the game has measured
  ping                  whether it still answers
)";

// How long one wait may last, and the pause between two looks.
constexpr std::chrono::milliseconds PATIENCE(5000), LOOK(10);

// What `call` gives as soon as that is something.
template <class Call>
auto await(const char* what, const Call& call) {
  // The time is checked after a look, so there is at least one. What `call` throws ends the wait
  // at once.
  const auto end = std::chrono::steady_clock::now() + PATIENCE;
  while (true) {
    if (auto found = call()) return found;
    if (std::chrono::steady_clock::now() > end) throw std::runtime_error(what);
    std::this_thread::sleep_for(LOOK);
  }
}

Value keyPathsFor(const std::vector<std::string>& paths) {
  Value all = Value::object();
  for (const std::string& path : paths) {
    // Walks down from the root while `all` keeps the root itself; this counts on copies of a Value
    // sharing their object. The path deltaConfigs.gameConfig becomes {"deltaConfigs":
    // {"gameConfig": 1}}.
    Value place = all;
    size_t start = 0;
    for (size_t dot; (dot = path.find('.', start)) != path.npos; start = dot + 1) {
      const std::string name = path.substr(start, dot - start);
      // Paths with a common beginning share a branch: a.b and a.c give {"a": {"b": 1, "c": 1}}.
      // After a plain "a", a longer a.b replaces the 1 with an object.
      if (!place[name].isObject()) place.set(name, Value::object());
      place = Value(place[name]);
    }
    place.set(path.substr(start), 1);
  }
  return all;
}

Value messageFor(const std::vector<std::string>& words) {
  // Needs at least one word. An unknown command, or an update without its JSON, falls through to
  // the empty value at the end, which main answers with the usage text.
  const std::string& command = words[0];
  const std::vector<std::string> rest(words.begin() + 1, words.end());
  if (command == "read") {
    Value message = Value::object({{"id", Command::READ_CONFIGURATION}});
    if (!rest.empty()) message.set("keyPaths", keyPathsFor(rest));
    return message;
  }
  if (command == "update" && !rest.empty()) {
    rt::ParseError error;
    const Value overlay = rt::parseJson(rest[0], &error);
    if (!overlay.isObject()) throw std::runtime_error(error.at("the change"));
    // Without "keep" modifyConfig is false.
    return Value::object({{"id", Command::UPDATE_CONFIGURATION},
                          {"overlay", overlay},
                          {"modifyConfig", rest.size() > 1 && rest[1] == "keep"}});
  }
  if (command == "stats") {
    // Both places have to be given to count: "stats right bottom" is placed there, while "stats"
    // alone shows them at the left top.
    const bool isPlaced = rest.size() == 2;
    return Value::object({{"id", Command::SHOW_STATS},
                          {"value", rest.empty() || rest[0] != "off"},
                          {"horizontalAlign", isPlaced ? rest[0] : "left"},
                          {"verticalAlign", isPlaced ? rest[1] : "top"}});
  }
  if (command == "reset") return Value::object({{"id", Command::RESET_CONFIGURATION}});
  if (command == "metrics") return Value::object({{"id", Command::READ_METRICS}});
  if (command == "ping") return Value::object({{"id", Command::PING}});
  return {};
}

void talk(const std::string& game, const std::string& me, const std::vector<std::string>& words) {
  const int port = gs::CompanionUtils::PORT;
  // Game and companion use the same port number, which is why they need different addresses on one
  // machine. First the game is found by datagrams; then it connects back over a stream, and the
  // command goes through that.
  rt::DatagramSocket call(port, me);
  call.send(gs::SocketDataReader::frame(gs::CompanionUtils::signedMessage(Command::COMPANION_MSG_ANNOUNCE)),
            game, port);
  const auto answer =
      await("no game answers; has it been started with --companion?", [&] { return call.receive(); });
  const std::string manifest = gs::SocketDataReader::unframe(answer->bytes);
  // The answer to the announcement holds all that "find" shows, so no connection is made for it.
  if (words[0] == "find") {
    std::printf("%s\n", rt::writeJson(rt::parseJson(manifest), 2).c_str());
    return;
  }
  const Value message = messageFor(words);
  // Listens before the invitation goes out, since the game may connect as soon as it has read it.
  // The invitation carries the port that this socket got.
  rt::ListeningSocket door(me);
  Value invitation = gs::CompanionUtils::signedMessage(Command::CONNECT);
  invitation.set("ip", me);
  invitation.set("port", door.port());
  call.send(gs::SocketDataReader::frame(invitation), game, port);
  const std::unique_ptr<rt::StreamSocket> line =
      await("the game doesn't connect", [&] { return door.accept(); });
  // What has no answer of its own is done when the game answers the next question.
  line->send(gs::SocketDataReader::frame(message));
  const bool isSilent =
      message["id"] == Command::UPDATE_CONFIGURATION || message["id"] == Command::SHOW_STATS;
  if (isSilent) line->send(gs::SocketDataReader::frame(Value::object({{"id", Command::PING}})));
  gs::SocketDataReader reader;
  // A message may arrive in pieces, so the reader outlives the single looks and keeps what it has
  // so far. The text is copied into `said` before the pointer that await returns is gone.
  const std::string said = await("the game doesn't answer", [&]() -> std::unique_ptr<std::string> {
                             std::unique_ptr<std::string> text;
                             reader.read(line->receive(), [&](const std::string& each) {
                               text = std::make_unique<std::string>(each);
                             });
                             // Looked at after reading, so an answer that arrives together with
                             // the hang-up still counts.
                             if (!text && line->isClosed()) throw std::runtime_error("the game has hung up");
                             return text;
                           })->c_str();
  const Value told = rt::parseJson(said);
  // Settings and metrics are shown without their envelope; for other answers, such as that to a
  // ping, the id is shown.
  const Value& shown = told.has("config")    ? told["config"]
                       : told.has("metrics") ? told["metrics"]
                                             : told["id"];
  std::printf("%s\n", isSilent ? "done" : rt::writeJson(shown, 2).c_str());
}

}  // namespace

int main(int count, char** arguments) {
  std::vector<std::string> words(arguments + 1, arguments + count);
  // On one machine each side has an address of its own.
  std::string game = "127.0.0.1", me = "127.0.0.2";
  // Options stand before the command, in either order. More than two words are needed, so that a
  // command is left once the option and its address are taken away.
  while (words.size() > 2 && (words[0] == "--game" || words[0] == "--me")) {
    (words[0] == "--me" ? me : game) = words[1];
    words.erase(words.begin(), words.begin() + 2);
  }
  try {
    // The message is built here once just to check the words, so a wrong command or broken JSON is
    // reported before anything is sent. "find" has no message and is let through by name. Wrong
    // usage ends with 2, a failure with 1.
    if (words.empty() || (words[0] != "find" && !messageFor(words))) {
      std::fputs(USAGE, stderr);
      return 2;
    }
    talk(game, me, words);
  } catch (const std::exception& error) {
    std::fprintf(stderr, "companion: %s\n", error.what());
    return 1;
  }
}
