#pragma once

#include "ui/popup/BaseGamePopup.h"

namespace match {

// A fan of four round buttons that unfolds around the settings button in a corner of the screen: music,
// sounds, how to play, and either the settings or the way out. Whoever owns the screen hears the exit button,
// "settingsmenu_exit", as its "triggered" bubbles through the menu.
class SettingsMenu : public BaseGamePopup {
 public:
  static constexpr double SETTINGS_MENU_TWEEN_DURATION_SECONDS = 0.5;
  static constexpr std::string_view EXIT = "settingsmenu_exit";
  enum class Corner : uint8_t { topLeft, topRight, bottomRight, bottomLeft };

  // The settings button is to be seen while the menu is open: a copy of it lies above the dimmed screen.
  SettingsMenu(Corner corner, rt::Button* settingsButton);
  static const rt::Class& type();
  const rt::Class& classInfo() const override { return type(); }

  // The screen has made a new one.
  void setSettingsButton(rt::Button* button);
  // Else the exit button has its place.
  void setShowSettingsButton(bool show) { _showSettingsButton = show; }

  // It moves in its own way.
  void displayPopUp(Callback actionCallback = {}, TweenMotion tweenMotion = {}, Overlay overlay = {},
                    bool pause = true) override;
  void closePopUp(Callback actionCallback = {}, TweenMotion tweenMotion = {},
                  Callback closedCallback = {}) override;

 protected:
  void init(bool refresh = false) override;
  void centerPopUp() override {}
  void onExit() override {}
  void onOverlay(rt::Event& event) override;
  void onDisplayPopUpTweenComplete(const Callback& actionCallback) override;

 private:
  static constexpr int NUM_BUTTONS = 4;
  struct Place {
    rt::Ref<rt::Button> button;
    int position;
    rt::Point out;
  };

  void copySettingsButton();
  rt::Point positionOn(int position, double buttonWidth) const;
  void showSwitches();
  Steps unfold();
  Steps fold();
  void onMusic();
  void onSounds();
  void onHelp();
  void onSettings();

  const Corner _corner;
  rt::Weak<rt::Button> _settingsButton;
  bool _showSettingsButton = true;
  // Until then a second tap on the settings button hits nothing.
  bool _hasArrived = false;
  // Of the copy: its width, and the corner of it that the fan turns about.
  double _width = 0;
  rt::Point _hub;
  std::vector<Place> _places;
};

}  // namespace match
