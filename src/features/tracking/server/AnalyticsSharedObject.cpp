#include "features/tracking/server/AnalyticsSharedObject.h"

#include "app/StringUtil.h"
#include "runtime/core/Json.h"
#include "runtime/core/Log.h"

namespace match {
namespace {

std::string keyOf(int index) {
  return rt::join("hooks[", index, ']');
}

// "sessionType=start,currentTime=12,", with the JSON apart.
rt::Value readOld(const std::string& text, const rt::Value& json) {
  rt::Value record = rt::Value::object();
  for (const std::string_view field : StringUtil::split(text, ',')) {
    const size_t equals = field.find('=');
    if (equals != std::string_view::npos) record.set(field.substr(0, equals), field.substr(equals + 1));
  }
  record.set("JSON", json.isText() ? json : rt::Value("{}"));
  return record;
}

}  // namespace

AnalyticsSharedObject::AnalyticsSharedObject(rt::System& system)
    : _store(system.data, "analyticsHooksCache", &system.vault) {
  if (!_store.get("migrated")) migrate(rt::KeyValueFile(system.data, "device", &system.vault));
}

void AnalyticsSharedObject::migrate(const rt::KeyValueFile& old) {
  for (int i = 0; old.has(keyOf(i)); ++i)
    _store.set(keyOf(i), readOld(old.get(keyOf(i)).text(), old.get(rt::join("JSON[", i, ']'))));
  _store.set("migrated", true);
}

AnalyticsSharedObject::Keys AnalyticsSharedObject::add(const rt::Value::List& records) {
  Keys keys;
  for (const rt::Value& record : records) {
    if (_budget >= MOST) break;
    while (_store.has(keyOf(_last))) ++_last;
    keys.push_back(keyOf(_last));
    _store.set(keys.back(), record);
    ++_budget;
  }
  _underWay.insert(keys.begin(), keys.end());
  if (!keys.empty()) _store.flushLater(*this);
  return keys;
}

void AnalyticsSharedObject::onArrived(const Keys& keys) {
  for (const std::string& key : keys) {
    _store.remove(key);
    --_budget;
  }
  onFailed(keys);
  if (!keys.empty()) _store.flushLater(*this);
}

// The analysts want to know of sessions that were played offline.
void AnalyticsSharedObject::onFailed(const Keys& keys) {
  for (const std::string& key : keys) {
    _underWay.erase(key);
    if (!_store.get(key)["sessionType"]) continue;
    rt::Value record = _store.get(key).clone(), facts = rt::parseJson(record["JSON"].text());
    facts.set("connexion", "offline");
    record.set("JSON", rt::writeJson(facts));
    _store.set(key, record);
    _store.flushLater(*this);
  }
}

std::vector<std::pair<std::string, rt::Value>> AnalyticsSharedObject::takeWaiting() {
  std::vector<std::pair<std::string, rt::Value>> waiting;
  for (const auto& [key, record] : _store.values().members())
    if (record.isObject() && _underWay.insert(key).second) waiting.emplace_back(key, record);
  return waiting;
}

}  // namespace match
