#include "features/box/VideoAdMysteryBoxPopup.h"

#include "animation/MotionSteps.h"
#include "app/NotificationType.h"
#include "app/StringUtil.h"
#include "app/display/DisplayUtils.h"
#include "assets/ParticleName.h"
#include "assets/Sounds.h"
#include "config/TextManager.h"
#include "features/Singleton.h"
#include "features/ads/AdFeatureManager.h"
#include "features/box/VideoAdMysteryBoxManager.h"
#include "features/box/VideoAdPickMysteryBoxPopup.h"
#include "features/events/views/EyeCatcher.h"
#include "ui/layout/LayoutUse.h"
#include "ui/popup/NetworkUnavailablePopup.h"
#include "view/ViewServices.h"

namespace match {
namespace {

// In seconds, from the moment when the closed box is seen.
constexpr double SQUASHES = 0.5, LID_FLIES = 1.25, REVEALS = 1.5;

}  // namespace

const rt::Class& VideoAdMysteryBoxPopup::type() {
  using Me = VideoAdMysteryBoxPopup;
  static const rt::Class& type =
      rt::Class::define<Me>("com.vessoria.match.ui.popup.VideoAdMysteryBoxPopup", EventPopup::type())
          .fields<&Me::_watchButton, &Me::_replayButton, &Me::_collectButton, &Me::_claimedBody,
                  &Me::_last_green_Pos, &Me::_boxCollectAnim, &Me::_boxCollectTopLid,
                  &Me::_boxCollectOpenLid>()
          .field<&Me::_rays>("_boxCollectRayGrp")
          .field<&Me::_sparkles>("_boxCollectInnerSparkles")
          .fields<&Me::_prize, &Me::_prizeAmount, &Me::_rewardTarget>();
  return type;
}
RT_CLASS(VideoAdMysteryBoxPopup)
USES_LAYOUT(VideoAdMysteryBoxPopup, "VideoAdMysteryBoxPopupLayout")
USES_LAYOUT(VideoAdMysteryBoxPopup, "VideoAdMysteryBoxClaimedPopupLayout")

VideoAdMysteryBoxPopup::VideoAdMysteryBoxPopup(Mode mode)
    : EventPopup("event_box", {}),
      _mode(mode),
      _reward(VideoAdMysteryBoxManager::current()->nextReward()),
      _canReplay(VideoAdMysteryBoxManager::current()->canReplay()) {}

std::string VideoAdMysteryBoxPopup::getPopupName() const {
  return "MysteryReward - " + Singleton::instance().adVideoManager()->videoServiceNameFull();
}

void VideoAdMysteryBoxPopup::init(bool refresh) {
  buildEvent(isClaim() ? "VideoAdMysteryBoxClaimedPopupLayout" : "VideoAdMysteryBoxPopupLayout", {});
  if (isClaim())
    showClaim();
  else
    showOffer();
  if (_isWaiting || _hasWagered) hold(_isWaiting);
  EventPopup::init(refresh);
}

void VideoAdMysteryBoxPopup::showOffer() {
  _watchButton->on<&VideoAdMysteryBoxPopup::onWatch>("triggered", *this);
  EyeCatcher::bounceThenMove(*_watchButton);
  Sounds::playSound(Sounds::SOUND_MAP_LEVEL_UNLOCKED, 0, true, false, 0.25);
}

// ---- What is in it

void VideoAdMysteryBoxPopup::showClaim() {
  const TextManager texts;
  const std::string key = _reward["textKey"].text();
  _claimedBody->setText(_canReplay
                            ? texts.getText("wager_dialogue_MysteryBox")
                            : StringUtil::replace(texts.getText("mystery_box_claimed"),
                                                  {texts.keyExists(key) ? texts.getText(key) : "Bonus"}));
  _replayButton->setVisible(_canReplay);
  if (!_canReplay) _collectButton->setPosition(_last_green_Pos->x(), _last_green_Pos->y());
  _replayButton->on<&VideoAdMysteryBoxPopup::onReplay>("triggered", *this);
  _collectButton->on<&VideoAdMysteryBoxPopup::onCollect>("triggered", *this);
  for (const auto& button : {_replayButton, _collectButton}) EyeCatcher::bounceThenMove(*button);
  if (const auto picture = _assetManager.getTexture(_reward["imageName"].text()))
    DisplayUtils::showInBox(_prize->height(), *_prize, picture);
  // Whoever may give it back knows how much it is.
  if (const int amount = _reward["amount"].integer(); amount > 1)
    _prizeAmount->setText("+" + std::to_string(amount));
  _prize->setAlpha(0);
  _boxCollectOpenLid->setAlpha(0);
  _rays->setAlpha(0);
  if (!std::exchange(_isOpened, true)) return openBox();
  _boxCollectTopLid->setAlpha(0);
  _boxCollectOpenLid->setAlpha(1);
  _rays->setAlpha(1);
  _prize->setAlpha(1);
  _prizeAmount->setAlpha(1);
  _prize->setPosition(_rewardTarget->x(), _rewardTarget->y());
}

// It crouches, shakes, and throws off its lid.
void VideoAdMysteryBoxPopup::openBox() {
  for (const auto& button : {_replayButton, _collectButton}) button->setEnabled(false);
  Sounds::playSound(Sounds::SOUND_BOOSTER_BELL, 0, true, false, 0.4);
  rt::DisplayObject& box = *_boxCollectAnim;
  const rt::Ref<rt::Timeline> squash = UiKit::tweens().timeline(box), shake = UiKit::tweens().timeline(box);
  MotionSteps(*squash, box)
      .pause(SQUASHES)
      .to("scaleY", 0.85, LID_FLIES - SQUASHES, rt::Ease::quartOut)
      .to("scaleY", 1.5, REVEALS - LID_FLIES, rt::Ease::quintOut)
      .then([this] { reveal(); })
      .to("scaleY", 1, 0.25)
      .to("scaleY", 1.15, 0.15)
      .to("scaleY", 1, 0.25);
  MotionSteps(*shake, box).pause(0.8).twitch(6, 0.02, 0.1);
  squash->play();
  shake->play();

  rt::DisplayObject& lid = *_boxCollectTopLid;
  UiKit::tweens()
      .tween(lid, 0.2)
      .to("y", lid.y() - lid.height() / 2)
      .delay(LID_FLIES)
      .ease(rt::Ease::quadOut);
  UiKit::tweens().tween(lid, 0.05).to("alpha", 0).delay(LID_FLIES + 0.2);
  UiKit::tweens().tween(*_boxCollectOpenLid, 0.1).to("alpha", 1).delay(REVEALS);
  UiKit::tweens().tween(*_rays, 3).to("alpha", 1).delay(LID_FLIES).ease(rt::Ease::quartOut);
  UiKit::tweens().after(LID_FLIES, *this, [this] {
    Singleton::instance().viewServices()->toolkit->addSpriteParticleBurst(
        AnimationToolkit::animId(), *_sparkles,
        {.emitter = ParticleName::simpleFlashPS,
         .texture = ParticleName::simple,
         .scale = 6,
         .duration = 0.5});
  });
}

void VideoAdMysteryBoxPopup::reveal() {
  Sounds::playSound(Sounds::SOUND_POPUP_STAR3);
  rt::DisplayObject& prize = *_prize;
  const double scale = prize.scale();
  const rt::Ref<rt::Timeline> rise = UiKit::tweens().timeline(prize);
  MotionSteps(*rise, prize)
      .to({{"x", _rewardTarget->x()}, {"y", _rewardTarget->y()}, {"scale", 1.15 * scale}, {"alpha", 0.6}},
          0.4, rt::Ease::quadIn)
      .to({{"alpha", 1}, {"scale", 1.35 * scale}}, 0.3)
      .to("scale", scale, 0.3)
      .curve("scale", 0.1 * scale, 0.35)
      .curve("scale", 0.05 * scale, 0.2)
      .then([this] { onRevealed(); });
  rise->play();
  Singleton::instance().viewServices()->toolkit->addSpriteParticleBurst(
      AnimationToolkit::animId(), *_sparkles,
      {.emitter = ParticleName::tinySparklesBurstPS,
       .texture = ParticleName::whiteFlashCrossPS,
       .scale = 1.6});
}

void VideoAdMysteryBoxPopup::onRevealed() {
  for (const auto& button : {_replayButton, _collectButton}) button->setEnabled(true);
  UiKit::tweens().tween(*_prizeAmount, 0.2).to("alpha", 1);
  const rt::Ref<rt::Timeline> bob = UiKit::tweens().timeline(*_prize);
  MotionSteps(*bob, *_prize).oscillate("y", 8, 6);
  bob->repeat(-1).play();
}

// ---- The video

void VideoAdMysteryBoxPopup::onWatch() {
  trackClick("watch");
  askForVideo();
}

void VideoAdMysteryBoxPopup::onReplay() {
  if (!Singleton::instance().networkAvailable()) return askForVideo();
  _replayButton->setEnabled(false);
  Sounds::playSound(Sounds::SOUND_BOOSTER_RECEIVE);
  askForVideo();
}

void VideoAdMysteryBoxPopup::askForVideo() {
  const Singleton& game = Singleton::instance();
  if (!game.networkAvailable()) return rt::make<NetworkUnavailablePopup>()->displayPopUp();
  const auto ended = [self = rt::Weak<VideoAdMysteryBoxPopup>(this)](bool isSeen) {
    if (self) self->onVideoEnded(isSeen);
  };
  hold(true);
  game.adVideoManager()->playV4VC(ended, "mysterybox", AdFeatureManager::MYSTERY_BOX_ZONE);
}

// The wager can be asked for once, however its video ends.
void VideoAdMysteryBoxPopup::hold(bool isWaiting) {
  _isWaiting = isWaiting;
  _hasWagered |= isWaiting && isClaim();
  for (const auto& button : {_watchButton, _exitButton, _collectButton})
    if (button) button->setEnabled(!isWaiting);
  if (_hasWagered) _replayButton->setEnabled(false);
}

void VideoAdMysteryBoxPopup::onVideoEnded(bool isSeen) {
  hold(false);
  _notificationDispatcher.dispatchEventWith(NotificationType::UPDATE_SOCIAL_PANEL_EVENTS);
  if (!isSeen || isClosing()) return;
  VideoAdMysteryBoxManager::current()->onVideoSeen(isClaim());
  closePopUp([] {});
  VideoAdPickMysteryBoxPopup::open();
}

// ---- Its end

void VideoAdMysteryBoxPopup::onCollect() {
  trackClick("collect");
  closePopUp();
}

void VideoAdMysteryBoxPopup::onExit() {
  trackClick("exit");
  closePopUp();
}

void VideoAdMysteryBoxPopup::nativeBackButtonClosePopup() {
  if (!isClaim()) return closePopUp();
  if (_collectButton->isEnabled()) onCollect();
}

void VideoAdMysteryBoxPopup::onOverlay(rt::Event& event) {
  if (!isClaim()) EventPopup::onOverlay(event);
}

void VideoAdMysteryBoxPopup::onExitCallback() {
  if (isClaim())
    VideoAdMysteryBoxManager::current()->claimRewards();
  else
    VideoAdMysteryBoxManager::current()->showMapBadge();
  _notificationDispatcher.dispatchEventWith(NotificationType::UPDATE_SOCIAL_PANEL_EVENTS);
}

}  // namespace match
