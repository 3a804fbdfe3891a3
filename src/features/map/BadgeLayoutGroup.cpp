/*
 * Keeps at most one badge per kind and builds a map's column from them. Adding, showing, hiding
 * and removing change _badges and then run layOut, which rebuilds the children from nothing and
 * passes the badges that take turns to _cycle. While the strip _scroll is open, it gets those same
 * badge objects instead, so they move between the two parents. Events on the bus lead to the same
 * methods, and also swap the cycle for the strip and back. tweenOut and tweenIn slide the whole
 * column and stop or restart the turns.
 */
#include "features/map/BadgeLayoutGroup.h"

#include <algorithm>

#include "app/GameCommand.h"
#include "app/NotificationType.h"
#include "config/GameConfig.h"
#include "config/ModelManager.h"
#include "runtime/core/Log.h"
#include "ui/layout/LayoutUtils.h"

namespace match {
namespace {

using Column = BadgeLayoutGroup;

// What the counters at the top of the screen and the offers at its foot need for themselves.
constexpr double TOP_HUD_HEIGHT = 90, CRM_BADGE_HEIGHT = 280;
constexpr double HIDDEN_BADGES_X_ADD_ON = 50;

// The order runs from the top of the column down. It is used when cycling is switched off, and
// addBadge checks new kinds against it.
const rt::Value& fixedOrder() {
  static const rt::Value order = rt::Value::list({Column::INCENT_SOCIAL_REFERRAL_BADGE,
                                                  Column::LEVEL_PROGRESSION_EVENT_BADGE,
                                                  Column::EPIC_FIESTA_EVENT_BADGE,
                                                  Column::COLLECTION_EVENT_BADGE,
                                                  Column::STREAK_EVENT_BADGE,
                                                  Column::MYSTERY_BOX_BADGE,
                                                  Column::SALE_BADGE,
                                                  Column::PVP_COLLECTION_EVENT_BADGE,
                                                  Column::PVP_RACE_EVENT_BADGE,
                                                  Column::PIGGY_BANK_BADGE,
                                                  Column::MOEL_BADGE,
                                                  Column::PINATA_PARTY_EVENT_BADGE,
                                                  Column::NO_ADS_BADGE,
                                                  Column::MARIACHIS_BADGE,
                                                  Column::WANTED_BANDITOS_BADGE,
                                                  Column::DESPERATE_BUY_BADGE,
                                                  Column::GRULOK_BADGE,
                                                  Column::FIRS_TRY_WIN_EVENT_BADGE,
                                                  Column::MYSTERY_TOWER_BADGE,
                                                  Column::SEASON_PASS_BADGE});
  return order;
}

}  // namespace

const rt::Class& BadgeLayoutGroup::type() {
  static const rt::Class& type =
      rt::Class::define<BadgeLayoutGroup>("match.BadgeLayoutGroup", rt::LayoutGroup::type());
  return type;
}
RT_CLASS(BadgeLayoutGroup)

BadgeLayoutGroup::BadgeLayoutGroup()
    : rt::LayoutGroup(rt::make<rt::VerticalLayout>()),
      _config(ModelManager::instance().data(ModelManager::BADGES_CONFIG)) {
  rt::EventDispatcher& bus = UiKit::instance().bus;
  bus.on<&Column::onAddBadgeRequest>(NotificationType::ADD_BADGE_REQUEST, *this);
  bus.on<&Column::onRemoveBadgeRequest>(NotificationType::REMOVE_BADGE_REQUEST, *this);
  bus.on<&Column::onShowBadgeScroll>(NotificationType::SHOW_BADGE_SCROLL, *this);
  bus.on<&Column::onHideBadgeScroll>(NotificationType::HIDE_BADGE_SCROLL, *this);
  bus.on<&Column::onTutorialShowBadge>(NotificationType::TUTORIAL_SHOW_BADGE, *this);
}

void BadgeLayoutGroup::onDispose() {
  // The strip stands among the popups and not in this column, so it isn't disposed of along with
  // the children.
  _scroll->dispose();
  rt::LayoutGroup::onDispose();
}

// ---- Which badges there are

void BadgeLayoutGroup::addBadge(rt::Ref<BaseMapBadgeButton> badge, Type badgeType) {
  if (!badge) return;
  // getBadge gives none for a badge already disposed of; such an entry is simply overwritten
  // below.
  if (getBadge(badgeType)) removeBadge(badgeType);
  // shownOf walks these lists, so a kind that the list in use lacks is kept in _badges but gets no
  // place in the column. Hence the warning.
  const auto isIn = [&](const rt::Value& types) {
    const rt::Value::List& all = types.items();
    return std::any_of(all.begin(), all.end(),
                       [&](const rt::Value& type) { return type.text() == badgeType; });
  };
  // A server may switch from one to the other.
  if (!isIn(fixedOrder()) || (!isIn(_config["cyclingBadges"]) && !isIn(_config["staticBadges"])))
    rt::logWarning("The fixed order of badges or badgesConfig lacks ", badgeType, ", so players miss it");
  // A new entry starts as shown, even if the badge it replaces was hidden.
  _badges[std::string(badgeType)] = {std::move(badge)};
  layOut();
}

BaseMapBadgeButton* BadgeLayoutGroup::getBadge(Type badgeType) const {
  const auto found = _badges.find(badgeType);
  return found == _badges.end() || found->second.badge->isDisposed() ? nullptr : found->second.badge.get();
}

void BadgeLayoutGroup::setShown(Type badgeType, bool isShown) {
  if (!getBadge(badgeType)) return;
  // getBadge has just found the entry, so the result of find can be used without a check. A hidden
  // badge keeps its entry and is merely left out by layOut.
  _badges.find(badgeType)->second.isShown = isShown;
  layOut();
}

void BadgeLayoutGroup::removeBadge(Type badgeType) {
  if (const auto found = _badges.find(badgeType); found != _badges.end()) {
    // Its parent may be the column, the cycle's stack or the strip, so it is taken out of
    // whichever holds it.
    found->second.badge->removeFromParent();
    _badges.erase(found);
    layOut();
  }
  // This is sent even if there was no badge of that kind.
  UiKit::instance().bus.dispatchEventWith(NotificationType::REMOVE_BADGE);
}

void BadgeLayoutGroup::onAddBadgeRequest(rt::Event&, const rt::Value& data) {
  const std::string& type = data["badgeType"].text();
  if (!type.empty()) addBadge(data["badgeInstance"].instance<BaseMapBadgeButton>(), type);
}

void BadgeLayoutGroup::onRemoveBadgeRequest(rt::Event&, const rt::Value& data) {
  const std::string& type = data["badgeType"].text();
  if (!type.empty()) removeBadge(type);
}

// ---- Where they stand

BadgeCycle::Badges BadgeLayoutGroup::shownOf(const rt::Value& types) const {
  // The result follows the order of the given types; _badges itself is sorted by name.
  BadgeCycle::Badges badges;
  for (const rt::Value& type : types.items()) {
    BaseMapBadgeButton* badge = getBadge(type.text());
    if (badge && _badges.find(type.text())->second.isShown) badges.emplace_back(badge);
  }
  return badges;
}

void BadgeLayoutGroup::onValidate() {
  rt::LayoutGroup::onValidate();
  const double room = LayoutUtils::stageHeight() - TOP_HUD_HEIGHT - CRM_BADGE_HEIGHT;
  // On a stage 1000 high the room is 1000 - 90 - 280 = 630, so a column of 700 is scaled to 0.9. A
  // shorter one keeps its full size.
  setScale(contentHeight() > room ? room / contentHeight() : 1);
}

void BadgeLayoutGroup::layOut() {
  removeChildren();
  const bool isCycling = GameConfig::CYCLING_BADGES_ENABLED;
  _cycling = shownOf(isCycling ? _config["cyclingBadges"] : rt::Value());
  BadgeCycle::Badges standing = shownOf(isCycling ? _config["staticBadges"] : fixedOrder());
  // Alone it needs no turns.
  const bool takesTurns = _cycling.size() > 1;
  for (const auto& badge : _cycling) {
    badge->setCyclingBadge(true);
    // The strip sets this to false for its badges, so it has to be set anew when they come back.
    badge->setInBadgeLayoutGroup(takesTurns);
  }
  // An empty list clears the cycle, so that a single badge left over can stand in the column
  // itself. setBadges also stops the timer, which is why startCycle follows below.
  _cycle->setBadges(takesTurns ? _cycling : BadgeCycle::Badges());
  if (takesTurns) {
    addChild(_cycle);
  } else {
    // A single badge goes to the head, where the cycle would have stood.
    standing.insert(standing.begin(), _cycling.begin(), _cycling.end());
  }
  for (const auto& badge : standing) {
    // The badge may come from the cycle, where those waiting for their turn are invisible.
    badge->setVisible(true);
    badge->setScale(1);
    addChild(badge);
  }
  // An open strip takes the badges over from the cycle that has just been filled. With fewer than
  // two it asks to be closed.
  if (_scroll->showing()) {
    _scroll->addBadges(_cycling);
  } else {
    startCycle();
  }
}

// ---- Those that take turns, and the strip that shows them all

void BadgeLayoutGroup::startCycle() {
  // The config holds milliseconds: 5000 gives a turn every 5 seconds. A hidden column starts no
  // turns; tweenIn does that later.
  if (!_isHidden) _cycle->start(_config["animationTimeDelay"].number() / 1000);
}

void BadgeLayoutGroup::showBadgeFirst(Type badgeType) {
  if (const BaseMapBadgeButton* badge = getBadge(badgeType)) _cycle->showFirst(*badge);
}

void BadgeLayoutGroup::onShowBadgeScroll() {
  if (_cycling.size() < 2 || _scroll->showing()) return;
  // The slide takes 0.2 s, so the conditions are tested again at its end. If the strip can't open,
  // layOut restarts the turns that slideOut has stopped, and slideIn brings the badges back.
  _cycle->slideOut(hiddenX(), [this] {
    if (_scroll->showing()) return;
    // A second finger may have opened something else meanwhile.
    const bool isFree = !_isHidden && UiKit::instance().popups->isEmpty();
    if (isFree && _cycling.size() > 1) return _scroll->show(localToGlobal({0, 0}).y, _cycling);
    layOut();
    _cycle->slideIn(hiddenX());
  });
}

void BadgeLayoutGroup::onHideBadgeScroll() {
  // By the time this callback runs the strip no longer counts as showing, so layOut gives the
  // badges to the cycle and starts it.
  _scroll->hide([this] {
    layOut();
    _cycle->slideIn(hiddenX());
  });
}

void BadgeLayoutGroup::onTutorialShowBadge() {
  // The strip doesn't open for a single badge, so a hole is cut around that badge where it stands.
  // With none, the call returns without effect.
  if (_cycling.size() != 1) return onShowBadgeScroll();
  const BaseMapBadgeButton& badge = *_cycling.front();
  const rt::Point place = badge.localToGlobal({0, 0});
  GameCommandDispatcher::instance().executeCommandFromString(
      rt::join("addHole -type rectangle -offsetX ", place.x, " -offsetY ", place.y, " -width ", badge.width(),
               " -height ", badge.height()));
}

// ---- Out of the way and back

double BadgeLayoutGroup::hiddenX() const {
  // A column 150 wide goes to -200. The cycle uses the same distance for its own slides.
  return -(contentWidth() + HIDDEN_BADGES_X_ADD_ON);
}

void BadgeLayoutGroup::tweenOut() {
  // A second call does nothing; otherwise the hidden column would jump back into view and slide
  // out again.
  if (std::exchange(_isHidden, true)) return;
  setEnabled(false);
  _cycle->stop();
  setX(_shownX);
  UiKit::tweens().tween(*this, 0.4).to("x", hiddenX()).ease(rt::Ease::quadOut);
}

void BadgeLayoutGroup::tweenIn() {
  // The flag is cleared before startCycle is called, which does nothing while it is set. Without
  // an earlier tweenOut the column stays as it is.
  if (!std::exchange(_isHidden, false)) return;
  setEnabled(true);
  startCycle();
  setX(hiddenX());
  UiKit::tweens().tween(*this, 0.4).to("x", _shownX).ease(rt::Ease::quadOut);
}

}  // namespace match
