/*
 * Lays out the developers' settings as one scrolling column: facts about the player, a button for
 * each section, and the rows of the section chosen. The constructor builds the column once, and
 * showSection then only exchanges the rows of a single table. A change in that table refreshes the
 * facts above it, which is how a message left in SettingStatus comes into view.
 */
#include "dev/settings/SettingScreen.h"

#include <algorithm>

#include "app/device/Crashlytics.h"
#include "app/device/Facebook.h"
#include "app/device/OrvoMobile.h"
#include "app/device/PlatformUtil.h"
#include "app/display/ControlsUIUtil.h"
#include "config/GameConfig.h"
#include "dev/settings/Sections.h"
#include "features/profile/GSUser.h"
#include "gs/GS.h"
#include "runtime/controls/Plain.h"

namespace match {
namespace {

constexpr double MARGIN = 16, GAP = 20;

// Whom support has to look for, and on what they play.
FieldTable::Rows aboutPlayer(const Singleton& game) {
  // Given as a function, so a refresh reads the line again. The notes below are plain texts, fixed
  // when the screen is built.
  FieldTable::Rows rows = {{TableField::note([] { return rt::Value(SettingStatus::line); })}};
  // The api is asked only once it is initialized.
  if (GameConfig::ENABLE_GS && gs::GS::isInitialized()) {
    rows.push_back({TableField::note(
        rt::join("UserID: ", gs::GS::api().socialId().value_or(""), " Client: ", GSUser::clientId()))});
  }
  // Other builds end here, without the rows about the device.
  if (!game.build().MOBILE_BUILD) return rows;
  const rt::Device& device = game.engine().system.device;
  // The device info files the id under a different key on each platform; if it isn't there, the
  // row says "Unknown".
  const char* id = PlatformUtil::isiOS() ? "identifierForVendor" : "androidId";
  const rt::Value known = OrvoMobile::deviceInfo()[id];
  const auto system = [&] {
    if (!PlatformUtil::isiOS()) return "OS: " + device.system();
    // Whether the friends' network may let ads follow the player.
    return std::string(Facebook::isAdvertiserTrackingEnabled() ? "ATE: true" : "ATE: false");
  };
  rows.push_back({TableField::note("Model: " + device.model()),
                  TableField::note("DeviceID: " + known.text("Unknown")), TableField::note(system())});
  return rows;
}

}  // namespace

const rt::Class& SettingScreen::type() {
  static const rt::Class& type =
      rt::Class::define<SettingScreen>("match.SettingScreen", BaseUiScreen::type());
  return type;
}
RT_CLASS(SettingScreen)

SettingScreen::SettingScreen()
    : _container(ControlsUIUtil::scrollContainerWithVerticalLayout(GAP)), _section(rt::make<FieldTable>()) {
  // Only the height scrolls; the rows are stretched to the width instead.
  _container->setHorizontalPolicy(rt::ScrollPolicy::off);
  auto* layout = static_cast<rt::VerticalLayout*>(_container->layout());
  layout->setHorizontalAlign(rt::Align::justify);
  layout->setPadding(MARGIN);
  FieldTable::Row index;
  // The buttons appear in the order of the table. Each keeps a view of the name, which lasts
  // because the table holds literals.
  for (const SettingSection& section : SETTING_SECTIONS) {
    index.push_back(
        TableField::button(std::string(section.name), [this, name = section.name] { showSection(name); }));
  }
  // The phone's crash reports are to tell of it.
  index.push_back(TableField::button("Test Firebase ANR", [] { Crashlytics::forceANR(); }));
  // The line is static and outlives the screen, so without this a message from an earlier visit
  // would still stand there.
  SettingStatus::line.clear();
  const auto about = rt::make<FieldTable>(aboutPlayer(Singleton::instance()));
  // The plain pointer stays good because the container takes the table as a child below.
  _section->on("change", *this, [about = about.get()](rt::Event&) { about->refresh(); });
  for (const rt::Ref<rt::DisplayObject>& each : std::initializer_list<rt::Ref<rt::DisplayObject>>{
           about, ControlsUIUtil::labelWithText("Categories"), rt::make<FieldTable>(FieldTable::Rows{index}),
           ControlsUIUtil::labelWithText("Options"), _section})
    _container->addChild(each);
  addChild(_container);
  // Opens the first section, so the space below the options is filled from the start.
  showSection(SETTING_SECTIONS[0].name);
}

void SettingScreen::showSection(std::string_view name) {
  const auto found = std::find_if(std::begin(SETTING_SECTIONS), std::end(SETTING_SECTIONS),
                                  [&](const SettingSection& each) { return each.name == name; });
  // The rows are made anew at each press, so values typed but not applied are gone after a change
  // of section. An unknown name leaves the present rows.
  if (found != std::end(SETTING_SECTIONS)) _section->setRows(found->rows(Singleton::instance()));
}

void SettingScreen::draw() {
  // The container takes the size of the screen at each draw and so follows a rotation.
  _container->setWidth(width());
  _container->setHeight(height());
}

}  // namespace match
