#pragma once

#include <functional>
#include <string>

#include "client/script/Call.h"
#include "gs/GS.h"
#include "gs/system/Runtime.h"

namespace client {

// Plays lines of a script on a library of its own:
//
//   # Ana founds a clan.
//   clan = clan.create "Sugar Sheep"
//   clan.invite $clan.id
//   ! clan.kick u12345
//
// A name before "=" remembers what came of a line, "$" takes it up again ("$last" without a name), "!" wants
// a line to fail.
class Script {
 public:
  using Print = std::function<void(const std::string& line)>;

  // What the player has lies in the folder. With a `pace` each turn takes as many seconds, however long it
  // took.
  Script(std::string server, std::string folder, Print print, double pace = 0);
  ~Script();

  // Until it's answered. False when it went otherwise than it should.
  bool run(std::string line);

  // ## For calls
  // Another game's descriptor, with these changes to it.
  void start(const rt::Value& changes = {});
  void stop();
  void print(const std::string& line);
  // Until then the library goes on; false when it took too long.
  bool await(const std::function<bool()>& isSo, double seconds = 30);
  // Whether somebody has said so.
  bool hasHeard(const std::string& text) const { return _heard.find(text) != std::string::npos; }

 private:
  void turn();
  rt::Value read(const std::string& word) const;
  rt::Ref<Call> begin(const std::string& name, const rt::Value& arguments);

  const std::string _server, _folder;
  const Print _print;
  const double _pace;
  rt::Clock _clock;
  rt::Timers _timers{_clock};
  rt::System _system;
  rt::Ref<rt::EventDispatcher> _application = rt::make<rt::EventDispatcher>();
  // What came of lines, by name.
  rt::Value _known = rt::Value::object();
  std::string _heard;
};

}  // namespace client
