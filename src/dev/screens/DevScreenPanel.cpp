/*
 * Lays out two rows of developer buttons and binds each to its action. The constructor decides
 * which buttons there are: the map's need a MapScreen, and the one that ends a soak also needs the
 * soak to be running at that moment. Screens are held weakly, so the panel doesn't keep them
 * alive.
 */
#include "dev/screens/DevScreenPanel.h"

#include "app/display/ControlsUIUtil.h"
#include "config/GameConfig.h"
#include "controller/ai/GameAIController.h"
#include "dev/screens/TabScreen.h"
#include "features/Singleton.h"
#include "features/map/MapScreen.h"

namespace match {
namespace {

constexpr double HEIGHT = 50, GAP = 4;
constexpr const char* SOAK_BUTTON = "soak_button";

}  // namespace

const rt::Class& DevScreenPanel::type() {
  static const rt::Class& type = rt::Class::define<DevScreenPanel>("match.DevScreenPanel", Container::type())
                                     .constructor<BaseUiScreen*>();
  return type;
}
RT_CLASS(DevScreenPanel)

DevScreenPanel::DevScreenPanel(BaseUiScreen* screen) : _screen(screen) {
  double x = 0;
  add("Set", "dev_cfg_button", x, 0, [] { TabScreen::open(TabScreen::SETTING_SCREEN); });
  add("Edit", "dev_editor_button", x, 0, [] { TabScreen::open(TabScreen::MAP_EDITOR_SCREEN); });
  // Empty when the screen is of another kind, which leaves out the map's buttons.
  const rt::Weak<MapScreen> map(dynamic_cast<MapScreen*>(screen));
  if (map && Singleton::instance().sessionFlags().soakingAllLevels)
    add("Kill Soak", SOAK_BUTTON, x, 0, [this] { killSoak(); });
  // Back to the left for the second row, which begins at 54, the height and the gap further down.
  x = 0;
  const double second = HEIGHT + GAP;
  if (map) {
    add("\\/", "\\/", x, second, [map] { map->scroll().scrollToEpisode(1); });
    add("/\\", "/\\", x, second, [map] { map->scroll().scrollToTop(); });
  }
  add("R", "R", x, second, [this] { turnWindow(); });
  add("*", "*", x, second, [this] {
    // Asked at the press, since the screen may be gone by then.
    if (_screen) _screen->devTest();
  });
}

// Moves x on to where the next button goes: one 60 wide at 0 leaves it at 64. The width is read
// after label and height are set.
void DevScreenPanel::add(const char* label, const char* name, double& x, double y,
                         std::function<void()> pressed) {
  const auto button = ControlsUIUtil::buttonWithLabel(label, *this, std::move(pressed));
  button->setName(name);
  button->setHeight(HEIGHT);
  button->setPosition(x, y);
  addChild(button);
  x += button->width() + GAP;
}

// All that plays by itself ends; what it has found out so far is told.
void DevScreenPanel::killSoak() {
  SessionFlagsVO& flags = Singleton::instance().sessionFlags();
  for (bool SessionFlagsVO::*run :
       {&SessionFlagsVO::aiMode, &SessionFlagsVO::aiManyMode, &SessionFlagsVO::aiBonusMode,
        &SessionFlagsVO::loadingAllLevels, &SessionFlagsVO::showingAllLevels,
        &SessionFlagsVO::playingAllLevels, &SessionFlagsVO::soakingAllLevels,
        &SessionFlagsVO::screenshottingAllLevels})
    flags.*run = false;
  // The button is sure to be there, since only its own press leads here.
  child(SOAK_BUTTON)->setVisible(false);
  GameAIController::outputSoakResults();
}

void DevScreenPanel::turnWindow() const {
  rt::Window& window = *Singleton::instance().engine().window;
  // Height and width change places, so a second press turns the window back.
  if (GameConfig::CAN_ROTATE) window.resize(window.pixelHeight(), window.pixelWidth());
}

}  // namespace match
