#pragma once

#include <functional>
#include <map>
#include <optional>
#include <set>
#include <string>
#include <string_view>
#include <vector>

#include "features/events/LiveFeature.h"
#include "features/promotions/CustomerRelationshipEvent.h"
#include "runtime/core/Class.h"
#include "runtime/core/Timers.h"
#include "runtime/stage/Container.h"
#include "runtime/stage/Quad.h"

namespace match {

class Singleton;

// Shows what the server offers at certain moments of the game: popups over everything else, a badge in the
// lower left corner of title and map, and a sale that counts down. And it does what their buttons promise,
// which is in CRMActions.cpp. It exists only where there is a server that offers something.
//
// Nothing of it is kept: the server knows what the player has seen and taken.
class CRMManager final : public rt::Object, public LiveFeature {
 public:
  using Name = std::string_view;
  static constexpr Name KEY = "com.vessoria.match.controller.CRMManager";
  using Callback = std::function<void()>;
  using Event = promotions::CustomerRelationshipEvent;
  // The moments. To some of them a number or a kind is added.
  static constexpr Name MAP_READY = "map_ready", PLAY_SCREEN = "play_screen", GAME_LAUNCH = "game_launch",
                        MAP_SALE = "map_sale", COINS_STORE_CLOSED = "coins_store_closed",
                        OUT_OF_LIVES = "out_of_lives", END_OF_CONTENT = "end_of_content",
                        BACK_TO_MAP = "back_to_map", OUT_OF_CURRENCY = "out_of_currency",
                        MAP_BADGE_CLICK = "map_badge_click_", MAP_BADGE_CLICK_SALE = "map_badge_click_sale",
                        TEST = "test";
  // The types of promotions. All others lead to a page.
  static constexpr Name MAP_BADGE = "map_badge", SALE = "sale", SALE_BUNDLE = "sale_bundle",
                        DEEP_LINK = "deep_link", FORCED_UPGRADE = "forced_upgrade", XPROMO = "xpromo";

  explicit CRMManager(Singleton& game) : _game(game) {}
  // None without a server.
  static CRMManager* current();

  // ## What is offered
  // Whatever has happened since the map's flow last asked.
  bool popupFlowShow(const rt::Value& row) override;
  // True when something has come up; `closed` follows when it has gone.
  bool showTrigger(Name trigger, Callback closed = {});
  // To be shown when the map's flow next asks.
  void registerCrmTrigger(Name trigger) { _crmTriggerQueue.emplace_back(trigger); }

  // ## What is shown
  // Something covers the game.
  bool hasPopup() const;
  // All but the badge, if they can be closed.
  void forceClose();
  void showPlayScreenBadge();
  void removePlayScreenBadge();
  // Out of the way of the side panel, and back.
  void tweenAwayBadge() { slideBadge(true); }
  void tweenInBadge() { slideBadge(false); }

  // ## The sale
  bool saleActive() const;
  bool canShowMapSaleBadge() const;
  // How many seconds it still lasts; 0 when there is none, or nobody can be asked.
  std::function<double()> saleCountdown() const;
  void onSaleClick();

  // ## For developers
  // Whatever the build says.
  void setOn(bool isOn) { _isOn = isOn; }
  // The popup that a trigger would bring, as the server has described it. None when there is none.
  rt::Value descriptionFor(Name trigger) const;

  void init() override;
  void addBadge(BadgeLayoutGroup& column) override;
  void onMapShown(MapScreen& map) override;
  std::optional<EventRow> getSocialPanelEventRowData() override;

 protected:
  void onDispose() override;

 private:
  using EventRef = rt::Ref<Event>;
  struct Shown {
    EventRef event;
    rt::Ref<rt::DisplayObject> display;
    // Lies on the stage and holds it, with the darkness below.
    rt::Ref<rt::Container> layer;
    rt::Ref<rt::Quad> overlay;
    Callback closed;
  };

  bool canShow() const;
  // False for a sale of what the game doesn't have, or the player has already.
  bool canSell(const Event& event) const;
  EventRef checkForEvent(Name trigger) const;
  bool isEventAvailable(Name trigger) const;
  void mapReady();
  void lookAgain(void (CRMManager::*look)());
  bool isBusy() const;
  // For its pictures.
  void waitFor(const EventRef& event);
  void showLate();
  void onNetwork(rt::Event& event);

  // ## On the stage
  bool show(const EventRef& event, const Callback& closed);
  bool checkNextEvent(const EventRef& event, const Callback& closed);
  void putUp(const EventRef& event, const rt::Ref<rt::DisplayObject>& display, const Callback& closed);
  void addOverlay(Shown& shown, const std::string& type);
  // Whoever waits for its end is told, or handed back where another one follows.
  void close(Name type, bool silent = false);
  Callback takeDown(Name type);
  void dismiss(const EventRef& event);
  void layOut();
  void place(Name type, const Shown& shown) const;
  bool canShowMapBadge() const;
  void slideBadge(bool isAway);
  void onBadgeClick(const EventRef& event);

  // ## The sale
  void noteSale(const EventRef& event);
  void endSale();
  void forgetEndedSale();
  void showSaleBadge() const;
  double now() const;

  // ## What buttons do
  void handlePopupElementClick(const EventRef& event, const rt::Value& press);
  // False when the player may still take it.
  bool act(const EventRef& event, const std::string& button);
  bool deepLink(Event& event);
  void openPage(const rt::Value& data) const;
  bool paySale(const EventRef& event);
  void onSalePaid(rt::Event& event);
  void addBundle(const rt::Value& data) const;
  void buyBooster(const rt::Value& data) const;
  void openLevel(int level) const;
  bool giveGifts(const Event& event, const rt::Value& items);
  void onCode(rt::Value code, bool isOpen);
  void showCodeGifts();

  Singleton& _game;
  std::optional<bool> _isOn;
  std::map<std::string, Shown, std::less<>> _shown;
  // Also those that are on their way out.
  std::vector<rt::Ref<rt::Container>> _layers;
  std::vector<std::string> _crmTriggerQueue;
  // Popups that this visit to the map has brought already.
  std::set<std::string> _visit;
  // One whose pictures are still on their way.
  EventRef _late;
  rt::Timers::Id _nextLook = 0;
  bool _tweenedAway = false;
  // The map's flow has asked before the server's answer came.
  bool _isFlowWaiting = false;

  // When the last one that counts down ends, in milliseconds; 0 for none.
  double _saleEnd = 0;
  bool _saleActive = false, _eventComplete = false;
  // What is being paid for, and how many requests for it are open.
  EventRef _paid;
  std::string _paidSku;
  int _requests = 0;
  // To be shown when the code's popup closes.
  rt::Value _codeGifts;
};

}  // namespace match
