#include "features/tracking/StoreTracking.h"

#include "app/NotificationType.h"
#include "app/device/PlatformUtil.h"
#include "config/GameConfig.h"
#include "config/ModelManager.h"
#include "features/profile/User.h"
#include "features/rewards/GrantLedger.h"
#include "features/screens/ScreenID.h"
#include "features/season/SeasonPassManager.h"
#include "features/tracking/TrackingRecords.h"
#include "gs/analytics/MTXTrackingData.h"
#include "model/types/BoosterType.h"
#include "runtime/core/Text.h"

namespace match {
namespace {

using Track = TrackingManager;

constexpr std::string_view HARD_CURRENCY = "coins", UNLIMITED_LIVES = "unlimited_lives";
// Of a service that only plays the store.
constexpr std::string_view NO_VENDOR = "fake";

constexpr std::pair<std::string_view, std::string_view> TIERS[] = {{"keep_playing_1", "tierOne"},
                                                                   {"keep_playing_2", "tierTwo"},
                                                                   {"keep_playing_3", "tierThree"},
                                                                   {"keep_playing_4", "tierFour"}};

User& player() {
  return *User::current();
}

// What a continue brings besides moves; absent for everything else, and where there are no tiers.
rt::Value tierOf(const rt::Value& bought) {
  if (bought["type"].text() != StoreManager::POSTGAME_BOOSTER ||
      !GameConfig::desperationTiersEnabled(player().unlockedLevelIdPure()))
    return {};
  const rt::Value& tiers = ModelManager::instance().data(ModelManager::DESPERATION_TIER_CONFIG);
  for (const auto& [name, tier] : TIERS)
    if (bought["name"].text() == name) return tiers[tier];
  return {};
}

}  // namespace

void StoreTracking::onCreated() {
  rt::EventDispatcher& bus = _services.bus;
  bus.on<&StoreTracking::onStoreBuy>(NotificationType::STORE_BUY, *this);
  // Bought or not, the next thing comes from somewhere else.
  bus.on(NotificationType::PURCHASE_COMPLETE, *this,
         [this](rt::Event&) { _services.tracking.fromInventory = false; });
  bus.on<&StoreTracking::onPurchaseSuccess>(NotificationType::PURCHASE_SUCCESS, *this);
  bus.on<&StoreTracking::onCrmCoinReceived>(NotificationType::CRM_COIN_RECEIVED, *this);
  bus.on<&StoreTracking::onCrmGiftReceived>(NotificationType::CRM_GIFT_RECEIVED, *this);
}

bool StoreTracking::isInLevel() const {
  return _services.screen() == ScreenID::GAME_MAIN_SCREEN;
}

rt::Value StoreTracking::place() const {
  const std::string room = isInLevel() ? _services.tracking.roomId() : "0";
  rt::Value record = rt::Value::object({{Track::LEVEL_CD, player().services().record.currentLevel()},
                                        {Track::EPISODE_ID, room},
                                        {Track::ROOM_VER, Track::getRoomVer(room)}});
  if (isInLevel()) record.set(Track::GAME_ID, TrackingRecords::attempts());
  return record;
}

rt::Value StoreTracking::getItemBal(std::string_view item) const {
  const std::string_view kind = BoosterType::boosterKind(item);
  if (kind == StoreManager::BOOSTER) return _services.questions.boosters()[item].integer();
  if (kind == StoreManager::PREGAME_BOOSTER) return _services.questions.pregameBoosters()[item].integer();
  return {};
}

// ---- Purchases

void StoreTracking::onStoreBuy(rt::Event& event) {
  const rt::Value& bought = event.data();
  rt::Value record = place();
  record.set(Track::CURRENCY_CD, HARD_CURRENCY);
  record.set(Track::HARD_CURRENCY_BALANCE, std::to_string(player().lollipops()));
  if (bought["currency_type"].text() == "dollars") return trackPayment(bought, record);
  if (tierOf(bought)) return trackTier(bought, record);
  trackItem(bought, record);
}

void StoreTracking::trackPayment(const rt::Value& bought, rt::Value record) const {
  const rt::Value& data = bought["data"];
  const bool isBundle = bought["type"].text() == StoreManager::BUNDLE;
  record.set(Track::ITEM_SKU, bought["sku"]);
  record.set(Track::AMOUNT, isBundle && data[HARD_CURRENCY] ? data[HARD_CURRENCY] : bought["amount"]);
  record.set("store_transaction_id", bought["store_transaction_id"]);
  if (_services.questions.isFromSummaryOffer()) record.set("fromOfferSummary", true);
  const bool isPass = rt::lowerCase(bought["sku"].text()) == SeasonPassManager::SKU;
  if (isPass && !_services.questions.seasonPassId().empty()) {
    record.set("glaze_level_final", _services.questions.seasonPassLevel());
    record.remove(Track::AMOUNT);
    record.set(Track::HARD_CURRENCY_BALANCE, "");
  }
  _services.tracking.trackEvent(Track::GAME_STOREBUY, record);
}

// One record for each thing; together they cost what was paid.
void StoreTracking::trackTier(const rt::Value& bought, const rt::Value& record) const {
  const rt::Value tier = tierOf(bought);
  const int others = static_cast<int>(tier.size()) - 1;
  for (const rt::Value& item : tier.items()) {
    const bool isMoves = item["bonusType"].text() == "moves";
    const std::string type = isMoves ? "moves" : item["type"].text();
    player().addSeenStorableBooster(type);
    rt::Value each = record.clone();
    each.set(Track::BUNDLE_ID, bought["name"]);
    each.set(Track::AMOUNT, isMoves ? bought["cost"].integer() - others : 1);
    each.set(Track::ITEM_ID, isMoves ? type : "kp_" + type);
    each.set(Track::ITEM_QTY, item["amount"]);
    if (BoosterType::boosterKind(type) == StoreManager::BOOSTER)
      each.set(Track::ITEM_BALANCE, getItemBal(type));
    _services.tracking.trackEvent(Track::GAME_ITEMBUY, each);
  }
}

void StoreTracking::trackItem(const rt::Value& bought, rt::Value record) const {
  const std::string& name = bought["name"].text();
  record.set(Track::ITEM_ID, name);
  record.set(Track::ITEM_QTY, bought["amount"]);
  // What was charged, also when the price was raised.
  record.set(Track::AMOUNT, bought["cost"]);
  record.set(Track::ITEM_BALANCE, getItemBal(name));
  addDetails(bought, record);
  _services.tracking.trackEvent(Track::GAME_ITEMBUY, record);
}

void StoreTracking::addDetails(const rt::Value& bought, rt::Value& record) const {
  const std::string& type = bought["type"].text();
  const GameQuestions& questions = _services.questions;
  if (type == StoreManager::COSTUME_CHARGE && questions.globalEnergy() < 0) {
    record.set(Track::ITEM_QTY, bought["item_qty"]);
    record.set("existing_charges", bought["existing_charges"]);
    for (const char* key : {Track::CURRENCY_CD, Track::AMOUNT}) record.remove(key);
  } else if (type == StoreManager::GLOBAL_ENERGY || type == StoreManager::INFINITE_GLOBAL_ENERGY) {
    record.set(Track::COSTUME_ID, questions.costumes()["worn"]);
  } else if (type == StoreManager::MYSTERY_TOWER_KEY) {
    record.set(Track::ITEM_BALANCE, questions.mysteryTowerKeys());
  } else if (type == StoreManager::MYSTERY_TOWER_KEEP_PLAYING) {
    record.remove(Track::ITEM_ID);
    const rt::Value prices = questions.mysteryTowerPrices();
    for (size_t i = 0; i < prices.size(); ++i)
      if (prices[i] == bought["cost"])
        record.set(Track::ITEM_ID, rt::join(bought["name"].text(), '_', i + 1));
  } else if (type == StoreManager::GRULOK_KEEP_PLAYING) {
    record.set(Track::EVENT_ID, questions.grulokTrackingId());
    record.set(Track::ITEM_ID, "grulok_play_again");
  } else if (type == StoreManager::LIFE) {
    if (_services.screen() == ScreenID::MAP_TEST_SCREEN) record.set(Track::EPISODE_ID, 0);
  } else {
    player().addSeenStorableBooster(bought["name"].text());
    if (!record.has(Track::ITEM_BALANCE)) record.remove(Track::ITEM_QTY);
    if (!_services.tracking.fromInventory) return;
    record.set(Track::ITEM_ID, "inv_" + record[Track::ITEM_ID].text());
    record.set(Track::ROOM_VER, 0);
  }
}

// ---- Real money

void StoreTracking::onPurchaseSuccess(rt::Event& event) {
  const rt::Value& paid = event.data();
  const auto* pack = paid["storeObject"].instance<AbstractStoreObject>();
  if (!pack || paid["vendor"].text() == NO_VENDOR) return;
  if (pack->price() > 0) return _services.tracking.trackMTX(pack->sku, getMTXTrackingData(*pack, paid));
  _services.tracking.trackEvent(Track::GAME_BONUS,
                                rt::Value::object({{Track::CURRENCY_CD, pack->name},
                                                   {Track::AMOUNT, pack->amount},
                                                   {Track::ITEM_ID, pack->sku},
                                                   {Track::ITEM_BALANCE, getItemBal(pack->name)}}));
}

rt::Value StoreTracking::getMTXTrackingData(const AbstractStoreObject& pack,
                                            const rt::Value& transaction) const {
  const PurchaseService::Product* product = _services.store.purchases().product(pack.sku);
  rt::Value record = rt::Value::object({{"productId", pack.sku},
                                        {"quantity", 1},
                                        {"storeTransactionId", transaction["transaction"]},
                                        {"productDetails", getProductDetails(transaction["contents"])}});
  // Where the store hasn't told its own price, the analysts know that of the catalogue.
  if (product) {
    record.set("loccurrCd", gs::MTXTrackingData::currencyOf(product->currency, product->symbol));
    record.set("loccurrVal", product->symbol + product->price);
    record.set("loccountryCd", product->country);
  }
  if (!PlatformUtil::isPhone()) return record;
  const gs::MTXTrackingData proof = gs::MTXTrackingData::createWithTransaction(
      transaction["answer"], rt::Value::object(), PlatformUtil::isAmazon());
  record.set("responseCode", proof.responseCode);
  record.set("storeTransactionId", proof.storeTransactionId);
  record.set("isAmazon", proof.isAmazon);
  return record;
}

rt::Value StoreTracking::getProductDetails(const rt::Value& contents) const {
  rt::Value items = rt::Value::list();
  for (const auto& [content, amount] : contents.members()) {
    const bool isCostume = content.starts_with("costume:"), isLives = content.starts_with(UNLIMITED_LIVES);
    const std::string type(isLives ? UNLIMITED_LIVES : GrantLedger::nameOf(content));
    // Their time is the same for everybody.
    const bool isOne = isCostume || isLives;
    items.push(
        rt::Value::object({{Track::TYPE, isCostume ? "costume_" + type : type},
                           {Track::QUANTITY, isOne ? rt::Value("1") : rt::Value(rt::toText(amount))}}));
  }
  rt::Value details = place();
  details.set(Track::ITEMS, items);
  for (const char* key : {Track::LEVEL_CD, Track::GAME_ID})
    if (details.has(key)) details.set(key, rt::toText(details[key]));
  return details;
}

// ---- Promotions

void StoreTracking::onCrmCoinReceived(rt::Event& event) {
  const rt::Value& gift = event.data();
  _services.tracking.trackEvent(Track::GAME_BONUS, rt::Value::object({{Track::CURRENCY_CD, HARD_CURRENCY},
                                                                      {Track::ITEM_ID, "crm_coins"},
                                                                      {Track::ITEM_QTY, 1},
                                                                      {Track::AMOUNT, gift["amount"]},
                                                                      {Track::BUNDLE_ID, gift["bundle_id"]},
                                                                      {Track::SOURCE, "crm"}}));
}

void StoreTracking::onCrmGiftReceived(rt::Event& event) {
  const rt::Value& gift = event.data();
  const std::string booster = gift["id"].text();
  player().addSeenStorableBooster(booster);
  _services.tracking.trackEvent(Track::GAME_BONUS,
                                rt::Value::object({{Track::ITEM_ID, booster},
                                                   {Track::ITEM_QTY, gift["number"]},
                                                   {Track::ITEM_BALANCE, getItemBal(booster)},
                                                   {Track::BUNDLE_ID, gift["bundle_id"]},
                                                   {Track::SOURCE, "crm"}}));
}

}  // namespace match
