/*
 * Switches the offers on or off, shows the test trigger, lets the launch offer appear again and
 * brings the reminders forward. The manager of the offers is looked up at each press, and without
 * one the press does nothing.
 */
#include "config/ConfigDefs.h"
#include "config/ModelManager.h"
#include "dev/settings/Sections.h"
#include "features/map/popups/PopupFlowManagerV2.h"
#include "features/promotions/CRMManager.h"
#include "runtime/core/Log.h"

namespace match {
namespace {

void setPromotions(bool isOn) {
  if (CRMManager* offers = CRMManager::current()) offers->setOn(isOn);
}

// REMINDER_1 after 15 seconds, and so on.
void hurryReminders() {
  constexpr int EVERY = 15000, COUNT = 5;
  const rt::Value& all = ModelManager::instance().data(ModelManager::LOCALNOTIFICATION_DICTIONARY);
  // Counts from 1 as the names do: REMINDER_1 gets 15000 milliseconds, REMINDER_2 30000 and
  // REMINDER_5 75000. A reminder the dictionary lacks is skipped.
  for (int i = 1; i <= COUNT; ++i)
    if (auto* reminder = all[rt::join("REMINDER_", i)].instance<LocalNotificationDef>())
      reminder->schedule_time = i * EVERY;
  // Nothing else shows that the press worked; the line appears at the top of the settings.
  SettingStatus::line = "local notifications every 15 seconds";
}

}  // namespace

FieldTable::Rows promotionRows(Singleton& game) {
  return {{TableField::button("CRM On", [] { setPromotions(true); }),
           TableField::button("CRM Off", [] { setPromotions(false); }),
           TableField::button("Event",
                              [] {
                                if (CRMManager* offers = CRMManager::current())
                                  offers->showTrigger(CRMManager::TEST);
                              }),
           TableField::button("Reset",
                              [&game] { game.popupFlowManager()->setFlag("CRMGameLaunchShown", false); }),
           TableField::button("faster local notifications", &hurryReminders)}};
}

}  // namespace match
