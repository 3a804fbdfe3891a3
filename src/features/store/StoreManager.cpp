#include "features/store/StoreManager.h"

#include <algorithm>

#include "app/NotificationType.h"
#include "app/device/PlatformUtil.h"
#include "config/GameConfig.h"
#include "config/ModelManager.h"
#include "features/profile/User.h"
#include "features/rewards/GrantLedger.h"
#include "features/tracking/TrackingManager.h"
#include "model/types/BoosterType.h"
#include "runtime/core/Text.h"

namespace match {
namespace {

constexpr std::string_view COINS = "coins", UNLIMITED_LIVES = "unlimited_lives";

bool isOneOfMany(std::string_view type) {
  constexpr std::string_view MANY[] = {StoreManager::BUNDLE,           StoreManager::CURRENCY,
                                       StoreManager::BOOSTER,          StoreManager::PREGAME_BOOSTER,
                                       StoreManager::POSTGAME_BOOSTER, StoreManager::COSTUME_CHARGE};
  return std::find(std::begin(MANY), std::end(MANY), type) != std::end(MANY);
}

ModelManager::Name catalogueFor(const User& user) {
  if (!GameConfig::PAYER_STORE) return ModelManager::STORE_CONFIG;
  return user.isPayer() ? ModelManager::STORE_CONFIG_PAYERS : ModelManager::STORE_CONFIG_NON_PAYERS;
}

// An entry of a promotion, as the data of a pack have it: its "type", perhaps a "subtype" or "powerup" that
// says more, as in its gifts, and its "amount".
void addCustom(const rt::Value& item, rt::Value& data) {
  const std::string subtype = item["powerup"].text(item["subtype"].text());
  const bool isTold = subtype == COINS || subtype == UNLIMITED_LIVES ||
                      BoosterType::boosterKind(subtype) != BoosterType::NOT_DEFINED;
  const std::string type = isTold ? subtype : item["type"].text();
  // Those of the sale itself are what it promises.
  if (type == COINS && data[COINS].integer() > 0) return;
  if (type.starts_with("costume")) {
    data.set("costume", "complete");
    data.set("costumeID", type.substr(type.find('_') + 1));
    return;
  }
  const std::string_view kind = BoosterType::boosterKind(type);
  if (kind != StoreManager::BOOSTER && kind != StoreManager::PREGAME_BOOSTER) {
    // Endless energy has its time under its own name.
    data.set(type, item[type] ? item[type] : item["amount"]);
    return;
  }
  rt::Value boosters = data[kind == StoreManager::BOOSTER ? "boosters" : "pregame_boosters"];
  boosters.set(type, item["amount"]);
}

// What a promotion sells comes in place of the pack's own coins, boosters and lives.
void replaceContents(StoreObjectDef& pack, const rt::Value& sale) {
  rt::Value data = pack.data.isObject() ? pack.data.clone() : rt::Value::object();
  data.set(UNLIMITED_LIVES, 0);
  for (const char* list : {"boosters", "pregame_boosters"}) data.set(list, rt::Value::object());
  data.set(COINS, sale[COINS].integer());
  for (const rt::Value& item : sale["items"].items()) addCustom(item, data);
  pack.amount = data[COINS].integer();
  pack.data = data;
}

}  // namespace

StoreManager::StoreManager(const Services& services) : _services(services) {}

void StoreManager::onCreated() {
  _payments = rt::make<PaymentManager>(
      *this, PaymentManager::Services{_services.bus, _services.ledger, _services.purchases, _services.user,
                                      _services.lockRotation});
  _storeTier = rt::make<StoreTierDef>(
      *this, StoreTierDef::Services{_services.bus, _services.clock, _services.questions, _services.user});
  _services.questions.itemForSale.answer(*this, [this](std::string_view type, std::string_view name) {
    const Item item = getStoreItem(type, name);
    return item ? rt::Value(item) : rt::Value();
  });
  _services.bus.once(NotificationType::RESET_STORE_FOR_PAYERS, *this, [this](rt::Event&) { init(); });
}

void StoreManager::keepAllIn(gs::Persistence& persistence) {
  keepIn(persistence);
  _payments->keepIn(persistence);
}

void StoreManager::init() {
  _items.clear();
  _originals = rt::Value::object();
  std::vector<std::string> skus;
  const rt::Value& catalogue = ModelManager::instance().data(catalogueFor(_services.user));
  for (const rt::Value& entry : catalogue.items()) {
    StoreObjectDef def;
    readRecord(def, entry);
    if (PlatformUtil::isAndroid()) def.sku = rt::lowerCase(def.sku);
    if (def.isForMoney() && !def.sku.empty()) skus.push_back(def.sku);
    _items.push_back(rt::make<AbstractStoreObject>(*this, std::move(def)));
  }
  _storeTier->refresh();
  _payments->giveWhatIsOwed();
  _services.purchases.sell(skus);
}

// ---- What is for sale

StoreManager::Item StoreManager::getStoreItem(std::string_view type, std::string_view name) const {
  const bool isOfTower = type == MYSTERY_TOWER_KEY || type == MYSTERY_TOWER_KEEP_PLAYING;
  if (isOfTower && !_services.questions.mysteryTowerPrices()) return nullptr;
  const auto found = std::find_if(_items.begin(), _items.end(), [&](const Item& item) {
    return item->type == type && (!isOneOfMany(type) || item->name == name);
  });
  return found != _items.end() && canGive(**found) ? *found : nullptr;
}

std::vector<StoreManager::Item> StoreManager::getStoreItems(std::string_view type) const {
  std::vector<Item> found;
  std::copy_if(_items.begin(), _items.end(), std::back_inserter(found),
               [&](const Item& item) { return item->type == type && canGive(*item); });
  return found;
}

StoreManager::Item StoreManager::getStoreObjectBySku(std::string_view sku) const {
  for (const std::string_view type : {CURRENCY, BUNDLE}) {
    const auto found = std::find_if(_items.begin(), _items.end(), [&](const Item& item) {
      return item->type == type && StoreTierDef::skuEqual(item->sku, sku);
    });
    if (!sku.empty() && found != _items.end()) return *found;
  }
  return nullptr;
}

StoreManager::Item StoreManager::getStoreObjectByTypeSku(std::string_view type, std::string_view sku) const {
  const Item found = getStoreObjectBySku(sku);
  return found && found->type == type && canGive(*found) ? found : nullptr;
}

// What costs coins may hold nothing, and do its work at once.
bool StoreManager::canGive(const StoreObjectDef& object) const {
  const rt::Value contents = contentsOf(object);
  return (contents.size() > 0 || !object.isForMoney()) && _services.ledger.isKept(contents);
}

// Each thing by itself, or those that are there would hide one that isn't.
bool StoreManager::canSell(const StoreObjectDef& pack, const rt::Value& sale) const {
  const auto with = [](StoreObjectDef object, const rt::Value& contents) {
    replaceContents(object, contents);
    return object;
  };
  StoreObjectDef empty;
  empty.type = BUNDLE;
  empty.currency_type = pack.currency_type;
  rt::Value things = sale["items"].isList() ? sale["items"].clone() : rt::Value::list();
  if (sale[COINS]) things.push(rt::Value::object({{"type", COINS}, {"amount", sale[COINS]}}));
  const StoreObjectDef whole = with(pack, sale);
  return canGive(whole) && !isOwned(whole) &&
         std::ranges::all_of(things.items(), [&](const rt::Value& thing) {
           return canGive(with(empty, rt::Value::object({{"items", rt::Value::list({thing})}})));
         });
}

bool StoreManager::canPurchase(int currentCoins, std::string_view storeItemType,
                               std::string_view storeItemID) const {
  const Item item = getStoreItem(storeItemType, storeItemID);
  return item && item->cost() <= currentCoins;
}

bool StoreManager::hasRoomFor(const StoreObjectDef& object) const {
  return _services.ledger.hasRoomFor(object.contents()) && !isOwned(object);
}

StoreTierDef& StoreManager::storeTier() {
  _storeTier->refreshBundles();
  return *_storeTier;
}

// Parts that come again are energy, so the ledger has room for a costume that the player has. That's also why
// single ones are sold to everybody.
bool StoreManager::isOwned(StoreObjectDef object, const rt::Value& sale) const {
  if (!sale.isNone()) replaceContents(object, sale);
  const rt::Value owned = _services.questions.costumes()["owned"];
  const rt::Value contents = object.contents();
  return std::ranges::any_of(contents.members(), [&](const auto& thing) {
    const auto& [content, amount] = thing;
    const bool isCostume = content.starts_with("costume:");
    if (!isCostume && content != GLAZEPASS) return false;
    // A costume that was asked for may still come, and a second pass holds in the next season.
    const double coming = isCostume ? _payments->onItsWay(content) : 0;
    const std::string_view name = GrantLedger::nameOf(content);
    if (owned[name.substr(0, name.find('_'))]["isComplete"] || (coming > 0 && !name.empty())) return true;
    const rt::Value things = rt::Value::object({{content, amount.number() + coming}});
    return _services.ledger.isKept(things) && !_services.ledger.hasRoomFor(things);
  });
}

bool StoreManager::isOfUse(const StoreObjectDef& pack) const {
  return !isOwned(pack) && (!pack.data["costume"] || _services.questions.areCostumesOpen());
}

void StoreManager::setFirstTimeShowInventory(bool is) {
  _firstTimeShowInventory = is;
  store();
}

// ---- Purchases

// Some things bring a time of unlimited lives besides; a pack of coins that holds more than coins doesn't.
int StoreManager::bonusLives(const StoreObjectDef& object) const {
  constexpr std::string_view MORE[] = {COINS,          "boosters",      "pregame_boosters",
                                       "globalEnergy", UNLIMITED_LIVES, "season_pass"};
  const bool isFull = object.type == CURRENCY && std::any_of(std::begin(MORE), std::end(MORE),
                                                             [&](auto key) { return object.data.has(key); });
  return object.includes_bonus <= 0 || isFull ? 0 : _services.questions.bonusLivesTime(object.bonus_tier);
}

rt::Value StoreManager::contentsOf(const StoreObjectDef& object) const {
  rt::Value contents = object.contents();
  const int seconds = bonusLives(object);
  if (seconds <= 0) return contents;
  // They go on from those of the pack itself.
  constexpr std::string_view OWN = "unlimited_lives:bought";
  const double own = contents[OWN].number();
  contents.remove(OWN);
  contents.set(rt::join(UNLIMITED_LIVES, ":tier", std::max(0, object.bonus_tier)), own + seconds);
  return contents;
}

bool StoreManager::execute(const AbstractStoreObject& object, int cost, std::string_view source) {
  if (cost < 0 || _services.user.lollipops() < cost || isOwned(object)) return false;
  // What is free for a while isn't stored up.
  const bool isFree = cost == 0 && _services.questions.isBoosterUnlimited(object.name);
  rt::Value contents = isFree ? rt::Value::object() : contentsOf(object);
  contents.set(COINS, contents[COINS].number() - cost);
  rt::Value facts = rt::Value::object({{"currency_type", "lollipops"}});
  if (!source.empty()) facts.set("source", source);
  if (object.type == COSTUME_CHARGE) addCharges(object, facts);
  const char* how = object.type == BUNDLE ? "purchase" : "spend";
  if (!_services.ledger.exchange(contents, how, {object.sku, object.sku})) return false;
  storeNow();
  if (object.type == POSTGAME_BOOSTER) activatePostGameBooster(object.name);
  if (!isFree && bonusLives(object) > 0)
    trackContents(object.sku, rt::Value::object({{std::string(UNLIMITED_LIVES), 1}}));
  tellBought(object, cost, facts);
  return true;
}

// What there was before belongs to it.
void StoreManager::addCharges(const StoreObjectDef& object, rt::Value facts) const {
  facts.set("name", object.name + "_perkRecharge");
  facts.set("item_qty", object.amount);
  facts.set("existing_charges", _services.questions.costumes()["owned"][object.name]["charges"]);
}

void StoreManager::rememberPaid(const std::string& sku, bool isCustom) {
  if (!isCustom)
    _lastPurchasedSku =
        _storeTier->getLargerSku(_storeTier->usualSku(_lastPurchasedSku), _storeTier->usualSku(sku));
  store();
  _services.user.becomePayer();
}

void StoreManager::tellPaid(const std::string& sku, const rt::Value& contents,
                            const std::string& transaction) {
  trackContents(sku, contents);
  const Item pack = getStoreObjectBySku(sku);
  if (pack)
    tellBought(*pack, pack->cost(), rt::Value::object({{"store_transaction_id", transaction}}),
               contents[COINS]);
  restoreOriginalStoreData(sku);
}

void StoreManager::tellBought(const AbstractStoreObject& object, int cost, const rt::Value& facts,
                              const rt::Value& paidCoins) const {
  rt::Value record = recordObject<StoreObjectDef>(object);
  // An answer that comes late finds the pack as the catalogue has it.
  if (paidCoins && object.type == CURRENCY) record.set("amount", paidCoins);
  if (paidCoins && object.data.has(COINS)) {
    rt::Value data = object.data.clone();
    data.set(COINS, paidCoins);
    record.set("data", data);
  }
  record.set("trackingName", object.trackingName);
  record.set("currentVariation", object.currentVariation);
  record.set("cost", cost);
  for (const auto& [name, fact] : facts.members()) record.set(name, fact);
  _services.bus.dispatchEventWith(NotificationType::STORE_BUY, false, record);
}

void StoreManager::trackContents(std::string_view sku, const rt::Value& contents) const {
  const rt::Value coins = std::to_string(_services.user.lollipops());
  for (const auto& [content, amount] : contents.members()) {
    // Whoever keeps costumes and the season pass tells of them.
    if (content == COINS || content.starts_with("costume") || content == GLAZEPASS) continue;
    const bool isLives = content.starts_with(UNLIMITED_LIVES);
    const std::string name(isLives ? UNLIMITED_LIVES : GrantLedger::nameOf(content));
    rt::Value bonus = rt::Value::object({{"bundle_id", sku},
                                         {"item_id", name},
                                         {"item_qty", isLives ? rt::Value(1) : amount},
                                         {"hc_bal", coins},
                                         {"source", "store"}});
    if (content.starts_with("booster:")) bonus.set("item_bal", _services.questions.boosters()[name]);
    if (content.starts_with("pregame_booster:"))
      bonus.set("item_bal", _services.questions.pregameBoosters()[name]);
    // Of energy what there was before.
    if (content == GLOBAL_ENERGY || content == INFINITE_GLOBAL_ENERGY)
      bonus.set("item_bal", _services.questions.globalEnergy() - contents[GLOBAL_ENERGY].integer());
    _services.questions.trackEvent(TrackingManager::GAME_BONUS, bonus);
  }
}

void StoreManager::activatePostGameBooster(std::string_view name) const {
  using Notification = NotificationType;
  struct Row {
    std::string_view name;
    Notification::Name event;
    bool isTier = false;
  };
  constexpr Row ROWS[] = {{"plus_extra_time", Notification::PLUS_EXTRA_TIME},
                          {"plus_extra_moves", Notification::PLUS_EXTRA_MOVES},
                          {"plus_extra_candle_moves", Notification::PLUS_EXTRA_CANDLE_MOVES},
                          {"keep_playing_1", Notification::KEEP_PLAYING},
                          {"keep_playing_2", Notification::KEEP_PLAYING_2, true},
                          {"keep_playing_3", Notification::KEEP_PLAYING_3, true},
                          {"keep_playing_4", Notification::KEEP_PLAYING_4, true},
                          {"keep_playing_mariachi", Notification::KEEP_PLAYING_MARIACHI}};
  _services.bus.dispatchEventWith(Notification::CONTINUED);
  const auto row =
      std::find_if(std::begin(ROWS), std::end(ROWS), [&](const Row& each) { return each.name == name; });
  if (row == std::end(ROWS)) return;
  const bool hasTiers = GameConfig::desperationTiersEnabled(_services.user.unlockedLevelIdPure());
  const bool isMariachi = row->event == Notification::KEEP_PLAYING_MARIACHI;
  _services.bus.dispatchEventWith(row->isTier && !hasTiers ? Notification::KEEP_PLAYING : row->event, false,
                                  isMariachi ? rt::Value::object({{"fromMariachi", true}}) : rt::Value());
}

// ---- Promotions

void StoreManager::setupCustomStoreObjectFromCRMData(AbstractStoreObject& storeObject,
                                                     const rt::Value& customData) {
  const std::string& sku = storeObject.sku;
  if (!isCustom(sku))
    _originals.set(sku, rt::Value::object({{"amount", storeObject.amount}, {"data", storeObject.data}}));
  replaceContents(storeObject, customData);
}

void StoreManager::restoreOriginalStoreData(std::string_view sku) {
  const rt::Value original = _originals[sku];
  if (!original) return;
  _originals.remove(sku);
  const Item pack = getStoreObjectBySku(sku);
  if (!pack) return;
  pack->amount = original["amount"].integer();
  pack->data = original["data"];
}

// ---- What is kept

rt::Value StoreManager::persist(std::string_view) {
  return rt::Value::object(
      {{"_lastPurchasedSku", _lastPurchasedSku}, {"_firstTimeShowInventory", _firstTimeShowInventory}});
}

void StoreManager::recover(std::string_view, uint32_t, const rt::Value& blob) {
  _lastPurchasedSku = blob["_lastPurchasedSku"].text(_lastPurchasedSku);
  _firstTimeShowInventory = _firstTimeShowInventory || blob["_firstTimeShowInventory"].boolean();
}

}  // namespace match
