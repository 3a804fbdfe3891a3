/*
 * Opens popups and the title screen on demand, and flips settings that change the UI. The flags
 * are flipped in GameConfig through toggle, and their labels are worked out from the setting each
 * time they are asked for. Rotation goes through changeSetting instead, so that others learn of
 * it.
 */
#include "config/GameConfig.h"
#include "config/SettingChange.h"
#include "dev/DescribedPopups.h"
#include "dev/settings/Sections.h"
#include "features/promotions/CRMManager.h"
#include "features/rating/RateOurApp.h"
#include "features/social/LikePagePopUp.h"
#include "features/title/LoadingGameScreen.h"

namespace match {
namespace {

// The name is moved into the label, but on and off are kept as bare pointers, so pass literals.
// The label is name and state joined without a space: "Quick Map View: " needs its own at the end.
TableField toggle(bool& setting, std::string name, const char* on = "ON", const char* off = "OFF") {
  return TableField::button(
      [&setting, name = std::move(name), on, off]() -> rt::Value { return name + (setting ? on : off); },
      [&setting] { setting = !setting; });
}

// The title, ready to be left.
void showTitle(Singleton& game) {
  const auto title = rt::make<LoadingGameScreen>(true);
  // Listens before completeLoad is called, so the event can't be missed. The listener belongs to
  // the title and therefore holds a plain pointer; a counted reference would let the title keep
  // itself alive until the event came.
  title->once("complete", *title, [title = title.get()](rt::Event&) { title->removeFromParent(true); });
  game.engine().stage->addChild(title);
  title->updateProgress(1);
  title->completeLoad();
  title->postLoadActions();
}

// What the server describes for the start of the game.
void showDescribed() {
  const CRMManager* offers = CRMManager::current();
  // Without a manager the description is empty, and an empty one opens nothing.
  const rt::Value description = offers ? offers->descriptionFor(CRMManager::GAME_LAUNCH) : rt::Value();
  if (description) DescribedPopups::show(description);
}

}  // namespace

// What belongs to the map shows once that is built anew.
FieldTable::Rows popupRows(Singleton& game) {
  using Config = GameConfig;
  return {
      {TableField::button("Like", [] { rt::make<LikePagePopUp>()->displayPopUp(); }),
       TableField::button("Passed", [&game] { game.questions().showPassedFriend(); }),
       TableField::button("Rate", [] { rt::make<RateOurApp>()->displayPopUp(); }),
       toggle(Config::NEW_STORE_POPUP_ENABLED, "", "Original Store", "New Store")},
      {TableField::button("Loading screen", [&game] { showTitle(game); }),
       TableField::button("Test PopupManager (Orvo)", &showDescribed)},
      {toggle(Config::SOCIAL_PANEL_ENABLED, "Social Panel: ", "ON "),
       // Whoever holds the screen hears of it.
       TableField::button(
           []() -> rt::Value { return Config::CAN_ROTATE ? "Landscape: ON " : "Landscape: OFF"; },
           [] { changeSetting("canRotate", !Config::CAN_ROTATE); })},
      {TableField::button("Sale", [] { Config::FORCE_SALE_TIMER = true; }),
       TableField::button("Hide Sale Timer", [] { Config::FORCE_SALE_TIMER = false; })},
      {toggle(Config::QUICK_TRAVEL_MAP_ENABLED, "Quick Map View: ")},
      {toggle(Config::QUICK_TRAVEL_MAP_ICONS_ENABLED, "Quick Map Icon: ", "MULTIPLE", "UNIQUE")},
  };
}

}  // namespace match
