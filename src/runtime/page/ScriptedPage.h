#pragma once

#include <map>

#include "runtime/core/Timers.h"
#include "runtime/page/Page.h"

struct duk_hthread;

namespace rt {

// A page without a browser: a script that finds what a page has that shows a game, `window`, `setTimeout`,
// and `document` with the game's element among its "object"s.
class ScriptedPage final : public Page {
 public:
  // Throws a std::runtime_error that says what is wrong with the script.
  ScriptedPage(Timers& timers, const std::string& script, Value parameters = Value::object());
  ~ScriptedPage() override;

  const Value& parameters() const override { return _parameters; }
  Value call(std::string_view function, const Value::List& arguments = {}) override;
  void offer(std::string name, Function function) override;

 private:
  // What the page's own functions ask for.
  static int onCall(duk_hthread* script);
  static int onLater(duk_hthread* script);
  bool answer(std::string_view name, const std::string& arguments, std::string& result);
  void run(const std::string& text);
  // Calls one of the script's functions with texts.
  std::string invoke(const char* function, std::initializer_list<std::string_view> texts);

  Timers& _timers;
  const Value _parameters;
  std::map<std::string, Function, std::less<>> _offered;
  duk_hthread* _script;
};

}  // namespace rt
