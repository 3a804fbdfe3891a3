// What the buttons of promotions do.

#include <algorithm>

#include "app/NotificationType.h"
#include "app/device/PlatformUtil.h"
#include "features/Singleton.h"
#include "features/lives/LifeManager.h"
#include "features/profile/User.h"
#include "features/promotions/CRMManager.h"
#include "features/promotions/GiftReceivedFromCRMPopup.h"
#include "features/promotions/PromotionGifts.h"
#include "features/screens/UIManager.h"
#include "features/settings/SettingsPopUp.h"
#include "features/social/SocialManager.h"
#include "features/social/SocialServices.h"
#include "features/store/PurchaseFlowManager.h"
#include "features/store/StoreManager.h"
#include "features/store/popups/BaseStorePopup.h"
#include "features/update/UpdateGameManager.h"
#include "model/level/UserUtil.h"
#include "runtime/core/Text.h"
#include "runtime/system/Links.h"

namespace match {
namespace {

constexpr std::string_view COIN_STORE = "store.coins";
// Numbers come from outside. Some count seconds.
constexpr int MOST = 1000000;

bool accepts(const std::string& button) {
  return button == "buy" || button == "ok";
}

void showGifts(const rt::Value& gifts) {
  if (gifts.size() > 0) rt::make<GiftReceivedFromCRMPopup>(gifts)->displayPopUp();
}

// Coins of the sale's own come in place of those among its items, and the purse shows them.
rt::Value shownItemsOf(const rt::Value& sale) {
  rt::Value shown = rt::Value::list();
  for (const rt::Value& item : PromotionGifts::sorted(sale["items"]).items())
    if (item["subtype"] != "coins" || sale["coins"].integer() <= 0) shown.push(item);
  return shown;
}

}  // namespace

void CRMManager::handlePopupElementClick(const EventRef& event, const rt::Value& press) {
  const std::string button = press["id"].text(), type = event->type();
  if (promotions::PopupEvent::isClosing(button)) {
    if (type == FORCED_UPGRADE) return event->popup()->listenAgain();
    return dismiss(event);
  }
  // A purchase that lacks coins goes on only with those that this brings.
  const bool isForCoins = event->trigger() == OUT_OF_CURRENCY, isOnline = _game.networkAvailable();
  Shown& shown = _shown.find(type)->second;
  const rt::Ref<rt::Container> pressed = shown.layer;
  if (isForCoins) shown.closed = {};
  const std::string kind = event->data()["type"].text();
  const bool leadsToCoins = type == SALE || kind == COIN_STORE;
  const bool mayGiveCoins = type == XPROMO || kind == "gift_items" || kind == "gift_multiple_items";
  const auto endPurchase = [&] {
    if (isForCoins) _game.bus().dispatchEventWith(NotificationType::PURCHASE_ITEM_EXIT_FLOW);
  };
  if (!isOnline || (!leadsToCoins && !mayGiveCoins)) endPurchase();
  if (!isOnline) {
    _game.questions().showNoNetwork();
  } else if (type == SALE) {
    if (!accepts(button) || !paySale(event)) endPurchase();
  } else if (type == SALE_BUNDLE) {
    if (accepts(button)) addBundle(event->data());
  } else {
    if (act(event, button)) event->complete();
    if (mayGiveCoins && isForCoins) _game.purchaseFlowManager()->finish();
  }
  // A refusal that comes at once has put the next one in its place.
  const auto found = _shown.find(type);
  if (found != _shown.end() && found->second.layer == pressed) close(type);
  if (type == FORCED_UPGRADE) event->popup()->listenAgain();
}

bool CRMManager::act(const EventRef& event, const std::string& button) {
  const std::string type = event->type();
  const rt::Value data = event->data();
  if (type == MAP_BADGE || type == DEEP_LINK || type == FORCED_UPGRADE) return deepLink(*event);
  if (type == XPROMO) {
    if (button != "ok") return true;
    const bool pays = data["currency"] == "coins" && data["amount"];
    const rt::Value coins = rt::Value::object({{"type", "coins"}, {"amount", data["amount"]}});
    if (pays && !PromotionGifts(_game).give(*event, rt::Value::list({coins})).isDone) return false;
  }
  openPage(data);
  return true;
}

// ---- Links

bool CRMManager::deepLink(Event& event) {
  const rt::Value data = event.data();
  const std::string& kind = data["type"].text();
  const bool isPhone = PlatformUtil::isPhone();
  if (kind == "web_url") return openPage(data), true;
  if (kind == "app_store") return isPhone ? UpdateGameManager::openUpdatePage() : void(), true;
  if (kind == "fire_trigger") return checkForEvent(data["trigger"].text()), true;
  // All else is for those who play already.
  if (!_game.inited()) return false;
  if (kind == "gift_items") return giveGifts(event, rt::Value::list({data}));
  if (kind == "gift_multiple_items") return giveGifts(event, data["items"]);
  if (kind == COIN_STORE) BaseStorePopup::displayStorePopup();
  if (kind == "store.powerup") buyBooster(data);
  if (kind == "facebook_connect" && isPhone) _game.socialServices()->manager()->invite();
  if (kind == "level") openLevel(data["level"].integer());
  if (kind == "settings") rt::make<SettingsPopUp>()->displayPopUp();
  if (kind == "refill_lives") _game.lifeManager()->addALife(_game.lifeManager()->maxNumLife());
  return true;
}

// The web, and the app that the promotion names, if the player has it.
void CRMManager::openPage(const rt::Value& data) const {
  const std::string& link = data["link"].text();
  if (link.empty() || !_game.networkAvailable()) return;
  const std::string named = data["appScheme"].text(),
                    scheme = rt::lowerCase(named.substr(0, named.find(':')));
  std::vector<std::string> own;
  if (!scheme.empty() && scheme != "file" && OrvoMobile::appInstalled(named)) own.push_back(scheme);
  _game.engine().system.links.open(link, own);
}

void CRMManager::openLevel(int level) const {
  User& user = *_game.user();
  if (level <= 0 || level > user.unlockedLevelId()) return;
  user.setCurrentLevel(UserUtil::levelNumericToEp(level));
  if (user.currentLevelId() == level) _game.bus().dispatchEventWith(NotificationType::REQUEST_START_GAME);
}

// ---- Purchases

// The catalogue's entry is everybody's: it has its own amount again afterwards.
void CRMManager::buyBooster(const rt::Value& data) const {
  const StoreManager::Item item =
      _game.storeManager()->getStoreItem(data["subtype"].text(), data["powerup"].text());
  const int amount = data["amount"].integer();
  if (!item || amount <= 0 || amount > MOST) return;
  const int usual = std::exchange(item->amount, amount);
  _game.purchaseFlowManager()->simplePurchase(item, std::max(0, data["price"].integer()));
  item->amount = usual;
}

void CRMManager::addBundle(const rt::Value& data) const {
  const std::string name = data["name"].text(), variation = rt::toText(data["variation_id"]);
  for (const StoreManager::Item& bundle : _game.storeManager()->getStoreItems(StoreManager::BUNDLE)) {
    const int price = bundle->variations[variation].integer();
    if (bundle->name != name || price <= 0) continue;
    bundle->trackingName = rt::join(name, '_', variation);
    return _game.purchaseFlowManager()->simplePurchase(bundle, price);
  }
}

bool CRMManager::paySale(const EventRef& event) {
  StoreManager* store = _game.storeManager();
  const rt::Value data = event->data();
  const StoreManager::Item pack = store ? store->getStoreObjectBySku(data["package"].text()) : nullptr;
  if (!pack) return false;
  store->setupCustomStoreObjectFromCRMData(*pack, data);
  _paid = event;
  _paidSku = pack->sku;
  ++_requests;
  if (!isEventAvailable(MAP_BADGE_CLICK_SALE)) _saleActive = false;
  pack->requestPayment();
  return true;
}

void CRMManager::onSalePaid(rt::Event& event) {
  const rt::Value outcome = event.data();
  // The same product may have been bought in the store meanwhile.
  if (!_paid || outcome["sku"].text() != _paidSku || !outcome["custom"].boolean()) return;
  const EventRef paid = _paid;
  const bool isSaleOn = _saleEnd > 0 && !_eventComplete;
  if (!outcome["success"].boolean()) {
    // One without an answer may still be paid, whatever comes of the next.
    if (outcome.has("cancelled") && --_requests == 0) _paid = nullptr;
    _saleActive = isSaleOn;
    _game.storeManager()->restoreOriginalStoreData(_paidSku);
    // While the last costume might still come, nobody was to pay for it twice.
    showSaleBadge();
    // What has no answer yet may still be paid, and then it must be what the chain has stopped at.
    if (outcome.has("cancelled") && !outcome["late"].boolean()) checkNextEvent(paid, {});
    return;
  }
  _paid = nullptr;
  _requests = 0;
  paid->complete();
  if (isSaleOn && !isEventAvailable(MAP_BADGE_CLICK_SALE)) endSale();
  showGifts(shownItemsOf(paid->data()));
}

// ---- Gifts

// Beginners don't know yet what they would get; it waits for them.
bool CRMManager::giveGifts(const Event& event, const rt::Value& items) {
  if (_game.user()->unlockedLevelId() <= LifeManager::FTUE_MIN_LEVEL) return false;
  const PromotionGifts::Outcome outcome = PromotionGifts(_game).give(event, items);
  showGifts(outcome.given);
  return outcome.isDone;
}

// It's used up from now on, so the player has the things before the popup closes. Nobody is to be disturbed
// in a level, so there the news wait for the map.
void CRMManager::onCode(rt::Value code, bool isOpen) {
  PromotionGifts gifts(_game);
  const std::string& name = code["code"].text();
  if (gifts.hasGivenFor(name)) return code.set("isUsed", true);
  const rt::Value given = gifts.giveFor(name, code["items"]);
  if (!_codeGifts.isList()) _codeGifts = rt::Value::list();
  for (const rt::Value& gift : given.items()) _codeGifts.push(gift);
  const UIManager* screens = _game.uiManager();
  const bool isPlaying = screens && screens->activeScreenID() == ScreenID::GAME_MAIN_SCREEN;
  if (!isOpen && !isPlaying) showCodeGifts();
}

void CRMManager::showCodeGifts() {
  showGifts(std::exchange(_codeGifts, {}));
}

}  // namespace match
