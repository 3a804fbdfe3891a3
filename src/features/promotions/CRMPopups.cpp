// How promotions come onto the stage, and leave it.

#include <algorithm>

#include "app/NotificationType.h"
#include "app/NotificationsManager.h"
#include "config/GameConfig.h"
#include "features/Singleton.h"
#include "features/harness/IntegrationTestManager.h"
#include "features/profile/User.h"
#include "features/promotions/CRMManager.h"
#include "features/screens/UIManager.h"
#include "features/store/PurchaseFlowManager.h"
#include "features/store/StoreManager.h"
#include "runtime/core/Log.h"
#include "ui/layout/LayoutUtils.h"

namespace match {
namespace {

using promotions::PopupEvent;

constexpr double DARKNESS = 0.8;
// In seconds.
constexpr double SLIDE = 0.25, BADGE_SLIDE = 0.4;
constexpr double HIDDEN_BADGE_X_ADD_ON = -100;
constexpr std::string_view SLIDES = "BackDecelerate";

// Its own size, which the description says; what moves in it may reach further.
rt::Rect sizeOf(const rt::DisplayObject& display) {
  const rt::Rect* clip = display.clip();
  return clip && clip->width > 0 && clip->height > 0 ? *clip : display.bounds(&display);
}

}  // namespace

bool CRMManager::hasPopup() const {
  return std::any_of(_shown.begin(), _shown.end(), [](const auto& each) { return each.second.overlay; });
}

bool CRMManager::canSell(const Event& event) const {
  const rt::Value data = event.data();
  const StoreManager* store = _game.storeManager();
  const StoreManager::Item pack = store ? store->getStoreObjectBySku(data["package"].text()) : nullptr;
  return pack ? event.type() != SALE || store->canSell(*pack, data) : !data["package"];
}

bool CRMManager::show(const EventRef& event, const Callback& closed) {
  const std::string type = event->type();
  if (!canSell(*event)) {
    rt::logWarning("the sale ", event->eventId(),
                   " promises nothing, what the game doesn't have or what the player has");
    return checkNextEvent(event, closed);
  }
  const rt::Ref<promotions::Popup> popup = event->popup();
  const bool takesCode = event->data()["type"] == "promo_code";
  // On the title there is no purse yet.
  if (!popup || (takesCode && !_game.inited())) return false;
  if (type == SALE) noteSale(event);
  const rt::Ref<rt::DisplayObject> display =
      popup->hasDisplayObject() ? dynamic_cast<rt::DisplayObject*>(popup->displayObject().get()) : nullptr;
  if (!display) {
    rt::logWarning("the promotion ", event->eventId(), " is none that players can see");
    return false;
  }
  // Nobody is to sit in the dark while its pictures are on their way.
  if (type != MAP_BADGE && !popup->isLoaded()) return checkNextEvent(event, closed);
  putUp(event, display, closed);
  // The player may just have bought the same on another device.
  if (type == SALE && _game.inited()) _game.questions().syncSocialSession();
  popup->once(PopupEvent::POPUP_LOAD_FAILED, *this, [this, event, type](rt::Event&) {
    const auto found = _shown.find(type);
    if (found != _shown.end() && found->second.event == event) checkNextEvent(event, takeDown(type));
  });
  // It had no size yet when it was put up.
  popup->once(PopupEvent::POPUP_LOADED, *this, [this, event, type](rt::Event&) {
    const auto found = _shown.find(type);
    if (found != _shown.end() && found->second.event == event) place(type, found->second);
  });
  if (takesCode) {
    event->on(Event::CODE_REDEEMED, *this, [this, type, code = event.get()](rt::Event& redeemed) {
      const auto found = _shown.find(type);
      onCode(redeemed.data(), found != _shown.end() && found->second.event.get() == code);
    });
  }
  popup->on(PopupEvent::BUTTON_CLICK, *this, [this, event, type](rt::Event& press) {
    // What is on its way out hears no more.
    const auto found = _shown.find(type);
    if (found == _shown.end() || found->second.event != event) return;
    if (type == MAP_BADGE && !event->data()["fire_trigger"]) return onBadgeClick(event);
    handlePopupElementClick(event, press.data());
  });
  return true;
}

bool CRMManager::checkNextEvent(const EventRef& event, const Callback& closed) {
  return event->hasNext() && event->popup() && show(event, closed);
}

void CRMManager::putUp(const EventRef& event, const rt::Ref<rt::DisplayObject>& display,
                       const Callback& closed) {
  if (IntegrationTestManager::INTEGRATION_TEST_ENABLED) return;
  const std::string type = event->type();
  const Callback before = takeDown(type);
  if (before && type != MAP_BADGE) _game.engine().timers.after(SLIDE, *this, before);
  Shown& shown = _shown[type] = {event, display, rt::make<rt::Container>(), nullptr, closed};
  shown.layer->setName("promotion_" + type);
  _layers.push_back(shown.layer);
  if (type != MAP_BADGE) addOverlay(shown, type);
  shown.layer->addChild(display);
  place(type, shown);
  NotificationsManager::instance().on<&CRMManager::layOut>("resize", *this);
  if (type == MAP_BADGE) {
    shown.layer->setVisible(canShowMapBadge());
    shown.layer->on("enterFrame", *this,
                    [this, layer = shown.layer.get()](rt::Event&) { layer->setVisible(canShowMapBadge()); });
  }
  _game.engine().stage->addChild(shown.layer);
  if (type == MAP_BADGE) return;
  // What lacks coins may be bought with those of an older payment.
  if (event->trigger() == OUT_OF_CURRENCY) {
    _game.bus().on(NotificationType::CURRENCY_PURCHASE_COMPLETED, *shown.layer, [this, type](rt::Event&) {
      if (!_game.purchaseFlowManager()->isWaiting()) close(type, true);
    });
  }
  const double y = display->y();
  display->setY(y - LayoutUtils::stageHeight());
  // The stage may have got another size meanwhile.
  _game.engine().plain.tween(*display, SLIDE).to("y", y).ease(SLIDES).owner(*this).then([this] { layOut(); });
}

void CRMManager::addOverlay(Shown& shown, const std::string& type) {
  shown.overlay = rt::make<rt::Quad>(LayoutUtils::stageWidth(), LayoutUtils::stageHeight(), 0u);
  shown.overlay->setAlpha(DARKNESS);
  shown.layer->addChild(shown.overlay);
  shown.overlay->on("touch", *this, [this, type](rt::Event& event) {
    if (GameConfig::TAP_TO_CLOSE && rt::Touch::tapped(event)) close(type);
  });
}

// ---- Where they are

void CRMManager::place(Name type, const Shown& shown) const {
  const double width = LayoutUtils::stageWidth(), height = LayoutUtils::stageHeight();
  const rt::Rect size = sizeOf(*shown.display);
  if (shown.overlay) {
    shown.overlay->setOwnSize(width, height);
    // All its buttons can be reached.
    const double scale = size.isEmpty() ? 1 : std::min({1.0, width / size.width, height / size.height});
    shown.display->setScale(scale);
    return shown.display->setPosition((width - size.width * scale) / 2, (height - size.height * scale) / 2);
  }
  const UIManager* screens = _game.uiManager();
  const bool isAboveTools = type == MAP_BADGE && _game.user()->showDevTool() && screens &&
                            screens->activeScreenID() == ScreenID::MAP_TEST_SCREEN;
  shown.display->setPosition(_tweenedAway ? HIDDEN_BADGE_X_ADD_ON - size.width : 0,
                             height - size.height * (isAboveTools ? 2 : 1));
}

void CRMManager::layOut() {
  for (const auto& [type, shown] : _shown) place(type, shown);
}

bool CRMManager::canShowMapBadge() const {
  const GameQuestions& questions = _game.questions();
  return !hasPopup() && UiKit::instance().popups->isEmpty() && _game.user()->ftue_completed() &&
         !questions.isTutorialRunning() && !questions.inEpicFiestaMap();
}

void CRMManager::slideBadge(bool isAway) {
  _tweenedAway = isAway;
  const auto found = _shown.find(MAP_BADGE);
  if (found == _shown.end()) return;
  rt::DisplayObject& badge = *found->second.display;
  const double end = isAway ? HIDDEN_BADGE_X_ADD_ON - sizeOf(badge).width : 0;
  _game.engine().plain.tween(badge, BADGE_SLIDE).to("x", end);
}

// ---- How they go

// Whoever waited for it is the caller's from now on.
CRMManager::Callback CRMManager::takeDown(Name type) {
  const auto found = _shown.find(type);
  if (found == _shown.end()) return {};
  const Shown shown = std::move(found->second);
  _shown.erase(found);
  const auto end = [this, shown] {
    std::erase(_layers, shown.layer);
    shown.layer->removeFromParent(true);
  };
  shown.layer->setTouchable(false);
  if (!shown.overlay) {
    end();
    return shown.closed;
  }
  showCodeGifts();
  _game.engine().plain.tween(*shown.display, SLIDE).to("y", LayoutUtils::stageHeight());
  // Even if somebody ends all motions.
  _game.engine().timers.after(SLIDE, *this, end);
  return shown.closed;
}

void CRMManager::close(Name type, bool silent) {
  const auto found = _shown.find(type);
  if (found == _shown.end() || type == FORCED_UPGRADE) return;
  const std::string kind(type);
  const bool isBadge = type == MAP_BADGE;
  const Callback closed = takeDown(kind);
  if (closed && !silent) _game.engine().timers.after(isBadge ? 0 : SLIDE, *this, closed);
  if (!isBadge)
    _game.bus().dispatchEventWith(NotificationType::CLOSE_CRM_POPUP, false,
                                  rt::Value::object({{"type", kind}}));
}

// Whoever waits for its end goes on waiting for the next one's.
void CRMManager::dismiss(const EventRef& event) {
  const std::string type = event->type();
  const Callback closed = takeDown(type);
  if (!checkNextEvent(event, closed) && closed) _game.engine().timers.after(SLIDE, *this, closed);
  _game.bus().dispatchEventWith(NotificationType::CLOSE_CRM_POPUP, false,
                                rt::Value::object({{"type", type}}));
}

void CRMManager::forceClose() {
  std::vector<std::string> types;
  for (const auto& [type, shown] : _shown)
    if (shown.overlay) types.push_back(type);
  for (const std::string& type : types) close(type);
}

// Comes back when what it leads to has gone.
void CRMManager::onBadgeClick(const EventRef& event) {
  const Callback closed = takeDown(MAP_BADGE);
  if (!_tweenedAway) {
    event->complete();
    if (showTrigger(rt::join(MAP_BADGE_CLICK, event->data()["type"].text()), closed)) return;
  }
  if (closed) _game.engine().timers.after(0, *this, closed);
}

void CRMManager::onDispose() {
  _shown.clear();
  for (const rt::Ref<rt::Container>& layer : std::exchange(_layers, {})) layer->removeFromParent(true);
  rt::Object::onDispose();
}

}  // namespace match
