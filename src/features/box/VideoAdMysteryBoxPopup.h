#pragma once

#include "features/events/views/EventPopup.h"
#include "runtime/stage/Image.h"

namespace match {

// A box for a video. As an offer it waits, closed; as a claim it springs open and shows what is in it, to be
// collected, or wagered for another video.
//
// However a claim goes, the player has got the prize or another box.
class VideoAdMysteryBoxPopup final : public EventPopup {
 public:
  using Mode = std::string_view;
  static constexpr Mode OFFER = "offer", CLAIM = "claim";

  explicit VideoAdMysteryBoxPopup(Mode mode);
  static const rt::Class& type();
  const rt::Class& classInfo() const override { return type(); }
  std::string getPopupName() const override;
  void nativeBackButtonClosePopup() override;

 protected:
  void init(bool refresh = false) override;
  void onOverlay(rt::Event& event) override;
  void onExitCallback() override;
  void onExit() override;

 private:
  bool isClaim() const { return _mode == CLAIM; }
  void showOffer();
  void showClaim();
  void openBox();
  void reveal();
  void onRevealed();
  void onWatch();
  void onReplay();
  void onCollect();
  void askForVideo();
  void onVideoEnded(bool isSeen);
  void hold(bool isWaiting);

  const Mode _mode;
  const rt::Value _reward;
  const bool _canReplay;
  bool _isOpened = false, _isWaiting = false, _hasWagered = false;

  rt::Ref<rt::Button> _watchButton, _replayButton, _collectButton;
  rt::Ref<rt::TextField> _claimedBody, _prizeAmount;
  rt::Ref<rt::DisplayObject> _last_green_Pos, _boxCollectAnim, _boxCollectTopLid, _boxCollectOpenLid, _rays;
  rt::Ref<rt::Container> _sparkles;
  rt::Ref<rt::Image> _prize;
  rt::Ref<rt::DisplayObject> _rewardTarget;
};

}  // namespace match
