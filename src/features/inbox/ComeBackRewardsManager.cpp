#include "features/inbox/ComeBackRewardsManager.h"

#include "config/ConfigDefs.h"
#include "config/ModelManager.h"
#include "config/TextManager.h"
#include "config/TimeFormat.h"
#include "features/profile/User.h"

namespace match {
namespace {

class ComeBackMessage : public AbstractMessage {
 public:
  explicit ComeBackMessage(const ComeBackRewardsManager& manager) : _manager(manager) {}
  bool isWaiting() const override { return _manager.validForRewards(); }

 private:
  const ComeBackRewardsManager& _manager;
};

}  // namespace

int ComeBackRewardsManager::amount() {
  const rt::Value& config = ModelManager::instance().data(ModelManager::GAME_CONFIG);
  return config["comeBackRewardsEnable"] ? config["comeBackRewardsAmount"].integer() : 0;
}

bool ComeBackRewardsManager::isOpen() const {
  return amount() > 0 && _user.services().questions.isSocialConnected() && !_user.hasClaimedComeBackRewards();
}

int ComeBackRewardsManager::secondsSinceInstall() const {
  const User::Services& player = _user.services();
  return static_cast<int>(TimeFormat::timestamp(player.clock) - player.record.getInstalledAt());
}

rt::Ref<AbstractMessage> ComeBackRewardsManager::getInboxMessage() const {
  if (!validForRewards()) return nullptr;
  auto message = rt::make<ComeBackMessage>(*this);
  message->type = COME_BACK_REWARDS;
  message->body = TextManager().getText("comeback_reward");
  message->gift = _rewards.generateRewardsArray(rt::Value::object({{"coins", amount()}}));
  return message;
}

std::optional<double> ComeBackRewardsManager::getReminderDelay(const LocalNotificationDef& reminder) const {
  if (hasNotification() && reminder.type == rt::join(COME_BACK_REWARDS, '_', amount()))
    return getScheduleTime();
  return reminder.schedule_time < 0 ? std::nullopt : std::optional<double>(reminder.schedule_time);
}

std::string_view ComeBackRewardsManager::tryGetRewards(bool isOnline) {
  if (_user.hasClaimedComeBackRewards()) return "connectFB_already_ claimed";
  if (!isOnline) return "comeback_need_internet";
  const rt::Ref<AbstractMessage> message = getInboxMessage();
  if (!message) return "comeback_need_social";
  const std::string balance = std::to_string(_user.lollipops());
  const auto recordOf = [&](const RewardDef& reward) {
    return rt::Value::object({{"currency_cd", reward.type},
                              {"amount", reward.amount},
                              {"item_id", "ComeBackReward"},
                              {"room_id", 0},
                              {"level_cd", _user.services().record.currentLevel()},
                              {"hc_bal", balance}});
  };
  _rewards.grant({"come_back/1", message->gift, recordOf});
  _user.setHasClaimedComeBackRewards(true);
  return {};
}

}  // namespace match
