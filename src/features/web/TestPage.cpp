/*
 * Plays the friends' network for the game without a browser. `open` puts the current `FriendsFile`
 * in front of a script that defines `FB`, runs both as the current page and sets the platform's
 * capabilities to match. Calls to `FB` are answered from those friends after a short delay.
 * Logins, logouts, dialogs and changes of address are also reported through `note`, which adds
 * them to a JSON file in the data folder. `close` takes back the page and the capabilities.
 */
#include "features/web/TestPage.h"

#include "features/social/FriendsFile.h"
#include "gs/system/PlatformUtils.h"
#include "runtime/core/Json.h"
#include "runtime/core/Log.h"
#include "runtime/page/ScriptedPage.h"
#include "runtime/system/Device.h"

namespace match {
namespace {

using rt::Value;

// Holds one list with an entry for each call, and each entry is the list of that call's arguments:
// what happened, then its detail.
constexpr std::string_view BOOKS = "page.json";

// The network's kit. It answers a moment later, as over the net.
constexpr const char* KIT = R"js(
function testFunction(text) { note("test", text); }
function note(what, detail) { if (_game.note) _game.note(what, detail); }
window.location = {replace: function (address) { note("replace", address); }};
var FB = (function () {
  function later(callback, response) { setTimeout(function () { callback(response); }, 300); }
  function person(each) {
    return {id: String(each.id), name: each.firstName + " " + each.lastName, first_name: each.firstName,
            last_name: each.lastName, installed: each.installed !== false,
            picture: {data: {url: each.photoUrl}}};
  }
  function others(installed) {
    return friends.filter(function (each) { return String(each.id) !== me; }).map(person)
        .filter(function (each) { return each.installed === installed; });
  }
  function answer(path) {
    if (path === "me") return person(friends.filter(function (each) { return String(each.id) === me; })[0]);
    if (path === "me/permissions") return {data: [{permission: "user_friends", status: "granted"}]};
    if (path === "me/apprequests") return {data: []};
    if (path === "/me/friends") return {data: others(true)};
    if (path === "/me/invitable_friends") return {data: others(false)};
    return true;
  }
  return {
    login: function (callback, options) {
      note("login", options);
      later(callback, outcome === "Success" ? {authResponse: {userID: me}} : {status: "unknown"});
    },
    logout: function (callback) { note("logout", null); later(callback, {}); },
    api: function (path, method, params, callback) { later(callback, answer(path)); },
    ui: function (params, callback) {
      note("dialog", params);
      var to = params.to ? String(params.to).split(",") :
          others(true).concat(others(false)).map(function (each) { return each.id; })
              .filter(function (id) { return (params.exclude_ids || []).map(String).indexOf(id) < 0; });
      later(callback, {to: to});
    }
  };
})();
)js";

// Reads the whole file, adds one entry and writes it all back, so entries of earlier runs stay in
// front of the new ones.
void note(rt::AppFolder& folder, const Value::List& call) {
  Value books = folder.exists(BOOKS) ? folder.readJson(BOOKS) : Value();
  // A missing file, or one that holds something other than a list, begins as an empty list,
  // because `push` needs one.
  if (!books.isList()) books = Value::list();
  books.push(Value(call));
  folder.write(BOOKS, rt::writeJson(books, 1));
}

}  // namespace

bool TestPage::open(rt::System& system, rt::Timers& timers) {
  const FriendsFile* file = FriendsFile::current();
  if (!file) {
    rt::logError("a page needs somebody who is logged in to it; see --friends");
    return false;
  }
  const std::vector<std::string> languages = system.device.languages();
  // The first language counts, and its dashes become underscores: "pt-BR" is given to the page as
  // "pt_BR", and no language at all as "en_US".
  std::string language = languages.empty() ? "en-US" : languages.front();
  std::replace(language.begin(), language.end(), '-', '_');
  // These variables must stand before the kit, whose functions read `friends`, `me` and `outcome`.
  // Writing them as JSON makes them valid script literals. The kit compares `String(each.id) ===
  // me`, so `me` has to come out as a text: "7" finds the friend with id 7, a bare 7 finds nobody.
  const std::string facts =
      rt::join("var friends = ", rt::writeJson(file->file["friends"]), ", me = ", rt::writeJson(file->me),
               ", outcome = ", rt::writeJson(file->loginOutcome), ";\n");
  rt::Page::current = rt::make<rt::ScriptedPage>(
      timers, facts + KIT, Value::object({{"fb_user_id", file->me}, {"fb_user_locale", language}}));
  // The page must exist before it can be offered anything. The script looks for `_game.note` at
  // each call, so it can be loaded before the function is there. The folder is held by reference,
  // so `system` has to outlive the page.
  rt::Page::current->offer("note", [&folder = system.data](const Value::List& call) {
    note(folder, call);
    return Value();
  });
  gs::PlatformUtils::gsCapabilities = gs::GSCapabilities{"", "PlugIn", language};
  return true;
}

void TestPage::close() {
  rt::Page::current = nullptr;
  gs::PlatformUtils::gsCapabilities.reset();
}

}  // namespace match
