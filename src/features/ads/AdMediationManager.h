#pragma once

#include "features/ads/AdFeatureManager.h"
#include "features/ads/AdService.h"
#include "model/LevelGuest.h"
#include "runtime/core/Timers.h"

namespace match {

class GrantLedger;

// Plays ads of the platform's network. It begins as soon as the player has told an age that allows it.
//
// Rewarded videos: a request ends in one answer, whatever the network says, and then the next one may come. A
// network that says nothing has failed; while the player is elsewhere its time stands still.
//
// Interstitials, the ads between levels, come after some won or lost levels, never soon after each other, and
// may bring something. They wait for the popups that tell of them, and are for phones only.
class AdMediationManager final : public IAd, public LevelGuest {
 public:
  // What has become of the video that is on its way.
  static constexpr int AD_NO_RESULT = 0, AD_STARTED = 1, AD_SUCCESS = 2, AD_FAIL = 3;
  // In seconds, how long the network may be silent: before a video opens, while it is open, and until the
  // reward follows a closed one.
  static constexpr double OPENS_WITHIN = 10, LASTS_AT_MOST = 180, REWARD_FOLLOWS_WITHIN = 1;

  struct Services {
    rt::EventDispatcher& bus;
    rt::Timers& timers;
    GameQuestions& questions;
    User& user;
    AdFeatureManager& features;
    GrantLedger& ledger;
    AdService& network;
    // Sends "activate" and "deactivate".
    rt::EventDispatcher& window;
    std::function<bool()> isPhone;
  };
  explicit AdMediationManager(const Services& services);
  static const rt::Class& type();
  const rt::Class& classInfo() const override { return type(); }

  void init() override;
  bool isInitialized() const override { return _initialized; }
  void reInit() override;

  // ## Rewarded videos
  bool isV4VCAvailable(std::string_view zone) const override;
  // While one plays, others are refused.
  void playV4VC(Callback callback, std::string_view origin, std::string_view zone) override;
  std::string videoServiceName() const override { return "AdMediation"; }
  std::string_view getZoneKey(std::string_view zone) const override;

  // ## Interstitials
  // There are some for this player; by chance, each time anew.
  bool isInterstitialActive() const;
  // One is due.
  bool isInterstitialAvailable();
  // One is due after the next level.
  bool isInterstitialCloseToBeShown();
  void loadInterstitial();
  // After a level.
  void canLoadInterstitial();
  // True when the player is told first, so that nothing else may come up.
  bool playVideoInterstitial();
  // For the one that was seen.
  bool showInterstitialRewardPopup();
  // Between levels, by the "type" of the entry's "params": "prompt" shows one, "reward" what it brings.
  static bool popupFlowShow(const rt::Value& popupData);

  void levelWon(const LevelDef& level, int collected, int unlockedBefore) override;
  void attemptLost(const LevelDef& level, bool moved) override;

 private:
  void listen();
  void tellDataChoice();
  void waitFor(double seconds);
  void onAppLeft();
  void onAppBack();
  void onOpened();
  void onStarted();
  void onRewarded();
  void onClosed();
  void onFailed(rt::Event& event);
  void countTime();
  void finish();
  void trackEnd(int result, const std::string& origin) const;
  void quieten();
  void giveMusicBack();

  void readInterstitialWindows();
  bool mayInterstitialCome() const;
  void showInterstitial();
  void onInterstitialClosed();
  void guardInterstitial(const std::function<void()>& order);

  Services _services;
  bool _initialized = false;
  // The player has told no age yet.
  bool _reinitialize = false;
  bool _reEnableMusic = false;

  Callback _currCallback;
  std::string _currOrigin;
  int _adResult = AD_NO_RESULT;
  bool _hasOpened = false;
  // In seconds; 0 for one that hasn't started.
  double _started = 0;
  int _adTime = 0;
  rt::Timers::Id _deadline = 0;
  double _patience = 0;

  bool _hasShownInterstitial = false;
  // One has come since the last level.
  bool _interstitialPromptShown = false;
};

}  // namespace match
