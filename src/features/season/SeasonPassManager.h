#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "app/AbstractPersistableObject.h"
#include "features/GameQuestions.h"
#include "features/events/IAdWatchable.h"
#include "features/season/SeasonReward.h"
#include "features/season/SeasonState.h"
#include "runtime/core/Clock.h"
#include "runtime/core/EventDispatcher.h"

namespace match {

class GrantLedger;
class RewardsManager;
class User;

// A season of four weeks. Levels that are won for the first time bring stars, stars fill milestones, and at
// each of them rewards wait: one for everybody, and one more for those who have bought the pass. Beyond the
// last free reward only the pass goes on.
//
// While a reward waits to be claimed, levels bring no stars. Whatever ends a season pays first what was
// reached, and what the player never came back for is paid when the next one has begun.
//
// It knows no display: what has happened it tells on the bus.
class SeasonPassManager final : public AbstractPersistableObject<SeasonPassManager>, public IAdWatchable {
 public:
  static constexpr std::string_view KEY = "com.vessoria.match.seasonPass.SeasonPassPersistence";
  // What it pays with, and what the pass is called in the store.
  static constexpr std::string_view EVENT_KEY = "glaze_pass", PASS = "glazepass",
                                    SKU = "com.orvo.velloran.glazepass";
  using Rewards = std::vector<SeasonReward>;

  struct Services {
    rt::EventDispatcher& bus;
    const rt::Clock& clock;
    GameQuestions& questions;
    User& user;
    GrantLedger& ledger;
    RewardsManager& rewards;
  };
  explicit SeasonPassManager(const Services& services);
  // Begins the season of the config, or goes on with it. Nothing changes while another one still runs.
  void init(const rt::Value& config);

  // ## The season. What follows makes sense only while it's enabled.
  bool enabled() const { return _enabled; }
  const std::string& seasonPassId() const { return _id; }
  const rt::Value& config() const { return _config; }
  // In seconds; negative once it's over.
  double seasonRemainingTime() const;
  int seasonLevelMin() const { return _config["levelMin"].integer(); }
  bool isGreaterThanMinLevel() const;
  // Its time is up, or there is nothing more to win.
  bool isTheSeasonFinished() const;
  bool canShowSeasonPass() const { return !isTheSeasonFinished() && isGreaterThanMinLevel(); }
  // The player has won what there was to win.
  bool verifyTimeEndedAndSeasonComplete() const;

  // ## Stars and milestones
  // What is kept of it; the flags of screens are set by `remember`.
  const SeasonState& state() const { return _state; }
  void remember(bool SeasonState::*flag, bool is = true);
  const std::vector<int>& seasonMilestones() const { return _milestones; }
  // The milestone that is being filled, how many stars are in it, and how many it takes.
  int currentLevel() const { return _state.currentMilestone; }
  int amountStarsCurrentMilestone() const;
  int starsOf(int milestone) const;
  // Those of the last won level.
  int addedStars() const { return _addedStars; }
  // The last one was reached since the player has looked.
  bool isNewLevel() const { return _isNewLevel; }
  void clearNewLevel() { _isNewLevel = false; }
  // As if a level had been won with so many.
  void onAddStars(int stars);

  // ## Rewards
  const Rewards& freeSeasonRewards() const { return _freeRewards; }
  const Rewards& payerSeasonRewards() const { return _payerRewards; }
  bool isClaimed(const SeasonReward& reward) const;
  bool canBeRewarded(const SeasonReward& reward) const;
  bool isLastRewardFreeClaimable() const { return canBeRewarded(_freeRewards.back()); }
  bool isLastRewardPayerClaimable() const { return canBeRewarded(_payerRewards.back()); }
  bool isLastRewardClaimed() const { return isClaimed(_payerRewards.back()); }
  int getAmountPayerRewardsToClaim() const;
  bool pendingReward() const;
  // All that wait.
  void claimRewards();
  // What earlier seasons still owe.
  void payPastSeasons();

  // ## The pass
  bool hasBoughtSeasonPass() const { return _state.purchased; }
  // It can be bought now.
  bool isOffered() const;
  // Nobody has bought it yet, and it would pay something. Once the season is over that is what was reached.
  bool isPassForSale() const;
  // The next purchase was asked for elsewhere, where the player goes on to look at the season.
  void setPurchasedFromStore(bool is) { _purchasedFromStore = is; }

  // ## Its end
  // The player has been told how it went.
  void finishEvent();
  // When to remind a player who is away, in milliseconds from now: `usual` for the first time, and then every
  // other day. Negative for never.
  double getReminderDelay(double usual);

  // ## A star for a video
  bool canShowADPopup(int stars) override;
  bool canWatchAd() override;
  std::string trackingID() const override;
  rt::Value valuesForDebug() const override;

  // ## For developers
  std::string cheatStarsForNextLevel() const;
  void cheatExpireEvent() { _endTime = now(); }

  void recover(std::string_view key, uint32_t storedVersion, const rt::Value& blob) override;
  rt::Value persist(std::string_view key) override;

 private:
  void joinLedger();
  void begin();
  void listen();
  bool readConfig(const rt::Value& config);
  void findPass();
  void takeOverPass();
  double endOf(const std::string& id, const rt::Value& season) const;
  double now() const;
  bool takesStars() const;
  void checkNewSeasonMilestone();
  void completeTracks();
  void setCurrentLevel();
  void onStateChanged();
  void onPassPurchased();
  void onWatchedAd();
  void onSecond();
  void onExpiredTime();
  rt::Value owed() const;
  void payPastSeason(const std::string& id, rt::Value season);

  Services _services;
  rt::Value _config;
  bool _enabled = false;
  std::string _id;
  double _endTime = 0;
  std::vector<int> _milestones;
  Rewards _freeRewards, _payerRewards;

  SeasonState _state;
  // All that are known, by their ids.
  rt::Value _seasons = rt::Value::object();
  int _addedStars = 0;
  bool _isNewLevel = false, _purchasedFromStore = true;
  // The map has been there, so that somebody can hear of the end; and it was told.
  bool _hasMap = false, _isEndTold = false;
};

}  // namespace match
