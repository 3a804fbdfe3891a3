/*
 * Opens a fan of round-the-corner buttons from the settings button and folds it back on closing.
 * init places the buttons, copies the settings button to learn the corner point _hub and the size
 * _width, and then works out where each button ends up. unfold and fold turn those places into
 * tweens, which displayPopUp and closePopUp hand to the base class instead of the caller's motion.
 * _hasArrived keeps the buttons and the overlay from reacting until the fan is open. Music and
 * sound each have two buttons in one place, of which showSwitches shows the right one.
 */
#include "features/settings/SettingsMenu.h"

#include <cmath>
#include <numbers>

#include "assets/Sounds.h"
#include "features/settings/HowToPlayPopup.h"
#include "runtime/core/Numbers.h"
#include "runtime/stage/Image.h"
#include "ui/layout/LayoutUse.h"

namespace match {
namespace {

// Each button moves for two thirds of the whole time; the last third is shared out as delays
// between the positions.
constexpr double MOVES = SettingsMenu::SETTINGS_MENU_TWEEN_DURATION_SECONDS * 2 / 3;

// What stands where on the arc. Where there are two, one of them is seen.
constexpr struct {
  std::string_view name;
  int position;
} BUTTONS[] = {{"settingsmenu_music_on", 0},   {"settingsmenu_music_off", 0}, {"settingsmenu_sounds_on", 1},
               {"settingsmenu_sounds_off", 1}, {"settingsmenu_settings", 3},  {SettingsMenu::EXIT, 3},
               {"settingsmenu_help", 2}};

// The picture that a button shows.
const rt::Image* pictureOf(const rt::Button& button) {
  // The first visible one in this order wins. If none is visible, the first child is taken,
  // provided it is an image, and otherwise the result is null.
  for (const char* name : {"image2", "image1", "image"}) {
    const auto* image = button.child<rt::Image>(name);
    if (image && image->isVisible()) return image;
  }
  return dynamic_cast<const rt::Image*>(button.childAt(0));
}

}  // namespace

const rt::Class& SettingsMenu::type() {
  static const rt::Class& type =
      rt::Class::define<SettingsMenu>("com.vessoria.match.ui.popup.SettingsMenu", BaseGamePopup::type())
          .handler<&SettingsMenu::onMusic>("onMusic")
          .handler<&SettingsMenu::onSounds>("onSounds")
          .handler<&SettingsMenu::onHelp>("onHelp")
          .handler<&SettingsMenu::onSettings>("onSettings");
  return type;
}
RT_CLASS(SettingsMenu)
USES_LAYOUT(SettingsMenu, "SettingsMenuLayout", "settingsmenu_music_on", "settingsmenu_music_off",
            "settingsmenu_sounds_on", "settingsmenu_sounds_off", "settingsmenu_settings", "settingsmenu_exit",
            "settingsmenu_help")

SettingsMenu::SettingsMenu(Corner corner, rt::Button* settingsButton)
    : _corner(corner), _settingsButton(settingsButton) {
  // The level stays in sight.
  _overlayAlpha = 0.4;
}

void SettingsMenu::setSettingsButton(rt::Button* button) {
  _settingsButton = button;
  // Once built, the menu has to be built anew, because _hub, _width and all places come from this
  // button.
  if (isInitialized()) refresh();
}

void SettingsMenu::displayPopUp(Callback actionCallback, TweenMotion, Overlay overlay, bool pause) {
  // Only a fresh opening locks the buttons; a call on an open menu leaves them usable.
  if (!isOpen()) _hasArrived = false;
  BaseGamePopup::displayPopUp(
      std::move(actionCallback), [this](BaseGamePopup&, double) { return unfold(); }, std::move(overlay),
      pause);
}

void SettingsMenu::closePopUp(Callback actionCallback, TweenMotion, Callback closedCallback) {
  BaseGamePopup::closePopUp(
      std::move(actionCallback), [this](BaseGamePopup&, double) { return fold(); },
      std::move(closedCallback));
}

void SettingsMenu::init(bool refresh) {
  useLayout("SettingsMenuLayout");
  // init runs again on a refresh, and old places would otherwise stay in the list.
  _places.clear();
  std::vector<rt::Ref<rt::Button>> buttons;
  for (const auto& each : BUTTONS) buttons.push_back(place<rt::Button>(each.name));
  // Has to come before positionOn, which reads the _width and _hub set here.
  copySettingsButton();
  const double width = entry("settingsmenu_help").width;
  for (size_t i = 0; i < buttons.size(); ++i) {
    const int position = BUTTONS[i].position;
    _places.push_back({buttons[i], position, positionOn(position, width)});
    buttons[i]->setPosition(_places[i].out.x, _places[i].out.y);
  }
  showSwitches();
  BaseGamePopup::init(refresh);
}

void SettingsMenu::copySettingsButton() {
  const rt::Image* picture = _settingsButton ? pictureOf(*_settingsButton) : nullptr;
  // Off the stage the picture has no place on the screen to copy. _width and _hub then keep their
  // values.
  if (!picture || !picture->stage()) return;
  const auto copy = rt::make<rt::Image>(picture->texture());
  // Puts the copy exactly over the original, whatever containers and scales lie between the two.
  copy->setMatrix(picture->matrixTo(this));
  copy->setTouchable(false);
  addChild(copy);
  const rt::Rect box = copy->bounds();
  const bool isLeft = _corner == Corner::topLeft || _corner == Corner::bottomLeft;
  const bool isTop = _corner == Corner::topLeft || _corner == Corner::topRight;
  _width = box.width;
  // The corner of the picture that points to the screen's corner. At the top right, a box at x 10
  // with width 80 gives x = 90 and its upper edge.
  _hub = {isLeft ? box.x : box.right(), isTop ? box.y : box.bottom()};
}

// On a quarter circle, with half a button clear at both ends.
rt::Point SettingsMenu::positionOn(int position, double buttonWidth) const {
  constexpr double QUARTER = std::numbers::pi / 2;
  // With _width and buttonWidth both 100 the radius is 300 and the margin about 0.166. Position 0
  // then lies about 50 off the edge, which is half a button.
  const double radius = _width + 2 * buttonWidth;
  const double margin = std::sin(buttonWidth / 2 / radius);
  // The corner's number turns the fan by quarter circles, so the order of the values in Corner
  // decides which way it opens.
  const double angle =
      QUARTER * static_cast<int>(_corner) + margin + position * (QUARTER - 2 * margin) / (NUM_BUTTONS - 1);
  return _hub + rt::Point{rt::rounded(radius * std::cos(angle)), rt::rounded(radius * std::sin(angle))};
}

void SettingsMenu::showSwitches() {
  // Goes by index with BUTTONS and _places; a change to the order of one needs the same change
  // here.
  const bool shown[] = {Sounds::isMusicOn(),
                        !Sounds::isMusicOn(),
                        Sounds::isSoundOn(),
                        !Sounds::isSoundOn(),
                        _showSettingsButton,
                        !_showSettingsButton,
                        true};
  for (size_t i = 0; i < _places.size(); ++i) {
    _places[i].button->setVisible(shown[i]);
    // A button that is still moving is visible but can't be tapped.
    _places[i].button->setTouchable(shown[i] && _hasArrived);
  }
}

BaseGamePopup::Steps SettingsMenu::unfold() {
  // With a mouse they come from outside.
  const rt::Point start = _hub + (UiKit::instance().build.MOBILE_BUILD ? rt::Point() : rt::Point{-100, 100});
  Steps steps;
  for (const Place& place : _places) {
    steps.push_back(
        {.tweenObject = place.button,
         .durationSeconds = MOVES,
         .delay = place.position * (SETTINGS_MENU_TWEEN_DURATION_SECONDS - MOVES) / (NUM_BUTTONS - 1),
         .ease = "backOut",
         .startX = start.x,
         .startY = start.y,
         .endX = place.out.x,
         .endY = place.out.y});
  }
  return steps;
}

BaseGamePopup::Steps SettingsMenu::fold() {
  // Takes over times and delays and turns the direction round, towards _hub itself even where the
  // way out began beside it. BUTTONS ends with position 2 although position 3 starts later, which
  // is why the steps are sorted by delay below.
  Steps steps = unfold();
  for (PopupTweenSpec& step : steps) {
    step.ease = "backIn";
    step.startX = step.startY = {};
    step.endX = _hub.x;
    step.endY = _hub.y;
  }
  // The close ends with the last step of the list.
  std::stable_sort(steps.begin(), steps.end(),
                   [](const auto& a, const auto& b) { return a.delay < b.delay; });
  return steps;
}

void SettingsMenu::onDisplayPopUpTweenComplete(const Callback& actionCallback) {
  // Has to be set before showSwitches, which makes the visible buttons touchable by it.
  _hasArrived = true;
  showSwitches();
  BaseGamePopup::onDisplayPopUpTweenComplete(actionCallback);
}

void SettingsMenu::onMusic() {
  Sounds::toggleMusic();
  showSwitches();
}

void SettingsMenu::onSounds() {
  Sounds::toggleSound();
  showSwitches();
}

void SettingsMenu::onHelp() {
  // The next popup is made in the callback of the close rather than beside this one.
  closePopUp([] { rt::make<HowToPlayPopup>()->displayPopUp(); });
}

void SettingsMenu::onSettings() {
  closePopUp([] {
    // Found by its registered name, so this file needs no header of that popup. If the class isn't
    // registered or is no BaseGamePopup, the menu just closes.
    const rt::Class* type = rt::Class::find("com.vessoria.match.ui.popup.SettingsPopUp");
    const rt::Ref<rt::Object> made = type ? type->create() : nullptr;
    if (auto* popup = dynamic_cast<BaseGamePopup*>(made.get())) popup->displayPopUp();
  });
}

// Beside the fan, which lies between two circles about the corner.
void SettingsMenu::onOverlay(rt::Event& event) {
  const rt::Touch* tap = rt::Touch::tapped(event);
  if (!_hasArrived || !tap) return;
  const double distance = (tap->position() - _hub).length();
  // With a _width of 80, taps from 80 to 320 away from the corner point leave the menu open, so
  // that a near miss between the buttons doesn't close it.
  if (distance < _width || distance > 4 * _width) closePopUp();
}

}  // namespace match
