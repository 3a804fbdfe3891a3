// How costumes reach the player: what a reward stands for, and what happens when it is granted.

#include <algorithm>

#include "app/NotificationType.h"
#include "app/StringUtil.h"
#include "config/ModelManager.h"
#include "features/costumes/CostumeManager.h"
#include "features/costumes/Perk.h"
#include "features/profile/User.h"
#include "features/rewards/GrantLedger.h"
#include "features/tracking/TrackingManager.h"

namespace match {
namespace {

constexpr std::string_view ANY_COSTUME = "pomo_costume_any", ANY_PART = "puzzle_icon";
constexpr std::string_view PART = "costume_part", WHOLE = "costume", CHARGE = "costume_charge";
constexpr size_t REMEMBERED = 3;
// In the save, by the ledger's names: whether a part was there already when it came last.
constexpr std::string_view AGAIN = "again";
// Of the first costume, until its parts leave the place to others.
constexpr int FIRST_STEPS = 3;

const rt::Value& firstCostume() {
  return ModelManager::instance().data(ModelManager::COSTUME_CONFIG)["FTUE"];
}

RewardsManager::CostumeReward whole(const Costume& costume, std::string_view picture) {
  return {rt::join(WHOLE, ':', costume.id), std::string(picture), costume.id};
}

RewardsManager::CostumeReward onePart(const Costume& costume, int part, std::string_view picture) {
  return {rt::join(PART, ':', costume.id, '_', part), std::string(picture), costume.partAsset(part)};
}

}  // namespace

// ---- What a reward stands for

RewardsManager::CostumeReward CostumeManager::getCostumeReward(const std::string& text) {
  const std::vector<std::string_view> pieces = StringUtil::split(text, '_');
  const std::string_view first = pieces.empty() ? std::string_view() : pieces[0];
  if (const Costume* costume = getCostume(first)) {
    if (pieces.size() != 2)
      return onePart(*costume, costume->getRandomPart(lastPartsGranted(), _random), ANY_COSTUME);
    if (pieces[1] == "all") return whole(*costume, ANY_COSTUME);
    const int part = rt::toInt(rt::toNumber(rt::Value(pieces[1])));
    return costume->isPart(part) ? onePart(*costume, part, costume->partAsset(part))
                                 : RewardsManager::CostumeReward();
  }
  if (_costumes.empty()) return {};
  if (first == "complete") {
    Costumes open = _costumes;
    std::erase_if(open, [](const auto& each) { return each->isComplete(); });
    const Costumes& candidates = open.empty() ? _costumes : open;
    return whole(*candidates[_random.select(candidates.size())], ANY_COSTUME);
  }
  if (first != "any") return {};
  const Costume* costume = getRandomCostume();
  return onePart(*costume, costume->getRandomPart(lastPartsGranted(), _random), ANY_PART);
}

// After three parts of one costume another one has its turn.
Costume* CostumeManager::getRandomCostume() {
  const rt::Value last = lastPartsGranted();
  const auto isSame = [&](const rt::Value& each) { return each["id"] == last[0]["id"]; };
  const bool isRow =
      last.size() >= REMEMBERED && std::all_of(last.items().begin(), last.items().end(), isSame);
  Costumes candidates = _costumes;
  if (isRow && _costumes.size() > 1)
    std::erase_if(candidates, [&](const auto& each) { return each->id == last[0]["id"].text(); });
  std::vector<double> weights;
  for (const auto& costume : candidates) weights.push_back(costume->weight);
  const size_t drawn = _random.roulette(weights.data(), weights.size());
  return candidates[drawn < candidates.size() ? drawn : _random.select(candidates.size())].get();
}

rt::Value CostumeManager::FTUEEventRewardData(std::string_view eventKey) const {
  for (const rt::Value& event : firstCostume()["events"].items())
    if (eventKey.find(event.text()) != std::string_view::npos)
      return rt::Value::object(
          {{"event", event}, {"costumeId", firstCostume()["costumeId"]}, {"ftue", _data["ftue"]}});
  return {};
}

// ---- What happens when it is granted

// What a text leaves open is drawn when it's paid, so that each of several is another one.
void CostumeManager::joinLedger() {
  const auto tell = [this](std::string_view how) { tellNews(how); };
  // Without a name it's one that the player lacks; it waits until there is one.
  const auto areMissing = [this](int count) {
    const auto isMissing = [](const auto& costume) { return !costume->isComplete(); };
    return std::count_if(_costumes.begin(), _costumes.end(), isMissing) >= count;
  };
  const auto join = [this, tell, areMissing](std::string_view kind,
                                             std::string (*textOf)(std::string_view name)) {
    const auto isThere = [this, textOf](std::string_view name) {
      return !getCostumeReward(textOf(name)).content.empty();
    };
    GrantLedger::Account account = _granted.account(
        std::string(kind),
        [areMissing, isThere](std::string_view name, int count) {
          return (!name.empty() || areMissing(count)) && isThere(name);
        },
        [this, textOf](std::string_view name, int count) {
          for (int i = 0; i < count; ++i) takeReward(textOf(name));
        },
        tell);
    account.knows = isThere;
    _services.ledger.join(kind, std::move(account));
  };
  join(PART, [](std::string_view name) { return std::string(name); });
  // Some sales name it as rewards do, "torero_all".
  join(WHOLE, [](std::string_view id) {
    return id.empty() ? "complete" : rt::join(id.substr(0, id.find('_')), "_all");
  });
  _services.ledger.join(CHARGE, _granted.account(
                                    std::string(CHARGE),
                                    [this](std::string_view id, int amount) {
                                      const Costume* costume = getCostume(id);
                                      return costume && costume->currentCharges() + amount >= 0;
                                    },
                                    [this](std::string_view id, int amount) {
                                      Costume& costume = *getCostume(id);
                                      costume.addCharge(amount);
                                      if (costume.currentCharges() == 0) _emptyCostume = id;
                                      store();
                                    },
                                    [this](std::string_view) {
                                      _services.bus.dispatchEventWith(NotificationType::COSTUME_UPDATE);
                                    }));
  _energy->joinLedger(_services.ledger);
}

void CostumeManager::takeReward(const std::string& text) {
  const std::string content = getCostumeReward(text).content;
  const std::vector<std::string_view> name = StringUtil::split(GrantLedger::nameOf(content), '_');
  Costume& costume = *getCostume(name[0]);
  if (name.size() > 1) return takePart(costume, rt::toInt(rt::toNumber(rt::Value(name[1]))));
  for (int part = 1; part <= costume.partCount(); ++part) takePart(costume, part);
}

// Nobody hears of it yet.
void CostumeManager::takePart(Costume& costume, int part) {
  const bool isNew = !costume.hasPart(part);
  if (!_data[AGAIN].isObject()) _data.set(AGAIN, rt::Value::object());
  rt::Value again = _data[AGAIN];
  again.set(onePart(costume, part, "").content, !isNew);
  const int charges = costume.addPart(part);
  if (!isNew && _energy->globalEnergyEnabled()) {
    _energy->duplicatedPiece();
    _energy->store();
  }
  countFirstSteps(costume);
  _news.push_back({&costume, part, isNew, isNew && costume.isComplete(), charges});
  store();
}

void CostumeManager::countFirstSteps(const Costume& costume) {
  if (firstCostume()["costumeId"].text() != costume.id) return;
  if (!_data["ftue"].isObject()) _data.set("ftue", rt::Value::object());
  rt::Value ftue = _data["ftue"];
  const int steps = ftue["steps"].integer();
  if (steps >= FIRST_STEPS) ftue.set("completed", true);
  ftue.set("steps", steps + 1);
}

void CostumeManager::tellNews(std::string_view how) {
  const std::vector<News> all = std::exchange(_news, {});
  if (all.empty()) return;
  const GrantLedger::Origin origin = _services.ledger.origin();
  const std::string source = origin.source.empty() ? std::string(how) : origin.source;
  const bool hasEnergy = _energy->globalEnergyEnabled();
  for (const News& news : all) {
    track(news, source, origin.bundle);
    rt::Value earned = rt::Value::object({{"id", news.costume->id}});
    if (!news.isComplete) earned.set("part", news.part);
    if (!news.isNew && !hasEnergy) earned.set("charge", news.costume->rechargeAmount());
    if (news.isNew || !hasEnergy) _lastEarned = earned;
  }
  syncData();
  _services.bus.dispatchEventWith(NotificationType::COSTUME_UPDATE);
  if (hasEnergy && std::any_of(all.begin(), all.end(), [](const News& news) { return !news.isNew; }))
    _energy->tell();
}

void CostumeManager::track(const News& news, const std::string& source, const std::string& bundle) const {
  const auto tell = [&](std::string_view event, const rt::Value& record) {
    _services.questions.trackEvent(event, record);
  };
  const std::string item = "costume_" + news.costume->id;
  const auto bonus = [&](const std::string& id, const rt::Value& balance) {
    rt::Value record =
        rt::Value::object({{"event_id", source}, {"item_id", id}, {"item_qty", 1}, {"source", source}});
    if (balance) record.set("item_bal", balance);
    if (!bundle.empty()) record.set("bundle_id", bundle);
    tell(TrackingManager::GAME_BONUS, record);
  };
  const bool hasEnergy = _energy->globalEnergyEnabled();
  if (news.isNew || !news.costume->isComplete()) bonus(rt::join(item, '_', news.part), 1);
  if (news.charges > 0 && !hasEnergy)
    tell(TrackingManager::GAME_BONUS, rt::Value::object({{"bundle_id", rt::join(source, "_costume_charge")},
                                                         {"item_id", item + "_charge"},
                                                         {"item_qty", news.charges},
                                                         {"item_bal", news.costume->currentCharges()},
                                                         {"source", source}}));
  if (!news.isNew && hasEnergy) {
    rt::Value record = rt::Value::object({{"bundle_id", source},
                                          {"global_energy_bal", _energy->amountEnergy()},
                                          {"currency_cd", "global_energy"},
                                          {"amount", _energy->duplicateAmount()}});
    if (const Costume* worn = getEquipedCostume()) record.set("costume_id", worn->id);
    tell(TrackingManager::GAME_BONUS, record);
  }
  if (!news.isComplete) return;
  for (int part = 1; part <= news.costume->partCount(); ++part)
    tell(TrackingManager::GAME_POWERUP,
         rt::Value::object({{"item_id", rt::join(item, '_', part)}, {"item_qty", 1}, {"item_bal", 0}}));
  bonus(item, {});
}

bool CostumeManager::hasComeAgain(std::string_view part) const {
  return _data[AGAIN][part].boolean();
}

bool CostumeManager::hasPart(std::string_view part) const {
  const std::vector<std::string_view> name = StringUtil::split(GrantLedger::nameOf(part), '_');
  const Costume* costume = getCostume(name[0]);
  return costume && name.size() > 1 && costume->hasPart(rt::toInt(rt::toNumber(rt::Value(name[1]))));
}

void CostumeManager::setLastEarnedSeen() {
  rt::Value& shared = _services.user.user_stats.costume_data;
  rt::Value last = lastPartsGranted();
  last.push(std::exchange(_lastEarned, {}));
  if (last.size() > REMEMBERED) last.removeAt(0);
  shared.set("lastPartsGranted", last);
  syncData();
}

void CostumeManager::give(const std::string& text) {
  _services.ledger.exchange(rt::Value::object({{rt::join(PART, ':', text), 1}}), "cheat");
}

}  // namespace match
