/*
 * Plays script lines against a library instance that is driven by hand. A line is cut into words,
 * its arguments are read as JSON or as earlier results, and the call that it names is begun and
 * awaited; the result is then kept for later lines. While waiting, turn moves clock, timers and
 * system on, so nothing in the library advances unless somebody awaits or turns. The runtime has
 * to be current from before the library starts until after it's reset.
 */
#include "client/script/Script.h"

#include <memory>

#include "gs/chat/ChatManager.h"
#include "gs/core/DataUtils.h"
#include "gs/dlc/DefaultDLC.h"
#include "runtime/core/Json.h"
#include "runtime/core/Log.h"
#include "runtime/core/Text.h"
#include "runtime/system/Http.h"

namespace client {
namespace {

constexpr double TURN = 0.005;

// Another game's own.
constexpr const char* DESCRIPTOR = R"({
  "version": 1, "platform": "device", "gameId": "meadow", "appVersion": "1.0", "osVersion": "any", "locale": "en",
  "timezone": "GMT", "store": "none", "package": "client.ops", "asyncOps": null,
  "syncOps": {"set": {"class": ".SetOp"}, "_ua": {"class": ".AchievementsOp"}}})";

// The words of a line; what stands in quotes or brackets is one.
std::vector<std::string> wordsOf(std::string_view line) {
  // Quotes and brackets stay in the word, since read() parses it as JSON afterwards: clan.create
  // "Sugar Sheep" gives two words, the second with its quotes.
  std::vector<std::string> words;
  std::string word;
  int depth = 0;
  bool isQuoted = false;
  for (size_t i = 0; i < line.size(); ++i) {
    const char letter = line[i];
    if (letter == ' ' && !isQuoted && depth == 0) {
      if (!word.empty()) words.push_back(std::exchange(word, ""));
      continue;
    }
    word += letter;
    // Takes the escaped character along unseen, so that \" doesn't end the quoted part.
    if (isQuoted && letter == '\\' && i + 1 < line.size()) word += line[++i];
    if (letter == '"') isQuoted = !isQuoted;
    // Brackets within quotes don't count; otherwise a text such as "a [ b" would swallow the rest
    // of the line.
    if (!isQuoted) depth += (letter == '{' || letter == '[') - (letter == '}' || letter == ']');
  }
  if (!word.empty()) words.push_back(word);
  return words;
}

// Stands in for what phones fetch: it writes down what it's asked for, and has it at once.
class Downloads : public rt::NativeModule {
 public:
  explicit Downloads(Script& script) : _script(script) {}
  rt::Value call(std::string_view function, const rt::Value::List& arguments) override {
    if (function == "addEventListener") return {};
    _script.print(rt::join("device: ", function, ' ', rt::writeJson(arguments)));
    // The event goes out before the call returns, with the first argument as its id.
    if (function == "start")
      sendStatus("event_dlc_finished", rt::writeJson(rt::Value::object({{"id", arguments[0]}})));
    return function == "resolvePath" ? arguments[0] : rt::Value();
  }

 private:
  Script& _script;
};

}  // namespace

Script::Script(std::string server, std::string folder, Print print, double pace)
    : _server(std::move(server)),
      _folder(std::move(folder)),
      _print(std::move(print)),
      _pace(pace),
      _system("client", {_folder, _folder}) {
  const std::string module(gs::DefaultDLC::MODULE);
  _system.modules.add(module, module + ".DLC", [this] { return std::make_unique<Downloads>(*this); });
  gs::Runtime::current = rt::make<gs::Runtime>(_timers, _system, *_application);
}

// The reset comes first, while the runtime that the library was started on is still the current
// one.
Script::~Script() {
  stop();
  gs::Runtime::current = nullptr;
}

void Script::start(const rt::Value& changes) {
  // A second start in one script begins from a library that has been reset.
  stop();
  rt::Value descriptor = rt::parseJson(DESCRIPTOR);
  descriptor.set("deviceIdentifier", _folder);
  descriptor.set("http", rt::Value::object({{"url", _server + "/gs/"}}));
  descriptor.set("chat", rt::Value::object({{"url", _server + "/chat/"}}));
  // Changes come last and so win over the defaults above; a null takes a key out of the descriptor
  // altogether.
  for (const auto& [key, value] : changes.members())
    value.isNull() ? static_cast<void>(descriptor.remove(key)) : descriptor.set(key, value);
  bool isStarted = false;
  gs::GS::init(descriptor, [&](bool success) { isStarted = success; });
  if (!await([&] { return isStarted; })) throw gs::APIError("The library doesn't start");
  auto& chat = Call::get<gs::ChatManager>();
  const auto hear = [this](rt::Event& event) {
    const auto& told = dynamic_cast<const gs::ChatEvent&>(event);
    for (const gs::ChatMessage& message : told.messages) print(message.name + ": " + message.body);
    if (!told.error.empty()) print(rt::join("chat error ", told.errorCode, ": ", told.error));
  };
  for (const std::string_view each : {gs::ChatEvent::RECEIVED, gs::ChatEvent::ERROR})
    chat.on(each, chat, hear);
}

void Script::stop() {
  gs::GS::reset();
}

void Script::print(const std::string& line) {
  // Kept for hasHeard. What run() reports goes to _print directly and so doesn't count as heard.
  _heard += line + '\n';
  _print(line);
}

void Script::turn() {
  if (_pace > 0) _clock.advance(_pace);
  const rt::Object::Linger linger;
  _timers.update();
  _system.update();
}

bool Script::await(const std::function<bool()>& isSo, double seconds) {
  // The condition is tested before the first turn, so what is true already costs no time. The
  // limit is measured on _clock, which a pace advances by fixed steps.
  for (const double end = _clock.seconds() + seconds; !isSo(); turn()) {
    if (_clock.seconds() > end) return false;
    // Servers live in real time: as long as one is asked, no clock runs ahead of it.
    _system.http.wait(_pace > 0 ? _pace : TURN);
  }
  return true;
}

rt::Value Script::read(const std::string& word) const {
  if (!word.starts_with('$')) {
    // A word that isn't JSON stands for itself: u12345 becomes that text, 42 a number. For
    // $clan.id the path clan.id is looked up among the results kept so far.
    const rt::Value value = rt::parseJson(word);
    return value.isAbsent() ? rt::Value(word) : value;
  }
  const rt::Value known = gs::DataUtils::getProperty(_known, word.substr(1));
  if (known.isAbsent()) throw gs::APIError("Nothing is known as %s", word);
  return known;
}

rt::Ref<Call> Script::begin(const std::string& name, const rt::Value& arguments) {
  const rt::Ref<Call> call = rt::make<Call>(*this, arguments);
  const Row* row = findCall(name);
  // Thrown outside the try below, so a misspelt call makes the line senseless even after "!". What
  // the call itself throws becomes a failure, which "!" accepts.
  if (!row) throw gs::APIError("There is no call %s", name);
  // The first call starts the library with the plain descriptor, unless the line is a start with
  // changes of its own.
  if (!gs::GS::isInitialized() && name != "start") start();
  try {
    row->run(*call);
  } catch (const std::exception& error) {
    call->fail(error.what());
  }
  return call;
}

bool Script::run(std::string line) {
  line = rt::trimmed(line);
  if (line.empty() || line.starts_with('#')) return true;
  const bool shallFail = line.starts_with('!');
  std::vector<std::string> words = wordsOf(shallFail ? line.substr(1) : line);
  std::string name = "last";
  // For clan = clan.create "Sugar Sheep" the name becomes "clan" and two words remain, the call
  // and its argument. A line without "=" is kept as "last" alone.
  if (words.size() > 2 && words[1] == "=") {
    name = words[0];
    words.erase(words.begin(), words.begin() + 2);
  }
  if (words.empty()) return true;
  try {
    // What came with the last answer is known now.
    turn();
    rt::Value arguments = rt::Value::list();
    for (size_t i = 1; i < words.size(); ++i) arguments.push(read(words[i]));
    const rt::Ref<Call> call = begin(words[0], arguments);
    if (!await([&] { return call->isAnswered(); })) call->fail("there is no answer");
    // A failed call is kept as well, so the next line can look at what it left in $last.
    for (const std::string& each : {name, std::string("last")}) _known.set(each, call->result());
    const std::string result = call->hasFailed()         ? " failed: " + call->result().text()
                               : call->result().isNone() ? ""
                                                         : ' ' + rt::writeJson(call->result());
    _print(words[0] + result);
    // True when the outcome is the one asked for: success without "!", failure with it.
    return call->hasFailed() == shallFail;
  } catch (const std::exception& error) {
    _print(line + " makes no sense: " + error.what());
    return false;
  }
}

}  // namespace client
