// What players see of the chest: on the map, in the store and after a win.

#include "app/NotificationType.h"
#include "app/NotificationsManager.h"
#include "app/display/DisplayUtils.h"
#include "assets/Layouts.h"
#include "config/GameConfig.h"
#include "config/TextManager.h"
#include "controller/GameController.h"
#include "features/Singleton.h"
#include "features/chest/PiggyBankFigure.h"
#include "features/chest/PiggyBankManager.h"
#include "features/chest/PiggyBankSaleChestPopUp.h"
#include "features/chest/PiggyBankStarsCoinCounter.h"
#include "features/chest/PiggyStoreRow.h"
#include "features/events/views/EventBadge.h"
#include "features/map/BadgeLayoutGroup.h"
#include "features/store/CurrencyUtil.h"
#include "features/store/StoreManager.h"
#include "runtime/stage/Quad.h"
#include "ui/layout/LayoutUse.h"
#include "ui/widgets/Countdown.h"

namespace match {
namespace {

// The chest's badge on the map. The amount is written once, when the badge is created; after that
// the countdown runs by itself, and a click makes a popup from the chest as it is then.
class PiggyBankMapBadgeButton final : public EventBadge {
 public:
  PiggyBankMapBadgeButton() : EventBadge(BadgeLayoutGroup::PIGGY_BANK_BADGE) {}
  static const rt::Class& type() {
    using Me = PiggyBankMapBadgeButton;
    static const rt::Class& type = rt::Class::define<Me>("match.PiggyBankMapBadgeButton", EventBadge::type())
                                       .fields<&Me::_chestValue, &Me::_timer>();
    return type;
  }
  const rt::Class& classInfo() const override { return type(); }

 protected:
  void onCreated() override {
    EventBadge::onCreated();
    buildLayout(Layouts::PIGGY_BANK_MAP_BADGE_LAYOUT);
    const PiggyBankManager& chest = *PiggyBankManager::current();
    _chestValue->setText(chest.isChestFull() ? TextManager().getText("full")
                                             : std::to_string(chest.coinsAmount()));
    // At zero the badge asks to go, and the manager gets the chance to send the tracking that is
    // due for the ended event.
    Countdown::show(
        *_timer, [&chest] { return chest.getTimeLeft(); },
        [this] {
          askToBeRemoved();
          PiggyBankManager::current()->sendTrackingAsNeeded();
        });
  }
  rt::Ref<BaseGamePopup> makePopup() override {
    const PiggyBankManager& chest = *PiggyBankManager::current();
    // The badge can still be there when the chest is no longer active; a click then opens nothing.
    if (!chest.piggyBankActive()) return nullptr;
    return rt::make<PiggyBankSaleChestPopUp>(chest.chestState(), chest.coinsAmount());
  }

 private:
  rt::Ref<rt::TextField> _chestValue, _timer;
};
RT_CLASS(PiggyBankMapBadgeButton)
USES_LAYOUT(PiggyBankMapBadgeButton, "PiggyBankMapBadge")

rt::Point middleOfBoard() {
  // Half the board's size from the container's origin: with 9 by 8 cells that is 4.5 cells across
  // and 4 down. The result is in global coordinates, as fill() puts its scene straight on the
  // stage. A game has to be running.
  const GameController& game = *Singleton::instance().gameController();
  const double cell = GameConfig::BLOCK_SIZE;
  return game.view().container().localToGlobal(
      {game.board().width() * cell / 2, game.board().height() * cell / 2});
}

}  // namespace

// ---- On the map

// Once for each state: when it begins, when there is enough in it, when it's full.
bool PiggyBankManager::showPopup(std::function<void()>) {
  // canShowPopup() compares the state with the last one shown, which openPopup() records, so the
  // same state isn't offered twice in a row. The result says whether a popup has opened.
  if (!canShowPopup()) return false;
  openPopup();
  return true;
}

void PiggyBankManager::openPopup() {
  rt::make<PiggyBankSaleChestPopUp>(chestState(), _coinsAmount)->displayPopUp();
  // The flag is set before the tracking is sent, and its old value decides, so this tracking goes
  // out at the first opening and not at later ones.
  if (!std::exchange(_hasSeenIntroPopup, true)) sendTrackingAsNeeded();
  // Recorded before store(), so that the state shown is kept together with the flag. Otherwise the
  // same popup could come again after a restart.
  _lastStateShown = chestState();
  store();
}

// The coins come from the caller, so the popup doesn't depend on what the chest holds by now. The
// badge goes and the social panel is told, because a bought chest has nothing more to offer there.
void PiggyBankManager::showRedeemed(int coins) const {
  rt::make<PiggyBankSaleChestPopUp>(REDEEM_POPUP, coins)->displayPopUp();
  EventBadge::remove(BadgeLayoutGroup::PIGGY_BANK_BADGE);
  _services.bus.dispatchEventWith(NotificationType::UPDATE_SOCIAL_PANEL_EVENTS);
}

void PiggyBankManager::addBadge(BadgeLayoutGroup& column) {
  if (piggyBankActive())
    column.addBadge(rt::make<PiggyBankMapBadgeButton>(), BadgeLayoutGroup::PIGGY_BANK_BADGE);
}

std::optional<EventRow> PiggyBankManager::getSocialPanelEventRowData() {
  if (!piggyBankActive()) return {};
  return EventRow{.type = "piggy_bank_event",
                  .smallBgName = "EventSmall_PiggyBank",
                  .titleTextKey = "piggy_sale_chest_title",
                  .closeCallback =
                      [this] {
                        // The row may be clicked after the event has ended, so this is asked
                        // again. Both callbacks hold `this`: the manager must outlive the row.
                        if (piggyBankActive()) openPopup();
                      },
                  .closeOnClick = true,
                  .getTimeLeft = [this] { return getTimeLeft(); }};
}

// ---- In the store

rt::Ref<AbstractStoreObject> PiggyBankManager::getStoreObject() const {
  const StoreManager* store = Singleton::instance().storeManager();
  // The coins are the chest's, whatever the catalogue says.
  return store ? store->getStoreObjectBySku(_sku) : nullptr;
}

// Empty without a pack; the popup's button then shows no price.
std::string PiggyBankManager::realPrice() const {
  const auto pack = getStoreObject();
  return pack ? CurrencyUtil::getFormatCurrency(*pack) : std::string();
}

void PiggyBankManager::buy() const {
  // Asked at the last moment, since time passes between the tap and this call. The filled pack is
  // used, not the bare one of getStoreObject(), so that the payment is for the coins lying there
  // now.
  const auto pack = piggyBankActive() && gotMinValue() ? filledPack() : nullptr;
  if (pack) pack->requestPayment();
}

rt::Ref<BaseStoreRow> PiggyBankManager::storeRow(int minAmount) {
  const PiggyBankManager* chest = current();
  // The tests run from left to right, so a missing manager ends them at once. With a minimum of
  // 300 and 400 coins, a store that starts at 500 gets no row, one that starts at 400 does.
  const bool isForSale =
      chest && chest->piggyBankActive() && chest->gotMinValue() && chest->coinsAmount() >= minAmount;
  const auto pack = isForSale ? chest->filledPack() : nullptr;
  return pack ? rt::make<PiggyStoreRow>(pack) : nullptr;
}

// ---- After a win

bool PiggyBankManager::showFilling(const GameQuestions::Then& closed) {
  // On false, `closed` isn't called and the caller has to go on by itself; on true it is handed to
  // fill(), which calls it at the end.
  if (!_filling) return false;
  FolderAssetLoader& loader = *UiKit::instance().loader;
  loader.enqueuePermanentScenes({"event_chest"});
  // The exchange empties _filling before loading begins, so one win is shown once even if this is
  // called again meanwhile. The callback keeps its own copies, as it runs after this method has
  // returned.
  loader.loadScenes(*this, [this, closed, filling = *std::exchange(_filling, {})] { fill(filling, closed); });
  return true;
}

// A touch ends it early.
void PiggyBankManager::fill(const Filling& filling, const GameQuestions::Then& closed) const {
  constexpr double COUNTER_SCALE = 1.3;
  const auto scene = rt::make<rt::Container>();
  const auto dark = rt::make<rt::Quad>(LayoutUtils::stageWidth(), LayoutUtils::stageHeight(), 0u);
  const auto figure = rt::make<PiggyBankFigure>();
  // _coinsAmount already includes the win, so the counter runs from the old amount to the present
  // one.
  const auto counter = rt::make<PiggyBankStarsCoinCounter>(filling.before, _coinsAmount);
  const rt::Point place = middleOfBoard();
  dark->setAlpha(0);
  UiKit::tweens().tween(*dark, 0.5).to("alpha", 0.5).ease(rt::Ease::expoOut);
  figure->setPosition(place.x, place.y);
  // The pivot is centred first, so that scale and position apply to the counter's middle. It
  // stands three of its heights below the middle of the board.
  DisplayUtils::movePivotToCenter(*counter);
  counter->setScale(COUNTER_SCALE);
  counter->setPosition(place.x, place.y + 3 * counter->height());
  for (const rt::Ref<rt::DisplayObject>& part :
       std::initializer_list<rt::Ref<rt::DisplayObject>>{dark, figure, counter})
    scene->addChild(part);

  // Scene and dark are plain pointers, because the scene's own listeners hold this callback;
  // counted references would let the scene keep itself alive.
  const auto end = [scene = scene.get(), dark = dark.get(), closed] {
    // Copied first: removing the scene can destroy the listener and with it this callback,
    // including its `closed`.
    const GameQuestions::Then next = closed;
    BaseGamePopup::leaveDark(*dark);
    scene->removeFromParent(true);
    next();
  };
  figure->armature()->once("complete", *scene, [end](rt::Event&) { end(); });
  // It would stand where the board was.
  NotificationsManager::instance().once("resize", *scene, [end](rt::Event&) { end(); });
  dark->on("touch", *scene, [end](rt::Event& event) {
    if (rt::Touch::tapped(event)) end();
  });
  UiKit::instance().engine.stage->addChild(scene);
  // Started last, when the scene is on the stage and the listener for "complete" is in place.
  figure->play(PiggyBankFigure::filling(filling.stars, isChestFull()), 1);
}

}  // namespace match
