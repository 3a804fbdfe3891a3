#include "gs/core/DataUtils.h"
#include "gs/core/Logger.h"
#include "gs/server/Services.h"
#include "runtime/core/Json.h"
#include "runtime/core/Log.h"
#include "runtime/system/Compression.h"

namespace gs::server {
namespace {

// Of a player's log, in bytes.
constexpr size_t LARGEST_LOG = 256 << 10;
// Not to be written down, only that there is one.
constexpr std::string_view TOKEN = "Token";

// The same document has the same version everywhere, whoever asks which server.
int versionOf(const rt::Value& config) {
  return 1 + std::stoi(rt::md5(rt::writeJson(config)).substr(0, 7), nullptr, 16);
}

}  // namespace

// The whole document at first, then what has changed.
rt::Value followConfig(Call& call) {
  const rt::Value& asked = call.body;
  // A game that has had settings hears of it when there are none any more.
  const bool isGone = call.server.world("config").isNone() && call.player["config"];
  const rt::Value config = isGone ? rt::Value::object() : call.server.world("config");
  if (!config.isObject() || asked["cmd"] == "ign") return {};
  // Confirmed; the answer is that both sides agree.
  if (asked["a"]) {
    call.player.set("config", asked["a"]);
    call.server.keep(call.player);
  }
  const int version = versionOf(config);
  const int known = asked["cmd"] ? 0 : call.player["config"].integer();
  if (known == version) return asked["a"] ? rt::Value::object({{"a", version}}) : rt::Value();
  rt::Value answer = rt::Value::object({{"v", version}});
  // After a restart it isn't known what the game has.
  rt::Value documents = call.server.memory()["configs"];
  documents.set(std::to_string(version), config);
  call.server.memory().set("configs", documents);
  if (const rt::Value& old = documents[std::to_string(known)]) {
    answer.set("b", known);
    answer.set("d", DataUtils::getDelta(old, config));
  } else {
    answer.set("c", config);
  }
  return answer;
}

rt::Value deliverEvents(Call& call) {
  const int heard = call.body["a"].integer();
  rt::Value events = call.player["events"];
  const size_t waiting = events.size();
  while (events.size() > 0 && events[0]["s"].integer() <= heard) events.removeAt(0);
  if (events.size() < waiting) call.server.keep(call.player);
  return events.size() > 0 ? rt::Value::object({{"q", events}}) : rt::Value();
}

rt::Value hearOfClient(Call& call) {
  if (!call.body.isObject()) return {};
  if (call.server.isForOnePlayer()) return true;
  hearToken(call, call.body);
  rt::Value client = call.body.clone();
  rt::Value identifiers = client["arbitrary"];
  for (const auto& [name, value] : rt::Value(identifiers.clone()).members())
    if (name.ends_with(TOKEN)) identifiers.set(name, "***");
  if (call.player["client"] != client) {
    call.player.set("client", client);
    call.server.keep(call.player);
  }
  return true;
}

rt::Value tellOfPlayer(Call& call) {
  if (call.body.isNone()) return {};
  if (call.body["a"]) return false;
  const rt::Value& player = call.player;
  // On this machine nobody has to hide the id that opens their account.
  return rt::Value::object({{"v", 1},
                            {"d", rt::Value::object({{"clientId", player["id"]},
                                                     {"publicId", player["id"]},
                                                     {"installTs", player["installed"]}})}});
}

// Each line once, however often it comes.
rt::Value takeLog(Call& call) {
  if (!call.body.isObject()) return {};
  const int first = call.body["s"].integer(), known = call.player["logged"].integer();
  const rt::Value& lines = call.body["e"];
  const int next = std::max(known, first + static_cast<int>(lines.size()));
  if (next == known || call.server.isForOnePlayer()) return rt::Value::object({{"s", next}});
  const rt::AppFolder& folder = call.server.folder();
  const std::string file = rt::join("players/", call.player["id"], ".log");
  std::string text = folder.exists(file) ? folder.read(file).value_or("") : "";
  if (text.size() > LARGEST_LOG) text.erase(0, text.find('\n', text.size() - LARGEST_LOG / 2) + 1);
  for (int i = std::max(known - first, 0); i < static_cast<int>(lines.size()); ++i) {
    const rt::Value& line = lines[i];
    text += rt::join(LogLevel::toString(static_cast<LogLevel::Level>(line["l"].integer())), ' ', line["n"],
                     ' ', line["f"], line["e"] ? ' ' + line["e"]["m"].text() : std::string(), '\n');
  }
  call.server.write(file, text);
  call.player.set("logged", next);
  call.server.keep(call.player);
  return rt::Value::object({{"s", next}});
}

rt::Value tellTime(Call& call) {
  return rt::Value::object({{"ts", call.server.now()}});
}

}  // namespace gs::server
