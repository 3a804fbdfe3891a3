/*
 * Works out what a catalogue entry brings, what it costs and how it is paid for. contents()
 * unpacks bundles and coin packs from their free-form data and names other things by their type,
 * all into one object of amounts by key. AbstractStoreObject adds the sale: buy() takes coins
 * through StoreManager::execute(), while requestPayment() passes what costs dollars on to the
 * payments.
 */
#include "features/store/AbstractStoreObject.h"

#include <algorithm>
#include <cmath>

#include "features/store/StoreManager.h"
#include "model/types/BoosterType.h"
#include "runtime/core/Log.h"

namespace match {
namespace {

constexpr double HOUR = 3600;

// Sums up under one key, so a thing named twice in a pack isn't lost. Amounts of zero or less
// leave no key at all, which is why the callers add without checking first.
void add(rt::Value& contents, const std::string& what, double amount) {
  if (amount > 0) contents.set(what, contents[what].number() + amount);
}

// "complete" with an id, or an id alone, is a whole costume; "any" a part of any one; "id_3" its third part.
void addCostume(rt::Value& contents, const rt::Value& data) {
  const std::string what = data["costume"].text(), id = data["costumeID"].text();
  // The last underscore parts the id from the piece: "fox_3" adds "costume_part:fox_3", while
  // "fox_all" and plain "fox" both add "costume:fox".
  const size_t stroke = what.rfind('_');
  const std::string part = stroke == std::string::npos ? "" : what.substr(stroke + 1);
  if (what == "complete")
    add(contents, "costume:" + id, 1);
  else if (what == "any" || (!part.empty() && part != "all"))
    add(contents, "costume_part:" + what, 1);
  else if (!what.empty())
    add(contents, "costume:" + what.substr(0, stroke), 1);
}

rt::Value contentsOfPack(const StoreObjectDef& pack) {
  const rt::Value& data = pack.data;
  rt::Value contents = rt::Value::object();
  add(contents, "coins", data["coins"].number());
  for (const auto& [list, kind] :
       {std::pair("boosters", "booster:"), std::pair("pregame_boosters", "pregame_booster:")})
    for (const auto& [name, count] : data[list].members()) add(contents, kind + name, count.number());
  // The catalogue counts these in hours, so 2 becomes 7200. The unlimited boosters below are taken
  // over as they stand.
  add(contents, "unlimited_lives:bought", data["unlimited_lives"].number() * HOUR);
  for (const std::string_view id :
       {BoosterType::UNLIMITED_RAINBOW, BoosterType::UNLIMITED_BOMB, BoosterType::UNLIMITED_PLUS_MOVES})
    add(contents, rt::join("unlimited_booster:", id), data[id].number());
  for (const std::string_view kind : {StoreManager::GLOBAL_ENERGY, StoreManager::INFINITE_GLOBAL_ENERGY})
    add(contents, std::string(kind), data[kind].number());
  if (data["glazepass"]) add(contents, "glazepass", 1);
  addCostume(contents, data);
  // Of a plain pack of coins, whatever comes with them.
  constexpr const char* OTHERS[] = {"coins", "pregame_boosters", "boosters", "unlimited_lives"};
  // Asks whether a key is there, not how much it holds. Without this check a pack with 500 coins
  // in both its data and its amount would bring 1000, since add() sums up.
  const bool isPlain =
      std::none_of(std::begin(OTHERS), std::end(OTHERS), [&](const char* key) { return data.has(key); });
  if (isPlain && pack.type == StoreManager::CURRENCY) add(contents, "coins", pack.amount);
  return contents;
}

}  // namespace

std::span<const Field<StoreObjectDef>> StoreObjectDef::fields() {
  using Def = StoreObjectDef;
  // Static, because the returned span only points to the array and must outlive the call.
  static constexpr Field<Def> all[] = {field<&Def::type>("type"),
                                       field<&Def::name>("name"),
                                       field<&Def::display_name>("display_name"),
                                       field<&Def::price_per_unit>("price_per_unit"),
                                       field<&Def::currency_type>("currency_type"),
                                       field<&Def::amount>("amount"),
                                       field<&Def::description>("description"),
                                       field<&Def::asset>("asset"),
                                       field<&Def::visible>("visible"),
                                       field<&Def::includes_bonus>("includes_bonus"),
                                       field<&Def::bonus_tier>("bonus_tier"),
                                       field<&Def::data>("data"),
                                       field<&Def::sku>("sku"),
                                       field<&Def::variations>("variations")};
  return all;
}

rt::Value StoreObjectDef::contents() const {
  if (type == StoreManager::BUNDLE || type == StoreManager::CURRENCY) return contentsOfPack(*this);
  rt::Value contents = rt::Value::object();
  // It does its work at once and is never owned.
  if (type == StoreManager::POSTGAME_BOOSTER) return contents;
  // A type that is its own boosterKind() gets a key of its own below, ahead of the test for named
  // things.
  const bool isUnlimited = BoosterType::boosterKind(type) == type;
  const bool isNamed = type == StoreManager::BOOSTER || type == StoreManager::PREGAME_BOOSTER ||
                       type == StoreManager::COSTUME_CHARGE;
  add(contents, isUnlimited ? "unlimited_booster:" + type : isNamed ? type + ':' + name : type, amount);
  return contents;
}

AbstractStoreObject::AbstractStoreObject(StoreManager& store, StoreObjectDef def)
    : StoreObjectDef(std::move(def)), trackingName(name), _store(store) {}

int AbstractStoreObject::cost() const {
  // Rounds halves up to whole units: 4.99 becomes 5, and 2.5 becomes 3.
  return static_cast<int>(std::floor(price() + 0.5));
}

bool AbstractStoreObject::buy(const std::function<void()>& callback, int costOverride,
                              std::string_view source) {
  // An override of 0 stands for none, so cost() is charged then; a dollar price can't be charged
  // in coins, hence the refusal.
  if (costOverride == 0 && isForMoney()) return false;
  if (!_store.execute(*this, costOverride ? costOverride : cost(), source)) return false;
  if (callback) callback();
  return true;
}

void AbstractStoreObject::requestPayment() {
  if (isForMoney()) _store.payments().request(*this);
}

// Until this has run, currentVariation is NaN and isPriceIncreased() is false.
void AbstractStoreObject::setCurrentVariation(int failCount) {
  const rt::Value& costs = variations["numFails"];
  // The list starts at one failure: with 9, 12, 15 and two failures, costs[1] gives 12. Where this
  // finds no price the last entry holds, and without any entries cost() does.
  double price = failCount > 0 ? costs[failCount - 1].number() : 0;
  if (price == 0 && costs.size() > 0) price = costs[costs.size() - 1].number();
  currentVariation = price != 0 ? price : cost();
  // Built from name and not from the former trackingName, so repeated calls don't pile up
  // suffixes.
  trackingName = rt::join(name, '_', failCount);
}

}  // namespace match
