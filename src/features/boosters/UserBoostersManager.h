#pragma once

#include <string>
#include <string_view>

#include "features/GameQuestions.h"
#include "features/rewards/GrantLedger.h"
#include "runtime/core/EventDispatcher.h"

namespace match {

class GSUser;
class User;

// The boosters that the player owns: some are used in a level ("booster"), the others chosen before it
// ("pregame_booster"). Every change is told on the bus as "boostersChange".
class UserBoostersManager final : public AbstractPersistableObject<UserBoostersManager> {
 public:
  static constexpr std::string_view KEY = "com.vessoria.match.controller.UserBoostersManager";
  static constexpr int MAX_AMOUNT = 999;

  struct Services {
    rt::EventDispatcher& bus;
    GameQuestions& questions;
    const GSUser& record;
    User& user;
  };
  explicit UserBoostersManager(const Services& services) : _services(services) {}

  // A change that the stock has no room for, or that would take more than there is, isn't made: false.
  // With `purchaseOverride` an addition isn't counted as a purchase, and makes no sound.
  bool addBooster(std::string_view type, std::string_view boosterName, int amount,
                  bool purchaseOverride = false);
  bool hasRoomFor(std::string_view type, std::string_view boosterName, int amount) const;
  // What a tutorial gives, once for each tutorial.
  void setTutorialBooster(std::string_view type, std::string_view boosterName, int amount);
  int getBooster(std::string_view type, std::string_view boosterName) const;
  // By id.
  const rt::Value& boosters() const { return _boosters; }
  const rt::Value& pregame_boosters() const { return _pregameBoosters; }
  // For developers.
  void setBoosters(const rt::Value& boosters, const rt::Value& pregameBoosters);

  // "booster:row_breaker" and "pregame_booster:rainbow" can be granted.
  void joinLedger(GrantLedger& ledger);

  rt::Value persist(std::string_view key) override;
  void recover(std::string_view key, uint32_t storedVersion, const rt::Value& blob) override;

 protected:
  void onCreated() override;

 private:
  rt::Value* stock(std::string_view type);
  const rt::Value* stock(std::string_view type) const;
  void tell(std::string_view type, std::string_view boosterName, int amount, bool isPurchase);

  Services _services;
  rt::Value _boosters = rt::Value::object();
  rt::Value _pregameBoosters = rt::Value::object();
  rt::Value _tutorialsIDDone = rt::Value::object();
};

}  // namespace match
