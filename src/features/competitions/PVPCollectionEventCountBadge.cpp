#include "features/competitions/PVPCollectionEventCountBadge.h"

#include "ui/layout/LayoutUse.h"

namespace match {
namespace {

// In seconds.
constexpr double IN = 0.2, OUT = 1.2, STAY = 1;

}  // namespace

const rt::Class& PVPCollectionEventCountBadge::type() {
  using Me = PVPCollectionEventCountBadge;
  static const rt::Class& type =
      rt::Class::define<Me>("match.PVPCollectionEventCountBadge", BaseUiElement::type())
          .fields<&Me::_countText>();
  return type;
}
RT_CLASS(PVPCollectionEventCountBadge)
USES_LAYOUT(PVPCollectionEventCountBadge, "PVPCollectionEventCountBadgeLayout")

void PVPCollectionEventCountBadge::onCreated() {
  BaseUiElement::onCreated();
  setTouchable(false);
  buildLayout("PVPCollectionEventCountBadgeLayout");
  _countText->setText("0");
}

void PVPCollectionEventCountBadge::lockPosition() {
  _shown = x();
  _hidden = x() + width();
}

void PVPCollectionEventCountBadge::updateCount(int count) {
  _countText->setText(std::to_string(count));
  showBadge();
}

rt::Tween PVPCollectionEventCountBadge::slide(double x, double seconds, std::function<void()> ended) {
  return UiKit::tweens().tween(*this, seconds).to("x", x).ease(rt::Ease::linear).then(ended);
}

void PVPCollectionEventCountBadge::showBadge(bool force) {
  if (!force && _showing) return;
  _hiding.kill();
  _showing.kill();
  if (force) return setX(_shown);
  _showing = slide(_shown, IN, [this] {
    _showing = {};
    _waiting.kill();
    _waiting = UiKit::tweens().after(STAY, *this, [this] { hideBadge(); });
  });
}

void PVPCollectionEventCountBadge::hideBadge(bool force) {
  if (!force) {
    if (!_showing && !_hiding) _hiding = slide(_hidden, OUT, [] {});
    return;
  }
  _hiding.kill();
  _showing.kill();
  setX(_hidden);
}

}  // namespace match
