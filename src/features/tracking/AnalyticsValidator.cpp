#include "features/tracking/AnalyticsValidator.h"

#include <algorithm>
#include <cctype>
#include <regex>
#include <span>

#include "config/ModelManager.h"
#include "runtime/core/Log.h"
#include "runtime/core/Numbers.h"

namespace match {
namespace {

using rt::join;
using rt::Value;

// What the names of all products begin with.
constexpr std::string_view PRODUCTS = "com.orvo.velloran";

bool contains(std::string_view text, std::string_view part) {
  const auto isSame = [](char one, char other) { return std::tolower(one) == std::tolower(other); };
  return std::search(text.begin(), text.end(), part.begin(), part.end(), isSame) != text.end();
}

bool containsAny(std::string_view text, std::initializer_list<std::string_view> parts) {
  return std::any_of(parts.begin(), parts.end(), [&](std::string_view part) { return contains(text, part); });
}

bool isCostumePart(std::string_view id) {
  static const std::regex part("costume_[A-Za-z]+_([1-3]+|charge)");
  return std::regex_search(id.begin(), id.end(), part);
}

// ---- Rules

struct Record {
  const Value& values;
  // Given, not bought or used.
  bool isGift;
  std::string item = rt::toText(values["item_id"]);
  bool isCoins = AnalyticsValidator::itemIsCoins(item);
  bool isNonStorable = AnalyticsValidator::itemIsNonStorable(item);

  const Value& operator[](std::string_view field) const { return values[field]; }
};

std::string fault(std::string_view field, std::string_view what) {
  return join("Field '", field, "' ", what);
}
std::string fault(std::string_view field, std::string_view what, const Value& was) {
  return fault(field, join(what, ", but was ", rt::toText(was)));
}
std::string missing(std::string_view field) {
  return fault(field, "is missing");
}

bool readsAsZero(const Value& value) {
  return !value.isNone() && rt::toNumber(value) == 0;
}

std::string simple(const Record& record, std::string_view field) {
  if (!record.values.has(field)) return missing(field);
  return record[field].isNull() || rt::toText(record[field]).empty() ? fault(field, "should not be empty")
                                                                     : "";
}
std::string itemId(const Record& record) {
  return simple(record, "item_id");
}
std::string source(const Record& record) {
  return simple(record, "source");
}

std::string bundleId(const Record& record) {
  const bool isWrong = record.values.has("bundle_id") && !simple(record, "bundle_id").empty();
  return isWrong ? fault("bundle_id", "is optional, but should not be empty") : "";
}

std::string roomId(const Record& record) {
  const Value& room = record["room_id"];
  if (room.isAbsent()) return missing("room_id");
  const std::string text = rt::toText(room);
  const bool hasNumber = text.find_first_of("0123456789") != text.npos;
  return hasNumber ? "" : fault("room_id", "should be [letters]*(_)*[numbers]+ ", room);
}

std::string levelCd(const Record& record) {
  const Value& level = record["level_cd"];
  if (level.isAbsent()) return missing("level_cd");
  return rt::toNumber(level) <= 0 ? fault("level_cd", "should be greater than 0", level) : "";
}

std::string roundId(const Record& record) {
  const Value &room = record["room_id"], &round = record["round_id"];
  if (room.isAbsent()) return fault("round_id", "cannot be verified without field room_id");
  if (readsAsZero(room)) return "";
  if (round.isAbsent()) return missing("round_id");
  return rt::toNumber(round) < 0 ? fault("round_id", "should be greater or equal than 0", round) : "";
}

std::string hcBalIfAny(const Record& record) {
  const Value& balance = record["hc_bal"];
  return rt::toNumber(balance) < 0 ? fault("hc_bal", "should be greater than 0", balance) : "";
}
std::string hcBal(const Record& record) {
  return record.values.has("hc_bal") ? hcBalIfAny(record) : missing("hc_bal");
}

std::string coinsCurrency(const Record& record) {
  const Value& currency = record["currency_cd"];
  if (currency.isAbsent()) return missing("currency_cd");
  return currency == "coins" ? "" : fault("currency_cd", "should be 'coins'", currency);
}
std::string currencyCd(const Record& record) {
  if (record.isCoins) return coinsCurrency(record);
  const Value& currency = record["currency_cd"];
  return currency ? fault("currency_cd", "should be empty or not exist", currency) : "";
}

std::string coinsAmount(const Record& record) {
  const Value& amount = record["amount"];
  if (amount.isAbsent()) return missing("amount");
  return rt::toNumber(amount) <= 0 ? fault("amount", "should be a number greater than 0", amount) : "";
}
std::string amount(const Record& record) {
  if (record.isCoins) return coinsAmount(record);
  const Value& amount = record["amount"];
  return amount && !readsAsZero(amount) ? fault("amount", "should be 0 or not exist", amount) : "";
}

std::string quantity(const Record& record, bool isCoins) {
  const Value& quantity = record["item_qty"];
  if (quantity.isAbsent()) return missing("item_qty");
  const int count = rt::toInt(rt::toNumber(quantity));
  if (isCoins) return count == 1 ? "" : fault("item_qty", "for coins should be 1", quantity);
  if (contains(record.item, "unlimited"))
    return count == 1 ? "" : fault("item_qty", "for unlimited boosters should be 1", quantity);
  return count > 0 ? "" : fault("item_qty", "for items should be greater than 0", quantity);
}
std::string giftQty(const Record& record) {
  return quantity(record, record.isCoins);
}
std::string itemQty(const Record& record) {
  return quantity(record, false);
}

std::string itemBal(const Record& record) {
  const bool isCoins = record.isGift && record.isCoins;
  const Value &balance = record["item_bal"], &quantity = record["item_qty"];
  if (balance.isAbsent()) return isCoins || record.isNonStorable ? "" : missing("item_bal");
  if (isCoins) return fault("item_bal", "should not exist");
  if (record.isNonStorable) return fault("item_bal", "for non storable items should not exist");
  if (quantity.isAbsent()) return fault("item_bal", "cannot be validated without field item_qty");
  if (!record.isGift)
    return rt::toNumber(balance) < 0 ? fault("item_bal", "should be greater or equal than 0") : "";
  const bool isMore = quantity.isText() && balance.isText() ? quantity.text() > balance.text()
                                                            : rt::toNumber(quantity) > rt::toNumber(balance);
  return isMore ? fault("item_bal", "should be greater or equal than field item_qty") : "";
}

// The app's name, a sign, and the product's own.
bool isProduct(std::string_view text, std::string_view app) {
  for (size_t start = 0; start + app.size() + 1 < text.size(); ++start) {
    const bool isHere =
        std::equal(app.begin(), app.end(), text.begin() + static_cast<ptrdiff_t>(start),
                   [](char wanted, char letter) { return wanted == '.' || wanted == letter; });
    if (isHere && std::isalnum(static_cast<unsigned char>(text[start + app.size() + 1]))) return true;
  }
  return false;
}
std::string itemSku(const Record& record) {
  const Value& product = record["item_sku"];
  if (!product) return fault("item_sku", "is missing or empty");
  return isProduct(rt::toText(product), PRODUCTS)
             ? ""
             : fault("item_sku", join("should be ", PRODUCTS, ".nameOfBundle "), product);
}

using Rule = std::string (*)(const Record& record);
constexpr Rule GIFT[] = {bundleId, currencyCd, amount, giftQty, itemBal, hcBal, source};
constexpr Rule PURCHASE[] = {coinsCurrency, coinsAmount, itemSku, levelCd, roomId, hcBal, roundId};
constexpr Rule ITEM[] = {bundleId, coinsCurrency, coinsAmount, itemQty, levelCd,
                         roomId,   roundId,       hcBal,       itemBal};
constexpr Rule BOOSTER[] = {levelCd, roomId, roundId, hcBalIfAny, itemBal, itemQty};

struct Event {
  std::string_view id;
  std::span<const Rule> rules;
  // Without a name of the thing nothing else can be said.
  bool hasItem = true;
};
constexpr Event EVENTS[] = {{"GAME_BONUS", GIFT},
                            {"GAME_STOREBUY", PURCHASE, false},
                            {"GAME_ITEMBUY", ITEM},
                            {"GAME_POWERUP", BOOSTER}};

std::string faultsOf(const Event& event, const Record& record) {
  if (const std::string unnamed = event.hasItem ? itemId(record) : ""; !unnamed.empty())
    return unnamed + '\n';
  if (event.id == "GAME_POWERUP" && record.isNonStorable)
    return "Non-storable items should not be tracked with GAME_POWERUP\n";
  std::string all;
  for (const Rule rule : event.rules) {
    if (const std::string found = rule(record); !found.empty()) all += found + '\n';
  }
  return all;
}

}  // namespace

bool AnalyticsValidator::itemIsCoins(std::string_view id) {
  return containsAny(id, {"coins", "fb_connect", "first_launch"});
}

bool AnalyticsValidator::itemIsNonStorable(std::string_view id) {
  if (containsAny(id, {"unlimited", "keep_playing", "life", "ool", "oom", "everlast_medal", "play_again"}))
    return true;
  if (contains(id, "moves") && !contains(id, "extra")) return true;
  if (contains(id, "costume") && !isCostumePart(id)) return true;
  return contains(id, "perk") && !containsAny(id, {"pilgrim", "fourthofjuly", "mariachi", "golden"});
}

void AnalyticsValidator::validate(std::string_view id, const rt::Value& values) {
  if (!_enabled)
    _enabled =
        static_cast<bool>(ModelManager::instance().data(ModelManager::TRACKING_VALIDATOR_CONFIG)["enabled"]);
  const auto event =
      std::find_if(std::begin(EVENTS), std::end(EVENTS), [id](const Event& each) { return each.id == id; });
  if (!*_enabled || event == std::end(EVENTS)) return;
  const std::string faults = faultsOf(*event, Record{values, id == "GAME_BONUS"});
  if (!faults.empty()) throw DataForTrackingErrorException(faults);
}

}  // namespace match
