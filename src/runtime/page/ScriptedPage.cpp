/*
 * Runs a page's script in a Duktape heap of its own and carries calls both ways as JSON text. A
 * call from the game goes through invoke to the script's `_invoke`, which follows the dotted path
 * and answers with text, empty for no answer. An offered function becomes a member of the game's
 * element; calling it leads through `_call` and onCall to answer, which runs the C++ function.
 * Timeouts go out through `_later` to the Timers and come back through `_due`.
 */
#include "runtime/page/ScriptedPage.h"

#include <duktape.h>

#include <stdexcept>

#include "runtime/core/Failure.h"
#include "runtime/core/Json.h"
#include "runtime/core/Log.h"

namespace rt {
namespace {

// Everything goes over as JSON. `_call` and `_later` are ours.
constexpr const char* BROWSER = R"js(
  var window = this;
  window.top = window.parent = window;
  var _game = {}, _waiting = {}, _last = 0;
  var document = {
    getElementsByTagName: function (tag) { return tag === 'object' ? [_game] : []; }
  };
  function setTimeout(call, milliseconds) {
    _waiting[++_last] = call;
    _later(String(_last), Number(milliseconds) || 0);
    return _last;
  }
  function clearTimeout(id) { delete _waiting[id]; }
  function _due(id) {
    var call = _waiting[id];
    delete _waiting[id];
    if (call) call();
  }
  function _offer(name) {
    _game[name] = function () {
      var answer = _call(name, JSON.stringify([].slice.call(arguments)));
      return answer ? JSON.parse(answer) : undefined;
    };
  }
  function _invoke(path, values) {
    var owner = window, names = path.split('.'), last = names.pop();
    names.forEach(function (name) { owner = owner && owner[name]; });
    if (!owner || typeof owner[last] !== 'function') return '';
    var answer = owner[last].apply(owner, JSON.parse(values));
    return answer === undefined ? '' : JSON.stringify(answer) || '';
  }
)js";

// Duktape hides keys that begin with this byte from scripts.
constexpr const char* OWNER =
    "\xff"
    "owner";

// Relies on the pointer that the constructor stores before any script runs. Two values are pushed
// and two popped, so the caller's stack stays as it was.
ScriptedPage& pageOf(duk_context* script) {
  duk_push_global_stash(script);
  duk_get_prop_string(script, -1, OWNER);
  auto* page = static_cast<ScriptedPage*>(duk_get_pointer(script, -1));
  duk_pop_2(script);
  return *page;
}

// Anything but a string gives an empty text. The copy outlives the value on the script's stack,
// and the explicit size keeps zero bytes.
std::string textAt(duk_context* script, duk_idx_t index) {
  duk_size_t size = 0;
  const char* text = duk_get_lstring(script, index, &size);
  return text ? std::string(text, size) : std::string();
}

}  // namespace

ScriptedPage::ScriptedPage(Timers& timers, const std::string& script, Value parameters)
    : _timers(timers), _parameters(std::move(parameters)), _script(duk_create_heap_default()) {
  if (!_script) throw std::runtime_error("there is no room for the page");
  duk_push_global_stash(_script);
  duk_push_pointer(_script, this);
  duk_put_prop_string(_script, -2, OWNER);
  duk_pop(_script);
  // With 2 as the count, Duktape fills up or cuts the arguments, so indices 0 and 1 exist in each
  // call.
  duk_push_c_function(_script, &ScriptedPage::onCall, 2);
  duk_put_global_string(_script, "_call");
  duk_push_c_function(_script, &ScriptedPage::onLater, 2);
  duk_put_global_string(_script, "_later");
  // Both native functions must be there first, as the page's script may set a timeout while it is
  // being run.
  try {
    run(BROWSER);
    run(script);
  } catch (...) {
    // No destructor runs for an object whose constructor throws, so the heap has to go here.
    duk_destroy_heap(_script);
    throw;
  }
}

ScriptedPage::~ScriptedPage() {
  duk_destroy_heap(_script);
}

void ScriptedPage::run(const std::string& text) {
  const bool isDone = duk_peval_lstring(_script, text.data(), text.size()) == 0;
  // Result or error lies on top of the stack; its text is copied before the pop lets go of it.
  const std::string error = isDone ? "" : duk_safe_to_string(_script, -1);
  duk_pop(_script);
  if (!isDone) throw std::runtime_error("the page's script: " + error);
}

std::string ScriptedPage::invoke(const char* function, std::initializer_list<std::string_view> texts) {
  duk_get_global_string(_script, function);
  for (const std::string_view text : texts) duk_push_lstring(_script, text.data(), text.size());
  // The call replaces the function and its texts by one value, result or error, so a single pop
  // clears both cases. A failure is logged and gives the same empty text as no answer.
  const bool isDone = duk_pcall(_script, static_cast<duk_idx_t>(texts.size())) == 0;
  const std::string answer = isDone ? textAt(_script, -1) : "";
  if (!isDone) logError("the page's script: ", duk_safe_to_string(_script, -1));
  duk_pop(_script);
  return answer;
}

Value ScriptedPage::call(std::string_view function, const Value::List& arguments) {
  // For "window.top.location.replace" the script walks to `location` and calls `replace` with that
  // as `this`.
  const std::string answer = invoke("_invoke", {function, writeJson(arguments)});
  return answer.empty() ? Value() : parseJson(answer);
}

void ScriptedPage::offer(std::string name, Function function) {
  // The name is used here before it is moved below. Offering a name again replaces its function.
  invoke("_offer", {name});
  _offered.insert_or_assign(std::move(name), std::move(function));
}

// The engine leaves a function by a jump, past whoever has to be destroyed: so by then nobody may be left.
int ScriptedPage::onCall(duk_context* script) {
  bool isDone = false;
  {
    std::string answer;
    isDone = pageOf(script).answer(textAt(script, 0), textAt(script, 1), answer);
    duk_push_lstring(script, answer.data(), answer.size());
  }
  // 1 hands the pushed text to the script; the negative code makes Duktape throw an error there.
  return isDone ? 1 : DUK_RET_ERROR;
}

bool ScriptedPage::answer(std::string_view name, const std::string& arguments, std::string& result) {
  bool isDone = false;
  Failure::guard("what the page calls", [&] {
    const auto offered = _offered.find(name);
    if (offered == _offered.end()) return;
    // A copy, because the function may offer its own name anew and so replace the stored one while
    // it runs.
    const Function function = offered->second;
    const Value value = function(parseJson(arguments).items());
    // An absent value leaves the result empty, which the script turns into `undefined`.
    if (!value.isAbsent()) result = writeJson(value);
    // Set last, so an unknown name or a call that breaks off counts as failed.
    isDone = true;
  });
  return isDone;
}

int ScriptedPage::onLater(duk_context* script) {
  ScriptedPage& page = pageOf(script);
  // Milliseconds become seconds: 250 gives 0.25. The id is kept as a copy, since the script's
  // arguments are gone by then. After clearTimeout the timer still fires, but `_due` finds no call
  // under that id.
  page._timers.after(duk_get_number(script, 1) / 1000, page,
                     [&page, id = textAt(script, 0)] { page.invoke("_due", {id}); });
  return 0;
}

}  // namespace rt
