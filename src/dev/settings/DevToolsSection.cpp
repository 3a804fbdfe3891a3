/*
 * Builds the settings rows for crash tests, the statistics display, the graphics quality, the
 * daily reward and the medal event. Most presses call straight into a static function or a
 * manager. The quality buttons also share a record of which one was pressed last, and the day
 * field passes its number to the reset button through a shared object.
 */
#include <stdexcept>

#include "app/device/Crashlytics.h"
#include "config/GameConfig.h"
#include "dev/settings/Sections.h"
#include "features/dailyRewards/DailyRewardManager.h"
#include "features/medal/MOELManager.h"
#include "features/phone/DeepLinkingManager.h"
#include "features/start/DeviceVitalsManager.h"
#include "runtime/core/Log.h"
#include "ui/workbench/StatsDisplay.h"

namespace match {
namespace {

constexpr int A_DAY = 86400;

void toggleCleanMode(rt::Engine& engine) {
  GameConfig::CLEAN_MODE = !GameConfig::CLEAN_MODE;
  // Tests the flag after the flip: entering clean mode hides the statistics, and leaving it shows
  // them, even if they were hidden before.
  GameConfig::CLEAN_MODE ? StatsDisplay::hide(engine) : StatsDisplay::show(engine);
}

// The quality, for the rest of the run. The one that was chosen last has no button.
FieldTable::Row qualities() {
  // Indexed by the quality key, so the order must match the GRAPHIC_SETTING constants, counted
  // from 0.
  constexpr struct {
    const char *label, *name;
  } all[] = {{"belowlo", "below low"}, {"low", "low"}, {"med", "med"}, {"high", "high"}};
  // One number shared by all the buttons of the row. No key is -1, so at first each button has its
  // label.
  const auto chosen = std::make_shared<int>(-1);
  FieldTable::Row row;
  for (int key = GameConfig::GRAPHIC_SETTING_BELOW_LOW; key <= GameConfig::GRAPHIC_SETTING_HIGH; ++key) {
    TableField button = TableField::button(all[key].label, [key, chosen, name = all[key].name] {
      GameConfig::initForKey(key);
      GameConfig::initGraphicSettingForMap(key);
      // Nothing here lowers this flag again, whichever quality is pressed next.
      DeviceVitalsManager::DISABLE_CHANGE = true;
      SettingStatus::line = name;
      *chosen = key;
    });
    // Replaces the fixed label with one worked out on demand. After a press on "low" that button's
    // text is empty, and the one pressed before gets its label back.
    button.get = [key, chosen, label = all[key].label]() -> rt::Value { return key == *chosen ? "" : label; };
    row.push_back(std::move(button));
  }
  return row;
}

void startMedal() {
  // Without a current manager the press does nothing; the same goes for the reset.
  if (MOELManager* medal = MOELManager::current()) medal->startEvent(A_DAY, false);
}

void resetMedal() {
  if (MOELManager* medal = MOELManager::current()) medal->reset();
}

}  // namespace

FieldTable::Rows devToolRows(Singleton& game) {
  rt::Engine& engine = game.engine();
  const rt::Value typed = rt::Value::object({{"day", 0}});
  return {
      // Nobody catches them here: they are to reach the crash reports.
      {TableField::button("Test Exception", [] { throw std::runtime_error("This exception is a test"); }),
       TableField::button("Crash",
                          [] {
                            // Logged first, because nothing after the crash can be relied on to
                            // run.
                            rt::logInfo("onCrash start");
                            Crashlytics::crash();
                          }),
       TableField::button("NonFatal",
                          [] {
                            rt::logInfo("onNonFatal start");
                            throw std::runtime_error("NonFatal Exception Raised");
                          }),
       TableField::button("CleanToggle", [&engine] { toggleCleanMode(engine); })},
      {TableField::button("Stats Show", [&engine] { StatsDisplay::toggle(engine); }),
       TableField::button("Stats Size", [&engine] { StatsDisplay::grow(engine); }),
       TableField::button("Stats Pos", [&engine] { StatsDisplay::moveOn(engine); })},
      qualities(),
      {TableField::button("Delta Info", [] { DeepLinkingManager::deltaInfoPopup(); })},
      {TableField::number("Day", TableField::from(typed, "day"), TableField::into(typed, "day")),
       TableField::button("Reset Daily Reward",
                          [&game, typed] {
                            // Switched on before the reset, so that the manager runs with the
                            // feature enabled.
                            GameConfig::DAILY_REWARDS_ENABLED = true;
                            // The field counts days from 1 and the manager gets one less: a typed
                            // 3 is passed on as 2.
                            game.dailyRewardManager()->cheatReset(typed["day"].integer() - 1);
                          })},
      {TableField::button("MOEL Activate", &startMedal),
       TableField::button("Reset MOEL Tutorial", &resetMedal)},
  };
}

}  // namespace match
