#pragma once

#include <vector>

#include "app/AbstractPersistableObject.h"
#include "features/events/FeatureServices.h"
#include "features/events/LiveFeature.h"

namespace match {

class BaseGamePopup;

// A box that opens for a video, once in so many hours. Whatever box the player picks, the prize was drawn
// before; it can be wagered for another video a few times. "videoAdMysteryBoxConfig" says what there is to
// win and for whom. What players see of it is in VideoAdMysteryBoxViews.cpp.
//
// From the end of the video on the prize is owed. It's given when the player collects it, or else when the
// popups go, or by the next start.
class VideoAdMysteryBoxManager final : public AbstractPersistableObject<VideoAdMysteryBoxManager>,
                                       public LiveFeature {
 public:
  static constexpr std::string_view KEY = "com.vessoria.match.controller.VideoAdMysteryBoxManager";

  explicit VideoAdMysteryBoxManager(const FeatureServices& services) : _services(services) {}
  // None without a game.
  static VideoAdMysteryBoxManager* current();

  void init() override;

  // ## When
  bool timeLimitReached();
  // In seconds, until there is a new one.
  double getTimeLeft();
  bool canShowPopup();
  bool canShowMapBadge();
  bool canShowSocialPanel() const;

  // ## What
  // As the config lists them: "type", "amount", perhaps a "tier", "imageName" and "textKey".
  const rt::Value& totalRewards() const;
  const rt::Value& nextReward() const { return _nextReward; }
  // Another video may still bring another prize.
  bool canReplay() const { return _received < _replayCount; }

  // ## How it goes: the offer, a video, a box to pick, the prize.
  rt::Ref<BaseGamePopup> makeOffer();
  // The video was seen, for the first prize or instead of the last one.
  void onVideoSeen(bool isReplay);
  void showClaimedPopup();
  // Gives what is owed, once; a new series begins.
  void claimRewards();

  bool popupFlowShow(const rt::Value& row) override;
  void addBadge(BadgeLayoutGroup& column) override;
  void showMapBadge();
  std::optional<EventRow> getSocialPanelEventRowData() override;

  // ## For developers. A changed count holds for this run.
  void setReplayCount(int count) { _replayCount = count; }
  void resetTimeLimit();
  // A perk brings the next one nearer.
  double lastRedeemedTimeStamp() const { return _lastRedeemed; }
  void setLastRedeemedTimeStamp(double seconds);

  static std::span<const Field<VideoAdMysteryBoxManager>> fields();

 private:
  struct Prize {
    rt::Value reward;
    int share;
  };

  double now() const;
  int waitingTime() const;
  bool isForced() const;
  bool isOffered() const;
  void refill();
  void determineNextReward();
  void hideMapBadge() const;

  const FeatureServices _services;
  // Those that can still be drawn in this series.
  std::vector<Prize> _pool;
  rt::Value _nextReward;
  // Prizes seen in this series, and how many there may be.
  int _received = 0, _replayCount = 0;
  bool _isShown = false;
  rt::Weak<BadgeLayoutGroup> _column;

  // ## Kept
  double _lastRedeemed = 0;
  rt::Value _owed;
  // Numbers the prizes.
  int _claims = 0;
};

}  // namespace match
