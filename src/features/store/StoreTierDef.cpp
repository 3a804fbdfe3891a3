#include "features/store/StoreTierDef.h"

#include <algorithm>

#include "app/NotificationType.h"
#include "app/device/PlatformUtil.h"
#include "config/GameConfig.h"
#include "config/ModelManager.h"
#include "config/TimeFormat.h"
#include "features/profile/User.h"
#include "features/store/StoreManager.h"
#include "runtime/core/Log.h"
#include "runtime/core/Text.h"

namespace match {
namespace {

constexpr std::string_view PREFIX = "com.orvo.velloran.";
// On iOS that product had to be made anew.
constexpr int TRANSLATE_IOS_NUMBER = 6;
constexpr std::string_view IOS_NUMBER = "5_2";

void dropFirst(std::vector<std::string>& skus) {
  if (!skus.empty()) skus.erase(skus.begin());
}

}  // namespace

void StoreTierDef::onCreated() {
  _services.bus.on<&StoreTierDef::refresh>(NotificationType::GS_CONFIG_CHANGE, *this);
}

void StoreTierDef::refresh() {
  const bool isForPayers = GameConfig::PAYER_STORE && _services.user.isPayer();
  _config = ModelManager::instance().data(isForPayers ? ModelManager::STORE_TIER_PAYERS_CONFIG
                                                      : ModelManager::STORE_TIER_CONFIG);
  _currencies = replaced(_config["currencies"], false);
  _tiers.clear();
  for (const rt::Value& tier : _config["tiers"].items()) _tiers.push_back({{}, replaced(tier["currencies"])});
  if (_tiers.empty()) _tiers.emplace_back();
  _extend.currencies = replaced(_config["extend"]["currencies"]);
  refreshBundles();
}

void StoreTierDef::refreshBundles() {
  const std::string special = getSpecialBundle()["sku"].text();
  for (size_t i = 0; i < _tiers.size(); ++i) {
    std::vector<std::string>& bundles = _tiers[i].bundles = replaced(_config["tiers"][i]["bundles"]);
    if (!special.empty() && !bundles.empty()) bundles.front() = special;
  }
  _extend.bundles = replaced(_config["extend"]["bundles"]);
  if (!special.empty()) _extend.bundles.insert(_extend.bundles.begin(), special);
}

std::vector<std::string> StoreTierDef::replaced(const rt::Value& skus, bool checkIos) const {
  std::vector<std::string> result;
  for (const rt::Value& sku : skus.items()) result.push_back(replaceSku(sku.text(), checkIos));
  return result;
}

rt::Value StoreTierDef::getSpecialBundle() const {
  const double now = TimeFormat::timestamp(_services.clock);
  const int level = _services.user.unlockedLevelIdPure();
  for (const rt::Value& special : _config["specialBundleReplacement"].items()) {
    if (special["startTime"].number() < now && now <= special["endTime"].number() &&
        special["minLevel"].integer() < level && level <= special["maxLevel"].integer())
      return special;
  }
  return {};
}

std::string StoreTierDef::replaceSku(std::string_view sku, bool checkIos) const {
  std::string result(sku);
  if (GameConfig::PAYER_STORE) return result;
  if (checkIos && PlatformUtil::isiOS()) result = _config["iosReplacement"][result].text(result);
  if (GameConfig::STORE_SKU_CN) result = _config["cnReplacement"][result].text(result);
  return result;
}

bool StoreTierDef::skuEqual(std::string_view sku1, std::string_view sku2) {
  return PlatformUtil::isAndroid() ? rt::lowerCase(sku1) == rt::lowerCase(sku2) : sku1 == sku2;
}

// The nearer to the top of a tier, the more it belongs there; packs of coins say more than bundles.
std::optional<size_t> StoreTierDef::tierOf(std::string_view lastPurchasedSku) const {
  size_t best = std::numeric_limits<size_t>::max();
  std::optional<size_t> tier;
  const auto isBought = [&](std::string_view sku) { return skuEqual(sku, lastPurchasedSku); };
  for (size_t i = 0; i < _tiers.size(); ++i) {
    const rt::Value& bundles = _config["tiers"][i]["bundles"];
    for (size_t place = 0; place < bundles.size(); ++place)
      if (place < best && isBought(bundles[place].text())) best = place, tier = i;
    const std::vector<std::string>& currencies = _tiers[i].currencies;
    for (size_t place = 0; place < currencies.size(); ++place)
      if (place <= best && isBought(currencies[place])) best = place, tier = i;
  }
  return tier;
}

StoreTierDef::Tier StoreTierDef::getConditionalTier(std::string_view lastPurchasedSku, int minAmount) const {
  if (_tiers.empty()) return {};
  const size_t index = tierOf(usualSku(lastPurchasedSku)).value_or(0);
  Tier tier = _tiers[index];
  const auto isTooSmall = [&](const std::string& sku) {
    const StoreManager::Item pack = _store.getStoreObjectByTypeSku(StoreManager::CURRENCY, sku);
    return pack && pack->amount < minAmount;
  };
  const auto small =
      static_cast<size_t>(std::count_if(tier.currencies.begin(), tier.currencies.end(), isTooSmall));
  if (small > 0) tier.currencies = _tiers[std::min(index + small, _tiers.size() - 1)].currencies;
  if (_services.questions.isSeasonPassOffered()) {
    tier.currencies.resize(std::min<size_t>(1, tier.currencies.size()));
  } else {
    dropFirst(tier.bundles);
    dropFirst(tier.currencies);
  }
  return tier;
}

std::string StoreTierDef::usualSku(std::string_view sku) const {
  const auto isIt = [sku](const rt::Value& special) { return skuEqual(special["sku"].text(), sku); };
  if (const rt::Value running = getSpecialBundle(); running && isIt(running))
    return running["lastPurchasedSku"].text();
  if (tierOf(sku)) return std::string(sku);
  const rt::Value::List& all = _config["specialBundleReplacement"].items();
  const auto past = std::find_if(all.begin(), all.end(), isIt);
  return past != all.end() ? (*past)["lastPurchasedSku"].text() : "";
}

std::string StoreTierDef::getLargerSku(std::string_view sku1, std::string_view sku2) const {
  const auto costOf = [this](std::string_view sku) {
    const StoreManager::Item pack = _store.getStoreObjectBySku(sku);
    return pack ? pack->cost() : 0;
  };
  if (sku1.empty() || sku2.empty()) return std::string(sku1.empty() ? sku2 : sku1);
  return std::string(costOf(sku1) >= costOf(sku2) ? sku1 : sku2);
}

std::string StoreTierDef::translateToSkuWithSameValue(std::string_view sku) const {
  const std::string known = getSpecialBundle()["lastPurchasedSku"].text(sku);
  const int number = _config["skuRelatedValue"][rt::lowerCase(known)].integer();
  const bool isBundle = known.find("bundle") != std::string::npos;
  const bool isRenamed = PlatformUtil::isiOS() && number == TRANSLATE_IOS_NUMBER;
  const std::string result = rt::join(PREFIX, isBundle ? "bundleTier" : "currencyTier",
                                      isRenamed ? std::string(IOS_NUMBER) : std::to_string(number),
                                      GameConfig::STORE_SKU_CN ? "CN" : "");
  return PlatformUtil::isAndroid() ? rt::lowerCase(result) : result;
}

}  // namespace match
