#include "features/promotions/PromotionGifts.h"

#include <algorithm>

#include "app/NotificationType.h"
#include "features/Singleton.h"
#include "features/profile/User.h"
#include "features/promotions/CRMManager.h"
#include "features/rewards/GrantLedger.h"
#include "model/types/BoosterType.h"
#include "runtime/core/Log.h"

namespace match {
namespace {

constexpr std::string_view COIN_GIFT = "coins", UNLIMITED_LIVES = "unlimited_lives", COSTUME_GIFT = "costume";
// Of what was given for one, in the ledger.
const std::string CODE = "promotionCode/";
// They come from outside.
constexpr size_t MOST_ITEMS = 50;
constexpr int LARGEST_AMOUNT = 100000, MOST_TIMES = 500;
// Free boosters count in seconds: a year.
constexpr int LONGEST_TIME = 365 * 86400;
constexpr double HOUR = 3600;

bool isCostume(std::string_view kind) {
  return kind.find(COSTUME_GIFT) != std::string_view::npos;
}

std::string kindOf(const rt::Value& item) {
  if (const std::string& booster = item["powerup"].text(); !booster.empty()) return booster;
  const std::string& type = item["type"].text();
  const bool isKind = type == COIN_GIFT || type == UNLIMITED_LIVES || isCostume(type) ||
                      BoosterType::boosterKind(type) != BoosterType::NOT_DEFINED;
  const std::string& subtype = item["subtype"].text();
  return isKind || subtype.empty() ? type : subtype;
}

// A costume needs none, and a sale may have it under the name of the thing. Only lives come in parts of one,
// which is an hour.
double quantityOf(const rt::Value& item, const std::string& kind) {
  if (isCostume(kind)) return 1;
  const rt::Value& quantity = item[kind] ? item[kind] : item["amount"];
  return kind == UNLIMITED_LIVES ? quantity.number() : quantity.integer();
}

// The whole one, whatever part it names.
std::string wholeCostume(const std::string& kind) {
  const size_t at = kind.find('_');
  const std::string name = at == std::string::npos ? "" : kind.substr(at + 1);
  const std::string id = name.substr(0, name.find('_'));
  return id.empty() || id == "any" || id == "complete" ? "complete" : id + "_all";
}

rt::Value shownAs(const RewardDef& reward) {
  if (isCostume(reward.type))
    return rt::Value::object(
        {{"subtype", rt::join(COSTUME_GIFT, '_', GrantLedger::nameOf(reward.content), "_all")},
         {"amount", 1}});
  const double amount = reward.type == UNLIMITED_LIVES ? reward.quantity() / HOUR : reward.quantity();
  return rt::Value::object({{"subtype", reward.type}, {"amount", amount}});
}

}  // namespace

rt::Value PromotionGifts::sorted(const rt::Value& items) {
  rt::Value::List all;
  for (const rt::Value& item : items.items()) {
    if (!item.isObject() || all.size() >= MOST_ITEMS) continue;
    rt::Value one = item.clone();
    const std::string kind = kindOf(item);
    one.set("subtype", kind);
    one.set("amount", quantityOf(item, kind));
    all.push_back(one);
  }
  std::stable_partition(all.begin(), all.end(),
                        [](const rt::Value& item) { return item["subtype"] == COIN_GIFT; });
  rt::Value list = rt::Value::list();
  for (const rt::Value& item : all) list.push(item);
  return list;
}

RewardsManager::Rewards PromotionGifts::promisedBy(const rt::Value& items) const {
  RewardsManager::Rewards all;
  for (const rt::Value& item : sorted(items).items()) {
    const std::string& kind = item["subtype"].text();
    const bool areLives = kind == UNLIMITED_LIVES, isOwn = kind == COIN_GIFT || areLives || isCostume(kind);
    if (!isOwn && BoosterType::boosterKind(kind) == BoosterType::NOT_DEFINED) {
      rt::logError("a promotion or a code brings \"", kind, "\", which is nothing that could be given");
      continue;
    }
    const bool isTime = BoosterType::boosterKind(kind) == kind;
    const double amount =
        std::clamp<double>(item["amount"].number(), 0, isTime ? LONGEST_TIME : LARGEST_AMOUNT);
    const rt::Value contents = isCostume(kind)
                                   ? rt::Value::object({{std::string(COSTUME_GIFT), wholeCostume(kind)}})
                                   : rt::Value::object({{kind, areLives ? amount * 60 : amount}});
    for (RewardDef& reward :
         _game.rewardManager()->generateRewardsArray(contents, RewardsManager::LivesUnit::MINUTES)) {
      if (isCostume(kind)) reward.type = kind;
      all.push_back(std::move(reward));
    }
  }
  return all;
}

PromotionGifts::Outcome PromotionGifts::give(const promotions::CustomerRelationshipEvent& event,
                                             const rt::Value& items) {
  const RewardsManager::Rewards promised = promisedBy(items);
  if (promised.empty()) return {};
  const std::string id = _game.grantLedger()->ownId("promotion/" + event.eventId()) + '/';
  const std::string source = event.type() == CRMManager::XPROMO ? "" : event.eventId();
  const int most = std::min(event.completes(), MOST_TIMES);
  if (most <= 0) {
    const rt::Value given = pay(rt::join(id, _game.engine().clock.epochMilliseconds()), promised, source);
    return {given.size() > 0, given};
  }
  for (int time = 1; time <= most; ++time) {
    if (_game.grantLedger()->isPaid(rt::join(id, time))) continue;
    const rt::Value given = pay(rt::join(id, time), promised, source);
    return {given.size() > 0, given};
  }
  // The server hasn't heard of it yet.
  return {true, rt::Value::list()};
}

bool PromotionGifts::hasGivenFor(const std::string& code) const {
  return _game.grantLedger()->isPaid(_game.grantLedger()->ownId(CODE + code));
}

rt::Value PromotionGifts::giveFor(const std::string& code, const rt::Value& items) {
  return pay(_game.grantLedger()->ownId(CODE + code), promisedBy(items), code);
}

rt::Value PromotionGifts::pay(const std::string& id, const RewardsManager::Rewards& promised,
                              const std::string& source) {
  const auto record = [&](const RewardDef& reward) { return recordOf(reward, source); };
  rt::Value shown = rt::Value::list();
  for (const RewardDef& reward : _game.rewardManager()->grant({id, promised, record, source, source})) {
    if (!source.empty()) tell(reward, source);
    shown.push(shownAs(reward));
  }
  return shown;
}

// Of coins and boosters the analysts hear by `tell`, of a time of free ones nothing.
rt::Value PromotionGifts::recordOf(const RewardDef& reward, const std::string& source) const {
  User& user = *_game.user();
  if (reward.type != UNLIMITED_LIVES && !isCostume(reward.type)) return {};
  return rt::Value::object({{"item_id", reward.type},
                            {"currency_cd", ""},
                            {"item_qty", "1"},
                            {"amount", "0"},
                            {"bundle_id", source},
                            {"level_cd", user.unlockedLevelId()},
                            {"room_id", user.currentLevelId()},
                            {"hc_bal", std::to_string(user.lollipops())}});
}

void PromotionGifts::tell(const RewardDef& reward, const std::string& source) const {
  rt::EventDispatcher& bus = _game.bus();
  if (reward.type == COIN_GIFT)
    return bus.dispatchEventWith(NotificationType::CRM_COIN_RECEIVED, false,
                                 rt::Value::object({{"amount", reward.amount}, {"bundle_id", source}}));
  if (isCostume(reward.type) || reward.time.count() != 0) return;
  bus.dispatchEventWith(NotificationType::CRM_GIFT_RECEIVED, false,
                        rt::Value::object({{"type", BoosterType::boosterKind(reward.type)},
                                           {"id", reward.type},
                                           {"number", reward.amount},
                                           {"bundle_id", source}}));
}

}  // namespace match
