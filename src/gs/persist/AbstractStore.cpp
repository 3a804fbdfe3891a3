/*
 * Keeps packed values by key and decides at the start whether they may stay. A derived class loads
 * its values and hands them to initStore once; after that a set, delete or clear changes the map
 * first and then calls didUpdateStore, where the derived class arranges its writing. The start
 * weighs the debug flag, the startup info and the identifiers kept from the last run, and
 * STORAGE_INITIALIZED goes out only when a reset, if any, is over.
 */
#include "gs/persist/AbstractStore.h"

#include <vector>

#include "gs/core/DataUtils.h"
#include "gs/core/GSEvent.h"
#include "gs/core/Logger.h"
#include "gs/core/URL.h"
#include "runtime/system/PackedValue.h"

namespace gs {
namespace {

const Logger storeLogger("com.orvo.gs.store.Store");

// An empty part matches nothing. find would report it at 0, and two empty domains in the
// descriptor would then let any move pass.
bool contains(const std::string& text, std::string_view part) {
  return !part.empty() && text.find(part) != std::string::npos;
}

}  // namespace

bool AbstractStore::hasValue(std::string_view key) {
  return _values.contains(mapKey(key, false));
}

rt::Value AbstractStore::getValue(std::string_view key) {
  auto found = _values.find(mapKey(key, false));
  if (found == _values.end()) return nullptr;
  return rt::unpackValue(found->second).value_or(nullptr);
}

void AbstractStore::setValue(std::string_view key, const rt::Value& value, Done) {
  _values.insert_or_assign(mapKey(key, true), rt::packValue(value));
  didUpdateStore(key);
}

void AbstractStore::delValue(std::string_view key, Done) {
  _values.erase(mapKey(key, false));
  didUpdateStore(key);
}

void AbstractStore::clear() {
  storeLogger.debug("Clearing Store Object In Ram");
  _values = clearStore();
  didUpdateStore({});
}

void AbstractStore::initStore(Values values) {
  if (_isInitialized) throw APIError("Can't initStore() twice");
  _isInitialized = true;
  // In place before checkResetFlag, which adds RESET_SENTRY to them through setValue. A flag that
  // is set already clears the store a few lines below; one set later, through the listener, leaves
  // the sentry for the next start.
  _values = std::move(values);
  if (_debug) {
    checkResetFlag();
    _debug->on<&AbstractStore::checkResetFlag>(Debug::CHANGE, *this);
  }
  const bool isAsked =
      static_cast<bool>(_environment->startupInfo()["reset"]) || static_cast<bool>(getValue(RESET_SENTRY));
  // updateIdentifiers stands first, so it records new addresses even when a reset is asked for.
  // The clear removes that record, hence the second call, which finds nothing old and so asks for
  // no reset.
  if (updateIdentifiers() || isAsked) {
    clear();
    updateIdentifiers();
  }
  dispatchEventWith(GSEvent::STORAGE_INITIALIZED);
}

void AbstractStore::checkResetFlag() {
  if (!_debug->getDebug(DebugFlags::NVM_RESET)) return;
  storeLogger.error(
      "NVM_RESET has been requested through debug value, Clearing Data.  This should only happen in "
      "development");
  setValue(RESET_SENTRY, true);
  _debug->setDebug(DebugFlags::NVM_RESET, {});
}

// Remembers for whom the store is kept; true when that is somebody else than before.
bool AbstractStore::updateIdentifiers() {
  const rt::Value& info = _environment->startupInfo();
  const bool isSimulator = static_cast<bool>(info["isSimulator"]);
  rt::Value identifiers = getValue(IDENTIFIERS);
  bool isReset = false, isChanged = false;
  std::vector<std::string> watched{"http.url"};
  if (isSimulator) watched.push_back("deviceIdentifier");
  for (const std::string& id : watched) {
    const std::string old = identifiers[id].text(), fresh = DataUtils::getProperty(info, id).text();
    // A game without a server goes on with what it has, and may go back to its server.
    if (old == fresh || fresh.empty()) continue;
    identifiers.set(id, fresh);
    isChanged = true;
    if (old.empty() || (id == "http.url" && isValidUrlMigration(old, fresh))) continue;
    storeLogger.error("reset store by identifier change. id:%s (%s != %s). isSimulator: %d", id, old, fresh,
                      isSimulator ? 1 : 0);
    isReset = true;
  }
  if (isChanged) setValue(IDENTIFIERS, identifiers);
  return isReset;
}

// The same server under another address, or the one move between its two homes.
bool AbstractStore::isValidUrlMigration(const std::string& old, const std::string& fresh) const {
  const std::string from = URL::hostOf(old), to = URL::hostOf(fresh);
  // A slip in an address must not cost anybody's progress.
  if (from == to || from.empty() || to.empty()) return true;
  if (contains(from, "staging") != contains(to, "staging")) return false;
  const rt::Value& http = _environment->startupInfo()["http"];
  const std::string first = http["formerDomain"].text(), second = http["domain"].text();
  // With "alpha" as the former domain and "beta" as the present one, "eu.alpha" to "eu.beta"
  // passes, and so does the way back; "eu.alpha" to "eu.gamma" costs the store.
  return (contains(from, first) && contains(to, second)) || (contains(from, second) && contains(to, first));
}

}  // namespace gs
