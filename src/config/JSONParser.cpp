/*
 * Turns the text of a named config into the content of its model. parse checks the form and passes
 * the tree to store, which first lays the changes of server and experiments over it, then lets a
 * reader pick and shape the content, adds the overrides of this run and gives the result to the
 * model. The tables of readers and overrides are shared by all loads, so entries must be set
 * before the load that they are meant for.
 */
#include "config/JSONParser.h"

#include <algorithm>
#include <map>

#include "config/ConfigDefs.h"
#include "config/ExperimentManager.h"
#include "config/ModelManager.h"
#include "config/RemoteConfig.h"
#include "config/TutorialDef.h"
#include "gs/core/DataUtils.h"
#include "runtime/core/Json.h"
#include "runtime/core/Log.h"
#include "runtime/core/Text.h"

namespace match {
namespace {

constexpr std::string_view LANGUAGE_PREFIX = "stringDictionary_";

// Makes ["Yes", "No"] into {"0": "Yes", "1": "No"}, the form in which languageTexts looks up its
// keys.
rt::Value byPlace(const rt::Value& list) {
  rt::Value result = rt::Value::object();
  for (size_t i = 0; i < list.size(); ++i) result.set(std::to_string(i), list[i]);
  return result;
}

// Pairs the texts of a language with the keys, which are in the same order.
rt::Value languageTexts(const rt::Value& file) {
  const rt::Value& keys = ModelManager::instance().data(ModelManager::STRING_DICTIONARY);
  const rt::Value& texts = file["texts"];
  // A mismatch is logged but not fatal: with 5 keys and 3 texts the first three are paired and the
  // last two keys get no entry.
  if (texts.size() != keys.size())
    rt::logError("there are ", keys.size(), " text keys, but ", texts.size(), " texts");
  rt::Value result = rt::Value::object();
  for (size_t i = 0; i < std::min(keys.size(), texts.size()); ++i)
    result.set(keys[std::to_string(i)].text(), texts[i]);
  return result;
}

// Each group is read without a key field, so its popups are numbered by place, with empty entries
// skipped and not counted.
rt::Value popupGroups(const rt::Value& file) {
  rt::Value groups = rt::Value::object();
  for (const auto& [name, list] : file["data"]["popups"].members())
    groups.set(name, readRecords<PopupDef>(list));
  return groups;
}

// The entries may be a list or an object. Either way the new key comes from the entry itself:
// layout "hud" and name "coins" give "hud_coins", and the key used in the file is dropped.
rt::Value tooltips(const rt::Value& file) {
  rt::Value all = rt::Value::object();
  const rt::Value& entries = file["data"]["tooltips"];
  auto add = [&](const rt::Value& entry) { all.set(rt::join(entry["layout"], '_', entry["name"]), entry); };
  for (const rt::Value& entry : entries.items()) add(entry);
  for (const auto& [key, entry] : entries.members()) add(entry);
  return all;
}

// The reader keeps only a view of the name, so `member` must outlive it, as a literal does.
JSONParser::Reader listIn(std::string_view member) {
  return [member](const rt::Value& file) { return file["data"][member]; };
}

// Made at the first call, so setReader works however early it is called. A config without an entry
// here is stored as its plain "data".
std::map<std::string, JSONParser::Reader, std::less<>>& readers() {
  static std::map<std::string, JSONParser::Reader, std::less<>> table = {
      {"stringDictionary", [](const rt::Value& file) { return byPlace(file["texts"]); }},
      {"localNotificationConfig",
       [](const rt::Value& file) {
         return readRecords<LocalNotificationDef>(file["data"]["localNotification"], "id");
       }},
      {"feedsDictionary",
       [](const rt::Value& file) { return readRecords<FeedDef>(file["data"]["feeds"], "id"); }},
      {"episodeConfig",
       [](const rt::Value& file) { return readRecords<EpisodeDef>(file["data"]["episode"], "id"); }},
      {"popupsConfig", popupGroups},
      {"tooltipsConfig", tooltips},
      {"tutorialConfig",
       [](const rt::Value& file) { return readRecords<TutorialDef>(file["data"]["tutorial"], "id"); }},
      {"storeConfig", listIn("objects")},
      {"storeConfigPayers", listIn("objects")},
      {"storeConfigNonPayers", listIn("objects")},
      {"grulokLevelDictionary", listIn("levels")},
      // Levels come one by one, when they are needed.
      {"levelDictionary", [](const rt::Value&) { return rt::Value(); }},
  };
  return table;
}

std::map<std::string, rt::Value, std::less<>>& overrides() {
  static std::map<std::string, rt::Value, std::less<>> table;
  return table;
}

// The values of an object in the order of its keys as text: "set10" comes before "set2".
rt::Value::List inKeyOrder(const rt::Value& object, bool ignoreCase = false) {
  std::vector<rt::Value::Member> members = object.members();
  std::stable_sort(members.begin(), members.end(),
                   [&](const rt::Value::Member& a, const rt::Value::Member& b) {
                     // The sort is stable, so keys that differ only in case keep their order from
                     // the file when case is ignored.
                     return ignoreCase ? rt::lowerCase(a.first) < rt::lowerCase(b.first) : a.first < b.first;
                   });
  rt::Value::List values;
  for (const rt::Value::Member& member : members) values.push_back(member.second);
  return values;
}

void append(rt::Value::List& all, const rt::Value::List& more) {
  all.insert(all.end(), more.begin(), more.end());
}

// The server may write its changes as a list, as an object whose keys give the order, or as sets of changes
// under "set1", "set2" and so on.
rt::Value::List operationsOf(const rt::Value& entry) {
  if (entry.isList()) return entry.items();
  const std::vector<rt::Value::Member>& members = entry.members();
  // One key without the prefix makes the whole entry a plain ordered object. An entry without
  // members passes the test, but the loop below then adds nothing.
  const bool isSets = std::all_of(members.begin(), members.end(), [](const rt::Value::Member& member) {
    return rt::lowerCase(member.first).starts_with("set");
  });
  if (!isSets) return inKeyOrder(entry);
  rt::Value::List operations;
  for (const rt::Value& set : inKeyOrder(entry, true))
    append(operations, set.isList() ? set.items() : inKeyOrder(set));
  return operations;
}

// An entry with a "data" object names whole members of the config: it becomes one change for each, for good.
void normalise(std::string_view config) {
  rt::Value entries = RemoteConfig::page("deltaConfigs");
  const rt::Value members = entries[config]["data"];
  // Once rewritten, the entry is a list and has no "data" object, so later loads of the same
  // config stop here.
  if (!members.isObject()) return;
  rt::Value changes = rt::Value::list();
  // {"data": {"moves": 5}} becomes [["data.moves", 5]], so "moves" is replaced as a whole and its
  // neighbours stay.
  for (const auto& [key, value] : members.members()) changes.push(rt::Value::list({"data." + key, value}));
  entries.set(config, changes);
}

// A whole config in place of a change: its members that are new or different replace ours one by one.
rt::Value::List difference(const rt::Value& data, const rt::Value& entry) {
  rt::Value::List changes;
  if (!entry.isObject()) return changes;
  const rt::Value delta = gs::DataUtils::getDelta(data, entry);
  for (const rt::Value& change : delta.items()) {
    // A change of path "data.shop" with {"a": 1, "b": 2} is split into "data.shop.a" and
    // "data.shop.b"; members that it doesn't name are left alone.
    for (const auto& [key, value] : change[1].members()) {
      changes.push_back(rt::Value::list({change[0].text() + '.' + key, value}));
    }
  }
  return changes;
}

rt::Value::List changesFor(std::string_view config, const rt::Value& data) {
  // Must come before the entry is read below, since it may put a list in its place.
  normalise(config);
  const rt::Value& entry = RemoteConfig::page("deltaConfigs")[config];
  rt::Value::List all = operationsOf(entry);
  if (ExperimentManager::instance().enabled()) {
    for (const rt::Value& delta : ExperimentManager::instance().deltas(config)) append(all, delta.items());
  }
  // Changes with a path are gathered apart from those made out of whole configs, which go to the
  // end of the list. A change that is neither an object nor has a path is dropped.
  rt::Value::List changes, wholes;
  for (const rt::Value& change : all) {
    if (change.isObject())
      append(wholes, difference(data, entry));
    else if (!change[0].text().empty())
      changes.push_back(change);
  }
  append(changes, wholes);
  return changes;
}

// The server can put other things on sale than we ship, or more of them.
void overrideStore(ObjectDefDictionary& store) {
  const rt::Value& change = RemoteConfig::page("overrideConfigs")[ModelManager::STORE_CONFIG];
  if (change.isAbsent()) return;
  const auto reader = readers().find(ModelManager::STORE_CONFIG);
  // Read by the same reader as the shipped store, so the server's file needs the same layout.
  const rt::Value theirs = reader->second(change);
  if (change["mode"].text() == "replace") store.setObjects(theirs);
  // "replace" is done by now, and an unknown mode leaves the store as shipped.
  if (change["mode"].text() != "add") return;
  rt::Value all = rt::Value(store.objects().items());
  for (const rt::Value& entry : theirs.items()) {
    // Fetched anew in each round because `all` grows: an entry is compared with the shipped ones
    // and with those just added, so one that the server lists twice is added once.
    const rt::Value::List& known = all.items();
    if (std::find(known.begin(), known.end(), entry) == known.end()) all.push(entry);
  }
  store.setObjects(all);
}

}  // namespace

// Replaces a reader that is there already. What a model has taken before isn't read again.
void JSONParser::setReader(std::string_view config, Reader reader) {
  readers()[std::string(config)] = std::move(reader);
}

// Takes the place of the earlier override instead of joining it; an empty object therefore
// switches it off from the next load on.
void JSONParser::setOverride(std::string_view config, const rt::Value& members) {
  overrides()[std::string(config)] = members;
}

bool JSONParser::parse(std::string_view config, std::string_view text, std::string_view file) {
  rt::ParseError error;
  const rt::Value data = rt::parseJson(text, &error);
  const std::string name = file.empty() ? std::string(config) : std::string(file);
  if (data.isAbsent()) {
    rt::logError(error.at(name));
    return false;
  }
  // Texts have their lists at the top.
  if (!data["data"].isObject() && !data["texts"].isList()) {
    rt::logError(name, ": there is no \"data\" in it");
    return false;
  }
  return store(config, data);
}

bool JSONParser::store(std::string_view config, const rt::Value& given, bool skipDelta) {
  const rt::Value file = skipDelta ? given : applyDelta(config, given);
  ModelManager& models = ModelManager::instance();
  // Every language goes into the same model, so the last one stored is the one in use. The text
  // keys must be stored before it, as without them there is nothing to pair. "stringDictionary"
  // itself lacks the underscore and goes on to the reader table.
  if (config.starts_with(LANGUAGE_PREFIX)) {
    models.getModel(ModelManager::LANGUAGE_DICTIONARY)->setObjects(languageTexts(file));
    return true;
  }
  // Newer masters may list configs that this game doesn't know.
  ObjectDefDictionary* model = models.getModel(config);
  if (!model) return false;
  const auto reader = readers().find(config);
  rt::Value content = reader == readers().end() ? file["data"] : reader->second(file);
  // A reader can decline by returning nothing, as the one for "levelDictionary" does; the model
  // then stays untouched.
  if (content.isAbsent()) return false;
  if (const auto ours = overrides().find(config); ours != overrides().end() && ours->second.size() > 0) {
    // The content may still be part of the caller's tree, so the overrides are written into a
    // copy.
    content = content.clone();
    for (const auto& [key, value] : ours->second.members()) content.set(key, value);
  }
  model->take(std::move(content));
  if (config == ModelManager::EXPERIMENT_MANAGER_CONFIG) ExperimentManager::instance().populateDeltaConfigs();
  // Works on the objects that the model has just taken, so it can't come before the take.
  if (config == ModelManager::STORE_CONFIG) overrideStore(*model);
  return true;
}

rt::Value JSONParser::applyDelta(std::string_view config, const rt::Value& data) {
  if (!GameConfig::ENABLE_GS) return data;
  const rt::Value::List changes = changesFor(config, data);
  if (changes.empty()) return data;
  // All or nothing: if one change throws, the config is used without any of them.
  try {
    return gs::DataUtils::applyDelta(data, rt::Value(changes));
  } catch (const std::exception& error) {
    rt::logError("changes to ", config, " are left out: ", error.what());
    return data;
  }
}

}  // namespace match
