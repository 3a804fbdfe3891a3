#pragma once

#include "features/Singleton.h"
#include "features/events/LiveFeature.h"
#include "features/store/StoreManager.h"
#include "model/Board.h"
#include "runtime/controls/Button.h"
#include "runtime/text/TextField.h"
#include "ui/popup/BaseBannerSlider.h"

namespace match {

class VideoGift;

// Slides over the board when the moves have run out, and sells more of them. It waits for an answer. Each
// time in a level it costs more and brings more ("desperationTierConfig"). Below it a band may sell moves of
// its own, and stands what would be lost with the level. When it has gone, either play goes on or the level
// is lost: whoever shows it looks at the board.
class PreFailSlider : public BaseBannerSlider {
 public:
  using Leave = std::function<void(Callback leave)>;
  // `beforeLeaving` may still hold the player back, and lets the level go with the call that it is given.
  explicit PreFailSlider(Leave beforeLeaving);
  static const rt::Class& type();
  const rt::Class& classInfo() const override { return type(); }

  bool isForSale() const { return static_cast<bool>(_offer.item); }
  // Moves for a video, beside those for coins.
  bool showAds = false;
  // Moves for joining one's friends, beside those for coins.
  bool showFbConnect = false;

  void displayPopUp(Callback actionCallback = {}, TweenMotion tweenMotion = {}, Overlay overlay = {},
                    bool pause = true) override;
  void onDisplay() override;
  void nativeBackButtonClosePopup() override { onEnd(); }

 protected:
  void init(bool refresh = false) override;
  void centerPopUp() override;
  void openSound() override;
  void initListeners() override;

 private:
  struct Look;
  // What the coins buy.
  struct Offer {
    StoreManager::Item item;
    int price = 0;
  };

  const Look& look() const;
  Offer offerOf(std::string_view item) const;
  void showBelow(const Look& look);
  void showBand(rt::Container& card);

  void showReason(bool isHard);
  bool showCollected();
  bool isForCandles() const;
  void showRewards();
  void showCoins();
  void showPresent(bool refresh);
  void onAdKeepPlaying();
  void showConnect();
  void onFbKeepPlaying();
  void onKeepPlaying(const Offer& offer, std::string_view click);
  void buy(const Offer& offer);
  void onEnd();

  Singleton& _singleton = Singleton::instance();
  Board& _board;
  const Leave _beforeLeaving;
  // From the second time on in this level, unless the player is new.
  bool _isDesperate = false;
  // It has been there for a moment, and a touch means it.
  bool _isAwaited = false;
  rt::Value _tier;
  Offer _offer, _bandOffer;
  const std::vector<LosableItem> _atStake;
  // Of the cards below.
  double _below = 0;

  rt::Ref<rt::Container> _bg, _ribbon, _behindDlgFx, _rewardsContainer, _goals, _videoLayout,
      _gameObjectContainer;
  rt::Ref<rt::Container> _mariachiContainer, _eventsContainer;
  rt::Ref<rt::TextField> _titleText, _oomBody, _coinsText, _userCoinAmount, _fbRewardAmount;
  rt::Ref<rt::Button> _keepPlayingButton, _fbConnectButton, _exitButton;
  rt::Ref<VideoGift> _watchAdButton;
};

}  // namespace match
