#include "features/boss/GrulokBossLayout.h"

#include "animation/MotionSteps.h"
#include "app/display/DisplayUtils.h"
#include "assets/Sounds.h"
#include "features/Singleton.h"
#include "ui/layout/LayoutUse.h"
#include "view/ViewServices.h"

namespace match {
namespace {

// In seconds.
constexpr double WAITS = 6, LAUGHS = 1.4, PUNCHES = 0.9, REELS = 0.9;

}  // namespace

const rt::Class& GrulokBossLayout::type() {
  using Me = GrulokBossLayout;
  static const rt::Class& type = rt::Class::define<Me>("match.GrulokBossLayout", BaseUiElement::type())
                                     .fields<&Me::_looks, &Me::_glove, &Me::_bang>();
  return type;
}
RT_CLASS(GrulokBossLayout)
USES_LAYOUT(GrulokBossLayout, "GrulokBossLayout", "idle", "punch", "laugh", "hit")

void GrulokBossLayout::onCreated() {
  BaseUiElement::onCreated();
  setTouchable(false);
  buildLayout("GrulokBossLayout");
  show("idle", WAITS, [this] { taunt(); });
}

void GrulokBossLayout::show(std::string_view look, double seconds, std::function<void()> then) {
  DisplayUtils::showOnly(*_looks, look);
  _next.kill();
  _next = UiKit::tweens().after(seconds, *this, [this, then = std::move(then)] {
    if (then) return then();
    show("idle", WAITS, [this] { taunt(); });
  });
}

void GrulokBossLayout::taunt() {
  ++_taunts % 2 == 0 ? punch() : laugh();
}

void GrulokBossLayout::laugh() {
  constexpr Sounds::Key GROWLS[] = {Sounds::VOICE_GRULOK_GROWL_01, Sounds::VOICE_GRULOK_GROWL_02,
                                    Sounds::VOICE_GRULOK_GROWL_03, Sounds::VOICE_GRULOK_GROWL_04};
  Sounds::playVO(GROWLS[_taunts % std::size(GROWLS)], 0, false);
  show("laugh", LAUGHS);
  const rt::Ref<rt::Timeline> shakes = UiKit::tweens().timeline(*_looks);
  MotionSteps(*shakes, *_looks).bounce(5, -12, LAUGHS);
  shakes->play();
}

// The glove comes towards the player, and grows on its way.
void GrulokBossLayout::punch() {
  show("punch", PUNCHES);
  const rt::Ref<rt::Timeline> blow = UiKit::tweens().timeline(*_glove);
  MotionSteps(*blow, *_glove).curve({{"scaleX", 0.35}, {"scaleY", 0.35}, {"y", 60}}, PUNCHES, 3);
  blow->play();
}

void GrulokBossLayout::hitBoss() {
  constexpr Sounds::Key HITS[] = {Sounds::SOUND_GRULOK_HIT_01, Sounds::SOUND_GRULOK_HIT_02,
                                  Sounds::SOUND_GRULOK_HIT_03};
  Sounds::playSound(HITS[_taunts % std::size(HITS)]);
  flash();
  show("hit", REELS, [this] { punch(); });
  const rt::Ref<rt::Timeline> reels = UiKit::tweens().timeline(*_looks);
  MotionSteps(*reels, *_looks).oscillate("rotation", 0.22, REELS / 2).oscillate("rotation", 0.1, REELS / 2);
  reels->play();
}

void GrulokBossLayout::flash() {
  constexpr double GROWS = 0.14, STAYS = 0.22, FADES = 0.24;
  _bang->setScale(0.3);
  _bang->setAlpha(1);
  UiKit::tweens().tween(*_bang, GROWS).to("scale", 0.7).ease(rt::Ease::backOut);
  UiKit::tweens().tween(*_bang, FADES).delay(GROWS + STAYS).to("scale", 1).to("alpha", 0);
  Singleton::instance().viewServices()->toolkit->addStars(*_layoutSprite, {_bang->x(), _bang->y()});
}

}  // namespace match
