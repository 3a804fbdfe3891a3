/*
 * Lays the badges that take turns side by side in a strip, which scrolls when there are more than
 * VISIBLE_BADGES. show enters it among the popups and listens for touches on the stage; addBadges
 * fills it and may run again while it is open. It doesn't close by itself: a touch outside, or too
 * few badges, sends HIDE_BADGE_SCROLL, and the listener then calls hide with what is to follow.
 * Scrolling is reckoned in places, the offset divided by BADGE_SPACING, so that it rests on whole
 * badges.
 */
#include "features/map/BadgesScrollElement.h"

#include <algorithm>
#include <cmath>

#include "app/NotificationType.h"
#include "runtime/core/Numbers.h"
#include "ui/layout/LayoutUse.h"

namespace match {
namespace {

// A badge is narrower than its share; half of what is left stands on either side.
constexpr double MARGIN = 13;

}  // namespace

const rt::Class& BadgesScrollElement::type() {
  static const rt::Class& type =
      rt::Class::define<BadgesScrollElement>("match.BadgesScrollElement", BaseGamePopup::type())
          .fields<&BadgesScrollElement::_nextButton, &BadgesScrollElement::_prevButton>();
  return type;
}
RT_CLASS(BadgesScrollElement)
USES_LAYOUT(BadgesScrollElement, "BadgesScrollLayout", "container", "container2", "badgeScrollContainer")

void BadgesScrollElement::onDispose() {
  leave();
  BaseGamePopup::onDispose();
}

void BadgesScrollElement::show(double y, const BadgeCycle::Badges& badges) {
  UiKit& kit = UiKit::instance();
  // The layout is built at the first show and kept, so the arrows get their handlers once.
  if (!_layoutSprite) {
    buildLayout("BadgesScrollLayout");
    _nextButton->on<&BadgesScrollElement::onNext>("triggered", *this);
    _prevButton->on<&BadgesScrollElement::onPrev>("triggered", *this);
  }
  // This is set before addBadges, which may ask for the end at once; hide ignores a strip that
  // isn't showing.
  _showing = true;
  kit.engine.stage->on<&BadgesScrollElement::onStageTouch>("touch", *this);
  kit.popups->add(this, {.isModal = false, .isCentred = false});
  addBadges(badges);
  setPosition(-width(), y);
  kit.engine.plain.tween(*this, 0.2).to("x", 0).ease(rt::Ease::circOut);
}

void BadgesScrollElement::hide(Callback hidden) {
  if (!_showing) return;
  UiKit::tweens()
      .tween(*this, 0.3)
      .to("x", -width())
      .ease(rt::Ease::cubicIn)
      .then([this, hidden = std::move(hidden)] {
        // A touch on another badge asks twice.
        if (!_showing) return;
        // It leaves before the callback, which asks whether the strip is showing. During the slide
        // the answer is still yes.
        leave();
        hidden();
      });
}

// It may run twice, after hide and again on disposal, so the popup is looked up before it is
// removed.
void BadgesScrollElement::leave() {
  _showing = false;
  UiKit& kit = UiKit::instance();
  kit.engine.stage->off<&BadgesScrollElement::onStageTouch>("touch", *this);
  if (kit.popups->has(*this)) kit.popups->remove(*this);
}

void BadgesScrollElement::addBadges(const BadgeCycle::Badges& badges) {
  const int count = static_cast<int>(badges.size());
  // It asks instead of closing, since the badges have to be taken back by the column.
  if (count < 2) return askForEnd();
  // Exactly VISIBLE_BADGES badges fill the wide strip without scrolling; one more turns scrolling
  // and the arrows on.
  const bool isWide = count >= VISIBLE_BADGES, scrolls = count > VISIBLE_BADGES;
  auto& wide = *_layoutSprite->child<rt::Container>("container");
  auto& narrow = *_layoutSprite->child<rt::Container>("container2");
  wide.setVisible(isWide);
  narrow.setVisible(!isWide);
  _nextButton->setVisible(scrolls);
  _prevButton->setVisible(scrolls);
  _badges = (isWide ? wide : narrow).child<rt::ScrollContainer>("badgeScrollContainer");
  _badges->setHorizontalPolicy(scrolls ? rt::ScrollPolicy::on : rt::ScrollPolicy::off);
  _badges->on<&BadgesScrollElement::onScrollComplete>("scrollComplete", *this);
  // The tallest of them stands in the strip's middle.
  constexpr double STRIP = 221;
  double tallest = 0;
  for (const auto& badge : badges) tallest = std::max(tallest, badge->height());
  // If the tallest is 181 high, the row starts at (221 - 181) / 2 = 20.
  _badges->setY((STRIP - tallest) / 2);
  _badges->removeChildren();
  for (int i = 0; i < count; ++i) {
    BaseMapBadgeButton& badge = *badges[static_cast<size_t>(i)];
    badge.setInBadgeLayoutGroup(false);
    badge.setVisible(true);
    badge.setScale(1);
    badge.setPosition(i * BADGE_SPACING + MARGIN, 0);
    _badges->addChild(&badge);
  }
  // The last one has its whole share, too, or the strip would end between two places.
  const auto end = rt::make<rt::Container>();
  end->setX(count * BADGE_SPACING);
  _badges->addChild(end);
  showWays(_badges->scrollX() / BADGE_SPACING);
}

void BadgesScrollElement::askForEnd() {
  _notificationDispatcher.dispatchEventWith(NotificationType::HIDE_BADGE_SCROLL);
}

void BadgesScrollElement::onStageTouch(rt::Event& event) {
  const rt::Touch* touch = rt::Touch::on(event, *stage());
  // A touch that begins on the strip's own badges or arrows doesn't close it, and later phases of
  // a touch are ignored.
  if (touch && touch->phase() == rt::TouchPhase::began && touch->target() && !contains(*touch->target()))
    askForEnd();
}

// ---- It comes to rest with whole badges in view

int BadgesScrollElement::lastPlace() const {
  // The empty container at the end is a child as well, hence the 1. VISIBLE_BADGES + 2 badges make
  // VISIBLE_BADGES + 3 children, so the last place is 2; with too few badges it is 0.
  return std::max(0, _badges->childCount() - 1 - VISIBLE_BADGES);
}

// An arrow is pale where nothing more comes.
void BadgesScrollElement::showWays(double place) {
  // Half a place of tolerance: if the last place is 3, the left arrow is pale at 0.3 and the right
  // one at 2.6.
  _prevButton->setEnabled(place > 0.5);
  _nextButton->setEnabled(place < lastPlace() - 0.5);
}

void BadgesScrollElement::scrollTo(int badge) {
  // The arrows may ask for -1 or for one place too many, which is corrected here. They are then
  // set for the target, without waiting for the scroll to get there.
  const int place = std::clamp(badge, 0, lastPlace());
  showWays(place);
  _badges->scrollTo(place * BADGE_SPACING, 0, 0.15);
}

void BadgesScrollElement::onScrollComplete() {
  const double place = _badges->scrollX() / BADGE_SPACING;
  showWays(place);
  // At rest on 2.4 it scrolls on to 2, while 2.005 is near enough. That tolerance keeps the end of
  // its own scroll from starting another one.
  if (std::abs(place - rt::rounded(place)) > 0.01) scrollTo(rt::toInt(rt::rounded(place)));
}

void BadgesScrollElement::onPrev() {
  scrollTo(rt::toInt(_badges->scrollX() / BADGE_SPACING) - 1);
}

void BadgesScrollElement::onNext() {
  scrollTo(rt::toInt(_badges->scrollX() / BADGE_SPACING) + 1);
}

}  // namespace match
