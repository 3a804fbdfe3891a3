#pragma once

#include <string_view>

#include "features/Singleton.h"
#include "ui/workbench/FieldTable.h"

namespace match {

// The sections of the developers' settings. Each is a function that says which rows it has, in a file of its
// own, and a line in `SETTING_SECTIONS`. What a row does, it does at once: nobody is asked, and nothing can
// be taken back.
struct SettingSection {
  std::string_view name;
  FieldTable::Rows (*rows)(Singleton& game);
};

// Above all sections: what a button has done that can't be seen otherwise.
struct SettingStatus {
  static inline std::string line;
};

FieldTable::Rows levelDataRows(Singleton& game);
FieldTable::Rows userDataRows(Singleton& game);
FieldTable::Rows livesRows(Singleton& game);
FieldTable::Rows unlimitedBoosterRows(Singleton& game);
FieldTable::Rows costumeRows(Singleton& game);
FieldTable::Rows adsRows(Singleton& game);
FieldTable::Rows eventsRows(Singleton& game);
FieldTable::Rows friendsRows(Singleton& game);
FieldTable::Rows languageRows(Singleton& game);
FieldTable::Rows seasonPassRows(Singleton& game);
FieldTable::Rows popupRows(Singleton& game);
FieldTable::Rows levelToolRows(Singleton& game);
FieldTable::Rows devToolRows(Singleton& game);
FieldTable::Rows promotionRows(Singleton& game);
// The last of the events: the chest, the rescue and the boss.
FieldTable::Rows offerRows(Singleton& game);

inline constexpr SettingSection SETTING_SECTIONS[] = {
    {"Level Data", &levelDataRows},
    {"User Data", &userDataRows},
    {"Lives", &livesRows},
    {"Unlimited Booster", &unlimitedBoosterRows},
    {"Costumes", &costumeRows},
    {"Ads", &adsRows},
    {"Events", &eventsRows},
    {"Friends", &friendsRows},
    {"Language", &languageRows},
    {"Season Pass", &seasonPassRows},
    {"Popups|UI", &popupRows},
    {"Level Tools", &levelToolRows},
    {"Dev Tools", &devToolRows},
    {"CRM Settings", &promotionRows},
    // Signing in needs no settings; the others are put away.
    {"SIWA", [](Singleton&) { return FieldTable::Rows(); }},
};

}  // namespace match
