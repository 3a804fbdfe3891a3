#include "features/panel/MapSocialPanel.h"

#include "app/NotificationType.h"
#include "config/GameConfig.h"
#include "config/ModelManager.h"
#include "features/Singleton.h"
#include "features/costumes/CostumeManager.h"
#include "features/events/LiveFeatures.h"
#include "features/map/BadgeLayoutGroup.h"
#include "features/panel/SocialPanelButton.h"
#include "features/panel/SocialPanelTab.h"
#include "features/profile/User.h"
#include "features/promotions/CRMManager.h"
#include "runtime/core/Failure.h"
#include "runtime/stage/Touch.h"
#include "ui/layout/LayoutUtils.h"

namespace match {
namespace {

constexpr double OVERLAY_ALPHA = 0.75;

const rt::Value& config(ModelManager::Name name) {
  return ModelManager::instance().data(name);
}

bool isInventoryOpen() {
  const rt::Value& inventory = config(ModelManager::INVENTORY_CONFIG);
  return inventory["enabled"].boolean() &&
         inventory["minLevel"].integer() <= Singleton::instance().user()->unlockedLevelId();
}

// From top to bottom. A tab whose class the game doesn't have is left out.
const struct {
  std::string_view className, button, nameKey, layout;
  bool (*isDue)();
} TABS[] = {
    {"SocialPanelMailTab", "mail_button", "social_panel_tab_1", "SocialPanelMailLayout", [] { return true; }},
    // Without anything that runs for a time the page would stay empty for good.
    {"SocialPanelEventsTab", "event_button", "social_panel_tab_2", "SocialPanelEventsLayout",
     [] { return !Singleton::instance().features().all().empty(); }},
    {"SocialPanelMapScrollTab", "map_button", "quickmap_title", "SocialPanelMapScrollLayout",
     [] { return GameConfig::QUICK_TRAVEL_MAP_ENABLED; }},
    {"SocialPanelCostumesTab", "costume_button", "costume_pomo_changes", "SocialPanelCostumesLayout",
     [] { return CostumeManager::current() != nullptr; }},
    {"SocialPanelInventoryTab", "inventory_button", "inventory_title", "SocialPanelInventoryLayout",
     isInventoryOpen},
    {"SocialPanelLeaderboardTab", "leaderboard_button", "forgotten_levels", "LeaderboardPanel",
     [] { return Singleton::instance().questions().isPlayingEndOfContent(); }},
    {"SocialPanelSettingsTab", "settings_button", "settings_title", "SocialPanelSettingsLayout",
     MapSocialPanel::hasSettings}};

}  // namespace

MapSocialPanel::MapSocialPanel(BadgeLayoutGroup& badges) : _badges(&badges) {}
MapSocialPanel::~MapSocialPanel() = default;

bool MapSocialPanel::hasSettings() {
  return GameConfig::SOCIAL_PANEL_ENABLED && config(ModelManager::SETTINGS_CONFIG)["enabled"].boolean() &&
         rt::Class::find("SocialPanelSettingsTab");
}

void MapSocialPanel::onCreated() {
  rt::Container::onCreated();
  _socialPanelOverlay->setVisible(false);
  _socialPanelOverlay->setAlpha(0);
  _socialPanelOverlay->on<&MapSocialPanel::onSPOverlayTouch>("touch", *this);
  addChild(_socialPanelOverlay);
  rt::EventDispatcher& bus = UiKit::instance().bus;
  bus.on<&MapSocialPanel::createSocialPanel>(NotificationType::UPDATE_SOCIAL_PANEL, *this);
  // A tutorial begins, or another screen comes.
  bus.on(NotificationType::CLOSE_POPUPS, *this, [this](rt::Event&) { close(); });
}

void MapSocialPanel::createSocialPanel() {
  if (!GameConfig::SOCIAL_PANEL_ENABLED || Singleton::instance().questions().inEpicFiestaMap()) return;
  _socialPanelOverlay->setOwnSize(LayoutUtils::stageWidth(), LayoutUtils::stageHeight());
  std::string openTab;
  if (_socialPanel) {
    if (const SocialPanelTab* tab = _socialPanel->openTab()) openTab = tab->nameKey();
    std::exchange(_socialPanel, nullptr)->removeFromParent(true);
    removeSocialPanelOverlay();
  }
  _socialPanel = rt::make<SocialPanel>();
  _socialPanel->on<&MapSocialPanel::addSocialPanelOverlay>(SocialPanel::OPEN, *this);
  _socialPanel->on<&MapSocialPanel::removeSocialPanelOverlay>(SocialPanel::CLOSE, *this);
  addTabs();
  _socialPanel->init();
  // Without any tab it would be an empty board.
  _socialPanel->setVisible(_socialPanel->getTabButton("_button"));
  addChild(_socialPanel);
  _socialPanel->openTabByName(openTab);
  // A tutorial points at its buttons.
  Singleton::instance().questions().socialPanelTab.answer(
      *_socialPanel,
      [panel = _socialPanel.get()](std::string_view name) { return rt::Value(panel->getTabButton(name)); });
}

void MapSocialPanel::addTabs() {
  const bool hasNotifications = config(ModelManager::SETTINGS_CONFIG)["notifications"].boolean();
  for (const auto& row : TABS) {
    const rt::Class* type = rt::Class::find(row.className);
    if (!type || !row.isDue()) continue;
    std::string layout(row.layout);
    if (layout == "SocialPanelSettingsLayout" && hasNotifications)
      layout = "SocialPanelSettingsNotificationsLayout";
    // What one tab gets wrong costs the player no other.
    rt::Failure::guard("a tab of the side panel", [&] {
      const rt::Ref<rt::Object> made = type->create({row.nameKey, layout});
      const rt::Ref<SocialPanelTab> tab = dynamic_cast<SocialPanelTab*>(made.get());
      if (!tab) return;
      const auto button = rt::make<SocialPanelButton>(std::string(row.button), _socialPanel.get(), tab.get());
      tab->setTabButton(button.get());
      tab->setSocialPanel(_socialPanel.get());
      _socialPanel->addTab(tab);
      _socialPanel->addButton(button);
      if (const int count = tab->contentsCount()) button->notifyButton(count);
    });
  }
}

bool MapSocialPanel::close() {
  if (!_socialPanel || !_socialPanel->openState()) return false;
  _socialPanel->close();
  return true;
}

// ---- The dark

void MapSocialPanel::addSocialPanelOverlay() {
  _socialPanelOverlay->setVisible(true);
  _socialPanelOverlay->setTouchable(true);
  // It may still be fading out, and would hide itself then.
  UiKit::tweens()
      .tween(*_socialPanelOverlay, SocialPanel::OPEN_SPEED)
      .to("alpha", OVERLAY_ALPHA)
      .atEnd("visible", 1);
  if (_badges) _badges->tweenOut();
  if (CRMManager* offers = CRMManager::current()) offers->tweenAwayBadge();
}

void MapSocialPanel::removeSocialPanelOverlay() {
  _socialPanelOverlay->setTouchable(false);
  UiKit::tweens().tween(*_socialPanelOverlay, SocialPanel::OPEN_SPEED).to("alpha", 0).atEnd("visible", 0);
  if (_badges) _badges->tweenIn();
  if (CRMManager* offers = CRMManager::current()) offers->tweenInBadge();
}

void MapSocialPanel::onSPOverlayTouch(rt::Event& event) {
  if (rt::Touch::tapped(event)) _socialPanel->close();
}

}  // namespace match
