/*
 * Merges a server page into a config in place, going down through objects and lists, and remembers
 * at which change count each config was written. Every change event raises `_changes`, so the
 * counts in `_written` fall behind and the next `applyDeltas` merges again.
 */
#include "config/DeltaHandler.h"

#include "config/RemoteConfig.h"
#include "gs/core/GSEvent.h"

namespace match {
namespace {

constexpr std::string_view TUNING = "__tuning";
constexpr std::string_view DELETED = "__del";
constexpr std::string_view AB_TEST = "ab";

bool isDeleted(const rt::Value& value) {
  return value.text() == DELETED;
}

// `target` is passed by value but refers to the same data, so writes reach the config itself.
void writePage(const rt::Value& page, rt::Value target);

// Only where both have something; what the page has more is added. False when none of it fitted.
bool writeList(const rt::Value& page, rt::Value target) {
  bool isWritten = false;
  for (size_t i = 0; i < page.size(); ++i) {
    const rt::Value theirs = page[i], ours = target[i];
    if (theirs && ours) {
      // Cuts from the end down to this place: ["x", "__del"] over ["a", "b", "c"] leaves ["x"].
      if (isDeleted(theirs)) {
        while (target.size() > i) target.removeAt(target.size() - 1);
      } else if (theirs.isObject() && ours.isObject()) {
        writePage(theirs, ours);
      } else {
        target.set(i, theirs.clone());
      }
    } else if (i == target.size()) {
      target.push(theirs.clone());
    } else {
      continue;
    }
    isWritten = true;
  }
  // False makes `writePage` put a copy of the page's list in place of the old one, so an empty
  // page list empties the target.
  return isWritten;
}

bool merge(const rt::Value& page, const rt::Value& target) {
  if (page.isList() && target.isList()) return writeList(page, target);
  if (!page.isObject() || !target.isObject()) return false;
  writePage(page, target);
  return true;
}

// Values are cloned so that later writes into the config can't alter the server's page.
void writePage(const rt::Value& page, rt::Value target) {
  for (const auto& [key, value] : page.members()) {
    if (value.has(TUNING))
      target.set(key, value[TUNING].clone());
    else if (isDeleted(value))
      target.remove(key);
    else if (!merge(value, target[key]))
      target.set(key, value.clone());
  }
}

}  // namespace

void DeltaHandler::setServices(rt::EventDispatcher& services) {
  if (_services) _services->off<&DeltaHandler::onConfigChange>(gs::GSEvent::CONFIG_CHANGE, *this);
  _services = &services;
  services.on<&DeltaHandler::onConfigChange>(gs::GSEvent::CONFIG_CHANGE, *this);
  // Counts as a change itself, so configs written before the services came are due again.
  onConfigChange();
}

void DeltaHandler::onConfigChange() {
  ++_changes;
  dispatchEventWith(CHANGE);
}

bool DeltaHandler::isUpdateNeeded(std::string_view config) const {
  const auto written = _written.find(config);
  // A config never written is due even at count 0; one written at 2 is due once the count is 3.
  return written == _written.end() || written->second < _changes;
}

rt::Value DeltaHandler::getGSConfig(std::string_view config) const {
  const rt::Value& page = RemoteConfig::page(config);
  return _services && page.isObject() ? page : rt::Value::object();
}

rt::Value DeltaHandler::applyDeltas(rt::Value data, std::string_view config, bool force) {
  if (!force && !isUpdateNeeded(config)) return data;
  writePage(getGSConfig(config), data);
  _written[std::string(config)] = _changes;
  // Read after the merge, so tests that the page adds are announced too: {"t1": "b"} gives testId
  // "t1" and groupId "b".
  for (const auto& [test, group] : data[AB_TEST].members()) {
    dispatchEventWith(AB_TEST_IN_CONFIG, false, rt::Value::object({{"testId", test}, {"groupId", group}}));
  }
  return data;
}

}  // namespace match
