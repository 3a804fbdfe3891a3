/*
 * Shows each reward in an open box, swaps the open boxes for closed ones behind smoke, shuffles
 * these and waits for a tap. init() builds a pair of boxes for each place and sets the timers that
 * lead from squash() through burst() and shut() to shuffle(). _closed and _positions go by the
 * same index, which is how a shuffled list of positions moves the boxes. Only the end of the last
 * shuffle makes the closed boxes touchable, and a tap then closes the popup and goes on to the
 * claim.
 */
#include "features/box/VideoAdPickMysteryBoxPopup.h"

#include <numbers>

#include "app/MathUtil.h"
#include "app/display/DisplayUtils.h"
#include "assets/ParticleName.h"
#include "assets/Sounds.h"
#include "features/box/VideoAdMysteryBoxManager.h"
#include "runtime/core/Log.h"
#include "runtime/motion/Timeline.h"
#include "runtime/stage/Image.h"
#include "ui/layout/LayoutUse.h"

namespace match {
namespace {

// As many as the layout has places for.
constexpr size_t BOXES = 4;
constexpr int TOTAL_SHUFFLES = 15, PUFFS = 10;
// In seconds.
constexpr double ANIM_SHUFFLE_TIME = 0.2, SHUFFLE_DELAY_START_TIME = 1, LOOK = 2, SQUASH = 0.4, SHRINK = 0.5;

}  // namespace

const rt::Class& VideoAdPickMysteryBoxPopup::type() {
  static const rt::Class& type =
      rt::Class::define<VideoAdPickMysteryBoxPopup>("com.vessoria.match.ui.popup.VideoAdPickMysteryBoxPopup",
                                                    EventPopup::type())
          .fields<&VideoAdPickMysteryBoxPopup::_places>();
  return type;
}
RT_CLASS(VideoAdPickMysteryBoxPopup)
USES_LAYOUT(VideoAdPickMysteryBoxPopup, "VideoAdPickMysteryBoxPopupLayout", "box1", "box4")
USES_LAYOUT(VideoAdPickMysteryBoxPopup, "VideoAdMysteryBoxOpenLayout", "item")
USES_LAYOUT(VideoAdPickMysteryBoxPopup, "VideoAdMysteryBoxClosedLayout")

VideoAdPickMysteryBoxPopup::VideoAdPickMysteryBoxPopup() : EventPopup("event_box", {}) {
  _androidBackButtonEnabled = false;
}

void VideoAdPickMysteryBoxPopup::open() {
  // The layout has places box1 to box4, and init() looks one up for each reward, so another number
  // of rewards goes straight to the claim.
  if (VideoAdMysteryBoxManager::current()->totalRewards().size() != BOXES)
    return VideoAdMysteryBoxManager::current()->showClaimedPopup();
  rt::make<VideoAdPickMysteryBoxPopup>()->displayPopUp();
}

void VideoAdPickMysteryBoxPopup::init(bool refresh) {
  buildEvent("VideoAdPickMysteryBoxPopupLayout", {});
  // init() may run again for a refresh. Boxes left from the last run would put the lists out of
  // step with the new ones.
  _open.clear();
  _closed.clear();
  _positions.clear();
  int number = 0;
  for (const rt::Value& reward : VideoAdMysteryBoxManager::current()->totalRewards().items()) {
    const std::string place = rt::join("box", ++number);
    const auto open = makeBox("VideoAdMysteryBoxOpenLayout", place);
    auto& item = dynamic_cast<rt::Image&>(*open->find("item"));
    if (const auto picture = _assetManager.getTexture(reward["imageName"].text()))
      DisplayUtils::showInBox(item.height(), item, picture);
    _open.push_back(open);
    const auto closed = makeBox("VideoAdMysteryBoxClosedLayout", place);
    // It lies hidden on the same spot as its open twin until shut() swaps them, and can't be
    // tapped until shuffle() has counted down to 0.
    closed->setVisible(false);
    closed->setTouchable(false);
    closed->on<&VideoAdPickMysteryBoxPopup::onPicked>("triggered", *this);
    _closed.push_back(closed);
    _positions.push_back({closed->x(), closed->y()});
  }
  EventPopup::init(refresh);
  // A refresh skips the show: the boxes are shut at once, and shuffle(0) moves nothing but makes
  // them touchable.
  if (refresh) return shut(), shuffle(0);
  // Counted from here, the squash starts at 2 s, the burst at 2.4 s and the shuffling at 3.9 s.
  // Its 15 rounds of 0.2 s take 3 s more, so a box can be picked after about 6.9 s.
  UiKit::tweens().after(LOOK, *this, [this] { squash(); });
  UiKit::tweens().after(LOOK + SQUASH, *this, [this] { burst(); });
  UiKit::tweens().after(LOOK + SQUASH + SHRINK + SHUFFLE_DELAY_START_TIME, *this,
                        [this] { shuffle(TOTAL_SHUFFLES); });
}

rt::Ref<rt::Container> VideoAdPickMysteryBoxPopup::makeBox(std::string_view layout,
                                                           const std::string& place) {
  const rt::Ref<rt::Container> box = UiKit::instance().create(layout, nullptr);
  const rt::DisplayObject& spot = *_places->child(place);
  // The pivot goes to the centre before the box is placed, so that it sits centred on its spot and
  // later turns and scales around its middle.
  DisplayUtils::movePivotToCenter(*box);
  box->setPosition(spot.x(), spot.y());
  _places->addChild(box);
  return box;
}

// ---- The boxes shut

void VideoAdPickMysteryBoxPopup::squash() {
  constexpr double JITTER = 0.02 * std::numbers::pi;
  for (const rt::Ref<rt::Container>& box : _open) {
    const rt::Ref<rt::Timeline> steps = UiKit::tweens().timeline(*box);
    const auto jitter = [box = box.get()] { box->setRotation(MathUtil::randomBetween(-JITTER, JITTER)); };
    // The two steps, 0.3 s and 0.1 s, add up to SQUASH, the moment when burst() is due. Change
    // them together.
    steps->tween(*box, 0.3).to("scaleX", 1.1).to("scaleY", 0.7).onUpdate(jitter);
    steps->tween(*box, 0.1).to("scaleX", 0.7).to("scaleY", 1.1).ease(rt::Ease::backIn).onUpdate(jitter);
    steps->play();
  }
}

void VideoAdPickMysteryBoxPopup::burst() {
  Sounds::playSound(Sounds::SOUND_EXPLODE_SMALL_X);
  for (const rt::Ref<rt::Container>& box : _closed) {
    box->setScale(1.3);
    UiKit::tweens().tween(*box, SHRINK).to("scale", 1);
    for (int i = 0; i < PUFFS; ++i) puff(*box);
  }
  // By now the clouds have reached full size, as GROWS in puff() is 0.25 too, and they cover the
  // swap. The closed boxes have been shrinking unseen since the burst began.
  UiKit::tweens().after(0.25, *this, [this] { shut(); });
}

// In whose smoke the boxes change.
void VideoAdPickMysteryBoxPopup::puff(const rt::Container& box) {
  constexpr double GROWS = 0.25, FADES = 0.3, SIZE = 130;
  const auto cloud = rt::make<rt::Image>(_assetManager.getTexture(ParticleName::circlePS));
  // The scale that makes the cloud SIZE wide whatever its texture: one 260 wide gets 0.5, and
  // fades out at 0.75, which is 195 wide.
  const double size = SIZE / cloud->ownWidth();
  cloud->setTouchable(false);
  cloud->setPivot(cloud->ownWidth() / 2, cloud->ownHeight() / 2);
  const auto stray = [] { return MathUtil::randomBetween(-0.2, 0.2) * SIZE; };
  cloud->setPosition(box.x() + stray(), box.y() + stray());
  cloud->setScale(0);
  _places->addChild(cloud);
  const rt::Ref<rt::Timeline> steps = UiKit::tweens().timeline(*cloud);
  steps->tween(*cloud, GROWS).to("scale", size);
  steps->tween(*cloud, FADES).to("scale", 1.5 * size).to("alpha", 0);
  steps->then([cloud = cloud.get()] { cloud->removeFromParent(true); });
  steps->play();
}

void VideoAdPickMysteryBoxPopup::shut() {
  for (const rt::Ref<rt::Container>& box : _open) box->setVisible(false);
  for (const rt::Ref<rt::Container>& box : _closed) box->setVisible(true);
}

// Each call plays one round and sets a timer for the next with one less to go; at 0 the boxes
// stand still and can be tapped.
void VideoAdPickMysteryBoxPopup::shuffle(int left) {
  if (left == 0) {
    for (const rt::Ref<rt::Container>& box : _closed) box->setTouchable(true);
    return;
  }
  Sounds::playSound(Sounds::SOUND_GEM_DRAG, 0, true, true);
  // Only the positions change order, never _closed. A box may draw the spot it already has and
  // stay there for a round.
  _positions = MathUtil::shuffle(_positions);
  for (size_t i = 0; i < _closed.size(); ++i)
    UiKit::tweens().tween(*_closed[i], ANIM_SHUFFLE_TIME).to("x", _positions[i].x).to("y", _positions[i].y);
  UiKit::tweens().after(ANIM_SHUFFLE_TIME, *this, [this, left] { shuffle(left - 1); });
}

// ---- One is picked

void VideoAdPickMysteryBoxPopup::onPicked() {
  // Which box was tapped isn't passed on. The claim popup is handed over as the callback for the
  // closing.
  closePopUp([] { VideoAdMysteryBoxManager::current()->showClaimedPopup(); });
}

// The game goes on without a pick: the prize was paid for.
void VideoAdPickMysteryBoxPopup::onExitCallback() {
  VideoAdMysteryBoxManager::current()->claimRewards();
}

}  // namespace match
