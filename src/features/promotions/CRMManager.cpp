#include "features/promotions/CRMManager.h"

#include "app/NotificationType.h"
#include "config/GameConfig.h"
#include "features/Singleton.h"
#include "features/events/LiveFeatures.h"
#include "features/events/views/EventBadge.h"
#include "features/map/popups/PopupFlowManagerV2.h"
#include "features/promotions/SaleElement.h"
#include "features/screens/UIManager.h"
#include "features/store/StoreManager.h"
#include "gs/GS.h"
#include "gs/services/PromotionServices.h"
#include "ui/popup/NetworkUnavailablePopup.h"

namespace match {
namespace {

using Flow = PopupFlowManagerV2;

// What the game's start and a sale on the map have brought comes once.
constexpr Flow::Name GAME_LAUNCH_SHOWN = "CRMGameLaunchShown", MAP_SALE_SHOWN = "CRMMapSaleShown";

// In milliseconds.
constexpr double FORCED_SALE = 3600000;
// So often is asked for a popup that this visit hasn't brought yet.
constexpr int TRIES = 5;

gs::CustomerRelationshipManager& service() {
  return *gs::GS::api().service<gs::CustomerRelationshipManager>();
}

// The server's first one may still be on its way.
bool hasAnswer() {
  return !service().getAvailableTriggers().empty();
}

}  // namespace

CRMManager* CRMManager::current() {
  return Singleton::instance().features().find<CRMManager>();
}

void CRMManager::init() {
  using Type = NotificationType;
  GameQuestions& questions = _game.questions();
  questions.isPromotionOpen.answer(*this, [this] { return hasPopup(); });
  questions.registerCrmTrigger.answer(*this, [this](Name trigger) { registerCrmTrigger(trigger); });
  questions.offerCoinPromotion.answer(
      *this, [this](const Callback& closed) { return showTrigger(OUT_OF_CURRENCY, closed); });
  service().isOwned = [self = rt::Weak<CRMManager>(this)](const rt::Value& event) {
    const StoreManager* store = self ? self->_game.storeManager() : nullptr;
    const rt::Value& sale = event["data"];
    const StoreManager::Item pack = store ? store->getStoreObjectBySku(sale["package"].text()) : nullptr;
    return pack && event["type"] == SALE && store->isOwned(*pack, sale);
  };
  _game.bus().on<&CRMManager::onNetwork>(Type::NETWORK_STATUS_CHANGED, *this);
  _game.bus().on<&CRMManager::onSalePaid>(Type::CURRENCY_PURCHASE_COMPLETED, *this);
  for (const Name leaving : {Type::START_GAME, Type::SHOW_OLD_MAP_SCREEN})
    _game.bus().on(leaving, *this, [this](rt::Event&) { close(MAP_BADGE, true); });
}

// ---- What is offered

CRMManager::EventRef CRMManager::checkForEvent(Name trigger) const {
  return _game.networkAvailable() ? service().checkForEvent(trigger).instance<Event>() : nullptr;
}

bool CRMManager::isEventAvailable(Name trigger) const {
  return _game.networkAvailable() && service().isEventAvailable(trigger);
}

bool CRMManager::canShow() const {
  const UIManager* screens = _game.uiManager();
  return _isOn.value_or(_game.build().CRM_MANAGER_ENABLED) && _game.networkAvailable() &&
         !(screens && screens->activeScreenID() == ScreenID::GAME_MAIN_SCREEN);
}

bool CRMManager::showTrigger(Name trigger, Callback closed) {
  const EventRef event = checkForEvent(trigger);
  if (!event || !event->hasNext() || !event->popup()) return false;
  return (trigger == OUT_OF_CURRENCY || canShow()) && show(event, closed);
}

rt::Value CRMManager::descriptionFor(Name trigger) const {
  const EventRef event = checkForEvent(trigger);
  const rt::Ref<promotions::Popup> popup = event && event->hasNext() ? event->popup() : nullptr;
  return popup ? popup->data() : rt::Value();
}

bool CRMManager::popupFlowShow(const rt::Value&) {
  Flow& flow = *_game.popupFlowManager();
  if (!_isOn.value_or(_game.build().CRM_ENABLE)) return false;
  forgetEndedSale();
  _isFlowWaiting = !hasAnswer();
  if (_isFlowWaiting) return false;
  constexpr struct {
    Flow::Name flag;
    Name trigger;
  } happened[] = {{"CrmCoinStoreClosed", COINS_STORE_CLOSED},
                  {"crmOutOfLives", OUT_OF_LIVES},
                  {"crmEndOfContent", END_OF_CONTENT},
                  {"CrmBackToMap", BACK_TO_MAP}},
    once[] = {{GAME_LAUNCH_SHOWN, GAME_LAUNCH}, {MAP_SALE_SHOWN, MAP_SALE}};
  for (const auto& [flag, trigger] : happened) {
    if (!flow.getFlag(flag)) continue;
    flow.setFlag(flag, false);
    // Whoever has won the last level has come back from it, too.
    if (trigger == END_OF_CONTENT) flow.setFlag("CrmBackToMap", false);
    if (showTrigger(trigger)) return true;
  }
  for (const auto& [flag, trigger] : once) {
    if (flow.getFlag(flag) || !showTrigger(trigger)) continue;
    flow.setFlag(flag, true);
    return true;
  }
  while (!_crmTriggerQueue.empty()) {
    const std::string last = _crmTriggerQueue.back();
    _crmTriggerQueue.pop_back();
    if (showTrigger(last)) return true;
  }
  return false;
}

// One after the other, each popup once. A badge is in nobody's way and comes back.
void CRMManager::mapReady() {
  _game.engine().timers.cancel(std::exchange(_nextLook, 0));
  if (!canShow()) return;
  if (!hasAnswer() || isBusy()) return lookAgain(&CRMManager::mapReady);
  if (std::exchange(_isFlowWaiting, false)) {
    _game.popupFlowManager()->popupFlow();
    return lookAgain(&CRMManager::mapReady);
  }
  for (int i = 0; i < TRIES; ++i) {
    const EventRef event = checkForEvent(MAP_READY);
    if (!event || !event->hasNext()) return;
    if (event->type() != MAP_BADGE && !_visit.insert(event->eventId()).second) continue;
    if (show(event, [this] { mapReady(); })) return;
    if (event->popup() && !event->popup()->isLoaded()) waitFor(event);
  }
}

// What the game has to say comes first.
bool CRMManager::isBusy() const {
  return hasPopup() || _game.questions().isTutorialRunning() || !UiKit::instance().popups->isEmpty();
}

void CRMManager::waitFor(const EventRef& event) {
  _late = event;
  event->popup()->once(promotions::PopupEvent::POPUP_LOADED, *this, [this](rt::Event&) { showLate(); });
}

void CRMManager::showLate() {
  if (!_late || !canShow()) return;
  if (isBusy()) return lookAgain(&CRMManager::showLate);
  show(std::exchange(_late, nullptr), [this] { mapReady(); });
}

void CRMManager::onMapShown(MapScreen&) {
  _visit.clear();
  _late = nullptr;
  // The drawer that has pushed it aside went with the last map.
  tweenInBadge();
  showCodeGifts();
  mapReady();
}

void CRMManager::onNetwork(rt::Event& event) {
  if (!event.data().boolean()) {
    close(MAP_BADGE, true);
    return close("popup");
  }
  const UIManager* screens = _game.uiManager();
  if (!screens || screens->activeScreenID() != ScreenID::MAP_TEST_SCREEN) return;
  mapReady();
  showSaleBadge();
}

void CRMManager::showPlayScreenBadge() {
  if (!hasAnswer()) return lookAgain(&CRMManager::showPlayScreenBadge);
  showTrigger(PLAY_SCREEN);
}

void CRMManager::removePlayScreenBadge() {
  _game.engine().timers.cancel(std::exchange(_nextLook, 0));
  close(MAP_BADGE, true);
}

void CRMManager::lookAgain(void (CRMManager::*look)()) {
  _game.engine().timers.cancel(_nextLook);
  _nextLook = _game.engine().timers.after(1, *this, [this, look] { (this->*look)(); });
}

// ---- The sale

double CRMManager::now() const {
  return static_cast<double>(_game.engine().clock.epochMilliseconds());
}

bool CRMManager::saleActive() const {
  return _saleActive || GameConfig::FORCE_SALE_TIMER;
}

bool CRMManager::canShowMapSaleBadge() const {
  return saleActive() && isEventAvailable(MAP_BADGE_CLICK_SALE);
}

// One that has no end doesn't count down.
void CRMManager::noteSale(const EventRef& event) {
  forgetEndedSale();
  _saleActive = now() < event->expireAt();
  if (!_saleActive) return;
  const bool isFirst = std::exchange(_saleEnd, event->expireAt()) == 0;
  _saleActive = !_eventComplete;
  if (!isFirst) return;
  showSaleBadge();
  _game.bus().dispatchEventWith(NotificationType::CRM_SALE_UPDATED);
}

// It makes room for the next one, which comes as the first one did.
void CRMManager::forgetEndedSale() {
  if (_saleEnd == 0 || now() < _saleEnd) return;
  _saleEnd = 0;
  _saleActive = _eventComplete = false;
  for (const Flow::Name flag : {GAME_LAUNCH_SHOWN, MAP_SALE_SHOWN})
    _game.questions().lowerPopupFlowFlag(flag);
}

void CRMManager::endSale() {
  _saleActive = false;
  _eventComplete = true;
  EventBadge::remove(BadgeLayoutGroup::SALE_BADGE);
}

std::function<double()> CRMManager::saleCountdown() const {
  const double forced = GameConfig::FORCE_SALE_TIMER ? now() + FORCED_SALE : 0;
  return [this, forced] {
    if (forced > 0) return (forced - now()) / 1000;
    const bool isOn = _saleEnd > 0 && !_eventComplete && isEventAvailable(MAP_BADGE_CLICK_SALE);
    return isOn ? (_saleEnd - now()) / 1000 : 0;
  };
}

void CRMManager::onSaleClick() {
  if (!_game.networkAvailable()) {
    const auto read = [&bus = _game.bus()] {
      bus.dispatchEventWith(NotificationType::FB_CONNECT_POPUP_CLOSE);
    };
    return rt::make<NetworkUnavailablePopup>(read)->displayPopUp();
  }
  if (!hasPopup() && !showTrigger(MAP_BADGE_CLICK_SALE) && !isEventAvailable(MAP_BADGE_CLICK_SALE)) endSale();
}

// Its picture comes with the map, and each new one adds it by itself.
void CRMManager::showSaleBadge() const {
  const UIManager* screens = _game.uiManager();
  const bool isOnMap = screens && screens->activeScreenID() == ScreenID::MAP_TEST_SCREEN;
  if (!isOnMap || !canShowMapSaleBadge() || saleCountdown()() <= 0) return;
  _game.bus().dispatchEventWith(NotificationType::ADD_BADGE_REQUEST, false,
                                rt::Value::object({{"badgeType", BadgeLayoutGroup::SALE_BADGE},
                                                   {"badgeInstance", rt::make<SaleElement>()}}));
}

void CRMManager::addBadge(BadgeLayoutGroup& column) {
  if (canShowMapSaleBadge() && saleCountdown()() > 0)
    column.addBadge(rt::make<SaleElement>(), BadgeLayoutGroup::SALE_BADGE);
}

std::optional<EventRow> CRMManager::getSocialPanelEventRowData() {
  const std::function<double()> left = saleCountdown();
  if (left() <= 0) return {};
  return EventRow{.type = "sale",
                  .smallBgName = "EventSmall_Sale",
                  .titleTextKey = "super_sale",
                  .onClick = [this] { onSaleClick(); },
                  .getTimeLeft = left};
}

namespace live {

void promotions(Singleton& game) {
  if (gs::GS::isInitialized() && game.gsDescriptor()["crm"]["url"])
    game.features().add(rt::make<CRMManager>(game));
}

}  // namespace live

}  // namespace match
