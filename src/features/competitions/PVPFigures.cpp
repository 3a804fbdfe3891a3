/*
 * Draws the pictures that several competition views share: faces, chests, a running figure and the
 * row of ranks. The functions keep no state and work on images or a strip that the caller owns.
 */
#include "features/competitions/PVPFigures.h"

#include <algorithm>

#include "app/display/DisplayUtils.h"
#include "features/competitions/PVPEventInstance.h"
#include "features/social/SocialMugshotFetcher.h"
#include "runtime/core/Log.h"
#include "ui/UiKit.h"

namespace match {

void PVPFigures::showFace(rt::Image& image, const std::string& address) {
  SocialMugshotFetcher* fetcher = SocialMugshotFetcher::current();
  if (!fetcher || address.empty()) return;
  // The picture may arrive after the view has closed, so only a weak reference is held, and an
  // answer that isn't a texture changes nothing.
  fetcher->fetchMugshot(address,
                        [face = rt::Weak<rt::Image>(&image)](const rt::Value& picture, std::string_view) {
                          auto* texture = picture.instance<rt::Texture>();
                          if (face && texture) face->setTexture(texture);
                        });
}

void PVPFigures::showChest(rt::Image& image, int treasureFrame) {
  constexpr int BEST = 2;
  // Frames run from 0 to 2 and the texture numbers run the other way: frame 0 shows mapChest2,
  // frame 2 shows mapChest0. Any other frame hides the image.
  image.setVisible(treasureFrame >= 0 && treasureFrame <= BEST);
  if (image.isVisible())
    image.setTexture(UiKit::instance().assets.getTexture(rt::join("mapChest", BEST - treasureFrame)));
}

rt::Tween PVPFigures::run(rt::Image& image, const std::string& name) {
  constexpr double STEP = 0.14;
  return UiKit::tweens().every(STEP, image, [&image, name, step = 0]() mutable {
    // Flips between 0 and 1; the first tick shows "name_1".
    step = 1 - step;
    image.setTexture(UiKit::instance().assets.getTexture(rt::join(name, '_', step)));
  });
}

void PVPFigures::fillRanks(rt::ScrollContainer& strip, int rank) {
  constexpr double STEP = 102, SMALL = 0.86;
  strip.setVerticalPolicy(rt::ScrollPolicy::off);
  for (int each = 1; each <= PVPEventInstance::MAX_RANK; ++each) {
    const std::string name = rt::join(each == rank ? "light" : "grey", "_rank_badge_", each);
    const auto badge = rt::make<rt::Image>(UiKit::instance().assets.getTexture(name));
    badge->setName(rt::join("rankBadge", each));
    DisplayUtils::movePivotToCenter(*badge);
    badge->setScale(each == rank ? 1 : SMALL);
    badge->setPosition((each - 0.5) * STEP, strip.height() / 2);
    strip.addChild(badge);
  }
  const double end = PVPEventInstance::MAX_RANK * STEP - strip.width();
  // Centres the rank without scrolling past either end. With a strip 400 wide, rank 5 gives 459 -
  // 200 = 259, rank 1 is raised to 0 and rank 10 is held at 620.
  strip.setScrollX(std::clamp((rank - 0.5) * STEP - strip.width() / 2, 0.0, end));
}

}  // namespace match
