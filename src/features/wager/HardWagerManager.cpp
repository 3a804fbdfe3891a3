#include "features/wager/HardWagerManager.h"

#include "config/ModelManager.h"
#include "features/Singleton.h"
#include "features/events/LiveFeatures.h"
#include "features/profile/User.h"
#include "features/rewards/RewardUtil.h"

namespace match {

HardWagerManager::HardWagerManager(const FeatureServices& services) : _services(services) {
  services.questions.offerHardWager.answer(*this, [this](const Then& taken) { return offer(taken); });
  services.questions.claimHardWager.answer(*this, [this](const Then& closed) { return claim(closed); });
}

std::span<const Field<HardWagerManager>> HardWagerManager::fields() {
  // Older releases kept the number of the level there, once that was won.
  static constexpr Field<HardWagerManager> all[] = {field<&HardWagerManager::_isTaken>("wonLevel"),
                                                    field<&HardWagerManager::_prize>("prize")};
  return all;
}

// A level that the game has ended in is lost, unless its win has still to be told.
void HardWagerManager::init() {
  if (!_services.user.openWin().isObject()) setTaken(false);
}

void HardWagerManager::setTaken(bool isTaken) {
  if (std::exchange(_isTaken, isTaken) != isTaken) store();
}

void HardWagerManager::attemptLost(const LevelDef&, bool) {
  setTaken(false);
}

void HardWagerManager::levelWon(const LevelDef&, int, int) {
  if (!_isTaken) return;
  setTaken(false);
  const auto promised = _services.rewards.generateRewardsArray(draw(), RewardsManager::LivesUnit::TIER);
  const auto time = static_cast<double>(_services.clock.epochMilliseconds());
  _prize = rt::Value::list();
  for (const RewardDef& won :
       RewardUtil::claimRewards(_services.rewards, {"hard_wager", time}, promised, "HardWager_"))
    _prize.push(rt::Value::object({{"type", won.type},
                                   {"amount", won.amount},
                                   {"time", static_cast<double>(won.time.count())},
                                   {"imageName", won.imageName}}));
  store();
}

rt::Value HardWagerManager::draw() {
  const rt::Value& config = ModelManager::instance().data(ModelManager::HARD_LEVELS_CONFIG);
  const rt::Value::List& table = config["wageringRewards"][0]["rewardTable"].items();
  int total = 0;
  for (const rt::Value& entry : table) total += entry["chance"].integer();
  double drawn = MathUtil::random() * total;
  for (const rt::Value& entry : table) {
    drawn -= entry["chance"].integer();
    if (drawn <= 0) return entry["rewards"];
  }
  return {};
}

namespace live {

void wager(Singleton& game) {
  const FeatureServices services(game);
  services.keep(game.features().add(rt::make<HardWagerManager>(services)));
}

}  // namespace live

}  // namespace match
