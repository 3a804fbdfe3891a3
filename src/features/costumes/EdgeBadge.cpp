#include "features/costumes/EdgeBadge.h"

namespace match {
namespace {

// In seconds.
constexpr double SLIDE = 0.8, STAY = 2;

}  // namespace

void EdgeBadge::lockPosition() {
  _shown = x();
  _hidden = x() + scale() * width();
  setX(_hidden);
  setVisible(false);
}

// Whatever it was about to do; more news keeps it longer.
void EdgeBadge::showBadge() {
  setVisible(true);
  rt::Tweens& tweens = UiKit::tweens();
  tweens.killTweensOf(*this);
  tweens.tween(*this, SLIDE).to("x", _shown).ease(rt::Ease::linear).then([this, &tweens] {
    tweens.tween(*this, SLIDE).delay(STAY).to("x", _hidden).ease(rt::Ease::linear).then([this] {
      setVisible(false);
      onHidden();
    });
  });
}

}  // namespace match
