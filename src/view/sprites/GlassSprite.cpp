/*
 * Builds a pane as a base picture under a strip of light frames that stay hidden until the "shine"
 * effect runs through them. The base and the strip are both chosen in setSprite from the number of
 * hits left, so they always match each other.
 */
#include "view/sprites/GlassSprite.h"

namespace match {
namespace {

constexpr double FRAME = 1 / 60.0;
// Where the light is, frame by frame.
struct Frame {
  std::string_view texture;
  double x = 0, y = 0;
};
// Empty entries still become empty containers, so they hold their place in the timing: seven
// entries of 1/60 second each.
constexpr Frame WHOLE[] = {{},
                           {"glass_30002", 1, -0.6},
                           {"glass_30003", 1, -0.5},
                           {"glass_30004", 0.7, 10},
                           {"glass_30005", 32.5, 37.5},
                           {},
                           {}};
constexpr Frame CRACKED[] = {
    {}, {}, {"glass_broken_30003", 1, 30}, {"glass_broken_30004", 3, 35}, {"glass_broken_30005", 36, 38},
    {}, {}};

}  // namespace

void GlassSprite::setSprite() {
  // With explodeNum 2, no hits leave 2 and the pane is whole; one hit leaves 1 and it is cracked.
  const bool isWhole = model()->explodeNum - model()->explodeCount > 1;
  const auto pane = rt::make<rt::Container>();
  if (const rt::Ref<rt::Image> glass = createImage(isWhole ? "glass_30001" : "glass_broken_30001"))
    pane->addChild(glass);
  _light = rt::make<rt::Container>();
  for (const Frame& frame : isWhole ? WHOLE : CRACKED) {
    const auto moment = rt::make<rt::Container>();
    if (const rt::Ref<rt::Texture> look = frame.texture.empty() ? nullptr : texture(frame.texture)) {
      const auto image = rt::make<rt::Image>(look);
      image->setPosition(frame.x, frame.y);
      moment->addChild(image);
    }
    moment->setVisible(false);
    _light->addChild(moment);
  }
  pane->addChild(_light);
  show(pane);
}

bool GlassSprite::showEffect(std::string_view name) {
  // Before setSprite has run there is no strip to play, so the effect counts as not shown.
  if (name != "shine" || !_light) return false;
  _services.toolkit->animateSpriteFrames(*_light, FRAME);
  return true;
}

}  // namespace match
