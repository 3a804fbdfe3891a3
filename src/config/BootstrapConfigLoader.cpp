/*
 * Finds the master config, then sends the text of each config listed in it on as a "dataLoaded"
 * event. `load` takes the master from the app, from storage or from a download, and `readMaster`
 * turns it into sorted entries. Each entry ends in one call of `handled`, with or without a text
 * delivered, and the count of those calls decides when "complete" goes out. Listeners have to be
 * attached before `load` or `loadTextConfig`, since embedded texts can be delivered before these
 * return.
 */
#include "config/BootstrapConfigLoader.h"

#include <algorithm>
#include <vector>

#include "app/Logging.h"
#include "app/Record.h"
#include "config/GameConfig.h"
#include "config/ModelManager.h"
#include "runtime/core/Json.h"
#include "runtime/core/Numbers.h"

namespace match {
namespace {

constexpr std::string_view SUFFIX = ".json";
// The one listed config that is kept where the app saves, not where it is installed.
constexpr std::string_view STORED_LEVELS = "LevelsConfig";

}  // namespace

void BootstrapConfigLoader::load(std::string_view master, std::string_view path, std::string_view checksum) {
  // "complete" may make whoever started this let it go.
  const rt::Ref<rt::Object> keep(this);
  _path = path;
  const std::string name(master);
  const std::string embedded = _embedded.getJSONString(name).value_or("");
  // Without an address there is nowhere to fetch from, so the app's own master is read at once and
  // the checksum plays no part.
  if (path.empty()) return readMaster(name, embedded);

  const std::string expected(checksum);
  auto compare = [this, name, embedded, expected](const std::string* stored) {
    Logging::trace(stored ? "Load master config from storage complete"
                          : "Can't load master config from storage, trying to fetch from path");
    const std::string atHand = stored ? *stored : embedded;
    // An empty checksum equals no digest, so the master is then downloaded even when a stored one
    // is at hand.
    if (IDownloader::hasDigest(atHand, expected)) return readMaster(name, atHand);
    _downloader->download(
        _path + name + std::string(SUFFIX), name + std::string(SUFFIX), expected, *this,
        [this, name, atHand](const std::string* fresh) {
          Logging::trace(fresh ? "Master config download complete" : "Master config download error");
          readMaster(name, fresh ? *fresh : atHand);
        });
  };
  _downloader->load(name + std::string(SUFFIX), false, *this, compare);
}

// `_expected` is still 0 here, so the single `handled` gives 1 >= 0 and sends "complete", even for
// a locale without a file.
void BootstrapConfigLoader::loadTextConfig(std::string_view locale) {
  const rt::Ref<rt::Object> keep(this);
  loadEmbedded(rt::join(ModelManager::STRING_DICTIONARY, '_', locale), rt::join("TextConfig_", locale));
}

void BootstrapConfigLoader::readMaster(std::string_view master, std::string_view text) {
  rt::ParseError error;
  rt::Value data = rt::parseJson(text, &error)["data"];
  // Catches both a text that doesn't parse and one without a "data" object; the error's message
  // tells them apart for the log.
  if (!data.isObject()) {
    const std::string file = BootstrapConfig::fileOf(master);
    rt::logError(error.message.empty() ? file + ": there is no \"data\" in it" : error.at(file));
    // One from elsewhere; ours is still there.
    if (!_path.empty()) data = _embedded.getParsedObject(master)["data"];
  }
  std::vector<Entry> entries;
  for (const auto& [key, entry] : data.members()) {
    const bool isLevels = key == ModelManager::LEVEL_DICTIONARY || key == ModelManager::EVENT_DICTIONARY;
    // Skipped entries are left out before the counting, so "complete" doesn't wait for them.
    if (isLevels && GameConfig::IGNORE_DELTA_LEVEL_RELOAD) continue;
    entries.push_back({key, fieldValue<std::string>(entry["name"]), fieldValue<std::string>(entry["src"]),
                       fieldValue<std::string>(entry["path"]), fieldValue<std::string>(entry["checksum"]),
                       entry["priority"].number()});
  }
  // Stable, so equal priorities keep their order: 1, 5, 5 becomes 5, 5, 1 with the two fives as
  // they were listed.
  std::stable_sort(entries.begin(), entries.end(),
                   [](const Entry& a, const Entry& b) { return a.priority > b.priority; });
  // No entry means no call of `handled`, so "complete" has to be sent from here.
  if (entries.empty()) return dispatchEventWith(BoostrapConfigEvent::COMPLETE);
  // Must be set before the loop, because embedded entries are counted inside it. With three
  // entries the counts 1 and 2 stay below 3, and the third sends "complete".
  _expected = entries.size();
  for (const Entry& entry : entries) {
    // An entry with any source but these two delivers nothing, yet is counted, or the total would
    // never be reached.
    if (entry.source == "embed")
      loadEmbedded(entry.key, entry.name);
    else if (entry.source == "storage")
      loadStored(entry);
    else
      handled();
  }
}

void BootstrapConfigLoader::loadEmbedded(std::string_view key, std::string_view name) {
  if (const std::optional<std::string> text = _embedded.getJSONString(name)) {
    deliver(key, *text, BootstrapConfig::fileOf(name));
  }
  handled();
}

void BootstrapConfigLoader::loadStored(const Entry& entry) {
  const std::string file = entry.path + entry.name + std::string(SUFFIX);
  // The second argument is `fromApp`, true for every name but "LevelsConfig". The callback copies
  // the entry because the list in `readMaster` may be gone when the answer comes.
  _downloader->load(file, entry.name != STORED_LEVELS, *this, [this, entry, file](const std::string* text) {
    if (text) {
      Logging::trace("Load", entry.key, "from storage complete");
      return checkStored(entry, *text, file);
    }
    Logging::trace("Can't load", entry.key, "from storage, trying to fetch from path");
    loadEmbedded(entry.key, entry.name);
  });
}

void BootstrapConfigLoader::checkStored(const Entry& entry, const std::string& text,
                                        const std::string& file) {
  // A stored text that can't be compared with a checksum is passed over in favour of the embedded
  // one.
  if (entry.checksum.empty()) {
    rt::logError("Master config checksum undefined: ", entry.key);
    return loadEmbedded(entry.key, entry.name);
  }
  if (_path.empty() || IDownloader::hasDigest(text, entry.checksum)) {
    deliver(entry.key, text, file);
    return handled();
  }
  const std::string name = entry.name + std::string(SUFFIX);
  _downloader->download(_path + name, name, entry.checksum, *this,
                        [this, entry, text, file](const std::string* fresh) {
                          Logging::trace("Config", entry.key, fresh ? "download complete" : "download error");
                          // When the download fails, the stored text goes out although its digest
                          // differs, so the model still gets something.
                          deliver(entry.key, fresh ? *fresh : text, file);
                          handled();
                        });
}

// The event holds views of the caller's strings, so a listener must copy whatever it keeps beyond
// the dispatch.
void BootstrapConfigLoader::deliver(std::string_view key, std::string_view text, std::string_view file) {
  BoostrapConfigEvent event(BoostrapConfigEvent::DATA_LOADED, key, text, file);
  dispatchEvent(event);
}

void BootstrapConfigLoader::handled() {
  // `_handled` never goes back to 0, which is why a second load needs a new loader.
  if (++_handled >= _expected) dispatchEventWith(BoostrapConfigEvent::COMPLETE);
}

}  // namespace match
