#pragma once

#include <functional>
#include <string>
#include <string_view>
#include <vector>

#include "app/AbstractPersistableObject.h"
#include "features/GameQuestions.h"
#include "features/ads/IAd.h"
#include "model/OutOfMovesAds.h"
#include "runtime/core/Clock.h"
#include "runtime/core/EventDispatcher.h"

namespace match {

class LevelDef;
class User;

// When a player is offered a rewarded video, and what it gives. The rules stand in "adsGeneralConfig" and,
// for each offer, in a config of its own; what a config doesn't say is no reason to offer anything. What a
// video has given for a level ends with that level.
class AdFeatureManager final : public AbstractPersistableObject<AdFeatureManager>, public OutOfMovesAds {
 public:
  static constexpr std::string_view KEY = "com.vessoria.match.controller.AdFeatureManager";
  // The places of the game that offer a video.
  static constexpr std::string_view OOM_ZONE = "OOM", OOL_ZONE = "OOL",
                                    PREGAME_BOOSTER_ZONE = "PregameBooster", MYSTERY_BOX_ZONE = "MysteryBox",
                                    SCRATCH_A_LOSS_ZONE = "ScratchALoss", STAR_BOOSTER = "Star_booster";
  // For developers: every offer is shown; the booster is given without a video, and so are the moves.
  static inline bool ForceAds = false, PREGAME_BOOSTER_CHEAT_ON = false, OOM_AD_CHEAT_ON = false;

  struct Services {
    rt::EventDispatcher& bus;
    const rt::Clock& clock;
    GameQuestions& questions;
    User& user;
    std::function<bool()> isOnline;
    // The player has agreed, and the law of their place allows it.
    std::function<bool()> mayShowAds;
  };
  explicit AdFeatureManager(const Services& services);
  void init(IAd& adVideoManager) { _adVideoManager = &adVideoManager; }

  // ## For every offer
  // A child sees no videos.
  bool isAged() const override;
  bool adsActive() const;
  bool isInitialized() const override { return _adVideoManager && _adVideoManager->isInitialized(); }
  bool adPlaying() const { return _adVideoManager && _adVideoManager->adPlaying(); }
  // Whether to offer one there now. The analysts hear when there was none.
  bool isVideoReady(std::string_view zone) const;
  // By the chance in percent for those who pay and for the others.
  bool canShowAdPayerProbability(double payerProbability, double nonPayerProbability) const;
  void trackEligiblePlayer(std::string_view zone) const;
  void trackSDKResult(std::string_view zone, bool result) const;
  // An offer is on the screen.
  void trackOffer(std::string_view zone) const;
  // What the analysts want to know of each video, and of what it gives.
  rt::Value videoRecord(const std::string& item) const;
  rt::Value bonusRecord(const std::string& item, std::string_view origin) const;
  // How many seconds the last one was seen.
  void setAdTime(int seconds) { _adTime = seconds; }

  // ## A booster before a level
  bool canShowPregameBoosterAds() const;
  // What the popup before a level offers now; empty for nothing.
  const std::string& offerPregameBooster(const LevelDef& level);
  std::string pregameOffer;
  // One of these, which the level offers; empty for none.
  std::string getRandomPregameBoosterReward(const std::vector<std::string>& candidates) const;
  void playPregameBoosterVCV4(const std::string& reward, std::function<void()> successCallback,
                              std::function<void()> failCallback, std::string_view origin);
  // Gives it as if the video had been seen.
  void playPregameBoosterVCV4Test(const std::string& reward, const std::function<void()>& callback);
  // Won, and not on a board yet, whatever the player does before the next level; empty for none.
  const std::string& currentPregameBoostReward() const { return _currentPregameBoostReward; }
  // For a popup that has been built anew while the video plays.
  void setInsertedCallbacks(std::function<void()> success, std::function<void()> fail) {
    _insertedSuccessCallback = std::move(success);
    _insertedFailCallback = std::move(fail);
  }
  bool checkPGBTime() const;
  bool checkPGBTimesToShow() const;
  // It is on the board, or in the player's bag.
  void reallyUsePregameBoosterReward(std::string_view boost, bool fromAd = false);

  // ## More moves
  bool networkAvailable() const override { return _services.isOnline(); }
  bool isActive() const override;
  bool checkOOMCompletionPercent(double completion, int numFails) const override;
  bool checkLevel() const override;
  bool isPayer() const override;
  double showProbability() const override;
  bool checkOOMTimesToShow() const override;
  bool checkOOMTime() const override;
  bool isVideoAvailable() const override;
  bool isForced() const override { return ForceAds; }
  void resetOOMShowLevelCount() override { _adOOMLastLevel.clear(); }
  void incrementOOMShowLevelCount() override;
  void prepareOOMReward(int completedPercent) override;
  int getOOMRewardMoves() override;
  void trackEligible() override { trackEligiblePlayer(OOM_ZONE); }
  void trackVideo(bool available) override { trackSDKResult(OOM_ZONE, available); }

  // ## Configs, those of offers for the map that the player is on
  const rt::Value& getPGBAdConfig() const;
  const rt::Value& getOOMAdConfig() const;
  const rt::Value& getInterstitialAdConfig() const;
  // In seconds.
  double getInterstitialCooldown() const;

  // ## Between levels
  // What the last ad has brought, until the player can be told of it; absent for nothing.
  const rt::Value& interstitialReward() const { return _interstitialReward; }
  void setInterstitialReward(rt::Value reward);

  static std::span<const Field<AdFeatureManager>> fields();

 private:
  double now() const;
  // What is told of each request for a video of that place.
  rt::Value requestRecord(std::string_view zone) const;
  int timesIn(const rt::Value& playsPerLevel) const;
  void countIn(rt::Value& playsPerLevel) const;

  Services _services;
  rt::Weak<IAd> _adVideoManager;
  // When the last booster was won, and when the last moves were offered; in seconds since 1970.
  double _adPGBShowedTime = 0, _adOOMShowedTime = 0;
  // By level, over all time.
  rt::Value _adPBGPlaysPerLevel = rt::Value::object(), _adOOMPlaysPerLevel = rt::Value::object();
  // Levels lost since the player was last on the map.
  int _failCount = 0;
  // Offers in the attempt that runs.
  std::string _adOOMLastLevel;
  int _adOOMLastLevelShowCount = 0;
  int _adOOMReward = -1;
  int _adTime = 0;
  std::string _currentPregameBoostReward;
  rt::Value _interstitialReward;
  std::function<void()> _insertedSuccessCallback, _insertedFailCallback;
};

}  // namespace match
