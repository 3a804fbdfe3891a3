/*
 * Shows one developer screen at a time in a navigator, between a header and a bar of tabs.
 * Requests from outside go through open, which stores the id in the static defaultScreen and then
 * sends a notification. A TabScreen that is already up answers it with updateScreen, and a new one
 * reads the same id at the end of its constructor. Presses on the bar arrive in onSelect, and both
 * ways lead to show. The list _ids turns a tab's index into a screen id, so it has to match the
 * labels of the bar.
 */
#include "dev/screens/TabScreen.h"

#include <algorithm>

#include "app/NotificationType.h"
#include "app/device/PlatformUtil.h"
#include "features/Singleton.h"
#include "features/screens/UIManager.h"
#include "model/level/LevelLoader.h"
#include "runtime/controls/Plain.h"
#include "ui/layout/LayoutUtils.h"

namespace match {
namespace {

constexpr double HEADER_MARGIN = 16, SLIDE_TIME = 0.25;

struct Tab {
  std::string_view id, label, title, className;
};
constexpr Tab TABS[] = {
    {TabScreen::SETTING_SCREEN, "Setting", "Settings - ", "SettingScreen"},
    // The root shows the map, so that it is the only one.
    {TabScreen::MAP_TEST_SCREEN, "Map", "Default", "MapScreen"},
    {TabScreen::MAP_EDITOR_SCREEN, "Editor", "Editor v0 - ", "MapEditorScreen"},
};

// The search leaves out the last row, so an id that isn't found yields that row, the editor's, and
// the result can always be dereferenced.
const Tab& tabOf(std::string_view id) {
  return *std::find_if(std::begin(TABS), std::end(TABS) - 1, [&](const Tab& tab) { return tab.id == id; });
}

}  // namespace

const rt::Class& TabScreen::type() {
  static const rt::Class& type = rt::Class::define<TabScreen>("match.TabScreen", BaseUiScreen::type())
                                     .operation("open", [](const rt::Value::List& arguments) {
                                       open(arguments.empty() ? SETTING_SCREEN : arguments[0].text());
                                       return rt::Value();
                                     });
  return type;
}
RT_CLASS(TabScreen)

void TabScreen::open(std::string_view id) {
  // Stored before the notification goes out, because updateScreen reads it while handling that.
  defaultScreen = id;
  Singleton::instance().bus().dispatchEventWith(NotificationType::SHOW_OLD_MAP_SCREEN);
}

TabScreen::TabScreen() : _background(rt::make<rt::Quad>(1.0, 1.0, rt::plain::bright)) {
  setName("tabScreen");
  std::vector<std::string> labels;
  for (const std::string_view id : TAB_SCREEN_IDS) {
    const Tab& tab = tabOf(id);
    const rt::Class* screen = rt::Class::find(tab.className);
    if (!screen) continue;
    // Ids and labels grow together, after the check for the class, so that index i of the bar
    // always means _ids[i].
    _ids.push_back(id);
    labels.emplace_back(tab.label);
    _navigator->addScreen(std::string(id), [screen] {
      return rt::Ref<rt::Control>(dynamic_cast<rt::Control*>(screen->create().get()));
    });
  }
  _tabs = rt::make<TabBar>(labels);
  for (const rt::Ref<rt::DisplayObject>& each :
       std::initializer_list<rt::Ref<rt::DisplayObject>>{_background, _navigator, _header, _tabs})
    addChild(each);
  _tabs->on<&TabScreen::onSelect>("change", *this);
  // Asked for again while it's shown.
  Singleton::instance().bus().on<&TabScreen::updateScreen>(NotificationType::SHOW_OLD_MAP_SCREEN, *this);
  // The listeners are on by now, so selecting a tab in here already reaches onSelect.
  updateScreen();
}

void TabScreen::updateScreen() {
  const auto found = std::find(_ids.begin(), _ids.end(), defaultScreen);
  // An id without a tab falls back on the first one, which needs at least one registered class.
  if (found == _ids.end()) return show(_ids.front());
  // Another tab shows its screen by itself.
  _tabs->setSelectedIndex(static_cast<int>(found - _ids.begin()));
  // Covers the case where the tab was selected already; if the screen is up, show only sets the
  // header.
  show(defaultScreen);
}

void TabScreen::onSelect() {
  const std::string_view id = _ids[static_cast<size_t>(_tabs->selectedIndex())];
  if (id == MAP_TEST_SCREEN) {
    // Whoever tried a level comes back to the map from now on.
    if (const rt::Class* editor = rt::Class::find("MapEditorScreen")) editor->run("resetEditorStatus");
    return Singleton::instance().uiManager()->rootScreen()->showMapScreen();
  }
  // The level is loaded before show brings up the editor.
  if (id == MAP_EDITOR_SCREEN) LevelLoader::loadDefault(false, true);
  show(id);
}

void TabScreen::show(std::string_view id) {
  _header->setText(std::string(tabOf(id).title));
  if (_navigator->activeScreenID() == id) return;
  // Has to be read before showScreen, which changes the active id. The first screen appears in
  // place, and later ones slide in from the right edge.
  const bool isFirst = _navigator->activeScreenID().empty();
  _navigator->showScreen(std::string(id));
  rt::Control* screen = _navigator->activeScreen();
  if (!screen || isFirst) return;
  screen->setX(width());
  Singleton::instance().engine().plain.tween(*screen, SLIDE_TIME).to("x", 0).ease(rt::Ease::expoOut);
}

// Header and bar are validated before their heights are read, and the navigator gets what is left.
// With a height of 800, a bar of 60, a header of 30 and no notch, the bar sits at 740, top is 16 +
// 30 + 16 = 62, and the navigator is 678 high.
void TabScreen::draw() {
  _background->setOwnSize(width(), height());
  _header->setPosition(HEADER_MARGIN,
                       HEADER_MARGIN + NotchUtil::Y_OFFSET() / LayoutUtils::contentScaleFactor());
  _header->validate();
  _tabs->setWidth(width());
  _tabs->validate();
  _tabs->setY(height() - _tabs->height());
  const double top = _header->y() + _header->height() + HEADER_MARGIN;
  _navigator->setY(top);
  _navigator->setWidth(width());
  _navigator->setHeight(_tabs->y() - top);
  if (auto* screen = dynamic_cast<BaseUiScreen*>(_navigator->activeScreen())) screen->onTweenDone();
}

}  // namespace match
