/*
 * Keeps records in numbered page files until they have arrived, so that they outlast a restart.
 * put() adds to the last page, add() marks new records as under way, and then onArrived() removes
 * them or onFailed() lets them wait again. takeWaiting() hands out what waits, a page at a time.
 * Changes gather in the open pages, and settle() decides which are written and which empty ones
 * are dropped.
 */
#include "features/tracking/server/AnalyticsSharedObject.h"

#include <cstdlib>

#include "app/StringUtil.h"
#include "runtime/core/Json.h"
#include "runtime/core/Log.h"

namespace match {
namespace {

// The prefix has a dash that CACHE lacks, so the constructor's listing doesn't take the single
// file for a page.
constexpr const char *CACHE = "analyticsHooksCache", *PAGE = "analyticsHooksCache-";
constexpr size_t PAGE_SIZE = 50;
// Who never gets through, say because they block the analysts' address, forgets the oldest.
constexpr size_t MOST_PAGES = 400;

std::string keyOf(size_t index) {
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

AnalyticsSharedObject::AnalyticsSharedObject(rt::System& system) : _system(system) {
  // Pages are only noted by number here; read() opens each file when it is first needed.
  for (const std::string& file : system.data.list("values"))
    if (file.starts_with(PAGE)) _pages[std::atoi(file.c_str() + std::string_view(PAGE).size())];
  takeOver();
}

void AnalyticsSharedObject::takeOver() {
  rt::KeyValueFile cache(_system.data, CACHE, &_system.vault);
  if (cache.get("migrated") && cache.values().size() == 1) return;
  for (const auto& [key, record] : cache.values().members())
    if (record.isObject()) put(record);
  if (!cache.get("migrated")) {
    const rt::KeyValueFile old(_system.data, "device", &_system.vault);
    for (size_t i = 0; old.has(keyOf(i)); ++i)
      put(readOld(old.get(keyOf(i)).text(), old.get(rt::join("JSON[", i, ']'))));
  }
  settle();
  // After the pages, so that none is missing whenever the game ends.
  cache.clear();
  cache.set("migrated", true);
  cache.flushLater(*this);
}

// ---- Pages

rt::KeyValueFile& AnalyticsSharedObject::read(Pages::value_type& page) {
  auto& [number, state] = page;
  if (!state.file) {
    state.file.emplace(_system.data, rt::join(PAGE, number), &_system.vault);
    // It may have been left behind.
    state.isChanged = state.file->values().size() == 0;
  }
  return *state.file;
}

AnalyticsSharedObject::Page& AnalyticsSharedObject::pageWithRoom() {
  // Only the last page is filled, even when older ones have gaps, so the lowest number is the
  // oldest page.
  const bool hasRoom = !_pages.empty() && read(*_pages.rbegin()).values().size() < PAGE_SIZE;
  if (!hasRoom) read(*_pages.try_emplace(_pages.empty() ? 0 : _pages.rbegin()->first + 1).first);
  return _pages.rbegin()->second;
}

AnalyticsSharedObject::Keys::value_type AnalyticsSharedObject::put(const rt::Value& record) {
  Page& page = pageWithRoom();
  // Removals leave gaps, so the count may name a taken key: with hooks[0] gone from three, the
  // count is 2, hooks[2] exists, and hooks[3] is used.
  size_t index = page.file->values().size();
  while (page.file->has(keyOf(index))) ++index;
  page.file->set(keyOf(index), record);
  page.hasNews = true;
  // Built before forgetOldest(), which may put records of its own and so add a page.
  const Keys::value_type key(_pages.rbegin()->first, keyOf(index));
  if (_pages.size() > MOST_PAGES) forgetOldest();
  return key;
}

// What was paid stays.
void AnalyticsSharedObject::forgetOldest() {
  const rt::Value records = read(*_pages.begin()).values();
  drop(_pages.begin());
  for (const auto& [key, record] : records.members())
    if (record["product_id"]) put(record);
}

void AnalyticsSharedObject::drop(Pages::iterator page) {
  read(*page).removeLater(*this);
  _pages.erase(page);
}

void AnalyticsSharedObject::settle() {
  for (auto next = _pages.begin(); next != _pages.end();) {
    const auto place = next++;
    Page& page = place->second;
    // New records are written at once. Other changes wait until nothing of the page is under way,
    // so several answers can share one write.
    if (!page.hasNews && (!page.isChanged || !page.underWay.empty())) continue;
    page.hasNews = page.isChanged = false;
    // The last page stays even when it is empty, so that put() can go on in it.
    if (page.file->values().size() > 0 || next == _pages.end())
      page.file->flushLater(*this);
    else
      drop(place);
  }
}

// ---- What is on its way

AnalyticsSharedObject::Keys AnalyticsSharedObject::add(const rt::Value::List& records) {
  Keys keys;
  for (const rt::Value& record : records) {
    // Records beyond the budget get no key: they are sent once but not kept.
    if (_budget >= MOST) break;
    keys.push_back(put(record));
    ++_budget;
  }
  settle();
  // Marked so that takeWaiting() doesn't hand them out a second time before their answer.
  for (const auto& [page, key] : keys) _pages[page].underWay.insert(key);
  return keys;
}

void AnalyticsSharedObject::onArrived(const Keys& keys) {
  for (const auto& [number, key] : keys) {
    --_budget;
    const auto page = _pages.find(number);
    // The page may have been forgotten while the request was under way.
    if (page == _pages.end()) continue;
    page->second.file->remove(key);
    page->second.underWay.erase(key);
    page->second.isChanged = true;
  }
  settle();
}

// The analysts want to know of sessions that were played offline.
void AnalyticsSharedObject::onFailed(const Keys& keys) {
  for (const auto& [number, key] : keys) {
    const auto page = _pages.find(number);
    if (page == _pages.end()) continue;
    page->second.underWay.erase(key);
    rt::KeyValueFile& file = *page->second.file;
    if (!file.get(key)["sessionType"]) continue;
    rt::Value record = file.get(key).clone(), facts = rt::parseJson(record["JSON"].text());
    facts.set("connexion", "offline");
    record.set("JSON", rt::writeJson(facts));
    file.set(key, record);
    page->second.isChanged = true;
  }
  settle();
}

AnalyticsSharedObject::Records AnalyticsSharedObject::takeWaiting() {
  Records waiting;
  // Pages 0 and 1 come in two calls; a third finds nothing and sets _next back to 0, so the next
  // round starts at the front. What fails on a page already passed waits for that round.
  for (auto page = _pages.lower_bound(_next); page != _pages.end() && waiting.empty(); ++page) {
    for (const auto& [key, record] : read(*page).values().members())
      if (record.isObject() && page->second.underWay.insert(key).second)
        waiting.push_back({{page->first, key}, record});
    _next = page->first + 1;
  }
  if (waiting.empty()) _next = 0;
  return waiting;
}

}  // namespace match
