/*
 * Lets the player pick a booster from the tray and keeps the slots in step with what is in hand. A
 * tap leads through onBoostClick to take and choose, which send a game command; the answers come
 * back over the bus as used, cancelled or changed, and put the slots right again. With a budget
 * the counts live here, and a lock closes the tray once the uses of a move are spent, until enough
 * valid moves have been made. The lights around the slot in hand are made once and move from slot
 * to slot.
 */
#include "features/level/BoostElement.h"

#include <algorithm>
#include <numbers>

#include "app/GameCommand.h"
#include "app/NotificationType.h"
#include "app/device/PlatformUtil.h"
#include "assets/ParticleName.h"
#include "config/ModelManager.h"
#include "features/profile/User.h"
#include "features/screens/SystemBar.h"
#include "model/MatchManager.h"
#include "ui/layout/LayoutUse.h"
#include "ui/layout/LayoutUtils.h"

namespace match {
namespace {

constexpr std::string_view BOOSTER_KIND = "booster", PURCHASE_ITEM = "purchase_item";

rt::Tweens& tweens() {
  return UiKit::instance().engine.pausable;
}

void command(std::string_view text) {
  GameCommandDispatcher::instance().executeCommandFromString(text);
}

// Those that designers have put into an order, the others before them.
void sortByPriority(std::vector<std::string>& boosters) {
  const rt::Value& order = ModelManager::instance().data(
      ModelManager::LEVEL_EDIT_TEMPLATE)["boost_position_priority"]["priority_list"];
  // A booster that isn't in the list gets -1 and so comes before place 0. With the list "a, b",
  // the boosters "b, x, a" get 1, -1, 0 and end as "x, a, b".
  const auto placeOf = [&order](const std::string& booster) {
    const rt::Value::List& all = order.items();
    const auto found = std::find(all.begin(), all.end(), rt::Value(booster));
    return found == all.end() ? -1 : static_cast<int>(found - all.begin());
  };
  // Stable, because all boosters outside the list share -1 and should keep the level's order.
  std::stable_sort(boosters.begin(), boosters.end(), [&](const std::string& one, const std::string& other) {
    return placeOf(one) < placeOf(other);
  });
}

}  // namespace

const rt::Class& BoostElement::type() {
  static const rt::Class& type =
      rt::Class::define<BoostElement>("com.vessoria.match.ui.element.BoostElement", BaseUiElement::type())
          .fields<&BoostElement::_boostSlotContainer, &BoostElement::_boostersContainer,
                  &BoostElement::_settingsButton>();
  return type;
}
RT_CLASS(BoostElement)
USES_LAYOUT(BoostElement, "BottomBoostSlotLayoutportrait", "align_quad", "bg", "boostSlot_0", "boostSlot_4")

BoostElement::BoostElement(Board& board, std::vector<std::string> levelBoosts, std::optional<Budget> budget)
    : _board(board), _levelBoosts(std::move(levelBoosts)), _budget(std::move(budget)) {}

void BoostElement::onCreated() {
  BaseUiElement::onCreated();
  buildLayout("BottomBoostSlotLayoutportrait");
  _ring = makeLight("selectCirclePS");
  _circle = makeLight("circlePS");
  _stars = rt::make<rt::ParticleSystem>(_assetManager.getPex("starsRotatingPS"),
                                        _assetManager.getTexture("starSharpSmallPS"));
  _stars->setTouchable(false);
  populate();
  // A booster may be in hand already. This needs both the lights and the slots, so it follows
  // populate.
  onCurrentBoosterChange();

  // Only with a budget: the handler reads it without asking whether there is one.
  if (_budget)
    _board.events.on<&BoostElement::onValidMoveComplete>(BoardEventType::VALID_MOVE_COMPLETE, *this);
  _bus.on<&BoostElement::onBoosterUsed>(NotificationType::BOOSTER_USED, *this);
  _bus.on<&BoostElement::onBoosterCancelled>(NotificationType::BOOSTER_CANCELLED, *this);
  _bus.on<&BoostElement::onBoostersChange>(NotificationType::BOOSTERS_CHANGE, *this);
  _bus.on<&BoostElement::onCurrentBoosterChange>(NotificationType::CURRENT_BOOSTER_CHANGE, *this);
  // An animation is on that wants all of the board.
  _board.events.on<&BoostElement::disable>(BoardEventType::SHUFFLING, *this);
  // Each closing has its opening below: the shuffle by its failure or the end of its animation,
  // the bonus by the end of its own.
  _board.events.on<&BoostElement::disable>(BoardEventType::BONUS_DETONATE, *this);
  _board.events.on<&BoostElement::enable>(BoardEventType::SHUFFLE_FAIL, *this);
  _bus.on<&BoostElement::enable>(NotificationType::SHUFFLE_ANIMATION_COMPLETE, *this);
  _bus.on<&BoostElement::enable>(NotificationType::BONUS_DETONATOR_ANIMATION_COMPLETE, *this);
  _bus.on<&BoostElement::onBoosterAnimationStart>(NotificationType::BOOSTER_ANIMATION_START, *this);
  _bus.on<&BoostElement::onBoosterAnimationComplete>(NotificationType::BOOSTER_ANIMATION_COMPLETE, *this);
}

void BoostElement::onDispose() {
  // Ends the ring's endless turn and takes the stars out of the frame loop before the parts go.
  deselect();
  // The screen may have put these two elsewhere, so they are removed by hand.
  _boostersContainer->removeFromParent(true);
  _settingsButton->removeFromParent(true);
  BaseUiElement::onDispose();
}

rt::Ref<rt::Image> BoostElement::makeLight(std::string_view texture) const {
  auto light = rt::make<rt::Image>(_assetManager.getTexture(texture));
  // The pivot in the middle lets the light grow and turn in place. It takes no touches, or it
  // would cover the slot below it.
  light->setPivot(light->ownWidth() / 2, light->ownHeight() / 2);
  light->setTouchable(false);
  return light;
}

void BoostElement::populate() {
  _boostersContainer->setVisible(!_levelBoosts.empty());
  // Sorted before the slots are made, so that slot i keeps belonging to _levelBoosts[i];
  // onBoostersChange counts on that.
  sortByPriority(_levelBoosts);
  const BoostSlot::Mode mode = _budget ? BoostSlot::Mode::UNLIMITED : BoostSlot::Mode::NORMAL;
  for (size_t i = 0; i < _levelBoosts.size(); ++i) {
    const std::string& booster = _levelBoosts[i];
    const auto slot = rt::make<BoostSlot>(BoostSlot::BOOSTERS, booster, countOf(booster), mode);
    slot->on<&BoostElement::onBoostClick>("triggered", *this);
    addSlot(i, slot);
  }
  // Three boosters leave places 3 and 4 to locked slots. With five or more, this loop does
  // nothing.
  for (size_t i = _levelBoosts.size(); i < MAX_SLOTS; ++i) {
    const auto slot = rt::make<BoostSlot>(BoostSlot::BOOSTERS, std::string(BoostSlot::DEFAULT_BOOST), 0,
                                          BoostSlot::Mode::LOCKED);
    addSlot(i, slot);
  }
}

// One that finds no place isn't seen.
void BoostElement::addSlot(size_t place, const rt::Ref<BoostSlot>& slot) {
  slot->setName(rt::join("boostSlot_instance_", place));
  // Kept even when there is no holder, so that the indices still match those of the boosters.
  _boostSlots.push_back(slot);
  rt::DisplayObject* holder = _boostSlotContainer->child(rt::join("boostSlot_", place));
  if (!holder) return;
  // The holder only marks the spot. Its position is read before it is removed.
  slot->setPosition(holder->x(), holder->y());
  _boostSlotContainer->addChild(slot);
  holder->removeFromParent(true);
}

int BoostElement::countOf(std::string_view booster) const {
  // The one place that decides whose boosters count; taking, using and showing all ask here.
  const rt::Value all = _budget ? _budget->boosters : Singleton::instance().user()->boosters();
  return all[booster].integer();
}

// Over a home bar both stand higher, and the tray's foot fills the gap; above the system's bar there is none.
void BoostElement::placeAt(double x, double stageWidth, double stageHeight, double size) {
  const rt::DisplayObject& tray = *_boostersContainer->child("align_quad");
  const rt::DisplayObject& corner = *_settingsButton->child("align_quad");
  // How far the background hangs below the tray proper. With its bottom at 140, a tray 100 high
  // and size 1.5, that is 60.
  const double foot = size * (_boostersContainer->child("bg")->bounds().bottom() - tray.height());
  const double inset = PlatformUtil::safeAreaInset.bottom / LayoutUtils::contentScaleFactor();
  // An inset of 45 with a foot of 60 raises the edge by 45; an inset of 80 raises it by 60 only,
  // or a gap would open below the foot. A system bar higher than that wins.
  const double edge = stageHeight - std::max(std::min(inset, foot), systemBarHeight());
  _boostersContainer->setScale(size);
  _settingsButton->setPosition(stageWidth - corner.width(), edge - corner.height());
  // Needs the settings button in place. With that at 700 and a tray 640 wide at size 1, the tray
  // starts at 60 at most, so the two never overlap.
  _boostersContainer->setPosition(std::min(x, _settingsButton->x() - size * tray.width()),
                                  edge - size * tray.height());
}

void BoostElement::update() {
  for (const rt::Ref<BoostSlot>& slot : _boostSlots) slot->update();
}

std::optional<rt::Point> BoostElement::getBoosterLocation(std::string_view booster) const {
  for (const rt::Ref<BoostSlot>& slot : _boostSlots) {
    if (slot->boost() == booster) return slot->bounds(nullptr).centre();
  }
  return {};
}

// ---- The player's taps

bool BoostElement::mayTake() const {
  return _board.rules().playing() && _board.interactable();
}

// The event comes from the slot itself, where populate has set the listener, so currentTarget is a
// BoostSlot. While the board is busy the tap is stopped for other listeners too.
void BoostElement::onBoostClick(rt::Event& event) {
  const auto& slot = *static_cast<const BoostSlot*>(event.currentTarget());
  if (!mayTake()) return event.stopImmediatePropagation();
  if (_questions.isBoosterAtWork()) return;
  // From here on a booster is in hand, and the tap puts it back. The others are disabled by
  // toggleBoostSlot, so the tap comes from the slot that holds it.
  if (_selectedBoost.empty()) return take(slot);
  _bus.dispatchEventWith(NotificationType::BOOSTER_UNSELECTED);
  _selectedBoost.clear();
  restoreBoostSlots(slot.boost());
  // Sent last, so that whatever the command sets off finds nothing in hand and the slots restored.
  command("cancel_booster");
}

void BoostElement::take(const BoostSlot& slot) {
  _bus.dispatchEventWith(NotificationType::BOOSTER_SELECTED);
  if (countOf(slot.boost()) > 0) return choose(slot.boost());
  // A level's own boosters aren't sold: with a budget the item stays empty, and a tap on a used-up
  // one ends here.
  const rt::Value item = _budget ? rt::Value() : _questions.itemForSale(BOOSTER_KIND, slot.boost());
  if (!item) return;
  // Noted before the request goes out, so that onBoostersChange knows the purchase even if it
  // comes at once.
  _tryPurchaseBooster = slot.boost();
  _bus.dispatchEventWith(PURCHASE_ITEM, false, item);
}

void BoostElement::choose(const std::string& booster) {
  // Selection and slots are set before the command, so that its answer meets them in their new
  // state.
  _selectedBoost = booster;
  toggleBoostSlot(booster);
  command("booster -type " + booster);
}

// ---- What the booster manager says

void BoostElement::onCurrentBoosterChange() {
  const std::string booster = _questions.currentBooster();
  // An empty name clears nothing here; a booster leaves the hand by the used and cancelled events,
  // or by a second tap.
  if (booster.empty()) return;
  _selectedBoost = booster;
  toggleBoostSlot(booster);
}

void BoostElement::onBoosterUsed(rt::Event& event) {
  const std::string booster = event.data().text();
  _selectedBoost.clear();
  if (_budget) {
    // The lower count is stored first, then sent out under the key by which the slots look up
    // their own number.
    _budget->boosters.set(booster, countOf(booster) - 1);
    _bus.dispatchEventWith(NotificationType::BOOSTERS_CHANGE, false,
                           rt::Value::object({{std::string(BoostSlot::BOOSTERS), _budget->boosters}}));
  } else {
    Singleton::instance().user()->adjustBooster(BOOSTER_KIND, booster, -1);
  }
  restoreBoostSlots(booster);
  // Follows restoreBoostSlots, which enables the slots again. With two uses per move, the first
  // leaves the tray open and the second locks it.
  if (_budget && ++_uses_during_current_move >= _budget->uses_per_move) {
    _locked = true;
    disable();
  }
  // The waiting time runs from the last use: moves made before it don't count.
  _moves = 0;
  update();
}

void BoostElement::onBoosterCancelled(rt::Event& event) {
  _selectedBoost.clear();
  restoreBoostSlots(event.data().text());
}

// What was bought is taken in hand, if there is still something to use it on.
void BoostElement::onBoostersChange(rt::Event& event) {
  const rt::Value& change = event.data();
  // Only the purchase that was asked for here counts; one of another kind or booster changes
  // numbers but takes nothing in hand.
  const bool isBought = change["purchased"] && change["type"].text() == BOOSTER_KIND &&
                        !_tryPurchaseBooster.empty() && change["boost"].text() == _tryPurchaseBooster;
  if (isBought) {
    // The request is forgotten even if the board is busy now, so that a later purchase can't bring
    // the booster into the hand by surprise.
    const std::string booster = std::exchange(_tryPurchaseBooster, {});
    if (mayTake() && !_questions.isBoosterAtWork() && _selectedBoost.empty()) choose(booster);
  }
  // What the player owns doesn't count where the level brings its own.
  for (size_t i = 0; _budget && i < _levelBoosts.size(); ++i)
    _boostSlots[i]->setCount(countOf(_boostSlots[i]->boost()));
  update();
}

void BoostElement::onValidMoveComplete() {
  // The uses start anew with each valid move, even if the tray stays locked.
  _uses_during_current_move = 0;
  ++_moves;
  // With an interval of 3, moves 1 and 2 after the last use return here and the third opens the
  // tray. An interval of 0 skips the test, which also avoids dividing by zero.
  if (_budget->move_interval > 0 && _moves % _budget->move_interval != 0) return;
  _moves = 0;
  _locked = false;
  enable();
}

void BoostElement::enable() {
  // The lock outlasts animations: the end of a shuffle doesn't open a tray whose uses are spent.
  if (!_locked) enableSlots(true);
}

void BoostElement::enableSlots(bool isEnabled) {
  for (const rt::Ref<BoostSlot>& slot : _boostSlots) slot->setEnabled(isEnabled);
}

// ---- The slot whose booster is in hand

void BoostElement::toggleBoostSlot(std::string_view booster) {
  // The slot in hand stays enabled so that a second tap can put the booster back. If no slot has
  // that name, all are disabled.
  for (const rt::Ref<BoostSlot>& slot : _boostSlots) {
    const bool isMeant = slot->boost() == booster;
    slot->setSelected(isMeant);
    slot->setEnabled(isMeant);
    if (isMeant) showSelected(*slot);
  }
}

void BoostElement::restoreBoostSlots(std::string_view booster) {
  deselect();
  for (const rt::Ref<BoostSlot>& slot : _boostSlots) {
    if (slot->boost() == booster) slot->setSelected(false);
  }
  enable();
}

void BoostElement::showSelected(BoostSlot& slot) {
  // The lights may still be moving around another slot; their old tweens would fight with the new
  // ones.
  deselect();
  rt::Container& parent = *slot.parent();
  const rt::Image& item = slot.itemImage();
  // The picture's pivot, taken into the coordinates of the slot's parent, where the lights are
  // added.
  const rt::Point place = item.matrixTo(&parent).apply({item.pivotX(), item.pivotY()});
  for (rt::DisplayObject* part :
       {static_cast<rt::DisplayObject*>(_ring.get()), static_cast<rt::DisplayObject*>(_stars.get()),
        static_cast<rt::DisplayObject*>(_circle.get())}) {
    part->setPosition(place.x, place.y);
    // Added last and so drawn above the slots, with the circle on top.
    parent.addChild(part);
  }
  _ring->setScale(0.5);
  _ring->setAlpha(0);
  _ring->setRotation(0);
  tweens().tween(*_ring, 0.2).to("alpha", 1);
  // Linear, so that one full turn runs into the next without a jerk. It has no end of its own;
  // deselect kills it.
  tweens().tween(*_ring, 0.8).to("rotation", 2 * std::numbers::pi).ease(rt::Ease::linear).repeat(-1);
  UiKit::instance().engine.frames.add(*_stars);
  _stars->start();
  _circle->setScale(0.2);
  _circle->setAlpha(1);
  tweens().tween(*_circle, 0.4).to("scale", 2.5);
  // The fade waits for the growth: 0.4 seconds to grow, 0.3 to fade, and the circle is gone after
  // 0.7. The action keeps its own reference to the image.
  tweens().tween(*_circle, 0.3).delay(0.4).to("alpha", 0).then([circle = _circle] {
    circle->removeFromParent();
  });
}

void BoostElement::deselect() {
  for (const rt::Ref<rt::Image>& light : {_ring, _circle}) {
    tweens().killTweensOf(*light);
    light->removeFromParent();
  }
  // The counterpart to frames.add in showSelected; without it the stars would be moved on while
  // out of sight.
  UiKit::instance().engine.frames.remove(*_stars);
  _stars->stop(true);
  _stars->removeFromParent();
}

}  // namespace match
