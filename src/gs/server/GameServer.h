#pragma once

#include <functional>
#include <map>
#include <string>
#include <string_view>

#include "runtime/core/Clock.h"
#include "runtime/core/Log.h"
#include "runtime/core/Random.h"
#include "runtime/core/Value.h"
#include "runtime/system/Files.h"

namespace gs {

// The game's server, for one machine. It answers a name and a body, whichever door they came through: that of
// the process itself, or the one for other programs (tools/server).
//
// Its world is a folder of JSON files that may be edited at any time: "config", "gifts", "figures". What it
// keeps of a player is one record, "players/ID.json". All else that it can do is a row in `Services.def` and
// a small file in `services`.
class GameServer : public rt::Object {
 public:
  // Whose server it is: that of many players, or of the one on whose device it runs. Such a one keeps neither
  // a second copy of the player's state nor a log.
  enum class For { everybody, onePlayer };

  GameServer(const rt::Clock& clock, uint64_t seed, std::string folder, For whom = For::everybody);

  // The player's id: the one they had, if this server knows it, or else a new one.
  std::string login(std::string_view lastClientId);
  // Who plays in the network's page keeps nothing, so their account there leads to the same player from
  // everywhere. Somebody new when the token doesn't open it.
  std::string loginInPage(std::string_view account, const std::string& token);
  bool knows(std::string_view clientId);
  // What a player's game asks for by name, with what rides along under "_". The body becomes the server's
  // own. Absent when the server knows neither that name nor that player.
  rt::Value answer(std::string_view clientId, std::string_view name, const rt::Value& body);
  // What anybody may fetch: the pages for figures, revenue and privacy. Absent when there is no such page.
  rt::Value page(std::string_view path, const rt::Value& body);
  // Asks the network of friends whose account a token opens; "" for nobody's. Without it only the developers'
  // own friends can log in.
  std::function<std::string(const std::string& token)> ownerOfToken;
  // What players do with each other and achieve, a line each, for whoever looks on.
  std::function<void(const std::string& line)> onNews;
  // What a page of the world says as long as there is no such file.
  void suppose(const std::string& name, const rt::Value& page) { _world[name].value = page; }
  // Returns when all that was answered for is on the disk; false when something isn't.
  bool finish();

  // ## For services
  double now() const { return static_cast<double>(_clock.epochMilliseconds()); }
  rt::Random& random() { return _random; }
  bool isForOnePlayer() const { return _whom == For::onePlayer; }
  // "config" is what stands in "config.json" now; while that is broken, what it said before.
  const rt::Value& world(const std::string& name);
  // A player's record, to be changed in place and then kept; absent for nobody.
  rt::Value player(std::string_view clientId);
  void keep(const rt::Value& player);
  // Sends a player's game an event with its next answer.
  void tell(rt::Value player, std::string_view type, const rt::Value& data);
  template <class... Parts>
  void say(const Parts&... parts) const {
    if (onNews) onNews(rt::join(parts...));
  }
  rt::AppFolder& folder() { return _folder; }
  void write(std::string_view file, const std::string& text);
  // What they remember for as long as the server runs.
  rt::Value& memory() { return _memory; }

 private:
  struct Page {
    std::string text;
    rt::Value value;
  };

  std::string newId();
  rt::Value rideAlong(const rt::Value& player, const rt::Value& asked);

  const rt::Clock& _clock;
  rt::Random _random;
  rt::AppFolder _folder;
  const For _whom;
  std::map<std::string, Page> _world;
  rt::Value _memory = rt::Value::object();
  std::map<std::string, rt::Value, std::less<>> _players;
  bool _isAllWritten = true;
};

}  // namespace gs
